// Lists of chats as the service may send them by its schema.
#include <memory>

#include "test_answer.hpp"
#include "test_objects.hpp"
#include "tg_contacts.hpp"
#include "tg_dialogs.hpp"
#include "tg_folders.hpp"
#include "tg_forum_topics.hpp"

using status = tg_mtproto_tl_status;

namespace {

// Each round also parses many shortened copies of its answers, so the running time grows much
// faster than this number.
constexpr int rounds = 200;

// Reads it cut short at many lengths too, each time in a room of its own, so that a read behind its
// end is noticed.
template <class function>
void read_in_pieces(const std::string& bytes, const function& read)
{
    // Adding 1 keeps the step above zero for short input, and the number of cuts stays at 60 or
    // less. 1200 bytes give a step of 21 and 57 cuts. The first cut has 4 bytes, so the id of the
    // object is whole.
    const std::size_t step = bytes.size() / 60 + 1;
    for (std::size_t length = 4; length < bytes.size(); length += step)
        read(test_answer::of_bytes(bytes.substr(0, length)));
}

// The number is drawn once, before the loop, and may be zero, so empty lists are tested too.
tl::list some(random_objects& objects, std::string_view type)
{
    tl::list made;
    for (unsigned left = objects.below(6); left > 0; --left)
        made.push_back(objects.make(type));
    return made;
}

}  // namespace

TEST(random_dialogs, are_all_listed)
{
    random_objects objects(3);
    // The list and the cache are used in all rounds, and the shortened reads leave whatever they
    // got in them. The full parse of the next round therefore has to clear them first.
    tg_dialog_list list;
    const auto cache = std::make_unique<tg_peer_cache>();
    for (int round = 0; round < rounds; ++round) {
        const tl::list dialogs = some(objects, "Dialog");
        const tl::object answer("messages.dialogs", {{"dialogs", dialogs},
                                                     {"messages", some(objects, "Message")},
                                                     {"chats", some(objects, "Chat")},
                                                     {"users", some(objects, "User")}});
        const std::string bytes = tl::encode(answer);
        ASSERT_EQ(status::ok, tg_mtproto_parse_dialog_peer_list(test_answer::of_bytes(bytes), list));
        std::size_t row = 0;
        for (const tl::value& dialog : dialogs) {
            // The type Dialog has a second form that stands for a folder. It gets no row, so the
            // row index moves on only for real dialogs.
            if (dialog.name() != "dialog")
                continue;
            // Stops the test before a row that isn't there would be looked at.
            ASSERT_LT(row, list.count) << tl::print(answer);
            EXPECT_EQ(dialog["top_message"].number(), list.rows()[row].top_message);
            EXPECT_EQ(dialog["unread_mentions_count"].number(), list.rows()[row].unread_mentions);
            EXPECT_EQ(dialog["folder_id"].number(), list.rows()[row].folder);
            ++row;
        }
        EXPECT_EQ(row, list.count);

        ASSERT_EQ(status::ok, tg_mtproto_parse_dialog_peer_cache(test_answer::of_bytes(bytes), *cache));
        // Unlike the rows above, the entries are not compared with the answer: only one with the
        // id 666 fails the round.
        for (const tg_peer_cache_entry& entry : cache->entries())
            EXPECT_NE(666U, entry.peer.id) << tl::print(answer);
        // The status of a shortened read is ignored, as a cut may fall where the answer still
        // makes sense. What matters is that the parsers stay within the bytes given.
        read_in_pieces(bytes, [&](const test_answer& cut) {
            (void)tg_mtproto_parse_dialog_peer_list(cut, list);
            (void)tg_mtproto_parse_dialog_peer_cache(cut, *cache);
        });
    }
}

TEST(random_people, are_read_by_name)
{
    random_objects objects(4);
    for (int round = 0; round < rounds; ++round) {
        const tl::value made = objects.make("user");
        const std::string bytes = tl::encode(made);
        tg_mtproto_tl_reader in{tg_bytes_of(bytes)};
        tg_user_record user;
        ASSERT_EQ(status::ok, tg_mtproto_tl_read(in, user)) << tl::print(made);
        EXPECT_EQ(static_cast<std::uint64_t>(made["id"].number()), user.id);
        // The made name goes through tg_person_name first because the record keeps names in that
        // form, not as they were sent.
        EXPECT_EQ(tg_person_name(made["last_name"].text()), user.last_name);
        EXPECT_EQ(static_cast<std::uint64_t>(made["photo"]["photo_id"].number()), user.photo.id);
        // Holds both ways: without a status the presence stays unknown, and with one it must not.
        EXPECT_EQ(made["status"].name().empty(), user.status.presence == tg_presence::unknown) << tl::print(made);

        const tl::value channel = objects.make("channel");
        // Kept in a string of its own, since the reader only looks at the bytes and they have to
        // live until the channel is read.
        const std::string channel_bytes = tl::encode(channel);
        in = {tg_bytes_of(channel_bytes)};
        tg_chat_record chat;
        ASSERT_EQ(status::ok, tg_mtproto_tl_read(in, chat)) << tl::print(channel);
        EXPECT_EQ(tg_utf8_text<128>(channel["title"].text()), chat.title);
        EXPECT_EQ(channel["date"].number(), chat.date);
    }
}

TEST(random_folders_and_topics, are_all_listed)
{
    random_objects objects(5);
    const auto folders = std::make_unique<tg_folder_list>();
    const auto topics = std::make_unique<tg_forum_topic_list>();
    for (int round = 0; round < rounds; ++round) {
        const tl::value filters = objects.make("messages.dialogFilters");
        const std::string filter_bytes = tl::encode(filters);
        EXPECT_EQ(status::ok, tg_mtproto_parse_dialog_filters(test_answer::of_bytes(filter_bytes), *folders))
            << tl::print(filters);
        // Folders of every form are counted, unlike deleted topics below, so the sizes must match
        // exactly.
        EXPECT_EQ(filters["filters"].items().size(), folders->count);
        read_in_pieces(filter_bytes,
                       [&](const test_answer& cut) { (void)tg_mtproto_parse_dialog_filters(cut, *folders); });

        const tl::value forum = objects.make("messages.forumTopics", 5);
        const std::string forum_bytes = tl::encode(forum);
        EXPECT_EQ(status::ok, tg_mtproto_parse_forum_topics(test_answer::of_bytes(forum_bytes), *topics));
        const auto is_there = [](const tl::value& topic) { return topic.name() == "forumTopic"; };
        EXPECT_EQ(std::ranges::count_if(forum["topics"].items(), is_there), topics->count) << tl::print(forum);
        // An offset of 0 has to mean that there are no messages, and nothing else, for those who
        // use it to find them.
        EXPECT_EQ(forum["messages"].items().empty(), topics->messages_offset == 0);
        read_in_pieces(forum_bytes, [&](const test_answer& cut) { (void)tg_mtproto_parse_forum_topics(cut, *topics); });
    }
}
