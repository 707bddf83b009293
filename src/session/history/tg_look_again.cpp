#include "tg_look_again.hpp"

#include <algorithm>
#include <functional>

#include "tg_log.hpp"
#include "tg_message_news.hpp"
#include "tg_place_page.hpp"

namespace {

bool is_due(const tg_session& session)
{
    const tg_session_schedule& schedule = session.schedule;
    const bool has_gap = session.context.connected && schedule.looked_on != session.context.session.session_id;
    const bool is_silent = session.open.chat.kind == tg_peer_kind::channel && !schedule.look_again.runs();
    return session.news.place_stale || has_gap || is_silent;
}

// The newest first.
std::vector<std::uint32_t> shown_messages(const tg_gui_state& state)
{
    std::vector<std::uint32_t> ids;
    for (const tg_gui_message_row& row : state.messages.rows())
        if (row.id != 0)
            ids.push_back(row.id);
    std::ranges::sort(ids, std::greater());
    return ids;
}

// What a page lacks between its ends is gone, and below an empty one is nothing. Gives how many of them it reaches.
std::size_t note_gone(tg_session& session, const tg_place_page& page, std::span<const std::uint32_t> shown)
{
    const std::uint32_t end = page.oldest_id();
    const auto reached = std::ranges::find_if(shown, [end](std::uint32_t id) { return id < end; }) - shown.begin();
    for (const std::uint32_t id : shown.first(static_cast<std::size_t>(reached)))
        if (page.is_whole() && std::ranges::find(page.messages(), id, &tg_message_record::id) == page.messages().end())
            session.news.deletions.push_back(tg_place_of(session.open.chat, id));
    return static_cast<std::size_t>(reached);
}

bool read_again(tg_session& session)
{
    constexpr std::uint32_t page_length = 60;
    const std::vector<std::uint32_t> ids = shown_messages(session.window->state);
    for (std::span<const std::uint32_t> shown = ids; !shown.empty();) {
        tg_place_page page;
        if (page.fetch(session, {.offset_id = shown.front() + 1, .limit = page_length}) != tg_outcome::answered)
            return false;
        page.show(session, session.front, ids.back() - 1);
        shown = shown.subspan(std::max(note_gone(session, page, shown), std::size_t{1}));
    }
    std::uint32_t count = 0;
    return !tg_wants_older(session) || tg_show_newest(session, count) == tg_outcome::answered;
}

}  // namespace

void tg_look_again(tg_session& session)
{
    // What a console has printed stays there.
    if (session.window == nullptr || !session.open.is_chosen() || session.open.has_ended || !is_due(session) ||
        !read_again(session))
        return;
    tg_has_looked(session);
    session.pinned.read_again();
    // Its other topics may have changed, too.
    if (session.open.is_forum)
        session.window->state.sidebar.topics_need_refresh = true;
    tg_show_pushed(session);
    tg_apply_deletions(session);
    tg_gui_log("hist: looked again at what is shown");
}

void tg_has_looked(tg_session& session)
{
    constexpr std::int64_t pause = 60;
    session.news.place_stale = false;
    session.schedule.looked_on = session.context.session.session_id;
    session.schedule.look_again.start(pause);
}
