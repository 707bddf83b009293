/*
 * Builds, places, paints and hit-tests the pop-up menus and the reaction grid. An opening function
 * resets the menu in the shared tg_gui_state, then tg_gui_context_menu_fill has item_writer turn
 * the state into a list of items and measures their width. menu_shape works out the rectangles
 * from that stored list each time they are needed, so the painter and the hit test agree without
 * keeping any geometry. The items must therefore be filled before a box, an index or a paint is
 * asked for. The reaction cells come from choices that tg_gui_react_set_choices stores beforehand.
 */
#include "tg_gui_menu.hpp"

#include <algorithm>

#include "tg_gui_sidebar.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"

namespace {

using enum tg_gui_action;

// --- reactions ---

constexpr std::int32_t cells_of_small_grid = 10;

// Ten cells stand for a collapsed grid with more behind it, and for an empty list, which
// reaction_in fills from tg_quick_reactions. Seven listed choices give 7 cells; 24 give 10 while
// collapsed and 24 once expanded.
std::int32_t reaction_cells(const tg_gui_reaction_grid& grid)
{
    const auto count = static_cast<std::int32_t>(grid.choices.size());
    const bool has_more = grid.all_allowed || count > cells_of_small_grid;
    return count == 0 || (has_more && !grid.expanded) ? cells_of_small_grid : count;
}

// The cell must lie below reaction_cells, since neither table is checked here. Where all reactions
// are allowed, the collapsed grid shows the quick ones and not the first of its choices.
char32_t reaction_in(const tg_gui_reaction_grid& grid, std::int32_t cell)
{
    const auto index = static_cast<std::size_t>(cell);
    const bool is_listed = !grid.choices.empty() && (grid.expanded || !grid.all_allowed);
    const bool is_last = cell == cells_of_small_grid - 1;
    // Cell 9 becomes the one for more only if something is left to show: any choice at all where
    // all are allowed, else an eleventh one. Exactly ten listed choices thus fill all ten cells.
    if (!grid.expanded && is_last && std::ssize(grid.choices) > (grid.all_allowed ? 0 : cells_of_small_grid))
        return 0;
    return is_listed ? grid.choices[index] : tg_quick_reactions[index].code_point;
}

// The ten that every chat has unless it says otherwise have names.
std::string_view name_of_quick(std::int32_t cell, char32_t code_point)
{
    // Place and code point must both match, so a chat's own list gets a name only where it agrees
    // with the quick table. Other reactions have an empty label.
    const auto index = static_cast<std::size_t>(cell);
    const bool is_quick = index < tg_quick_reactions.size() && tg_quick_reactions[index].code_point == code_point;
    return is_quick ? tg_quick_reactions[index].name : std::string_view();
}

// --- what a menu is about ---

const tg_gui_message_row* target_row(const tg_gui_state& state)
{
    // A message without an id and a service row count as no row at all, so callers need to test
    // for null only.
    const tg_gui_message_row* const row = state.messages.at(state.menu.message);
    return row != nullptr && row->id != 0 && !row->service ? row : nullptr;
}

// Lives for one filling. It reads the state as const but writes through list_, which refers to
// menu.content inside that same state. The constructor empties the list, so old items are gone
// before the first add.
class item_writer {
public:
    explicit item_writer(tg_gui_state& state) : state_(state), list_(state.menu.content) { list_ = {}; }

    void write();

private:
    void add(const tg_gui_context_item& item) { list_.items.push_back(item); }
    void add(tg_gui_action action, std::uint32_t id, const char* english) { add({action, tg_str(id, english)}); }

    void write_attachments();
    void write_list();
    void write_chat(const tg_gui_chat_row& row);
    void write_mark(const tg_gui_chat_row& row);
    void write_reactions();
    void write_message(const tg_gui_message_row& row);
    void write_poll(const tg_gui_message_row& row, bool can_edit);
    void write_files(const tg_gui_message_row& row);

    const tg_gui_state& state_;
    tg_gui_context_list& list_;
};

void item_writer::write_attachments()
{
    const tg_peer chat = tg_gui_open_chat_peer(state_);
    add(attach_photo, 1304, "Photo...");
    add(attach_file, 1305, "File...");
    if (chat.is_group() || chat.kind == tg_peer_kind::self)
        add(poll, 1306, "Poll...");
    add(sticker, 1473, "Sticker...");
    add(gif, 1474, "GIF...");
    add(location, 1475, "Location...");
    add(send_later, 1460, "Send later...");
    add(scheduled, 1461, "Scheduled...");
}

void item_writer::write_list()
{
    // The count is kept apart from the array and is cut to its size, so that a larger one can't
    // read past the end. Each item carries its place in the list, which tells apart two lines with
    // the same text.
    const std::int32_t count = std::min(state_.menu.list_count, static_cast<std::int32_t>(state_.menu.list.size()));
    for (std::int32_t i = 0; i < count; ++i)
        add({list_item, state_.menu.list[static_cast<std::size_t>(i)], i});
}

void item_writer::write_mark(const tg_gui_chat_row& row)
{
    // Either the unread count or the flag is enough to make a chat unread.
    if (tg_gui_unread_in(state_, row) > 0 || row.marked_unread)
        add(mark_read, 1314, "Mark as read");
    else
        add(mark_unread, 1315, "Mark as unread");
}

void item_writer::write_chat(const tg_gui_chat_row& row)
{
    const tg_gui_menu& menu = state_.menu;
    const bool is_notes = row.kind == tg_row_kind::saved_messages;
    const bool is_group = row.peer.is_group();
    // A person's row gets these three lines and none of the chat settings below.
    if (row.kind == tg_row_kind::person) {
        add(open_chat, 1470, "Open chat");
        add(contact, 1465, "Contact...");
        add(block, 1450, "Block...");
        return;
    }
    // Archived chats get no pin line. Saved messages are offered neither archiving nor marking, so
    // for them this part adds a pin line or nothing.
    if (menu.chat_archived) {
        if (!is_notes) {
            add(unarchive, 1312, "Unarchive");
            write_mark(row);
        }
    } else {
        if (menu.chat_pinned)
            add(unpin_chat, 1310, "Unpin");
        else
            add(pin_chat, 1311, "Pin");
        if (!is_notes) {
            add(archive, 1313, "Archive");
            write_mark(row);
        }
    }
    add(remove_chat, 604, "Remove chat");
    // Either flag is enough for Unmute. The two Mute lines share one action and differ only in
    // their label.
    if (menu.chat_muted || menu.muted_here)
        add(unmute, 1316, "Unmute");
    else if (is_notes)
        add(mute, 619, "Mute");
    else
        add(mute, 1317, "Mute...");
    if (is_group && menu.rings_here)
        add(no_ring, 1318, "Disable ring");
    else if (is_group)
        add(ring, 1319, "Enable ring");
    add(sound, 1320, "Sound...");
    add(default_sound, 1321, "Default sound");
    if (menu.has_hidden_messages)
        add(show_hidden, 1322, "Show hidden messages");
    // Leaving a group and deleting a private chat are the same action under two labels. Saved
    // messages get neither.
    if (is_group) {
        add(leave, 1323, "Leave...");
    } else if (!is_notes) {
        // Until it is known whether the person is blocked, both lines stay away, since the label
        // would have to guess. Block and Unblock are one action; only menu.blocked tells them
        // apart.
        if (menu.block_known) {
            add(contact, 1465, "Contact...");
            if (menu.blocked)
                add(block, 1451, "Unblock");
            else
                add(block, 1450, "Block...");
        }
        add(leave, 1324, "Delete chat...");
    }
    if (state_.sidebar.shows == tg_gui_list::archive)
        add(back_to_chats, 1325, "Back to chats");
}

void item_writer::write_reactions()
{
    const tg_gui_reaction_grid& grid = state_.reactions;
    // This is the most columns wanted; menu_shape takes fewer in a narrow window or for fewer
    // items. Collapsed, ten cells make two rows of five.
    list_.columns = grid.expanded ? 10 : 5;
    const std::int32_t cells = reaction_cells(grid);
    for (std::int32_t i = 0; i < cells; ++i) {
        const char32_t code_point = reaction_in(grid, i);
        if (code_point == 0)
            add(more_reactions, 1327, "More");
        else
            add({reaction, name_of_quick(i, code_point), i, code_point});
    }
}

void item_writer::write_poll(const tg_gui_message_row& row, bool can_edit)
{
    const tg_gui_menu& menu = state_.menu;
    // A poll_id of 0 means that the message has no poll.
    if (row.extras.poll_id == 0)
        return;
    // Where both flags are set, only Vote is offered.
    if (menu.can_vote)
        add(vote, 1329, "Vote...");
    else if (menu.can_take_back_vote)
        add(take_back_vote, 1330, "Take back vote");
    if (menu.can_see_voters)
        add(who_voted, 1331, "Who voted...");
    if (menu.can_stop_poll && can_edit)
        add(stop_poll, 628, "Stop poll");
}

void item_writer::write_files(const tg_gui_message_row& row)
{
    using kind = tg_document_kind;
    const std::optional<kind>& document = row.extras.document;
    const bool can_send = state_.menu.can_send_again;
    // These comparisons hold without a document too: an empty optional equals no kind.
    if (can_send && document == kind::sticker)
        add(send_again, 1476, "Send this sticker");
    else if (can_send && document == kind::animation)
        add(send_again, 1477, "Send this GIF");
    if (document) {
        // Leans on the order of tg_document_kind: animation and whatever is declared after it
        // count as playable.
        const bool is_playable = *document >= kind::animation;
        const bool is_there = state_.menu.file_downloaded;
        // Play is offered whether or not the file is there, Open only once it is downloaded.
        // Another kind of file that is still missing gets just Download.
        if (is_playable)
            add(play, 1335, "Play");
        else if (is_there)
            add(open_file, 1336, "Open");
        if (is_there)
            add(show_in_drawer, 1337, "Show in drawer");
        else
            add(download, 1338, "Download");
    }
    // An absent document also differs from a sticker, so a plain photo passes this test.
    if (row.extras.picture && document != kind::sticker)
        add(save_photo, 1339, "Save photo as...");
}

void item_writer::write_message(const tg_gui_message_row& row)
{
    const tg_gui_menu& menu = state_.menu;
    const tg_peer chat = tg_gui_open_chat_peer(state_);
    // In the chat with oneself every message counts as one's own, even where row.own isn't set.
    // That brings Edit and Delete, and drops Translate.
    const bool is_mine = row.own || chat.kind == tg_peer_kind::self;
    const bool can_edit = is_mine || state_.messages.can_edit_all;
    add(react, 1328, "React...");
    write_poll(row, can_edit);
    if (row.extras.buttons > 0)
        add(buttons, 1452, "Buttons...");
    if (state_.messages.post_of(row).extras.comments)
        add(comments, 1454, "Comments...");
    if (!state_.composer.is_read_only())
        add(reply, 1332, "Reply");
    // The label comes from tg_gui_context_sender_label, which must run after the menu has its
    // message and before the menu is filled.
    if (!menu.sender_label.empty())
        add({message_sender, menu.sender_label});
    if (can_edit && row.extras.poll_id == 0)
        add(edit, 8, "Edit");
    // In a private chat the other side's messages get Delete too; in a group they can only be
    // hidden, unless can_delete_all is set. Testing chat itself keeps an empty peer from passing
    // as a private chat.
    if (is_mine || state_.messages.can_delete_all || (chat && !chat.is_group()))
        add(remove, 1333, "Delete");
    else if (chat.is_group())
        add(hide_message, 1334, "Hide message");
    if (row.own && chat.is_group() && !state_.messages.are_posts)
        add(who_read, 1449, "Who read...");
    write_files(row);
    if (!row.text.empty()) {
        add(copy_text, 1340, "Copy text");
        if (!is_mine)
            add(translate, 1458, "Translate");
    }
    add(select, 1341, "Select");
    if (row.extras.pinned)
        add(unpin_message, 1310, "Unpin");
    else
        add(pin_message, 1311, "Pin");
    add(forward_to_saved, 1342, "Forward to Saved");
    add(forward, 1343, "Forward to...");
}

void item_writer::write()
{
    const tg_gui_menu& menu = state_.menu;
    // Leans on the order of tg_gui_menu_kind: scheduled and the kinds declared after it have their
    // lines ready in menu.list.
    const bool lists = menu.kind >= tg_gui_menu_kind::scheduled;
    // The order of these tests decides what the menu is about. As from_composer comes first, a
    // flag left over from an earlier menu would hide the row or message, so whoever opens another
    // menu has to clear it.
    if (menu.from_composer)
        return lists ? write_list() : write_attachments();
    if (menu.kind == tg_gui_menu_kind::folders)
        return write_list();
    if (menu.row && menu.row->kind == tg_row_kind::topic) {
        add(rename_topic, 1307, "Rename topic...");
        if (menu.topic_closed)
            add(reopen_topic, 1308, "Reopen topic");
        else
            add(close_topic, 1309, "Close topic");
        return;
    }
    // A row that isn't in the chat list gives null here, and the menu goes on to the message.
    if (const tg_gui_chat_row* const chat = state_.chats.at(state_.chats.place_of(menu.row)))
        return write_chat(*chat);

    const tg_gui_message_row* const row = target_row(state_);
    if (row == nullptr) {
        add(reply, 1332, "Reply");
        return;
    }
    const bool is_vote = menu.kind == tg_gui_menu_kind::vote && row->extras.poll_id != 0;
    // Votes and buttons need lines in menu.list. Without them, or when a vote's message has no
    // poll, the reactions or the ordinary message lines are written instead.
    if (menu.list_count > 0 && (is_vote || menu.kind == tg_gui_menu_kind::buttons)) {
        write_list();
        if (is_vote && menu.several_answers)
            add(send_vote, 1326, "Send vote");
        return;
    }
    if (state_.reactions.open)
        write_reactions();
    else
        write_message(*row);
}

// --- measures ---

// Where its items are: reactions one beside the other, lines one below the other, in a second column where the window
// has no room for them all.
struct menu_shape {
    menu_shape(const tg_gui_state& state, tg_gui_draw_ops& ops);

    tg_gui_rect place_of(std::int32_t index) const
    {
        const std::int32_t column = is_grid ? index % columns : index / rows;
        const std::int32_t row = is_grid ? index / columns : index % rows;
        return {box.x + margin + column * width, box.y + edge + row * height, width, height};
    }

    // The constructor works out margin from is_grid and edge, and members are initialized in the
    // order of their declaration, so these three must stay in this order.
    bool is_grid;
    std::int32_t edge;    // above the first item, and below the last one
    std::int32_t margin;  // at their sides
    std::int32_t columns = 1;
    std::int32_t rows = 1;
    std::int32_t width = 0;  // of an item
    std::int32_t height = 0;
    tg_gui_rect box;
};

menu_shape::menu_shape(const tg_gui_state& state, tg_gui_draw_ops& ops)
    : is_grid(state.menu.content.is_grid()), edge(ops.sized(2)), margin(is_grid ? edge : 0)
{
    // An empty list counts as one item. A count of 0 would give 0 columns, by which the lines
    // below divide.
    const auto count = std::max(static_cast<std::int32_t>(state.menu.content.items.size()), std::int32_t{1});
    // Divides and rounds up: 10 items with at most 4 in a column make 13 / 4 = 3 columns.
    const auto parts = [](std::int32_t all, std::int32_t most) { return (all + most - 1) / most; };
    if (is_grid) {
        width = height = ops.line_height() + ops.sized(8);
        // The 2 is the frame, a pixel on each side. In a window 100 wide, with an edge of 2 and
        // cells of 20, 94 / 20 gives 4 columns, and ten reactions take 3 rows.
        columns = std::clamp<std::int32_t>((ops.width() - 2 - 2 * edge) / width, 1,
                                           std::min(state.menu.content.columns, count));
        rows = parts(count, columns);
    } else {
        height = ops.line_height() + ops.sized(4);
        // At least one line counts as fitting, however low the window, so that the division below
        // has no 0.
        const std::int32_t fitting = std::max<std::int32_t>((ops.height() - 2 - 2 * edge) / height, 1);
        columns = parts(count, fitting);
        rows = parts(count, columns);
        // Columns share the window's width, so they may be narrower than the longest label; the
        // painter clips the text.
        width = std::max<std::int32_t>(std::min(state.menu.width, (ops.width() - 2) / columns), 1);
    }
    // The box is then moved into the window, with a pixel left for the frame. Where it is too
    // large for that, the outer max wins: it starts at 1 and runs over the far end.
    box = {state.menu.x, state.menu.y, columns * width + 2 * margin, rows * height + 2 * edge};
    // Its frame lies around it.
    box.x = std::max<std::int32_t>(std::min(box.x, ops.width() - box.width - 1), 1);
    box.y = std::max<std::int32_t>(std::min(box.y, ops.height() - box.height - 1), 1);
}

// --- opening ---

void begin_menu(tg_gui_state& state, tg_gui_menu_kind kind)
{
    // Clears what an earlier menu was about, so that write() can't pick up an old row or message.
    // It leaves from_composer, the position and menu.list alone: callers set the flag themselves,
    // and the lists are filled before the menu opens.
    tg_gui_menu& menu = state.menu;
    state.reactions.open = false;
    menu.kind = kind;
    menu.row.reset();
    menu.message = menu.hovered = tg_gui_none;
    menu.message_id = 0;
    menu.sender_label.clear();
    menu.open = true;
}

// With its frame, it ends where the menu was asked for.
void open_above(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    // Filling comes first, since the height depends on the items. The 2 below is the frame above
    // and under the box: an anchor at 200 and a box of 60 give a y of 138.
    tg_gui_context_menu_fill(state, ops);
    state.menu.y = std::max<std::int32_t>(state.menu.anchor_y - menu_shape(state, ops).box.height - 2, 0);
}

void open_above_composer(tg_gui_state& state, tg_gui_draw_ops& ops, tg_gui_menu_kind kind)
{
    // x and anchor_y stay as they were, so the list opens where the last menu with an anchor was
    // asked for.
    begin_menu(state, kind);
    state.menu.from_composer = true;
    open_above(state, ops);
}

void paint_reaction(const tg_gui_state& state, tg_gui_draw_ops& ops, const tg_gui_context_item& item,
                    const tg_gui_rect& cell, bool is_hovered)
{
    const tg_gui_message_row* const row = target_row(state);
    const std::span<const tg_reaction_item> given =
        row != nullptr ? row->reactions.items() : std::span<const tg_reaction_item>();
    // The cell for more has a reaction of 0 and must never look chosen, whatever the row holds.
    const bool is_chosen = std::ranges::any_of(given, [&item](const tg_reaction_item& each) {
        return each.chosen && each.code_point == item.reaction && item.reaction != 0;
    });
    ops.background_pen = tg_pen_panel;
    // The pill under the pointer takes precedence over the one for a chosen reaction.
    if (is_hovered || is_chosen)
        ops.fill_pill(is_hovered ? tg_pen_selected : tg_pen_accent, cell.widened(-1));
    if (item.reaction == 0) {
        // The arrow grows with the cell, to 4 rows in one of 20, and doesn't get lower than 2.
        const std::int32_t rows = cell.width < 10 ? 2 : cell.width / 5;
        tg_gui_draw_arrow_down(ops, tg_pen_text, cell.x + cell.width / 2 - 1, cell.y + (cell.height - rows) / 2, rows);
        return;
    }
    const std::optional<std::uint32_t> index = tg_gui_emoji_index_of(item.reaction);
    const std::int32_t margin = ops.sized(4);
    // The picture comes first. If it can't be drawn, the emoji's text stands in for it, and a star
    // if the emoji has no index.
    if (index && ops.glyph_image(*index, cell.x + margin, cell.y + margin, cell.width - 2 * margin))
        return;
    const std::string_view text = index ? tg_gui_session_emoji_text(*index) : "*";
    ops.draw_text(tg_pen_text, cell.x + (cell.width - ops.text_width(text)) / 2,
                  tg_gui_centred_baseline(ops, cell.y, cell.height), text);
}

}  // namespace

void tg_gui_context_menu_fill(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    tg_gui_menu& menu = state.menu;
    state.unseen.note(tg_gui_unseen::change::all);
    item_writer(state).write();
    // The width starts at a least value and grows to the longest label with a margin on both
    // sides. Only menus of lines use it; a grid has square cells of its own.
    menu.width = ops.sized(108);
    for (const tg_gui_context_item& item : menu.content.items)
        menu.width = std::max(menu.width, ops.text_width(item.label) + 2 * ops.sized(8));
}

tg_gui_rect tg_gui_context_box(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    // Without the frame; whoever needs the whole painted area widens it by 1.
    return menu_shape(state, ops).box;
}

std::int32_t tg_gui_context_menu_index(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y)
{
    // The shape divides by sizes that grow from the line height, so a font without height is
    // turned away first.
    if (!state.menu.open || ops.line_height() < 1)
        return tg_gui_none;
    const menu_shape shape(state, ops);
    if (!shape.box.contains(x, y))
        return tg_gui_none;
    // The edges belong to the items beside them.
    const tg_gui_rect last = shape.place_of(shape.columns * shape.rows - 1);
    // Moves a point on the edge to the nearest item: with the box at y 50 and an edge of 2, a y of
    // 50 counts as 52. The last place is that of the full grid, even if no item is there.
    const std::int32_t inner_x = std::clamp(x, shape.box.x + shape.margin, last.right() - 1);
    const std::int32_t inner_y = std::clamp(y, shape.box.y + shape.edge, last.bottom() - 1);
    for (std::int32_t i = 0; i < std::ssize(state.menu.content.items); ++i)
        if (shape.place_of(i).contains(inner_x, inner_y))
            return i;
    // Reached over an empty place, as in a last row or column that isn't full.
    return tg_gui_none;
}

tg_gui_context_item tg_gui_context_menu_hit(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x,
                                            std::int32_t y)
{
    const std::int32_t index = tg_gui_context_menu_index(state, ops, x, y);
    return index != tg_gui_none ? state.menu.content.items[static_cast<std::size_t>(index)] : tg_gui_context_item();
}

void tg_gui_paint_context_menu(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (!state.menu.open || ops.width() < 1 || ops.height() < 1 || ops.line_height() < 1)
        return;
    const tg_gui_context_list& list = state.menu.content;
    const menu_shape shape(state, ops);
    // The frame is filled whole and the box over it, which leaves a border of one pixel.
    const tg_gui_rect frame = shape.box.widened(1);
    ops.popup_area(frame);
    ops.fill_rect(tg_pen_menu_frame, frame);
    ops.fill_rect(list.is_grid() ? tg_pen_panel : tg_pen_menu, shape.box);
    const std::int32_t margin = ops.sized(8);
    std::int32_t index = 0;
    for (const tg_gui_context_item& item : list.items) {
        const bool is_hovered = index == state.menu.hovered;
        // The index moves on here, so the comparison with the hovered one has to come before.
        const tg_gui_rect place = shape.place_of(index++);
        if (list.is_grid()) {
            paint_reaction(state, ops, item, place, is_hovered);
            continue;
        }
        if (is_hovered)
            ops.fill_rect(tg_pen_menu_hover, place);
        tg_gui_draw_clipped(ops, is_hovered ? tg_pen_menu_hover_text : tg_pen_menu_text, place.x + margin,
                            tg_gui_centred_baseline(ops, place.y, place.height), item.label, place.width - margin);
    }
}

void tg_gui_attach_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y)
{
    begin_menu(state, tg_gui_menu_kind::normal);
    state.menu.from_composer = true;
    state.menu.x = x;
    // y is only the anchor; open_above works out the real top from it.
    state.menu.anchor_y = y;
    open_above(state, ops);
}

void tg_gui_scheduled_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (state.menu.list_count > 0)
        open_above_composer(state, ops, tg_gui_menu_kind::scheduled);
}

void tg_gui_media_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops, tg_gui_menu_kind kind)
{
    // Without lines, an open menu keeps its items and its place, and only its kind changes.
    if (state.menu.list_count > 0)
        open_above_composer(state, ops, kind);
    else if (state.menu.open)
        state.menu.kind = kind;
}

void tg_gui_folder_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (state.menu.list_count <= 0)
        return;
    begin_menu(state, tg_gui_menu_kind::folders);
    // begin_menu leaves this flag alone, and the menu before may have come from the composer.
    state.menu.from_composer = false;
    state.menu.x = ops.sized(10);
    // This menu hangs below the search box and the folder band, so its height needn't be known and
    // it is filled last.
    state.menu.y = state.menu.anchor_y = tg_gui_search_box_h(ops) + tg_gui_folder_band_h(state, ops);
    tg_gui_context_menu_fill(state, ops);
}

bool tg_gui_context_follow(tg_gui_state& state)
{
    tg_gui_menu& menu = state.menu;
    // A menu for a chat's row, or without a message id, has no message to follow; the answer is
    // then just whether it is open.
    if (!menu.open || menu.row || menu.message_id == 0)
        return menu.open;
    // Places shift as messages come and go, while the id stays, so the place is looked up anew.
    menu.message = state.messages.place_of(menu.message_id);
    if (target_row(state) != nullptr)
        return true;
    tg_gui_close_menu(state);
    menu.from_composer = false;
    menu.message_id = 0;
    menu.message = tg_gui_none;
    return false;
}

void tg_gui_context_sender_label(tg_gui_state& state)
{
    constexpr std::size_t longest_name = 28;
    state.menu.sender_label.clear();
    const tg_gui_message_row* const row = target_row(state);
    // Only another person with a name and an id, in a group, can be written to this way. In all
    // other cases the label stays empty, and write_message leaves the line out.
    if (!tg_gui_open_chat_peer(state).is_group() || row == nullptr || row->own || row->sender.empty() ||
        row->sender_peer.kind != tg_peer_kind::user || row->sender_peer.id == 0)
        return;
    tg_format(state.menu.sender_label, tg_str(2540, "Message %s"), tg_gui_requester_name(row->sender, longest_name));
}

tg_gui_react_result tg_gui_react_set_choices(tg_gui_state& state, const tg_allowed_reactions* allowed)
{
    tg_gui_reaction_grid& grid = state.reactions;
    grid.choices.clear();
    grid.all_allowed = grid.expanded = false;
    // Drops what the emoji sheet lacks, so that choices holds only reactions with an index.
    const auto offer = [&grid](char32_t code_point) {
        if (tg_gui_emoji_index_of(code_point))
            grid.choices.push_back(code_point);
    };
    if (allowed == nullptr || allowed->mode == tg_allowed_reactions::kind::all) {
        grid.all_allowed = true;
        for (const tg_standard_reaction& each : tg_reaction_standard_table)
            offer(each.code_point);
        // Holds even if the sheet had none of them, because the grid then falls back on the quick
        // reactions.
        return tg_gui_react_result::offered;
    }
    // The list stays empty here, which reaction_cells would take for ten quick reactions. Callers
    // must go by the result and not by the grid.
    if (allowed->mode == tg_allowed_reactions::kind::none || allowed->count == 0)
        return tg_gui_react_result::none_allowed;
    for (const char32_t code_point : allowed->listed())
        offer(code_point);
    return grid.choices.empty() ? tg_gui_react_result::none_drawable : tg_gui_react_result::offered;
}

char32_t tg_gui_react_choice_at(const tg_gui_state& state, std::int32_t cell)
{
    // Makes the check of the range that reaction_in leaves to its callers.
    return cell >= 0 && cell < reaction_cells(state.reactions) ? reaction_in(state.reactions, cell) : 0;
}

tg_display_text<96> tg_gui_requester_name(std::string_view name, std::size_t room)
{
    tg_display_text<4096> safe;
    for (std::size_t place = 0; place < name.size(); place += tg_gui_text_unit_len(name, place)) {
        // Control characters and units of two bytes are left out whole, as the loop steps from
        // unit to unit.
        if (static_cast<unsigned char>(name[place]) < 0x20 || tg_gui_text_unit_len(name, place) == 2)
            continue;
        // In an Amiga requester a bar parts the button texts and a percent sign begins a format,
        // so neither may get through.
        const char letter = name[place] == '|' ? '/' : name[place] == '%' ? ' ' : name[place];
        safe.append({&letter, 1});
    }
    std::string_view text = safe;
    tg_display_text<96> result;
    // One place of the room is kept back. With a room of 28, most is 27, and a name of 40 letters
    // becomes 25 of them and two dots. Below 3 there is no space for dots, and the text is just
    // cut.
    const std::size_t most = std::min(room - 1, result.capacity());
    const bool is_cut = text.size() > most && most >= 3;
    text = text.substr(0, is_cut ? most - 2 : most);
    // For nothing but spaces, npos + 1 wraps to 0 and the text becomes empty.
    text = text.substr(0, text.find_last_not_of(' ') + 1);
    result = text;
    if (is_cut)
        result.append("..");
    // An empty result would leave a hole in the sentence around it, so a general word takes its
    // place.
    return result.empty() ? tg_display_text<96>(tg_str(1397, "them")) : result;
}
