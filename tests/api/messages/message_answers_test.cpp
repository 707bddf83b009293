/*
 * Feeds answers, written as text and encoded to bytes by test_answer, to the parsers that pull a
 * few values out of them. Besides the values, the tests look at what the parsers do when an answer
 * has the wrong type, lacks a field or ends too early, and at what is then left in the result.
 * Several results are used for more than one call on purpose, so the order of the calls within a
 * test matters.
 */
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
    // The id that the service gave is 500 here; the parameter is the id of the channel message
    // that follows, so a test can make the two agree or differ.
    const auto sent = [&page](int id) {
        return "updates(updates: [updateMessageID(id: 500, random_id: 1), updateNewChannelMessage(message: "
               "message(id: " +
               std::to_string(id) + ", peer_id: peerChannel(channel_id: 9), date: 77, message: \"m\", " + page + "))])";
    };
    EXPECT_EQ(500U, summary(sent(500))->message_id);
    EXPECT_EQ(77U, summary(sent(500))->date);
    EXPECT_EQ("https://a", summary(sent(500))->web_page.url);
    // With 499 the sent message is still found through updateMessageID, but the message beside it
    // is another one, so its date and its page must not be taken for the sent one's.
    EXPECT_TRUE(summary(sent(499))->found);
    EXPECT_EQ(0U, summary(sent(499))->date);
    EXPECT_EQ("", summary(sent(499))->web_page.url);
    EXPECT_FALSE(summary("updates(updates: [updateNewMessage(message: messageEmpty(id: 3))])")->found);

    // The short form has no message inside; id, date and page stand in the update itself.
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
    // The user is counted although it is an empty one.
    EXPECT_EQ(1U, summary.users);
    ASSERT_EQ(status::ok, tg_mtproto_parse_messages_summary(test_answer("messages.messages()"), summary));
    // The summary still held 8 from the answer before; one without a count must clear it, not
    // leave the old total.
    EXPECT_EQ(std::nullopt, summary.total);
    // Starts with a value that is not in the answer, so that only a real write can make it 3.
    std::uint32_t offset = 9;
    EXPECT_EQ(status::ok, tg_mtproto_parse_affected_history_offset(
                              test_answer("messages.affectedHistory(pts: 1, pts_count: 2, offset: 3)"), offset));
    EXPECT_EQ(3U, offset);
    tg_message_text text;
    // The control byte 1c between the two letters comes out as a space.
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

TEST(read_participants, are_listed_as_far_as_there_is_room_and_all_counted)
{
    // Makes a bare vector, its constructor and the count 2, with the same object in it twice.
    const auto readers = [](const std::string& object) {
        const std::string one = tl::encode(tl::parse(object));
        return test_answer::of_bytes(tl::encode_int(tg_tl_vector) + tl::encode_int(2) + one + one);
    };
    // There is room for one of the two readers: the first is stored, and the result still tells 2,
    // so a caller must not use the result as the number of filled entries.
    std::array<tg_read_participant, 1> list;
    EXPECT_EQ(2U, tg_mtproto_parse_read_participants(readers("readParticipantDate(user_id: 7, date: 8)"), list));
    EXPECT_EQ(7U, list[0].user_id);
    EXPECT_EQ(8U, list[0].date);
    EXPECT_EQ(std::nullopt, tg_mtproto_parse_read_participants(readers("userEmpty(id: 1)"), list));
}

TEST(uploaded_media, can_be_sent)
{
    const auto photo = [](const std::string& fields) {
        return test_answer("messageMediaPhoto(photo: photo(id: 3, access_hash: 4, sizes: []" + fields + "))");
    };
    tg_uploaded_media media;
    ASSERT_EQ(status::ok, tg_mtproto_read_uploaded_photo(photo(", file_reference: x\"0102\""), media));
    EXPECT_EQ(3U, media.id);
    EXPECT_EQ(4U, media.access_hash);
    EXPECT_EQ(2U, media.file_reference.size());
    EXPECT_FALSE(media.is_document);
    // Without a file reference the photo is refused, though its id and access hash are there.
    EXPECT_EQ(status::invalid_data, tg_mtproto_read_uploaded_photo(photo(""), media));
    EXPECT_EQ(status::invalid_data, tg_mtproto_read_uploaded_photo(test_answer("messageMediaPhoto()"), media));
    // A failed read leaves no id behind; the 3 from the first photo is gone.
    EXPECT_EQ(0U, media.id);

    const test_answer document(
        "messageMediaDocument(document: document(id: 5, file_reference: x\"01\", mime_type: \"m\", attributes: []))");
    ASSERT_EQ(status::ok, tg_mtproto_read_uploaded_document(document, media));
    EXPECT_EQ(5U, media.id);
    EXPECT_TRUE(media.is_document);
    // The same answer that was fine as a document is refused as a photo.
    EXPECT_EQ(status::invalid_data, tg_mtproto_read_uploaded_photo(document, media));
}

TEST(document_list, has_each_document_once)
{
    const auto document = [](int id, const char* reference = "01") {
        return "document(id: " + std::to_string(id) + ", file_reference: x\"" + reference + "\", mime_type: \"m\")";
    };
    tg_document_list list;
    // Of the four stickers two are kept: the second 1 is a repetition and 3 has an empty file
    // reference. So 2, the last one, ends up at index 1. The numbers in the pack are no documents
    // and add nothing.
    const test_answer stickers(
        "messages.recentStickers(packs: [stickerPack(emoticon: \"x\", documents: [1, 2])], stickers: [" + document(1) +
        ", " + document(1) + ", " + document(3, "") + ", " + document(2) + "])");
    ASSERT_EQ(status::ok, tg_mtproto_parse_document_list(stickers, list));
    ASSERT_EQ(2U, list.count);
    EXPECT_EQ(2U, list.documents()[1].id);
    // "Not modified" is a success that leaves the list as it was, so the caller keeps what it had.
    EXPECT_EQ(status::ok, tg_mtproto_parse_document_list(test_answer("messages.savedGifsNotModified()"), list));
    EXPECT_EQ(2U, list.count);
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_document_list(test_answer("userEmpty()"), list));

    // Cut short, it counts when something was in it.
    const std::string gifs =
        tl::encode(tl::parse("messages.savedGifs(gifs: [" + document(1) + ", " + document(2) + "])"));
    // Emptied first, so that the count can only come from the answer that was cut.
    list = {};
    EXPECT_EQ(status::ok, tg_mtproto_parse_document_list(test_answer::of_bytes(gifs.substr(0, gifs.size() - 4)), list));
    EXPECT_EQ(1U, list.count);
    list = {};
    // 40 bytes end within the first document. Nothing was read by then, so the cut is reported,
    // unlike above, where one whole document was enough for ok.
    EXPECT_EQ(status::truncated, tg_mtproto_parse_document_list(test_answer::of_bytes(gifs.substr(0, 40)), list));
}
