// Somebody who clicks and types anything, anywhere, in windows of any size. Nothing may break, no click may
// reach what isn't there, and no caret may stand inside of an emoji. The sanitizers see the rest.
#include <gtest/gtest.h>

#include <memory>
#include <random>

#include "test_canvas.hpp"
#include "test_drawer.hpp"
#include "test_states.hpp"
#include "tg_gui_driver.hpp"
#include "tg_gui_hit.hpp"
#include "tg_gui_menu.hpp"
#include "tg_gui_paint.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_gui_selection.hpp"
#include "tg_gui_text.hpp"
#include "tg_gui_typing.hpp"

namespace {

using place = tg_gui_hit::place;

// Walks over whole characters until it reaches or passes the caret, and equals it only on a
// border. In "a\x80!b" it stops at 0, 1, 3 and 4, so a caret of 2, inside of the emoji, ends at 3
// and fails. A caret behind the end or below 0 fails as well, since the walk stops at the text's
// size.
void expect_between_characters(std::string_view text, std::int32_t caret)
{
    std::size_t at = 0;
    while (at < text.size() && at < static_cast<std::size_t>(caret))
        at += tg_gui_text_unit_len(text, at);
    EXPECT_EQ(at, static_cast<std::size_t>(caret));
}

// Makes one random step for each act() on a state that it doesn't own. The generator starts with
// the same seed for every user, so a step that fails does so again in the next run. The clicks
// check what they hit before they use it as an index.
class careless_user {
public:
    explicit careless_user(tg_gui_state& its_state) : state(its_state) {}

    void act()
    {
        constexpr std::array<std::pair<int, int>, 6> sizes{
            {{820, 560}, {320, 200}, {1, 1}, {90, 300}, {640, 60}, {300, 150}}};
        // One step in eight changes to another size without a paint, so the click that follows
        // meets a layout made for the former window.
        if (below(8) == 0) {
            const auto& [width, height] = sizes[below(sizes.size())];
            window = std::make_unique<recorder>(width, height);
        }
        // The pointer may be up to ten pixels outside on each side.
        x = number(-10, window->width() + 10);
        y = number(-10, window->height() + 10);
        if (below(3) == 0)
            press_key();
        else if (state.menu.open)
            click_menu();
        else
            click();
        // News may come before the next paint.
        if (below(5) != 0)
            tg_gui_paint(state, *window);
        window->take();
    }

private:
    // Gives 0 to limit - 1, so the limit must not be 0.
    std::size_t below(std::size_t limit) { return random() % limit; }
    // Both ends can come out: number(-2, 2) takes below(5), 0 to 4, and adds it to -2.
    std::int32_t number(std::int32_t least, std::int32_t most)
    {
        return least + static_cast<std::int32_t>(below(static_cast<std::size_t>(most - least + 1)));
    }

    // Either a chat's row or a message's index is given, the other one is none. The old menu is
    // cleared first, and the items are filled in last, when row, message and place are known.
    void open_menu(const std::optional<tg_row_id>& row, std::int32_t message)
    {
        state.menu = {};
        state.menu.open = true;
        state.menu.row = row;
        state.menu.message = message;
        state.menu.x = x;
        state.menu.y = y;
        tg_gui_context_menu_fill(state, *window);
    }
    void click_menu();
    void click();
    void click_message(std::int32_t row);
    void press_key();
    void type(std::string_view piece);
    void receive_message();

    tg_gui_state& state;
    std::mt19937 random;  // the same for every run
    std::unique_ptr<recorder> window = std::make_unique<recorder>(820, 560);
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::uint32_t last_id = 1000;
};

// "more reactions" keeps the menu open and expanded, a reaction keeps it open but not expanded,
// and anything else closes it, a click beside it included. The items are then filled in anew for
// what the menu has become.
void careless_user::click_menu()
{
    const tg_gui_action action = tg_gui_context_menu_hit(state, *window, x, y).action;
    state.reactions.expanded = action == tg_gui_action::more_reactions;
    state.reactions.open = state.menu.open = state.reactions.expanded || action == tg_gui_action::react;
    tg_gui_context_menu_fill(state, *window);
    if (action == tg_gui_action::select)
        tg_gui_pick_begin(state, state.menu.message);
}

void careless_user::click()
{
    // Outside of the search box there is no caret. Inside, it has to respect the emoji that the
    // test put into the search text.
    if (const std::int32_t caret = tg_gui_search_click_caret(state, *window, x, y); caret != tg_gui_none)
        expect_between_characters(state.search.text, caret);
    const tg_gui_hit hit = tg_gui_hit_test(state, *window, x, y);
    switch (hit.what) {
        case place::chat:
            // The rows may have changed since the paint. On failure the assertion leaves this
            // function before the index is used, and the loop in the test ends as well.
            ASSERT_LT(hit.index, state.chats.count);
            state.chats.selected = hit.index;
            tg_gui_note_open_chat(state);
            if (below(3) == 0)
                open_menu(state.chats.rows()[static_cast<std::size_t>(hit.index)], tg_gui_none);
            break;
        case place::message:
        case place::photo:
            ASSERT_LT(hit.index, state.messages.count);
            click_message(hit.index);
            break;
        case place::emoji: {
            const tg_gui_emoji_grid grid = tg_gui_emoji_geometry(state, *window);
            // A cell that reaches below the grid's area would be one that nobody can see.
            EXPECT_LE(grid.place_of(hit.index).bottom(), grid.area.bottom());
            state.emoji.selected = hit.index;
            EXPECT_TRUE(tg_gui_emoji_pick(state, *window));
            break;
        }
        case place::composer:
            tg_gui_give_keys(state, tg_gui_keys::composer);
            // type() uses the caret as an unsigned position, so it must not be negative where the
            // click finds no place in the text.
            state.composer.caret = std::max(tg_gui_input_click_caret(state, *window, x, y), 0);
            break;
        case place::attach_button:
            tg_gui_attach_menu_open(state, *window, x, y);
            break;
        case place::emoji_button:
            tg_gui_emoji_open(state);
            break;
        case place::archive_band:
            state.sidebar.shows = state.sidebar.behind =
                state.sidebar.is_in_archive() ? tg_gui_list::chats : tg_gui_list::archive;
            break;
        case place::pick_cancel:
            tg_gui_pick_end(state);
            break;
        default:
            tg_gui_emoji_close(state);
            break;
    }
}

void careless_user::click_message(std::int32_t row)
{
    tg_gui_message_row& message = state.messages.rows()[static_cast<std::size_t>(row)];
    const std::int32_t from = tg_gui_transcript_char_at(state, *window, row, x, y);
    // A second point, 30 to the right and 20 down, makes a selection that may run over several
    // lines. Either point can miss the text, and then nothing is selected.
    const std::int32_t to = tg_gui_transcript_char_at(state, *window, row, x + 30, y + 20);
    if (from != tg_gui_none && to != tg_gui_none) {
        expect_between_characters(message.text, from);
        // The selection keeps a copy of the text next to the offsets, so a later change of the
        // message can be noticed.
        state.selection = {.active = true, .message_id = message.id, .text = message.text, .anchor = from, .end = to};
        tg_gui_reply_quote_take(state, row);
        // The quote is sent only with a reply to the message it came from, so both get the same
        // id.
        state.reply.id = message.id;
    }
    tg_gui_message_reveal_spoiler(message);
    if (below(4) == 0)
        tg_gui_pick_begin(state, row);
    else if (state.picking.active)
        tg_gui_pick_toggle(state, row, below(2) == 0);
    else if (below(2) == 0)
        open_menu(std::nullopt, row);
}

// Puts the piece in at the caret and moves the caret behind it. The caret must not be greater than
// the text's size, or substr throws.
void careless_user::type(std::string_view piece)
{
    const std::string text(state.composer.text);
    const auto caret = static_cast<std::size_t>(state.composer.caret);
    state.composer.text = text.substr(0, caret) + std::string(piece) + text.substr(caret);
    state.composer.caret += static_cast<std::int32_t>(piece.size());
}

// Up to 299 letters put the emoji at a different place of the line each time, and up to 3999
// blanks behind it make a long message with little to see. Ids go up from 1001.
void careless_user::receive_message()
{
    const std::string text = std::string(below(300), 'x') + "\xF0\x9F\x98\x80\n" + std::string(below(4000), ' ');
    tg_chat_message_view message;
    message.id = ++last_id;
    message.text = text;
    message.sender_name = "Ada";
    tg_gui_chat_driver(state).on_message(message);
    tg_gui_context_follow(state);
}

void careless_user::press_key()
{
    // Emoticons, the start of a mention, a new line and an emoji in the two bytes that the
    // composer keeps.
    constexpr std::array<std::string_view, 6> typed{"word ", "\n", ":-)", " @an", "\x80#", "<3"};
    const std::int32_t step = number(-2, 2);
    switch (below(9)) {
        case 0:
            tg_gui_composer_emoticon(state);
            break;
        case 1:
            tg_gui_composer_emoticon_undo(state);
            break;
        case 2:
            tg_gui_emoji_move(state, *window, step, 0);
            break;
        case 3:
            tg_gui_emoji_move(state, *window, 0, step);
            break;
        case 4:
            tg_gui_emoji_pick(state, *window);
            break;
        case 5:
            state.mentions.open = !state.mentions.open;
            state.mentions.count = number(0, 20);
            // The count is random from 0 to 20, so the selected one goes back to 0 first. The
            // click has to answer with less than the count, and with an empty list less than 1.
            state.mentions.selected = 0;
            tg_gui_mention_move(state, step, true);
            EXPECT_LT(tg_gui_mention_click(state, *window, x, y), std::max(state.mentions.count, 1));
            break;
        case 6:
            tg_gui_set_emoji_enabled(state, below(4) != 0);
            // Goes up to 200 either way without looking at the ends. The next paint has to cope
            // with an offset out of range.
            state.messages.scroll_offset += 100 * step;
            break;
        case 7:
            receive_message();
            break;
        default:
            type(typed[below(typed.size())]);
            break;
    }
    // Checked after every key, since keys that replace text move the caret, too.
    expect_between_characters(state.composer.text, state.composer.caret);
}

}  // namespace

TEST(careless_user, breaks_nothing)
{
    const test_drawer drawer;
    for (const test_state& each : test_states()) {
        SCOPED_TRACE(each.name);
        const auto state = std::make_unique<tg_gui_state>();
        each.fill(*state);
        // Two emoji of two bytes each stand between the letters, so that a click into the search
        // box can miss a border.
        state->search.text = "Ab\x80#\x81!c";
        state->options.emoticons = true;
        careless_user user(*state);
        // HasFailure looks at the whole test, so after the first failure the later states take no
        // steps and the trace names the state that failed.
        for (int i = 0; i < 400 && !testing::Test::HasFailure(); ++i)
            user.act();
    }
}
