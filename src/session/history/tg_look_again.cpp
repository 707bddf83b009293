#include "tg_look_again.hpp"

#include <algorithm>
#include <functional>

#include "tg_log.hpp"
#include "tg_message_news.hpp"
#include "tg_place_page.hpp"

namespace {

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

tg_outcome read_shown(tg_session& session)
{
    constexpr std::uint32_t page_length = 60;
    const std::vector<std::uint32_t> ids = shown_messages(session.window->state);
    for (std::span<const std::uint32_t> shown = ids; !shown.empty();) {
        tg_place_page page;
        const tg_outcome outcome = page.fetch(session, {.offset_id = shown.front() + 1, .limit = page_length});
        if (outcome != tg_outcome::answered)
            return outcome;
        page.show(session, session.front, ids.back() - 1);
        shown = shown.subspan(std::max(note_gone(session, page, shown), std::size_t{1}));
    }
    std::uint32_t count = 0;
    // What was never read comes with the next poll, which also takes back that it failed.
    return session.open.newest_id != 0 && tg_wants_older(session) ? tg_show_newest(session, count)
                                                                  : tg_outcome::answered;
}

}  // namespace

void tg_look_again(tg_session& session)
{
    constexpr std::int64_t silence = 60;
    // What a console has printed stays there.
    if (session.window == nullptr || !session.wishes.messages || !session.open.is_chosen() || session.open.has_ended)
        return;
    session.read_on_each_connection(tg_reading::shown);
    if (session.open.chat.kind == tg_peer_kind::channel &&
        !session.readings[tg_reading::shown].was_read_within(silence))
        session.read_again(tg_reading::shown);
    if (session.read_when_due(tg_reading::shown, read_shown) != tg_reading_end::read)
        return;
    // A forum's other topics may have changed, too.
    session.read_again(tg_reading::pinned, tg_reading::topics);
    tg_apply_deletions(session);
    tg_gui_log("hist: looked again at what is shown");
}
