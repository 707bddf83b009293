// One photo after the other, a request at a time.
#include <algorithm>

#include "tg_ask.hpp"
#include "tg_checksum.hpp"
#include "tg_file.hpp"
#include "tg_file_answer.hpp"
#include "tg_file_context.hpp"
#include "tg_file_requests.hpp"
#include "tg_foreign_channel.hpp"
#include "tg_guard.hpp"
#include "tg_log.hpp"
#include "tg_mtproto_quiet_stream.hpp"
#include "tg_photo_queue.hpp"
#include "tg_photo_sizes.hpp"
#include "tg_scan.hpp"
#include "tg_transfers.hpp"

namespace {

// Each request asks for this much, starting at what has arrived so far. A photo of 150000 bytes
// comes as 65536, 65536 and 18928 bytes, so only its last part may be shorter.
constexpr std::uint32_t part_size = 65536;
constexpr std::uint32_t usual_pause = 20;  // in seconds

tg_picture_path path_of(const tg_wanted_photo& wanted)
{
    return tg_gui_session_photo_cache_path(wanted.photo.id, wanted.use);
}

bool is_inline(const tg_wanted_photo& wanted)
{
    return wanted.use == tg_photo_use::transcript;
}

void log_progress(std::string_view what, const tg_photo_fetch& fetch)
{
    tg_gui_log("photo: %s %lu/%lu", what, fetch.done, fetch.wanted.photo.display.bytes);
}

// --- which one is next ---

enum class urgency { needs_login, usual, opened };
// take_next() compares these values, so the order in the enum is the ranking. A foreign data
// centre counts as usual while the foreign channel already belongs to it, since its photos need no
// new login then.
urgency urgency_of(const tg_session& session, const tg_wanted_photo& wanted)
{
    const std::uint32_t dc = wanted.photo.dc;
    return !is_inline(wanted)                                                 ? urgency::opened
           : !tg_is_foreign(session, dc) || dc == tg_gui_session_foreign_dc() ? urgency::usual
                                                                              : urgency::needs_login;
}

// What the user opened comes first. Another data centre takes a new login, and so its turn comes when no other photo
// is left. Among equals it's the newest wish: that is what he looks at now.
tg_wanted_photo take_next(tg_session& session)
{
    std::vector<tg_wanted_photo>& wanted = session.photos.wanted;
    // max_element() returns the first of equal ones, and going backwards makes that the newest.
    // With A opened, B usual and C opened, queued in this order, the turns are C, A, B. The queue
    // must not be empty, as `next` is read at once.
    const auto next = std::max_element(wanted.rbegin(), wanted.rend(), [&session](const auto& one, const auto& other) {
        return urgency_of(session, one) < urgency_of(session, other);
    });
    tg_wanted_photo taken = *next;
    // base() of a reverse iterator points one element behind it, so the next one is needed to
    // erase the photo that was just copied.
    wanted.erase(std::next(next).base());
    return taken;
}

bool is_still_wanted(const tg_session& session, const tg_wanted_photo& wanted)
{
    return (session.wishes.inline_photos || !is_inline(wanted)) && !tg_file_is_readable(path_of(wanted).c_str()) &&
           !tg_is_undecodable(session.photos, wanted);
}

bool begin_next(tg_session& session)
{
    tg_session_photos& photos = session.photos;
    while (!photos.wanted.empty()) {
        const tg_wanted_photo wanted = take_next(session);
        if (!is_still_wanted(session, wanted))
            continue;
        photos.fetch = std::make_unique<tg_photo_fetch>();
        tg_photo_fetch& fetch = *photos.fetch;
        fetch.wanted = wanted;
        tg_file_make_own_drawer("photos");
        // The parts gather in a file that gets the photo's name only in finish(). Until then half
        // a photo can't be found under that name.
        if (!fetch.file.open("photos")) {
            tg_gui_log("photo: fetch fail cache open");
            photos.fetch.reset();
            return false;
        }
        if (wanted.has_progressive)
            tg_gui_log("photo: progressive size skipped, fallback %s", wanted.photo.display.type);
        log_progress(is_inline(wanted) ? "fetch begin" : "viewer fetch begin", fetch);
        return true;
    }
    return false;
}

// --- what didn't come ---

std::uint32_t reference_of(const tg_wanted_photo& wanted)
{
    // The checksum stands in for the reference. A renewed reference normally gives another one,
    // and has_just_failed() then lets the photo through without a wait.
    return tg_checksum_of(wanted.photo.file_reference);
}

bool has_just_failed(const tg_session_photos& photos, const tg_wanted_photo& wanted)
{
    const tg_failed_photo* const last = photos.failed.find(wanted.file());
    return last != nullptr && last->reference == reference_of(wanted) && last->pause.runs();
}

// Each paint wants it again, and neither Telegram nor a full disk changes its mind so soon.
bool fail(tg_session& session, std::string_view reason, std::uint32_t pause = usual_pause)
{
    tg_gui_log("photo: fetch fail %s", reason);
    // This refers into the fetch, so the failure has to be noted before the reset.
    const tg_wanted_photo& wanted = session.photos.fetch->wanted;
    session.photos.failed.note({wanted.file(), reference_of(wanted), tg_countdown(pause)});
    session.photos.fetch.reset();
    return false;
}

// --- the end ---

bool finish(tg_session& session)
{
    tg_session_photos& photos = session.photos;
    tg_photo_fetch& fetch = *photos.fetch;
    const tg_picture_path path = path_of(fetch.wanted);
    if (fetch.file.settle(path.c_str(), tg_file_taken::replaced) != tg_file_settled::yes)
        return fail(session, "cache rename");
    session.front.on_photo_file(path.c_str());
    // A copy, because the reset ends the fetch and its wish with it, and the lines below still
    // need the wish.
    const tg_wanted_photo done = fetch.wanted;
    photos.fetch.reset();
    // Keeps which size the file holds. Should the window fail to decode it,
    // tg_gui_session_photo_decode_failed() can rule out just that size.
    photos.cached.note({done.file(), done.photo.display.type});
    tg_gui_log(is_inline(done) ? "photo: fetch done" : "photo: viewer fetch done");
    // It may take the place of one that couldn't be decoded, so that its rows need not change.
    if (is_inline(done) && session.state() != nullptr)
        tg_gui_driver_mark_photo_ready(session.window->state, done.photo.id);
    return true;
}

// --- a request ---

// Where the photo lies.
bool aim(tg_session& session, const tg_photo_fetch& fetch, tg_mtproto_request_target& where, std::FILE* log)
{
    where = tg_gui_session_file_ctx(session, tg_file_direction::down).for_files();
    const std::uint32_t dc = fetch.wanted.photo.dc;
    return !tg_is_foreign(session, dc) || tg_gui_session_setup_foreign_channel(session.target, dc, where, log);
}

bool is_at_file_address(const tg_session& session, const tg_mtproto_request_target& asked)
{
    return asked.context == &session.transfers.downloads.context;
}

// Each part that didn't come is tried three times.
bool try_again(tg_session& session, const tg_mtproto_request_target& asked)
{
    constexpr int most_failures = 3;
    // An accepted answer sets this back to 0. After the first failure the same part is simply
    // asked for again, after the second a request to the file address leaves that address too, and
    // the third ends the fetch.
    const int failures = ++session.photos.fetch->failures;
    if (failures == most_failures)
        return fail(session, "query timeout/transport");
    // One that has just ended may only have to be opened anew.
    if (failures > 1 && is_at_file_address(session, asked))
        tg_leave_file_address(session);
    return false;
}

// False without fail() keeps the fetch and its bytes, and the next step asks for the same part
// again.
bool heed_refusal(tg_session& session, const tg_mtproto_request_target& asked, const tg_mtproto_rpc_result& answer)
{
    constexpr std::int32_t unauthorized = 401;
    tg_photo_fetch& fetch = *session.photos.fetch;
    const tg_mtproto_rpc_error error = tg_mtproto_parse_rpc_error(answer).value_or(tg_mtproto_rpc_error());
    std::string_view text = error.text;
    // This shortens `text` only: of FILE_MIGRATE_4 the 4 remains, while error.text stays whole for
    // the log. Being sent to the data centre that was just asked counts as a failure, or the same
    // request could go round forever.
    if (tg_take_piece(text, "FILE_MIGRATE_")) {
        const std::uint32_t dc = tg_parse_decimal_ulong(text).value_or(0);
        if (tg_mtproto_dc_by_id(dc) != nullptr && dc != fetch.wanted.photo.dc) {
            fetch.wanted.photo.dc = dc;
            return false;
        }
    }
    if (tg_transfer_is_own_trouble(error) && is_at_file_address(session, asked))
        return try_again(session, asked);
    // Another data centre has forgotten the account, which logs in there once more with the next photo.
    if (error.code == unauthorized)
        tg_gui_session_close_foreign_channel();
    // tg_gui_session_request_photo_jpeg() then answers `coming` for this photo instead of giving
    // up on it.
    if (error.text.view().starts_with("FILE_REFERENCE_"))
        session.photos.expired = fetch.wanted.photo.id;
    tg_gui_log("photo: fetch rpc %.63s", error.text.empty() ? "unknown" : error.text.view());
    return fail(session, "rpc error", tg_forced_wait(error.text).value_or(usual_pause));
}

bool take_part(tg_session& session, const tg_mtproto_rpc_result& answer)
{
    tg_photo_fetch& fetch = *session.photos.fetch;
    tg_fetched_part part;
    const bool is_read = tg_mtproto_parse_upload_file(answer, part) == tg_mtproto_tl_status::ok;
    if (part.is_elsewhere)
        return fail(session, "cdn response");
    const std::uint32_t left = fetch.wanted.photo.display.bytes - fetch.done;
    // A part of another length would shift all that follow. With 131072 of 150000 bytes there,
    // 18928 are left, and exactly these must come. This also keeps `left` from falling below zero.
    if (!is_read || part.bytes.empty() || part.bytes.size() != std::min(left, part_size))
        return fail(session, "file response");
    // Bytes are counted only once they are written, which keeps the file and `done`, the next
    // offset, in step.
    if (std::fwrite(part.bytes.data(), 1, part.bytes.size(), fetch.file.stream()) != part.bytes.size())
        return fail(session, "cache write");
    fetch.done += static_cast<std::uint32_t>(part.bytes.size());
    log_progress("fetch step", fetch);
    // `left` is from before this part, so only the last one equals it. The other parts give false
    // though all went well, and the next step goes on.
    return part.bytes.size() == left && finish(session);
}

}  // namespace

bool tg_gui_photo_queue_insert(tg_session& session, const tg_wanted_photo& wanted, tg_decoded_picture decoded)
{
    constexpr std::size_t most_wanted = 16;
    tg_session_photos& photos = session.photos;
    const std::uint64_t id = wanted.photo.id;
    if (has_just_failed(photos, wanted) || tg_file_is_readable(path_of(wanted).c_str()) ||
        (decoded == tg_decoded_picture::is_enough &&
         tg_file_is_readable(tg_gui_session_photo_canonical_cache_path(id, wanted.use).c_str())))
        return false;
    if (photos.fetch && photos.fetch->wanted.file() == wanted.file())
        return true;
    // A repeated wish moves to the end, where it counts as the newest, and brings its current
    // reference along. As the old one leaves first, it doesn't push out another when the queue is
    // full.
    std::erase_if(photos.wanted, [&](const tg_wanted_photo& each) { return each.file() == wanted.file(); });
    if (photos.wanted.size() == most_wanted) {
        const auto oldest = std::ranges::find_if(photos.wanted, is_inline);
        photos.wanted.erase(oldest != photos.wanted.end() ? oldest : photos.wanted.begin());
    }
    photos.wanted.push_back(wanted);
    return true;
}

// True only for the step that completes a photo. It has to be called again and again, since a call
// asks for one part at most.
bool tg_gui_session_photo_step(tg_session& session)
{
    constexpr std::uint32_t patience = 3;
    // begin_next() comes last because it takes a wish out of the queue, which must not happen
    // while nothing can be asked for.
    if (!session.is_open || session.photos.is_paused || tg_gui_session_transfer_busy(session) ||
        (!session.photos.fetch && !begin_next(session)))
        return false;
    // What the user did last is what he reads about.
    const tg_restore_at_scope_end keeps(tg_mtproto_query_fail);
    const tg_net_patience wait(patience);
    const tg_mtproto_quiet_stream quiet(session.log);
    tg_photo_fetch& fetch = *session.photos.fetch;
    tg_mtproto_request_target where;
    if (!aim(session, fetch, where, quiet))
        return fail(session, "datacenter channel");

    const tg_request<384> request(tg_mtproto_build_upload_get_photo, fetch.wanted.photo,
                                  tg_file_part{fetch.done, part_size});
    tg_mtproto_rpc_result answer;
    switch (tg_ask(where, request, answer, {quiet, "mtproto getFile(photo)"})) {
        case tg_outcome::answered:
            fetch.failures = 0;
            return take_part(session, answer);
        case tg_outcome::refused:
            return heed_refusal(session, where, answer);
        default:
            return try_again(session, where);
    }
}
