/*
 * Turns the formatting that comes beside a message's text into single bytes within the text.
 * `tg_tl_take` sorts what it reads into styled runs and mentions by name.
 * `tg_apply_entity_markers` hands the runs to `marked_text`, which first decides which links get a
 * number, as that depends on the whole budget of bytes, and only then copies the text and sets the
 * markers on the way. Offsets count UTF-16 units while the text is UTF-8, so everything here steps
 * through a text with `first_of`. Mentions get no marker; `tg_mtproto_mention_capture` cuts their
 * names out of the unmarked text.
 */
#include "tg_entities.hpp"

#include <algorithm>

#include "tg_api_objects.hpp"
#include "tg_format.hpp"

namespace {

using status = tg_mtproto_tl_status;

// Ties a constructor to its kind and marker. A row that names no marker has the empty one, which
// `put_marker` takes as nothing to write.
struct entity_form {
    std::uint32_t constructor;
    tg_entity_kind kind;
    tg_marker marker = tg_marker{};
};
// Searched by constructor when reading and by kind when writing, where the first row of a kind
// wins. Code and Pre can share a kind because they share the marker too. Rows of kind none are
// known and dropped, while a constructor without a row makes the reading fail.
constexpr std::array forms{
    entity_form{tg_id::messageEntityBold, tg_entity_kind::bold, tg_marker_bold},
    entity_form{tg_id::messageEntityItalic, tg_entity_kind::italic, tg_marker_italic},
    entity_form{tg_id::messageEntityCode, tg_entity_kind::code, tg_marker_code},
    entity_form{tg_id::messageEntityPre, tg_entity_kind::code, tg_marker_code},
    entity_form{tg_id::messageEntityStrike, tg_entity_kind::strike, tg_marker_strike},
    entity_form{tg_id::messageEntitySpoiler, tg_entity_kind::spoiler, tg_marker_spoiler},
    entity_form{tg_id::messageEntityTextUrl, tg_entity_kind::link, tg_marker_link},
    entity_form{tg_id::messageEntityUnderline, tg_entity_kind::underline, tg_marker_underline},
    entity_form{tg_id::messageEntityMentionName, tg_entity_kind::mention},
    entity_form{tg_id::messageEntityMention, tg_entity_kind::none},
    entity_form{tg_id::messageEntityHashtag, tg_entity_kind::none},
    entity_form{tg_id::messageEntityBotCommand, tg_entity_kind::none},
    entity_form{tg_id::messageEntityUrl, tg_entity_kind::none},
    entity_form{tg_id::messageEntityEmail, tg_entity_kind::none},
    entity_form{tg_id::messageEntityCashtag, tg_entity_kind::none},
    entity_form{tg_id::messageEntityPhone, tg_entity_kind::none},
    entity_form{tg_id::messageEntityBankCard, tg_entity_kind::none},
    entity_form{tg_id::messageEntityUnknown, tg_entity_kind::none},
    entity_form{tg_id::messageEntityCustomEmoji, tg_entity_kind::foreign},
    entity_form{tg_id::messageEntityBlockquote, tg_entity_kind::foreign},
    entity_form{tg_id::messageEntityBlockquote_plain, tg_entity_kind::foreign},
    entity_form{tg_id::inputMessageEntityMentionName, tg_entity_kind::none},
};

status take_entity(tg_mtproto_tl_reader& in, tg_message_entity& entity)
{
    // The object is taken whole and its fields are read from its own body, so an early return for
    // an unwanted kind still leaves `in` behind the object.
    tg_api_object object;
    if (const status read = tg_mtproto_tl_read(in, object); read != status::ok)
        return read;
    const auto* const form = std::ranges::find(forms, object.constructor, &entity_form::constructor);
    if (form == forms.end())
        return status::invalid_data;
    entity.kind = form->kind;
    if (entity.kind == tg_entity_kind::none || entity.kind == tg_entity_kind::foreign)
        return status::ok;
    entity.is_block = object.is(tg_id::messageEntityPre);
    const bool has_detail = entity.is_block || object.is(tg_id::messageEntityTextUrl);
    // These flags are made here and not read, so that one call serves all shapes. Bit 0 asks for
    // the string and bit 1 for the user: bold gives 0 and reads offset and length alone, a link
    // with a target gives 1, a mention by name gives 2.
    const std::uint32_t fields = tg_tl_flag(0, has_detail) | tg_tl_flag(1, entity.kind == tg_entity_kind::mention);
    tg_mtproto_tl_reader body{object.body};
    return tg_mtproto_tl_read(body, entity.offset, entity.length, tg_tl_if(fields, 0, entity.detail),
                              tg_tl_if(fields, 1, entity.user_id));
}

// --- UTF-16 ---

struct character {
    std::size_t bytes = 1;
    std::uint32_t units = 1;
};
// What is no UTF-8 counts byte by byte.
character first_of(std::string_view text)
{
    // The lead byte alone decides: C3 means 2 bytes and 1 unit, E2 means 3 bytes and 1 unit, F0
    // means 4 bytes and 2 units, a surrogate pair. The text must not be empty, as `front` needs a
    // byte.
    const auto lead = static_cast<unsigned char>(text.front());
    character first;
    if (lead >= 0xC0 && lead < 0xF8)
        first = {lead >= 0xF0   ? std::size_t{4}
                 : lead >= 0xE0 ? std::size_t{3}
                                : std::size_t{2},
                 lead >= 0xF0 ? 2U : 1U};
    // A character cut off by the end of the text counts only the bytes that are there, so no step
    // leads past the end.
    first.bytes = std::min(first.bytes, text.size());
    return first;
}

// --- the markers ---

// Only a plain word: it stands in the text.
std::string_view language_of(const tg_message_entity& entity)
{
    constexpr std::size_t longest = 20;
    const auto is_plain = [](char letter) {
        constexpr std::string_view others = "_#+-.";
        return (letter >= 'A' && letter <= 'Z') || (letter >= 'a' && letter <= 'z') ||
               (letter >= '0' && letter <= '9') || others.find(letter) != others.npos;
    };
    // "c++" passes, "my code" doesn't because of its space. An empty detail passes too and comes
    // back empty, which the callers take as no language.
    const bool is_one = entity.kind == tg_entity_kind::code && entity.detail.size() <= longest &&
                        std::ranges::all_of(entity.detail, is_plain);
    return is_one ? entity.detail : std::string_view();
}

// Call `number_links` before `write`, because a link without a number is left plain, and `view`
// last. The text and the entities are only viewed, so both must stay unchanged until `write` is
// done.
class marked_text {
public:
    marked_text(std::string_view text, std::span<const tg_message_entity> entities)
        : text_(text), entities_(entities.first(std::min(entities.size(), runs_.size())))
    {
    }

    void number_links(std::string_view also_shown, std::size_t room);
    void write();
    std::string_view view() const { return out_; }

private:
    struct run {
        tg_plain_text<4> number;  // of a link whose target is told: "[1]"
        bool is_open = false;
    };

    bool fits(std::size_t bytes) const { return bytes <= out_.capacity() - out_.size(); }
    void put(char byte) { out_.append({&byte, 1}); }
    void put_marker(const tg_message_entity& entity);
    bool is_hidden(const tg_message_entity& link) const;
    void open(std::uint32_t unit);
    void close(std::size_t index);
    void write_targets();

    std::string_view text_;
    // `runs_[i]` belongs to `entities_[i]`. That is why the constructor cuts the entities to the
    // size of this array.
    std::array<run, 100> runs_{};
    std::span<const tg_message_entity> entities_;
    // Bytes as they are: what goes in is whole.
    tg_plain_text<8192> out_;
};

// As many as there is room for, with all markers and the whole text.
void marked_text::number_links(std::string_view also_shown, std::size_t room)
{
    constexpr std::size_t longest_target = 2048;
    // One digit keeps each number at three bytes, which the sums here and in `write_targets` rely
    // on.
    constexpr int most_links = 9;
    // The extra byte matches `room` and `capacity() + 1`, which both count one more than the text
    // may fill. Markers are counted below even for links that stay plain, so the sum may come out
    // too high but not too low.
    std::size_t needed = text_.size() + 1;
    for (const tg_message_entity& entity : entities_) {
        if (entity.kind != tg_entity_kind::none && entity.kind != tg_entity_kind::mention)
            needed += 2;
        if (const std::string_view language = language_of(entity); !language.empty())
            needed += language.size() + 2;
    }
    int number = 0;
    std::uint64_t end = 0;  // where the words of the last one end: no two links share any
    for (std::size_t i = 0; i < entities_.size(); ++i) {
        const tg_message_entity& entity = entities_[i];
        const std::string_view target = entity.detail;
        // The number behind the words, before the target a line feed and the number again, and what hides it.
        constexpr std::size_t around = 11;
        // With a room of 500 and 380 bytes needed so far, a target of 100 makes 380 + 100 + 11 =
        // 491 and is told. A next one of 20 would make 491 + 20 + 11 = 522 and stays plain, though
        // a shorter one after it may still fit.
        const bool is_told = entity.kind == tg_entity_kind::link && entity.offset >= end && entity.length > 0 &&
                             !target.empty() && target.size() <= longest_target && number < most_links &&
                             text_.find(target) == text_.npos && also_shown.find(target) == also_shown.npos &&
                             needed + target.size() + around <= std::min(room, out_.capacity() + 1);
        if (!is_told)
            continue;
        tg_format(runs_[i].number, "[%d]", ++number);
        // Of the 11, 3 are for the number behind the words and 8 for what `write_targets` puts
        // around the target.
        needed += target.size() + around;
        end = std::uint64_t{entity.offset} + entity.length;
    }
}

void marked_text::put_marker(const tg_message_entity& entity)
{
    // The same byte opens and closes a run, so one method does both.
    const auto* const form = std::ranges::find(forms, entity.kind, &entity_form::kind);
    if (form != forms.end() && form->marker != tg_marker{} && fits(1))
        put(form->marker);
}

void marked_text::close(std::size_t index)
{
    // The marker goes first, so that the number stands behind the run and not inside it.
    put_marker(entities_[index]);
    if (fits(runs_[index].number.size()))
        out_.append(runs_[index].number);
    runs_[index].is_open = false;
}

void marked_text::open(std::uint32_t unit)
{
    for (std::size_t i = 0; i < entities_.size(); ++i) {
        const tg_message_entity& entity = entities_[i];
        const bool is_plain = entity.kind == tg_entity_kind::link && runs_[i].number.empty();
        // An empty run must not open: `write` looks for ends before beginnings, so it would miss
        // this one's end and keep the run open to the end of the text.
        if (runs_[i].is_open || entity.offset != unit || entity.length == 0 || is_plain)
            continue;
        put_marker(entity);
        const std::string_view language = language_of(entity);
        if (!language.empty() && fits(language.size() + 2)) {
            out_.append(language);
            put(tg_marker_note);
            put('\n');
        }
        runs_[i].is_open = true;
    }
}

void marked_text::write()
{
    // `place` counts bytes, `unit` the service's units, and both move on by one character. Take
    // "ab cd" with bold at offset 3, length 2: units 0 to 2 copy "ab ", at 3 the marker opens,
    // "cd" follows, and at 5 it closes. The test for the text's end stands behind closing and
    // opening so that this last place is served too.
    std::uint32_t unit = 0;
    for (std::size_t place = 0;;) {
        // At one place all ends come before all beginnings.
        for (std::size_t i = 0; i < entities_.size(); ++i)
            if (runs_[i].is_open && entities_[i].offset + entities_[i].length == unit)
                close(i);
        open(unit);
        if (place == text_.size())
            break;
        const character next = first_of(text_.substr(place));
        // A character goes in whole or not at all, so a full buffer doesn't end in half of one.
        if (!fits(next.bytes))
            break;
        out_.append(text_.substr(place, next.bytes));
        place += next.bytes;
        unit += next.units;
    }
    // Still open are runs that reach past the text or were cut short by a full buffer. They are
    // closed before the targets, which must not fall inside them.
    for (std::size_t i = 0; i < entities_.size(); ++i)
        if (runs_[i].is_open)
            close(i);
    write_targets();
}

bool marked_text::is_hidden(const tg_message_entity& link) const
{
    // One spoiler alone has to cover the whole link. A spoiler at 5 of length 10 covers a link at
    // 8 of length 7, as both end at 15, but not one of length 8. The sums are made in 64 bits so
    // that they can't wrap.
    return std::ranges::any_of(entities_, [&link](const tg_message_entity& each) {
        return each.kind == tg_entity_kind::spoiler && each.offset <= link.offset &&
               std::uint64_t{each.offset} + each.length >= std::uint64_t{link.offset} + link.length;
    });
}

void marked_text::write_targets()
{
    bool is_first = true;
    for (std::size_t i = 0; i < entities_.size(); ++i) {
        const std::string_view target = entities_[i].detail;
        // A line feed, the note byte, "[1]", a space and two spoiler markers: 1 + 1 + 3 + 1 + 2 =
        // 8. A target without room for all of it is skipped, and a shorter one may still follow.
        constexpr std::size_t around = 8;
        if (runs_[i].number.empty() || !fits(target.size() + around))
            continue;
        put('\n');
        if (std::exchange(is_first, false))
            put(tg_marker_note);
        out_.append(runs_[i].number);
        put(' ');
        const bool is_secret = is_hidden(entities_[i]);
        if (is_secret)
            put(tg_marker_spoiler);
        // Spaces and control bytes are dropped, so a target can't break its line. Without the
        // cast, bytes from 0x80 up would be negative where `char` is signed, and would be lost.
        for (const char letter : target)
            if (static_cast<unsigned char>(letter) > ' ' && letter != '\x7F')
                put(letter);
        if (is_secret)
            put(tg_marker_spoiler);
    }
}

}  // namespace

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_message_entities& entities)
{
    // Only the counts are reset. Entries behind them may be left from an earlier message, so the
    // arrays are to be read up to their counts.
    entities.count = entities.mention_count = 0;
    entities.has_foreign = false;
    const auto take_one = [&entities](tg_mtproto_tl_reader& at) {
        tg_message_entity entity;
        const status read = take_entity(at, entity);
        if (read != status::ok || entity.kind == tg_entity_kind::none)
            return read;
        if (entity.kind == tg_entity_kind::foreign) {
            entities.has_foreign = true;
        } else if (entity.kind == tg_entity_kind::mention) {
            // Mentions have a list of their own and take no place from the styled runs. What is
            // too much for either list is read and dropped without an error.
            if (entities.mention_count < entities.mentions.size())
                entities.mentions[entities.mention_count++] = entity;
        } else if (entities.count < entities.list.size()) {
            entities.list[entities.count++] = entity;
        }
        return read;
    };
    return tg_mtproto_tl_read(in, tg_tl_each(take_one));
}

std::uint32_t tg_utf16_length(std::string_view text)
{
    // "a" and an emoji of four bytes give 1 + 2 = 3 units for 5 bytes.
    std::uint32_t units = 0;
    while (!text.empty()) {
        const character next = first_of(text);
        units += next.units;
        text.remove_prefix(next.bytes);
    }
    return units;
}

std::size_t tg_byte_of_utf16(std::string_view text, std::uint64_t unit)
{
    // A unit in the middle of a pair gives the byte behind that character: for an emoji of four
    // bytes, unit 1 gives 4, as does unit 2. A unit past the end gives the text's size.
    std::size_t place = 0;
    for (std::uint64_t units = 0; units < unit && place < text.size();) {
        const character next = first_of(text.substr(place));
        place += next.bytes;
        units += next.units;
    }
    return place;
}

void tg_apply_entity_markers(tg_message_text& text, std::span<const tg_message_entity> entities, std::size_t room,
                             std::string_view also_shown)
{
    // Done even without entities, so that a marker byte in the incoming text isn't taken for
    // formatting. One byte replaces one byte, so the offsets still hold.
    text.replace_if(tg_is_marker, ' ');
    if (entities.empty())
        return;
    marked_text marked(text, entities);
    marked.number_links(also_shown, room);
    marked.write();
    // `write` knows only its own buffer; `room` is applied here, at the end of the text, where the
    // targets stand. It must be at least 1, as one byte of it is not for the text.
    text = marked.view().substr(0, tg_cut_utf8::length(marked.view(), room - 1));
}

tg_message_text tg_with_spoilers(std::string_view text, const tg_message_entities& entities)
{
    // With no links among them nothing gets a number, and the text gains only the spoiler bytes.
    std::vector<tg_message_entity> spoilers;
    std::ranges::copy_if(entities.items(), std::back_inserter(spoilers),
                         [](const tg_message_entity& each) { return each.kind == tg_entity_kind::spoiler; });
    tg_message_text marked(text);
    tg_apply_entity_markers(marked, spoilers);
    return marked;
}

std::vector<tg_mention_name> tg_mtproto_mention_capture(std::string_view text, const tg_message_entities& entities)
{
    std::vector<tg_mention_name> names;
    for (const tg_message_entity& entity : std::span(entities.mentions).first(entities.mention_count)) {
        // Both ends are counted from the start of the text, the second in 64 bits so that the sum
        // can't wrap. A mention that lies past the end gets the same byte twice and is left out.
        const std::size_t begin = tg_byte_of_utf16(text, entity.offset);
        const std::size_t end = tg_byte_of_utf16(text, std::uint64_t{entity.offset} + entity.length);
        if (end > begin)
            names.push_back({entity.user_id, tg_utf8_text<64>(text.substr(begin, end - begin))});
    }
    return names;
}
