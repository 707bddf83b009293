#include "tg_download.hpp"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

#include "tg_ask.hpp"
#include "tg_file.hpp"
#include "tg_file_answer.hpp"
#include "tg_file_arrival.hpp"
#include "tg_file_requests.hpp"
#include "tg_foreign_channel.hpp"
#include "tg_history_requests.hpp"
#include "tg_lent_messages.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_mtproto_quiet_stream.hpp"
#include "tg_path.hpp"
#include "tg_platform.hpp"
#include "tg_scan.hpp"
#include "tg_transfer_outage.hpp"
#include "tg_transfer_window.hpp"

namespace {

using step = tg_transfer_step;
using result = tg_download_result;

constexpr std::uint32_t part_size = 65536;
constexpr std::uint32_t largest_file = 536870912;
constexpr std::uint32_t most_retries = 4;
constexpr std::uint32_t most_moves = 2;
constexpr std::uint32_t packet_limit = 600;

// Answers that come before their turn, each at the place of its part. The part whose turn it is
// is written at once, so that one less than the window's length is enough.
class early_parts {
public:
    void clear() { lengths_ = {}; }
    bool has(std::uint32_t part) const { return lengths_[place(part)].has_value(); }
    void keep(std::uint32_t part, tg_bytes_in bytes)
    {
        std::ranges::copy(bytes, buffers_[place(part)].begin());
        lengths_[place(part)] = static_cast<std::uint32_t>(bytes.size());
    }
    // Readable until the next one is kept.
    tg_bytes_in take(std::uint32_t part)
    {
        const std::uint32_t length = *std::exchange(lengths_[place(part)], std::nullopt);
        return tg_bytes_in(buffers_[place(part)]).first(length);
    }

private:
    static constexpr std::size_t count = tg_transfer_window::room - 1;
    static constexpr std::size_t place(std::uint32_t part) { return part % count; }

    std::array<std::array<std::uint8_t, part_size>, count> buffers_;
    std::array<std::optional<std::uint32_t>, count> lengths_;
};
}  // namespace

struct tg_download_state {
    tg_download_state(const tg_mtproto_op_context& target, std::FILE* log)
        : home(target), channel(target.for_files()), quiet(log)
    {
    }

    const tg_mtproto_op_context home;
    tg_mtproto_request_target channel;  // where the parts are asked for
    const tg_mtproto_quiet_stream quiet;

    std::uint32_t message_id = 0;
    tg_document_ref document;
    bool can_refresh = false;  // its file reference, by way of the message

    tg_download_path drawer;  // as it begins a path
    tg_download_name name;
    tg_download_path path;  // empty until a free one is found
    std::array<char, 131072> file_buffer;
    tg_file_arrival file;

    std::uint32_t offset = 0;  // what is written so far; whole parts until the last one
    tg_transfer_window window;
    early_parts early;
    std::uint32_t pending_dc = 0;  // to move to before the next request
    std::uint32_t moves = 0;
    std::uint32_t tries = 0;  // in vain, one after the other
    tg_transfer_pause pause;
    tg_transfer_outage outage;
    std::uint32_t resets = 0;
    std::uint32_t parked = 0;
    result state = result::failed;
    tg_plain_text<96> message;

    std::uint32_t next_part() const { return offset / part_size; }
    // What went wrong is tried again by itself first.
    bool can_use_window() const
    {
        return document.size != 0 && channel.context->listener == nullptr && tries == 0 && !outage.lasts();
    }
};

namespace {

template <class... values>
step fail(tg_download_state& download, std::string_view format, const values&... arguments)
{
    tg_format(download.message, format, arguments...);
    return step::finished;
}

std::string_view last_failure()
{
    return tg_mtproto_query_fail.empty() ? "no reply" : tg_mtproto_query_fail.view();
}

// --- the document ---

const tg_message_record* choose_message(tg_download_state& download, std::uint32_t message_id,
                                        std::span<const tg_message_record> messages)
{
    const auto has_document = [](const tg_message_record& message) { return message.document.usable; };
    const auto found = message_id != 0 ? std::ranges::find(messages, message_id, &tg_message_record::id)
                                       : std::ranges::find_if(messages, has_document);
    if (found == messages.end())
        download.message =
            message_id != 0 ? "message not in history page" : tg_str(1816, "no recent file in this chat");
    else if (!has_document(*found))
        download.message = "no document on message";
    else
        return &*found;
    return nullptr;
}

// Of a message or, for 0, the newest in the chat or the topic.
bool tg_mtproto_file_find_document(tg_download_state& download, std::uint32_t message_id)
{
    const tg_lent_messages messages;
    if (!messages) {
        download.message = "history buffer busy";
        return false;
    }
    const tg_history_page page{.offset_id = message_id != 0 ? message_id + 1 : 0, .limit = message_id != 0 ? 5U : 20U};
    const std::uint32_t topic = message_id != 0 ? 0 : download.home.topic;
    const tg_request<96> request =
        topic != 0 ? tg_request<96>(tg_mtproto_build_messages_get_replies, download.home.peer, topic, page)
                   : tg_request<96>(tg_mtproto_build_messages_get_history, download.home.peer, page);
    tg_mtproto_rpc_result answer;
    if (tg_ask(download.home, request, answer, {download.quiet, "mtproto getHistory(document)"}, packet_limit) !=
            tg_outcome::answered ||
        tg_mtproto_parse_message_text_list(answer, *messages) != tg_mtproto_tl_status::ok) {
        download.message = last_failure();
        return false;
    }
    const tg_message_record* const found = choose_message(download, message_id, messages->records());
    if (found == nullptr)
        return false;
    const tg_document_ref& document = found->document;
    const auto high = static_cast<std::uint32_t>(document.size >> 32);
    const auto low = static_cast<std::uint32_t>(document.size);
    if (document.file_reference.empty()) {
        tg_format(download.message, "reference too long (dc=%lu size=%lu:%lu)", document.dc, high, low);
        return false;
    }
    download.document = document;
    download.name = tg_download_name_of(document);
    download.message_id = found->id;
    tg_gui_log("download: doc dc=%lu size=%lu:%lu reflen=%lu", document.dc, high, low, document.file_reference.size());
    return true;
}

// --- the window ---

void tg_mtproto_download_pipe_reset(tg_download_state& download)
{
    if (download.window.empty())
        return;
    download.window.give_up(download.channel);
    download.early.clear();
    ++download.resets;
}

// The request for a part of the document.
tg_request<384> part_request(const tg_download_state& download, std::uint32_t part)
{
    return tg_request<384>(tg_mtproto_build_upload_get_document, download.document,
                           tg_file_part{part * part_size, part_size});
}

void tg_mtproto_download_window_fill(tg_download_state& download)
{
    tg_transfer_window& window = download.window;
    while (download.can_use_window() && !window.is_full()) {
        const std::uint32_t part = download.next_part() + static_cast<std::uint32_t>(window.count());
        const std::uint64_t begin = std::uint64_t{part} * part_size;
        if (begin >= download.document.size || begin >= largest_file ||
            !window.send(download.channel, part_request(download, part), part,
                         {download.quiet, "mtproto getFile(window)"}))
            return;
    }
}

// False for what had better be asked for again, by itself.
bool keep_early(tg_download_state& download, std::uint32_t part, const tg_mtproto_rpc_result& answer)
{
    tg_fetched_part fetched;
    if (tg_mtproto_parse_upload_file(answer, fetched) != tg_mtproto_tl_status::ok || fetched.is_elsewhere ||
        fetched.bytes.size() > part_size)
        return false;
    download.early.keep(part, fetched.bytes);
    ++download.parked;
    return true;
}

enum class received { nothing, next, failed };

// Gives the answer for the part whose turn it is, and keeps those for later ones.
received receive(tg_download_state& download, tg_mtproto_rpc_result& answer)
{
    tg_transfer_window& window = download.window;
    tg_mtproto_window_answer first;
    const tg_mtproto_pipe_status got = window.receive(
        download.channel, first, {download.quiet, "mtproto getFile(window)"}, download.outage.longest_silence());
    if (got == tg_mtproto_pipe_status::silence)
        return received::nothing;
    if (got != tg_mtproto_pipe_status::done) {
        tg_gui_log("download: window off=%lu rc=%d (%.48s), falling back", download.offset, static_cast<int>(got),
                   tg_mtproto_query_fail);
        download.outage.note_silence(*download.channel.context);
        return received::failed;
    }
    for (std::size_t i = std::max<std::size_t>(first.index, 1); i < window.count(); ++i) {
        const std::uint32_t part = window.parts()[i];
        const std::optional<tg_mtproto_rpc_result> each = download.early.has(part) ? std::nullopt : window.answer_to(i);
        if (each && !keep_early(download, part, *each)) {
            tg_gui_log("download: window: an early reply could not be parked at off=%lu, falling back",
                       download.offset);
            return received::failed;
        }
    }
    if (first.index != 0)
        return received::nothing;
    window.remove(0);
    answer = first.result;
    return received::next;
}

// --- the parts ---

// Writes what comes next. `finished` for the end of the file, a good or a bad one.
step write(tg_download_state& download, tg_bytes_in bytes)
{
    if (std::fwrite(bytes.data(), 1, bytes.size(), download.file.stream()) != bytes.size()) {
        download.state = result::disk_full;
        download.message = tg_mtproto_download_note_full(download.drawer, download.offset);
        return step::finished;
    }
    download.offset += static_cast<std::uint32_t>(bytes.size());
    if (bytes.size() == part_size)
        return download.offset < largest_file ? step::more : fail(download, "over 512 MB");
    if (download.offset < download.document.size)
        return fail(download, "bad reply");
    download.state = result::complete;
    return step::finished;
}

step take_part(tg_download_state& download, tg_mtproto_rpc_result& answer)
{
    tg_fetched_part fetched;
    const bool is_good = tg_mtproto_open_answer(answer, {download.quiet, "mtproto getFile(document)"}) &&
                         tg_mtproto_parse_upload_file(answer, fetched) == tg_mtproto_tl_status::ok &&
                         fetched.bytes.size() <= part_size;
    if (!is_good || fetched.is_elsewhere) {
        tg_gui_log("download: cdn/parse fail (unsupported)");
        return fail(download, fetched.is_elsewhere ? "CDN file" : "bad reply");
    }
    download.tries = 0;
    step next = write(download, fetched.bytes);
    while (next == step::more && !download.window.empty() && download.early.has(download.next_part())) {
        download.window.remove(0);
        next = write(download, download.early.take(download.next_part()));
    }
    if (next == step::more)
        tg_mtproto_download_window_fill(download);
    return next;
}

// --- refusals ---

bool begin_file(tg_download_state& download)
{
    return download.file.open(download.drawer.c_str(), download.file_buffer);
}

// An old file reference is renewed by looking the message up again. Its document may be another
// one by now.
step start_again(tg_download_state& download)
{
    if (!download.can_refresh || !tg_mtproto_file_find_document(download, download.message_id))
        return step::finished;
    download.can_refresh = false;
    download.offset = 0;
    download.message.clear();
    if (begin_file(download))
        return step::more;
    download.state = result::disk_full;
    return step::finished;
}

step move_to(tg_download_state& download, std::uint32_t dc)
{
    if (tg_mtproto_dc_by_id(dc) == nullptr || ++download.moves > most_moves) {
        download.state = result::move_refused;
        return step::finished;
    }
    download.pending_dc = dc;
    download.message.clear();
    return step::more;
}

// Another data centre can forget the account, which logged in there by way of its own. Then it has
// to do so once more.
bool leave_when_forgotten(tg_download_state& download, std::int32_t error_code)
{
    constexpr std::int32_t unauthorized = 401;
    if (error_code != unauthorized || download.channel.context == download.home.for_files().context)
        return false;
    download.pending_dc = download.channel.dc();
    tg_gui_session_close_foreign_channel();
    return true;
}

step heed(tg_download_state& download, const tg_mtproto_rpc_result& answer)
{
    tg_mtproto_download_pipe_reset(download);
    const tg_mtproto_rpc_error error = tg_mtproto_parse_rpc_error(answer).value_or(tg_mtproto_rpc_error());
    tg_gui_log("download: getFile rpc-error %ld %s", error.code, error.text);
    download.message = error.text;
    std::string_view text = error.text;
    if (tg_take_piece(text, "FILE_MIGRATE_"))
        return move_to(download, tg_parse_decimal_ulong(text).value_or(0));
    if (!download.pause.begin(error.text) && !tg_transfer_is_own_trouble(error) &&
        !leave_when_forgotten(download, error.code))
        return start_again(download);
    if (++download.tries > most_retries)
        return step::finished;
    download.message.clear();
    return step::more;
}

// --- one step ---

bool move_channel(tg_download_state& download)
{
    const std::uint32_t dc = download.pending_dc;
    download.channel = download.home.for_files();
    if (dc != download.home.dc() &&
        !tg_gui_session_setup_foreign_channel(download.home, dc, download.channel, download.quiet))
        return false;
    download.pending_dc = 0;
    return true;
}

step move_again(tg_download_state& download)
{
    // Without a connection to the home data centre it's the network's fault.
    const bool goes_on =
        download.home.context->connected ? ++download.tries <= most_retries : download.outage.goes_on(download.pause);
    if (tg_mtproto_dc_by_id(download.pending_dc) == nullptr || !goes_on)
        return fail(download, "file DC %lu: channel setup failed", download.pending_dc);
    if (download.home.context->connected)
        download.pause.begin_after(download.tries);
    return step::more;
}

step ask_alone(tg_download_state& download)
{
    const tg_request<384> request = part_request(download, download.next_part());
    tg_mtproto_rpc_result answer;
    download.channel.idle_limit = download.outage.longest_silence();
    const tg_outcome status = tg_mtproto_send_saved_query_on_context(
        download.channel, request, answer, {download.quiet, "mtproto getFile(document)"}, packet_limit);
    tg_gui_log("download: getFile off=%lu qlen=%lu rc=%d ctor=0x%08lx", download.offset, tg_bytes_in(request).size(),
               static_cast<int>(status), answer.result_constructor);
    if (tg_found_no_link(status, download.channel)) {
        // One that has just ended may only have to be opened anew.
        const bool may_be_back = status == tg_outcome::no_answer && !download.outage.lasts();
        if (!download.outage.goes_on(download.pause))
            return fail(download, "@off %lu: %.48s", download.offset, last_failure());
        if (!may_be_back && download.channel.dc() == download.home.dc())
            download.channel = tg_files_after(download.channel, download.home);
        return step::more;
    }
    download.outage.end();
    if (status == tg_outcome::answered)
        return answer.is_error() ? heed(download, answer) : take_part(download, answer);
    download.outage.note_silence(*download.channel.context);
    if (++download.tries > most_retries)
        return fail(download, "@off %lu after %d tries: %.48s", download.offset, most_retries, last_failure());
    tg_gui_log("download: retry %d @off %lu (%.40s)", download.tries, download.offset, last_failure());
    return step::more;
}

// --- the beginning ---

// Where the file lies, as far as its message tells.
void choose_channel(tg_download_state& download)
{
    const std::uint32_t home = download.home.dc();
    if (home == 0 || download.document.dc == 0 || download.document.dc == home)
        return;
    download.pending_dc = download.document.dc;
    tg_gui_log("download: foreign DC, using its file channel");
}

tg_download_begun prepare_drawer(tg_download_state& download)
{
    const char* const drawer = tg_gui_session_download_dir();
    tg_file_make_drawer(drawer);
    tg_platform_ensure_drawer_icon(drawer);
    download.drawer = drawer;
    download.message = tg_complain_of_room(drawer, download.document.size);
    if (download.message.empty())
        return tg_download_begun::started;
    tg_gui_log("download: not enough room on the volume");
    return tg_download_begun::no_room;
}

tg_download_begun find_file(tg_download_state& download, std::uint32_t message_id)
{
    if (!tg_mtproto_file_find_document(download, message_id)) {
        tg_gui_log("download: not found");
        return tg_download_begun::not_found;
    }
    download.can_refresh = true;
    return prepare_drawer(download);
}

template <class function>
tg_download_begun begin(tg_download& all, const tg_mtproto_op_context& target, std::FILE* log, function prepare)
{
    all.message.clear();
    if (all.running)
        return tg_download_begun::not_found;
    all.running = std::make_unique<tg_download_state>(target, log);
    tg_download_state& download = *all.running;
    tg_download_begun begun = prepare(download);
    if (begun == tg_download_begun::started && !begin_file(download))
        begun = tg_download_begun::cannot_create;
    if (begun == tg_download_begun::started) {
        choose_channel(download);
        download.early.clear();
        return begun;
    }
    all.message = download.message;
    all.running.reset();
    return begun;
}

// --- the end ---

// Gives the file its name, and if need be another one.
bool settle(tg_download_state& download)
{
    if (!download.path.empty())
        return download.file.settle(download.path.c_str(), tg_file_taken::replaced) == tg_file_settled::yes;
    constexpr std::uint32_t most_names = 9999;
    tg_file_settled settled = tg_file_settled::name_taken;
    for (std::uint32_t number = 1; settled == tg_file_settled::name_taken && number <= most_names; ++number) {
        download.path = tg_download_path_in(download.drawer, download.name, number);
        settled = download.file.settle(download.path.c_str(), tg_file_taken::left);
    }
    return settled == tg_file_settled::yes;
}

}  // namespace

tg_download::tg_download() = default;
tg_download::~tg_download() = default;

tg_download_begun tg_mtproto_download_begin(tg_download& all, const tg_mtproto_op_context& target,
                                            std::uint32_t message_id, std::FILE* log)
{
    if (!target.peer.is_reachable())
        return tg_download_begun::not_found;
    return begin(all, target, log, [&](tg_download_state& download) { return find_file(download, message_id); });
}

tg_download_begun tg_mtproto_download_begin_at(tg_download& all, const tg_mtproto_op_context& target,
                                               const tg_document_ref& document, const char* path, std::FILE* log)
{
    return begin(all, target, log, [&](tg_download_state& download) {
        download.document = document;
        download.path = path;
        download.drawer = tg_drawer_of(path);
        return tg_download_begun::started;
    });
}

tg_transfer_step tg_mtproto_download_step(tg_download& all)
{
    if (!all.running || all.running->state != result::failed)
        return step::finished;
    tg_download_state& download = *all.running;
    if (download.document.size >= largest_file)
        return fail(download, "over 512 MB");
    if (download.pause.lasts() || download.outage.awaits_link(*download.channel.context))
        return step::more;
    if (download.channel.context->is_unwanted)
        download.channel = download.home.for_files();
    if (download.pending_dc != 0 && !move_channel(download))
        return move_again(download);
    if (download.window.empty())
        tg_mtproto_download_window_fill(download);
    if (download.window.empty())
        return ask_alone(download);
    tg_mtproto_rpc_result answer;
    switch (receive(download, answer)) {
        case received::nothing:
            return step::more;
        case received::next:
            return answer.is_error() ? heed(download, answer) : take_part(download, answer);
        case received::failed:
            break;
    }
    tg_mtproto_download_pipe_reset(download);
    return ask_alone(download);
}

void tg_transfer_note_link(tg_download& download, bool has_link)
{
    if (download.running)
        download.running->outage.note_link(has_link);
}

void tg_mtproto_download_cancel(tg_download& download)
{
    if (!download.running)
        return;
    tg_mtproto_download_pipe_reset(*download.running);
    download.running->state = result::cancelled;
    tg_gui_log("download: cancelled by user");
}

tg_download_result tg_mtproto_download_end(tg_download& all, tg_download_text& text)
{
    text.clear();
    if (!all.running)
        return result::failed;
    tg_download_state& download = *all.running;
    tg_mtproto_download_pipe_reset(download);
    tg_gui_log("download: end rc=%d, window %u, parked %lu, fallbacks %lu", static_cast<int>(download.state),
               tg_transfer_window::room, download.parked, download.resets);
    if (download.state == result::complete && !settle(download)) {
        download.state = result::disk_full;
        download.message = tg_mtproto_download_note_full(download.drawer, download.offset);
    }
    const result state = download.state;
    text = state == result::complete ? download.path.view() : download.message.view();
    if (state == result::complete && tg_mtproto_file_is_amiga_executable(download.path.c_str()))
        tg_platform_set_executable(download.path.c_str());
    all.running.reset();
    return state;
}

bool tg_mtproto_download_runs(const tg_download& download)
{
    return download.running != nullptr;
}

std::uint32_t tg_mtproto_download_message_id(const tg_download& download)
{
    return download.running ? download.running->message_id : 0;
}

std::uint64_t tg_mtproto_download_document_id(const tg_download& download)
{
    return download.running ? download.running->document.id : 0;
}

tg_transfer_progress tg_mtproto_download_progress(const tg_download& download)
{
    if (!download.running)
        return {};
    return {download.running->offset, static_cast<std::uint32_t>(download.running->document.size)};
}

tg_downloaded tg_mtproto_file_download(const tg_mtproto_op_context& target, std::uint32_t message_id, std::FILE* log,
                                       const tg_transfer_watcher& watcher)
{
    tg_download download;
    tg_downloaded done{tg_mtproto_download_begin(download, target, message_id, log)};
    if (done.begun != tg_download_begun::started) {
        done.text = download.message;
        return done;
    }
    while (tg_mtproto_download_step(download) == step::more)
        if (watcher(tg_mtproto_download_progress(download)))
            tg_mtproto_download_cancel(download);
    done.result = tg_mtproto_download_end(download, done.text);
    return done;
}
