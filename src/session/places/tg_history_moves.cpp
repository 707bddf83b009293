// About in the open chat's history.
#include <algorithm>
#include <utility>

#include "tg_log.hpp"
#include "tg_open_chat.hpp"
#include "tg_place_page.hpp"

namespace {

constexpr std::uint32_t page_length = 30;
// Ten pages of 30 are 300 messages, so even 256 hidden ones in a row are passed before the search
// for older ones gives up.
constexpr int most_hidden_pages = 10;  // 256 messages can be hidden
constexpr std::int64_t day_seconds = 86400;

bool can_move(const tg_session& session)
{
    return session.open.chat && session.state() != nullptr;
}

// The first message of the day that begins then, or of a later one: nothing when there is none.
tg_outcome find_from(tg_session& session, std::uint32_t date, std::uint32_t& id)
{
    // Telegram lists messages from newest to oldest, beginning below the offset date. An
    // add_offset of -1 moves one step towards the newer ones, so the single message asked for is
    // the first one at or after the date. Where there is none, an older message may come instead,
    // which the comparison below sorts out.
    tg_place_page page;
    const tg_outcome outcome = page.fetch(session, {.offset_date = date, .add_offset = -1, .limit = 1});
    const std::span messages = page.messages();
    const auto first =
        std::ranges::find_if(messages, [date](const tg_message_record& each) { return each.date >= date; });
    id = first != messages.end() ? first->id : 0;
    return outcome;
}

// In a forum, a message may stand in another topic than the open one.
void open_topic_with(tg_session& session, std::uint32_t id)
{
    static tg_message_record message;
    tg_open_place& open = session.open;
    // Nothing to look up outside a forum, within comments, or when the message is already among
    // the rows.
    if (!open.is_forum || open.is_thread || tg_gui_driver_index_of(session.window->state, id) != tg_gui_none)
        return;
    tg_mtproto_rpc_result answer;
    // The page begins below its offset, so message 500 is asked for with 501. If it was deleted,
    // an older one comes in its place and isn't found under the id. Then the topic stays as it is
    // and the caller goes on in it.
    if (session.ask(answer, "messages.getHistory (topic)", tg_mtproto_build_messages_get_history, open.chat,
                    tg_history_page{.offset_id = id + 1, .limit = 1}) != tg_outcome::answered ||
        !tg_mtproto_find_message_text(answer, open.chat, id, message))
        return;
    // A message without a topic id belongs to the general topic.
    const std::uint32_t topic = message.topic_id != 0 ? message.topic_id : tg_general_topic;
    if (topic != open.topic)
        tg_gui_session_topic_open(session, topic);
}

}  // namespace

std::optional<std::size_t> tg_gui_session_load_older(tg_session& session, tg_when_full when_full)
{
    if (!can_move(session) || session.window->state.messages.count == 0)
        return {};
    tg_gui_chat_driver& driver = *session.window;
    std::uint32_t oldest = session.window->state.messages.rows().front().id;
    // Without an id there is no point to go back from: an offset of 0 would ask for the newest
    // messages.
    if (oldest == 0)
        return {};
    tg_gui_log("load_older: start");
    // While this is set, it counts the rows put in above the others. Both settings go back to
    // their former values on every way out of the function.
    const tg_restore_at_scope_end place(driver.insertion, std::optional<std::size_t>(0));
    const tg_restore_at_scope_end room(driver.older_page, when_full == tg_when_full::drop_newest);
    tg_outcome outcome = tg_outcome::answered;
    // The user may have hidden all of a page. That isn't the chat's beginning.
    for (int pages = 0; pages < most_hidden_pages && oldest != 0 && driver.insertion == 0U; ++pages) {
        tg_place_page page;
        outcome = page.fetch(session, {.offset_id = oldest, .limit = page_length});
        if (outcome != tg_outcome::answered)
            break;
        page.show(session, driver);
        // The next page begins where this one ended, also when all of it was hidden. A 0 here ends
        // the loop.
        oldest = page.oldest_id();
    }
    tg_gui_log("load_older: done");
    // The count is read for the return value before the guards restore it.
    return outcome == tg_outcome::answered ? driver.insertion : std::nullopt;
}

tg_jump tg_gui_session_jump_to_message(tg_session& session, std::uint32_t id)
{
    if (!can_move(session) || id == 0)
        return tg_jump::failed;
    constexpr std::int32_t newer = 15;
    tg_gui_log("jump_to_message: start");
    // Has to come before the page is fetched, since opening another topic changes the open place
    // and its rows.
    open_topic_with(session, id);
    tg_place_page page;
    // Half of the page lies on each side. For message 500 the offset of -15 gives 500 itself with
    // up to 14 newer ones, and the limit of 30 leaves room for 15 older ones.
    const tg_outcome outcome = page.fetch(session, {.offset_id = id, .add_offset = -newer, .limit = page_length});
    tg_gui_log("jump_to_message: done");
    if (outcome != tg_outcome::answered)
        return tg_jump::failed;
    // Only a whole page can show that the message doesn't exist. With an incomplete one, its
    // absence proves nothing.
    const tg_jump missing = page.is_whole() ? tg_jump::not_there : tg_jump::failed;
    if (page.messages().empty())
        return missing;

    // The old rows go only now that there are others to show, so a jump that fails earlier doesn't
    // empty the transcript.
    tg_gui_session_clear_rows(session);
    page.show(session, session.front);
    tg_gui_transcript& messages = session.window->state.messages;
    // The newest one that was known may have been deleted.
    const auto newer_ones = std::ranges::count_if(page.messages(), [id](const auto& each) { return each.id >= id; });
    // A limit of 30 gives (30 + 1) / 2 = 15 places for the message and newer ones. If fewer than
    // 15 are filled in a whole page, nothing newer exists, and the transcript isn't marked as cut
    // even if the newest known id is higher.
    const bool reaches_end = page.is_whole() && std::cmp_less(newer_ones, (page.limit() + 1) / 2);
    messages.newer_cut = !reaches_end && page.newest_id() < session.open.newest_id;
    session.open.newest_id = std::max(session.open.newest_id, page.newest_id());
    messages.more_older = true;
    // Looked up among the rows and not in the page, because a message that came may be hidden and
    // have no row.
    messages.selected = tg_gui_driver_index_of(session.window->state, id);
    messages.jump = messages.selected != tg_gui_none;
    return messages.jump ? tg_jump::found : missing;
}

tg_jump tg_gui_session_jump_to_date(tg_session& session, const tg_civil_date& date)
{
    const std::int64_t midnight = session.server_moment(tg_later_days(date) * day_seconds);
    std::uint32_t id = 0;
    // The range is checked before the cast, as Telegram's dates have 32 bits and a day outside
    // them would wrap to another one.
    if (!can_move(session) || midnight <= 0 || midnight > UINT32_MAX)
        return tg_jump::failed;
    if (find_from(session, static_cast<std::uint32_t>(midnight), id) != tg_outcome::answered) {
        tg_gui_log("date: Telegram did not say what was written that day");
        return tg_jump::failed;
    }
    if (id == 0) {
        tg_gui_log("date: nothing from that day on");
        return tg_jump::not_there;
    }
    tg_gui_log("date: the first message from that day found");
    // A not_there from the jump would mean that nothing was written from that day on, but a
    // message has just been found. So it becomes a failure.
    return tg_gui_session_jump_to_message(session, id) == tg_jump::found ? tg_jump::found : tg_jump::failed;
}
