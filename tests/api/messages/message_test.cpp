/*
 * Turns messages, written as text and encoded to bytes, into the records that the program shows,
 * and compares the resulting text and fields. Formatting is kept in the text itself as single
 * marker bytes, which shown() replaces by names so that a test can spell them out. Most of the
 * tests go through message(), which puts the given fields into a message with a fixed id, date and
 * chat and hands it to read(). The later ones parse whole answers instead, for lists, senders,
 * buttons and mentions, or an update with a draft.
 */
#include <gtest/gtest.h>

#include <memory>

#include "test_answer.hpp"
#include "tg_bot_keyboard.hpp"
#include "tg_markers.hpp"
#include "tg_message_list.hpp"
#include "tg_message_parts.hpp"

using status = tg_mtproto_tl_status;

namespace {

// With names in place of the markers.
std::string shown(std::string_view text)
{
    // Indexed by the distance from tg_marker_underline, so the names must stand in the order of
    // the marker bytes and reach up to tg_marker_strike. The fifth entry is no name: that byte is
    // the escape character and is passed on as it is.
    constexpr std::array<std::string_view, 9> names{"{under}", "{link}",   "{note}", "{spoiler}", "\33",
                                                    "{bold}",  "{italic}", "{code}", "{strike}"};
    std::string result;
    for (const char letter : text)
        result += letter >= tg_marker_underline && letter <= tg_marker_strike
                      ? std::string(names[static_cast<std::size_t>(letter - tg_marker_underline)])
                      : std::string(1, letter);
    return result;
}

// Encodes the text, reads it back as a message and returns the record. The bytes are gone on
// return, so the callers count on the record and the preview having their own copies. A preview is
// only handed out when the caller asks for it.
std::unique_ptr<tg_message_record> read(const std::string& fields, tg_web_page* preview = nullptr)
{
    const std::string bytes = tl::encode(tl::parse(fields));
    tg_mtproto_tl_reader in{tg_bytes_of(bytes)};
    auto message = std::make_unique<tg_message_record>();
    tg_peer chat;
    tg_message_details details;
    // EXPECT and not ASSERT, which can only be used in a function that returns nothing.
    EXPECT_EQ(status::ok, tg_read_common_message_text(in, *message, chat, &details)) << fields;
    if (preview != nullptr)
        *preview = details.preview;
    return message;
}

// The id 5, the date 9 and the chat with user 7 are fixed; the tests that compare ids or chats
// build their messages themselves.
std::unique_ptr<tg_message_record> message(const std::string& fields, tg_web_page* preview = nullptr)
{
    return read("message(id: 5, date: 9, peer_id: peerUser(user_id: 7), " + fields + ")", preview);
}

// Begins with a comma, so it has to follow another field.
std::string entities(const std::string& list)
{
    return ", entities: [" + list + "]";
}

}  // namespace

TEST(message, carries_its_formatting_in_the_text)
{
    struct styled {
        std::string fields;
        const char* text;
    };
    // Covers "area" in "an area": 3 units in, 4 long. The space in the address is there to be
    // dropped from the target that is listed below the text.
    const std::string link = "messageEntityTextUrl(offset: 3, length: 4, url: \"https://a b.org/\")";
    // The same byte opens and closes a style, so bold and italic over "Hello" give the same pair
    // at both ends. The emoji takes two UTF-16 units, so offset 2 is the ü behind it, and a bold
    // of 3 over "ab" and an emoji would end in its middle and is moved behind it. A language
    // becomes a note line unless it has a space in it. The second link starts inside the first one
    // and is left out. A target under a spoiler is hidden as well, or it would give the words
    // away.
    for (const auto& [fields, text] : {
             styled{"message: \"Hello\"" + entities("messageEntityBold(length: 5), messageEntityItalic(length: 5)"),
                    "{bold}{italic}Hello{bold}{italic}"},
             styled{"message: \"ab cd\"" +
                        entities("messageEntityStrike(length: 2), messageEntitySpoiler(offset: 2, length: 3)"),
                    "{strike}ab{strike}{spoiler} cd{spoiler}"},
             // Places count UTF-16 units; one inside of a character is behind it.
             styled{"message: \"\xF0\x9F\x98\x80ü!\"" + entities("messageEntityUnderline(offset: 2, length: 1)"),
                    "\xF0\x9F\x98\x80{under}ü{under}!"},
             styled{"message: \"ab\xF0\x9F\x98\x80\"" + entities("messageEntityBold(length: 3)"),
                    "{bold}ab\xF0\x9F\x98\x80{bold}"},
             styled{"message: \"x+y\"" + entities("messageEntityPre(length: 3, language: \"c++\")"),
                    "{code}c++{note}\nx+y{code}"},
             styled{"message: \"x+y\"" + entities("messageEntityPre(length: 3, language: \"a b\")"), "{code}x+y{code}"},
             styled{"message: \"an area\"" + entities(link), "an {link}area{link}[1]\n{note}[1] https://ab.org/"},
             styled{
                 "message: \"an area\"" + entities(link + ", messageEntityTextUrl(offset: 5, length: 3, url: \"u\")"),
                 "an {link}area{link}[1]\n{note}[1] https://ab.org/"},
             styled{"message: \"an area https://a b.org/\"" + entities(link), "an area https://a b.org/"},
             styled{"message: \"an area\"" + entities("messageEntitySpoiler(length: 7), " + link),
                    "{spoiler}an {link}area{spoiler}{link}[1]\n{note}[1] {spoiler}https://ab.org/{spoiler}"},
             // What only looks like a marker is none.
             styled{"message: x\"1c611762\"", " a b"},
             styled{"message: \"me\"" + entities("messageEntityMentionName(length: 2, user_id: 7)"), "me"},
         })
        EXPECT_EQ(text, shown(message(fields)->text)) << fields;

    std::string many = "message: \"";
    std::string links;
    for (int i = 0; i < 12; ++i) {
        many += 'a';
        links += "messageEntityTextUrl(offset: " + std::to_string(i) + ", length: 1, url: \"https://b/" +
                 std::to_string(i) + "\")" + (i < 11 ? ", " : "");
    }
    const std::string listed = shown(message(many + '"' + entities(links))->text);
    EXPECT_TRUE(listed.find("{link}a{link}[9]aaa\n{note}[1] https://b/0\n") != std::string::npos) << listed;
    EXPECT_TRUE(listed.ends_with("\n[9] https://b/8")) << listed;
    // Without room for its target, no link is marked; the text stays.
    const std::string full(8100, 'a');
    // 8100 letters and a target of 200 bytes are more than the 8191 bytes a text can have. The
    // bold part needs no such room and is still marked.
    EXPECT_EQ(
        "{bold}aa{bold}" + full.substr(2),
        shown(message("message: \"" + full + "\"" +
                      entities("messageEntityBold(length: 2), messageEntityTextUrl(offset: 2, length: 9, url: \"" +
                               std::string(200, 'u') + "\")"))
                  ->text));
}

TEST(message, that_is_too_long_ends_at_a_character)
{
    // Exactly as much as fits, so nothing is cut; one letter more, as below, makes it too long.
    std::string text(8191, 'a');
    EXPECT_EQ(text, message("message: \"" + text + "\"")->text);
    text.replace(8135, 4, "\xF0\x9F\x98\x80");
    // The emoji lies where the text is cut and is left out whole, not split. Bold reaches beyond
    // the end and is closed before the " [...]", which stays plain; italic starts behind the cut
    // and leaves no marker.
    const auto longer =
        message("message: \"" + text + "a\"" +
                entities("messageEntityBold(length: 9000), messageEntityItalic(offset: 8190, length: 2)"));
    EXPECT_EQ("{bold}" + std::string(8135, 'a') + "{bold} [...]", shown(longer->text));
    // Half an address would lead somewhere else.
    text.replace(8120, 20, " https://bank.org.us");
    // The address starts at byte 8121 and runs across the cut, so all of it goes. The space in
    // front of it stays, hence two spaces before the bracket.
    EXPECT_EQ(std::string(8120, 'a') + "  [...]", message("message: \"" + text + "aaa\"")->text);
}

TEST(message, names_what_it_carries)
{
    // The default size of 30000 bytes is shown as 29 KB, since it is divided by 1024 and the rest
    // dropped.
    const auto file = [](const std::string& attributes, const std::string& size = "30000") {
        return "media: messageMediaDocument(document: document(id: 1, mime_type: \"m\", size: " + size +
               ", attributes: [" + attributes + "]))";
    };
    // The duration has a fraction, which is dropped: 7200.9 seconds are 2:00:00.
    const std::string film = "documentAttributeVideo(duration: 7200.9, w: 1280, h: 720)";
    const std::string photo =
        "media: messageMediaPhoto(photo: photo(id: 3, file_reference: x\"01\", sizes: [photoSize("
        "type: \"m\", w: 320, h: 200, size: 9000)]))";
    const std::string sticker = R"(documentAttributeSticker(alt: "😀", stickerset: inputStickerSetEmpty()))";
    struct carried {
        std::string fields;
        const char* text;
    };
    // A medium without a caption gets a description in brackets, while a photo with one leaves
    // just the caption. 9000000000 bytes do not fit into 32 bits and must still come out as 8583
    // MB. An animated file is a GIF even though it has the attributes of a video. A sticker counts
    // as one without a file name or with one that ends in .webp in any case; named a.jar, it is
    // shown as the file it is.
    for (const auto& [fields, text] : {
             carried{photo, "[Photo]"},
             carried{"message: \"sea\", " + photo, "sea"},
             carried{file("documentAttributeAudio(voice: true, duration: 75)"), "[Voice 1:15 (29 KB)]"},
             carried{file(film, "2000000000"), "[Video 2:00:00 1280x720 (1907 MB)]"},
             carried{file("documentAttributeAnimated(), " + film, "9000000000"), "[GIF 2:00:00 1280x720 (8583 MB)]"},
             carried{file("documentAttributeFilename(file_name: \"a.txt\")", "12"), "[File: a.txt (12 B)]"},
             carried{file("documentAttributeAudio(duration: 5)"), "[Audio: Audio 0:05 (29 KB)]"},
             carried{file(sticker), "[Sticker 😀]"},
             carried{file("documentAttributeFilename(file_name: \"A.WebP\"), " + sticker), "[Sticker 😀]"},
             carried{file("documentAttributeFilename(file_name: \"a.jar\"), " + sticker), "[File: a.jar (29 KB)]"},
             carried{"media: messageMediaGeo(geo: geoPoint(long: 13.405, lat: 52.52))",
                     "[Location 52.52000, 13.40500]"},
             carried{"media: messageMediaContact(phone_number: \"1\")", "[Media]"},
             // The caption's formatting stands behind all of it.
             carried{"message: \"see a\", " + file("", "12") +
                         entities(
                             "messageEntityBold(length: 3), messageEntityTextUrl(offset: 4, length: 1, url: \"File\")"),
                     "{bold}see{bold} a\n[File: File (12 B)]"},
             carried{"message: \"new\", factcheck: factCheck(hash: 1)" + entities("messageEntityBold(length: 3)"),
                     "{bold}new{bold}"},
         })
        EXPECT_EQ(text, shown(message(fields)->text)) << fields;
    // "[Photo]" only stands in for the picture, so the picture may take its place; a caption such
    // as "sea" has to stay.
    EXPECT_TRUE(message(photo)->extras.picture.value().replaces_text);
    EXPECT_FALSE(message("message: \"sea\", " + photo)->extras.picture.value().replaces_text);
}

TEST(message, shows_a_link_s_preview_and_the_link_once)
{
    const std::string page =
        "media: messageMediaWebPage(webpage: webPage(id: 4, url: \"https://Ab.org/x/\", site_name: "
        "\"Ab\", title: \"Title\", description: \"First\nSecond\"))";
    tg_web_page preview;
    // Only the first line of the description is shown, and the address comes last because the
    // message does not have it yet.
    EXPECT_EQ("look\n[Link: Ab - Title]\nFirst\nhttps://Ab.org/x/",
              message("message: \"look\", " + page, &preview)->text);
    EXPECT_EQ("https://Ab.org/x/", preview.url);
    // The address counts as already there when only the case of scheme and host or the slash at
    // the end differs, and when brackets or a full stop stand around it.
    for (const std::string same : {"at HTTP://aB.ORG/x", "at\n(https://ab.org/x)."})
        EXPECT_EQ(same + "\n[Link: Ab - Title]\nFirst", message("message: \"" + same + "\", " + page)->text);
    // None of these is the same link: the path differs in case or length, the host is longer or
    // another one, or the scheme is missing. So the address of the preview is still added.
    for (const std::string other :
         {"https://ab.org/X", "https://ab.org/x2", "https://cab.org/x", "https://c.org/ab.org/x", "ab.org/x"})
        EXPECT_EQ(other + "\n[Link: Ab - Title]\nFirst\nhttps://Ab.org/x/",
                  message("message: \"" + other + "\", " + page)->text);
    const auto pending =
        message("message: \"a\", media: messageMediaWebPage(webpage: webPagePending(id: 4, url: \"u\", date: 1))");
    // A page that is not ready only leaves its id, by which it can be recognized later, and adds
    // nothing to the text.
    EXPECT_EQ(4U, pending->extras.pending_page_id);
    EXPECT_EQ("a", pending->text);
}

TEST(message, tells_where_it_comes_from_and_what_it_answers)
{
    const auto forwarded = message(
        "message: \"a\", from_id: peerUser(user_id: 8), fwd_from: messageFwdHeader(from_id: peerChannel("
        "channel_id: 9), from_name: \"Nine\", date: 1), views: 12, forwards: 3, replies: messageReplies(comments: "
        "true, replies: 4, channel_id: 1), edit_date: 5, post_author: \"x\", reactions: messageReactions(results: "
        "[reactionCount(reaction: reactionEmoji(emoticon: \"\xF0\x9F\x91\x8D\"), count: 2)])");
    EXPECT_EQ((tg_peer{tg_peer_kind::user, 8}), forwarded->from);
    EXPECT_EQ((tg_peer{tg_peer_kind::channel, 9}), forwarded->forward_from);
    EXPECT_EQ("Nine", forwarded->forward_name);
    EXPECT_EQ(12U, forwarded->extras.views);
    // The number of replies, told as comments because the header says that they are.
    EXPECT_EQ(4U, forwarded->extras.comments);
    EXPECT_TRUE(forwarded->edited);
    EXPECT_EQ(1U, forwarded->reactions.count);
    EXPECT_TRUE(forwarded->reactions_read);

    struct answer {
        const char* header;
        std::uint32_t reply_to_id;
        std::uint32_t topic_id;
        bool is_reply;
    };
    // In a forum a lone reply_to_msg_id names the topic: 3 becomes the topic and the message is no
    // reply. With reply_to_top_id 2 as well, 2 is the topic and 3 the message that is answered.
    // When the header names another chat or where the original came from, the number does not
    // belong to this chat, so it is 0, but the message is still a reply. A story has no message
    // number either. Quoted media change nothing.
    for (const answer& each : {
             answer{"messageReplyHeader(reply_to_msg_id: 3)", 3, 0, true},
             answer{"messageReplyHeader(forum_topic: true, reply_to_msg_id: 3)", 0, 3, false},
             answer{"messageReplyHeader(forum_topic: true, reply_to_msg_id: 3, reply_to_top_id: 2)", 3, 2, true},
             answer{"messageReplyHeader(reply_to_msg_id: 3, reply_to_peer_id: peerUser(user_id: 5))", 0, 0, true},
             answer{"messageReplyHeader(reply_to_msg_id: 3, reply_from: messageFwdHeader(date: 1))", 0, 0, true},
             answer{"messageReplyHeader(forum_topic: true, reply_to_msg_id: 3, reply_to_peer_id: peerUser(user_id: 5), "
                    "reply_to_top_id: 2)",
                    0, 2, true},
             answer{"messageReplyHeader(reply_to_msg_id: 3, reply_media: messageMediaDice(emoticon: \"x\"))", 3, 0,
                    true},
             answer{"messageReplyStoryHeader(peer: peerUser(user_id: 1), story_id: 2)", 0, 0, true},
         }) {
        const auto reply = message("message: \"a\", reply_to: " + std::string(each.header));
        EXPECT_EQ(each.reply_to_id, reply->reply_to_id) << each.header;
        EXPECT_EQ(each.topic_id, reply->topic_id) << each.header;
        EXPECT_EQ(each.is_reply, reply->is_reply) << each.header;
    }
}

// Some things only count together with others.
TEST(message, tells_what_stands_behind_its_medium)
{
    struct rest {
        std::string fields;
        const char* text;
        std::optional<std::uint32_t> views;
        std::uint64_t album_id;
    };
    const std::string photo = ", media: messageMediaPhoto(photo: photoEmpty(id: 1))";
    const std::string page = ", media: messageMediaWebPage(webpage: webPageEmpty(id: 1))";
    const std::string poll =
        ", media: messageMediaPoll(poll: poll(id: 9, question: textWithEntities(text: x\"1c51\"), answers: []), "
        "results: pollResults())";
    const std::string buttons =
        ", reply_markup: replyInlineMarkup(rows: [keyboardButtonRow(buttons: [keyboardButton(text: \"Go\"), "
        "keyboardButtonRequestPeer(text: \"Ask\", button_id: 1, peer_type: requestPeerTypeUser(), max_quantity: 1)])])";
    const std::string unusable_buttons =
        ", reply_markup: replyInlineMarkup(rows: [keyboardButtonRow(buttons: [inputKeyboardButtonUserProfile("
        "text: \"Go\", user_id: inputUserSelf())])])";
    // An album id only counts with a medium, so text alone gives 0 even with buttons below it.
    // Behind buttons that cannot be read, the views, the album and the reactions remain unknown,
    // but the bold is found all the same. A poll's text takes the place of the message's words,
    // and with them goes their formatting; the two spaces before its Q come from a control byte
    // that was turned into one.
    for (const auto& [fields, text, views, album_id] : {
             rest{"", "{bold}a{bold}", 4, 0},
             rest{buttons, "{bold}a{bold}\n[Go] [Ask]", 4, 0},
             rest{photo, "{bold}a{bold}", 4, 6},
             rest{photo + buttons, "{bold}a{bold}\n[Go] [Ask]", 4, 6},
             rest{photo + unusable_buttons, "{bold}a{bold}", {}, 0},
             rest{page + buttons, "{bold}a{bold}\n[Go] [Ask]", 4, 6},
             rest{poll + buttons, "[Poll]  Q\nVote to see the results\n[Go] [Ask]", 4, 6},
             rest{", media: messageMediaDice(value: 1, emoticon: \"x\")" + buttons, "{bold}a{bold}\n[Go] [Ask]", 4, 6},
         }) {
        const auto read = message("message: \"a\", views: 4, forwards: 1, grouped_id: 6" + fields +
                                  entities("messageEntityBold(length: 1)"));
        EXPECT_EQ(text, shown(read->text)) << fields;
        EXPECT_EQ(views, read->extras.views) << fields;
        EXPECT_EQ(album_id, read->extras.album_id) << fields;
        // Reactions and views are lost together, so reactions_read tells whether an empty list
        // really means none.
        EXPECT_EQ(views.has_value(), read->reactions_read) << fields;
    }
}

// A caption's formatting is found behind something that no layer knows yet.
TEST(message, keeps_its_formatting_behind_an_unknown_medium)
{
    const std::string media = "messageMediaDice(value: 1, emoticon: \"x\")";
    const std::string bytes = tl::encode(
        tl::parse("message(id: 5, date: 9, peer_id: peerUser(user_id: 7), message: \"abc\", media: " + media +
                  entities("messageEntityBold(length: 3)") + ")"));
    std::string unknown = bytes;
    // Overwrites the 4 bytes that name the medium's type and leaves the rest. A reader cannot tell
    // how long an unknown type is, so it cannot simply step over it, and the entities have to be
    // found in another way.
    unknown.replace(bytes.find(tl::encode(tl::parse(media))), 4, "new!");
    tg_mtproto_tl_reader in{tg_bytes_of(unknown)};
    const auto read = std::make_unique<tg_message_record>();
    tg_peer chat;
    ASSERT_EQ(status::ok, tg_read_common_message_text(in, *read, chat));
    EXPECT_EQ("{bold}abc{bold}", shown(read->text));
}

TEST(message, has_its_buttons_below_it)
{
    // The user says all of it when he presses that one.
    const std::string words = "No" + std::string(40, ' ') + "and I owe you a dinner";
    const std::string address = "https://a/" + std::string(600, 'b');
    // Three rows: two buttons side by side, one with a long text that is shown in full, and one
    // with 263 letters, of which the label keeps the first 254.
    const std::string fields =
        "message: \"Menu\", reply_markup: replyInlineMarkup(rows: [keyboardButtonRow(buttons: ["
        "keyboardButtonCallback(text: \"Yes\", data: x\"01\"), keyboardButtonUrl(text: \"Site\", url: "
        "\"" +
        address + "\")]), keyboardButtonRow(buttons: [keyboardButton(text: \"" + words +
        "\")]), keyboardButtonRow(buttons: [" + "keyboardButton(text: \"" + std::string(254, 'y') +
        " and more\")])]), views: 4";
    const test_answer page(
        "messages.messages(messages: [message(id: 4, peer_id: peerUser(user_id: 7), message: \"a\"), "
        "message(id: 5, date: 9, peer_id: peerUser(user_id: 7), " +
        fields + ")])");
    const auto read = message(fields);
    EXPECT_EQ("Menu\n[Yes] [Site]\n[" + words + "]\n[" + std::string(254, 'y') + "]", read->text);
    EXPECT_EQ(4, read->extras.buttons);
    // The views stand behind the buttons, so this also shows that the reader came out at the right
    // place.
    EXPECT_EQ(4U, read->extras.views);
    // Searches the whole answer for message 5 and gives its buttons with what they do. The address
    // of 610 letters has to come back complete.
    const tg_bot_keyboard keyboard = tg_mtproto_keyboard_want(page, 5);
    ASSERT_EQ(4U, keyboard.buttons.size());
    EXPECT_EQ(tg_bot_button::kind::open_link, keyboard.buttons[1].action);
    EXPECT_EQ(address, keyboard.buttons[1].data);
    EXPECT_EQ(tg_bot_button::kind::send_text, keyboard.buttons[2].action);
    // Pressing it would send more than its shortened label shows, so it does nothing.
    EXPECT_EQ(tg_bot_button::kind::none, keyboard.buttons[3].action);
    // Message 4 has no buttons and message 6 is not in the answer; both give an empty keyboard.
    EXPECT_EQ(0U, tg_mtproto_keyboard_want(page, 4).buttons.size());
    EXPECT_EQ(0U, tg_mtproto_keyboard_want(page, 6).buttons.size());
}

TEST(message, has_as_many_buttons_as_a_calendar)
{
    std::string rows;
    // One row for each day, so both the number of buttons and the number of rows reach 31.
    for (int day = 1; day <= 31; ++day)
        rows += (day > 1 ? ", " : "") + std::string("keyboardButtonRow(buttons: [keyboardButtonCallback(text: \"") +
                std::to_string(day) + " May\", data: \"d\")])";
    const auto read = message("message: \"Which day?\", reply_markup: replyInlineMarkup(rows: [" + rows + "])");
    EXPECT_EQ(31, read->extras.buttons);
    EXPECT_TRUE(read->text.view().ends_with("\n[30 May]\n[31 May]"));
}

TEST(message_list, counts_those_that_nobody_can_read)
{
    const auto text = [](int id) {
        return "message(id: " + std::to_string(id) + ", date: 1, peer_id: peerChannel(channel_id: 9), message: \"m\")";
    };
    std::string bytes = tl::encode(tl::parse("messages.channelMessages(pts: 1, count: 70, messages: [" + text(30) +
                                             ", " + text(29) + ", " + text(28) + "])"));
    const auto list = std::make_unique<tg_message_text_list>();
    ASSERT_EQ(status::ok, tg_mtproto_parse_message_text_list(test_answer::of_bytes(bytes), *list));
    EXPECT_EQ(3U, list->count);
    // The total is the service's count of 70, not the number of messages in this answer.
    EXPECT_EQ(70U, list->total);
    // The second one becomes something that no layer knows yet.
    const std::string second = tl::encode(tl::parse(text(29)));
    // Where the unknown message ends cannot be told, so the third one is lost with it: one is read
    // and two are skipped. The list is the one from above, whose count of 3 must not survive.
    bytes.replace(bytes.find(second), 4, "new!");
    ASSERT_EQ(status::ok, tg_mtproto_parse_message_text_list(test_answer::of_bytes(bytes), *list));
    EXPECT_EQ(1U, list->count);
    EXPECT_EQ(2U, list->skipped);

    const test_answer answer("messages.messages(messages: [" + text(3) + "])");
    const tg_peer chat{tg_peer_kind::channel, 9};
    EXPECT_EQ(1U, tg_mtproto_find_message_date(answer, chat, 3));
    // The number alone is not enough: the same id in another chat gives 0, as does an id that is
    // not there.
    EXPECT_EQ(0U, tg_mtproto_find_message_date(answer, {tg_peer_kind::channel, 8}, 3));
    EXPECT_EQ(0U, tg_mtproto_find_message_date(answer, chat, 4));
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_message_text_list(test_answer("userEmpty()"), *list));
}

// In a busy group more people react than write.
TEST(message_list, knows_its_senders_before_all_others)
{
    std::string users;
    for (int id = 1; id <= 130; ++id)
        users += "user(id: " + std::to_string(id) + ", first_name: \"P" + std::to_string(id) + "\"), ";
    // The sender 130, the source 129 of the forward and the member 128 of the service message are
    // the last users in the answer. Taken in the order of the list, they would find the cache
    // full.
    const test_answer answer(
        "messages.messages(messages: [message(id: 2, peer_id: peerChannel(channel_id: 9), from_id: peerUser(user_id: "
        "130), message: \"a\", fwd_from: messageFwdHeader(from_id: peerUser(user_id: 129), date: 1)), "
        "messageService(id: 1, peer_id: peerChannel(channel_id: 9), action: messageActionChatDeleteUser(user_id: "
        "128))], chats: [channel(id: 9, title: \"t\", photo: chatPhotoEmpty(), date: 1)], users: [" +
        users + "userEmpty(id: 131)])");
    const auto list = std::make_unique<tg_message_text_list>();
    const auto cache = std::make_unique<tg_peer_cache>();
    ASSERT_EQ(status::ok, tg_mtproto_parse_message_text_list(answer, *list));
    // Needs the list that was parsed just before, since the messages tell which peers come first.
    tg_mtproto_parse_message_peers(answer, *list, *cache);
    // Proves that there were more peers than room; otherwise the names below would be found in any
    // order.
    EXPECT_TRUE(cache->full);
    for (const std::uint64_t id : {130U, 129U, 128U}) {
        const tg_peer_cache_entry* const named = cache->find({tg_peer_kind::user, id});
        ASSERT_NE(nullptr, named) << id;
        EXPECT_EQ("P" + std::to_string(id), named->label());
    }
    EXPECT_EQ("t", cache->find({tg_peer_kind::channel, 9})->label());
}

TEST(mentions, are_noted_for_a_message_that_is_changed)
{
    // "Ann" is at 0 and "B" at 8. The bold between the two mentions is none itself and must not be
    // noted.
    const test_answer page(
        "messages.messages(messages: [message(id: 5, date: 9, peer_id: peerUser(user_id: 7), message: \"Ann and B\"" +
        entities("messageEntityMentionName(length: 3, user_id: 7), messageEntityBold(length: 5), "
                 "messageEntityMentionName(offset: 8, length: 1, user_id: 8)") +
        ")])");
    tg_message_details details;
    ASSERT_TRUE(tg_mtproto_find_message_details(page, {tg_peer_kind::user, 7}, 5, details));
    const std::vector<tg_mention_name>& names = details.mentions;
    ASSERT_EQ(2U, names.size());
    EXPECT_EQ("B", names[1].name);
    EXPECT_EQ(8U, names[1].user_id);
}

TEST(draft, is_read_with_its_topic_and_reply)
{
    std::string bytes;  // the draft's words stand there
    // Each call replaces the bytes that the words of the draft before point to, so a draft has to
    // be checked before the next one is read. A failed read gives nullptr.
    const auto draft = [&bytes](const std::string& fields) {
        bytes = tl::encode(tl::parse("updateDraftMessage(peer: peerUser(user_id: 7), " + fields + ")"));
        // Starts behind the 4 bytes that name the update's type.
        tg_mtproto_tl_reader in{tg_bytes_of(bytes), 4};
        auto read = std::make_unique<tg_draft_update>();
        return tg_mtproto_read_update_draft(in, *read) == status::ok ? std::move(read) : nullptr;
    };
    const auto full = draft(
        "top_msg_id: 2, draft: draftMessage(reply_to: inputReplyToMessage(reply_to_msg_id: 3), "
        "message: \"abc\", entities: [messageEntityBold(length: 1)], date: 6)");
    ASSERT_NE(nullptr, full);
    EXPECT_EQ("abc", full->words);
    EXPECT_EQ(1U, full->entities.count);
    EXPECT_EQ(2U, full->topic_id);
    EXPECT_EQ(3U, full->reply_to_id);
    EXPECT_EQ(6U, full->date);
    const auto elsewhere = draft(
        "draft: draftMessage(reply_to: inputReplyToMessage(reply_to_msg_id: 3, reply_to_peer_id: inputPeerSelf()), "
        "message: \"abc\")");
    ASSERT_NE(nullptr, elsewhere);
    // The answered message is in another chat, so its number would name a wrong one here.
    EXPECT_EQ(0U, elsewhere->reply_to_id);
    const auto none = draft("draft: draftMessageEmpty(date: 4)");
    ASSERT_NE(nullptr, none);
    // An emptied draft still has its date.
    EXPECT_EQ(4U, none->date);
    // A draft that belongs to a saved peer is refused as a whole.
    EXPECT_EQ(nullptr, draft("saved_peer_id: peerUser(user_id: 1), draft: draftMessageEmpty()"));
}
