/*
 * Sends and fetches files, photos, stickers, GIFs and places for the commands typed in the chat.
 * Uploads and downloads follow one path: start the transfer, step it to its end within the same
 * command, then say how it went. Stickers and GIFs run through the same functions, told apart by a
 * constant set of texts. They share one list in the session, so chat.listed_media records which
 * kind it holds, while the numbers shown to the user are kept per kind with the ids behind them.
 */
#include <algorithm>

#include "tg_ask.hpp"
#include "tg_console_commands.hpp"
#include "tg_display.hpp"
#include "tg_scan.hpp"
#include "tg_sticker_list.hpp"
#include "tg_transfers.hpp"
#include "tg_writing_rights.hpp"

namespace {

constexpr std::size_t longest_path = 255;

// A path, in quotes or up to the first blank, and what stands behind it.
std::string take_path(std::string_view& rest)
{
    std::string_view path = rest.substr(0, rest.find(' '));
    if (tg_take_piece(rest, "\"")) {
        path = rest.substr(0, rest.find('"'));
        // For "my cat.jpg" Look the path is the 10 characters between the quotes, 11 are removed
        // with the closing quote, and Look is left as the rest. Without a closing quote the path
        // is all that remains, and std::min keeps remove_prefix within it.
        rest.remove_prefix(std::min(path.size() + 1, rest.size()));
    } else {
        rest.remove_prefix(path.size());
    }
    tg_skip_blanks(rest);
    return std::string(path.substr(0, longest_path));
}

// Blocks until the last step, so the command returns with the transfer over. The end is fetched
// once, after the steps.
tg_ended_transfer run_to_end(tg_session& session)
{
    while (tg_gui_session_transfer_step(session) == tg_transfer_step::more) {
    }
    return tg_gui_session_transfer_end(session);
}

// --- uploads ---

void say_why_not(tg_console_chat& chat, tg_upload_begun begun, bool is_photo)
{
    constexpr std::uint32_t most_characters = 1024;
    tg_chat_console& console = chat.console;
    switch (begun) {
        case tg_upload_begun::too_large:
            console.say({2222, "File too big (%lu MiB limit on this build).\n"}, tg_gui_session_upload_limit_mib);
            break;
        case tg_upload_begun::unreadable:
            console.say(is_photo ? tg_wording{2223, "Could not read that photo.\n"}
                                 : tg_wording{2224, "Could not read that file.\n"});
            break;
        case tg_upload_begun::caption_too_long:
            console.say({2299, "A caption holds %u characters at most."}, most_characters);
            break;
        case tg_upload_begun::empty:
            console.say({2225, "That file is empty (0 bytes).\n"});
            break;
        case tg_upload_begun::photo_refused:
            console.say({2226, "Not sent as a photo: %.100s.\n"},
                        tg_console_ui_text(tg_mtproto_query_fail.empty() ? tg_str(1802, "not a valid JPEG or PNG")
                                                                         : tg_mtproto_query_fail.c_str()));
            break;
        default:
            console.say({2228, "Upload failed.\n"});
            break;
    }
}

// The reason must not be null; an empty one gets the plain text. chat.say_refusal comes first
// because it returns true when it has dealt with the reason itself; otherwise the raw reason is
// shown, cut to 100 characters.
void say_upload_failure(tg_console_chat& chat, const char* reason)
{
    if (*reason == '\0')
        chat.console.say({2228, "Upload failed.\n"});
    else if (!chat.say_refusal(reason))
        chat.console.say({2227, "Upload failed: %.100s\n"}, tg_console_ui_text(reason));
}

// Asks first whether this kind of file may go to the chat, then starts, steps to the end and
// reports. A refusal or a failed start ends it before the first step.
void upload(tg_console_chat& chat, const std::string& path, std::string_view caption, bool is_photo)
{
    tg_session& session = chat.session;
    if (chat.say_refusal(tg_gui_session_refusal_of_file(session, is_photo ? tg_sent_kind::photo : tg_sent_kind::file)))
        return;
    chat.console.say(is_photo ? tg_wording{2217, "Uploading photo..."} : tg_wording{2218, "Uploading..."});
    // The caption is turned into UTF-8, while the path keeps the bytes that were typed.
    const tg_upload_begun begun =
        is_photo ? tg_gui_session_transfer_start_photo(session, path.c_str(), tg_console_utf8(caption))
                 : tg_gui_session_transfer_start_upload(session, path.c_str(), tg_console_utf8(caption));
    if (begun != tg_upload_begun::started) {
        say_why_not(chat, begun, is_photo);
        return;
    }
    const tg_ended_transfer end = run_to_end(session);
    // An unconfirmed upload may have arrived all the same, so chat.latest.any is reset for it as
    // for a sent one.
    if (end.upload == tg_upload_result::sent || end.upload == tg_upload_result::unconfirmed)
        chat.latest.any = 0;
    if (end.upload != tg_upload_result::sent)
        say_upload_failure(chat, end.text.c_str());
    else if (!is_photo)
        chat.console.say({2221, "File sent.\n"});
    else
        chat.console.say(end.became_file ? tg_wording{2219, "File sent (photo was over 10 MiB).\n"}
                                         : tg_wording{2220, "Photo sent.\n"});
}

// --- downloads ---

struct download_failure {
    tg_wording with_reason;
    tg_wording without_reason;
};

// The type of the argument picks the overload: this one is for a download that did not start, the
// other for one that ended badly. The caller rules out started before.
download_failure failure_of(tg_download_begun begun)
{
    // Stands in both fields, so the text is the same with or without a reason.
    constexpr tg_wording cannot_write{2209, "Could not write to downloads/.\n"};
    switch (begun) {
        case tg_download_begun::no_room:
            return {{0, "%.120s."}, {2210, "Not enough room for that file"}};
        case tg_download_begun::cannot_create:
            return {cannot_write, cannot_write};
        default:
            return {{2213, "No file: %.120s\n"}, {2214, "Download failed.\n"}};
    }
}

download_failure failure_of(tg_download_result result)
{
    constexpr tg_wording not_supported{2207, "File is on another server - not supported yet.\n"};
    switch (result) {
        case tg_download_result::move_refused:
            return {not_supported, not_supported};
        case tg_download_result::disk_full:
            return {{2208, "%.120s, the part was removed.\n"}, {2209, "Could not write to downloads/.\n"}};
        default:
            return {{2211, "Transfer failed: %.110s\n"}, {2212, "Transfer failed (server error).\n"}};
    }
}

void say_failure(tg_console_chat& chat, const download_failure& failure, const char* reason)
{
    chat.console.say(*reason == '\0' ? failure.without_reason : failure.with_reason, tg_console_ui_text(reason));
}

// --- stickers, GIFs and places ---

struct media_texts {
    tg_media_kind kind;
    // A pointer to member, since a constexpr table cannot name a chat that exists only at run
    // time; chat.*texts.numbers reaches the right list.
    tg_shown_numbers<std::uint64_t> tg_console_chat::*numbers;
    tg_wording title;
    tg_wording usage_below;
    tg_wording none;
    tg_wording usage;
};
constexpr media_texts stickers{tg_media_kind::stickers,
                               &tg_console_chat::stickers,
                               {2430, "Your stickers:"},
                               {2432, "/sticker n sends one to the open chat.\n"},
                               {2434, "This account has no recent stickers.\n"},
                               {2437, "Use /sticker n, with n as /sticker numbers them"}};
constexpr media_texts gifs{tg_media_kind::gifs,
                           &tg_console_chat::gifs,
                           {2431, "Your saved GIFs:"},
                           {2433, "/gif n sends one to the open chat.\n"},
                           {2435, "No saved GIFs on this account.\n"},
                           {2438, "Use /gif n, with n as /gif numbers them"}};

// Replaces the session's one media list. listed_media follows it: the kind after success, empty
// after a failure, so that the next send reads again instead of relying on a list that may be
// gone.
bool read_media(tg_console_chat& chat, const media_texts& texts)
{
    const tg_outcome outcome = tg_gui_session_media_list(chat.session, texts.kind);
    const bool is_read = outcome == tg_outcome::answered;
    if (!is_read)
        chat.console.say(tg_is_answer_too_large(outcome) ? tg_wording{2443, "The list is too big for this machine."}
                                                         : tg_wording{2436, "Could not read the list now"});
    chat.listed_media = is_read ? std::optional(texts.kind) : std::nullopt;
    return is_read;
}

// Ends /sticker, /gif and /location alike. Just a refusal gets the wording with room for
// Telegram's reason.
void say_media_end(tg_console_chat& chat, tg_outcome outcome)
{
    if (outcome == tg_outcome::answered) {
        chat.latest.any = 0;
        chat.console.say({2440, "Sent."});
    } else {
        chat.say_not_sent(outcome, outcome == tg_outcome::refused ? tg_wording{2291, "Telegram refused: %.48s"}
                                                                  : tg_wording{2441, "Could not send it now"});
    }
}

void list_media(tg_console_chat& chat, const media_texts& texts)
{
    if (!read_media(chat, texts))
        return;
    const std::size_t count = chat.session.lists.media.documents().size();
    if (count == 0) {
        chat.console.say(texts.none);
        return;
    }
    tg_console_page page;
    page.say(texts.title);
    page.end_line();
    tg_shown_numbers<std::uint64_t>& numbers = chat.*texts.numbers;
    // Numbers from an earlier, longer list must not stay behind. The new ones start at 1, so place
    // 0 is shown as 1.
    numbers = {};
    for (std::size_t place = 0; place < count; ++place) {
        numbers.show(static_cast<std::uint32_t>(place + 1), chat.session.lists.media.documents()[place].id);
        page.received(tg_gui_session_media_label(chat.session, place, texts.kind));
        page.end_line();
    }
    page.say(texts.usage_below);
    chat.console.print(page);
}

// Goes by what a number meant when it was shown. If /sticker showed a thing as 3 and a later
// reading has it at place 5, place 5 is sent; a number that was not shown counts from 1, so 3
// means place 2.
void send_media(tg_console_chat& chat, const media_texts& texts, std::string_view typed)
{
    tg_session& session = chat.session;
    const std::uint32_t number = tg_console_number(typed);
    // Checked here because /sticker and /gif can list without an open chat, so their table rows
    // carry no text for a missing one.
    if (!session.open.chat) {
        chat.console.say(tg_choose_first);
        return;
    }
    // After /gif the session holds GIFs, so /sticker 3 has to read the stickers first. A word that
    // is not a number is spared the request.
    if (number != 0 && chat.listed_media != texts.kind && !read_media(chat, texts))
        return;
    // A list that is read again may have the same thing in another place.
    const auto place_of = [&session](std::uint64_t id) {
        const std::span documents = session.lists.media.documents();
        return static_cast<std::size_t>(std::ranges::find(documents, id, &tg_document_ref::id) - documents.begin());
    };
    const std::uint64_t* const shown = (chat.*texts.numbers).find(number);
    // For number 0 the subtraction wraps to the largest size_t; the test below turns it away,
    // together with lost ids and numbers past the end.
    const std::size_t place = shown != nullptr ? place_of(*shown) : number - std::size_t{1};
    if (number == 0 || place >= session.lists.media.documents().size()) {
        chat.console.say(texts.usage);
        return;
    }
    // Copied out before sending, because a second reading replaces the list. File references
    // expire at Telegram and a fresh list brings new ones, so after such a refusal the thing is
    // looked up by id again and tried once more, not in a loop.
    const std::uint64_t wanted = session.lists.media.documents()[place].id;
    tg_outcome outcome = tg_gui_session_media_send(session, place);
    // The list is from a while ago.
    if (outcome == tg_outcome::refused && session.refusal().starts_with("FILE_REFERENCE_") && read_media(chat, texts) &&
        place_of(wanted) < session.lists.media.documents().size())
        outcome = tg_gui_session_media_send(session, place_of(wanted));
    say_media_end(chat, outcome);
}

void run_media(tg_console_chat& chat, const media_texts& texts, std::string_view number)
{
    if (number.empty())
        list_media(chat, texts);
    else
        send_media(chat, texts, number);
}

}  // namespace

void tg_console_sendfile(tg_console_chat& chat, std::string_view path)
{
    std::string_view rest = path;
    // There is no caption here, so an unquoted path runs to the end of the line and may contain
    // blanks; behind a quoted one the rest is dropped.
    const std::string name = path.starts_with('"') ? take_path(rest) : std::string(path);
    if (name.empty())
        chat.console.say({2216, "Usage: /sendfile <path>"});
    else
        upload(chat, name, "", false);
}

void tg_console_photo(tg_console_chat& chat, std::string_view path_and_caption)
{
    // Moves path_and_caption past the path, so what is left in it is the caption. A path with
    // blanks needs quotes here.
    const std::string path = take_path(path_and_caption);
    if (path.empty())
        chat.console.say({2215, "Usage: /photo <jpeg-or-png-path> [caption]"});
    else
        upload(chat, path, path_and_caption, true);
}

void tg_console_getfile(tg_console_chat& chat, std::string_view)
{
    chat.console.say({2205, "Downloading..."});
    // A download that did not start has its reason in the session, one that ended has it in
    // end.text.
    if (const tg_download_begun begun = tg_gui_session_transfer_start_newest(chat.session);
        begun != tg_download_begun::started) {
        say_failure(chat, failure_of(begun), chat.session.transfers.download.message.c_str());
        return;
    }
    const tg_ended_transfer end = run_to_end(chat.session);
    if (end.download == tg_download_result::complete)
        // Its sender has named it, on a disk that may know no UTF-8.
        chat.console.say({2206, "Saved to %s\n"}, tg_mtproto_is_utf8(end.text)
                                                      ? tg_console_received(end.text, tg_line_breaks::blank)
                                                      : tg_console_ui_text(end.text.c_str()));
    else
        say_failure(chat, failure_of(end.download), end.text.c_str());
}

void tg_console_sticker(tg_console_chat& chat, std::string_view number)
{
    run_media(chat, stickers, number);
}

void tg_console_gif(tg_console_chat& chat, std::string_view number)
{
    run_media(chat, gifs, number);
}

void tg_console_location(tg_console_chat& chat, std::string_view coordinates)
{
    // The row in the command table already asks for an open chat, so just the coordinates are
    // checked here.
    const std::optional<tg_location> location = tg_mtproto_parse_coordinates(coordinates);
    if (location)
        say_media_end(chat, tg_gui_session_send_location(chat.session, *location));
    else
        chat.console.say({2439, "Use /location latitude, longitude, as /location 45.4642, 9.19"});
}
