/*
 * Checks how reactions are read from a message and from an update, which of them a chat allows,
 * and how an emoji becomes a code point and back. The inputs are written as schema text and
 * encoded first, so the readers work on real wire bytes. The expected values show what is kept
 * when there are more reactions than places, and what is left in a record after a failed read.
 */
#include "tg_reactions.hpp"

#include <gtest/gtest.h>

#include "test_answer.hpp"

TEST(reactions, keep_the_user_s_own)
{
    // Text for one reactionCount; more is put in front for optional fields such as chosen_order.
    const auto of = [](const char* emoji, int count, const char* more = "") {
        return std::string("reactionCount(") + more + "reaction: reactionEmoji(emoticon: \"" + emoji +
               "\"), count: " + std::to_string(count) + ")";
    };
    // Five results go in and four are kept. The user's own comes last with the lowest count, yet
    // it stands at index 3, where the paid one would be by order.
    const std::string bytes = tl::encode(
        tl::parse("messageReactions(results: [" + of("\xF0\x9F\x91\x8D", 5) + ", " + of("\xE2\x9D\xA4\xEF\xB8\x8F", 4) +
                  ", " + of("\xF0\x9F\x94\xA5", 3) + ", reactionCount(reaction: reactionPaid(), count: 2), " +
                  of("\xF0\x9F\x91\x8F", 1, "chosen_order: 1, ") + "])"));
    tg_mtproto_tl_reader in{tg_bytes_of(bytes)};
    tg_message_reactions reactions;
    ASSERT_EQ(tg_mtproto_tl_status::ok, tg_mtproto_tl_read(in, reactions));
    ASSERT_EQ(4, reactions.count);
    // The heart is sent as U+2764 and U+FE0F, and only the first is kept.
    EXPECT_EQ((tg_reaction_item{0x2764, 4, false}), reactions.items()[1]);
    EXPECT_EQ((tg_reaction_item{0x1F44F, 1, true}), reactions.items()[3]);
    // Choosing the reaction that is already the user's gives 0, any other gives its own code
    // point.
    EXPECT_EQ(0U, tg_reaction_choice_cp(reactions, 0x1F44F));
    EXPECT_EQ(0x2764U, tg_reaction_choice_cp(reactions, 0x2764));
    in = {tg_bytes_of(bytes).first(bytes.size() - 4)};
    // The record still held four reactions from the read above, and a failed read must empty it.
    EXPECT_EQ(tg_mtproto_tl_status::truncated, tg_mtproto_tl_read(in, reactions));
    EXPECT_EQ(0, reactions.count);
}

TEST(reactions, change_with_an_update)
{
    const auto update = [](const std::string& fields) {
        const std::string bytes = tl::encode(
            tl::parse("updateMessageReactions(peer: peerUser(user_id: 7), msg_id: 5, " + fields +
                      "reactions: messageReactions(results: [reactionCount(reaction: reactionPaid(), count: 2)]))"));
        // Starts behind the four bytes of the update's constructor, because the reader called here
        // expects the fields.
        tg_mtproto_tl_reader in{tg_bytes_of(bytes), 4};
        tg_reactions_update read;
        EXPECT_EQ(tg_mtproto_tl_status::ok, tg_mtproto_read_update_message_reactions(in, read)) << fields;
        EXPECT_EQ(5U, read.message_id);
        // A paid reaction takes a place like the others.
        EXPECT_EQ(1, read.reactions.count);
        return read.peer;
    };
    EXPECT_EQ((tg_peer{tg_peer_kind::user, 7}), update("top_msg_id: 2, "));
    // With saved_peer_id the peer comes back empty, though the update names peerUser 7; message id
    // and reactions are still read.
    EXPECT_FALSE(update("saved_peer_id: peerUser(user_id: 8), "));
}

TEST(reactions, are_those_that_a_chat_allows)
{
    // Gives mode and count as "2/1", or "unknown" when the scan finds no setting.
    const auto allowed = [](const std::string& reactions) {
        tg_allowed_reactions read;
        const test_answer chat(
            "messages.chatFull(full_chat: chatFull(id: 1, about: \"\", participants: "
            "chatParticipantsForbidden(chat_id: 1), notify_settings: peerNotifySettings()" +
            reactions + "))");
        return tg_mtproto_scan_chat_reactions(chat, read)
                   ? std::to_string(static_cast<int>(read.mode)) + "/" + std::to_string(read.count)
                   : "unknown";
    };
    EXPECT_EQ("unknown", allowed(""));
    EXPECT_EQ("0/0", allowed(", available_reactions: chatReactionsAll()"));
    EXPECT_EQ("1/0", allowed(", available_reactions: chatReactionsNone()"));
    // Three entries count as one: the repeated emoji is taken once and the custom one not at all.
    EXPECT_EQ(
        "2/1",
        allowed(", available_reactions: chatReactionsSome(reactions: [reactionEmoji(emoticon: \"\xF0\x9F\x94\xA5\"), "
                "reactionEmoji(emoticon: \"\xF0\x9F\x94\xA5\"), reactionCustomEmoji(document_id: 1)])"));
}

TEST(reactions, have_one_emoji_each)
{
    // One emoji with its variation selector passes. Two emoji, or the first byte of a four-byte
    // sequence alone, give 0.
    EXPECT_EQ(0x2764U, tg_reaction_parse_emoji("\xE2\x9D\xA4\xEF\xB8\x8F"));
    EXPECT_EQ(0U, tg_reaction_parse_emoji("\xF0\x9F\x91\x8D\xF0\x9F\x91\x8D"));
    EXPECT_EQ(0U, tg_reaction_parse_emoji("\xF0"));
    EXPECT_EQ("\xF0\x9F\x91\x8D", tg_reaction_encode(0x1F44D));
    EXPECT_TRUE(tg_reaction_encode('a').empty());
    EXPECT_EQ(0x1F525U, tg_reaction_standard_find("fire"));
}
