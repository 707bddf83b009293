// The settings page, and what is left of it after a restart.
#include <algorithm>
#include <sstream>
#include <vector>

#include "own_desk.hpp"

namespace {

constexpr const char* open_page = "resize 820 860\nwait 5\nkey amiga t\nwait 1\n";

class settings : public own_desk {
protected:
    // The page's lines, with their values.
    std::vector<std::string> lines(const std::string& script)
    {
        // The texts are taken after the script has run. The script must be empty or end with a
        // line break, or its last line would run into the wait.
        std::istringstream said(play(open_page + script + "wait\ntexts\nclose\n"));
        std::vector<std::string> found;
        for (std::string line; std::getline(said, line);)
            if (line.ends_with(']') || line.ends_with('>') || line.find("...  ") != line.npos)
                found.push_back(line);
        return found;
    }
};

}  // namespace

TEST_F(settings, are_all_changed_and_so_after_a_restart)
{
    const std::vector<std::string> before = lines("");
    const std::vector<std::string> changed = lines(R"(
        click Notifications
        click Beep
        click Pause between sounds
        file /bell.wav
        click Sound file...
        click Sticker pictures
        click Full-size photos
        click Photo dithering
        click Photo cache limit
        click Emoticons become emoji
        click Enable emoji
        click Show avatars
        click Previews in the chat list
        click Markdown formatting
        click Show others when I type
        file /tmp
        click Download drawer...
        file /bin/player
        click Media player...
        click Character set
        click Install updates by themselves
        click Check for updates
        click Scripts may send messages
        file /news.rexx
        click Script for new messages...
        click ARexx port
        click Show inline photos
    )");
    // The loop reads both lists with one index, so the test must end here if their lengths differ.
    ASSERT_EQ(before.size(), changed.size());
    for (std::size_t i = 0; i < before.size(); ++i) {
        // The system decides about one, one opens another window, and the last one is of no use without checks.
        const bool stays = before[i].starts_with("Language") || before[i].starts_with("Use own screen") ||
                           before[i].starts_with("Install");
        // This checks both directions: the three exceptions must be unchanged and the other lines
        // must differ. A setting that is new on the page therefore needs a click in the script
        // above, or it fails here.
        EXPECT_EQ(stays, before[i] == changed[i]) << before[i];
    }
    // Another run without a click has to show the changed values, so they must have come from the
    // disk.
    EXPECT_EQ(changed, lines(""));
}

TEST_F(settings, step_through_choices_in_both_directions)
{
    write_file("data/telegram-notify.txt", "mode=text\nbeep=on\nquiet=45\n");
    // The pause starts at 45 seconds, which the steps skip: left gives 30, then 10, and three more
    // steps go past the low end and come round to 1 minute. The choice of notifications is stepped
    // past its end too.
    play(std::string(open_page) + R"(
        key right
        see New messages: off
        key left
        key left
        see New messages: count and pop-up
        key down
        key right
        key down
        key left
        see Pause between sounds: 30 seconds
        key left
        see Pause between sounds: 10 seconds
        key left
        key left
        key left
        see Pause between sounds: 1 minute
        click Character set
        key left
        key left
        see Characters: AmigaPL from the next start
        key right
        see Characters: automatic from the next start
        key escape
        see Live - F1-F10 chats, Ctrl+Q quits
        close
    )");
}

TEST_F(settings, stay_as_they_were_when_the_disk_is_full)
{
    write_file("data/telegram-markdown.txt", "on\n");
    is_disk_full = true;
    play(std::string(open_page) + R"(
        click Markdown formatting
        see Could not save the Markdown setting
        see Markdown formatting  [ ]
        click Install updates by themselves
        see Could not save the update setting
        click Check for updates
        see Could not save the update setting
        click Use own screen
        see Could not save the screen setting
        see Use own screen  [ ]
        close
    )");
    // A save that emptied the file before it failed would lose the old value, so the content is
    // compared and not just the message.
    EXPECT_EQ("on\n", read_file("data/telegram-markdown.txt"));
}

TEST_F(settings, of_another_window_stay_when_this_one_closes)
{
    static constexpr const char* geometry = "data/telegram-gui-win.txt";
    play_live([](std::ostream& line) {
        line << "resize 700 500\nwait 5\npicture opened.png" << std::endl;
        // The picture is written after the resize, so its file shows that the program is up and
        // has the new size. Without this wait the other window's file might be there before the
        // program has started.
        while (!std::filesystem::exists("opened.png"))
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        // This stands for another window that saves its own geometry while this one is open.
        write_file(geometry, "820 560 10 20 own\n");
        line << "close" << std::endl;
    });
    const std::string kept = read_file(geometry);
    // The size must be this window's and the last word the other one's, so closing has to take
    // over what the file says by then. The numbers between are not compared.
    EXPECT_TRUE(kept.starts_with("700 500 ") && kept.ends_with(" own\n")) << kept;
}
