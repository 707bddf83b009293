/*
 * Checks how an answer with chat folders is turned into a tg_folder_list. The helpers write
 * folders and peers as schema text, test_answer makes an answer of it, and the parser fills a list
 * that the tests keep on the heap. Folders don't hold their chats themselves: all chats lie in
 * room that the list shares out, and the list is asked for the pinned, included and excluded ones
 * of a folder. Where a test parses several times into one list, each parse has to start afresh.
 */
#include "tg_folders.hpp"

#include <memory>

#include "test_answer.hpp"

using status = tg_mtproto_tl_status;

namespace {

// The comma before the fields is fixed, so callers pass at least one field.
std::string folder(const std::string& fields)
{
    return "dialogFilter(title: textWithEntities(text: \"Work\"), " + fields + ")";
}

// Each id is followed by a space, the last one too, so no peers give "" and two give "8 9 ". The
// kind of a peer is lost here and has to be checked apart.
std::string ids_of(std::span<const tg_peer> peers)
{
    std::string ids;
    for (const tg_peer& peer : peers)
        ids += std::to_string(peer.id) + " ";
    return ids;
}

// Makes peers with the ids 1 to count. The first is written before the loop so that commas stand
// only between peers, which means that a count below 1 still gives one peer.
std::string people(int count)
{
    std::string list = "inputPeerUser(user_id: 1)";
    for (int id = 2; id <= count; ++id)
        list += ", inputPeerUser(user_id: " + std::to_string(id) + ")";
    return list;
}

}  // namespace

TEST(folders, say_which_chats_they_show)
{
    const auto list = std::make_unique<tg_folder_list>();
    const std::string all =
        "filters: [dialogFilterDefault(), " +
        folder(
            "contacts: true, exclude_read: true, id: 2, emoticon: \"x\", color: 3, pinned_peers: [inputPeerSelf(), "
            "inputPeerUser(user_id: 7, access_hash: 9)], include_peers: [inputPeerChat(chat_id: 8), "
            "inputPeerEmpty(), inputPeerChannelFromMessage(peer: inputPeerUser(user_id: 1), msg_id: 2, channel_id: "
            "9)], exclude_peers: [inputPeerUserFromMessage(peer: inputPeerSelf(), msg_id: 2, user_id: 10)]") +
        ", dialogFilterChatlist(has_my_invites: true, id: 3, title: textWithEntities(text: \"Shared\"), include_peers: "
        "[inputPeerChannel(channel_id: 11)])]";
    ASSERT_EQ(status::ok, tg_mtproto_parse_dialog_filters(
                              test_answer("messages.dialogFilters(tags_enabled: true, " + all + ")"), *list));
    ASSERT_EQ(3U, list->count);
    const std::span folders = list->folders();
    EXPECT_TRUE(folders[0].shows_all && folders[0].title.empty());
    EXPECT_EQ("Work", folders[1].title);
    EXPECT_EQ(2U, folders[1].id);
    EXPECT_TRUE(tg_tl_has(folders[1].flags, 0) && tg_tl_has(folders[1].flags, 12));
    // inputPeerSelf carries no id, yet it keeps its place as a peer with id 0 that tests as false.
    EXPECT_EQ("0 7 ", ids_of(list->pinned(folders[1])));
    EXPECT_FALSE(list->pinned(folders[1])[0]);
    // inputPeerEmpty leaves no entry. The channel named by way of a message counts as channel 9;
    // the user 1 nested in it must not be taken for the chat.
    EXPECT_EQ("8 9 ", ids_of(list->included(folders[1])));
    EXPECT_EQ((tg_peer{tg_peer_kind::channel, 9}), list->included(folders[1])[1]);
    EXPECT_EQ("10 ", ids_of(list->excluded(folders[1])));
    // has_my_invites is set in the text, but a shared folder has to come out without flags.
    EXPECT_TRUE(folders[2].is_shared && folders[2].flags == 0);
    EXPECT_EQ("11 ", ids_of(list->included(folders[2])));
    EXPECT_EQ("", ids_of(list->excluded(folders[2])));
}

TEST(folders, share_the_room_for_their_chats)
{
    const auto list = std::make_unique<tg_folder_list>();
    const auto parse = [&](const std::string& filters) {
        return tg_mtproto_parse_dialog_filters(test_answer("messages.dialogFilters(filters: [" + filters + "])"),
                                               *list);
    };
    // The room is 2400 peers for all folders together. The first takes 2000, so 400 of the 500
    // pinned ones fit and nothing is left for the included one. Running out of room is no error:
    // the status stays ok.
    ASSERT_EQ(status::ok, parse(folder("include_peers: [" + people(2000) + "]") + ", " +
                                folder("pinned_peers: [" + people(500) + "], include_peers: [" + people(1) + "]") +
                                ", " + folder("id: 9")));
    EXPECT_EQ(2400U, list->peer_count);
    EXPECT_EQ(400U, list->pinned(list->folders()[1]).size());
    EXPECT_EQ(0U, list->included(list->folders()[1]).size());

    // One folder more than the 32 that fit. The peer of the 33rd is not kept either, and a
    // peer_count of 32 shows that the 2400 from the parse before are gone.
    std::string many = folder("include_peers: [" + people(1) + "]");
    for (int i = 1; i < 33; ++i)
        many += ", " + folder("include_peers: [" + people(1) + "]");
    ASSERT_EQ(status::ok, parse(many));
    EXPECT_EQ(32U, list->count);
    EXPECT_EQ(32U, list->peer_count);
    EXPECT_TRUE(list->overflow);
}

TEST(folders, are_there_up_to_one_that_is_new)
{
    const auto list = std::make_unique<tg_folder_list>();
    std::string bytes = tl::encode(tl::parse("messages.dialogFilters(filters: [" + folder("id: 1") + ", " +
                                             folder("include_peers: [" + people(2) + ", inputPeerEmpty()]") + "])"));
    // inputPeerEmpty has no fields, so its encoding is just the 4 bytes of its id, and swapping
    // them for an unknown id leaves all other bytes in place.
    bytes.replace(bytes.find(tl::encode(tl::parse("inputPeerEmpty()"))), 4, "new!");
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_dialog_filters(test_answer::of_bytes(bytes), *list));
    // The folder before the unknown peer stays. The broken one is dropped with the two peers that
    // were read before it failed.
    EXPECT_EQ(1U, list->count);
    EXPECT_EQ(0U, list->peer_count);
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_dialog_filters(test_answer("userEmpty()"), *list));
}
