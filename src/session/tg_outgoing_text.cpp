/*
 * Makes a typed text ready to send, and deals with what comes back of it. Markdown becomes styles
 * first; then the names of the picked people are looked up in the text without markers, and turn
 * into mentions. Places are bytes while searching, and become UTF-16 units in the entities. People
 * whom a text from Telegram mentions can be put among the picked ones again, and those are kept
 * until the last part has gone out.
 */
#include "tg_outgoing_text.hpp"

#include <algorithm>
#include <vector>

#include "tg_api_objects.hpp"
#include "tg_entities.hpp"
#include "tg_gui_markdown.hpp"
#include "tg_gui_text.hpp"
#include "tg_log.hpp"

namespace {

// The text that goes out for this one, and the formatting that its markdown stands for. Both may point into either
// text.
std::string_view tg_gui_markdown_for_send(const tg_session& session, std::string_view typed, tg_gui_styled_text& styled,
                                          tg_send_entities& entities)
{
    const tg_gui_state* const state = session.state();
    if (state == nullptr || !state->options.markdown || !tg_gui_markdown_parse(typed, styled))
        return typed;
    const std::string_view text = styled.text;
    for (const tg_gui_style_run& run : styled.runs())
        entities.add(tg_send_style{static_cast<tg_send_style::kind>(run.style),
                                   tg_utf16_length(text.substr(0, run.start)),
                                   tg_utf16_length(text.substr(run.start, run.end - run.start)), run.detail});
    tg_gui_log("send: formatting markers became styles");
    return text;
}

// --- mentions by name ---

struct place {
    std::size_t begin = 0;
    std::size_t end = 0;
};

// Bytes from 0x80 up belong to UTF-8 sequences and count as letters, so a name right beside a
// non-ASCII sign doesn't stand alone.
bool is_in_word(char byte)
{
    const bool is_letter = (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z');
    return is_letter || (byte >= '0' && byte <= '9') || byte == '_' || static_cast<std::uint8_t>(byte) >= 0x80;
}

bool stands_alone(std::string_view text, const place& word)
{
    return (word.begin == 0 || !is_in_word(text[word.begin - 1])) &&
           (word.end == text.size() || !is_in_word(text[word.end]));
}

// The first place where the word stands by itself and nobody else is meant.
std::optional<place> find_word(std::string_view text, std::string_view word, std::span<const place> taken)
{
    // An empty word is found at every place, and could give a mention of length 0.
    if (word.empty())
        return std::nullopt;
    // For "Ann" in "Anna Ann", place 0 fails because an "a" follows, and place 5 fits, since the
    // text ends at 8.
    for (std::size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1)) {
        const place found{at, at + word.size()};
        const auto overlaps = [&found](const place& other) {
            return found.begin < other.end && other.begin < found.end;
        };
        if (stands_alone(text, found) && std::ranges::none_of(taken, overlaps))
            return found;
    }
    return std::nullopt;
}

struct named_place : place {
    tg_input_user user;
};

// Telegram cuts off the blanks before a text, and counts from there.
void mention(const tg_session& session, std::span<const tg_named_person> named, tg_outgoing_text& out)
{
    // Where there are only blanks the search gives npos, which the minimum turns into the text's
    // size, so substr stays in range.
    const std::size_t blanks = std::min(out.text.find_first_not_of(" \t\r\n"), out.text.size());
    const std::string_view text = out.text.substr(blanks);
    std::vector<place> taken;
    std::vector<named_place> mentions;
    for (const tg_named_person& person : named)
        if (const auto found = find_word(text, session.utf8_of_typed(person.word), taken)) {
            // Two people with the same name get its first and second place, in the order in which
            // `named` has them.
            taken.push_back(*found);
            mentions.push_back({*found, person.user});
        }
    // Without a mention the text keeps its blanks, and the styles their offsets.
    if (mentions.empty())
        return;
    std::ranges::sort(mentions, {}, &named_place::begin);
    // Has to come before the mentions are added: the styles still count from before the blanks,
    // the mentions from behind them. With two blanks in front, a name at byte 2 of the whole text
    // has offset 0 already.
    out.entities.cut_front(tg_utf16_length(out.text.substr(0, blanks)));
    for (const named_place& each : mentions)
        out.entities.add(tg_send_mention{tg_utf16_length(text.substr(0, each.begin)),
                                         tg_utf16_length(text.substr(each.begin, each.end - each.begin)), each.user});
    out.text = text;
}

std::optional<std::uint64_t> access_hash_of(const tg_session& session, const tg_mtproto_rpc_result& answer,
                                            std::uint64_t user_id)
{
    // The hash of a min record isn't taken. Then the person remembered with the mentions has to
    // do, who may have none either.
    tg_user_record user;
    if (tg_mtproto_find_user(answer, user_id, user) && user.access_hash && !user.is(tg_user_is_min))
        return user.access_hash;
    const tg_known_person* const known = session.mentions.people.find(user_id);
    return known != nullptr ? known->access_hash : std::nullopt;
}

}  // namespace

tg_outgoing_text tg_prepare_text(const tg_session& session, std::string text, std::span<const tg_named_person> named)
{
    // Static, because the result only views them: each call overwrites the text of the one before.
    static std::string utf8;
    static tg_gui_styled_text styled;
    tg_outgoing_text out;
    utf8 = std::move(text);
    // The markers have to go before names are looked up, since a mention's offset counts in the
    // text without them.
    out.text = tg_gui_markdown_for_send(session, utf8, styled, out.entities);
    mention(session, named, out);
    return out;
}

tg_message_text tg_text_as_read(const tg_outgoing_text& sent)
{
    using enum tg_entity_kind;
    // Indexed by the style's number. Two styles read back as code, and `is_block` tells a pre from
    // the other.
    constexpr std::array kinds{none, bold, italic, code, code, strike, spoiler, link, underline};
    std::vector<tg_message_entity> entities;
    for (const tg_send_style& style : sent.entities.styles())
        entities.push_back({.kind = kinds[style.style],
                            .offset = style.offset,
                            .length = style.length,
                            .detail = style.text,
                            .is_block = style.style == tg_send_style::pre});
    tg_message_text text(sent.text);
    tg_apply_entity_markers(text, entities);
    return text;
}

void tg_name_again(const tg_session& session, std::vector<tg_named_person>& named, const tg_mtproto_rpc_result& answer,
                   const tg_mention_name& mention, std::uint32_t message_id)
{
    const auto is_same = [&mention](const tg_named_person& each) { return each.user.id == mention.user_id; };
    // Somebody without a hash can only be named by way of a message that shows them, and id 0
    // means that there is none. With neither, nobody is added.
    const std::optional<std::uint64_t> hash = access_hash_of(session, answer, mention.user_id);
    if (std::ranges::any_of(named, is_same) || (!hash && message_id == 0))
        return;
    tg_named_person person{{mention.user_id, hash.value_or(0)}, {}};
    if (!hash) {
        person.user.seen_in = session.open.chat;
        person.user.seen_message = message_id;
    }
    // In the form in which the user types, because mention() converts the word back before it
    // searches. An empty word would never be found, so that person isn't kept.
    tg_gui_driver_text_from_utf8(person.word, mention.name);
    if (!person.word.empty())
        named.push_back(person);
}

void tg_gui_mentions_sent(tg_session& session, const tg_outgoing_text& text, const tg_mtproto_rpc_result& answer,
                          bool more_parts)
{
    // This part only writes to the log; the answer's entities change nothing in the session.
    if (!text.entities.mentions().empty()) {
        tg_api_visitor entities(answer, {tg_id::messageEntityMentionName});
        tg_api_found found;
        tg_gui_log(entities.next(found) ? "mention: by name, kept by Telegram"
                                        : "mention: by name, not in Telegram's answer");
    }
    if (!more_parts)
        session.mentions.named.clear();
}
