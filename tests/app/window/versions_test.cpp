// A new version of the program, and a translation, out of the release channel.
#include "own_desk.hpp"
#include "tg_release.hpp"

namespace fs = std::filesystem;
using namespace std::string_literals;

// The fixture gives each test a program file that may be overwritten, and a data centre that has
// both a newer program and a catalog to offer.
class updates : public own_desk {
protected:
    updates()
    {
        // It is replaced.
        program = drawer.path() / "Sorvane";
        // The update writes over the file it was started from, so a copy in the drawer has to
        // stand in for the built one.
        fs::copy_file(SORVANE_REHEARSAL, program);
        write_file("newer", newer);
        // The suffix s keeps the zero bytes, at which a plain literal would end. The pieces are
        // apart because a hex escape takes in each hex digit that follows: \x40 would swallow the
        // C, and \x08 the de of deutsch.
        write_file("catalog", "FORM\0\0\0\x40"s + "CTLGLANG\0\0\0\x08"s + "deutsch\0\0"s);
        const std::string here = drawer.path().string();
        datacentre.command("release 2 9000.9 os4=" + here + "/newer");
        datacentre.command("release 2 " + std::string(tg_version) + " cat-deutsch=" + here + "/catalog");
    }

    // Whoever compares the programs themselves is told all of them.
    bool is_installed() { return read_file("Sorvane") == newer; }

    // It is set before the constructor's body runs, which writes it to a file. The literal is in
    // two parts because the E would otherwise belong to the escape \x7F.
    const std::string newer =
        "\x7F"
        "ELF newer";
};

TEST_F(updates, are_offered_once_the_user_has_stopped_writing_and_is_there)
{
    // A draft and an inactive window each hold the requester back. Only the title may tell of the
    // version until the window is active again, and Later still leaves the way through About.
    play(R"(
        click Write a message...
        type Half a thought
        wait 700
        see Half a thought
        key escape
        deactivate
        wait 250
        see 9000.9 is out: you have )" TG_VERSION R"(. See About
        activate
        wait 2
        see Sorvane 9000.9 is out: you have
        answer Later
        wait 40
        menu Sorvane About...
        see Get it where you got this one.
        answer Update
        answer Update
        see Sorvane 9000.9 is installed.
        answer Quit
    )");
    EXPECT_TRUE(is_installed());
}

TEST_F(updates, install_by_themselves_where_the_user_wants_it)
{
    // No Update is answered here: the tick alone has to bring the new file into place. Later only
    // puts off the restart, of which the window goes on telling.
    play(R"(
        resize 820 860
        wait 5
        key amiga t
        wait 1
        click Install updates by themselves
        see Updates install by themselves, if signed
        wait 900
        see Sorvane 9000.9 is installed.
        answer Later
        see Sorvane 9000.9 installed: start it again
        close
    )");
    EXPECT_TRUE(is_installed());
}

TEST_F(updates, are_shown_to_install_by_themselves_as_soon_as_they_are_looked_for)
{
    // With check 0, auto 1 has no effect and is shown as not ticked. Once checking is switched on,
    // the stored 1 counts again, without a click on it.
    write_file("data/telegram-update.txt", "check 0\nauto 1\n");
    play(R"(
        resize 820 860
        wait 5
        key amiga t
        wait 1
        see Install updates by themselves  [ ]
        click Check for updates
        see Updates: a look once a day
        see Install updates by themselves  [x]
        close
    )");
}

TEST_F(updates, bring_the_users_language)
{
    // The common beginning leaves the script open after the click, so that each language adds its
    // own answers and its own close.
    const std::string fetch = R"(
        resize 820 860
        wait 5
        key amiga t
        wait 1
        click Language...
        )";
    // The country is no hindrance: de_AT has to lead to the catalog named deutsch.
    setenv("LANGUAGE", "de_AT", 1);
    play(fetch + R"(
        answer Install
        see The translation into deutsch is installed.
        answer OK
        close
    )");
    EXPECT_TRUE(fs::exists("Catalogs/deutsch/sorvane.catalog"));
    // Only a German catalog was released, so here Install finds nothing to fetch.
    setenv("LANGUAGE", "it", 1);
    play(fetch + R"(
        answer Install
        see No translation into your language yet
        close
    )");
    setenv("LANGUAGE", "en", 1);
    play(fetch + R"(
        see they ask for English now.
        answer OK
        close
    )");
}
