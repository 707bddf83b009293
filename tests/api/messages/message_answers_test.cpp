#include "tg_message_answers.hpp"

#include <gtest/gtest.h>

#include <memory>

#include "test_answer.hpp"

using status = tg_mtproto_tl_status;

TEST(updates_summary, tells_what_a_sent_message_got)
{
    const auto summary = [](const std::string& answer) {
        auto read = std::make_unique<tg_updates_summary>();
        EXPECT_EQ(status::ok, tg_mtproto_parse_updates_summary(test_answer(answer), *read)) << answer;
        return read;
    };
    const std::string page = "media: messageMediaWebPage(webpage: webPage(id: 4, url: \"https://a\", title: \"T\"))";
    const auto sent = [&page](int id) {
        return "updates(updates: [updateMessageID(id: 500, random_id: 1), updateNewChannelMessage(message: "
               "message(id: " +
               std::to_string(id) + ", peer_id: peerChannel(channel_id: 9), date: 77, message: \"m\", " + page + "))])";
    };
    EXPECT_EQ(500U, summary(sent(500))->message_id);
    EXPECT_EQ(77U, summary(sent(500))->date);
    EXPECT_EQ("https://a", summary(sent(500))->web_page.url);
    EXPECT_TRUE(summary(sent(499))->found);
    EXPECT_EQ(0U, summary(sent(499))->date);
    EXPECT_EQ("", summary(sent(499))->web_page.url);
    EXPECT_FALSE(summary("updates(updates: [updateNewMessage(message: messageEmpty(id: 3))])")->found);

    const auto brief = summary("updateShortSentMessage(id: 6, date: 8, " + page + ")");
    EXPECT_EQ(6U, brief->message_id);
    EXPECT_EQ(8U, brief->date);
    EXPECT_EQ("https://a", brief->web_page.url);
}

TEST(message_answers, are_read)
{
    tg_messages_summary summary;
    ASSERT_EQ(status::ok,
              tg_mtproto_parse_messages_summary(
                  test_answer("messages.channelMessages(pts: 1, count: 8, users: [userEmpty(id: 1)])"), summary));
    EXPECT_EQ(8U, summary.total);
    EXPECT_EQ(1U, summary.users);
    ASSERT_EQ(status::ok, tg_mtproto_parse_messages_summary(test_answer("messages.messages()"), summary));
    EXPECT_EQ(std::nullopt, summary.total);
    std::uint32_t offset = 9;
    EXPECT_EQ(status::ok, tg_mtproto_parse_affected_history_offset(
                              test_answer("messages.affectedHistory(pts: 1, pts_count: 2, offset: 3)"), offset));
    EXPECT_EQ(3U, offset);
    tg_message_text text;
    EXPECT_TRUE(tg_mtproto_parse_translate_result(
        test_answer("messages.translateResult(result: [textWithEntities(text: x\"611c62\")])"), text));
    EXPECT_EQ("a b", text);
    EXPECT_FALSE(tg_mtproto_parse_translate_result(test_answer("messages.translateResult(result: [])"), text));
    tg_bot_callback_answer said;
    EXPECT_TRUE(tg_mtproto_parse_bot_callback_answer(
        test_answer("messages.botCallbackAnswer(alert: true, message: \"Hi\")"), said));
    EXPECT_TRUE(said.alert);
    EXPECT_EQ("Hi", said.message);
    EXPECT_FALSE(tg_mtproto_parse_bot_callback_answer(test_answer("userEmpty()"), said));
}

TEST(document_list, has_each_document_once)
{
    const auto document = [](int id, const char* reference = "01") {
        return "document(id: " + std::to_string(id) + ", file_reference: x\"" + reference + "\", mime_type: \"m\")";
    };
    tg_document_list list;
    const test_answer stickers(
        "messages.recentStickers(packs: [stickerPack(emoticon: \"x\", documents: [1, 2])], stickers: [" + document(1) +
        ", " + document(1) + ", " + document(3, "") + ", " + document(2) + "])");
    ASSERT_EQ(status::ok, tg_mtproto_parse_document_list(stickers, list));
    ASSERT_EQ(2U, list.count);
    EXPECT_EQ(2U, list.documents()[1].id);
    EXPECT_EQ(status::ok, tg_mtproto_parse_document_list(test_answer("messages.savedGifsNotModified()"), list));
    EXPECT_EQ(2U, list.count);
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_document_list(test_answer("userEmpty()"), list));

    // Cut short, it counts when something was in it.
    const std::string gifs =
        tl::encode(tl::parse("messages.savedGifs(gifs: [" + document(1) + ", " + document(2) + "])"));
    list = {};
    EXPECT_EQ(status::ok, tg_mtproto_parse_document_list(test_answer::of_bytes(gifs.substr(0, gifs.size() - 4)), list));
    EXPECT_EQ(1U, list.count);
    list = {};
    EXPECT_EQ(status::truncated, tg_mtproto_parse_document_list(test_answer::of_bytes(gifs.substr(0, 40)), list));
}
