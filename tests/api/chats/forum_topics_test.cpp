/*
 * Checks how an answer with forum topics is read into a tg_forum_topic_list, and when a topic
 * counts as unread as a whole. Besides the topics, the parser notes where the messages of the
 * answer begin, so that they can be read later from the same bytes. The tests cover a complete
 * answer, one with too many topics and one with an unknown object inside a topic. The last test
 * needs no answer and sets the fields of a topic by hand.
 */
#include "tg_forum_topics.hpp"

#include <memory>

#include "test_answer.hpp"

using status = tg_mtproto_tl_status;

namespace {

// What is passed as more has to bring its own leading comma. The sound inside the notify settings
// gives a test something to break in the middle of a topic.
std::string topic(int id, const std::string& more = "")
{
    return "forumTopic(id: " + std::to_string(id) +
           ", from_id: peerUser(user_id: 7), notify_settings: peerNotifySettings(other_sound: "
           "notificationSoundNone())" +
           more + ")";
}

std::string ids_of(const tg_forum_topic_list& list)
{
    std::string ids;
    for (const tg_forum_topic& each : list.topics())
        ids += std::to_string(each.id) + " ";
    return ids;
}

}  // namespace

TEST(forum_topics, are_listed_with_their_counts)
{
    const auto list = std::make_unique<tg_forum_topic_list>();
    // The numbers differ from field to field, so a value read from its neighbour's place is
    // noticed. The deleted topic stands between two others to show that reading goes on behind it.
    const std::string answer =
        "messages.forumTopics(count: 70, topics: [" +
        topic(5,
              ", my: true, closed: true, pinned: true, hidden: true, date: 9, title: \"Talk\", icon_color: 27966412, "
              "icon_emoji_id: 4, top_message: 21, read_inbox_max_id: 22, read_outbox_max_id: 1, unread_count: 23, "
              "unread_mentions_count: 24, draft: draftMessage(message: \"d\")") +
        ", forumTopicDeleted(id: 6), " + topic(7) +
        "], messages: [messageService(id: 21, peer_id: peerChannel(channel_id: 9), action: "
        "messageActionPinMessage())])";
    ASSERT_EQ(status::ok, tg_mtproto_parse_forum_topics(test_answer(answer), *list));
    EXPECT_EQ("5 7 ", ids_of(*list));
    // The total is the count that the answer states, not the number of topics listed, which is 2
    // here.
    EXPECT_EQ(70U, list->total);
    const tg_forum_topic& first = list->topics()[0];
    EXPECT_EQ("Talk", first.title);
    EXPECT_EQ(9U, first.date);
    // Only the lower 24 bits of the colour are kept: 27966412 is 0x1AABBCC, which becomes
    // 0xAABBCC.
    EXPECT_EQ(0xAABBCCU, first.icon_colour);
    EXPECT_EQ(21U, first.top_message);
    EXPECT_EQ(22U, first.read_inbox_max_id);
    EXPECT_EQ(23U, first.unread);
    EXPECT_EQ(24U, first.unread_mentions);
    EXPECT_TRUE(first.my && first.closed && first.pinned && first.hidden);
    // The offset counts from behind the 4-byte id of the answer, hence the 4 added to find the
    // place in the whole encoding. What starts there is the vector itself, with its id and count.
    const std::string messages = tl::encode(tl::parse(answer)).substr(4 + list->messages_offset);
    EXPECT_EQ(tl::encode_int(tg_tl_vector) + tl::encode_int(1), messages.substr(0, 8));

    // With 130 topics, two more than fit, the parse still succeeds and reports the cut through
    // truncated.
    std::string many = topic(1);
    for (int id = 2; id <= 130; ++id)
        many += ", " + topic(id);
    ASSERT_EQ(status::ok,
              tg_mtproto_parse_forum_topics(test_answer("messages.forumTopics(topics: [" + many + "])"), *list));
    EXPECT_EQ(128U, list->count);
    EXPECT_TRUE(list->truncated);
    EXPECT_EQ(0U, list->messages_offset);
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_forum_topics(test_answer("userEmpty()"), *list));
}

TEST(forum_topics, end_with_what_is_new)
{
    const auto list = std::make_unique<tg_forum_topic_list>();
    const std::string message = "message(id: 3, peer_id: peerChannel(channel_id: 9), message: ";
    // The text of the message holds the bytes of a whole topic 666. A parser that searched for the
    // id of a topic instead of reading object by object would list it.
    std::string bytes =
        tl::encode(tl::parse("messages.forumTopics(topics: [" + topic(5) + ", " + topic(6) + "], messages: [" +
                             message + "x\"" + tl::to_hex(tl::encode(tl::parse(topic(666)))) + "\")])"));
    const std::string messages =
        tl::encode_int(tg_tl_vector) + tl::encode_int(1) + tl::encode(tl::parse(message + "\"\")")).substr(0, 4);
    ASSERT_EQ(status::ok, tg_mtproto_parse_forum_topics(test_answer::of_bytes(bytes), *list));
    EXPECT_EQ("5 6 ", ids_of(*list));
    EXPECT_EQ(bytes.find(messages) - 4, list->messages_offset);
    // The first match lies in the settings of topic 5. That topic is still listed, but its end
    // can't be found any more, so topic 6 and the messages are lost and the offset is 0, with the
    // status still ok.
    bytes.replace(bytes.find(tl::encode(tl::parse("notificationSoundNone()"))), 4, "new!");
    ASSERT_EQ(status::ok, tg_mtproto_parse_forum_topics(test_answer::of_bytes(bytes), *list));
    EXPECT_EQ("5 ", ids_of(*list));
    EXPECT_EQ(0U, list->messages_offset);
}

// Each check changes one thing in the case that passes. A topic dated 100 passes against 100 but
// not against 101, and a time of 0 fails although the topic is later. The id goes back to 5 before
// unread is set, as id 1 alone already makes the answer false.
TEST(forum_topic, is_unread_as_a_whole_when_it_is_new_to_the_user)
{
    tg_forum_topic topic;
    topic.id = 5;
    topic.date = 100;
    topic.top_message = 6;
    EXPECT_TRUE(tg_mtproto_topic_all_unread(topic, 100, false));
    EXPECT_FALSE(tg_mtproto_topic_all_unread(topic, 101, false));
    EXPECT_FALSE(tg_mtproto_topic_all_unread(topic, 0, false));
    EXPECT_FALSE(tg_mtproto_topic_all_unread(topic, 100, true));
    topic.id = 1;
    EXPECT_FALSE(tg_mtproto_topic_all_unread(topic, 100, false));
    topic.id = 5;
    topic.unread = 1;
    EXPECT_FALSE(tg_mtproto_topic_all_unread(topic, 100, false));
}
