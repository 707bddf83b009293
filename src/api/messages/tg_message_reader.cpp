/*
 * Turns one message object into a tg_message_record with a text ready to be shown, and puts what
 * else was read into tg_message_details. tg_read_common_message_text picks the way by the
 * constructor; take_message reads the head and the words, then goes on with take_rest, or with
 * take_media_and_rest if a medium or a keyboard may follow. The order matters throughout: the text
 * is cut first, then entities are clipped to it, mentions captured and markers put in, and labels
 * are added last. Failures behind the words leave a shorter record but don't make the message
 * unreadable.
 */
#include "tg_message_reader.hpp"

#include "tg_locale.hpp"
#include "tg_location.hpp"
#include "tg_message_parts.hpp"
#include "tg_service_message.hpp"

namespace {

using status = tg_mtproto_tl_status;

template <class value>
using unwanted = tg_tl_skip<value>;

// Bit numbers in the message's flags, not masks. They don't give the order of the fields: the
// sender, bit 8, is read before the forward header, bit 2.
enum message_field : unsigned {
    has_forward = 2,
    has_reply = 3,
    has_markup = 6,
    has_entities = 7,
    has_sender = 8,
    has_media = 9,
    has_view_count = 10,
    has_reactions = 20,
};

// --- the text ---

constexpr std::uint32_t is_whole = 0xFFFFFFFF;

// Half an address would lead somewhere else.
std::string_view without_cut_address(std::string_view text)
{
    // Without any blank find_last_of gives npos, and adding 1 wraps it to 0, the start of the
    // text.
    const std::size_t word = text.find_last_of(" \t\n") + 1;
    return text.substr(0, text.find("://", word) != text.npos ? word : text.size());
}

// Gives how many UTF-16 units are left of a text that is too long.
std::uint32_t set_text(tg_message_record& message, std::string_view text)
{
    constexpr std::size_t kept_of_longer = 8137;
    constexpr std::string_view ending = " [...]";
    const bool fits = text.size() <= tg_message_text::capacity();
    // The cut is made at a whole UTF-8 character first, and then a broken address at its end is
    // dropped.
    message.text = fits ? text : without_cut_address(text.substr(0, tg_cut_utf8::length(text, kept_of_longer)));
    // Markers are put into the text later to stand for entities. One that came with the message
    // would be taken for such a marker, so it becomes a blank beforehand.
    message.text.replace_if(tg_is_marker, ' ');
    // Taken before the ending and any markers or labels are added, so it covers just the message's
    // own words.
    message.words = message.text.size();
    // Counted before the ending is appended, so that no entity can reach into it. A text that fits
    // gives is_whole, which works as no limit.
    const std::uint32_t left = fits ? is_whole : tg_utf16_length(message.text);
    if (!fits)
        message.text.append(ending);
    return left;
}

// Shortens entities to a text of so many UTF-16 units. With 100 units, one at offset 90 with
// length 20 gets length 10, and one at offset 100 gets length 0. They stay in their lists. The
// offset is compared first because the subtraction is unsigned.
void clip(tg_message_entities& entities, std::uint32_t units)
{
    const auto clip_one = [units](tg_message_entity& entity) {
        entity.length = entity.offset < units ? std::min(entity.length, units - entity.offset) : 0;
    };
    std::ranges::for_each(entities.items(), clip_one);
    std::ranges::for_each(entities.mentions, clip_one);
}

// --- what a medium adds to it ---

const char* translated(const tg_wording& text)
{
    return tg_locale_utf8(tg_str(text));
}

// What take_medium hands back for the text. The line goes below the words; the placeholder is used
// if there are neither words nor a line.
struct medium {
    bool is_poll = false;
    tg_wording placeholder{1604, "[Media]"};  // for a message without any text
    tg_web_page_lines line;                   // below the text
};

// The message's photo, when it can be shown.
void set_picture(tg_message_record& message, bool replaces_text)
{
    if (!message.photo.usable)
        return;
    message.extras.picture.emplace(message.photo).replaces_text = replaces_text;
}

void append_size(tg_utf8_text<168>& label, std::uint64_t bytes)
{
    constexpr std::uint64_t kilobyte = 1024;
    constexpr std::uint64_t megabyte = kilobyte * kilobyte;
    tg_utf8_text<32> size;
    // The division rounds down: 1535 bytes are shown as 1 KB.
    if (bytes >= megabyte)
        tg_format(size, " (%lu MB)", bytes / megabyte);
    else if (bytes >= kilobyte)
        tg_format(size, " (%lu KB)", bytes / kilobyte);
    else
        tg_format(size, " (%lu B)", bytes);
    label.append(size);
}

void append_duration(tg_utf8_text<168>& label, std::uint32_t seconds)
{
    constexpr std::uint32_t hour = 3600;
    constexpr std::uint32_t most_hours = 9999;
    tg_utf8_text<24> duration;
    // 3725 seconds give " 1:02:05" and 185 give " 3:05". For 0 nothing is added, as the duration
    // isn't known then.
    if (seconds >= hour)
        tg_format(duration, " %lu:%02lu:%02lu", std::min(seconds / hour, most_hours), seconds / 60 % 60, seconds % 60);
    else if (seconds > 0)
        tg_format(duration, " %lu:%02lu", seconds / 60, seconds % 60);
    label.append(duration);
}

void append_dimensions(tg_utf8_text<168>& label, const tg_document_ref& document)
{
    // The bound keeps the result within its buffer: " 99999x99999" has 12 characters. If either
    // side is 0 or too long, both are left out.
    constexpr std::uint32_t longest = 99999;
    const auto is_plausible = [](std::uint32_t length) { return length > 0 && length <= longest; };
    tg_utf8_text<16> dimensions;
    if (is_plausible(document.width) && is_plausible(document.height))
        tg_format(dimensions, " %lux%lu", document.width, document.height);
    label.append(dimensions);
}

// "[Audio: song.mp3 3:05 (2 MB)]"
tg_utf8_text<168> document_label(const tg_document_ref& document)
{
    struct form {
        tg_document_kind kind;
        tg_wording name;
        bool has_file_name = false;  // or the kind's name in its place
        bool has_duration = true;
        bool has_dimensions = false;
    };
    using enum tg_document_kind;
    static constexpr std::array forms{
        form{sticker, {1605, "Sticker"}},
        form{animation, {1606, "GIF"}, false, true, true},
        form{video, {1607, "Video"}, false, true, true},
        form{voice, {1608, "Voice"}},
        form{audio, {1609, "Audio"}, true},
        form{file, {1610, "File"}, true, false},
    };
    // Every kind that a document can have needs a row in the table, because the result is used
    // without a check for the end.
    const form& known = *std::ranges::find(forms, document.kind, &form::kind);
    const std::string_view name = translated(known.name);
    tg_utf8_text<168> label("[");
    label.append(name);
    // A sticker gets neither duration nor size, just its emoji where there is one.
    if (document.kind == sticker) {
        label.append(document.sticker_alt.empty() ? "" : " ");
        label.append(document.sticker_alt);
        label.append("]");
        return label;
    }
    // Whoever calls something a video can't hide what it is.
    if (known.has_file_name || !document.file_name.empty()) {
        label.append(": ");
        // An audio or a file without a name repeats its kind, as in "[Audio: Audio 3:05 (2 MB)]".
        label.append(document.file_name.empty() ? name : document.file_name.view());
    }
    if (known.has_duration)
        append_duration(label, document.duration);
    if (known.has_dimensions)
        append_dimensions(label, document);
    append_size(label, document.size);
    label.append("]");
    return label;
}

void take_document(tg_mtproto_tl_reader& in, tg_message_record& message, medium& shown)
{
    constexpr unsigned has_document = 0;
    std::uint32_t flags = 0;
    // An id of 0 counts as no document. On each of these failures the line stays empty, and a
    // message without words falls back to the placeholder.
    if (tg_mtproto_tl_read(in, flags) != status::ok || !tg_tl_has(flags, has_document) ||
        tg_mtproto_read_document(in, message.document, message.photo) != status::ok || message.document.id == 0)
        return;
    message.extras.document = message.document.kind;
    message.extras.document_id = message.document.id;
    // A sticker with no words of its own is replaced by its picture. Other documents keep their
    // label beside it.
    set_picture(message, message.text.empty() && message.document.kind == tg_document_kind::sticker);
    shown.line = document_label(message.document).view();
}

void take_place(tg_mtproto_tl_reader& in, tg_message_record& message)
{
    std::uint32_t flags = 0;
    std::uint64_t longitude = 0;
    std::uint64_t latitude = 0;
    // The words of a message are kept as they are, without coordinates. If the point can't be
    // read, the text stays empty and the placeholder is used.
    if (tg_mtproto_tl_read(in, tg_tl_is{tg_id::geoPoint}, flags, longitude, latitude) != status::ok || flags > 1 ||
        !message.text.empty())
        return;
    // The longitude comes first in the answer but second in tg_location.
    const tg_location place{tg_mtproto_double_to_micro(latitude), tg_mtproto_double_to_micro(longitude)};
    tg_format(message.text, translated({1831, "[Location %s]"}), tg_mtproto_format_coordinates(place));
}

void take_preview(tg_mtproto_tl_reader& in, tg_message_record& message, tg_web_page& page, medium& shown)
{
    if (tg_mtproto_tl_read(in, unwanted<std::uint32_t>(), page) != status::ok) {
        page = {};
        return;
    }
    // A preview that is still being made is remembered by its id, so that it can be matched when
    // it comes.
    message.extras.pending_page_id = page.pending ? page.id : 0;
    message.photo = page.photo;
    set_picture(message, false);
    // One more than is free. The line is cut below to at most two less than this, so that the
    // words, a newline and the line fit together before any markers are added.
    const std::size_t room = tg_message_text::capacity() + 1 - message.text.size();
    shown.line = tg_mtproto_web_page_suffix(page, message.text, room);
    // Has to wait for the suffix and for set_picture, since there may be no picture to hold the
    // address.
    if (message.extras.picture && page.photo_worth_showing)
        message.extras.picture->page = page.url;
    // The words come first.
    shown.line = shown.line.view().substr(0, tg_cut_utf8::length(shown.line, room - std::min<std::size_t>(room, 2)));
}

// The reader is a copy, so however far a medium is read, the caller's place in the message doesn't
// change.
medium take_medium(std::uint32_t constructor, tg_mtproto_tl_reader in, tg_message_record& message,
                   tg_message_details& details)
{
    medium shown;
    std::uint32_t flags = 0;
    switch (constructor) {
        case tg_id::messageMediaPhoto:
            // The result of the read isn't needed: set_picture looks at whether the photo is
            // usable.
            shown.placeholder = {1600, "[Photo]"};
            (void)tg_mtproto_tl_read(in, flags, tg_tl_if(flags, 0, message.photo));
            set_picture(message, message.text.empty());
            break;
        case tg_id::messageMediaDocument:
            shown.placeholder = {1601, "[File]"};
            take_document(in, message, shown);
            break;
        case tg_id::messageMediaGeo:
            shown.placeholder = {1602, "[Location]"};
            take_place(in, message);
            break;
        case tg_id::messageMediaWebPage:
            shown.placeholder = {1603, "[Link]"};
            take_preview(in, message, details.preview, shown);
            break;
        case tg_id::messageMediaPoll:
            shown.is_poll = tg_read_message_poll(in, details.poll);
            if (!shown.is_poll) {
                // A poll that broke off halfway must not stay in the details, where a list would
                // collect it by its id.
                details.poll = {};
                break;
            }
            message.extras.poll_id = details.poll.id;
            // The poll takes the place of the words, so the message's entities no longer fit the
            // text. is_poll tells the caller to leave them out.
            message.text = tg_mtproto_poll_text(details.poll);
            break;
        default:
            break;
    }
    // The line can hold file names and page titles, which come from outside like the words and
    // mustn't bring in markers either.
    shown.line.replace_if(tg_is_marker, ' ');
    return shown;
}

void add_line(tg_message_text& text, std::string_view line)
{
    if (line.empty())
        return;
    // One place is kept for the newline. The words are shortened here and the line stays whole, so
    // it may be at most one byte shorter than the capacity, or the unsigned subtraction would
    // wrap.
    const std::size_t room = tg_message_text::capacity() - 1 - line.size();
    if (text.size() > room)
        text = text.view().substr(0, tg_cut_utf8::length(text, room));
    if (!text.empty())
        text.append("\n");
    text.append(line);
}

// --- what stands behind the medium ---

// Behind a medium that nobody knows yet: the first vector that could be the text's entities.
bool find_entities(tg_mtproto_tl_reader from, std::uint32_t caption_units, tg_message_entities& entities)
{
    constexpr std::size_t farthest = 65536;
    constexpr std::uint32_t most = 100;
    const std::size_t end = std::min<std::size_t>(from.data.size(), from.position + farthest);
    // Fields start at multiples of 4, so the position is rounded up, as from 5 to 8, and moves on
    // by 4. The 12 bytes are the vector's constructor, its count and at least one word of an
    // element.
    for (from.position = (from.position + 3) & ~3U; from.position + 12 <= end; from.position += 4) {
        tg_mtproto_tl_reader at = from;
        std::uint32_t word = 0;
        std::uint32_t count = 0;
        // At the next message the search is over: vectors from there on belong to that one.
        if (tg_mtproto_tl_read(at, word, count) != status::ok || word == tg_id::message ||
            word == tg_id::messageService)
            return false;
        // Back to the vector's constructor, which is read again as part of the entities.
        at = from;
        if (word != tg_tl_vector || count == 0 || count > most || tg_mtproto_tl_read(at, entities) != status::ok)
            continue;
        // Written without adding offset and length, whose sum could overflow. A vector with an
        // entity outside the caption is something else, and the search goes on.
        const auto is_inside = [caption_units](const tg_message_entity& entity) {
            return entity.offset <= caption_units && entity.length <= caption_units - entity.offset;
        };
        if (std::ranges::all_of(entities.items(), is_inside))
            return entities.count > 0;
    }
    return false;
}

void take_counts(tg_mtproto_tl_reader& in, tg_message_record& message)
{
    const std::uint32_t& flags = message.flags;
    // With -1 as the start, a post with 0 views can be told from a message that has no such count.
    std::int32_t views = -1;
    std::uint64_t album_id = 0;
    tg_replies replies;
    const status read = tg_mtproto_tl_read(
        in, tg_tl_if(flags, has_view_count, views), tg_tl_if(flags, has_view_count, unwanted<std::uint32_t>()),
        tg_tl_if(flags, 23, replies), tg_tl_if(flags, tg_message_has_edit_date, unwanted<std::uint32_t>()),
        tg_tl_if(flags, 16, unwanted<std::string_view>()), tg_tl_if(flags, 17, album_id),
        tg_tl_if(flags, has_reactions, message.reactions));
    // Also true if there are no reactions at all, so that an empty set can be told from one that
    // couldn't be read.
    message.reactions_read = read == status::ok;
    // Words alone are in no album.
    message.extras.album_id = tg_tl_has(flags, has_media) ? album_id : 0;
    if (views >= 0)
        message.extras.views = static_cast<std::uint32_t>(views);
    if (replies.are_comments && replies.count >= 0)
        message.extras.comments = static_cast<std::uint32_t>(replies.count);
}

// For messages with neither medium nor keyboard, where the entities come right behind the words.
// If they can't be read, the place of the counts isn't known and these are left out.
void take_rest(tg_mtproto_tl_reader& in, tg_message_record& message, std::uint32_t text_units,
               tg_message_details& details)
{
    if (tg_mtproto_tl_read(in, tg_tl_if(message.flags, has_entities, details.entities)) != status::ok)
        return;
    // The copy is clipped to the cut text. Those in the details stay whole, since they belong to
    // details.words, which isn't cut.
    tg_message_entities entities = details.entities;
    clip(entities, text_units);
    // Before the markers go in, because offsets count in the text without them.
    details.mentions = tg_mtproto_mention_capture(message.text, entities);
    if (!message.text.empty())
        tg_apply_entity_markers(message.text, entities.items());
    take_counts(in, message);
}

// The entities of a caption stand behind the medium and the keyboard. `text_units` is how much is
// left of a text that was cut.
tg_message_entities caption_entities(tg_mtproto_tl_reader in, bool is_known, const tg_message_record& message,
                                     std::uint32_t text_units)
{
    tg_message_entities entities;
    const std::uint32_t& flags = message.flags;
    // A keyboard that can't be read past leaves the place of the entities unknown, just as an
    // unknown medium does, so the search is used for both.
    is_known = is_known && tg_mtproto_tl_read(in, tg_tl_if(flags, has_markup, unwanted<tg_api_object>())) == status::ok;
    // The search checks candidates against the length of the words. For a cut text the full length
    // isn't known here, so is_whole lets any offset pass.
    const bool is_found =
        is_known ? tg_mtproto_tl_read(in, entities) == status::ok
                 : find_entities(in, text_units == is_whole ? tg_utf16_length(message.text) : is_whole, entities);
    // Both ways may have filled in something before they failed.
    if (!is_found)
        entities.count = entities.mention_count = 0;
    return entities;
}

void take_media_and_rest(tg_mtproto_tl_reader& in, tg_message_record& message, std::uint32_t text_units,
                         tg_message_details& details)
{
    medium shown;
    bool is_known = true;
    if (tg_tl_has(message.flags, has_media)) {
        std::uint32_t constructor = 0;
        // One reader looks into the medium while the other skips it as a whole, so a medium that
        // take_medium doesn't know can still be passed.
        tg_mtproto_tl_reader inside = in;
        if (tg_mtproto_tl_read(inside, constructor) != status::ok)
            return;
        is_known = tg_mtproto_tl_read(in, unwanted<tg_api_object>()) == status::ok;
        // The medium's length is unknown, so the search for entities starts right behind its
        // constructor.
        if (!is_known)
            in = inside;
        // Asked before take_medium, which may write a label into the empty text.
        const bool has_caption = !message.text.empty();
        shown = take_medium(constructor, inside, message, details);
        if (message.text.empty() && shown.line.empty())
            message.text = translated(shown.placeholder);
        // The text is a label by now, and clipping to 0 units keeps entities from marking it.
        if (!has_caption)
            text_units = 0;
    }

    // Known before the markers are added, so that these don't take the place of the line below.
    const std::size_t room = tg_message_text::capacity() - shown.line.size();
    // Kept in the details even if the text has no room left for markers.
    if (tg_tl_has(message.flags, has_entities) && !shown.is_poll)
        details.entities = caption_entities(in, is_known, message, text_units);
    if (tg_tl_has(message.flags, has_entities) && !shown.is_poll && message.text.size() + 1 < room) {
        tg_message_entities entities = details.entities;
        clip(entities, text_units);
        details.mentions = tg_mtproto_mention_capture(message.text, entities);
        tg_apply_entity_markers(message.text, entities.items(), room, shown.line);
    }
    add_line(message.text, shown.line);
    // Without the medium's end there is no telling where the keyboard and the counts begin.
    if (!is_known)
        return;
    // The labels of the buttons go below all of it.
    if (tg_tl_has(message.flags, has_markup) && tg_read_reply_markup(in, message, details.keyboard) != status::ok)
        return;
    // caption_entities worked on a copy of the reader, so the entities are still ahead of this one
    // and are skipped here one by one.
    const auto skip_entity = [](tg_mtproto_tl_reader& at) { return tg_mtproto_tl_read(at, unwanted<tg_api_object>()); };
    if (tg_mtproto_tl_read(in, tg_tl_if(message.flags, has_entities, tg_tl_each(skip_entity))) == status::ok)
        take_counts(in, message);
}

status take_message(tg_mtproto_tl_reader& in, tg_message_record& message, tg_peer& chat, tg_message_details& details)
{
    // Masks over flags and flags2; any one bit of either is enough for the longer way.
    constexpr std::uint32_t goes_media_way = tg_tl_flag(has_media, true) | tg_tl_flag(has_markup, true);
    constexpr std::uint32_t goes_media_way_too = tg_tl_flag(3, true) | tg_tl_flag(7, true);
    const std::uint32_t& flags = message.flags;
    std::uint32_t flags2 = 0;
    tg_forward_header forward;
    tg_reply_header reply;
    std::string_view text;
    // flags and flags2 are filled by the same call whose later fields depend on them, so they have
    // to stand before those fields.
    const status read = tg_mtproto_tl_read(
        in, message.flags, flags2, message.id, tg_tl_if(flags, has_sender, message.from),
        tg_tl_if(flags, 29, unwanted<std::uint32_t>()), chat, tg_tl_if(flags, 28, unwanted<tg_peer>()),
        tg_tl_if(flags, has_forward, forward), tg_tl_if(flags, 11, unwanted<std::uint64_t>()),
        tg_tl_if(flags2, 0, unwanted<std::uint64_t>()), tg_tl_if(flags, has_reply, reply), message.date, text);
    if (read != status::ok)
        return read;
    // Administrators may write in the group's name.
    if (!message.from && chat.is_group() && !tg_tl_has(flags, tg_message_is_post))
        message.from = chat;
    message.outgoing = tg_tl_has(flags, tg_message_is_outgoing);
    // Some edits aren't meant to be shown, and their bit outweighs the date.
    message.edited = tg_tl_has(flags, tg_message_has_edit_date) && !tg_tl_has(flags, tg_message_hides_edit);
    message.extras.pinned = tg_tl_has(flags, tg_message_is_pinned);
    message.forwarded = tg_tl_has(flags, has_forward);
    message.forward_from = forward.from;
    message.forward_name = forward.name;
    if (tg_tl_has(flags, has_reply))
        tg_set_message_reply(message, reply);

    // The whole text, while message.text may be cut and altered from here on.
    details.words = text;
    const std::uint32_t text_units = set_text(message, text);
    if ((flags & goes_media_way) != 0 || (flags2 & goes_media_way_too) != 0)
        take_media_and_rest(in, message, text_units, details);
    else
        take_rest(in, message, text_units, details);
    message.has_text = !message.text.empty();
    // The head and the words were read, and that is enough, even if something behind them failed.
    return status::ok;
}

}  // namespace

void tg_set_message_reply(tg_message_record& message, const tg_reply_header& reply)
{
    message.reply_to_id = reply.message_id;
    message.reply_quote = reply.quote;
    message.quotes_elsewhere = reply.is_elsewhere;
    message.quoted = reply.source.from;
    message.quoted_name = reply.source.name;
    message.topic_id = reply.topic_id;
    message.thread_id = reply.thread_id;
    // In a forum a header may do no more than name the topic. Topic 20 without a message isn't a
    // reply; topic 20 with message 50 is one, and so is any header without a topic.
    message.is_reply = reply.topic_id == 0 || reply.message_id != 0 || reply.is_elsewhere;
}

tg_mtproto_tl_status tg_read_common_message_text(tg_mtproto_tl_reader& in, tg_message_record& message, tg_peer& chat,
                                                 tg_message_details* details)
{
    tg_message_details unwanted_details;
    tg_message_details& beside = details != nullptr ? *details : unwanted_details;
    // All results are emptied first, so that a caller who uses them again for the next message
    // sees nothing of the last one, whatever happens here.
    beside = {};
    message = {};
    chat = {};
    std::uint32_t constructor = 0;
    std::uint32_t flags = 0;
    const status read = tg_mtproto_tl_read(in, constructor);
    if (read != status::ok)
        return read;
    switch (constructor) {
        case tg_id::message:
            return take_message(in, message, chat, beside);
        case tg_id::messageService:
            return tg_read_service_message(in, message, chat);
        // Gives ok with an empty record, so callers have to look at has_text to tell it from a
        // real message.
        case tg_id::messageEmpty:
            return tg_mtproto_tl_read(in, flags, unwanted<std::uint32_t>(), tg_tl_if(flags, 0, unwanted<tg_peer>()));
        default:
            return status::invalid_data;
    }
}

// Both bits are needed: the mention alone stays set after reading, and the unread bit alone can be
// about a medium.
bool tg_mtproto_message_mention_unread(const tg_message_record& message)
{
    return !message.outgoing && tg_tl_has(message.flags, tg_message_is_mentioned) &&
           tg_tl_has(message.flags, tg_message_media_unread);
}
