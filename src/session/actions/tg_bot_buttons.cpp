/*
 * Reads the buttons below a message and does what a pressed one asks for. `tg_gui_session_keys`
 * must come first: it puts the buttons in `session.keyboard`, and a press picks one of them by its
 * place. Callback and text buttons send a request in the open chat, while links and texts to copy
 * are only handed back for the window to act on.
 */
#include "tg_bot_buttons.hpp"

#include "tg_history_requests.hpp"
#include "tg_log.hpp"
#include "tg_message_requests.hpp"
#include "tg_send_requests.hpp"

namespace {

using action = tg_bot_button::kind;

// As if the user had typed it. In a group most bots hear only answers to their messages.
tg_key_answer send_text(tg_session& session, std::uint32_t message_id, const tg_bot_button& button)
{
    const tg_input_peer& chat = session.open.chat;
    // In a chat with the bot alone `reply_to` stays 0, and the text goes out as an ordinary
    // message.
    const tg_send_options options{.topic = session.open.topic, .reply_to = chat.is_group() ? message_id : 0};
    switch (session.set("messages.sendMessage(peer)", tg_mtproto_build_messages_send_message, chat, button.data,
                        tg_random_id(), options)) {
        case tg_outcome::answered:
            return {tg_key_end::done};
        // Kept apart from a failure, because the request may have arrived: pressing again could
        // send the text twice.
        case tg_outcome::no_answer:
            return {tg_key_end::unconfirmed};
        default:
            return {tg_key_end::failed};
    }
}

tg_key_answer ask_bot(tg_session& session, std::uint32_t message_id, const tg_bot_button& button)
{
    constexpr std::uint32_t patience = 15;
    // It needs a name so that it lasts until the function returns; as a temporary it would be gone
    // before the request starts.
    const tg_session_step step(session, patience, tg_asked_by::user);
    static tg_bot_callback_answer said;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "messages.getBotCallbackAnswer", tg_mtproto_build_messages_get_bot_callback_answer,
                    session.open.chat, message_id, tg_bytes_of(button.data));
    // The bot does what it likes with it, and needn't say anything.
    const std::string_view refusal = session.refusal();
    // Looked at before the outcome, since a bot that stays silent shows up as a refusal. The press
    // is then taken as done instead of failed.
    if (refusal.find("BOT_RESPONSE_TIMEOUT") != std::string_view::npos || refusal == "Timeout")
        return {tg_key_end::done};
    // The empty answer means `failed`, the default of `tg_key_end`.
    if (outcome != tg_outcome::answered || !tg_mtproto_parse_bot_callback_answer(answer, said))
        return {};
    // A link goes before a message: when the bot sends both, only the link is handed on. `said` is
    // static and overwritten by the next press, so the text is copied into a string.
    if (!said.url.empty())
        return {tg_key_end::opens_link, std::string(said.url)};
    if (said.message.empty())
        return {tg_key_end::done};
    return {said.alert ? tg_key_end::alerts : tg_key_end::says, std::string(said.message)};
}

tg_key_answer press(tg_session& session, std::uint32_t message_id, const tg_bot_button& button)
{
    // Tested before the kind of button, so a callback that wants the password is never sent
    // without it.
    if (button.needs_password)
        return {tg_key_end::not_served};
    switch (button.action) {
        case action::callback:
            return ask_bot(session, message_id, button);
        case action::open_link:
            return {tg_key_end::opens_link, button.data};
        case action::copy_text:
            return {tg_key_end::copies, button.data};
        case action::send_text:
            return send_text(session, message_id, button);
        case action::none:
            break;
    }
    return {tg_key_end::not_served};
}

}  // namespace

tg_outcome tg_gui_session_keys(tg_session& session, std::uint32_t message_id)
{
    if (message_id == 0)
        return tg_outcome::failed;
    // Emptied before asking, so that after a failed reading no button of an earlier message can be
    // pressed.
    session.keyboard = {};
    tg_mtproto_rpc_result answer;
    // A history page starts below `offset_id`, and -1 moves it up by one message. For message 500
    // the page would hold 499, and with the shift it holds 500. If 500 is gone, a neighbour may
    // come instead, which is why the id is given again when the keyboard is taken out.
    const tg_outcome outcome =
        session.ask(answer, "messages.getHistory (buttons)", tg_mtproto_build_messages_get_history, session.open.chat,
                    tg_history_page{.offset_id = message_id, .add_offset = -1, .limit = 1});
    if (outcome == tg_outcome::answered)
        session.keyboard = tg_mtproto_keyboard_want(answer, message_id);
    tg_gui_log(!session.keyboard.buttons.empty() ? "keys: buttons read"
               : outcome == tg_outcome::answered ? "keys: the message has no buttons now"
                                                 : "keys: the message could not be read again");
    return outcome;
}

tg_key_answer tg_gui_session_key_press(tg_session& session, std::size_t place)
{
    const tg_bot_keyboard& keyboard = session.keyboard;
    tg_key_answer answer;
    // A place outside the list sends nothing and leaves the answer at `failed`.
    if (place < keyboard.buttons.size())
        answer = press(session, keyboard.message_id, keyboard.buttons[place]);
    tg_gui_log(answer.end == tg_key_end::failed       ? "keys: the press failed"
               : answer.end == tg_key_end::not_served ? "keys: a button not served"
                                                      : "keys: a button pressed");
    return answer;
}
