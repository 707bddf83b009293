/*
 * Fetches profile pictures, one request for each, and writes them to the avatar store. A fetch
 * passes the pictures that were tried or are stored, checks whether the data centre can be reached
 * now, asks for a single part and saves it. What was tried, which data centres the list has met
 * and which one waits are kept in the session's avatars. A first contact that the open chat needs
 * is only noted there; the deferred run later repeats the fetch with may_meet set.
 */
#include "tg_avatars.hpp"

#include <algorithm>

#include "tg_ask.hpp"
#include "tg_avatar_store.hpp"
#include "tg_file.hpp"
#include "tg_file_answer.hpp"
#include "tg_file_context.hpp"
#include "tg_file_requests.hpp"
#include "tg_foreign_channel.hpp"
#include "tg_guard.hpp"
#include "tg_known_chats.hpp"
#include "tg_log.hpp"
#include "tg_mtproto_quiet_stream.hpp"
#include "tg_photos.hpp"
#include "tg_transfers.hpp"

namespace {

// When 64 peers are noted, a new one is no longer remembered, though a known peer can still get a
// new photo id.
constexpr std::size_t most_tried = 64;
// An answer that fills the part is thrown away: 65535 bytes are saved, 65536 are not.
constexpr std::uint32_t part_size = 65536;

bool was_tried(const tg_session_avatars& avatars, std::uint64_t peer_id, const tg_profile_photo& photo)
{
    // The photo's id is compared too, so a peer that was tried with photo 100 is tried again when
    // it has photo 101.
    const auto last = avatars.tried.find(peer_id);
    return last != avatars.tried.end() && last->second == photo.id;
}

void note_tried(tg_session_avatars& avatars, std::uint64_t peer_id, const tg_profile_photo& photo)
{
    if (avatars.tried.size() < most_tried || avatars.tried.contains(peer_id))
        avatars.tried[peer_id] = photo.id;
}

void leave_for_window(tg_session_avatars& avatars, std::uint32_t dc)
{
    // There is room for one data centre; a later one takes the place of the earlier.
    avatars.waiting_dc = dc;
    tg_gui_log("avatar: first contact with its DC left for the window");
}

// Whether the picture can be asked for now. A running transfer needs the connection to the other data centre.
bool can_reach(tg_session& session, std::uint32_t dc, tg_first_contact first_contact)
{
    tg_session_avatars& avatars = session.avatars;
    // The account's own data centre needs no other connection, so this comes before the question
    // about a running transfer.
    if (!tg_is_foreign(session, dc))
        return true;
    if (tg_gui_session_transfer_busy(session))
        return false;
    if (avatars.may_meet || !tg_gui_session_needs_first_contact(dc))
        return true;
    if (first_contact == tg_first_contact::deferred)
        leave_for_window(avatars, dc);
    return false;
}

tg_outcome ask(tg_session& session, const tg_input_peer& peer, const tg_profile_photo& photo,
               tg_mtproto_rpc_result& answer)
{
    const tg_file_part part{0, part_size};
    if (!tg_is_foreign(session, photo.dc))
        return session.ask(answer, "upload.getFile(avatar)", tg_mtproto_build_upload_get_peer_photo, peer, photo.id,
                           part);
    const tg_mtproto_quiet_stream quiet(session.log);
    tg_mtproto_request_target where;
    // Without may_meet the channel is set up with a key from before or not at all, so that no
    // caller waits for a new one by surprise.
    const tg_foreign_key key = session.avatars.may_meet ? tg_foreign_key::as_needed : tg_foreign_key::only_old;
    if (!tg_gui_session_setup_foreign_channel(session.target, photo.dc, where, quiet, key))
        return tg_outcome::failed;
    const tg_request<96> request(tg_mtproto_build_upload_get_peer_photo, peer, photo.id, part);
    return tg_ask(where, request, answer, {quiet, "mtproto upload.getFile(avatar)"});
}

bool save(const tg_mtproto_rpc_result& answer, std::uint64_t peer_id, std::uint64_t photo_id)
{
    tg_fetched_part part;
    // A whole part may be only the beginning.
    return tg_mtproto_parse_upload_file(answer, part) == tg_mtproto_tl_status::ok && !part.is_elsewhere &&
           !part.bytes.empty() && part.bytes.size() < part_size && tg_avatar_write(peer_id, photo_id, part.bytes);
}

// False for a data centre that shouldn't be asked now, for the list.
bool may_ask_for_list(tg_session& session, std::uint32_t dc, bool may_meet)
{
    // The list makes at most eight first contacts, and no second one with a data centre that is
    // still in `met`.
    constexpr std::size_t most_met = 8;
    std::vector<std::uint32_t>& met = session.avatars.met;
    if (!tg_is_foreign(session, dc) || dc == tg_gui_session_foreign_dc())
        return true;
    // Photos would lose their connection.
    if (!may_meet || tg_gui_session_photo_pending(session))
        return false;
    // A data centre whose key file is there costs no first contact, so it isn't counted in `met`.
    if (!tg_gui_session_needs_first_contact(dc))
        return true;
    if (met.size() == most_met || std::ranges::find(met, dc) != met.end())
        return false;
    // Noted before the attempt: if the contact fails, the next rows from the same data centre
    // don't bring on another.
    met.push_back(dc);
    tg_gui_log("avatar: first contact with a datacenter, for the list");
    return true;
}

}  // namespace

void tg_gui_session_set_avatars(tg_session& session, bool on)
{
    session.wishes.avatars = on;
}

bool tg_gui_session_needs_first_contact(std::uint32_t dc)
{
    if (dc == tg_gui_session_foreign_dc())
        return false;
    tg_plain_text<48> key_file;
    tg_format(key_file, "data/telegram-auth-dc%lu.bin", dc);
    // Tells only that the file can be read. Whether the data centre still accepts the key shows
    // when it is used, and the fetch has a branch for that.
    return !tg_file_is_readable(key_file.c_str());
}

bool tg_gui_session_fetch_avatar(tg_session& session, const tg_peer& peer, tg_first_contact first_contact)
{
    tg_session_avatars& avatars = session.avatars;
    const std::uint64_t id = session.peer_in(peer).id;
    const tg_profile_photo* const known = tg_mtproto_avatar_lookup(id);
    if (!session.is_open || !session.wishes.avatars || id == 0 || known == nullptr || known->id == 0 ||
        was_tried(avatars, id, *known))
        return false;
    // A copy, so that the id and data centre stay the same whatever happens to the looked-up
    // record during the request.
    const tg_profile_photo photo = *known;
    if (tg_avatar_is_there(id, photo.id)) {
        // Noted as tried, so the next call ends before it looks in the store.
        note_tried(avatars, id, photo);
        return false;
    }
    // Leaves before the picture is noted, so it can be tried again once the data centre is within
    // reach.
    if (!can_reach(session, photo.dc, first_contact))
        return false;
    // Noted before the request, so a failure isn't repeated at each call. The two branches below
    // that take the note back are the exceptions.
    note_tried(avatars, id, photo);
    const tg_input_peer whom = tg_gui_session_peer(session, peer);
    tg_mtproto_rpc_result answer;
    if (whom && ask(session, whom, photo, answer) == tg_outcome::answered && save(answer, id, photo.id)) {
        session.front.on_avatar(session.peer_in(peer));
    } else if (first_contact == tg_first_contact::deferred && !avatars.may_meet && tg_is_foreign(session, photo.dc) &&
               tg_gui_session_foreign_dc() == 0) {
        // The key from the last time is forgotten there.
        avatars.tried.erase(id);
        // The note had to go first: the deferred run makes the same fetch again, and it would stop
        // at was_tried.
        leave_for_window(avatars, photo.dc);
    } else if (tg_net_break_requested()) {
        // The user has something better to do than to wait for it. It may come later.
        avatars.tried.erase(id);
        // The data centre is forgotten as well, or the list would refuse to contact it a second
        // time.
        std::erase(avatars.met, photo.dc);
    }
    return true;
}

bool tg_gui_session_prefetch_list_avatar(tg_session& session, bool may_meet)
{
    constexpr std::size_t most_rows = 30;
    tg_session_avatars& avatars = session.avatars;
    const tg_gui_state* const state = session.state();
    // With the notes full, a picture that fails couldn't be remembered, and the same row would be
    // asked for at each call.
    if (!session.is_open || state == nullptr || !session.wishes.avatars || tg_gui_session_transfer_busy(session) ||
        state->sidebar.lists_found() || avatars.tried.size() >= most_tried)
        return false;
    const std::span rows = state->chats.rows();
    for (const tg_gui_chat_row& row : rows.first(std::min(rows.size(), most_rows))) {
        const tg_profile_photo* const photo =
            row.kind == tg_row_kind::chat ? tg_mtproto_avatar_lookup(row.peer.id) : nullptr;
        if (photo == nullptr || was_tried(avatars, row.peer.id, *photo) ||
            !may_ask_for_list(session, photo->dc, may_meet))
            continue;
        // may_ask_for_list has already decided about the contact, so can_reach must not refuse it.
        // The old value comes back when the scope ends.
        const tg_restore_at_scope_end contact(avatars.may_meet, true);
        // False means that nothing was asked, for instance because the picture is already stored,
        // and the next row gets its turn.
        if (tg_gui_session_fetch_avatar(session, row.peer, tg_first_contact::never))
            return true;
    }
    return false;
}

bool tg_gui_session_deferred_contact(const tg_session& session)
{
    return session.is_open && session.wishes.avatars && session.avatars.waiting_dc != 0 &&
           !tg_gui_session_transfer_busy(session);
}

void tg_gui_session_run_deferred_contact(tg_session& session)
{
    if (!tg_gui_session_deferred_contact(session))
        return;
    tg_gui_log("avatar: deferred first contact start");
    // Cleared before the fetch. With may_meet set, the fetch doesn't leave the contact for later
    // again, so one run can't bring on the next without end.
    session.avatars.waiting_dc = 0;
    {
        const tg_restore_at_scope_end contact(session.avatars.may_meet, true);
        // Takes the chat that is open by now, which may be another than the one that made the data
        // centre wait.
        tg_gui_session_fetch_avatar(session, session.chat_with(session.open.chat), tg_first_contact::deferred);
    }
    tg_gui_log("avatar: deferred first contact done");
}
