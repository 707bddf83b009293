// From a request to the records, by way of the test data centre.
#include <memory>

#include "test_connection.hpp"
#include "tg_ask.hpp"
#include "tg_contacts.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_dialogs.hpp"
#include "tg_history_requests.hpp"
#include "tg_message_answers.hpp"
#include "tg_message_list.hpp"
#include "tg_send_requests.hpp"

using read_as = tg_mtproto_tl_status;

// Holds what the tests share: a connection made on construction, the cache of chats and the list
// of messages. Each request overwrites the answer, so it must be parsed before the next one is
// sent.
class world : public connected_test {
protected:
    world() { connect(); }

    // Builds a request from the builder and its arguments, sends it and leaves the reply in
    // answer. A failed assertion ends this method but not the test that called it.
    template <class builder, class... values>
    void ask(builder build, const values&... arguments)
    {
        const tg_request<512> request(build, arguments...);
        ASSERT_EQ(tg_outcome::answered, tg_ask(target, request, answer, {log, "test"})) << log.take();
    }
    // Finds a chat by its exact title, so the cache must have been filled from a dialogs request
    // first.
    tg_input_peer chat(std::string_view title) const
    {
        for (const tg_peer_cache_entry& each : cache->entries())
            if (each.title == title)
                return each.input_peer();
        // A fatal assertion cannot be used in a function that returns a value, so an unknown title
        // marks the test as failed and yields an empty peer.
        ADD_FAILURE() << "no chat " << title;
        return {};
    }
    // Joins the first 12 bytes of the messages in list order, with a bar after each, so one
    // comparison checks both content and order.
    std::string texts() const
    {
        std::string all;
        for (const tg_message_record& message : list->records())
            all += std::string(message.text.view().substr(0, 12)) + "|";
        return all;
    }

    std::unique_ptr<tg_peer_cache> cache = std::make_unique<tg_peer_cache>();
    std::unique_ptr<tg_message_text_list> list = std::make_unique<tg_message_text_list>();
};

TEST_F(world, has_chats_with_messages_in_them)
{
    // Must come first: the later lookups by title and by chat id read the cache filled here.
    ask(tg_mtproto_build_messages_get_dialogs, tg_dialog_page{.limit = 20});
    ASSERT_EQ(read_as::ok, tg_mtproto_parse_dialog_peer_cache(answer, *cache));
    EXPECT_EQ(7U, cache->count);
    EXPECT_EQ("Garden club", cache->entries()[0].title);

    ask(tg_mtproto_build_messages_get_history, chat("Garden club"), tg_history_page{.limit = 2});
    ASSERT_EQ(read_as::ok, tg_mtproto_parse_message_text_list(answer, *list));
    EXPECT_EQ("Mind the hed|I do. The ke|", texts());
    EXPECT_EQ(3U, list->total);
    // Pages back from the last message of the first page. Two of the three messages were read, so
    // one is left, and parsing replaces the old records.
    ask(tg_mtproto_build_messages_get_history, chat("Garden club"),
        tg_history_page{.offset_id = list->records()[1].id, .limit = 2});
    ASSERT_EQ(read_as::ok, tg_mtproto_parse_message_text_list(answer, *list));
    EXPECT_EQ("Who waters t|", texts());

    ask(tg_mtproto_build_messages_search, chat("Amiga evening"), tg_message_search{.text = "MONITOR", .limit = 5});
    ASSERT_EQ(read_as::ok, tg_mtproto_parse_message_text_list(answer, *list));
    EXPECT_EQ("Thursday at |", texts());
    EXPECT_EQ(1U, list->total);
    ask(tg_mtproto_build_messages_search_global, std::string_view("the"), tg_global_search_page{.limit = 5});
    ASSERT_EQ(read_as::ok, tg_mtproto_parse_message_text_list(answer, *list));
    EXPECT_EQ(5U, list->count);
    EXPECT_EQ(9U, list->total);
    // Guards the dereference below, and tells that more results follow.
    ASSERT_TRUE(list->next_rate);
    // The next page continues from the rate, chat and id of the last result, index 4 of 5. It
    // brings the remaining 4 of 9 and no further rate.
    ask(tg_mtproto_build_messages_search_global, std::string_view("the"),
        tg_global_search_page{5, *list->next_rate, cache->find(list->chats()[4])->input_peer(), list->records()[4].id});
    ASSERT_EQ(read_as::ok, tg_mtproto_parse_message_text_list(answer, *list));
    EXPECT_EQ(4U, list->count);
    EXPECT_FALSE(list->next_rate);

    ask(tg_mtproto_build_messages_get_peer_dialogs, chat("Garden club"));
    const auto dialogs = std::make_unique<tg_dialog_list>();
    ASSERT_EQ(read_as::ok, tg_mtproto_parse_dialog_peer_list(answer, *dialogs));
    EXPECT_EQ(1U, dialogs->rows()[0].unread);
}

TEST_F(world, takes_messages_and_tells_their_ids)
{
    // One's own chat needs no lookup, so the cache stays empty here.
    const tg_input_peer self{{tg_peer_kind::self}, {}};
    ask(tg_mtproto_build_messages_send_message, self, std::string_view("A note"), tg_random_id(), tg_send_options{});
    const auto sent = std::make_unique<tg_updates_summary>();
    ASSERT_EQ(read_as::ok, tg_mtproto_parse_updates_summary(answer, *sent));
    EXPECT_TRUE(sent->found);
    ask(tg_mtproto_build_messages_get_history, self, tg_history_page{.limit = 1});
    ASSERT_EQ(read_as::ok, tg_mtproto_parse_message_text_list(answer, *list));
    EXPECT_EQ("A note|", texts());
    // The id told on sending must be the one the history gives for the same note.
    EXPECT_EQ(sent->message_id, list->records()[0].id);
}
