/*
 * Asks Telegram to translate one message of the open chat into the language that the current
 * catalog names, and gives the text to the caller.
 */
#include "tg_translation.hpp"

#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_message_requests.hpp"

tg_outcome tg_gui_session_translate(tg_session& session, std::uint32_t message_id, tg_message_text& text)
{
    text.clear();
    // Each catalog names its own language.
    const std::string_view language = tg_locale_utf8(tg_str(1830, "en"));
    tg_mtproto_rpc_result answer;
    tg_outcome outcome = session.ask(answer, "messages.translateText", tg_mtproto_build_messages_translate_message,
                                     session.open.chat, message_id, language);
    // `answered` promises a translation that could be parsed, so an unreadable answer becomes
    // `no_answer`. The text was cleared first and doesn't keep an earlier message's translation.
    if (outcome == tg_outcome::answered && !tg_mtproto_parse_translate_result(answer, text))
        outcome = tg_outcome::no_answer;
    tg_gui_log(outcome == tg_outcome::answered  ? "translate: done"
               : outcome == tg_outcome::refused ? "translate: Telegram refused"
                                                : "translate: no answer");
    return outcome;
}
