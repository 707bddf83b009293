// Nora's desk: she is logged in, and can start the program again and again.
#pragma once

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <optional>
#include <string>
#include <thread>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_program.hpp"

class own_desk : public testing::Test {
protected:
    own_desk()
    {
        std::filesystem::create_directory("data");
        write_file("telegram-auth.bin", datacentre.authorize(2, "nora").file_text);
        write_file("data/telegram-api.txt", "12345\n0123456789abcdef0123456789abcdef\n");
    }

    // From the window's opening until it closes for good. Gives what the script has printed.
    std::string play(const std::string& script)
    {
        write_file("script", script);
        return play();
    }

    // In real time: each line is played when it comes. For a user who does something while nothing that he could
    // `now see` tells what the program is waiting for.
    void play_live(const std::function<void(std::ostream& line)>& write_lines)
    {
        ASSERT_EQ(0, mkfifo("script", 0600));
        std::signal(SIGPIPE, SIG_IGN);
        std::thread user([&write_lines] {
            std::ofstream line("script");
            write_lines(line);
        });
        play();
        user.join();
    }

    // Of hers. `chats` are the filter's fields that say which.
    void make_folder(int id, const std::string& title, const std::string& chats)
    {
        const std::string number = std::to_string(id);
        datacentre.command("as nora messages.updateDialogFilter(id: " + number + ", filter: dialogFilter(id: " +
                           number + ", title: textWithEntities(text: \"" + title + "\"), " + chats + "))");
    }

    // In the garden club. Beans and peas may both be ticked.
    void ask_what_to_plant()
    {
        datacentre.command(
            "as mira messages.sendMedia(peer: @garden, random_id: 77, media: inputMediaPoll(poll: poll("
            "multiple_choice: true, question: textWithEntities(text: \"What do we plant now?\"), answers: ["
            "pollAnswer(text: textWithEntities(text: \"Beans\"), option: x\"30\"), "
            "pollAnswer(text: textWithEntities(text: \"Peas\"), option: x\"31\")])))");
    }

    // What the program has asked for by this method since the last look, whichever method that was for.
    std::vector<std::string> calls_of(const std::string& method)
    {
        std::vector<std::string> calls = datacentre.calls();
        std::erase_if(calls, [&method](const std::string& call) { return !call.starts_with(method + '('); });
        return calls;
    }

    std::string program = SORVANE_REHEARSAL;
    bool is_disk_full = false;
    const test_drawer drawer;
    test_datacentre datacentre;

private:
    std::string play()
    {
        setenv("SORVANE_SCRIPT", "script", 1);
        std::optional<small_disk> disk;
        if (is_disk_full)
            disk.emplace(1);
        const program_result run = run_program(program, {"--gui-live"});
        EXPECT_EQ(0, run.status) << run.errors << run.output;
        return run.output;
    }
};
