/*
 * Holds the unsent texts in memory, one record for each place, and turns a record into one line of
 * a file and back. The list kept reads and writes its lines through tg_read_entry and
 * tg_write_entry, so the two have to agree on the order of columns. drafts_ is a list apart from
 * it: set replaces a place's record and marks it, and take_unwritten hands the marked ones to the
 * caller, who has to bring them into kept.
 */
#include "tg_drafts.hpp"

#include <algorithm>
#include <utility>

#include "tg_format.hpp"
#include "tg_scan.hpp"

namespace {

// A full composer, in which each character takes three bytes.
constexpr std::size_t longest_line = 50'000;

// --- texts of several lines on one ---

constexpr std::array escapes{std::pair{'\n', 'n'}, std::pair{'\r', 'r'}, std::pair{'\t', 't'}, std::pair{'\\', '\\'}};

// Tabs part the columns and a line end closes the entry, so neither may stand in a text as it is.
// The backslash needs it too, or a typed \n would come back as a line end.
std::string on_one_line(std::string_view text)
{
    std::string line;
    for (const char letter : text) {
        const auto* const escape = std::ranges::find(escapes, letter, &std::pair<char, char>::first);
        if (escape != escapes.end())
            line += '\\';
        line += escape != escapes.end() ? escape->second : letter;
    }
    return line;
}

// Undoes on_one_line. After a backslash, a letter that isn't in the table stands for itself, and a
// lone backslash at the end is dropped.
std::string from_one_line(std::string_view line)
{
    std::string text;
    bool is_escaped = false;
    for (const char letter : line) {
        if (!is_escaped && letter == '\\') {
            is_escaped = true;
            continue;
        }
        const auto* const escape = std::ranges::find(escapes, letter, &std::pair<char, char>::second);
        text += is_escaped && escape != escapes.end() ? escape->first : letter;
        is_escaped = false;
    }
    return text;
}

std::string_view take_column(std::string_view& line)
{
    const std::string_view column = line.substr(0, line.find('\t'));
    // The last column has no tab behind it: of "ab" two characters go, not three, for
    // remove_prefix mustn't pass the end.
    line.remove_prefix(std::min(column.size() + 1, line.size()));
    return column;
}

}  // namespace

bool tg_read_entry(std::string_view line, tg_draft& draft)
{
    std::string_view head = take_column(line);
    std::uint32_t kind = 0;
    std::uint32_t named = 0;
    // Older versions didn't note these. Then no message is taken for the one that was tried, and the whole text counts
    // as tried.
    draft.newest_before = UINT32_MAX;
    std::uint32_t tried = UINT32_MAX;
    // The ten fields up to named have to be there. The four behind it may be missing and keep
    // their values from above.
    if (tg_take_fields(head, tg_hex(kind), tg_hex_halves(draft.chat.id), draft.topic, draft.reply_to, draft.time,
                       draft.is_unsaved, draft.is_there, draft.is_comment, draft.is_blind, named,
                       tg_hex_halves(draft.seed), draft.is_aside, draft.newest_before, tried) < 10)
        return false;
    draft.chat.kind = static_cast<tg_peer_kind>(kind);
    for (; named > 0 && !line.empty(); --named) {
        std::string_view column = take_column(line);
        tg_named_person person{};
        if (tg_take_fields(column, tg_hex_halves(person.user.id), tg_hex_halves(person.user.access_hash)) != 2)
            return false;
        person.word = tg_trimmed(column);
        draft.named.push_back(person);
    }
    draft.text = tg_original_text(from_one_line(line));
    // The line has only a length: with 5, "Hello there" gives "Hello".
    draft.tried = tg_trimmed(draft.text.utf8()).substr(0, tried);
    return static_cast<bool>(draft.chat);
}

void tg_write_entry(std::FILE* file, const tg_draft& draft)
{
    // How much of the text was tried is enough: nothing where the user has changed that part since.
    const bool goes_on = tg_trimmed(draft.text.utf8()).starts_with(draft.tried);
    // Where "Hello" was tried, "Hello there" is written with 5, but "Help" with 0, and then
    // nothing counts as tried after reading.
    tg_print(file, "%08lx %08lx %08lx %lu %lu %ld %d %d %d %d %lu %08lx %08lx %d %lu %lu\t",
             static_cast<std::uint32_t>(draft.chat.kind), tg_upper_half(draft.chat.id), tg_lower_half(draft.chat.id),
             draft.topic, draft.reply_to, draft.time, draft.is_unsaved, draft.is_there, draft.is_comment,
             draft.is_blind, draft.named.size(), tg_upper_half(draft.seed), tg_lower_half(draft.seed), draft.is_aside,
             draft.newest_before, goes_on ? draft.tried.size() : 0);
    for (const tg_named_person& each : draft.named)
        tg_print(file, "%08lx %08lx %08lx %08lx %s\t", tg_upper_half(each.user.id), tg_lower_half(each.user.id),
                 tg_upper_half(each.user.access_hash), tg_lower_half(each.user.access_hash), each.word);
    tg_print(file, "%s\n", on_one_line(draft.text.utf8()));
}

tg_drafts::tg_drafts() : kept("data/telegram-drafts.txt", tg_file_access::owner, longest_line) {}

const tg_draft* tg_drafts::find(const tg_draft& place) const
{
    const auto found = std::ranges::find_if(drafts_, [&](const tg_draft& each) { return each.is_in_place_of(place); });
    return found != drafts_.end() ? &*found : nullptr;
}

tg_draft tg_drafts::in_place_of(const tg_draft& place) const
{
    const tg_draft* const found = find(place);
    return found != nullptr ? *found : place.without_text();
}

std::string_view tg_drafts::text_in(const tg_peer& chat, std::uint32_t topic) const
{
    const tg_draft* const found = find({.chat = chat, .topic = tg_draft_topic(topic)});
    return found != nullptr ? std::string_view(found->text.shown()) : std::string_view();
}

void tg_drafts::set(tg_draft draft)
{
    // Programs in the same drawer go by the time.
    if (const tg_draft* const known = find(draft))
        draft.time = std::max(draft.time, known->time);
    // Erasing and adding at the end keeps one record for each place and the latest change last. An
    // emptied draft stays as a record without a text.
    std::erase_if(drafts_, [&draft](const tg_draft& each) { return each.is_in_place_of(draft); });
    draft.is_unwritten = !draft.is_anothers;
    drafts_.push_back(std::move(draft));
}

// The caption's text doesn't get into drafts_. For the former caption's place and the new one, the
// record there, or one without a text, is set again with the caption's time, so that
// take_unwritten reports both places unless another program has them.
void tg_drafts::set_caption(tg_draft caption)
{
    caption.is_aside = true;
    for (const tg_draft& place : {std::exchange(caption_, caption), caption}) {
        // There was no caption before, or there is none from now on.
        if (!place.chat)
            continue;
        tg_draft draft = in_place_of(place);
        draft.time = place.time;
        set(std::move(draft));
    }
}

std::vector<tg_draft> tg_drafts::take_unwritten()
{
    std::vector<tg_draft> changed;
    // The mark is cleared before the copy is made, so a second call gives nothing until set marks
    // a record again.
    for (tg_draft& each : drafts_)
        if (std::exchange(each.is_unwritten, false))
            changed.push_back(each);
    return changed;
}
