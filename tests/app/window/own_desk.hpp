// Nora's desk: she is logged in, and can start the program again and again.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_program.hpp"

class own_desk : public testing::Test {
protected:
    own_desk()
    {
        write_file("telegram-auth.bin", datacentre.authorize(2, "nora").file_text);
        write_file("data/telegram-api.txt", "12345\n0123456789abcdef0123456789abcdef\n");
    }

    // From the window's opening until it closes for good. Gives what the script has printed.
    std::string play(const std::string& script)
    {
        write_file("script", script);
        setenv("SORVANE_SCRIPT", "script", 1);
        const program_result run = run_program(SORVANE_REHEARSAL, {"--gui-live"});
        EXPECT_EQ(0, run.status) << run.errors << run.output;
        return run.output;
    }

    const test_drawer drawer;
    test_datacentre datacentre;
};
