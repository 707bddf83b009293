// Files in the chat window: sent, fetched, opened and played, while a data centre tells what it got.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_jpeg.hpp"
#include "test_program.hpp"

namespace fs = std::filesystem;

namespace {

class window_with_files : public testing::Test {
protected:
    window_with_files()
    {
        write_file("telegram-auth.bin", datacentre.authorize(2, "nora").file_text);
        write_file("data/telegram-api.txt", "12345\n0123456789abcdef0123456789abcdef\n");
    }

    // What Nora does.
    program_result play(const std::string& script)
    {
        write_file("script", script);
        setenv("SORVANE_SCRIPT", "script", 1);
        program_result run = run_program(SORVANE_REHEARSAL, {"--gui-live"});
        EXPECT_EQ(0, run.status) << run.errors << run.output;
        return run;
    }

    test_drawer drawer;
    test_datacentre datacentre;
};

}  // namespace

TEST_F(window_with_files, sends_what_was_chosen)
{
    write_file("letter.txt", std::string(200'000, 'a') + "b");
    play(R"(
        key f1
        wait 2
        key amiga f
        wait
        texts
        file letter.txt
        key amiga f
        wait 5
        texts
        tell history nora garden 3
        close
    )");
}
