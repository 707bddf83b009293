#include "tg_header_news.hpp"

#include <algorithm>

#include "tg_gui_text.hpp"
#include "tg_locale.hpp"
#include "tg_mentioning.hpp"
#include "tg_time.hpp"

namespace {

using header_line = tg_display_text<48>;

// --- who is typing ---

header_line name_of(const tg_session& session, const tg_typing_note& typing)
{
    header_line name;
    if (!typing.chat.is_group()) {
        tg_gui_driver_line_from_utf8(name, session.open.label);
        return name;
    }
    const std::span rows = session.window->state.messages.rows();
    const auto row = std::ranges::find_if(rows, [&typing](const tg_gui_message_row& each) {
        return !each.own && each.sender_peer == typing.sender && !each.sender.empty();
    });
    if (row != rows.end())
        name = row->sender;
    else
        tg_gui_driver_line_from_utf8(name, session.name_of(typing.sender));
    return name;
}

header_line activity_of(tg_session& session)
{
    std::optional<tg_typing_note>& typing = session.news.typing;
    if (typing && !typing->rest.runs())
        typing.reset();
    if (!typing || !session.is_open_chat(typing->chat))
        return {};
    const header_line name = name_of(session, *typing);
    if (name.empty() && !session.mentions.are_members_read) {
        tg_gui_session_ensure_members(session);
        // Meanwhile a message may have taken the note back.
        return activity_of(session);
    }
    if (name.empty())
        return header_line(tg_str(1777, "someone is typing..."));
    const std::string_view suffix = tg_str(1776, " is typing...");
    // A long translation leaves a name less room, or none.
    const std::size_t room = header_line::capacity() - std::min(header_line::capacity(), suffix.size());
    header_line line(name.view().substr(0, tg_cut_display::length(name, room)));
    line.append(suffix);
    return line;
}

// --- who is there ---

// Somebody whose time online is over has gone then.
tg_user_status status_now(const tg_session& session)
{
    tg_user_status status = session.open.status;
    if (status.presence == tg_presence::online && std::int64_t{status.time} <= session.server_time())
        status.presence = tg_presence::offline;
    return status;
}

header_line last_seen(const tg_session& session, std::uint32_t time)
{
    constexpr std::int64_t day = 86400;
    header_line line;
    if (time == 0)
        return line;
    const std::int64_t seen = session.local_time(time);
    const std::int64_t now = session.local_now();
    tg_plain_text<16> moment;
    if (seen / day == now / day) {
        tg_format(moment, "%02d:%02d", seen % day / 3600, seen % 3600 / 60);
        tg_format(line, tg_str(1441, "last seen at %s"), moment);
    } else {
        const tg_civil_date date = tg_later_civil(seen / day);
        tg_format(moment, "%02u/%02u", date.day, date.month);
        tg_format(line, tg_str(1442, "last seen on %s"), moment);
    }
    return line;
}

header_line presence_of(const tg_session& session)
{
    if (session.open.is_with_bot)
        return header_line(tg_str(1447, "bot"));
    const tg_user_status status = status_now(session);
    switch (status.presence) {
        case tg_presence::online:
            return header_line(tg_str(1440, "online"));
        case tg_presence::offline:
            return last_seen(session, status.time);
        case tg_presence::recently:
            return header_line(tg_str(1443, "last seen recently"));
        case tg_presence::last_week:
            return header_line(tg_str(1444, "last seen within a week"));
        case tg_presence::last_month:
            return header_line(tg_str(1445, "last seen within a month"));
        case tg_presence::never:
            return header_line(tg_str(1446, "last seen a long time ago"));
        case tg_presence::unknown:
            break;
    }
    return {};
}

bool is_with_person(const tg_session& session)
{
    return session.open.chat.kind == tg_peer_kind::user;
}

void take_statuses(tg_session& session)
{
    tg_open_place& open = session.open;
    for (const tg_changed_status& news : session.news.statuses.take()) {
        if (!is_with_person(session) || open.chat.id != news.user_id)
            continue;
        open.status = news.status;
        // Only some of the news say it.
        open.is_with_bot = open.is_with_bot || news.is_bot;
    }
}

void show(tg_gui_state& state, header_line& shown, const header_line& line)
{
    if (shown == line.view())
        return;
    shown = line;
    state.unpainted.header = true;
}

}  // namespace

void tg_refresh_header(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    take_statuses(session);
    show(*state, state->header.activity, activity_of(session));
    const bool is_known = session.open.is_with_bot || session.open.status.presence != tg_presence::unknown;
    if (is_with_person(session) && is_known)
        show(*state, state->header.subtitle, presence_of(session));
}

void tg_refresh_bot_start(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    // Where its messages couldn't be read, there may be some.
    const bool waits = is_with_person(session) && session.open.is_with_bot && state->messages.count == 0 &&
                       session.open.failure.empty();
    if (std::exchange(state->header.bot_to_start, waits) != waits)
        state->unpainted.all = true;
}
