// All that the chat window shows: the painter and the hit tests read it, the driver, the
// session and the window write it. There is one, for the whole run. Its parts stand in the
// order in which a reader meets them on the screen.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "tg_gui_draw_ops.hpp"
#include "tg_gui_menu_items.hpp"
#include "tg_gui_rows.hpp"

inline constexpr std::int32_t tg_gui_none = -1;  // of a row, a position or an item

// Written by a paint, for the hit tests. The largest position is 0 without a scroll bar.
struct tg_gui_scrollbar {
    tg_gui_rect track;
    std::int32_t thumb_y = 0;
    std::int32_t thumb_height = 0;
    std::int32_t largest = 0;
};

// The rows of a list, which has room for so many.
template <class row, std::size_t most>
struct tg_gui_listed {
    std::array<row, most> row_list{};
    std::int32_t count = 0;

    std::span<row> rows() { return std::span(row_list).first(static_cast<std::size_t>(count)); }
    std::span<const row> rows() const { return std::span(row_list).first(static_cast<std::size_t>(count)); }
    // Null for a place without one, such as `tg_gui_none`.
    row* at(std::int32_t place)
    {
        return place >= 0 && place < count ? &rows()[static_cast<std::size_t>(place)] : nullptr;
    }
    const row* at(std::int32_t place) const
    {
        return place >= 0 && place < count ? &rows()[static_cast<std::size_t>(place)] : nullptr;
    }
};

// --- the sidebar ---

struct tg_gui_chat_list : tg_gui_listed<tg_gui_chat_row, 128> {
    std::int32_t selected = 0;
    std::optional<tg_row_id> cursor;  // of the keyboard
    bool cursor_frame = false;
    std::int32_t top = 0;
    bool bring_into_view = false;  // at the next paint
    tg_gui_scrollbar scrollbar;

    std::optional<tg_row_id> pressed;
    bool dragging = false;  // the pressed row is on its way to another place
    std::int32_t drag_y = 0;

    // Where a row is now; `tg_gui_none` when it is gone, and for none.
    std::int32_t place_of(const std::optional<tg_row_id>& row) const;
    tg_gui_chat_row* find(const tg_row_id& row) { return at(place_of(row)); }
    // A new one at the end; null when there is no room.
    tg_gui_chat_row* add(const tg_row_id& row);
};

// Where the last paint put the sidebar, for the hit tests.
struct tg_gui_sidebar_layout {
    std::int32_t archive_band = 0;  // where it begins, below the one for folders
    std::int32_t top = 0;           // of the first row
    std::int32_t first = 0;         // its place in the list
    std::vector<tg_row_id> rows;    // one below the other
};

// What the rows are, and the bands above them.
struct tg_gui_sidebar {
    // Only `tg_gui_show_list` sets these.
    tg_gui_list shows = tg_gui_list::chats;
    tg_gui_list behind = tg_gui_list::chats;  // what topics and found rows give way to: `chats` or `archive`

    bool archive_available = false;
    std::uint32_t archive_unread = 0;
    bool archive_unread_unmuted = false;
    bool has_folders = false;
    tg_display_text<48> folder;  // empty for all chats
    tg_gui_sidebar_layout layout;

    bool lists_chats() const { return shows == tg_gui_list::chats || shows == tg_gui_list::archive; }
    bool lists_found() const { return !lists_chats() && shows != tg_gui_list::topics; }
    bool is_in_archive() const { return behind == tg_gui_list::archive; }
};

struct tg_gui_search {
    std::int32_t caret = 0;
    tg_display_text<64> text = {};
    bool messages = false;   // in place of chats
    bool all_chats = false;  // in place of the open one
};

// --- the open chat ---

struct tg_gui_header {
    tg_display_text<48> title;
    tg_display_text<48> subtitle;  // who is there, or when
    tg_display_text<48> activity;  // "is typing", in the subtitle's place
    bool bot_to_start = false;
};

// The open chat's row as it was, while other rows fill the sidebar.
struct tg_gui_kept_chat {
    bool valid = false;
    tg_gui_chat_row row;
};

struct tg_gui_pinned_bar {
    bool present = false;
    tg_display_text<256> text;
    std::int32_t index = 0;
    std::int32_t count = 0;
    std::uint32_t message_id = 0;
    // Of the last paint.
    tg_gui_rect area;
    std::uint32_t painted_id = 0;
};

struct tg_gui_transcript : tg_gui_listed<tg_gui_message_row, 100> {
    std::int32_t selected = tg_gui_none;  // highlighted, or jumped to
    std::uint32_t read_mark = 0;          // the highest own message that the peer has read
    std::uint32_t today = 0;              // as the rows count days; 0 while it isn't known

    std::int32_t scroll_offset = 0;  // in pixels, up from the bottom
    std::int32_t seen_offset = 0;    // at the last paint
    bool jump = false;               // to the selected row, at the next paint
    std::uint32_t held_id = 0;       // stays in the middle until the user scrolls
    bool more_older = false;
    bool newer_cut = false;  // older pages pushed the newest rows out
    // Not only the user's own, as he can in his channel.
    bool can_edit_all = false;
    bool can_delete_all = false;
    bool are_posts = false;  // of a channel: Telegram tells in groups only who has read a message
    std::uint32_t new_below = 0;
    std::uint32_t newest_below = 0;  // a push and a reading may both tell it
    std::uint32_t unread_mentions = 0;

    // `tg_gui_none` for a message without a row.
    std::int32_t place_of(std::uint32_t message_id) const;
    // Where Telegram counts the comments on a message: at itself, or at the first piece of its album.
    const tg_gui_message_row& post_of(const tg_gui_message_row& row) const;
};

struct tg_gui_placed_message {
    std::uint32_t id = 0;
    std::int32_t to_end = 0;  // from where its bubble begins to the end of the transcript
    std::int32_t top = 0;     // with the day and the name above its bubble
    // Only where it was in view.
    std::int32_t bubble_x = 0;
    tg_gui_rect picture = {};
};

// Where the last paint put the transcript, for the hit tests and the next paint.
struct tg_gui_transcript_layout {
    std::int32_t top = 0;  // below the header and the pinned bar; 0 before the first paint
    std::int32_t x = 0;    // of the bubbles' column
    std::int32_t width = 0;
    std::int32_t end = 0;  // below the newest message
    std::vector<tg_gui_placed_message> placed;
    tg_gui_scrollbar scrollbar;
    tg_gui_rect to_bottom_button;
    tg_gui_rect mentions_button;

    // Null for one that wasn't there.
    const tg_gui_placed_message* find(std::uint32_t id) const;
};

// Where things stood until news moved them. The user needs a moment to see that, and aims at this as long.
struct tg_gui_former_layout {
    tg_gui_transcript_layout messages;
    tg_gui_sidebar_layout sidebar;
    std::int64_t moved_at = 0;  // in microseconds, as the system counts them
};

// A part of a message's text, wherever its row moves.
struct tg_gui_text_selection {
    bool active = false;
    std::uint32_t message_id = 0;
    tg_gui_message_text text = {};  // the whole message's, as it was
    // Of the first and the last selected unit, in either order.
    std::int32_t anchor = 0;
    std::int32_t end = 0;

    bool is_in(const tg_gui_message_row& row) const
    {
        return active && row.id == message_id && row.text.view() == text.view();
    }
};

// The button went down on a message. It becomes a click when it comes up there, and a selection when the
// mouse moves first.
struct tg_gui_message_press {
    bool pending = false;
    std::uint32_t message_id = 0;
};

struct tg_gui_picking {
    bool active = false;
    std::uint32_t anchor_id = 0;  // the message picked last, where a range begins
    // Of the last paint; without a width when not shown.
    tg_gui_rect forward_button;
    tg_gui_rect delete_button;
    tg_gui_rect cancel_button;
};

// --- the composer ---

struct tg_gui_composer {
    // On the login pages this is what they ask for.
    tg_display_text<16384> text;
    std::int32_t caret = 0;
    bool caret_shown = false;  // it blinks
    bool selecting = false;
    std::int32_t selection_anchor = 0;
    std::int32_t area_height = 0;  // of the last paint,
    std::uint32_t top = 0;         // which began with this letter
    std::uint32_t edited_id = 0;   // the message that is edited
    // Why nothing can be sent, where the user can only read. What he had written there stays in sight.
    tg_display_text<80> closed = {};
    bool is_read_only() const { return !closed.empty() && edited_id == 0; }
    bool is_closed() const { return is_read_only() && text.empty(); }

    // The emoticon that became an emoji last, to be put back.
    std::int32_t emoticon_position = tg_gui_none;
    tg_plain_text<8> emoticon;
};

struct tg_gui_reply {
    std::uint32_t id = 0;  // 0 for no reply
    tg_display_text<48> sender;
    tg_display_text<96> text;
    std::uint32_t quote_id = 0;  // the message that the quote is from
    tg_utf8_text<512> quote;     // as it was sent
};

// Lines that were sent or given up, for the cursor keys.
struct tg_gui_history {
    std::array<std::string, 16> lines;
    std::int32_t count = 0;
    std::int32_t recalled = tg_gui_none;
    tg_display_text<16384> draft;  // what was typed before one was recalled
};

struct tg_gui_mentions {
    bool open = false;
    std::int32_t count = 0;
    std::int32_t selected = 0;
    std::int32_t top = 0;
    std::array<tg_display_text<56>, 64> names;
};

struct tg_gui_emoji_picker {
    bool open = false;
    std::int32_t selected = 0;
    std::int32_t top = 0;  // the first row in view
    bool by_keyboard = false;
    std::vector<std::uint16_t> recent;  // of the emoji sheet, the latest first
};

// --- menus ---

// What a menu holds: the window's own items, or a list that the session fills.
enum class tg_gui_menu_kind : std::int32_t {
    normal = 0,
    vote = 1,
    buttons = 2,
    scheduled = 3,
    folders = 4,
    stickers = 5,
    gifs = 6
};

struct tg_gui_menu {
    bool open = false;
    tg_gui_menu_kind kind = tg_gui_menu_kind::normal;
    bool from_composer = false;
    // What it is about: a message, or a row of the sidebar.
    std::int32_t message = tg_gui_none;
    std::uint32_t message_id = 0;
    std::optional<tg_row_id> row;

    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t anchor_y = 0;
    std::int32_t hovered = tg_gui_none;

    // What its items depend on.
    bool topic_closed = false;
    bool chat_pinned = false;  // in the list of all chats, also while a folder shows its own pins
    bool chat_archived = false;
    bool chat_muted = false;  // on every device
    bool muted_here = false;
    bool rings_here = false;
    bool block_known = false;
    bool blocked = false;
    bool has_hidden_messages = false;
    bool file_downloaded = false;
    bool can_send_again = false;  // a sticker or a GIF, to the open place
    bool can_vote = false;
    bool can_take_back_vote = false;
    bool can_stop_poll = false;
    bool can_see_voters = false;
    bool several_answers = false;
    tg_display_text<48> sender_label;

    std::array<tg_display_text<56>, 100> list;
    std::int32_t list_count = 0;

    tg_gui_context_list content;  // as they were when it opened
};

struct tg_gui_reaction_grid {
    bool open = false;  // in the menu's place
    std::vector<char32_t> choices;
    bool all_allowed = false;
    bool expanded = false;
};

// --- options ---

// A choice of the user's, or the display's default as long as there is none.
struct tg_gui_option {
    std::int32_t value = 0;
    bool chosen = false;
    bool resolved = false;

    explicit operator bool() const { return value != 0; }
};

enum class tg_gui_display_class : std::int32_t { unknown = 0, limited = 1, capable = 2 };

struct tg_gui_options {
    tg_gui_option inline_photos;
    tg_gui_option emoji;
    tg_gui_option avatars;
    tg_gui_option stickers;
    bool webp_available = false;
    tg_gui_display_class display = tg_gui_display_class::unknown;
    tg_gui_display_class sticker_display = tg_gui_display_class::unknown;
    bool emoticons = false;
    bool markdown = false;
    bool previews = false;
    bool typing_notices = false;
    std::int32_t dithering = 0;        // 0 full, 1 light, 2 off
    std::uint32_t photo_cache_mb = 0;  // 0 for no limit
    bool full_size_photos = false;
    bool own_screen = false;
    std::int32_t charset = tg_gui_none;  // tg_gui_none follows the system
    tg_plain_text<256> download_drawer;
    tg_plain_text<256> media_player;
    bool arexx_port = false;
    bool arexx_may_send = false;
    tg_plain_text<256> news_script;
    bool updates_possible = false;
    bool check_updates = false;
    bool install_updates = false;
    bool offers_update = false;  // the user is still to be asked about a new version
};

struct tg_gui_settings_page_state {
    bool shown = false;
    std::int32_t selected = 0;
    std::int32_t top = 0;
    // Of the last paint.
    tg_gui_rect lines;  // where they stand
    std::int32_t line_height = 0;
    std::int32_t visible = 0;
    tg_gui_rect close_button;
};

// --- notifications ---

enum class tg_notify_mode : std::int32_t { off = 0, title = 1, popup = 2, popup_with_text = 3 };

struct tg_gui_notify_tally_entry {
    tg_peer peer;
    std::vector<std::uint32_t> messages;  // the oldest first; 0 for one that nobody told by itself
    std::uint32_t topic = 0;              // of the newest, where that is a forum
};

struct tg_gui_ring_entry {
    tg_peer peer;
    std::int64_t last_ring = 0;  // in local seconds; 0 for never
    bool pending = false;
};

// A chat whose news the user's script is to be told.
struct tg_gui_script_news {
    tg_peer chat;
    tg_display_text<48> title;
    tg_display_text<96> text;
};

struct tg_gui_notifications {
    tg_notify_mode mode = tg_notify_mode::off;
    bool mode_chosen = false;
    bool mode_resolved = false;
    bool sound_on = false;
    std::uint32_t quiet_seconds = 0;
    tg_plain_text<256> sound_file;    // empty for the built-in chime
    const char* chat_file = nullptr;  // the choices for single chats
    // Nobody looks at the window.
    bool away = false;

    std::vector<tg_gui_notify_tally_entry> tally;
    std::array<tg_gui_ring_entry, 128> rings;

    std::uint32_t told = 0;  // grows with each
    tg_peer last_peer;
    std::uint32_t last_topic = 0;  // where that is a forum
    tg_display_text<48> last_title;
    tg_display_text<96> last_text;

    std::vector<tg_gui_script_news> for_script;   // those that still wait for its run
    std::optional<tg_gui_script_news> in_script;  // what its newest run was started for
};

// --- all of it ---

// What the screen doesn't show yet. Whoever changes something that the user sees notes it here, and the window looks
// in each pass.
struct tg_gui_change_bits {
    bool all = false;
    bool header = false;  // no more than the line below the open chat's name
};

// The user types and clicks ahead while the window waits for an answer. Whoever changes what his keys and clicks do
// notes it here. The next paint shows it, and the window's loop drops those from before.
struct tg_gui_unseen {
    enum class change : std::uint8_t {
        none,
        rows,  // the sidebar lists something else: typing goes on, but a click there is lost with all behind it
        // Typing would go into another text: it is lost, until a click or key leads to another chat. Where text is
        // held, only until the first letter.
        text,
        all,
    };
    change what = change::none;
    // The user has given up a chat that didn't open, and writes in the one that he sees. What he types stands there,
    // but doesn't go out: he may have meant the other one all the same. Or it stands behind a text that came back.
    // Leaving the place ends it, too.
    bool holds_text = false;
    // How many of the window's messages are from before that paint and still to be taken. Not known until then.
    std::optional<std::size_t> waiting;

    void note(change more)
    {
        what = what == change::none || what == more ? more : change::all;
        waiting.reset();
    }
    void hold_text()
    {
        holds_text = true;
        waiting.reset();
    }
    // A later paint shows nothing more of it, and what the user did since is meant.
    void paint(std::size_t messages)
    {
        waiting = waiting.value_or(messages);
        if (*waiting == 0)
            *this = {};
    }
    // The next message. Where the user goes to another row, he does the rest there.
    void take(bool is_for_rows)
    {
        if (is_for_rows && what == change::rows)
            what = change::all;
        else if (is_for_rows && what == change::text)
            what = change::none;
        if (waiting && --*waiting == 0)
            *this = {};
    }
};

enum class tg_gui_mode : std::int32_t { chat = 0, phone = 1, code = 2, password = 3, qr = 4 };

// Who gets what the user types, once he is logged in. With nobody, keys are commands.
enum class tg_gui_keys : std::uint8_t { nobody, composer, search_box };

struct tg_gui_login {
    tg_display_text<256> hint;       // or what went wrong
    tg_display_text<32> next_route;  // another way for the code to come: "by SMS"
    bool masked = false;             // a password, in UTF-8
    bool recovering = false;         // the page for the password asks for the code that takes it away
    tg_plain_text<256> qr_link;
    std::int32_t pixel_ratio_tenths = 0;
};

struct tg_gui_state {
    tg_gui_mode mode = tg_gui_mode::chat;
    tg_gui_keys keys = tg_gui_keys::nobody;  // only `tg_gui_give_keys` sets it
    tg_gui_change_bits unpainted;
    tg_gui_unseen unseen;
    tg_display_text<256> status;                         // what is told; empty while the painter says what holds now
    bool is_link_lost = false;                           // Telegram doesn't answer
    std::vector<tg_display_text<2048>> service_notices;  // which the user has still to see
    // The user has been at the open chat, and not only its window: what he sees there is read.
    bool touched = false;

    tg_gui_chat_list chats;
    tg_gui_sidebar sidebar;
    tg_gui_search search;

    tg_gui_header header;
    tg_gui_kept_chat open_chat;
    std::uint32_t open_topic = 0;
    tg_display_text<48> topic_title;
    bool shows_part = false;  // a forum's topics, or the comments on a post, and not the whole open chat
    tg_gui_pinned_bar pinned;
    tg_gui_transcript messages;
    tg_gui_transcript_layout layout;
    std::vector<tg_gui_former_layout> former;  // the oldest first, which the user aims at
    tg_gui_text_selection selection;
    tg_gui_message_press press;
    tg_gui_picking picking;

    tg_gui_composer composer;
    tg_gui_reply reply;
    tg_gui_history history;
    tg_gui_mentions mentions;
    tg_gui_emoji_picker emoji;

    tg_gui_menu menu;
    tg_gui_reaction_grid reactions;

    tg_gui_options options;
    tg_gui_settings_page_state settings;
    tg_gui_notifications notifications;
    tg_gui_login login;
};

// What the user aims at among the messages: as they were painted last, or just before news moved them.
const tg_gui_transcript_layout& tg_gui_aimed_layout(const tg_gui_state& state);
// Whether a message isn't where the user aims at it.
bool tg_gui_has_just_moved(const tg_gui_state& state, std::uint32_t message_id);

// Empties the sidebar for other rows, or for the same ones anew. What it lists changes in no other way, so that no
// row is taken for one that stood there before.
//
//   tg_gui_chat_list& list = tg_gui_show_list(state, tg_gui_list::contacts);
//   for (const contact& each : contacts)
//       if (tg_gui_chat_row* const row = list.add({tg_row_kind::person, each.peer}))
//           row->title = each.name;
tg_gui_chat_list& tg_gui_show_list(tg_gui_state& state, tg_gui_list shows);

// Also the grid of reactions in its place.
void tg_gui_close_menu(tg_gui_state& state);

// Gives the keys to somebody, and ends what the other one was doing, with what the status line said for him. Where a
// search had found other rows, the window brings the chats back.
void tg_gui_give_keys(tg_gui_state& state, tg_gui_keys to);

// The chat whose messages are shown. While something else fills the sidebar, it is the row as it was
// kept; null when no chat is open.
const tg_gui_chat_row* tg_gui_open_chat_row(const tg_gui_state& state);
// Nobody in that case.
tg_peer tg_gui_open_chat_peer(const tg_gui_state& state);
// Keeps the selected row for that.
void tg_gui_note_open_chat(tg_gui_state& state);
// The same, and its title above the messages; the program's name where no chat is selected.
void tg_gui_title_from_selection(tg_gui_state& state);
// How much is unread in a chat or a topic, without what the user sees and Telegram is about to be told.
std::int32_t tg_gui_unread_in(const tg_gui_state& state, const tg_gui_chat_row& row);
// Whether the user has seen what the open chat shows last. Otherwise its news count like any other's.
bool tg_gui_sees_newest(const tg_gui_state& state);
