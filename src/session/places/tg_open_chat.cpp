#include "tg_open_chat.hpp"

#include "tg_chat_list.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_place_page.hpp"

namespace {

void clear_messages(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    state->messages.count = 0;
    state->messages.selected = tg_gui_none;
    ++state->messages.changes;
    state->messages.jump = state->messages.newer_cut = false;
    state->messages.new_below = 0;
    state->reply = {};
    tg_gui_driver_reset_read_outbox(*state);
}

// Who is there, and by what name.
tg_open_place place_of(tg_session& session, const tg_peer& chat)
{
    tg_open_place place{.chat = tg_gui_session_peer(session, chat)};
    if (chat.kind == tg_peer_kind::self)
        place.label = tg_locale_utf8(tg_str(1786, "Saved Messages"));
    else if (const tg_peer_cache_entry* const known = session.known.find(chat))
        place.label = known->label();
    return place;
}

}  // namespace

void tg_gui_session_open_chat(tg_session& session, const tg_peer& chat, const tg_place_wish&)
{
    tg_gui_log("open_chat: start");
    clear_messages(session);
    session.open = place_of(session, chat);
    tg_place_page page;
    if (page.fetch(session, {.limit = 60}) == tg_outcome::answered) {
        page.show(session, session.front);
        session.open.newest_id = page.newest_id();
        if (tg_gui_state* const state = session.state())
            state->messages.more_older = static_cast<std::uint32_t>(state->messages.count) < page.total();
    }
    tg_gui_log("open_chat: done");
}
