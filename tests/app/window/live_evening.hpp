// The window with a person's own chats, as a script plays it against a data centre of the test's own.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_program.hpp"

// Nora's evening: what she does is the script. The data centre may tell what it was asked.
inline program_result play(const std::string& script, std::vector<std::string>* calls = nullptr)
{
    const test_drawer drawer;
    test_datacentre datacentre;
    write_file("telegram-auth.bin", datacentre.authorize(2, "nora").file_text);
    write_file("data/telegram-api.txt", "12345\n0123456789abcdef0123456789abcdef\n");
    write_file("script", script);
    setenv("SORVANE_SCRIPT", "script", 1);
    program_result run = run_program(SORVANE_REHEARSAL, {"--gui-live"});
    EXPECT_EQ(0, run.status) << run.errors << run.output;
    if (calls != nullptr)
        *calls = datacentre.calls();
    return run;
}
