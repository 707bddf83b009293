/*
 * Named scenes of the user interface, each a function that changes the state it is given;
 * test_states() hands out their table. The scene rich begins with the demo, replaces its chats and
 * messages, and sends a conversation through the chat driver. Those from scrolled to settings call
 * rich first and then change a few fields, so whatever they set must come after that call. The
 * login scenes and the demo don't use rich.
 */
#include "test_states.hpp"

#include <array>
#include <string>

#include "test_canvas.hpp"
#include "tg_gui_demo.hpp"
#include "tg_gui_driver.hpp"
#include "tg_gui_menu.hpp"
#include "tg_gui_settings.hpp"

namespace {

constexpr std::int64_t day = 86400;
// The start of a day in UTC, 20000 days after 1970 began, so hours can be added to it directly.
constexpr std::int64_t yesterday = 20000 * day;

void add_chats(tg_gui_state& state)
{
    constexpr std::array<std::string_view, 12> names{"Harbour walks", "Ada", "Lighthouse team", "Rob Lee", "Tides",
                                                     "Boat builders", "Uma", "Old friends",     "Recipes", "Choir",
                                                     "Garden",        "News"};
    for (const std::string_view name : names) {
        // The count before the row is added is its index. Rows get the peer numbers 1, 2, 3 ...
        // and are channels and users in turn, so index 3 is user 4. This needs a list that is
        // empty at first.
        const std::int32_t index = state.chats.count;
        const tg_peer_kind kind = index % 2 == 0 ? tg_peer_kind::channel : tg_peer_kind::user;
        tg_gui_chat_row& row = *state.chats.add({tg_row_kind::chat, {kind, static_cast<std::uint64_t>(index) + 1}});
        row.title = name;
        row.initials = name.substr(0, 1);
        row.colour = index % 6;
        row.preview = index == 3 ? "I wanted to" : "See you there";
        row.time = "12:30";
        row.pinned = index < 2;
        row.muted = index == 2 || index == 5;
        row.draft_shown = index == 3;
        row.marked_unread = index == 4;
        // Index 5 is also muted, so the large number appears on a muted chat, and the small one on
        // a pinned chat.
        row.unread = index == 1 ? 3 : index == 5 ? 1500 : 0;
        row.fresh = index == 1;
    }
}

void rich(tg_gui_state& state)
{
    tg_gui_demo_state(state);
    // Only the rows of the demo go; its other fields stay unless they are set below.
    state.chats.count = state.messages.count = 0;
    add_chats(state);
    state.sidebar.has_folders = state.sidebar.archive_available = true;
    state.sidebar.archive_unread = 12;
    state.sidebar.folder = "Friends";
    state.pinned = {
        .present = true, .text = tg_display_text<256>("Bring warm clothes"), .index = 1, .count = 2, .area = {}};
    state.messages.unread_mentions = 2;
    state.messages.new_below = 12;
    // Day 20002. The messages below are from days 20000 and 20001, so none of them is from today.
    state.messages.today = static_cast<std::uint32_t>(yesterday / day) + 2;
    state.options.stickers.value = 1;

    tg_gui_chat_driver driver(state);
    std::uint32_t id = 0;
    std::int64_t time = yesterday + 10 * 3600;
    // Each call takes the next number and a time five minutes later, so the first message is
    // number 1 at 10:05. Replies and the read mark below name these numbers; a message put in
    // between shifts all that follow.
    const auto view = [&](std::string_view sender, std::string_view text) {
        tg_chat_message_view message;
        message.id = ++id;
        message.text = text;
        message.date = time += 300;
        message.sender_name = sender;
        message.own_name = "Me";
        message.own = sender == "Me";
        return message;
    };
    const auto tell = [&](const tg_chat_message_view& message) { driver.on_message(message); };
    // view() has just raised id, so the picture gets the number of its message.
    const auto photo = [&](std::string_view sender, std::string_view text, std::uint32_t width, std::uint32_t height) {
        tg_chat_message_view message = view(sender, text);
        tg_message_picture& picture = message.extras.picture.emplace();
        picture.ready = true;
        picture.id = id;
        picture.width = width;
        picture.height = height;
        return message;
    };

    tell(view("Ada", "Shall we walk along the harbour tomorrow? The old lighthouse is open, and there is cake."));
    // Each style stands between two equal control bytes. The literals are split because a
    // hexadecimal escape takes in every hex digit behind it: "\x1Cbold" would swallow the b.
    tell(view("Ada",
              "\x1C"
              "bold\x1C \x1D"
              "italic\x1D \x1F"
              "struck\x1F \x17under\x17 \x1E"
              "code\x1E \x1A"
              "secret\x1A"));
    // The [1] behind the marked word refers to the last line, which holds its address.
    tell(view("Tom", "See the \x18timetable\x18[1] and https://example.org/boats too\n\x19[1] https://example.org/"));
    tg_chat_message_view answer = view("Me", "Yes, at nine!");
    answer.reply_to_id = 1;
    tell(answer);
    answer = view("Uma", "I come later");
    // No message here has this number, so this is an answer to something that isn't in the list,
    // unlike the one before.
    answer.reply_to_id = 900;
    tell(answer);
    tell(photo("Tom", "The pier in the morning", 1280, 720));
    tg_chat_message_view plain_photo = photo("Tom", "[Photo]", 600, 800);
    plain_photo.extras.picture->replaces_text = true;
    tell(plain_photo);
    // The clock jumps to the next day, so the sticker, number 8, is from 8:05 on day 20001.
    time = yesterday + day + 8 * 3600;
    tg_chat_message_view sticker = photo("Uma", "[Sticker]", 512, 512);
    sticker.extras.picture->replaces_text = true;
    sticker.extras.document = tg_document_kind::sticker;
    tell(sticker);
    tg_chat_message_view file = view("Me", "[File: route.pdf (2 MB)]");
    file.extras.document = tg_document_kind::file;
    tell(file);
    tg_chat_message_view forwarded = view("Rob Lee", "The ferry is late today.");
    forwarded.forward_header = "Forwarded from Tides";
    tell(forwarded);
    // Three messages in a row, 11 to 13, belong together by the same album number.
    for (int i = 0; i < 3; ++i) {
        tg_chat_message_view album = photo("Ada", "[Photo]", 800, 400);
        album.extras.picture->replaces_text = true;
        album.extras.album_id = 77;
        tell(album);
    }
    tg_chat_message_view joined = view("", "Uma joined the group");
    joined.service = true;
    tell(joined);
    tg_chat_message_view post = view("Tides", "Storm warning for Friday");
    post.extras.views = 15300;
    post.extras.comments = 14;
    post.edited = true;
    // The message holds only a pointer to these, so they must live until it has been told.
    tg_message_reactions reactions{
        .item_list = {{{0x1F44D, 12, false}, {0x2764, 5, false}, {0x1F525, 3, false}, {0x1F622, 1, true}}}, .count = 4};
    post.reactions = &reactions;
    tell(post);
    tell(view("Ada", "[Poll] Lunch?\n1. 67% Soup\n2. 33% Salad (your vote)\n3 votes"));
    tell(view("Me", "Soup it is"));
    // Of the own messages 4, 9 and 17, the first two count as read by the others and the last one
    // doesn't.
    tg_gui_driver_set_read_outbox_max(state, 9);
    tg_gui_note_open_chat(state);
}

void scrolled(tg_gui_state& state)
{
    rich(state);
    state.messages.scroll_offset = 900;
}

void reply(tg_gui_state& state)
{
    rich(state);
    state.reply.id = 2;
    state.reply.sender = "Ada";
    state.reply.text = "Shall we walk along the harbour?";
    state.keys = tg_gui_keys::composer;
    state.composer.caret_shown = true;
    state.composer.text = "One\nTwo\nThree\nFour\nFive\nSix";
    // Four bytes each for "One" and "Two" with their line ends put the caret behind "Th" in the
    // third of six lines.
    state.composer.caret = 10;
}

void pick(tg_gui_state& state)
{
    rich(state);
    state.picking.active = true;
    // These are places in the list of rows, counted from 0, not message numbers. Changing the
    // conversation in rich can change which messages are picked.
    state.messages.row_list[15].picked = state.messages.row_list[16].picked = true;
}

void emoji(tg_gui_state& state)
{
    rich(state);
    state.keys = tg_gui_keys::composer;
    state.emoji.open = true;
    state.emoji.recent = {4, 9, 28};
    state.emoji.by_keyboard = true;
}

// The recorder lends the filling a window of 820 x 560 and is gone afterwards. What the menu is
// for and where it opens reach the filling through the state alone, so callers set them first.
void fill_menu(tg_gui_state& state)
{
    recorder window(820, 560);
    tg_gui_context_menu_fill(state, window);
}

void chat_menu(tg_gui_state& state)
{
    rich(state);
    state.menu.open = true;
    state.menu.row = state.chats.rows()[1];
    state.menu.x = 60;
    state.menu.y = 120;
    fill_menu(state);
    // Set after the filling, which therefore can't overwrite it.
    state.menu.hovered = 2;
}

void reaction_menu(tg_gui_state& state)
{
    rich(state);
    tg_gui_react_set_choices(state, nullptr);
    state.reactions.open = state.menu.open = true;
    state.menu.message = 14;
    state.menu.x = 400;
    state.menu.y = 200;
    fill_menu(state);
}

void settings(tg_gui_state& state)
{
    rich(state);
    tg_gui_settings_show(state, true);
}

// Every mode gets all of these fields, also those of the other modes; only the mode, the typed
// text and the masking differ. The rest of the state stays as the caller had it.
void login(tg_gui_state& state, tg_gui_mode mode, std::string_view typed)
{
    state.mode = mode;
    state.composer.text = typed;
    state.composer.caret_shown = true;
    state.login.masked = mode == tg_gui_mode::password;
    state.login.qr_link = "tg://login?token=AQIDBAUGBwgJCgsMDQ4PEBESExQVFhcYGRobHB0eHyA";
    state.login.next_route = "by SMS";
    state.status = "Your phone number, with the country code";
}

// A scene takes the state alone, so small lambdas supply the mode and the typed text that login()
// needs besides.
constexpr std::array states{
    test_state{"demo", [](tg_gui_state& state) { tg_gui_demo_state(state); }},
    test_state{"rich", rich},
    test_state{"scrolled", scrolled},
    test_state{"reply", reply},
    test_state{"pick", pick},
    test_state{"emoji", emoji},
    test_state{"chat-menu", chat_menu},
    test_state{"reactions", reaction_menu},
    test_state{"settings", settings},
    test_state{"phone", [](tg_gui_state& state) { login(state, tg_gui_mode::phone, "+99966"); }},
    test_state{"code", [](tg_gui_state& state) { login(state, tg_gui_mode::code, "12345"); }},
    test_state{"password", [](tg_gui_state& state) { login(state, tg_gui_mode::password, "secret"); }},
    test_state{"qr", [](tg_gui_state& state) { login(state, tg_gui_mode::qr, ""); }},
};

}  // namespace

// The span points to a constant table that lives as long as the program, so callers may keep it.
std::span<const test_state> test_states()
{
    return states;
}
