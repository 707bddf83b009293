/*
 * Looks up usernames at the test data centre and checks the log, the exit status and the list of
 * chats in the file. The name is first cut out of what was typed, then asked for, and the chat
 * that comes back gets its number in the file. Tests queue an answer for the next call where they
 * need a failure.
 */
#include "tg_resolve.hpp"

#include "test_connection.hpp"

namespace {

constexpr const char* file = "peers.txt";

struct resolve : connected_test {
    int run(std::string_view username) { return tg_mtproto_auth_resolve_username(target, username, file, log); }
};

constexpr std::string_view stored =
    "self username norafalk title Nora\n"
    "peer 1 type user id 0x1 access_hash 0x2 top 0 unread 0 self no bot no username - title Mum\n";

}  // namespace

TEST(username, is_found_in_what_people_type)
{
    // Leading blanks, @ signs and a t.me address are dropped, and the name ends at the first
    // blank, line break or slash. 200 letters are cut to 127.
    const struct {
        std::string_view typed, name;
    } cases[] = {
        {"name", "name"},
        {" \t@@name more words", "name"},
        {"https://t.me/name/17?single", "name"},
        {"http://t.me/name\n", "name"},
        {"t.me/name", "name"},
        {"@", ""},
        {"", ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.name, tg_mtproto_normalize_username(c.typed).view()) << c.typed;
    EXPECT_EQ(127U, tg_mtproto_normalize_username(std::string(200, 'a')).size());
}

TEST_F(resolve, gives_a_chat_its_number_in_the_file)
{
    write_file(file, stored);
    // One chat is listed already, so the new one becomes number 2. The address and the 5 after the
    // name don't matter.
    EXPECT_EQ(0, run("https://t.me/harbournews/5"));
    const std::string output = log.take();
    const std::string label = "mtproto resolve-username: ";
    EXPECT_NE(std::string::npos,
              output.find(label + "ok\n" + label + "username harbournews\n" + label +
                          "peer 1 type user id 0x0000000000000001 title Mum\n" + label +
                          "peer 2 type channel id 0x0000000000000bba title Harbour news username harbournews\n" +
                          label + "peer_cache_saved peers.txt\n"))
        << output;
    tg_input_peer peer;
    EXPECT_TRUE(tg_mtproto_load_peer_cache_peer(file, "2", peer, log, "test"));
    EXPECT_EQ(0xBBAU, peer.id);
    EXPECT_TRUE(read_file(file).find("self username norafalk title Nora\n") != std::string::npos);
}

TEST_F(resolve, leaves_a_listed_chat_as_unread_as_it_was)
{
    const std::string listed = "id 0x0000000000000bba access_hash ";
    // This is the very id that the lookup brings back. The new hash must replace the 0x2, while
    // top and unread have to keep their 7 and 3.
    write_file(file, "peer 1 type channel " + listed + "0x2 top 7 unread 3 self no bot no username - title -\n");
    EXPECT_EQ(0, run("harbournews"));
    const std::string now = read_file(file);
    EXPECT_NE(now.npos, now.find(" top 7 unread 3 ")) << now;
    EXPECT_EQ(now.npos, now.find(listed + "0x0000000000000002")) << now;
}

TEST_F(resolve, asks_in_an_older_form_only_when_no_answer_comes)
{
    datacentre.script("contacts.resolveUsername", "close");
    EXPECT_EQ(0, run("harbournews"));
    EXPECT_NE(std::string::npos, log.take().find("modern-method-no-result, trying fallback\n"));
    // calls() counts afresh after each reading: first 2, for the lost call and its older form,
    // then 1, because an error from the service is an answer and isn't asked about again.
    EXPECT_EQ(2U, datacentre.calls().size());

    EXPECT_EQ(2, run("nobody"));
    EXPECT_EQ("mtproto resolve-username: rpc-error 400 USERNAME_NOT_OCCUPIED\n", log.take());
    EXPECT_EQ(1U, datacentre.calls().size());
    EXPECT_EQ(2, run("@"));
    EXPECT_EQ("mtproto resolve-username: empty-username\n", log.take());
}

TEST_F(resolve, leaves_a_full_file_alone)
{
    std::string full;
    // 128 chats fill the list, so the one that is found has no place left.
    for (int i = 1; i <= 128; ++i)
        full += "peer " + std::to_string(i) + " type chat id 0x" + std::to_string(i) +
                " access_hash - top 0 unread 0 self no bot no username - title -\n";
    write_file(file, full);
    EXPECT_EQ(2, run("harbournews"));
    EXPECT_TRUE(log.take().ends_with("mtproto resolve-username: peer-cache-full\n"));
    EXPECT_EQ(full, read_file(file));
}

TEST_F(resolve, finds_the_peer_of_channels_alone)
{
    tg_input_peer channel;
    // A user's name gives not_found, an error from the service refused, and a lost connection
    // failed. One lost call is enough for that, so no older form helps out here.
    EXPECT_EQ(tg_resolve_status::found, tg_mtproto_channel_peer(target, "harbournews", channel, log));
    EXPECT_EQ((tg_peer{tg_peer_kind::channel, 3002}), channel);
    EXPECT_TRUE(channel.access_hash);
    EXPECT_EQ(tg_resolve_status::not_found, tg_mtproto_channel_peer(target, "ottobrandt", channel, log));
    EXPECT_EQ(tg_resolve_status::refused, tg_mtproto_channel_peer(target, "nobody", channel, log));
    datacentre.script("contacts.resolveUsername", "close");
    EXPECT_EQ(tg_resolve_status::failed, tg_mtproto_channel_peer(target, "harbournews", channel, log));
}

TEST_F(resolve, knows_the_accounts_own_name)
{
    // Without a file the label is "me" and nothing is asked. With one, the first call fails and
    // gives "me" again, the second gets the name and stores it, and the third finds it in the
    // file: two calls in all.
    EXPECT_EQ("me", tg_mtproto_chat_load_own_label(target, nullptr).view());
    EXPECT_EQ(0U, datacentre.calls().size());
    datacentre.script("users.getUsers", "error 500 INTERNAL");
    EXPECT_EQ("me", tg_mtproto_chat_load_own_label(target, file).view());
    EXPECT_EQ("Nora Falk", tg_mtproto_chat_load_own_label(target, file).view());
    EXPECT_EQ("Nora Falk", tg_mtproto_chat_load_own_label(target, file).view());
    EXPECT_EQ(2U, datacentre.calls().size());
    EXPECT_EQ(
        "mtproto-peer-cache-v1\ncount 0 total_dialogs 0 users 0 chats 0\nself id 0x00000000000003e9 username norafalk "
        "title Nora Falk\n",
        read_file(file));
}
