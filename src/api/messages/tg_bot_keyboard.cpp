/*
 * Reads the keyboard below a message and writes its labels into the message's text. Markup is read
 * row by row and button by button, with a table telling which fields surround each label. A
 * keyboard counts as a whole or not at all: one failed button empties it and leaves the message as
 * it was. The checksum stored with the message comes from the finished keyboard, so its message id
 * has to be set first. To get at the buttons later, the answer is walked again.
 */
#include "tg_bot_keyboard.hpp"

#include <algorithm>

#include "tg_checksum.hpp"
#include "tg_message_list.hpp"

namespace {

using status = tg_mtproto_tl_status;
using action = tg_bot_button::kind;

// More rows than this, or more buttons in one row, make the markup invalid, whereas buttons beyond
// `most_buttons` are merely dropped. The total also has to fit the 8-bit count in the message.
constexpr std::uint32_t most_rows = 64;
constexpr std::uint32_t most_buttons_in_row = 32;
constexpr std::size_t most_buttons = 100;

// What stands around a button's label.
struct button_form {
    std::uint32_t constructor;
    action act = action::none;
    bool has_flags = false;
    // Behind the flags, a word with the lowest one.
    bool has_word = false;
    // Behind the label: with the lowest flag a text that isn't wanted, and then the data.
    bool has_other_text = false;
};
// Forms without an action are listed too: their labels are shown though the program can't press
// them, and a constructor missing here would spoil the whole keyboard.
constexpr std::array button_forms{
    button_form{tg_id::keyboardButton, action::send_text},
    button_form{tg_id::keyboardButtonUrl, action::open_link},
    button_form{tg_id::keyboardButtonCallback, action::callback, true},
    button_form{tg_id::keyboardButtonUrlAuth, action::open_link, true, false, true},
    button_form{tg_id::keyboardButtonCopy, action::copy_text},
    button_form{tg_id::keyboardButtonWebView},
    button_form{tg_id::keyboardButtonSimpleWebView},
    button_form{tg_id::keyboardButtonUserProfile},
    button_form{tg_id::keyboardButtonSwitchInline, action::none, true},
    button_form{tg_id::keyboardButtonRequestPhone},
    button_form{tg_id::keyboardButtonRequestGeoLocation},
    button_form{tg_id::keyboardButtonGame},
    button_form{tg_id::keyboardButtonBuy},
    button_form{tg_id::keyboardButtonRequestPoll, action::none, true, true},
    button_form{tg_id::keyboardButtonRequestPeer},
};

status read_button(tg_mtproto_tl_reader& in, tg_bot_button& button)
{
    // Taken whole first, so that `in` ends up behind the button even though some of its fields are
    // never read.
    tg_api_object object;
    const status whole = tg_mtproto_tl_read(in, object);
    const auto* const form = std::ranges::find(button_forms, object.constructor, &button_form::constructor);
    if (whole != status::ok || form == button_forms.end())
        return whole == status::ok ? status::invalid_data : whole;

    tg_mtproto_tl_reader body{object.body};
    std::uint32_t flags = 0;
    std::string_view label;
    status read = status::ok;
    // The fields come in a fixed order: flags, word, label, other text, data. A
    // `keyboardButtonUrlAuth`, for example, is read as flags, label, a text if bit 0 is set, and
    // the link.
    if (form->has_flags)
        read = tg_mtproto_tl_read(body, flags);
    if (read == status::ok && form->has_word)
        read = tg_mtproto_tl_read(body, tg_tl_if(flags, 0, tg_tl_skip<std::uint32_t>()));
    if (read == status::ok)
        read = tg_mtproto_tl_read(body, label);
    if (read == status::ok && form->has_other_text)
        read = tg_mtproto_tl_read(body, tg_tl_if(flags, 0, tg_tl_skip<std::string_view>()));
    if (read != status::ok)
        return read;

    button.action = form->act;
    // The lowest flag means this only for a callback; for other forms it announces a field.
    button.needs_password = form->act == action::callback && tg_tl_has(flags, 0);
    // Nobody says what he isn't shown.
    if (!button.label.append(label) && form->act == action::send_text)
        button.action = action::none;
    // Line breaks in a label would tear the rows apart in the message's text.
    button.label.replace_if([](char letter) { return static_cast<unsigned char>(letter) < 0x20; }, ' ');
    // The label as it came, not the cleaned one, is what a text button sends.
    std::string_view data = label;
    // Whatever stands behind the label of such a button isn't read, and its data stays empty.
    if (form->act == action::none)
        return status::ok;
    if (form->act != action::send_text)
        read = tg_mtproto_tl_read(body, data);
    button.data = data;
    return read;
}

// Buttons that there is no room for are read all the same: an unknown one among them makes the
// whole keyboard unusable.
status read_rows(tg_mtproto_tl_reader& in, tg_bot_keyboard& keyboard)
{
    // Counts empty rows too, so a button's row is its place in the markup.
    std::uint32_t row = 0;
    const auto take_row = [&](tg_mtproto_tl_reader& at) {
        std::uint32_t in_row = 0;
        const auto take_button = [&](tg_mtproto_tl_reader& place) {
            tg_bot_button button;
            button.row = static_cast<std::uint8_t>(row);
            const status read = read_button(place, button);
            if (read == status::ok && keyboard.buttons.size() < most_buttons)
                keyboard.buttons.push_back(button);
            // The 32nd button still passes and the 33rd fails. Counting covers dropped buttons as
            // well.
            return ++in_row > most_buttons_in_row ? status::invalid_data : read;
        };
        const status read = tg_mtproto_tl_read(at, tg_tl_is{tg_id::keyboardButtonRow}, tg_tl_each(take_button));
        // Counted after reading, so the buttons of row 65 are already in the list when it fails;
        // the caller clears them.
        return ++row > most_rows ? status::invalid_data : read;
    };
    return tg_mtproto_tl_read(in, tg_tl_each(take_row));
}

status read_markup(tg_mtproto_tl_reader& in, tg_bot_keyboard& keyboard)
{
    tg_api_object markup;
    const status whole = tg_mtproto_tl_read(in, markup);
    if (whole != status::ok)
        return whole;
    // The rows are read from the markup's own body, so a bad row doesn't move `in`, which already
    // stands behind the markup.
    tg_mtproto_tl_reader body{markup.body};
    if (markup.is(tg_id::replyInlineMarkup))
        return read_rows(body, keyboard);
    // Here a word comes before the rows, unlike in the inline markup.
    if (markup.is(tg_id::replyKeyboardMarkup))
        return tg_mtproto_tl_read(body, tg_tl_skip<std::uint32_t>()) == status::ok ? read_rows(body, keyboard)
                                                                                   : status::truncated;
    // These two are valid without having buttons, so they give `ok` and an empty keyboard.
    return markup.is(tg_id::replyKeyboardHide) || markup.is(tg_id::replyKeyboardForceReply) ? status::ok
                                                                                            : status::invalid_data;
}

void add_labels(const tg_bot_keyboard& keyboard, tg_utf8_text<8192>& text)
{
    // Room for the two brackets and the separator, which take three bytes at most.
    constexpr std::size_t around_label = 4;
    const tg_bot_button* before = nullptr;
    for (const tg_bot_button& button : keyboard.buttons) {
        // Stops at the first label that doesn't fit, so none is cut in half. The keyboard itself
        // still keeps all its buttons.
        if (text.size() + button.label.size() + around_label > text.capacity())
            return;
        // A new row starts a new line: "Hi" with Yes and No in row 0 and Help in row 1 becomes
        // "Hi", "[Yes] [No]" and "[Help]" on three lines. Without text before it, the first label
        // starts at once.
        if (before != nullptr && before->row == button.row)
            text.append(" ");
        else if (!text.empty())
            text.append("\n");
        text.append("[");
        text.append(button.label);
        text.append("]");
        before = &button;
    }
}

}  // namespace

std::uint32_t tg_bot_keyboard::checksum() const
{
    // The id goes in first, so equal buttons below two messages give different input.
    std::string all = std::to_string(message_id);
    for (const tg_bot_button& button : buttons)
        all.append("\n").append(button.label.view()).append("\n").append(button.data);
    return tg_checksum_of(tg_bytes_of(all));
}

status tg_read_reply_markup(tg_mtproto_tl_reader& in, tg_message_record& message, tg_bot_keyboard& keyboard)
{
    keyboard = {};
    const status read = read_markup(in, keyboard);
    // Buttons read before the failure go too, so that nobody sees half a keyboard.
    if (read != status::ok)
        keyboard.buttons.clear();
    // Either the read failed or the markup has no buttons; the message stays untouched in both
    // cases.
    if (keyboard.buttons.empty())
        return read;
    add_labels(keyboard, message.text);
    // The labels are now part of the text, so the picture can't stand in its place any more.
    if (message.extras.picture)
        message.extras.picture->replaces_text = false;
    message.extras.buttons = static_cast<std::uint8_t>(keyboard.buttons.size());
    // Asked again after adding the labels, because a message without words may have text now.
    message.has_text = !message.text.empty();
    // Has to come before the checksum, which includes it. The message's own id must have been read
    // by then.
    keyboard.message_id = message.id;
    message.extras.keyboard = keyboard.checksum();
    return read;
}

tg_bot_keyboard tg_mtproto_keyboard_want(const tg_mtproto_rpc_result& answer, std::uint32_t message_id)
{
    // The walk holds a pointer to it, so it has to live as long as the walk.
    tg_message_details details;
    tg_message_walk walk(answer, &details);
    tg_message_record message;
    tg_peer chat;
    // A keyboard without buttons has id 0, so looking for message 0 would match one; it gives an
    // empty keyboard at once.
    while (message_id != 0 && tg_mtproto_next_message_text(walk, message, chat))
        if (details.keyboard.message_id == message_id)
            return details.keyboard;
    return {};
}
