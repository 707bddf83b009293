/*
 * Pairs the text a request should read as with a call that builds that request, and hands the
 * pairs to check_requests. The calls write through a tg_mtproto_tl_writer, and the word refused
 * stands where a builder is expected to turn its arguments down. Between them the tests cover
 * sending, editing, forwarding, reactions, drafts, media and polls, mostly in one chat, a_group.
 * One test leaves requests aside and checks how tg_send_entities filters, counts and shifts what
 * it is given. Cases hold callables that run later, so what they refer to must outlive the list
 * they stand in.
 */
#include "request_bytes.hpp"
#include "tg_poll_requests.hpp"

namespace {

using out = tg_mtproto_tl_writer&;

// Fixed rather than drawn, so that the wanted texts can spell it out as random_id: 5.
constexpr std::uint64_t random_id = 5;

// Makes a case for a text message, where chat, text and random id stay the same and the options
// alone differ.
request_case message(std::string_view wanted, const tg_send_options& options)
{
    // The capture by value copies the options, which the callers pass as temporaries that are gone
    // before the case runs.
    return {wanted,
            [=](out o) { return tg_mtproto_build_messages_send_message(o, a_group, "hi", random_id, options); }};
}

// Gives entities that touch the awkward spots: a style with an extra value (the language), and a
// bold range 10 to 12 that overlaps a mention from 10 to 13. In the wanted texts the styles come
// before the mention, and the offset 0 of the first is not spelled out.
tg_send_entities two_styles_and_a_mention()
{
    tg_send_entities entities;
    entities.add(tg_send_style{tg_send_style::pre, 0, 5, "c++"});
    entities.add(tg_send_style{tg_send_style::bold, 10, 2});
    entities.add(tg_send_mention{10, 3, {7, 70}});
    return entities;
}

}  // namespace

TEST(send_requests, carry_what_a_message_has_besides_its_text)
{
    // A quote of this length is not shortened to fit: the case that uses it wants no quote_text at
    // all. As a named string it lives until the checks are done.
    const std::string long_quote(1024, 'q');
    // Topic 1 leaves no trace in the request, while topic 7 becomes reply_to_msg_id: 7. With
    // nothing answered, the quote "q" is dropped. Answering message 9 in topic 7 gives
    // reply_to_msg_id: 9 with top_msg_id: 7, and there the quote stays. The last case shows that
    // an empty text is refused.
    check_requests({
        message(R"(messages.sendMessage(peer: inputPeerChat(chat_id: 8), message: "hi", random_id: 5))", {.topic = 1}),
        message(
            R"(messages.sendMessage(silent: true, clear_draft: true, peer: inputPeerChat(chat_id: 8), message: "hi", random_id: 5, schedule_date: 99))",
            {.silent = true, .clear_draft = true, .schedule_date = 99}),
        // A message to a topic answers the topic's first one; an answer names the topic unless it
        // answers just that.
        message(
            R"(messages.sendMessage(peer: inputPeerChat(chat_id: 8), reply_to: inputReplyToMessage(reply_to_msg_id: 7), message: "hi", random_id: 5))",
            {.topic = 7, .quote = "q"}),
        message(
            R"(messages.sendMessage(peer: inputPeerChat(chat_id: 8), reply_to: inputReplyToMessage(reply_to_msg_id: 7), message: "hi", random_id: 5))",
            {.topic = 7, .reply_to = 7, .quote = long_quote}),
        message(
            R"(messages.sendMessage(peer: inputPeerChat(chat_id: 8), reply_to: inputReplyToMessage(reply_to_msg_id: 9, top_msg_id: 7, quote_text: "q"), message: "hi", random_id: 5))",
            {.topic = 7, .reply_to = 9, .quote = "q"}),
        message(
            R"(messages.sendMessage(peer: inputPeerChat(chat_id: 8), message: "hi", random_id: 5, entities: [messageEntityPre(length: 5, language: "c++"), messageEntityBold(offset: 10, length: 2), inputMessageEntityMentionName(offset: 10, length: 3, user_id: inputUser(user_id: 7, access_hash: 70))]))",
            {.entities = two_styles_and_a_mention()}),
        {"refused", [](out o) { return tg_mtproto_build_messages_send_message(o, a_group, "", random_id, {}); }},
    });
}

// Pins down what add quietly drops, how many entities are kept in total, and how cut_front moves
// the rest.
TEST(send_requests, leave_out_entities_that_say_nothing)
{
    tg_send_entities entities;
    // A style or mention of length 0 covers nothing, and a text_url without an address leads
    // nowhere, so add keeps none of the three.
    entities.add(tg_send_style{tg_send_style::bold, 3, 0});
    entities.add(tg_send_style{tg_send_style::text_url, 3, 4});
    entities.add(tg_send_mention{3, 0, {7, 70}});
    EXPECT_TRUE(entities.empty());
    // Styles and mentions are counted in separate lists but share one limit. These 40 are still
    // well below it, so all are kept.
    for (std::uint32_t i = 0; i < 20; ++i) {
        entities.add(tg_send_style{tg_send_style::italic, i, 1});
        entities.add(tg_send_mention{i, 1, {7, 70}});
    }
    EXPECT_EQ(20U, entities.styles().size());
    EXPECT_EQ(20U, entities.mentions().size());
    // All together they are no more than the service takes.
    for (std::uint32_t i = 20; i < 80; ++i)
        entities.add(tg_send_style{tg_send_style::italic, i, 1});
    // The loop above offers styles up to 80, which with 20 mentions makes 100. The late mention
    // still finds a place, at the cost of one style: 79 + 21 = 100.
    entities.add(tg_send_mention{80, 1, {7, 70}});
    EXPECT_EQ(79U, entities.styles().size());
    EXPECT_EQ(21U, entities.mentions().size());

    tg_send_entities moved;
    moved.add(tg_send_style{tg_send_style::bold, 0, 2});
    moved.add(tg_send_style{tg_send_style::italic, 1, 4});
    moved.add(tg_send_mention{6, 1, {7, 70}});
    // Cutting 2 from the front removes the bold range 0 to 2 entirely. The italic one, 1 to 5,
    // loses its first unit and becomes offset 0, length 3. The mention lies behind the cut and
    // just moves from 6 to 4.
    moved.cut_front(2);
    // Has to stop the test on failure, since front() on an empty list is undefined.
    ASSERT_EQ(1U, moved.styles().size());
    EXPECT_EQ(0U, moved.styles().front().offset);
    EXPECT_EQ(3U, moved.styles().front().length);
    EXPECT_EQ(4U, moved.mentions().front().offset);
}

TEST(send_requests, change_forward_and_react)
{
    // Message ids and random ids go together by position: 3 with 30, 4 with 40.
    const std::array<std::uint32_t, 2> ids{3, 4};
    const std::array<std::uint64_t, 2> random_ids{30, 40};
    // Reaction 0 writes an empty list, which takes a reaction back. The letter A is refused as no
    // emoji, 0xD800 because a lone surrogate is not a character, and message id 0 whatever the
    // reaction.
    const auto react = [](std::uint32_t id, char32_t reaction) {
        return [=](out o) { return tg_mtproto_build_messages_send_reaction(o, a_group, id, reaction); };
    };
    // Unlike sending, editing accepts an empty text and still writes it as message: "".
    check_requests({
        {R"(messages.editMessage(peer: inputPeerChat(chat_id: 8), id: 3, message: ""))",
         [](out o) { return tg_mtproto_build_messages_edit_message(o, a_group, 3, "", {}); }},
        {"messages.forwardMessages(from_peer: inputPeerChat(chat_id: 8), id: [3, 4], random_id: [30, 40], to_peer: "
         "inputPeerSelf())",
         [&](out o) {
             // Topic 0 means no topic, so top_msg_id is left out, and with_author sets neither of
             // the drop flags.
             return tg_mtproto_build_messages_forward_messages(o, a_group, ids, random_ids, myself, 0,
                                                               tg_forward_manner::with_author);
         }},
        {"messages.forwardMessages(drop_author: true, drop_media_captions: true, from_peer: inputPeerChat(chat_id: 8), "
         "id: [3], random_id: [30], to_peer: inputPeerSelf(), top_msg_id: 5)",
         [&](out o) {
             // Both spans are shortened alike, to keep one random id for one message. The manner
             // as_copy sets drop_author and drop_media_captions together, and topic 5 appears as
             // top_msg_id.
             return tg_mtproto_build_messages_forward_messages(o, a_group, std::span(ids).first(1),
                                                               std::span(random_ids).first(1), myself, 5,
                                                               tg_forward_manner::as_copy);
         }},
        {"messages.sendReaction(peer: inputPeerChat(chat_id: 8), msg_id: 3, reaction: [reactionEmoji(emoticon: "
         "\"\u2764\")])",
         react(3, U'\u2764')},
        {"messages.sendReaction(peer: inputPeerChat(chat_id: 8), msg_id: 3, reaction: [])", react(3, 0)},
        {"refused", react(3, U'A')},
        {"refused", react(3, 0xD800)},
        {"refused", react(0, U'\u2764')},
    });
}

// Drafts treat the same options differently from sent messages, in the topic and in the quote.
TEST(send_requests, save_drafts)
{
    const auto draft = [](std::string_view text, const tg_send_options& options) {
        // Copies text and options into the callable, because the options are temporaries. The text
        // is a view, which holds here as it points to literals.
        return [=](out o) { return tg_mtproto_build_messages_save_draft(o, text, options, a_group); };
    };
    // An empty text drops the reply too, leaving a bare request that clears the draft. With topic
    // 7 and no reply, both reply_to_msg_id and top_msg_id are 7, where a sent message would name
    // the first alone. The quote is not written, even when message 9 is answered.
    check_requests({
        {R"(messages.saveDraft(peer: inputPeerChat(chat_id: 8)))", draft("", {.reply_to = 5})},
        {R"(messages.saveDraft(reply_to: inputReplyToMessage(reply_to_msg_id: 5), peer: inputPeerChat(chat_id: 8), message: "x"))",
         draft("x", {.reply_to = 5})},
        // The topic is always named.
        {R"(messages.saveDraft(reply_to: inputReplyToMessage(reply_to_msg_id: 7, top_msg_id: 7), peer: inputPeerChat(chat_id: 8), message: "x"))",
         draft("x", {.topic = 7, .quote = "q"})},
        {R"(messages.saveDraft(reply_to: inputReplyToMessage(reply_to_msg_id: 9, top_msg_id: 7), peer: inputPeerChat(chat_id: 8), message: "x"))",
         draft("x", {.topic = 7, .reply_to = 9, .quote = "q"})},
        {R"(messages.saveDraft(peer: inputPeerChat(chat_id: 8), message: "x", entities: [messageEntityPre(length: 5, language: "c++"), messageEntityBold(offset: 10, length: 2), inputMessageEntityMentionName(offset: 10, length: 3, user_id: inputUser(user_id: 7, access_hash: 70))]))",
         draft("x", {.entities = two_styles_and_a_mention()})},
    });
}

TEST(send_requests, send_files_and_places)
{
    const tg_uploaded_file file{11, 2, "a.gif"};
    // The last value marks a big file, which is written as inputFileBig instead of inputFile.
    const tg_uploaded_file big{11, 2, "a.iso", true};
    tg_send_entities bold;
    bold.add(tg_send_style{tg_send_style::bold, 0, 4});
    // Topic 7 turns into a reply to message 7, and the bold range covers the four letters of the
    // caption.
    const tg_media_target target{a_group, 7, {"look", bold}, random_id};
    const tg_media_target plain{.peer = a_group, .random_id = random_id};
    tg_uploaded_media photo{1, 2, {}, false};
    ASSERT_TRUE(photo.file_reference.assign(tg_bytes_of("r")));
    // Copied after the file reference is set, so both items carry "r" and differ in their kind
    // alone.
    tg_uploaded_media document = photo;
    document.is_document = true;
    const std::array items{photo, document};
    const std::array<std::uint64_t, 2> random_ids{30, 40};
    // Eleven items with eleven ids, so that the refusal does not come from lists of unequal
    // length.
    std::array<tg_uploaded_media, 11> too_many;
    too_many.fill(photo);
    const std::array<std::uint64_t, 11> too_many_ids{};
    // The type image/gif adds documentAttributeAnimated to the file name, while an empty type is
    // refused.
    check_requests({
        {R"(messages.sendMedia(peer: inputPeerChat(chat_id: 8), reply_to: inputReplyToMessage(reply_to_msg_id: 7), media: inputMediaUploadedPhoto(file: inputFile(id: 11, parts: 2, name: "a.gif")), message: "look", random_id: 5, entities: [messageEntityBold(length: 4)]))",
         [&](out o) { return tg_mtproto_build_messages_send_media_photo(o, target, file); }},
        {R"(messages.sendMedia(peer: inputPeerChat(chat_id: 8), media: inputMediaUploadedDocument(file: inputFile(id: 11, parts: 2, name: "a.gif"), mime_type: "image/gif", attributes: [documentAttributeAnimated(), documentAttributeFilename(file_name: "a.gif")]), random_id: 5))",
         [&](out o) { return tg_mtproto_build_messages_send_media_document(o, plain, file, "image/gif"); }},
        {R"(messages.sendMedia(peer: inputPeerChat(chat_id: 8), media: inputMediaUploadedDocument(force_file: true, file: inputFileBig(id: 11, parts: 2, name: "a.iso"), mime_type: "x/y", attributes: [documentAttributeFilename(file_name: "a.iso")]), random_id: 5))",
         [&](out o) { return tg_mtproto_build_messages_send_media_document(o, plain, big, "x/y"); }},
        {"refused", [&](out o) { return tg_mtproto_build_messages_send_media_document(o, plain, file, ""); }},
        {"refused",
         [&](out o) {
             // A file of 0 parts has no content to refer to, so it is refused.
             return tg_mtproto_build_messages_send_media_photo(o, plain, {11, 0, "a"});
         }},
        {R"(messages.uploadMedia(peer: inputPeerChat(chat_id: 8), media: inputMediaUploadedPhoto(file: inputFile(id: 11, parts: 2, name: "a.gif"))))",
         [&](out o) { return tg_mtproto_build_messages_upload_media_photo(o, a_group, file); }},
        {R"(messages.sendMultiMedia(peer: inputPeerChat(chat_id: 8), multi_media: [inputSingleMedia(media: inputMediaPhoto(id: inputPhoto(id: 1, access_hash: 2, file_reference: "r")), random_id: 30, message: "look", entities: [messageEntityBold(length: 4)]), inputSingleMedia(media: inputMediaDocument(id: inputDocument(id: 1, access_hash: 2, file_reference: "r")), random_id: 40)]))",
         [&](out o) {
             // The caption and its entities go to the first item alone, and the random ids 30 and
             // 40 come from the array rather than from the target.
             return tg_mtproto_build_messages_send_multi_media(o, {.peer = a_group, .caption = {"look", bold}}, items,
                                                               random_ids);
         }},
        {"refused",
         [&](out o) { return tg_mtproto_build_messages_send_multi_media(o, plain, too_many, too_many_ids); }},
        {R"(messages.sendMedia(peer: inputPeerChat(chat_id: 8), media: inputMediaGeoPoint(geo_point: inputGeoPoint(lat: 52.52, long: -13.405)), random_id: 5))",
         [&](out o) {
             // Coordinates are whole millionths of a degree: 52520000 is written as 52.52 and
             // -13405000 as -13.405.
             return tg_mtproto_build_messages_send_media_geo(o, plain, {52520000, -13405000});
         }},
        {"refused",
         [&](out o) {
             // This is latitude 90.000001, the first step beyond the pole, and is refused.
             return tg_mtproto_build_messages_send_media_geo(o, plain, {90000001, 0});
         }},
    });
}

TEST(send_requests, ask_and_answer_polls)
{
    // An answer's option is its position as text, so "yes" gets "0" and "no" gets "1". The array
    // is named because polls may refer to it until the checks have run.
    const std::array<std::string_view, 2> answers{"yes", "no"};
    const std::array<tg_bytes_in, 1> option{tg_bytes_of("1")};
    const tg_media_target target{.peer = a_group, .random_id = random_id};
    // The inner callable copies target and poll, since the poll passed in is a temporary.
    const auto ask = [&](const tg_new_poll& poll) {
        return [=](out o) { return tg_mtproto_build_messages_send_media_poll(o, target, poll); };
    };
    // Setting right_answer makes the poll a quiz. It counts from zero, so 1 means "no", and 2 is
    // out of range for two answers. A quiz cannot allow several answers, a solution needs a right
    // answer, and a single answer is too few. Closing a poll sends its id and the closed flag with
    // an empty question and no answers.
    check_requests({
        {R"(messages.sendMedia(peer: inputPeerChat(chat_id: 8), media: inputMediaPoll(poll: poll(public_voters: true, multiple_choice: true, question: textWithEntities(text: "?"), answers: [pollAnswer(text: textWithEntities(text: "yes"), option: "0"), pollAnswer(text: textWithEntities(text: "no"), option: "1")])), random_id: 5))",
         ask({"?", answers, true, true})},
        {R"(messages.sendMedia(peer: inputPeerChat(chat_id: 8), media: inputMediaPoll(poll: poll(quiz: true, question: textWithEntities(text: "?"), answers: [pollAnswer(text: textWithEntities(text: "yes"), option: "0"), pollAnswer(text: textWithEntities(text: "no"), option: "1")]), correct_answers: ["1"], solution: "so", solution_entities: []), random_id: 5))",
         ask({.question = "?", .answers = answers, .right_answer = 1, .solution = "so"})},
        {"refused", ask({.question = "?", .answers = answers, .right_answer = 2})},
        {"refused", ask({.question = "?", .answers = answers, .several_answers = true, .right_answer = 1})},
        {"refused", ask({.question = "?", .answers = answers, .solution = "so"})},
        {"refused", ask({.question = "?", .answers = std::span(answers).first(1)})},
        {R"(messages.editMessage(peer: inputPeerChat(chat_id: 8), id: 3, media: inputMediaPoll(poll: poll(id: 4, closed: true, question: textWithEntities()))))",
         [](out o) { return tg_mtproto_build_messages_edit_message_close_poll(o, a_group, 3, 4); }},
        {R"(messages.sendVote(peer: inputPeerChat(chat_id: 8), msg_id: 3, options: ["1"]))",
         [&](out o) { return tg_mtproto_build_messages_send_vote(o, a_group, 3, option); }},
        {"messages.getPollVotes(peer: inputPeerChat(chat_id: 8), id: 3, limit: 50)",
         [](out o) { return tg_mtproto_build_messages_get_poll_votes(o, a_group, 3, 50); }},
        {"messages.getMessageReadParticipants(peer: inputPeerChat(chat_id: 8), msg_id: 3)",
         [](out o) { return tg_mtproto_build_messages_get_read_participants(o, a_group, 3); }},
    });
}
