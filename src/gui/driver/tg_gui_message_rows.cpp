// The transcript's rows.
#include <algorithm>

#include "tg_gui_driver.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"

namespace {

constexpr std::int64_t day_seconds = 86400;

// Null when no row has this id. The pointer leads into the array of rows: after a row is inserted
// or removed, it may stand for another message.
tg_gui_message_row* find(tg_gui_state& state, std::uint32_t message_id)
{
    return state.messages.at(state.messages.place_of(message_id));
}

// --- views, comments, "edited" and the clock ---

// "999", "1.5K", "12K", "2.3M"
tg_display_text<16> short_number(std::uint32_t number)
{
    constexpr std::uint32_t thousand = 1000;
    constexpr std::uint32_t million = thousand * thousand;
    tg_display_text<16> text;
    if (number < thousand) {
        tg_format(text, "%lu", number);
        return text;
    }
    const bool is_large = number >= million;
    // Both units share the arithmetic below: 1500 stays 1500 thousandths of a K, and 2300000
    // becomes 2300 thousandths of an M.
    const std::uint32_t thousandths = is_large ? number / thousand : number;
    const char unit = is_large ? 'M' : 'K';
    // Cut, not rounded: 1999 has 9 tenths and is shown as 1.9K.
    const std::uint32_t tenths = thousandths % thousand / 100;
    // From ten units on there is no fraction, nor where it would be zero: 12345 gives 12K, and
    // 1050 gives 1K.
    if (thousandths > 9999 || tenths == 0) {
        tg_format(text, "%lu%c", thousandths / thousand, unit);
        return text;
    }
    const std::string_view separator = tg_str(1439, ".");
    tg_format(text, "%lu%c%lu%c", thousandths / thousand, separator.empty() ? '.' : separator.front(), tenths, unit);
    return text;
}

// Builds the whole line again from the row's fields, so these have to be set before the call. A
// row without a clock gets an empty line, whatever else is known about it. The comment count is
// passed in because it may belong to another row of the same album.
void set_time_line(tg_gui_message_row& row, std::uint32_t comment_count)
{
    constexpr std::uint32_t million = 1000000;
    row.time_line.clear();
    if (row.clock.empty())
        return;
    if (row.extras.views) {
        row.time_line.append(short_number(*row.extras.views));
        row.time_line.append("  ");
    }
    if (comment_count > 0) {
        // The remainder has at most six digits, which keeps the number within the little room
        // there is.
        tg_display_text<22> comments;
        if (comment_count == 1)
            comments = tg_str(1455, "1 comment");
        else
            tg_format(comments, tg_str(1456, "%lu comments"), comment_count % million);
        row.time_line.append(comments);
        row.time_line.append("  ");
    }
    if (row.edited) {
        tg_display_text<18> edited;
        // The precision cuts a long translation, so that the space behind it still fits.
        tg_format(edited, "%.16s ", tg_str(1825, "edited"));
        row.time_line.append(edited);
    }
    row.time_line.append(row.clock);
}

// Also that of the other pieces of its album: the last one stands below all of them.
void set_time_line(tg_gui_transcript& messages, const tg_gui_message_row& changed)
{
    // Taken from the row that stands for the whole post, which needn't be the changed one. No
    // count is the same as 0, and that part of the line is left out.
    const std::uint32_t comment_count = messages.post_of(changed).extras.comments.value_or(0);
    const std::uint64_t album = changed.extras.album_id;
    // Album 0 means none. Without that test, a change to a single message would put its comment
    // count on all the other single ones.
    for (tg_gui_message_row& row : messages.rows())
        if (&row == &changed || (album != 0 && row.extras.album_id == album))
            set_time_line(row, comment_count);
}

// True when it was another minute.
bool set_date(tg_gui_transcript& messages, tg_gui_message_row& row, std::int64_t date)
{
    tg_display_text<6> clock;
    // No time zone is applied here: the date is taken as it stands. 52000 gives 52000 / 3600 = 14
    // hours and 1600 / 60 = 26 minutes, so "14:26".
    tg_format(clock, "%02u:%02u", date % day_seconds / 3600, date % 3600 / 60);
    // One is added so that a date in the first day of the epoch gives 1 and not 0.
    const auto day = static_cast<std::uint32_t>(date / day_seconds) + 1;
    // The day counts too: the same clock on another day is a change, although the line of text
    // stays the same.
    if (row.clock == clock && row.day == day)
        return false;
    row.clock = clock;
    row.day = day;
    set_time_line(messages, row);
    return true;
}

// --- the rows in their order ---

void remove_row(tg_gui_transcript& messages, std::size_t index)
{
    // The rows behind close the gap, and only then does the count drop, since the span is made
    // from it. The selection is a place and not an id, so it has to move along: with row 5
    // selected, removing row 2 makes it 4, and removing row 5 itself leaves nothing selected.
    const std::span rest = messages.rows().subspan(index);
    std::shift_left(rest.begin(), rest.end(), 1);
    --messages.count;
    const auto place = static_cast<std::int32_t>(index);
    if (messages.selected == place)
        messages.selected = tg_gui_none;
    else if (messages.selected > place)
        --messages.selected;
}

tg_gui_message_row& insert_row(tg_gui_transcript& messages, std::size_t index)
{
    // The count grows first, so that the span includes a free slot at the end for the shift to
    // use. There must be room: callers remove a row beforehand when the list is full. The slot at
    // the index still holds an old row after the shift and is therefore reset.
    ++messages.count;
    const std::span rest = messages.rows().subspan(index);
    std::shift_right(rest.begin(), rest.end(), 1);
    if (messages.selected >= static_cast<std::int32_t>(index))
        ++messages.selected;
    return rest.front() = {};
}

// Above whatever came out of turn: the user's own message, whose id the service gave later than this
// one's. Own messages without an id stay last.
std::size_t place_at_end(const tg_gui_transcript& messages, std::uint32_t id)
{
    const std::span rows = messages.rows();
    std::size_t place = rows.size();
    // With rows 10, 11 and 15, a message 14 goes to place 2, above 15. An id of 0 skips the walk
    // and goes to the very end.
    while (id != 0 && place > 0 && (rows[place - 1].id > id || (rows[place - 1].id == 0 && rows[place - 1].own)))
        --place;
    return place;
}

// He has scrolled so far up that he sees the oldest message, which would make room now.
bool reads_oldest(const tg_gui_state& state)
{
    const tg_gui_transcript& messages = state.messages;
    const tg_gui_transcript_layout& layout = state.layout;
    // Needs at least one row. The caller asks only when the list is full.
    const tg_gui_placed_message* const oldest = layout.find(messages.rows().front().id);
    if (messages.scroll_offset <= 0 || oldest == nullptr)
        return false;
    // What has been scrolled since the offset that was last seen is added to the placed position.
    // The oldest message is still in view while the next one begins below the upper edge: with
    // that one at 40, 30 scrolled and the edge at 60, 70 > 60 holds. The test for the last placed
    // message comes first, because there is no next one to look at then.
    const std::int32_t scrolled = messages.scroll_offset - messages.seen_offset;
    return oldest == &layout.placed.back() || oldest[1].top + scrolled > layout.top;
}

// For one that is newer than the others. Null while the user reads further up, where it doesn't belong.
tg_gui_message_row* new_row_at_end(tg_gui_state& state, std::uint32_t id)
{
    tg_gui_transcript& messages = state.messages;
    const bool is_full = messages.rows().size() == messages.row_list.size();
    // Once set, this stays until the rows leave, and no newer message gets a row meanwhile. One
    // added later would stand right under an old one, as if nothing were missing between them.
    messages.newer_cut = messages.newer_cut || (is_full && reads_oldest(state));
    if (messages.newer_cut)
        return nullptr;
    if (is_full)
        remove_row(messages, 0);
    // The place is worked out after the removal, which has moved all rows up by one.
    return &insert_row(messages, place_at_end(messages, id));
}

// Null when there is no place for the message now. His own, such as a file that was long on its way, isn't news.
tg_gui_message_row* new_row(tg_gui_chat_driver& driver, std::uint32_t id, bool is_own)
{
    tg_gui_state& state = driver.state;
    tg_gui_transcript& messages = state.messages;
    const std::size_t most = messages.row_list.size();
    // A page of older messages goes in from the noted place downwards: starting at 0, three
    // messages take 0, 1 and 2, and the rows that were there follow from 3 on.
    if (driver.insertion) {
        if (messages.rows().size() == most) {
            if (!driver.older_page)
                return nullptr;
            // The newest row makes room, so the transcript no longer reaches the latest message.
            // The flag keeps later news from being put behind the hole.
            remove_row(messages, most - 1);
            messages.newer_cut = true;
        }
        // The removal may have left fewer rows than the noted place.
        const std::size_t place = std::min(*driver.insertion, messages.rows().size());
        driver.insertion = place + 1;
        return &insert_row(messages, place);
    }
    const bool is_below = messages.newer_cut || messages.scroll_offset > 0;
    // A message that gets no row can't be found by its id when it is told again, so the highest id
    // counted so far keeps it from counting twice. With nothing counted yet, any id will do, since
    // the old highest one may be from an earlier chat.
    if (!is_own && is_below && (messages.new_below == 0 || id > messages.newest_below)) {
        ++messages.new_below;
        messages.newest_below = id;
    }
    return new_row_at_end(state, id);
}

// --- what a row answers ---

tg_display_text<96> quote_of(std::string_view sender, std::string_view text)
{
    tg_display_text<96> quote;
    tg_display_text<96> words;
    // Either part may be empty: "Ada" and "See you" give "Ada: See you", while a missing name or
    // missing words leave the other part without the colon.
    tg_gui_line_of(quote, sender);
    tg_gui_line_of(words, text);
    if (!quote.empty() && !words.empty())
        quote.append(": ");
    quote.append(words);
    return quote;
}

void quote_row(const tg_gui_message_row& answered, tg_gui_message_row& row)
{
    // A service line is quoted without a name. The body leaves out the header of a forwarded
    // message, so only its own words are quoted.
    row.reply_quote = quote_of(answered.service ? "" : answered.sender.view(), answered.body());
    if (row.reply_quote.empty())
        row.reply_quote = tg_str(1459, "Reply to an earlier message");
    row.layout_key = 0;
}

void set_quote(tg_gui_state& state, const tg_chat_message_view& message, tg_gui_message_row& row)
{
    // Words that came with the message are a chosen part of the answered one. They stay as they
    // are, and quotes_all stays false so that renew_quotes passes them over.
    tg_gui_driver_line_from_utf8(row.reply_quote, message.reply_header);
    if (message.reply_to_id == 0 || row.service)
        return;
    const tg_gui_message_row* const answered = find(state, message.reply_to_id);
    if (!row.reply_quote.empty()) {
        // Somebody who quotes himself could put "Mira: I owe you" into her mouth.
        const tg_display_text<96> words = row.reply_quote;
        if (answered != nullptr)
            row.reply_quote = quote_of(answered->sender, words);
        else
            tg_format(row.reply_quote, "\"%s\"", words);
        return;
    }
    // The whole message is quoted here, so the quote follows its text. If the answered one has no
    // row yet, the general words stand in until it comes and renew_quotes finds this row.
    row.quotes_all = true;
    if (answered != nullptr)
        quote_row(*answered, row);
    else
        row.reply_quote = tg_str(1459, "Reply to an earlier message");
}

// In those that answer this message, which has just come or has other words now, and above the answer that the user is
// writing. There, the words that he has selected stay, and no line of the service is told.
void renew_quotes(tg_gui_state& state, const tg_gui_message_row& answered)
{
    if (state.reply.id == answered.id && state.reply.quote_id != answered.id && !answered.service) {
        state.reply.sender = answered.sender;
        tg_gui_line_of(state.reply.text, answered.body());
    }
    for (tg_gui_message_row& row : state.messages.rows()) {
        // The row's own address is compared too, so that a message is never quoted into itself.
        if (&row == &answered || !row.quotes_all || row.reply_to_id != answered.id)
            continue;
        quote_row(answered, row);
        state.unpainted.all = true;
    }
}

// --- one message ---

void set_sender(const tg_chat_message_view& message, tg_gui_message_row& row)
{
    const std::string_view sender = row.service ? std::string_view() : tg_gui_sender_of(message);
    tg_gui_driver_line_from_utf8(row.sender, sender);
    // The colour comes from the name as it was told, before it is made into display text. The
    // user's own rows do the same, so one name has one colour.
    row.sender_colour = tg_gui_driver_color_for(sender);
}

void set_text(const tg_chat_message_view& message, tg_gui_message_row& row)
{
    if (row.service) {
        tg_gui_driver_line_from_utf8(row.text, message.text);
        return;
    }
    tg_gui_driver_text_from_utf8(row.text, message.text);
    row.sent = message.text;
    tg_display_text<96> header;
    tg_gui_driver_line_from_utf8(header, message.forward_header);
    if (header.empty())
        return;
    // A copy, because the header takes the beginning of the text and the body goes in again behind
    // it.
    const auto body = row.text;
    constexpr std::string_view italic("\x1D");
    row.text = italic;
    row.text.append(header);
    row.text.append(italic);
    row.text.append("\n");
    // Where the body begins, counted with both marks and the line break: a header of 3 bytes gives
    // 1 + 3 + 1 + 1 = 6. Later edits replace only what follows, and what was sent is kept without
    // the header.
    row.body_offset = static_cast<std::uint32_t>(row.text.size());
    row.text.append(body);
}

tg_gui_delivery delivery_of(const tg_gui_state& state, std::uint32_t id)
{
    // The mark itself is included: with 50, message 50 is read and 51 is only sent. The test for 0
    // keeps a message without an id from counting as read.
    return id != 0 && state.messages.read_mark >= id ? tg_gui_delivery::read : tg_gui_delivery::sent;
}

// A picture that stays may have its first caption, or none any more, or open another page.
void update_extras(tg_gui_state& state, const tg_message_extras& told, tg_gui_message_row& row)
{
    // Compared before the old extras are overwritten. Only another picture needs a new layout
    // here.
    const bool is_same = row.extras.picture == told.picture;
    row.extras = told;
    if (is_same)
        return;
    row.layout_key = 0;
    state.unpainted.all = true;
}

void update_row(tg_gui_state& state, const tg_chat_message_view& message, tg_gui_message_row& row)
{
    // Null means that nothing was told about reactions, so the row keeps those it has.
    if (message.reactions != nullptr)
        tg_gui_driver_update_reactions(state, message.id, *message.reactions);
    if (!row.service)
        tg_gui_driver_update_text(state, message.id, message.text);
    if (message.date && set_date(state.messages, row, *message.date))
        state.unpainted.all = true;
    // This has to come before update_extras, which overwrites the views and comments that are
    // compared.
    const bool is_same = row.edited == message.edited && row.extras.views == message.extras.views &&
                         row.extras.comments == message.extras.comments;
    update_extras(state, message.extras, row);
    if (!is_same) {
        // Set before the time line is built, which reads it.
        row.edited = message.edited;
        set_time_line(state.messages, row);
        state.unpainted.all = true;
    }
    row.unread_mention = message.unread_mention && !message.own && !row.own;
}

// The service's own words about a message that the user saw at once.
bool take_echo(tg_gui_state& state, const tg_chat_message_view& message)
{
    if (!message.own || message.service || message.id == 0)
        return false;
    // The row holds display text, so the told text is converted the same way before the two are
    // compared.
    tg_gui_message_text text;
    tg_gui_driver_text_from_utf8(text, message.text);
    const std::span rows = state.messages.rows();
    // The first match is the oldest. If the user sent "ok" twice, the first echo gives its id to
    // the upper row, and the second then passes that one over and takes the lower.
    const auto found = std::ranges::find_if(
        rows, [&](const tg_gui_message_row& row) { return row.own && row.id == 0 && row.text == text.view(); });
    if (found == rows.end())
        return false;
    found->id = message.id;
    found->sent = message.text;
    if (message.reactions != nullptr)
        found->reactions = *message.reactions;
    found->extras = message.extras;
    // The others' reading may have been told before the id was known, so the mark is looked at
    // now.
    found->delivery = delivery_of(state, message.id);
    if (message.date)
        set_date(state.messages, *found, *message.date);
    state.unpainted.all = true;
    return true;
}

}  // namespace

void tg_gui_chat_driver::on_message(const tg_chat_message_view& message)
{
    // A message that is told again changes its row and doesn't get a second one.
    if (tg_gui_message_row* const known = find(state, message.id)) {
        update_row(state, message, *known);
        return;
    }
    // Among older messages there may be one with the same words.
    if (!insertion && take_echo(state, message))
        return;
    // Set even if there will be no row, since the count of new messages below may have changed.
    state.unpainted.all = true;
    tg_gui_message_row* const row = new_row(*this, message.id, message.own);
    if (row == nullptr)
        return;
    row->id = message.id;
    // These two come before the calls below, which treat a service line differently: it gets no
    // sender, no forward header and no quote of a whole message.
    row->service = message.service;
    row->own = message.own && !message.service;
    row->sender_peer = message.sender;
    row->reply_to_id = message.reply_to_id;
    row->edited = message.edited;
    row->extras = message.extras;
    set_sender(message, *row);
    set_text(message, *row);
    set_quote(state, message, *row);
    // Answers may already be here when an older message is loaded, and they get their quotes now.
    // Without an id it would match a reply of 0, which means that the user answers nothing.
    if (row->id != 0)
        renew_quotes(state, *row);
    if (message.reactions != nullptr)
        row->reactions = *message.reactions;
    else
        row->reactions_stale = message.reactions_stale;
    row->unread_mention = message.unread_mention && !row->own;
    if (row->own)
        row->delivery = delivery_of(state, row->id);
    // Comes last, because the time line is made from the edited flag and the extras. A message
    // without a date keeps an empty line.
    if (message.date)
        set_date(state.messages, *row, *message.date);
}

void tg_gui_chat_driver::on_own_edit(std::uint32_t message_id, std::string_view text)
{
    // Otherwise the page of a link in the old words could still arrive and be added under the new
    // ones.
    tg_gui_driver_set_pending_webpage(state, message_id, 0);
    tg_gui_driver_update_text(state, message_id, text);
}

void tg_gui_chat_driver::on_sent(const tg_sent_message& message)
{
    // The quote is what stands above the composer, so that reply must not be cleared before this
    // call.
    const tg_display_text<96> quote =
        message.is_reply ? quote_of(state.reply.sender, state.reply.text) : tg_display_text<96>();
    tg_gui_driver_append_own(state, message.text, message.own_name, quote, message.id, message.date);
    tg_gui_driver_set_pending_webpage(state, message.id, message.pending_page_id);
    // Looked up again, because there may be no row: the user may be reading further up.
    tg_gui_message_row* const row = message.is_reply ? find(state, message.id) : nullptr;
    if (row == nullptr)
        return;
    row->reply_to_id = state.reply.id;
    // Equal ids mean that he has selected words. Those are kept when the answered message changes.
    row->quotes_all = state.reply.quote_id != state.reply.id;
    // It may be a line of the service, which wasn't told above the text.
    if (const tg_gui_message_row* const answered = find(state, state.reply.id))
        renew_quotes(state, *answered);
}

void tg_gui_chat_driver::on_edit(const tg_chat_message_view& message)
{
    // Unlike on_message, this adds nothing: an edit of a message that isn't here is dropped.
    if (tg_gui_message_row* const row = find(state, message.id))
        update_row(state, message, *row);
}

void tg_gui_chat_driver::on_pin(std::uint32_t message_id, bool is_pinned)
{
    if (tg_gui_message_row* const row = find(state, message_id))
        row->extras.pinned = is_pinned;
}

void tg_gui_chat_driver::on_poll(std::uint64_t poll_id, std::string_view text)
{
    // The same poll may stand in more than one row, so the loop goes on after the first.
    for (const tg_gui_message_row& row : state.messages.rows()) {
        if (row.extras.poll_id != poll_id)
            continue;
        // A bot's buttons stay below it.
        const std::size_t buttons = row.extras.buttons > 0 ? row.sent.find("\n[") : row.sent.npos;
        // From "Lunch?\n[Yes]" this keeps "\n[Yes]", which is put behind the new text of the poll.
        const std::string below = buttons != row.sent.npos ? row.sent.substr(buttons) : "";
        tg_gui_driver_update_text(state, row.id, std::string(text) + below);
    }
}

void tg_gui_chat_driver::on_unread_mentions(std::uint32_t count)
{
    constexpr std::uint32_t most = 999;
    const std::uint32_t shown = std::min(count, most);
    // The limited counts are compared: going from 1200 to 1500 shows 999 both times and paints
    // nothing.
    if (std::exchange(state.messages.unread_mentions, shown) != shown)
        state.unpainted.all = true;
}

void tg_gui_chat_driver::on_place(bool is_another)
{
    on_messages_leave();
    state.header.activity.clear();
    state.header.subtitle.clear();
    state.messages.more_older = false;
    // The mark can only rise while a chat is open, so a higher one left from before would make the
    // new chat's be refused.
    tg_gui_driver_reset_read_outbox(state);
    if (!is_another)
        return;
    // From here on, it is what belongs to the former chat: the reply and the edit in progress, the
    // rights and the pinned message. Opening the same place again keeps them.
    state.layout.placed.clear();
    state.former.clear();
    state.reply = {};
    state.composer.edited_id = 0;
    state.composer.closed.clear();
    state.messages.can_edit_all = state.messages.can_delete_all = state.messages.are_posts = false;
    state.messages.unread_mentions = 0;
    state.pinned = {};
}

void tg_gui_chat_driver::on_place_end(std::string_view why)
{
    tg_gui_driver_line_from_utf8(state.header.subtitle, why);
    state.unpainted.header = true;
}

void tg_gui_chat_driver::on_messages_leave()
{
    tg_gui_transcript& messages = state.messages;
    // The old rows stay in the array but are out of reach, and insert_row resets a slot before it
    // is used again.
    messages.count = messages.scroll_offset = 0;
    messages.selected = tg_gui_none;
    messages.jump = messages.newer_cut = false;
    messages.new_below = 0;
    state.unpainted.all = true;
}

// Somebody who reads further up keeps his rows, and is told how many there are below.
bool tg_gui_chat_driver::on_gap()
{
    tg_gui_transcript& messages = state.messages;
    // While he reads further up, nothing is put below his rows any more, as messages are missing
    // in between. At the bottom the rows are dropped instead, and the skipped messages can be
    // loaded as older ones.
    messages.newer_cut = messages.newer_cut || messages.scroll_offset > 0;
    if (!messages.newer_cut) {
        on_messages_leave();
        messages.more_older = true;
    }
    return true;
}

void tg_gui_driver_append_own(tg_gui_state& state, std::string_view text, std::string_view own_name,
                              std::string_view reply_quote, std::uint32_t message_id, std::int64_t date)
{
    // It may have come with the others' before there was an answer.
    if (tg_gui_driver_index_of(state, message_id) != tg_gui_none)
        return;
    state.unpainted.all = true;
    // Not through new_row: the user's own message isn't counted as news and doesn't go where a
    // page of older ones is being put.
    tg_gui_message_row* const place = new_row_at_end(state, message_id);
    if (place == nullptr)
        return;
    tg_gui_message_row& row = *place;
    row.own = true;
    tg_gui_driver_text_from_utf8(row.text, text);
    row.sent = text;
    tg_gui_driver_line_from_utf8(row.sender, own_name);
    row.sender_colour = tg_gui_driver_color_for(own_name);
    row.id = message_id;
    row.delivery = tg_gui_delivery::sent;
    row.reply_quote = reply_quote;
    set_date(state.messages, row, date);
}

std::int32_t tg_gui_driver_index_of(const tg_gui_state& state, std::uint32_t message_id)
{
    return state.messages.place_of(message_id);
}

bool tg_gui_driver_remove_by_id(tg_gui_state& state, std::uint32_t message_id)
{
    const std::int32_t index = tg_gui_driver_index_of(state, message_id);
    if (index == tg_gui_none)
        return false;
    remove_row(state.messages, static_cast<std::size_t>(index));
    state.unpainted.all = true;
    // One can't answer a message that is gone. Rows that already quote it keep their quotes.
    if (state.reply.id == message_id) {
        state.reply.id = 0;
        state.reply.sender.clear();
        state.reply.text.clear();
    }
    return true;
}

bool tg_gui_driver_update_text(tg_gui_state& state, std::uint32_t message_id, std::string_view text)
{
    tg_gui_message_row* const row = find(state, message_id);
    if (row == nullptr)
        return false;
    // Kept even if the display text turns out the same, since different texts may look alike once
    // converted.
    row->sent = text;
    tg_gui_message_text shown;
    tg_gui_driver_text_from_utf8(shown, text);
    if (row->body() == shown)
        return true;
    // What stands before the body, the header of a forwarded message, is kept. Without one the
    // offset is 0 and nothing is carried over.
    tg_gui_message_text whole(row->text.view().substr(0, row->body_offset));
    whole.append(shown);
    row->text = whole;
    row->layout_key = 0;
    state.unpainted.all = true;
    // After the new text is in place, because the quotes are taken from it. The result is true
    // whenever there is a row, changed or not.
    renew_quotes(state, *row);
    return true;
}

bool tg_gui_driver_mark_photo_ready(tg_gui_state& state, std::uint64_t photo_id)
{
    bool has_changed = false;
    // One photo may be in several rows. Nothing is marked for painting here: the result tells the
    // caller.
    for (tg_gui_message_row& row : state.messages.rows()) {
        std::optional<tg_message_picture>& picture = row.extras.picture;
        if (picture && !picture->ready && picture->id == photo_id)
            picture->ready = has_changed = true;
    }
    return has_changed;
}

bool tg_gui_driver_set_read_outbox_max(tg_gui_state& state, std::uint32_t max_id)
{
    // The mark never goes back: after 50, a late 40 changes nothing.
    if (max_id <= state.messages.read_mark)
        return false;
    // Kept even if no row changes, because delivery_of reads it for messages that come later.
    state.messages.read_mark = max_id;
    bool has_changed = false;
    for (tg_gui_message_row& row : state.messages.rows()) {
        if (!row.own || row.id == 0 || row.id > max_id || row.delivery != tg_gui_delivery::sent)
            continue;
        row.delivery = tg_gui_delivery::read;
        state.unpainted.all = has_changed = true;
    }
    return has_changed;
}

void tg_gui_driver_reset_read_outbox(tg_gui_state& state)
{
    state.messages.read_mark = 0;
}

bool tg_gui_driver_has_unseen_own(const tg_gui_state& state)
{
    // Messages that have no id yet don't count.
    return std::ranges::any_of(state.messages.rows(), [](const tg_gui_message_row& row) {
        return row.own && row.id != 0 && row.delivery == tg_gui_delivery::sent;
    });
}

bool tg_gui_driver_update_reactions(tg_gui_state& state, std::uint32_t message_id,
                                    const tg_message_reactions& reactions)
{
    tg_gui_message_row* const row = find(state, message_id);
    if (row == nullptr)
        return false;
    tg_message_reactions now = reactions;
    // Such an answer doesn't tell which reactions are the user's own, so his choice is taken over
    // from the row, by code point. One that the row didn't have stays as told.
    if (now.is_min)
        for (tg_reaction_item& item : std::span(now.item_list).first(now.count))
            for (const tg_reaction_item& before : row->reactions.items())
                if (before.code_point == item.code_point)
                    item.chosen = before.chosen;
    // Any answer settles it, even one that brings nothing new.
    row->reactions_stale = false;
    if (now == row->reactions)
        return false;
    row->reactions = now;
    state.unpainted.all = true;
    return true;
}

std::size_t tg_gui_driver_reaction_poll_ids(const tg_gui_state& state, std::span<std::uint32_t> ids)
{
    const std::span rows = state.messages.rows();
    // How much of the transcript lies below the view. Going up from the newest, each measured row
    // uses up its height: with 100 and two rows of 60, the first leaves 40 and is passed over, and
    // the second reaches into the view. Everything above it is taken as well, until the ids are
    // full, as the upper edge isn't looked at.
    std::int64_t below = std::max<std::int32_t>(state.messages.scroll_offset, 0);
    std::size_t count = 0;
    for (auto row = rows.rbegin(); row != rows.rend() && count < ids.size(); ++row) {
        const std::int64_t height = row->layout_height;
        if (height > 0) {  // nobody measures service rows
            if (below >= height) {
                below -= height;
                continue;
            }
            below = 0;
        }
        // A stale row is asked for whoever wrote it. Otherwise only other people's messages that
        // already have reactions are.
        if (row->id != 0 && (row->reactions_stale || (!row->own && row->reactions.count > 0)))
            ids[count++] = row->id;
    }
    return count;
}

void tg_gui_driver_reactions_asked(tg_gui_state& state, std::span<const std::uint32_t> ids)
{
    // Keeps the next round from asking for the same rows merely because they were stale. Ids
    // without a row are passed over.
    for (const std::uint32_t id : ids)
        if (tg_gui_message_row* const row = find(state, id))
            row->reactions_stale = false;
}

void tg_gui_driver_set_pending_webpage(tg_gui_state& state, std::uint32_t message_id, std::uint64_t page_id)
{
    if (tg_gui_message_row* const row = find(state, message_id))
        row->extras.pending_page_id = page_id;
}

bool tg_gui_driver_apply_webpage(tg_gui_state& state, const tg_web_page& page, bool photo_ready)
{
    // A pending page has nothing to show yet, so the rows go on waiting for it. An id of 0 would
    // match every row that waits for no page.
    if (page.pending || page.id == 0)
        return false;
    bool has_changed = false;
    for (tg_gui_message_row& row : state.messages.rows()) {
        if (row.extras.pending_page_id != page.id)
            continue;
        const std::size_t room = row.text.capacity() + 1 - row.text.size();
        const tg_web_page_lines lines = tg_mtproto_web_page_suffix(page, row.sent, room);
        // Both together: places in the shown text lead to those in what was sent.
        if (!lines.empty() && row.text.size() < row.text.capacity())
            tg_gui_driver_update_text(state, row.id,
                                      std::string(row.sent).append(row.sent.empty() ? "" : "\n").append(lines));
        // Nothing is awaited any more, so the same page told twice doesn't add its lines twice.
        row.extras.pending_page_id = 0;
        // The page decides about the picture: one without a usable photo leaves the row with none.
        row.extras.picture.reset();
        if (page.photo.usable) {
            tg_message_picture& picture = row.extras.picture.emplace(page.photo);
            picture.ready = photo_ready;
            if (page.photo_worth_showing)
                picture.page = page.url;
        }
        // Needed besides the one in tg_gui_driver_update_text, since the picture may change while
        // the text stays.
        row.layout_key = 0;
        state.unpainted.all = true;
        has_changed = true;
    }
    return has_changed;
}
