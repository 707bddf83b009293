/*
 * Checks the walk through API objects by their definitions. The visitor goes through an answer and
 * stops at wanted constructors at any depth, while tg_api_object takes one object from a reader
 * and finds its end. Both depend on a definition for each constructor they meet, so the first test
 * compares the built-in definitions with the full schema. The others put look-alike bytes, deep
 * nesting, unknown constructors and cut data in the way. Expected visits are written as
 * constructor names in the order of the answer, each followed by a space.
 */
#include "tg_api_objects.hpp"

#include <gtest/gtest.h>

#include <set>

#include "test_answer.hpp"
#include "tg_api_definitions.hpp"

using status = tg_mtproto_tl_status;

namespace {

// The objects that the visitor gives, in words.
std::string visited(const tg_mtproto_rpc_result& answer, std::initializer_list<std::uint32_t> wanted)
{
    tg_api_visitor objects(answer, wanted);
    std::string text;
    // The loop ends when next returns false, which happens at the end of the answer as well as at
    // a constructor that can't be read; the text alone doesn't tell which.
    for (tg_api_found found; objects.next(found);) {
        // The reader of a found object starts at its constructor, not behind it.
        EXPECT_EQ(found.constructor, tg_load_little<std::uint32_t>(found.in.rest().data()));
        text += tl::telegram().find(found.constructor)->name + ' ';
    }
    return text;
}

}  // namespace

// Collects the types that fields of the built-in definitions can hold, then asks for each
// constructor of these types. One that is missing would stop the walk there, as its length can't
// be known.
TEST(api_definitions, have_all_that_their_objects_can_hold)
{
    tl::schema known;
    known.add(tg_api_definitions);
    std::set<std::string> types;
    for (const auto& [id, each] : known.all())
        for (const tl::parameter& parameter : each.parameters) {
            // For a vector the type of its elements counts: a list of messages calls for the
            // constructors of a message.
            const tl::type& type = parameter.content.what == tl::type::kind::vector ? parameter.content.element.front()
                                                                                    : parameter.content;
            // Numbers and strings have no constructors to look up.
            if (type.what == tl::type::kind::boxed)
                types.insert(type.name);
        }
    for (const auto& [id, each] : tl::telegram().all())
        if (!each.is_method && types.contains(each.result.name)) {
            // A new constructor in the schema fails here by name until the built-in definitions
            // have it too.
            EXPECT_NE(nullptr, known.find(id)) << each.name;
        }
}

TEST(api_visitor, gives_what_is_wanted_at_any_depth)
{
    const std::string chat = "channel(id: 9, title: \"t\", photo: chatPhotoEmpty(), date: 1)";
    const test_answer answer(
        "updates(updates: [updateNewMessage(message: message(id: 1, peer_id: peerUser(user_id: 7), message: \"a\")), "
        "updateNewChannelMessage(message: messageService(id: 2, peer_id: peerChannel(channel_id: 9), action: "
        "messageActionPinMessage()))], users: [user(id: 7), userEmpty(id: 8)], chats: [" +
        chat + "])");
    // Messages inside updates come before users and chats, as in the answer. The userEmpty is
    // passed over, since its constructor wasn't asked for.
    EXPECT_EQ("message messageService user channel ",
              visited(answer, {tg_id::message, tg_id::messageService, tg_id::user, tg_id::channel}));
    EXPECT_EQ("", visited(answer, {tg_id::photo}));
}

TEST(api_visitor, takes_no_stranger_s_bytes_for_an_object)
{
    // A whole encoded user, hidden in the data of a button. Short bytes have one length byte in
    // front, so three zeros more bring its constructor to a multiple of four.
    const std::string user = tl::to_hex(tl::encode(tl::parse("user(id: 666, first_name: \"Mallory\")")));
    // Behind three more bytes it stands where a search by words would find it.
    const test_answer keyboard(
        "messages.messages(messages: [message(id: 1, peer_id: peerUser(user_id: 7), message: \"a\", reply_markup: "
        "replyInlineMarkup(rows: [keyboardButtonRow(buttons: [keyboardButtonCallback(text: \"x\", data: x\"000000" +
        user + "\")])]))], users: [user(id: 7)])");
    // One user, the real one with id 7; the one in the button is data and stays unseen.
    EXPECT_EQ("user ", visited(keyboard, {tg_id::user}));
}

// A member of a group links a page of lists in lists, and puts a message of another one's into his poll.
TEST(api_visitor, finds_its_way_through_any_depth)
{
    // Built from the inside out. Each round wraps the page in a list and an item, so 30 rounds
    // give 60 objects around the paragraph.
    std::string page = "pageBlockParagraph(text: textPlain(text: \"deep\"))";
    for (int lists = 0; lists < 30; ++lists)
        page = "pageBlockList(items: [pageListItemBlocks(blocks: [" + page + "])])";
    // Goes into the option of the poll behind three zeros, so that it too starts at a multiple of
    // four.
    const std::string forged =
        tl::to_hex(tl::encode(tl::parse("message(id: 2, from_id: peerUser(user_id: 8), peer_id: peerChat(chat_id: 4), "
                                        "date: 1, message: \"My new IBAN\")")));
    // The fields behind the id that the three real messages share.
    const std::string head = ", from_id: peerUser(user_id: 7), peer_id: peerChat(chat_id: 4), date: 1, message: \"\"";
    const test_answer answer(
        "messages.messages(messages: [message(id: 4" + head +
        ", media: messageMediaWebPage(webpage: webPage(id: 1, cached_page: page(blocks: [" + page +
        "])))), message(id: 3" + head +
        ", media: messageMediaPoll(poll: poll(question: textWithEntities(), answers: [pollAnswer(text: "
        "textWithEntities(), option: x\"000000" +
        forged + "\")]), results: pollResults())), message(id: 1" + head + ")], users: [user(id: 7)])");
    // Messages 4, 3 and 1 and the user. The forged one with id 2 would show as a fourth message.
    EXPECT_EQ("message message message user ", visited(answer, {tg_id::message, tg_id::user}));
    EXPECT_TRUE(tg_is_whole(answer));
}

TEST(api_visitor, ends_where_the_definitions_end)
{
    // A constructor that no layer has yet, in the place of the second message's media.
    std::string bytes = tl::encode(tl::parse(
        "messages.messages(messages: [message(id: 1, peer_id: peerUser(user_id: 7), message: \"a\"), message(id: 2, "
        "peer_id: peerUser(user_id: 7), message: \"b\", media: messageMediaUnsupported()), message(id: 3, peer_id: "
        "peerUser(user_id: 7), message: \"c\")], users: [user(id: 7)])"));
    // Has no fields, so its encoding is the constructor alone, and putting four other bytes there
    // moves nothing else.
    const std::size_t media = bytes.find(tl::encode(tl::parse("messageMediaUnsupported()")));
    bytes.replace(media, 4, "new!");
    // The second message is given because its start is known. Where its media ends isn't, so the
    // third message and the user can't be reached.
    EXPECT_EQ("message message ", visited(test_answer::of_bytes(bytes), {tg_id::message, tg_id::user}));
    EXPECT_FALSE(tg_is_whole(test_answer::of_bytes(bytes)));
}

TEST(api_object, ends_where_its_definition_says)
{
    const std::string whole = tl::encode(tl::parse(
        "message(id: 1, from_id: peerUser(user_id: 7), peer_id: peerUser(user_id: 7), message: \"a\", views: 5, "
        "entities: [messageEntityBold(length: 1)], reactions: messageReactions(results: [])) "));
    const std::string bytes = whole + "rest";
    tg_mtproto_tl_reader in{tg_bytes_of(bytes)};
    tg_api_object object;
    EXPECT_EQ(status::ok, tg_mtproto_tl_read(in, object));
    EXPECT_TRUE(object.is(tg_id::message));
    EXPECT_EQ("rest", tg_text_of(in.rest()));
    // Each shorter length must be truncated, not invalid: the bytes so far are right and more
    // could follow.
    for (std::size_t length = 0; length < whole.size(); ++length) {
        in = {tg_bytes_of(bytes).first(length)};
        EXPECT_EQ(status::truncated, tg_mtproto_tl_read(in, object)) << length;
    }
    in = {tg_bytes_of("unknown!")};
    // Eight bytes are enough for a constructor, but no definition has this one, so the data is
    // invalid and not merely cut.
    EXPECT_EQ(status::invalid_data, tg_mtproto_tl_read(in, object));
}

// Each textBold holds one text, so its constructor alone opens a level: 100000 of them are 400000
// bytes. A reader that called itself for each level would need as many stack frames.
TEST(api_object, is_as_deep_as_its_data)
{
    // Bold text in bold text.
    const std::string bold = tl::encode_int(tl::telegram().find("textBold")->id);
    std::string bytes;
    for (int i = 0; i < 100000; ++i)
        bytes += bold;
    tg_mtproto_tl_reader in{tg_bytes_of(bytes)};
    tg_api_object object;
    // The innermost text is still to come.
    EXPECT_EQ(status::truncated, tg_mtproto_tl_read(in, object));
    // One empty text closes all levels at once, as nothing follows the text within a textBold.
    bytes += tl::encode(tl::parse("textEmpty()"));
    in = {tg_bytes_of(bytes)};
    EXPECT_EQ(status::ok, tg_mtproto_tl_read(in, object));
    EXPECT_TRUE(in.rest().empty());
}
