/*
 * Turns a typed moment into a date for Telegram, and lists, sends or discards the messages that
 * wait in the open chat. Times are checked and shown by the user's clock, and converted where they
 * go to Telegram or come from it. The list has to be read before one of its messages is acted on,
 * since tg_gui_session_later_act() looks the id up there and compares the chat it was read for.
 */
#include "tg_scheduled.hpp"

#include <algorithm>

#include "tg_gui_text.hpp"
#include "tg_history_requests.hpp"
#include "tg_log.hpp"
#include "tg_message_requests.hpp"
#include "tg_time.hpp"

namespace {

constexpr std::int64_t minute = 60;
constexpr std::int64_t year = 365 * 86400;

}  // namespace

tg_later_check tg_gui_session_later_when(const tg_session& session, std::string_view typed, tg_later_moment& moment)
{
    const std::int64_t now = session.local_now();
    const std::optional<tg_later_time> time = tg_later_parse(typed, now);
    // Anything typed behind the time makes it invalid: "28/11 21:30 x" is no time.
    if (!time || !time->rest.empty())
        return tg_later_check::no_time;
    // Both ends are allowed: 60 seconds ahead passes, 59 doesn't, and neither does more than 365
    // days.
    if (time->local_seconds < now + minute || time->local_seconds > now + year)
        return tg_later_check::out_of_range;
    moment.date = static_cast<std::uint32_t>(session.server_moment(time->local_seconds));
    moment.shown = tg_gui_session_later_time(session, time->local_seconds);
    return tg_later_check::ok;
}

tg_plain_text<24> tg_gui_session_later_time(const tg_session& session, std::int64_t local_seconds)
{
    constexpr std::int64_t day = 86400;
    constexpr std::size_t date_length = 5;
    const tg_plain_text<12> text = tg_later_when_text(local_seconds);
    // Half a minute is added first, so 31/12 23:59:30 already counts as the new year.
    const int year = tg_later_civil((local_seconds + minute / 2) / day).year;
    tg_plain_text<24> time(text);
    if (year != tg_later_civil(session.local_now() / day).year)
        tg_format(time, "%s/%d%s", text.view().substr(0, date_length), year, text.view().substr(date_length));
    return time;
}

tg_plain_text<8> tg_gui_session_later_suggest(const tg_session& session)
{
    constexpr std::int64_t ahead = 60 * minute;
    constexpr std::int64_t step = 5 * minute;
    constexpr std::size_t date_length = 6;
    // Rounded down to five minutes, then an hour is added: 14:03 gives 15:00, and 14:59 gives
    // 15:55. The date and its space, six characters, are cut off below.
    const tg_plain_text<12> text = tg_later_when_text(session.local_now() / step * step + ahead);
    return tg_plain_text<8>(text.view().substr(date_length));
}

tg_outcome tg_gui_session_later_list(tg_session& session)
{
    // Shared by all calls and overwritten for each message; the entries keep just the id, the date
    // and one line of text.
    static tg_message_record message;
    tg_session_lists& lists = session.lists;
    lists.scheduled.clear();
    // Set before the request, so that after a failure the list is empty and still belongs to this
    // chat.
    lists.scheduled_in = session.open.chat;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.ask(answer, "messages.getScheduledHistory",
                                           tg_mtproto_build_messages_get_scheduled_history, session.open.chat);
    if (outcome != tg_outcome::answered) {
        if (outcome == tg_outcome::refused)
            tg_gui_log("later: Telegram refused the list, %.40s", session.refusal());
        else
            tg_gui_log("later: the list was not read, rc=%d", static_cast<int>(outcome));
        return outcome;
    }
    tg_message_walk walk(answer);
    // Telegram gives the last one first.
    for (tg_peer chat; tg_mtproto_next_message_text(walk, message, chat);) {
        if (message.id == 0)
            continue;
        tg_scheduled_message& entry = lists.scheduled.emplace_back();
        entry.id = message.id;
        entry.date = message.date;
        tg_gui_line_of(entry.text, message.text);
    }
    // Puts the next one first. Those with the same date stay in the order of the answer.
    std::ranges::stable_sort(lists.scheduled, {}, &tg_scheduled_message::date);
    return outcome;
}

tg_utf8_text<80> tg_gui_session_later_line(const tg_session& session, const tg_scheduled_message& message)
{
    tg_utf8_text<80> line;
    tg_format(line, "%s  %s", tg_gui_session_later_time(session, session.local_time(message.date)), message.text);
    return line;
}

tg_outcome tg_gui_session_later_act(tg_session& session, std::uint32_t message_id, tg_later_act act)
{
    std::vector<tg_scheduled_message>& list = session.lists.scheduled;
    const auto message = std::ranges::find(list, message_id, &tg_scheduled_message::id);
    // Another chat may have been opened since, where this id is another message's.
    if (message == list.end() || session.lists.scheduled_in != session.open.chat)
        return tg_outcome::failed;
    const tg_outcome outcome = session.tell("messages.scheduled", tg_mtproto_build_messages_scheduled_act,
                                            act == tg_later_act::send_now, session.open.chat, message_id);
    // One that had left already goes from the list too, though the caller still gets the refusal.
    // After a lost answer it stays, as nobody knows what became of it.
    if (outcome == tg_outcome::answered || tg_gui_session_later_had_gone(session))
        list.erase(message);
    return outcome;
}

bool tg_gui_session_later_had_gone(const tg_session& session)
{
    // Goes by the session's last refusal, so it has to be asked before another request is made.
    return session.refusal() == "MESSAGE_ID_INVALID";
}
