/*
 * Sends a file to a chat in small steps, so that the caller can draw, cancel or report in between.
 * Beginning opens and checks the file, each step sends parts or waits a moment, and the message
 * that names the parts comes last. Parts go one at a time until one is confirmed, then several at
 * once, and after trouble one at a time again. Pieces of an album are gathered in the batch, which
 * a run of its own then sends. Ending has to follow, since it gives the outcome and frees the
 * state; reasons for failures are left in `tg_mtproto_query_fail`.
 */
#include "tg_upload.hpp"

#include <algorithm>
#include <array>
#include <functional>
#include <list>
#include <optional>
#include <string>

#include "tg_ask.hpp"
#include "tg_charset.hpp"
#include "tg_display.hpp"
#include "tg_file.hpp"
#include "tg_file_length.hpp"
#include "tg_file_name.hpp"
#include "tg_file_requests.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_mtproto_quiet_stream.hpp"
#include "tg_path.hpp"
#include "tg_photo_check.hpp"
#include "tg_scan.hpp"
#include "tg_send_requests.hpp"
#include "tg_transfer_outage.hpp"
#include "tg_transfer_window.hpp"

namespace {

using step = tg_transfer_step;

constexpr std::uint32_t part_size = 65536;
// Exactly 4000 parts of 65536 bytes.
constexpr std::uint32_t largest_file = 262144000;
// The service has requests of their own for files above it, and takes no larger photos.
constexpr std::uint32_t largest_small_file = 10485760;
// Windows are still used after the third fallback. The fourth leaves the rest of the file to
// single parts.
constexpr std::uint32_t most_fallbacks = 3;
constexpr std::uint32_t most_tries = 5;
// Fewer than for other failures: these came while the connection stayed open, so a further try is
// likely to end the same way.
constexpr std::uint32_t most_unreadable = 3;  // answers
constexpr std::uint32_t packet_limit = 600;

constexpr bool is_photo(tg_upload_kind kind)
{
    return kind == tg_upload_kind::photo || kind == tg_upload_kind::album_photo;
}
// A piece of the album, which goes out with the others.
constexpr bool is_album_item(tg_upload_kind kind)
{
    return kind == tg_upload_kind::album_photo || kind == tg_upload_kind::album_file;
}
// For these kinds the chat and topic come from the batch and not from the caller, so that all of
// them end up in the same place.
constexpr bool is_for_album_chat(tg_upload_kind kind)
{
    return is_album_item(kind) || kind == tg_upload_kind::captioned || kind == tg_upload_kind::album;
}
using random_ids = std::array<std::uint64_t, std::tuple_size_v<decltype(tg_upload_batch::items)>>;
// One for each place in the batch. A single message uses the first.
random_ids new_random_ids()
{
    random_ids ids;
    std::ranges::generate(ids, tg_random_id);
    return ids;
}

// A caption that goes out minutes after it was prepared.
class kept_caption {
public:
    // Copies the text and the styles' strings, since the caller's may be gone when the message is
    // sent at last.
    explicit kept_caption(const tg_outgoing_text& caption) : text_(caption.text)
    {
        for (tg_send_style style : caption.entities.styles()) {
            // The style is a copy, and its view is turned to the string kept here. A list is
            // needed: its strings stay where they are while it grows, whereas a vector would move
            // them and leave earlier styles pointing nowhere.
            style.text = details_.emplace_back(style.text);
            entities_.add(style);
        }
        for (const tg_send_mention& mention : caption.entities.mentions())
            entities_.add(mention);
    }
    // A copy's styles would still point into the list of the first one.
    kept_caption(const kept_caption&) = delete;
    kept_caption& operator=(const kept_caption&) = delete;

    // What comes out refers to this object, so it must not outlive it.
    operator tg_outgoing_text() const { return {text_, entities_}; }

private:
    std::string text_;
    std::list<std::string> details_;  // which the styles point to
    tg_send_entities entities_;
};

}  // namespace

// All that one upload needs from its beginning to its end. The parts may change their connection
// on the way, while the target for the message stays the same.
struct tg_upload_state {
    tg_upload_state(const tg_mtproto_op_context& to, const tg_outgoing_text& below, std::FILE* log,
                    tg_upload_batch& its_album)
        : target(to), parts(to.for_files()), quiet(log), album(its_album), caption(below)
    {
    }

    const tg_mtproto_op_context target;
    tg_mtproto_request_target parts;  // where they go
    tg_open_file file;                // none for an album's message
    std::string path;
    std::optional<tg_file_stamp> stamp;
    const tg_mtproto_quiet_stream quiet;
    tg_upload_batch& album;  // a piece of it is added there

    tg_upload_kind kind = tg_upload_kind::file;
    bool as_photo = false;  // it passed the checks
    const kept_caption caption;
    tg_utf8_text<128> name;
    // Ties the parts together: each one carries it, and so does the message. It must stay the same
    // over all tries, or the service couldn't put the file together.
    std::uint64_t id = tg_random_id();
    // Of the message, or of an album's. The service makes one of each, however often it's asked for it.
    const random_ids messages = new_random_ids();
    std::uint32_t size = 0;
    std::uint32_t part_count = 0;

    // Every part below it has been confirmed. Parts from here up to `next_part` are under way or
    // were confirmed out of order.
    std::uint32_t confirmed = 0;  // the lowest part that isn't
    std::uint32_t next_part = 0;  // to be sent
    // The service forgets parts after some time, which may be before the last one has come.
    std::optional<std::uint32_t> forgotten;
    std::uint32_t times_forgotten = 0;
    tg_transfer_window window;
    // True at the start too, so the first part tests the connection before several are risked.
    bool alone = true;  // one part at a time
    std::uint32_t fallbacks = 0;
    std::uint32_t tries = 0;  // with the lowest part, and then with the message
    tg_transfer_pause pause;
    tg_transfer_outage outage;
    bool may_be_sent = false;  // a request for the message got no answer
    // Also stands for "not decided yet" while the upload runs. Any other value makes a further
    // step do nothing.
    tg_upload_result result = tg_upload_result::failed;

    bool is_big() const { return size > largest_small_file; }
    const char* request_name() const { return is_big() ? "saveBigFilePart" : "saveFilePart"; }
};

namespace {

// Shared by all uploads, as is the next one. Reading a part, building its request and sending it
// must follow each other without another part in between.
std::array<std::uint8_t, part_size> part_buffer;
// The rest is for what surrounds the part's bytes in a request.
std::array<std::uint8_t, part_size + 64> request_buffer;

// Until the next one is built; empty when it can't be.
template <class builder, class... values>
tg_bytes_in request_for(const builder& build, const values&... arguments)
{
    // The result points into the shared buffer. An empty one is the only sign of a failed build,
    // so the functions for parts test it before they send.
    tg_mtproto_tl_writer out{request_buffer};
    return build(out, arguments...) == tg_mtproto_tl_status::ok ? out.written() : tg_bytes_in();
}

// --- what is sent ---

tg_utf8_text<128> file_name(std::string_view path)
{
    const std::string_view name = tg_name_in(path);
    std::array<char, 1024> utf8;
    tg_utf8_text<128> sent;
    tg_append_file_name(sent, tg_mtproto_text_to_send(name, utf8));
    return sent;
}

// The service knows a photo by its name.
void add_extension(tg_utf8_text<128>& name, std::string_view extension)
{
    // With the four characters of ".jpg" or ".png" that makes 127, which still fits into the name.
    constexpr std::size_t longest = 123;
    // A known ending is kept even if the content is of the other format. Otherwise the found one
    // is added and nothing replaced: a PNG called "holiday.bmp" becomes "holiday.bmp.png".
    if (tg_ascii_ends_with(name, ".jpg") || tg_ascii_ends_with(name, ".jpeg") || tg_ascii_ends_with(name, ".png"))
        return;
    // A shorter copy first, since appending to a full name would leave no room for the extension.
    tg_utf8_text<longest + 1> stem(name.view());
    name = stem;
    name.append(extension);
}

std::string_view mime_type(std::string_view name)
{
    // A name that is nothing but ".gif" has no stem, and goes out as plain data.
    return name.size() > 4 && tg_ascii_ends_with(name, ".gif") ? "image/gif" : "application/octet-stream";
}

// --- the beginning ---

bool fits_below(std::string_view caption)
{
    // Characters are counted, not bytes: in UTF-8 each has just one byte that isn't a
    // continuation, so "é" with its two bytes counts once.
    constexpr std::ptrdiff_t most_characters = 1024;
    return std::ranges::count_if(caption, std::not_fn(tg_is_utf8_continuation)) <= most_characters;
}

// Pieces need a free place. The captioned file and the album's message take none, so for them it's
// enough that the batch is in use.
bool has_room_in(const tg_upload_batch& album, tg_upload_kind kind)
{
    return album.in_use && (!is_album_item(kind) || album.count < album.items.size());
}

tg_upload_begun measure(tg_upload_state& upload)
{
    // Looks for a byte at offset 262144000. A file of just that length has none there and is
    // accepted, while one byte more makes it too large.
    std::FILE* const file = upload.file.get();
    // Where `long` has 32 bits, it can't say how long a file of some gigabytes is. So this is asked first.
    const bool is_too_large = std::fseek(file, largest_file, SEEK_SET) == 0 && std::getc(file) != EOF;
    const std::optional<std::size_t> size = tg_file_length(file);
    // Comes before the length is looked at, which may be missing or wrong for such a file.
    if (is_too_large)
        return tg_upload_begun::too_large;
    if (!size)
        return tg_upload_begun::unreadable;
    if (*size == 0)
        return tg_upload_begun::empty;
    // Nothing is lost here, as larger files have been turned away above.
    upload.size = static_cast<std::uint32_t>(*size);
    // Rounds up, so that a rest gets a part of its own: 65537 bytes make (65537 + 65535) / 65536 =
    // 2 parts.
    upload.part_count = (upload.size + part_size - 1) / part_size;
    return tg_upload_begun::started;
}

tg_upload_begun check_photo(tg_upload_state& upload)
{
    // Exactly 10 MiB still counts as small. A larger single photo leaves `as_photo` false, and
    // from then on is sent like any file.
    if (upload.is_big()) {
        // Alone it becomes a document.
        if (!is_album_item(upload.kind))
            return tg_upload_begun::started;
        tg_mtproto_query_fail = "over 10 MiB";
        return tg_upload_begun::photo_refused;
    }
    const tg_photo_check check = tg_check_photo(upload.file.get());
    if (check.refusal != nullptr) {
        tg_mtproto_query_fail = check.refusal;
        return tg_upload_begun::photo_refused;
    }
    upload.as_photo = true;
    // The extension found in the content is added only now, after the name has been taken from the
    // path.
    add_extension(upload.name, check.extension);
    return tg_upload_begun::started;
}

tg_upload_begun prepare(tg_upload_state& upload, const char* path)
{
    upload.file = tg_file_fopen_read(path);
    if (upload.file == nullptr)
        return tg_upload_begun::unreadable;
    upload.path = path;
    // Kept for the comparison before the message is sent, which tells whether the file was written
    // to during the upload.
    upload.stamp = tg_file_stamp_of(path);
    const tg_upload_begun measured = measure(upload);
    if (measured != tg_upload_begun::started)
        return measured;
    upload.name = file_name(path);
    if (upload.name.empty())
        return tg_upload_begun::unreadable;
    return is_photo(upload.kind) ? check_photo(upload) : tg_upload_begun::started;
}

// --- the parts ---

step fail(std::string_view format, std::uint32_t part)
{
    // Counted from one for the reader, from zero inside. The result isn't touched, so it stays
    // `failed`.
    tg_format(tg_mtproto_query_fail, format, part + 1);
    return step::finished;
}

// Reads a part into its buffer. False also when the file has become shorter meanwhile.
bool read_part(const tg_upload_state& upload, std::uint32_t part)
{
    const std::uint32_t begin = part * part_size;
    // The last part is shorter: of 100000 bytes, part 1 begins at 65536 and has 34464.
    const std::uint32_t length = std::min(part_size, upload.size - begin);
    std::FILE* const file = upload.file.get();
    return std::fseek(file, static_cast<long>(begin), SEEK_SET) == 0 &&
           std::fread(part_buffer.data(), 1, length, file) == length;
}

// The request for the part in the buffer.
tg_bytes_in part_request(const tg_upload_state& upload, std::uint32_t part)
{
    // Has to give the same length as the reading did, since behind a short last part the buffer
    // still holds bytes of an earlier one.
    const tg_bytes_in bytes = tg_bytes_in(part_buffer).first(std::min(part_size, upload.size - part * part_size));
    // Only the request for big files tells how many parts there are. The choice depends on the
    // size alone, so it's the same for all parts of a file.
    return upload.is_big()
               ? request_for(tg_mtproto_build_upload_save_big_file_part, upload.id, part, upload.part_count, bytes)
               : request_for(tg_mtproto_build_upload_save_file_part, upload.id, part, bytes);
}

// An error has another constructor, so it counts as not true, just like a plain "false".
bool is_true(const tg_mtproto_rpc_result& answer)
{
    return answer.result_constructor == tg_tl_bool_true;
}

// What is on its way is given up, and the lowest open part goes alone.
step tg_mtproto_upload_rewind(tg_upload_state& upload)
{
    // Closes the connection, so that no late answer to these requests is taken for one to the next
    // window.
    upload.window.give_up(upload.parts);
    ++upload.fallbacks;
    // Parts above the lowest open one are sent again even if they were confirmed, because nothing
    // keeps a record of them.
    upload.next_part = upload.confirmed;
    upload.alone = true;
    upload.tries = 0;
    return step::more;
}

void tg_mtproto_upload_window_done(tg_upload_state& upload, std::size_t index)
{
    upload.window.remove(index);
    // With nothing under way, all that was sent is confirmed. Otherwise the lowest part still
    // waiting sets the limit: with 4, 5 and 6 under way, an answer to 5 leaves it at 4, and the
    // one to 4 then moves it to 6.
    upload.confirmed = upload.next_part;
    for (const std::uint32_t part : upload.window.parts())
        upload.confirmed = std::min(upload.confirmed, part);
}

step receive_answers(tg_upload_state& upload, const tg_mtproto_report& report)
{
    tg_mtproto_window_answer answer;
    const tg_mtproto_pipe_status got =
        upload.window.receive(upload.parts, answer, report, upload.outage.longest_silence());
    // Nothing came within the short wait. The window stays as it is, and the caller gets its turn.
    if (got == tg_mtproto_pipe_status::silence)
        return step::more;
    // The connection may have been given up for its silence. The next one is then allowed more
    // time.
    if (got == tg_mtproto_pipe_status::failed)
        upload.outage.note_silence(*upload.parts.context);
    // One message can answer several requests. From the last one on, so that their places stay.
    bool is_fine = got == tg_mtproto_pipe_status::done;
    for (std::size_t i = upload.window.count(); is_fine && i-- > answer.index;) {
        // The answer that was reported is at hand already. Others are looked up in the same
        // message, and only if it holds more than one.
        const std::optional<tg_mtproto_rpc_result> each = i == answer.index ? answer.result
                                                          : answer.more     ? upload.window.answer_to(i)
                                                                            : std::nullopt;
        if (!each)
            continue;
        // The first answer that isn't true ends the loop. It is kept in `answer.result`, from
        // which the error is read below.
        is_fine = is_true(*each);
        if (is_fine)
            tg_mtproto_upload_window_done(upload, i);
        else
            answer.result = *each;
    }
    if (is_fine)
        return step::more;
    // The text has to be stored before the pause looks at it: "FLOOD_WAIT_30" gives 30 * 25 = 750
    // moments, which pass before the lowest part is sent again.
    if (const std::optional<tg_mtproto_rpc_error> error = tg_mtproto_parse_rpc_error(answer.result))
        tg_format(tg_mtproto_query_fail, "%.60s", error->text);
    (void)upload.pause.begin(tg_mtproto_query_fail);
    tg_gui_log("upload: window at part %lu rc=%d ctor=0x%08lx (%.40s), falling back", upload.confirmed,
               static_cast<int>(got), answer.result.result_constructor, tg_mtproto_query_fail);
    return tg_mtproto_upload_rewind(upload);
}

// Fills the free places first and then listens for a moment. Each later step replaces what has
// been answered, so the line stays busy.
step send_in_window(tg_upload_state& upload)
{
    tg_plain_text<48> label;
    tg_format(label, "mtproto %s(window)", upload.request_name());
    const tg_mtproto_report report{upload.quiet, label};
    while (!upload.window.is_full() && upload.next_part < upload.part_count) {
        if (!read_part(upload, upload.next_part))
            return fail("disk read failed at part %lu", upload.next_part);
        const tg_bytes_in request = part_request(upload, upload.next_part);
        if (request.empty())
            return fail("build failed at part %lu", upload.next_part);
        // The part isn't counted as sent yet. The fallback sets `next_part` back to the lowest
        // open one anyway.
        if (!upload.window.send(upload.parts, request, upload.next_part, report)) {
            tg_gui_log("upload: window send failed at part %lu, falling back", upload.next_part);
            return tg_mtproto_upload_rewind(upload);
        }
        ++upload.next_part;
    }
    return receive_answers(upload, report);
}

// Sends one part and waits for its answer, which makes it clear which part a failure belongs to. A
// success opens the way for windows again.
step send_alone(tg_upload_state& upload)
{
    tg_plain_text<48> label;
    tg_format(label, "mtproto %s", upload.request_name());
    const tg_mtproto_report report{upload.quiet, label};
    // A part the service has forgotten goes first. It is asked for only when all the others are
    // confirmed.
    const std::uint32_t part = upload.forgotten.value_or(upload.confirmed);
    if (!read_part(upload, part))
        return fail("disk read failed at part %lu", part);
    const tg_bytes_in request = part_request(upload, part);
    if (request.empty())
        return fail("build failed at part %lu", part);

    tg_mtproto_rpc_result answer;
    upload.parts.idle_limit = upload.outage.longest_silence();
    const tg_outcome outcome =
        tg_mtproto_send_saved_query_on_context(upload.parts, request, answer, report, packet_limit);
    // One that has just ended may only have to be opened anew.
    const bool may_be_back = outcome == tg_outcome::no_answer && !upload.outage.lasts();
    const bool has_no_link = tg_found_no_link(outcome, upload.parts);
    // Looking for a connection doesn't count as a try with the part. How long that goes on is up
    // to the outage.
    if (has_no_link && upload.outage.goes_on(upload.pause)) {
        // The first loss is answered with the same connection opened anew. Only if that fails too
        // is another one chosen.
        if (!may_be_back)
            upload.parts = tg_files_after(upload.parts, upload.target);
        return step::more;
    }
    // Either there was a connection after all, or nobody waits for one any more. The next outage
    // starts counting from the beginning.
    upload.outage.end();
    if (outcome == tg_outcome::no_answer)
        upload.outage.note_silence(*upload.parts.context);
    if (outcome == tg_outcome::answered && is_true(answer)) {
        // A forgotten part was confirmed before, so the count must not move: it is at `part_count`
        // already, and one more would keep the message from ever being asked for.
        if (upload.forgotten)
            upload.forgotten.reset();
        else
            upload.next_part = ++upload.confirmed;
        upload.alone = false;
        upload.tries = 0;
        return step::more;
    }
    (void)tg_mtproto_print_rpc_error(answer, report);
    const std::string_view reason = tg_mtproto_query_fail.empty() ? "no reply" : tg_mtproto_query_fail.view();
    // Without a link it ends here at once, since the outage has given up by now. Otherwise the
    // fifth failure in a row with the same part is the last.
    if (!has_no_link && ++upload.tries < most_tries) {
        (void)upload.pause.begin(reason);
        tg_gui_log("upload: retry %d part %lu/%lu (%.32s)", upload.tries, part + 1, upload.part_count, reason);
        return step::more;
    }
    tg_format(tg_mtproto_query_fail, "part %lu/%lu: %.48s", part + 1, upload.part_count, reason);
    return step::finished;
}

// --- the message ---

tg_outcome add_to_album(const tg_upload_state& upload, const tg_uploaded_file& file, tg_mtproto_rpc_result& answer)
{
    // Nothing is asked of the service when the piece would find no place.
    if (!has_room_in(upload.album, upload.kind))
        return tg_outcome::refused;
    const tg_request<1024> request =
        upload.as_photo ? tg_request<1024>(tg_mtproto_build_messages_upload_media_photo, upload.target.peer, file)
                        : tg_request<1024>(tg_mtproto_build_messages_upload_media_document, upload.target.peer, file,
                                           std::string_view("application/octet-stream"));
    const tg_outcome outcome =
        tg_ask(upload.target, request, answer,
               {upload.quiet, upload.as_photo ? "mtproto uploadMedia(photo)" : "mtproto uploadMedia(document)"});
    if (outcome != tg_outcome::answered)
        return outcome;
    // The next free place is filled, but counts only after the answer could be read. A piece that
    // fails leaves the album as it was.
    tg_uploaded_media& item = upload.album.items[upload.album.count];
    const tg_mtproto_tl_status read = upload.as_photo ? tg_mtproto_read_uploaded_photo(answer, item)
                                                      : tg_mtproto_read_uploaded_document(answer, item);
    if (read != tg_mtproto_tl_status::ok) {
        tg_mtproto_query_fail = upload.as_photo ? "no photo came back" : "no file came back";
        return tg_outcome::refused;
    }
    ++upload.album.count;
    return outcome;
}

// Whatever else the answer says, the message is there, and shouldn't be sent again.
tg_outcome ask_for_message(const tg_upload_state& upload, tg_bytes_in request, tg_mtproto_rpc_result& answer,
                           std::string_view label)
{
    const tg_mtproto_report report{upload.quiet, label};
    // An error in the answer makes it a refusal, whatever the sending reported. The callers can
    // rely on `answered` meaning that there was none.
    const tg_outcome outcome =
        tg_mtproto_send_saved_query_on_context(upload.target, request, answer, report, packet_limit);
    return tg_mtproto_print_rpc_error(answer, report) ? tg_outcome::refused : outcome;
}

tg_outcome send_message(const tg_upload_state& upload, const tg_uploaded_file& file, tg_mtproto_rpc_result& answer)
{
    // The random id is the same for each try, so a repeated request doesn't put a second message
    // into the chat.
    const tg_media_target target{upload.target.peer, upload.target.topic, upload.caption, upload.messages.front()};
    if (upload.as_photo)
        return ask_for_message(upload, request_for(tg_mtproto_build_messages_send_media_photo, target, file), answer,
                               "mtproto sendMedia(photo)");
    return ask_for_message(
        upload, request_for(tg_mtproto_build_messages_send_media_document, target, file, mime_type(upload.name)),
        answer, "mtproto sendMedia(document)");
}

tg_outcome send_album(const tg_upload_state& upload, tg_mtproto_rpc_result& answer)
{
    const tg_media_target target{upload.target.peer, upload.target.topic, upload.caption};
    const std::span<const tg_uploaded_media> items = std::span(upload.album.items).first(upload.album.count);
    // As many ids as pieces, and in the same order, so that each piece keeps its id when the album
    // is sent again.
    const std::span<const std::uint64_t> ids = std::span(upload.messages).first(upload.album.count);
    return ask_for_message(upload, request_for(tg_mtproto_build_messages_send_multi_media, target, items, ids), answer,
                           "mtproto sendMultiMedia");
}

// It would be a pity about all the parts.
bool may_try_again(tg_upload_state& upload, tg_outcome outcome, const tg_mtproto_rpc_error& error)
{
    // A missing link uses up none of the tries and has pauses of its own.
    if (tg_found_no_link(outcome, upload.target))
        return upload.outage.goes_on(upload.pause);
    upload.outage.end();
    const bool is_asked_to_wait = upload.pause.begin(error.text);
    const bool is_passing = is_asked_to_wait || outcome != tg_outcome::refused || tg_transfer_is_own_trouble(error);
    // No answer, though the connection is still there. Such tries end after three instead of five.
    const bool is_unreadable = outcome == tg_outcome::no_answer && upload.target.context->connected;
    if (!is_passing || ++upload.tries >= (is_unreadable ? most_unreadable : most_tries))
        return false;
    // One second after the first refusal, then two, four and eight. A wait that the service asked
    // for must not be replaced by a shorter one, and without an answer there is no pause at all.
    if (!is_asked_to_wait && outcome != tg_outcome::no_answer)
        upload.pause.begin_after(upload.tries);
    return true;
}

// Whether a refusal tells that no earlier try was carried out: else its message would be the answer. Who asks too
// often is refused before the service looks.
bool denies_earlier_tries(const tg_mtproto_rpc_error& error)
{
    constexpr std::int32_t too_often = 420;
    // So code 400 clears the doubt about an earlier request, while 420 or 500 leaves it.
    return error.code != too_often && !tg_transfer_is_own_trouble(error);
}

// "FILE_PART_3_MISSING": that one has to be sent again. Not for ever.
bool send_forgotten(tg_upload_state& upload, std::string_view refusal)
{
    if (!tg_take_piece(refusal, "FILE_PART_") || !refusal.ends_with("_MISSING"))
        return false;
    // Of "3_MISSING" the digits before the underscore remain. The number counts from zero, like
    // the parts here.
    const std::optional<std::uint32_t> part = tg_parse_decimal_ulong(refusal.substr(0, refusal.find('_')));
    // A number outside the file is ignored. Over the whole upload, no more parts are sent again
    // than the file has.
    if (!part || *part >= upload.part_count || upload.times_forgotten == upload.part_count)
        return false;
    ++upload.times_forgotten;
    // The next step sends this part alone, and the one after its confirmation asks for the message
    // again.
    upload.forgotten = part;
    upload.tries = 0;
    return true;
}

// The parts would be of two files. One that was only removed is still whole.
bool has_changed(const tg_upload_state& upload)
{
    const std::optional<tg_file_stamp> now = tg_file_stamp_of(upload.path.c_str());
    // Without a stamp from either time there is nothing to compare, and the file counts as
    // unchanged. That also holds for an album's message, which has no file.
    return upload.stamp && now && *now != *upload.stamp;
}

// Asks for the message, or adds the piece to the album, once all parts are confirmed. What the
// answer says about earlier tries is noted before it's decided whether to ask again.
step finish(tg_upload_state& upload)
{
    // Once a request may have been carried out, a changed file no longer stops it: asking again is
    // the way to learn whether the message is there.
    if (!upload.may_be_sent && has_changed(upload)) {
        tg_mtproto_query_fail = tg_upload_file_changed;
        return step::finished;
    }
    const tg_uploaded_file file{upload.id, upload.part_count, upload.name, upload.is_big()};
    const bool is_item = is_album_item(upload.kind);
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = is_item                                ? add_to_album(upload, file, answer)
                               : upload.kind == tg_upload_kind::album ? send_album(upload, answer)
                                                                      : send_message(upload, file, answer);
    if (outcome == tg_outcome::answered) {
        upload.result = tg_upload_result::sent;
        return step::finished;
    }
    const tg_mtproto_rpc_error error = tg_mtproto_parse_rpc_error(answer).value_or(tg_mtproto_rpc_error());
    // The second is said while an earlier try is still being carried out.
    if (!is_item && (outcome == tg_outcome::no_answer || error.text == "RANDOM_ID_DUPLICATE"))
        upload.may_be_sent = true;
    else if (outcome == tg_outcome::refused && denies_earlier_tries(error))
        upload.may_be_sent = false;
    // The forgotten part is looked at first, since that refusal is cured by sending the part and
    // not by waiting.
    if (send_forgotten(upload, error.text) || may_try_again(upload, outcome, error))
        return step::more;
    // The user mustn't be told that it failed while the message may be in the chat.
    if (upload.may_be_sent)
        upload.result = tg_upload_result::unconfirmed;
    return step::finished;
}

}  // namespace

// Defined here, where the state is a complete type, which its owner needs in order to delete it.
tg_upload::tg_upload() = default;
tg_upload::~tg_upload() = default;

// Starts an upload without sending anything. `path` isn't read for an album's message. Whenever
// the answer isn't `started`, no new upload is left running, and a new one can be begun unless
// another still runs.
tg_upload_begun tg_mtproto_upload_begin(tg_upload& upload, const tg_mtproto_op_context& target,
                                        const tg_outgoing_text& caption, const char* path, std::FILE* log,
                                        tg_upload_kind kind)
{
    tg_mtproto_op_context chat = target;
    if (is_for_album_chat(kind)) {
        // Asked before any work, so that a full album doesn't cost an upload whose piece has no
        // place.
        if (!has_room_in(upload.album, kind))
            return tg_upload_begun::not_possible;
        chat.peer = upload.album.peer;
        chat.topic = upload.album.topic;
    }
    const bool has_content = kind == tg_upload_kind::album ? upload.album.count > 0 : *path != '\0';
    if (upload.running || !has_content || !chat.peer.is_reachable())
        return tg_upload_begun::not_possible;
    // A reason from an earlier request would otherwise be shown for this one.
    tg_mtproto_query_fail.clear();
    if (!fits_below(caption.text)) {
        tg_mtproto_query_fail = tg_upload_caption_too_long;
        return tg_upload_begun::caption_too_long;
    }
    upload.running = std::make_unique<tg_upload_state>(chat, caption, log, upload.album);
    upload.running->kind = kind;
    const tg_upload_begun begun =
        kind == tg_upload_kind::album ? tg_upload_begun::started : prepare(*upload.running, path);
    // Drops the half-prepared state, so that `tg_mtproto_upload_runs` doesn't report it.
    if (begun != tg_upload_begun::started)
        upload.running.reset();
    return begun;
}

tg_transfer_step tg_mtproto_upload_step(tg_upload& all)
{
    // A failure leaves the result as it was, so a further call would try once more. Callers have
    // to stop at the first `finished`.
    if (!all.running || all.running->result != tg_upload_result::failed)
        return step::finished;
    tg_upload_state& upload = *all.running;
    // Waits one moment per step and returns, so that a cancel is noticed during a long pause.
    if (upload.pause.lasts() || upload.outage.awaits_link(*upload.parts.context))
        return step::more;
    if (upload.parts.context->is_unwanted)
        upload.parts = upload.target.for_files();
    // Must come before the next test: all parts count as confirmed here, and the message would
    // just be refused again.
    if (upload.forgotten)
        return send_alone(upload);
    // An album's message has no parts, so 0 equals 0 and its first working step comes here.
    if (upload.confirmed == upload.part_count)
        return finish(upload);
    // A connection with a listener is shared with others, whose reading could swallow the answers
    // of a window.
    const bool has_own_connection = upload.parts.context->listener == nullptr;
    return !upload.alone && upload.fallbacks <= most_fallbacks && has_own_connection ? send_in_window(upload)
                                                                                     : send_alone(upload);
}

void tg_transfer_note_link(tg_upload& upload, bool has_link)
{
    if (upload.running)
        upload.running->outage.note_link(has_link);
}

void tg_mtproto_upload_cancel(tg_upload& upload)
{
    // What is sent stays so.
    if (!upload.running || upload.running->result != tg_upload_result::failed)
        return;
    // Only marks the outcome. The next step then returns `finished`, and the state stays until the
    // upload is ended.
    upload.running->result = upload.running->may_be_sent ? tg_upload_result::unconfirmed : tg_upload_result::cancelled;
    tg_gui_log("upload: cancelled by user");
}

tg_upload_result tg_mtproto_upload_end(tg_upload& all)
{
    if (!all.running)
        return tg_upload_result::failed;
    tg_upload_state& upload = *all.running;
    // Copied, since the state is gone before the function returns.
    const tg_upload_result result = upload.result;
    // Answers may still be on their way, for example after a cancel. Closing the connection keeps
    // them from whoever uses it next.
    if (!upload.window.empty())
        upload.window.give_up(upload.parts);
    if (result == tg_upload_result::unconfirmed)
        tg_mtproto_query_fail = tg_upload_not_confirmed;
    if (upload.kind == tg_upload_kind::album) {
        tg_gui_log("album: send rc=%d, photos %u (%.40s)", static_cast<int>(result), all.album.count,
                   tg_mtproto_query_fail);
        // Happens whatever the result was, so after a failure the pieces have to be uploaded
        // again.
        all.album.count = 0;
    }
    tg_gui_log("upload: end rc=%d, parts %lu, window %u, fallbacks %lu", static_cast<int>(result), upload.part_count,
               tg_transfer_window::room, upload.fallbacks);
    all.running.reset();
    return result;
}

bool tg_mtproto_upload_runs(const tg_upload& upload)
{
    return upload.running != nullptr;
}

bool tg_mtproto_upload_became_file(const tg_upload& upload)
{
    // To be asked before the upload is ended, as nothing is known afterwards. True for a photo too
    // large to be sent as one.
    return upload.running && is_photo(upload.running->kind) && !upload.running->as_photo;
}

tg_transfer_progress tg_mtproto_upload_progress(const tg_upload& upload)
{
    // Counted in parts, not bytes. It can fall back never below what was confirmed without a gap;
    // without an upload both numbers are zero.
    return upload.running ? tg_transfer_progress{upload.running->confirmed, upload.running->part_count}
                          : tg_transfer_progress();
}

tg_upload_result tg_mtproto_file_send(tg_upload& upload, const tg_transfer_watcher& watcher)
{
    // A cancel doesn't leave the loop by itself: the next step sees the changed result and ends
    // it, so the ending is the same in all cases.
    while (tg_mtproto_upload_step(upload) == step::more)
        if (watcher(tg_mtproto_upload_progress(upload)))
            tg_mtproto_upload_cancel(upload);
    return tg_mtproto_upload_end(upload);
}

const char* tg_mtproto_upload_failure_text()
{
    struct refusal {
        std::string_view error;
        tg_wording text;
    };
    static constexpr std::array refusals{
        refusal{"PHOTO_INVALID_DIMENSIONS",
                {1795, "Telegram refused the photo's size (width + height over 10000, or over 20:1)"}},
        refusal{"PHOTO_EXT_INVALID", {1796, "Telegram does not take this image format as a photo"}},
        refusal{"IMAGE_PROCESS_FAILED", {1797, "Telegram could not decode the image"}},
        refusal{"PHOTO_SAVE_FILE_INVALID", {1798, "Telegram could not save the photo"}},
        refusal{tg_upload_caption_too_long, {2820, "The caption is longer than 1024 characters"}},
        refusal{tg_upload_file_changed, {2550, "the file was changed meanwhile"}},
        refusal{tg_upload_not_confirmed, {1346, "Not confirmed: check the chat before resending"}},
    };
    // Compares the whole text, so a known error with anything around it is shown as it stands.
    // That text belongs to the shared buffer and changes with the next failure.
    const auto* const known = std::ranges::find(refusals, tg_mtproto_query_fail.view(), &refusal::error);
    return known != refusals.end() ? tg_str(known->text) : tg_mtproto_query_fail.c_str();
}
