/*
 * Checks what is read from an answer with chats: the rows of a dialog list, the peer cache with
 * names, the marks for unread chats and a short summary. The helpers at the top write single
 * dialogs as text, which the tests put together into answers. Rows come from the dialogs alone,
 * while the cache also joins them with the chats and users of the same answer. Unknown data, too
 * many entries and answers without a list are tried too, since a struct is used again and must not
 * show old rows.
 */
#include "tg_dialogs.hpp"

#include <memory>

#include "test_answer.hpp"
#include "tg_avatar_store.hpp"

using status = tg_mtproto_tl_status;

namespace {

std::string chat(const std::string& peer, const std::string& more = "", const std::string& settings = "")
{
    // The settings go inside peerNotifySettings; more is put behind it and has to start with a
    // comma.
    return "dialog(peer: " + peer + ", notify_settings: peerNotifySettings(" + settings + ")" + more + ")";
}

std::string person(int id, const std::string& more = "")
{
    return chat("peerUser(user_id: " + std::to_string(id) + ")", more);
}

std::string many(int count)
{
    // The first person stands outside the loop so that commas come only between entries. A count
    // below 1 still gives one.
    std::string list = person(1);
    for (int id = 2; id <= count; ++id)
        list += ", " + person(id);
    return list;
}

// The archive is an entry among the dialogs and has a peer of its own, user 3, who must not turn
// up as a row.
const std::string archive =
    "dialogFolder(folder: folder(id: 1, title: \"Archived chats\", photo: chatPhoto(photo_id: 5, dc_id: 2)), peer: "
    "peerUser(user_id: 3), unread_muted_peers_count: 4, unread_unmuted_peers_count: 5)";

// The ids of the peers, in their order.
std::string ids_of(const tg_dialog_list& list)
{
    std::string ids;
    for (const tg_dialog_row& row : list.rows())
        ids += std::to_string(row.peer.id) + " ";
    return ids;
}

}  // namespace

TEST(dialog_list, has_the_rows_of_an_answer)
{
    tg_dialog_list list;
    const test_answer answer(
        "messages.dialogsSlice(count: 5000, dialogs: [" + archive + ", " +
        chat("peerChannel(channel_id: 9)",
             ", pinned: true, top_message: 21, read_inbox_max_id: 1, read_outbox_max_id: 22, unread_count: 23, "
             "unread_mentions_count: 24, unread_reactions_count: 2, pts: 3, folder_id: 1, ttl_period: 4, draft: "
             "draftMessage(message: \"d\", reply_to: inputReplyToMessage(reply_to_msg_id: 5))",
             "silent: true, mute_until: 50") +
        ", " + person(7) + "])");
    ASSERT_EQ(status::ok, tg_mtproto_parse_dialog_peer_list(answer, list));
    // The total is the count that the server gives, not the number of dialogs in this answer.
    EXPECT_EQ(5000U, list.total);
    EXPECT_EQ("9 7 ", ids_of(list));
    const tg_dialog_row& row = list.rows()[0];
    EXPECT_EQ(tg_peer_kind::channel, row.peer.kind);
    // The four numbers from 21 to 24 differ, so a value read from a neighbouring field would be
    // noticed.
    EXPECT_EQ(21U, row.top_message);
    EXPECT_EQ(22U, row.read_outbox_max_id);
    EXPECT_EQ(23U, row.unread);
    EXPECT_EQ(24U, row.unread_mentions);
    EXPECT_EQ(1U, row.folder);
    EXPECT_TRUE(row.pinned);
    EXPECT_EQ(50U, row.notify->mute_until);
    EXPECT_EQ(4U, tg_mtproto_archive_unread(answer)->muted);
    EXPECT_EQ(5U, tg_mtproto_archive_unread(answer)->unmuted);
    // Without an archive among the dialogs there is no value at all, which differs from an archive
    // with nothing unread.
    EXPECT_FALSE(tg_mtproto_archive_unread(test_answer("messages.dialogs(dialogs: [" + person(1) + "])")));

    ASSERT_EQ(status::ok,
              tg_mtproto_parse_dialog_peer_list(test_answer("messages.dialogs(dialogs: [" + many(40) + "])"), list));
    // The list has room for 32 rows. The other 8 are dropped, but the total counts them and
    // overflow tells of them.
    EXPECT_EQ(32U, list.count);
    EXPECT_EQ(40U, list.total);
    EXPECT_TRUE(list.overflow);
    ASSERT_EQ(status::ok,
              tg_mtproto_parse_dialog_peer_list(test_answer("messages.dialogsNotModified(count: 9)"), list));
    // An unchanged answer leaves neither the rows nor the overflow of the one before.
    EXPECT_TRUE(list.count == 0 && !list.overflow);
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_dialog_peer_list(test_answer("userEmpty()"), list));
}

TEST(dialog_list, ends_with_what_is_new)
{
    // A sound that no layer has yet, in the second chat, and a message that looks like a chat.
    std::string bytes = tl::encode(
        tl::parse("messages.peerDialogs(dialogs: [" + person(1) + ", " +
                  chat("peerUser(user_id: 2)", ", unread_count: 5", "other_sound: notificationSoundNone()") + ", " +
                  person(3) + "], messages: [message(id: 5, peer_id: peerUser(user_id: 1), message: x\"" +
                  tl::to_hex(tl::encode(tl::parse(person(666)))) + "\")], state: updates.state())"));
    // Overwrites the four bytes of the constructor with an id that nothing knows. The size stays
    // the same, so only the sound can't be read.
    bytes.replace(bytes.find(tl::encode(tl::parse("notificationSoundNone()"))), 4, "new!");
    tg_dialog_list list;
    ASSERT_EQ(status::ok, tg_mtproto_parse_dialog_peer_list(test_answer::of_bytes(bytes), list));
    // The size of an unknown value can't be told, so reading stops there and person 3 is lost.
    // Chat 666 in the message text must not be picked up by searching the bytes for the next
    // dialog.
    EXPECT_EQ("1 2 ", ids_of(list));
    // The unread count stands before the settings in the encoded dialog, so it is known, while the
    // settings stay unset.
    EXPECT_EQ(5U, list.rows()[1].unread);
    EXPECT_FALSE(list.rows()[1].notify);
}

TEST(dialog_cache, has_the_listed_chats_with_their_names)
{
    const auto cache = std::make_unique<tg_peer_cache>();
    const test_answer answer(
        "messages.dialogs(dialogs: [" + archive + ", " + person(7, ", top_message: 21, unread_count: 3") + ", " +
        chat("peerChannel(channel_id: 9)", ", folder_id: 1") + ", " + chat("peerChat(chat_id: 4)") +
        "], messages: [message(id: 5, peer_id: peerUser(user_id: 7), media: messageMediaPhoto(photo: photoEmpty()))], "
        "chats: [channel(id: 9, title: \"News\", photo: chatPhotoEmpty()), chatForbidden(id: 4, title: \"Shut\")], "
        "users: [user(id: 7, first_name: \"Ann\"), user(id: 8, first_name: \"Bob\")])");
    ASSERT_EQ(status::ok, tg_mtproto_parse_dialog_peer_cache(answer, *cache));
    ASSERT_EQ(3U, cache->count);
    // The archive counts towards the total but gets no entry: four dialogs, three entries.
    EXPECT_EQ(4U, cache->total_dialogs);
    // Bob is among the users of the answer, but no dialog is with him, so he isn't taken into the
    // cache.
    EXPECT_EQ(1U, cache->users);
    EXPECT_EQ(2U, cache->chats);
    const std::span entries = cache->entries();
    EXPECT_EQ("Ann", entries[0].label());
    EXPECT_EQ(21U, entries[0].top_message);
    EXPECT_EQ(3U, entries[0].unread);
    EXPECT_EQ("News", entries[1].label());
    EXPECT_EQ(1U, entries[1].folder);
    // A chat that one may no longer enter still has a title, and its row stays in the list.
    EXPECT_EQ("Shut", entries[2].label());
    EXPECT_TRUE(entries[2].listed);
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_dialog_peer_cache(test_answer("userEmpty()"), *cache));
    // A failed parse leaves an empty cache, not the chats of the answer before.
    EXPECT_EQ(0U, cache->count);
}

TEST(dialog_cache, has_the_user_when_there_are_only_people)
{
    const auto cache = std::make_unique<tg_peer_cache>();
    const test_answer answer("messages.dialogs(dialogs: [" + person(7) +
                             "], users: [user(id: 7, first_name: \"Ann\"), user(id: 8, self: true, first_name: "
                             "\"Me\", photo: userProfilePhoto(photo_id: 5, dc_id: 2, stripped_thumb: \"tiny\"))])");
    ASSERT_EQ(status::ok, tg_mtproto_parse_dialog_peer_cache(answer, *cache));
    // The second entry is the user who is logged in. There is no dialog with them, so the entry
    // isn't marked as listed.
    ASSERT_EQ(2U, cache->count);
    EXPECT_TRUE(cache->entries()[1].self);
    EXPECT_FALSE(cache->entries()[1].listed);
    // Parsing the cache also passes small pictures on to the avatar store, where they are found by
    // the id of the peer.
    EXPECT_NE(nullptr, tg_mtproto_avatar_lookup(8));
}

TEST(unread_marks, are_a_list_of_chats)
{
    tg_dialog_list list;
    const std::string first = tl::encode(tl::parse("dialogPeer(peer: peerUser(user_id: 7))"));
    const std::string second = tl::encode(tl::parse("dialogPeer(peer: peerChat(chat_id: 8))"));
    const std::string folder = tl::encode(tl::parse("dialogPeerFolder(folder_id: 1)"));
    // This answer is a bare vector: its constructor, a count and the items. The count is given
    // separately, so it can disagree with the items.
    const auto answer = [](int count, const std::string& items) {
        return test_answer::of_bytes(tl::encode_int(tg_tl_vector) + tl::encode_int(static_cast<std::uint32_t>(count)) +
                                     items);
    };
    // A folder counts as one of the three items but yields no row.
    ASSERT_EQ(status::ok, tg_mtproto_parse_dialog_unread_marks(answer(3, first + folder + second), list));
    EXPECT_EQ("7 8 ", ids_of(list));
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_dialog_unread_marks(answer(3, first + "new!" + second), list));
    // The rows before the unknown item are kept although the status is an error.
    EXPECT_EQ("7 ", ids_of(list));
    // As an unsigned number -1 is 4294967295, far more than the one item that follows.
    EXPECT_EQ(status::truncated, tg_mtproto_parse_dialog_unread_marks(answer(-1, first), list));
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_dialog_unread_marks(test_answer("userEmpty()"), list));
}

TEST(dialogs_summary, counts_up_to_the_first_that_are_there)
{
    struct summary_case {
        std::string answer;
        // Unset when the answer has no count of its own, as with messages.dialogs.
        std::optional<std::uint32_t> total;
        std::array<std::uint32_t, 4> numbers;
    };
    const std::string users = "users: [userEmpty(id: 1), userEmpty(id: 2)]";
    // Only the first list that isn't empty is counted. With one dialog and two users the numbers
    // are 1, 0, 0, 0, and the users are reported only if dialogs, messages and chats are all
    // missing.
    for (const summary_case& c : {
             summary_case{"messages.dialogs(" + users + ")", {}, {0, 0, 0, 2}},
             summary_case{"messages.dialogsSlice(count: 50, dialogs: [" + person(1) + "], " + users + ")", 50, {1}},
             summary_case{"messages.dialogs(chats: [chatEmpty(id: 1)], " + users + ")", {}, {0, 0, 1, 0}},
             summary_case{"messages.dialogsNotModified(count: 9)", 9, {}},
         }) {
        tg_dialogs_summary summary;
        EXPECT_EQ(status::ok, tg_mtproto_parse_dialogs_summary(test_answer(c.answer), summary)) << c.answer;
        EXPECT_EQ(c.total, summary.total);
        EXPECT_EQ(c.numbers, (std::array{summary.dialogs, summary.messages, summary.chats, summary.users}));
    }
    tg_dialogs_summary summary;
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_dialogs_summary(test_answer("userEmpty()"), summary));
}
