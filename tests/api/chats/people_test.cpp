/*
 * Checks how single users and chats are read from their encoded form into tg_user_record and
 * tg_chat_record. Most tests write an object as schema text, encode it and compare the fields of
 * the record. Others look at the places where such objects occur: the first user of a vector, a
 * status update, and a channel searched for among the chats of an answer. A table at the end
 * covers the rights that follow from the flags and bans of a chat.
 */
#include "test_answer.hpp"
#include "tg_chat.hpp"

using status = tg_mtproto_tl_status;

namespace {

// Reads from the very start, with the id of the object, as that id tells which form follows. The
// encoded bytes are gone when this returns, so a record has to hold its own text for the checks
// that come later.
template <class record>
status read(const std::string& object, record& to)
{
    const std::string bytes = tl::encode(tl::parse(object));
    tg_mtproto_tl_reader in{tg_bytes_of(bytes)};
    return tg_mtproto_tl_read(in, to);
}

}  // namespace

TEST(user, is_read_with_picture_and_status)
{
    tg_user_record user;
    const std::string photo = "photo: userProfilePhoto(photo_id: 5, dc_id: 2, stripped_thumb: ";
    ASSERT_EQ(status::ok, read("user(id: 7, self: true, access_hash: 9, first_name: \"Ann\", last_name: \"Lee\", "
                               "username: \"ann\", phone: \"49\", status: userStatusOffline(was_online: 77), " +
                                   photo + "\"tiny\"))",
                               user));
    EXPECT_EQ("Ann Lee", tg_user_name(user));
    EXPECT_EQ("49", user.phone);
    EXPECT_EQ(9U, user.access_hash);
    EXPECT_TRUE(user.is(tg_user_is_self) && !user.is(tg_user_is_bot));
    EXPECT_EQ(5U, user.photo.id);
    EXPECT_EQ(2U, user.photo.dc);
    EXPECT_EQ("tiny", tg_text_of(user.photo.stripped));
    EXPECT_EQ(tg_presence::offline, user.status.presence);
    EXPECT_EQ(77U, user.status.time);

    // The same record is read into again, so nothing of Ann may remain. Without a first or last
    // name, the name is the first active username: "rob" is not active, so it is "bob".
    ASSERT_EQ(status::ok, read("user(id: 8, usernames: [username(username: \"rob\"), username(active: true, username: "
                               "\"bob\"), username(active: true, username: \"bobby\")], status: "
                               "userStatusLastWeek(by_me: true), " +
                                   photo + "\"" + std::string(129, 't') + "\"))",
                               user));
    EXPECT_EQ("bob", tg_user_name(user));
    EXPECT_EQ(2U, user.photo.dc);
    // A thumbnail of 129 bytes is too long and is left out whole, not cut short. The data centre
    // that follows it is still read.
    EXPECT_TRUE(user.photo.stripped.empty());
    EXPECT_EQ(tg_presence::last_week, user.status.presence);
    EXPECT_EQ(status::invalid_data, read("userEmpty(id: 8)", user));
}

TEST(user, is_the_first_of_a_list)
{
    // The count is given apart from the users, so an answer can be built with an empty vector.
    const auto answer = [](std::uint32_t count, const std::string& users) {
        return test_answer::of_bytes(tl::encode_int(tg_tl_vector) + tl::encode_int(count) + users);
    };
    const std::string two = tl::encode(tl::parse("user(id: 7)")) + tl::encode(tl::parse("user(id: 8)"));
    tg_user_record user;
    EXPECT_EQ(status::ok, tg_mtproto_parse_user_vector_first(answer(2, two), user));
    EXPECT_EQ(7U, user.id);
    // An empty vector is reported as truncated, since no user follows where one is expected; an
    // answer that is no vector is invalid.
    EXPECT_EQ(status::truncated, tg_mtproto_parse_user_vector_first(answer(0, ""), user));
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_user_vector_first(test_answer("userEmpty()"), user));
}

TEST(user, has_names_without_half_a_character)
{
    tg_user_record user;
    // The name is 197 bytes long and its limit falls inside the four-byte character behind the 190
    // letters. That character goes as a whole, and the "xyz" after it must not move up into its
    // place.
    ASSERT_EQ(status::ok, read("user(id: 7, first_name: \"" + std::string(190, 'a') + "\xF0\x9F\x98\x80xyz\")", user));
    EXPECT_EQ(std::string(190, 'a'), user.first_name);
}

TEST(user, keeps_the_name_when_the_rest_is_new)
{
    std::string bytes = tl::encode(
        tl::parse("user(id: 7, first_name: \"Ann\", photo: userProfilePhoto(photo_id: 5), status: userStatusEmpty())"));
    // The status comes after the name and the picture, so an unknown one costs only itself: the
    // read succeeds and the presence stays unknown.
    bytes.replace(bytes.find(tl::encode(tl::parse("userStatusEmpty()"))), 4, "new!");
    tg_user_record user;
    tg_mtproto_tl_reader in{tg_bytes_of(bytes)};
    ASSERT_EQ(status::ok, tg_mtproto_tl_read(in, user));
    EXPECT_EQ("Ann", user.first_name);
    EXPECT_EQ(5U, user.photo.id);
    EXPECT_EQ(tg_presence::unknown, user.status.presence);
}

TEST(user_status_update, is_about_an_id_that_somebody_can_have)
{
    const auto id_of = [](const std::string& id) {
        const std::string bytes =
            tl::encode(tl::parse("updateUserStatus(user_id: " + id + ", status: userStatusOnline(expires: 50))"));
        // Starts behind the 4-byte id of the update, at the user id.
        tg_mtproto_tl_reader in{tg_bytes_of(bytes), 4};
        std::uint64_t user = 0;
        tg_user_status now;
        const bool is_good = tg_mtproto_read_update_user_status(in, user, now);
        // Checked for refused ids as well: the status has to be filled in whatever the id is.
        EXPECT_EQ(50U, now.time);
        return is_good ? user : 0;
    };
    EXPECT_EQ(7U, id_of("7"));
    // The largest id accepted is 2^52 - 1, which is 4503599627370495. One more is refused.
    EXPECT_EQ(0xFFFFFFFFFFFFFU, id_of("4503599627370495"));
    EXPECT_EQ(0U, id_of("4503599627370496"));
    EXPECT_EQ(0U, id_of("0"));
}

TEST(chat, is_read_as_far_as_the_user_may_know_it)
{
    // The hash is optional because plain chats have none, and a missing hash is not the same as a
    // hash of 0.
    struct chat_case {
        std::string object;
        tg_peer peer;
        std::string_view title;
        std::optional<std::uint64_t> hash;
        bool is_closed;
    };
    // Empty and forbidden forms are read without error. They give a peer, and a title where there
    // is one, but count as closed.
    for (const chat_case& c : {
             chat_case{R"(chat(id: 3, title: "Group", photo: chatPhotoEmpty()))",
                       {tg_peer_kind::chat, 3},
                       "Group",
                       {},
                       false},
             chat_case{"chatEmpty(id: 3)", {tg_peer_kind::chat, 3}, "", {}, true},
             chat_case{R"(chatForbidden(id: 3, title: "Old"))", {tg_peer_kind::chat, 3}, "Old", {}, true},
             chat_case{R"(channel(id: 4, access_hash: 6, title: "News", photo: chatPhotoEmpty()))",
                       {tg_peer_kind::channel, 4},
                       "News",
                       6,
                       false},
             chat_case{R"(channelForbidden(id: 4, access_hash: 6, title: "Shut", until_date: 5))",
                       {tg_peer_kind::channel, 4},
                       "Shut",
                       6,
                       true},
         }) {
        tg_chat_record chat;
        EXPECT_EQ(status::ok, read(c.object, chat));
        EXPECT_EQ(c.peer, chat.peer) << c.object;
        EXPECT_EQ(c.title, chat.title);
        EXPECT_EQ(c.hash, chat.access_hash);
        EXPECT_EQ(c.is_closed, chat.is_closed());
    }
}

TEST(channel, tells_since_when_the_user_is_in_it)
{
    // Channel 8 stands first so that the search has to pass over another channel. The fields
    // before the date differ in length between the two, so the date 77 is found only if they are
    // skipped rightly.
    const test_answer answer(
        "messages.forumTopics(chats: [channel(id: 8, photo: chatPhotoEmpty(), date: 1), channel(id: 9, left: true, "
        "usernames: [username(active: true, username: \"f\")], photo: chatPhoto(photo_id: 5, stripped_thumb: \"t\", "
        "dc_id: 2), date: 77)])");
    tg_chat_record channel;
    ASSERT_TRUE(tg_mtproto_find_channel(answer, 9, channel));
    EXPECT_EQ(77U, channel.date);
    EXPECT_EQ("f", channel.username);
    EXPECT_TRUE(channel.is(tg_chat_was_left));
    // No channel 7 is in the answer, which is told by the result alone.
    EXPECT_FALSE(tg_mtproto_find_channel(answer, 7, channel));
}

TEST(chat, says_what_the_user_may_do_there)
{
    // Writing and photos are judged apart, so a "p" can stand where writing is forbidden, as in a
    // group the user has left. Creators and admins are exempt from the default bans. For other
    // members the bans of their own and the default ones add up, which gives "----". A group with
    // a link may be written to without being in it, unless join_to_send is set. In a broadcast
    // channel, writing takes the creator or the right to post, and the right to edit doesn't
    // include it.
    struct {
        const char* kind;
        const char* what;
        const char* expected;  // writes, sends photos, edits and deletes what others wrote
    } const cases[] = {
        {"chat", "", "wp--"},
        {"chat", "default_banned_rights: chatBannedRights(send_messages: true)", "-p--"},
        {"chat", "creator: true, default_banned_rights: chatBannedRights(send_messages: true)", "wp--"},
        {"chat",
         "admin_rights: chatAdminRights(ban_users: true), default_banned_rights: chatBannedRights(send_messages: true)",
         "wp--"},
        {"channel", "megagroup: true, default_banned_rights: chatBannedRights(send_photos: true)", "w---"},
        {"channel",
         "megagroup: true, restriction_reason: [restrictionReason(platform: \"all\")], banned_rights: "
         "chatBannedRights(send_messages: true), default_banned_rights: chatBannedRights(send_photos: true)",
         "----"},
        {"channel", "megagroup: true, left: true", "-p--"},
        {"channel", "megagroup: true, left: true, has_link: true", "wp--"},
        {"channel", "megagroup: true, left: true, has_link: true, join_to_send: true", "-p--"},
        {"channel", "broadcast: true", "-p--"},
        {"channel", "broadcast: true, creator: true", "wped"},
        {"channel", "broadcast: true, admin_rights: chatAdminRights(post_messages: true)", "wp--"},
        {"channel", "broadcast: true, admin_rights: chatAdminRights(edit_messages: true)", "-pe-"},
    };
    for (const auto& c : cases) {
        tg_chat_record chat;
        // The comma is added only when there are further fields, as the first case has none.
        ASSERT_EQ(status::ok, read(std::string(c.kind) + "(id: 4, title: \"News\", photo: chatPhotoEmpty()" +
                                       (*c.what != '\0' ? ", " : "") + c.what + ")",
                                   chat));
        const tg_chat_rights rights = chat.rights();
        const std::string may{rights.forbids(tg_chat_rights::writing) ? '-' : 'w',
                              rights.forbids(tg_chat_rights::photos) ? '-' : 'p', rights.can_edit ? 'e' : '-',
                              rights.can_delete ? 'd' : '-'};
        EXPECT_EQ(c.expected, may) << c.kind << ' ' << c.what;
    }
}
