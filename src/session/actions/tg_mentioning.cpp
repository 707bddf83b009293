/*
 * Offers people for a mention and turns the chosen one into text. The candidates come from
 * `session.mentions.people`, which is filled from the member list and, when nobody fits, from a
 * search at Telegram. `tg_gui_session_mention_candidates` leaves its choice in `offered`, and
 * `tg_gui_session_mention_pick` takes a place in that same list, so it must follow without another
 * call between them. People without a username are also kept in `named`, since their word alone
 * doesn't tell who is meant.
 */
#include "tg_mentioning.hpp"

#include <algorithm>

#include "tg_dialog_requests.hpp"
#include "tg_display.hpp"
#include "tg_gui_text.hpp"
#include "tg_log.hpp"

namespace {

using person_line = tg_display_text<56>;

// --- who is offered ---

// Whether a word begins as typed.
bool has_word(std::string_view name, std::string_view typed)
{
    // The blank put before both makes only beginnings of words match: for "Anna Maria", "mar" is
    // found as " mar", but "ari" is not.
    return tg_name_contains(' ' + std::string(name), ' ' + std::string(typed));
}

std::size_t collect(tg_session_mentions& mentions, std::string_view typed, std::size_t most)
{
    mentions.offered.clear();
    // People come in the order in which `people` holds them, and once `most` is reached the rest
    // are passed over. With nothing typed yet, everybody fits.
    for (const tg_known_person& person : mentions.people.all())
        if (mentions.offered.size() < most &&
            (typed.empty() || has_word(person.username, typed) || has_word(person.name, typed)))
            mentions.offered.push_back(person);
    return mentions.offered.size();
}

// --- what Telegram knows ---

// How many there are.
std::uint32_t note_people(tg_session& session, const tg_mtproto_rpc_result& answer)
{
    static tg_peer_cache found;
    found.clear();
    found.add_new = true;
    tg_peer_cache_scan_users(answer, found);
    std::uint32_t count = 0;
    for (const tg_peer_cache_entry& person : found.entries()) {
        session.mentions.people.note(person);
        // The user himself is noted but not counted, so a search that finds only him counts as
        // having found nobody.
        count += person.self ? 0 : 1;
    }
    return count;
}

bool can_be_asked(const tg_session& session)
{
    // Telegram gives member lists by this request for channels and supergroups. In a basic group
    // only the people already known can be offered.
    return session.open.chat.kind == tg_peer_kind::channel && session.open.chat.is_reachable();
}

// After a search that found nobody, more letters won't either.
bool is_worth_searching(const tg_session& session, std::string_view typed)
{
    constexpr std::size_t shortest = 3;
    const auto& unknown = session.mentions.unknown;
    // The length is in bytes of UTF-8, so two Cyrillic letters, four bytes, are enough. The upper
    // limit keeps `typed` short enough to be stored in `unknown`. When "xyz" is stored there,
    // "xyza" isn't searched, but "xya" is.
    return can_be_asked(session) && typed.size() >= shortest && typed.size() <= unknown.capacity() &&
           (unknown.empty() || !tg_small_letters(typed).starts_with(tg_small_letters(unknown)));
}

bool search(tg_session& session, std::string_view typed)
{
    tg_mtproto_rpc_result answer;
    const bool is_answered =
        session.ask(answer, "mention search", tg_mtproto_build_channels_get_participants_search,
                    tg_channel_of(session.open.chat), typed, tg_known_people::most_found) == tg_outcome::answered;
    const bool has_some = is_answered && note_people(session, answer) > 0;
    tg_gui_log(has_some      ? "mention: search found some"
               : is_answered ? "mention: search found nobody"
                             : "mention: search failed");
    if (!has_some)
        session.mentions.unknown = typed;
    return has_some;
}

// --- how they look ---

// One line of plain characters, with single blanks.
template <std::size_t room>
void clean_title(tg_display_text<room>& line, std::string_view name)
{
    tg_display_text<65> shown;
    tg_gui_driver_text_from_utf8(shown, name);
    const std::string_view text = shown;
    line.clear();
    // A gap is only remembered here and written before the next letter. Blanks at the start and
    // the end thus vanish and several become one: "  Anna   Li " gives "Anna Li".
    bool has_gap = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (tg_gui_text_unit_len(text, i) > 1) {
            // Together with the loop's own step this passes over two places. An emoji leaves no
            // gap of its own.
            ++i;  // an emoji
            continue;
        }
        const auto letter = static_cast<std::uint8_t>(text[i]);
        if (letter < 33 || (letter >= 127 && letter <= 129)) {
            has_gap = !line.empty();
            continue;
        }
        if (std::exchange(has_gap, false))
            line.append(" ");
        line.append(text.substr(i, 1));
    }
}

void write_line(person_line& line, const tg_known_person& person)
{
    clean_title(line, person.name);
    if (person.username.empty())
        return;
    // The blank is left out when cleaning left nothing of the name, for instance one made of emoji
    // alone.
    line.append(line.empty() ? "@" : " @");
    line.append(person.username);
}

}  // namespace

void tg_gui_session_ensure_members(tg_session& session)
{
    constexpr std::uint32_t most = 64;
    // Set before asking and whatever comes of it, so that a failed request or a basic group
    // doesn't lead to a new try with each typed letter.
    session.mentions.are_members_read = true;
    tg_mtproto_rpc_result answer;
    if (can_be_asked(session) &&
        session.ask(answer, "channels.getParticipants", tg_mtproto_build_channels_get_participants_recent,
                    tg_channel_of(session.open.chat), most) == tg_outcome::answered)
        note_people(session, answer);
}

std::size_t tg_gui_session_mention_candidates(tg_session& session, std::string_view typed,
                                              std::span<tg_display_text<56>> lines)
{
    constexpr std::size_t most_offered = 64;
    tg_session_mentions& mentions = session.mentions;
    // Emptied before the first return, so that a pick in a chat that isn't a group finds nobody
    // left from the last one.
    mentions.offered.clear();
    if (!session.open.chat.is_group())
        return 0;
    if (!mentions.are_members_read)
        tg_gui_session_ensure_members(session);
    const std::string wanted = session.utf8_of_typed(typed);
    // Keeps the loop that writes the lines within `lines`: room for 10 offers at most 10 people,
    // and room for 100 offers 64.
    const std::size_t most = std::min(lines.size(), most_offered);
    // The order saves requests: Telegram is searched only when nobody known fits. A search doesn't
    // fill `offered` but adds to the known people, so they have to be gone through again.
    if (collect(mentions, wanted, most) == 0 && is_worth_searching(session, wanted) && search(session, wanted))
        collect(mentions, wanted, most);
    if (mentions.people.all().empty())
        tg_gui_log(can_be_asked(session) ? "mention: nobody known (no members, no authors)"
                                         : "mention: nobody known (basic group, no authors)");
    for (std::size_t i = 0; i < mentions.offered.size(); ++i)
        write_line(lines[i], mentions.offered[i]);
    return mentions.offered.size();
}

tg_display_text<56> tg_gui_session_mention_pick(tg_session& session, std::size_t place)
{
    constexpr std::size_t most_named = 20;
    person_line word;
    if (place >= session.mentions.offered.size())
        return word;
    const tg_known_person& person = session.mentions.offered[place];
    // Telegram finds the person by "@" and the username in the text itself, so nothing has to be
    // kept in `named`.
    if (!person.username.empty()) {
        word = "@";
        word.append(person.username);
        return word;
    }
    clean_title(word, person.name);
    // Only the first word is used: "Anna Maria" becomes "Anna". Without a blank `find` gives
    // `npos`, and `substr` then keeps the whole name.
    word = word.view().substr(0, word.view().find(' '));
    if (word.empty())
        word = "User";
    std::vector<tg_named_person>& named = session.mentions.named;
    const auto is_same = [&person](const tg_named_person& each) { return each.user.id == person.id; };
    // Without an access hash the word stays plain text that points to nobody. Somebody picked
    // twice keeps his first entry.
    if (!person.access_hash || std::ranges::any_of(named, is_same))
        return word;
    // The oldest entry makes room for the 21st person, and his word in the text is then no longer
    // tied to him.
    if (named.size() == most_named)
        named.erase(named.begin());
    named.push_back({{person.id, *person.access_hash}, word});
    return word;
}

void tg_gui_session_mentions_forget(tg_session& session)
{
    session.mentions.named.clear();
}
