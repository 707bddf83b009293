/*
 * Turns the service's error words into short lines for the user. Codes that carry a number of
 * seconds are tried first, then the table of fixed names; a word found in neither gives an empty
 * line, and the callers decide what stands in for it. The reason alone is cut out of the finished
 * line, so both ways of saying it share one set of texts.
 */
#include "tg_send_failure.hpp"

#include <algorithm>
#include <array>

#include "tg_ask.hpp"
#include "tg_format.hpp"
#include "tg_locale.hpp"
#include "tg_scan.hpp"

namespace {

struct send_error {
    std::string_view name;
    std::uint32_t text;
    const char* english;
};
// Names are compared whole, so a code with a number at its end can't be found here. Names with the
// same number carry the same English words, and these have to be changed together.
constexpr std::array send_errors{
    send_error{"CHAT_WRITE_FORBIDDEN", 1417, "you cannot write in this chat"},
    send_error{"USER_BANNED_IN_CHANNEL", 1417, "you cannot write in this chat"},
    send_error{"CHAT_RESTRICTED", 1417, "you cannot write in this chat"},
    send_error{"CHAT_SEND_PLAIN_FORBIDDEN", 1417, "you cannot write in this chat"},
    send_error{"CHAT_GUEST_SEND_FORBIDDEN", 1417, "you cannot write in this chat"},
    send_error{"CHAT_SEND_MEDIA_FORBIDDEN", 2552, "this chat takes no files"},
    send_error{"CHAT_SEND_DOCS_FORBIDDEN", 2552, "this chat takes no files"},
    send_error{"CHAT_SEND_PHOTOS_FORBIDDEN", 2553, "this chat takes no photos"},
    send_error{"CHAT_SEND_STICKERS_FORBIDDEN", 2554, "this chat takes no stickers"},
    send_error{"CHAT_SEND_GIFS_FORBIDDEN", 2555, "this chat takes no GIFs"},
    send_error{"CHAT_SEND_POLL_FORBIDDEN", 2556, "this chat takes no polls"},
    send_error{"CHAT_ADMIN_REQUIRED", 1418, "only the admins can write here"},
    send_error{"CHANNEL_PRIVATE", 1419, "you are not in this chat any more"},
    send_error{"PRIVACY_PREMIUM_REQUIRED", 1420, "only their contacts can write"},
    send_error{"USER_IS_BLOCKED", 1421, "this person has blocked you"},
    send_error{"YOU_BLOCKED_USER", 1422, "you have blocked this person"},
    send_error{"PEER_FLOOD", 1423, "Telegram limits your new chats now"},
    send_error{"INPUT_USER_DEACTIVATED", 1424, "this account was deleted"},
    send_error{"USER_DEACTIVATED", 1424, "this account was deleted"},
    send_error{"MESSAGE_TOO_LONG", 1425, "the message is too long"},
    send_error{"MESSAGE_EMPTY", 1426, "the message is empty"},
    send_error{"ENTITY_BOUNDS_INVALID", 1427, "Telegram refused the formatting"},
    send_error{"ENTITIES_TOO_LONG", 1427, "Telegram refused the formatting"},
    send_error{"TOPIC_NOT_CHOSEN", 1428, "choose a topic in the list first"},
    send_error{"TOPIC_CLOSED", 1429, "this topic is closed"},
    send_error{"TOPIC_DELETED", 1430, "this topic was deleted"},
};

}  // namespace

tg_display_text<80> tg_refusal_line(std::string_view refusal)
{
    tg_display_text<80> line;
    // "SLOWMODE_WAIT_30" becomes "wait 30 s"; a number that can't be read becomes 0.
    if (tg_take_piece(refusal, "SLOWMODE_WAIT_"))
        tg_format(line, tg_str(1431, "Not sent: slow mode, wait %lu s"), tg_parse_decimal_ulong(refusal).value_or(0));
    else if (const auto seconds = tg_forced_wait(refusal))
        tg_format(line, tg_str(1432, "Not sent: too many messages, wait %lu s"), *seconds);
    else if (const auto* const known = std::ranges::find(send_errors, refusal, &send_error::name);
             known != send_errors.end())
        tg_format(line, tg_str(1364, "Not sent: %s"), tg_str(known->text, known->english));
    return line;
}

// "TOPIC_CLOSED" gives "Not sent: this topic is closed", of which "this topic is closed" is left.
// Only the first colon counts, and a line without one stays whole, because `npos + 1` is 0.
tg_display_text<80> tg_refusal_reason(std::string_view refusal)
{
    const tg_display_text<80> line = tg_refusal_line(refusal);
    // In any language it stands behind the colon.
    return tg_display_text<80>(line.empty() ? refusal : tg_trimmed(line.view().substr(line.view().find(':') + 1)));
}

tg_display_text<80> tg_gui_send_failure_line(tg_gui_send_end end, std::string_view error)
{
    // This comes before any look at `error`: the message may have arrived, and "Not sent" would
    // invite the user to send it twice.
    if (end == tg_gui_send_end::unconfirmed)
        return tg_display_text<80>(tg_str(1346, "Not confirmed: check the chat before resending"));
    // Otherwise an empty word would leave nothing behind the colon.
    if (error.empty())
        return tg_display_text<80>(tg_str(1347, "Not sent: no answer from Telegram"));
    tg_display_text<80> line = tg_refusal_line(error);
    // The unknown word is shown as it is, but no more than 36 bytes of it.
    if (line.empty())
        tg_format(line, tg_str(1363, "Not sent: %.36s"), error);
    return line;
}
