/*
 * Tests what a session does with posts about newer releases of the program. Posts and files are
 * put into a scripted service, the session is stepped through its update functions, and the
 * returned line, answer or result is compared. The clock decides when it looks again: a post made
 * after the first look is found only once pass_a_day has moved it on. The last test installs plain
 * files from a channel.
 */
#include "tg_new_versions.hpp"

#include "session_fixture.hpp"
#include "tg_release.hpp"

namespace {

class new_versions : public session_fixture {
protected:
    // All that a window would ask in one go.
    std::string look()
    {
        tg_update_line line;
        tg_update_look end = tg_update_look::goes_on;
        // At most nine steps, so that a look that keeps saying goes_on can't hang the test.
        for (int i = 0; end == tg_update_look::goes_on && i < 9; ++i)
            end = tg_gui_session_update_look(*session, line);
        return end == tg_update_look::failed ? "failed" : std::string(line);
    }
    void pass_a_day()
    {
        world.set_clock(86400 * ++days_);
        // The program learns of it with whatever it asks next.
        go_to(mira);
    }

private:
    // Each call of pass_a_day hands over the whole count, 86400 and then 172800, so it must only
    // grow.
    int days_ = 0;
};

}  // namespace

TEST_F(new_versions, are_told_once_each)
{
    open();
    EXPECT_TRUE(tg_gui_session_update_possible());
    EXPECT_EQ("", look());
    world.command("say jonas sorvanereleases Sorvane-97.0 and xSorvane 98.0");
    world.command("say jonas harbournews Ahoy! Sorvane v99.0 is out");
    // Empties the list of calls, so that the check below shows that a second look on the same day
    // asks nothing.
    world.calls();
    EXPECT_EQ("", look());
    EXPECT_TRUE(world.calls().empty());

    pass_a_day();
    // A look that failed doesn't use up the day: the next one asks again at once and finds 99.0.
    world.script("messages.search", "close");
    EXPECT_EQ("failed", look());
    EXPECT_EQ("Sorvane 99.0 is out: you have " TG_VERSION ". See About", look());
    EXPECT_EQ("99.0", tg_gui_session_update_newer().view());
    pass_a_day();
    EXPECT_EQ("", look());
    tg_gui_session_update_set_enabled(false);
    EXPECT_EQ("", tg_gui_session_update_newer().view());

    // Whoever asks gets an answer all the same.
    world.command("say jonas harbournews Sorvane 99.1 is out");
    // The script is spent on one search only. The other channel still gives 99.1, and asking once
    // more finds no silent channel.
    world.script("messages.search", "error 400 CHANNEL_PRIVATE");
    tg_update_answer answer = tg_gui_session_update_ask(*session);
    EXPECT_EQ("99.1", answer.newer.view());
    EXPECT_EQ("harbournews", answer.channel);
    EXPECT_EQ("sorvanereleases", answer.silent_channel);
    EXPECT_EQ("CHANNEL_PRIVATE", answer.reason.view());
    answer = tg_gui_session_update_ask(*session);
    EXPECT_EQ("", answer.silent_channel);
}

TEST_F(new_versions, that_install_themselves_are_tried_once_a_day)
{
    setenv("SORVANE_RELEASE_LANE", "os4", 1);
    open();
    tg_gui_session_update_set_auto(true);
    world.command("say jonas sorvanereleases Sorvane 99.0 is out");
    // Later posts about the program name no version.
    for (int i = 0; i < 9; ++i)
        world.command("say jonas sorvanereleases More about Sorvane");
    const std::string news = "Sorvane 99.0 is out: you have " TG_VERSION ". See About";
    EXPECT_EQ(news, look());
    EXPECT_EQ("", look());
    tg_update_reason reason;
    EXPECT_EQ(tg_update_result::not_there, tg_gui_session_update_install(*session, "99.0", reason));
    // 99.0 isn't installed yet, so with auto set the same line comes again after a day.
    pass_a_day();
    EXPECT_EQ(news, look());

    write_file("program", "a program");
    write_file("Sorvane", "another one");
    world.command("release 2 99.0 os4=" + std::filesystem::absolute("program").string());
    EXPECT_EQ(tg_update_result::done, tg_gui_session_update_install(*session, "99.0", reason)) << reason.view();
    pass_a_day();
    EXPECT_EQ("", look());
}

TEST_F(new_versions, come_with_all_files_of_a_channel_or_none)
{
    write_file("one", "first");
    write_file("two", "second");
    const std::string here = std::filesystem::current_path().string();
    world.command("send jonas sorvanereleases 4 " + here + "/one");
    world.command("send jonas sorvanereleases 2 " + here + "/two");
    const tg_plain_text<65> first = tg_gui_file_sha256_hex("one");
    const tg_plain_text<65> second = tg_gui_file_sha256_hex("two");
    open();
    tg_update_reason reason;
    const auto install = [&](std::string_view digest) {
        const std::array files{tg_file_to_install{{"one", 5, first}, "one.tmp", "new-one"},
                               tg_file_to_install{{"two", 6, digest}, "two.tmp", "new-two"}};
        return tg_gui_session_install_channel_files(*session, "sorvanereleases", files, reason);
    };
    // The digest of one is given for two, so new-one isn't put in place either, though its own
    // digest is right.
    EXPECT_EQ(tg_files_installed::wrong_file, install(first));
    EXPECT_FALSE(std::filesystem::exists("new-one"));
    EXPECT_EQ(tg_files_installed::done, install(second)) << reason.view();
    EXPECT_EQ("second", read_file("new-two"));
    EXPECT_FALSE(std::filesystem::exists("two.tmp"));
    // Both names are taken now by the install before, and the reason names the first of them.
    EXPECT_EQ(tg_files_installed::taken, install(second));
    EXPECT_EQ("new-one", reason.view());
}
