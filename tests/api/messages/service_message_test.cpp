/*
 * Checks the sentences that stand for service messages in a chat. Each action is written as schema
 * text, encoded, read by the common message reader into a record and then put into words with the
 * names given. The table runs each action twice over the same fields, once with another person
 * acting and once with the user, so both wordings come from equal bytes. The cases behind it cover
 * a missing sender, a channel post and a call.
 */
#include <gtest/gtest.h>

#include <memory>

#include "test_answer.hpp"
#include "tg_message_reader.hpp"
#include "tg_service_message.hpp"

namespace {

// Id 7 is the one who acts. The table uses the same id as the person added or removed, which turns
// "added" into "joined" and "removed" into "left".
constexpr const char* somebody = "from_id: peerUser(user_id: 7)";

// The names are, in order, who acted, whether that is the user, and the other person.
std::string told(const std::string& fields, const tg_service_names& names)
{
    const std::string bytes =
        tl::encode(tl::parse("messageService(id: 5, date: 9, peer_id: peerChannel(channel_id: 9), " + fields + ")"));
    tg_mtproto_tl_reader in{tg_bytes_of(bytes)};
    // A record of its own for each call, so no text can stay from the case before.
    const auto message = std::make_unique<tg_message_record>();
    tg_peer chat;
    EXPECT_EQ(tg_mtproto_tl_status::ok, tg_read_common_message_text(in, *message, chat)) << fields;
    EXPECT_TRUE(message->has_text) << fields;
    // Copied into a string, since the record ends with this function.
    return std::string(tg_mtproto_service_text(*message, names));
}

}  // namespace

TEST(service_message, says_who_did_what)
{
    struct event {
        std::string action;
        const char* by_ann;
        const char* by_you;
    };
    // The wording of a call doesn't name who acted, so both columns expect the same.
    const std::string call = "messageActionPhoneCall(video: true, call_id: 1, reason: phoneCallDiscardReasonMissed())";
    // Several people are told as the first name and a count: [8, 9, 10] is Bob and 2 more. Periods
    // take the largest unit that fits evenly: 1209600 / 86400 is 14 days, so 2 weeks, while 90 is
    // no whole minute and stays in seconds. Of a topic edit with a title and a closed flag only
    // the new title is told. An action without a wording of its own becomes "Service message".
    for (const auto& [action, by_ann, by_you] : {
             event{"messageActionChatAddUser(users: [7])", "Ann joined the group", "You joined the group"},
             event{"messageActionChatAddUser(users: [8])", "Ann added Bob", "You added Bob"},
             event{"messageActionChatAddUser(users: [8, 9])", "Ann added Bob and 1 more", "You added Bob and 1 more"},
             event{"messageActionChatAddUser(users: [8, 9, 10])", "Ann added Bob and 2 more",
                   "You added Bob and 2 more"},
             event{"messageActionChatDeleteUser(user_id: 7)", "Ann left the group", "You left the group"},
             event{"messageActionChatCreate(title: \"T\", users: [8])", "Ann created the group \"T\"",
                   "You created the group \"T\""},
             event{"messageActionChatJoinedByLink(inviter_id: 8)", "Ann joined the group via invite link",
                   "You joined the group via invite link"},
             event{"messageActionSetMessagesTTL(period: 86400)", "Ann set messages to auto-delete after 1 day",
                   "You set messages to auto-delete after 1 day"},
             event{"messageActionSetMessagesTTL(period: 1209600)", "Ann set messages to auto-delete after 2 weeks",
                   "You set messages to auto-delete after 2 weeks"},
             event{"messageActionSetMessagesTTL(period: 90)", "Ann set messages to auto-delete after 90 seconds",
                   "You set messages to auto-delete after 90 seconds"},
             event{"messageActionSetMessagesTTL()", "Ann turned off auto-delete", "You turned off auto-delete"},
             event{"messageActionTopicEdit(closed: false, hidden: false)", "Ann reopened the topic",
                   "You reopened the topic"},
             event{"messageActionTopicEdit(title: \"T\", closed: true)", "Ann renamed the topic to \"T\"",
                   "You renamed the topic to \"T\""},
             event{"messageActionGameScore(game_id: 1, score: 12)", "Ann scored 12", "You scored 12"},
             event{"messageActionBoostApply(boosts: 3)", "Ann boosted the group 3 times",
                   "You boosted the group 3 times"},
             event{call, "Missed video call", "Missed video call"},
             event{"messageActionCustomAction(message: \"as it is\")", "as it is", "as it is"},
             event{"messageActionPaidMessagesPrice(stars: 5)", "Service message", "Service message"},
         }) {
        // The parentheses make the first sum one with a std::string; two plain literals can't be
        // added.
        const std::string fields = somebody + (", action: " + action);
        EXPECT_EQ(by_ann, told(fields, {"Ann", false, "Bob"})) << action;
        EXPECT_EQ(by_you, told(fields, {"Ann", true, "Bob"})) << action;
    }
    // Without a sender and without names it is "Someone", and the quoted text comes from the reply
    // header.
    EXPECT_EQ("Someone pinned \"old\"", told("reply_to: messageReplyHeader(reply_to_msg_id: 1, quote_text: \"old\"), "
                                             "action: messageActionPinMessage()",
                                             {}));
    // For a post the channel is the one who acts, even when the names say it is the user.
    EXPECT_EQ("Channel renamed to \"N\"",
              told("post: true, action: messageActionChatEditTitle(title: \"N\")", {"Ann", true, ""}));
    // 3725 seconds are 1 * 3600 + 2 * 60 + 5, with minutes and seconds filled up to two digits.
    EXPECT_EQ("Outgoing call (1:02:05)",
              told("out: true, action: messageActionPhoneCall(call_id: 1, duration: 3725)", {"Ann", true, ""}));
}
