// Pictures of people and chats, which come by themselves.
#include <filesystem>

#include "own_desk.hpp"

namespace {

class faces : public own_desk {
protected:
    static bool has_face(const std::string& peer_id)
    {
        const std::string name = "avatars/tgav000000000000" + peer_id;
        // The window has decoded it, too.
        return std::filesystem::exists(name + ".jpg") && std::filesystem::exists(name + ".rgb");
    }
};

const std::string garden = "07d1";
const std::string mira = "03eb";
const std::string jonas = "03ec";  // whose picture lies elsewhere

}  // namespace

TEST_F(faces, come_one_by_one_while_the_user_does_nothing)
{
    play(R"(
        wait 15
        close
    )");
    EXPECT_TRUE(has_face(garden)) << "that chat was open";
    EXPECT_FALSE(has_face(mira));
    play(R"(
        tell say jonas nora Hello from elsewhere
        wait 100
        close
    )");
    EXPECT_TRUE(has_face(mira));
    EXPECT_TRUE(has_face(jonas));
}

TEST_F(faces, from_elsewhere_come_once_the_chat_is_open)
{
    // Whoever writes isn't kept waiting for a data centre that the program hasn't met.
    play(R"(
        tell say jonas nora Hello from elsewhere
        click Write a message...
        wait 100
        close
    )");
    EXPECT_TRUE(has_face(mira));
    EXPECT_FALSE(has_face(jonas));
    // That chat is the first one now, and opens with the window.
    play(R"(
        click Write a message...
        wait 1
        see last seen recently
        see Type - ENTER sends, ESC cancels
        close
    )");
    EXPECT_TRUE(has_face(jonas));
}

TEST_F(faces, come_anew_where_their_file_is_damaged)
{
    play(R"(
        wait 15
        close
    )");
    const std::string file = "avatars/tgav000000000000" + garden + ".jpg";
    const std::string whole = read_file(file);
    for (const std::size_t rest : {whole.size() / 2, std::size_t{0}}) {
        write_file(file, whole.substr(0, rest));
        play(R"(
            wait 15
            close
        )");
        EXPECT_EQ(whole, read_file(file));
    }
}

TEST_F(faces, change_with_the_people)
{
    play(R"(
        wait 100
        close
    )");
    const std::string file = "avatars/tgav000000000000" + mira + ".jpg";
    const std::string before = read_file(file);
    play(R"(
        wait 100
        tell portrait mira 2
        tell say mira nora How do I look?
        wait 100
        close
    )");
    EXPECT_NE(before, read_file(file));
    // She takes the old one again, and thinks better of it.
    play(R"(
        wait 100
        tell portrait mira
        tell say mira nora Or so?
        wait 100
        tell portrait mira
        tell say mira nora No
        wait 100
        close
    )");
    EXPECT_NE(before, read_file(file));
}

TEST_F(faces, stay_away_when_nobody_wants_them)
{
    std::filesystem::create_directory("data");
    write_file("data/telegram-avatars.txt", "off\n");
    play(R"(
        wait 100
        close
    )");
    EXPECT_FALSE(std::filesystem::exists("avatars"));
}
