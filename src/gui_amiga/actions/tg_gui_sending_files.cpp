/*
 * Sends files and photos to the open chat, alone or as albums, and moves the composer's text along
 * as the caption of photos. A single file is started at once, and its end is told by say_end.
 * Several go into transfer.queue, which uploads them one after another and sends an album whenever
 * ten are uploaded or no file is left; tg_gui_upload_finished drives it on with each transfer that
 * ends. The caption leaves the composer before the start, waits in the session's drafts, and
 * returns to the composer if it didn't go out.
 */
#include "tg_gui_sending_files.hpp"

#include <algorithm>

#include "tg_album.hpp"
#include "tg_gui_composer_actions.hpp"
#include "tg_gui_editing.hpp"
#include "tg_gui_file_requester.hpp"
#include "tg_gui_photo_file.hpp"
#include "tg_gui_photos_dialog.hpp"
#include "tg_gui_shown_path.hpp"
#include "tg_log.hpp"
#include "tg_session_drafts.hpp"

namespace {

// Applies to one pick or one drop. Thirty files that can be uploaded make three full albums.
constexpr std::size_t most_files = 30;
constexpr std::size_t album_room = 10;

constexpr tg_wording uploading{140, "Uploading... (ESC cancels)"};
constexpr tg_wording cancelled{133, "Send cancelled"};

// --- the caption, which is the composer's text at first ---

void set_composer(tg_gui_chat_window& window, std::string_view text)
{
    tg_gui_composer_set(window.state, text);
    tg_gui_window_mention_refresh(window);
}

// An ENTER from before isn't meant for it.
void set_other_text(tg_gui_chat_window& window, std::string_view text)
{
    set_composer(window, text);
    if (!text.empty())
        window.state.unseen.note(tg_gui_unseen::change::text);
}

// With the letters that can't be shown here, and whom it mentions. From before the composer is emptied.
tg_draft draft_of(const tg_gui_chat_window& window, const tg_gui_caption& caption)
{
    const tg_session& session = window.session;
    tg_draft draft = tg_gui_draft_here(session, caption);
    // While a message is edited, the composer holds its text and not the draft's, so the original
    // letters are looked up in session.edited. The mentions found above stay.
    if (window.state.composer.edited_id != 0)
        draft.text = tg_original_text(session.edited.text.utf8_of(caption));
    return draft;
}

// A caption, and what it was in the composer.
struct taken_caption {
    // This one goes out with the files. The fields after it are the state from before, from which
    // keep_caption rebuilds the composer when nothing could be started.
    tg_draft caption;
    tg_draft draft;
    tg_original_text edited;
    std::vector<tg_named_person> named;
    bool is_whole;             // nothing of it had to stay there
    std::int32_t recalled;     // which old line it was
    std::string waiting = {};  // the draft behind that, which is back as long as the caption is gone
};

// The waiting draft, with lines of its own below what had to stay.
std::string waiting_below(const taken_caption& taken)
{
    // The line break is needed just when both parts exist: "rest" that had to stay and a waiting
    // "old" give "rest\nold", while a caption taken whole leaves "old" alone. keep_caption builds
    // the same text again to recognise it.
    return (taken.is_whole || taken.waiting.empty() ? "" : "\n") + taken.waiting;
}

// What went into the dialog leaves the composer, and what it had no room for stays. While a file begins, the user may
// write on, or the program be killed.
taken_caption take_caption(tg_gui_chat_window& window, const tg_gui_caption& typed)
{
    tg_session& session = window.session;
    const tg_gui_composer& composer = window.state.composer;
    // A copy, as tg_gui_composer_sent changes the text that the view points into. It is cut at the
    // caption that the composer gave, not at the typed one, which may have been changed in the
    // dialog.
    const std::string rest(composer.text.view().substr(tg_gui_caption_in(composer).size()));
    // Taken down before tg_gui_composer_sent, so that keep_caption can undo what follows. An edit
    // and its mentions are part of that.
    taken_caption taken{draft_of(window, typed),
                        tg_gui_draft_of_open_place(session),
                        session.edited.text,
                        session.mentions.named,
                        rest.empty(),
                        window.state.history.recalled};
    tg_gui_composer_sent(window.state);
    // The reference still points at the live composer, which by now holds what came back after the
    // sending: the draft that waited behind a recalled line, or nothing.
    taken.waiting = composer.text.view();
    set_other_text(window, rest + waiting_below(taken));
    tg_gui_draft_note(session);
    // Set after the shortened draft is noted and before tg_keep_drafts, so that both parts of the
    // text are stored together and neither is lost if the program ends while the file begins.
    session.drafts.set_caption(taken.caption);
    tg_keep_drafts(session);
    return taken;
}

// The edited message's text goes out with the files, and the draft is back that had to give way to it.
void leave_edited(tg_gui_chat_window& window)
{
    if (window.state.composer.edited_id == 0)
        return;
    // The text is copied and the composer emptied before the edit ends, so whatever stands there
    // afterwards is the draft that came back. A leftover "b" and a draft "a" become "b\na".
    const std::string text(window.state.composer.text.view());
    tg_gui_composer_set(window.state, {});
    tg_gui_window_end_edit(window);
    const std::string draft(window.state.composer.text.view());
    if (draft.empty())
        set_composer(window, text);
    else
        set_other_text(window, text + (text.empty() ? "" : "\n") + draft);
}

// Who finds it again after a crash would send it twice.
void end_caption(tg_gui_program& program)
{
    program.session.drafts.set_caption({});
    tg_keep_drafts(program.session);
}

// Nothing goes out, and nothing that was typed is lost.
void keep_caption(tg_gui_chat_window& window, const taken_caption& taken)
{
    tg_session& session = window.session;
    session.drafts.set_caption({});
    session.drafts.set(taken.draft);
    session.edited.text = taken.edited;
    session.mentions.named = taken.named;
    // What is in the composer now, including anything typed while the start was running.
    std::string typed_on(window.state.composer.text.view());
    // Behind an old line the draft waits again, as long as nothing was typed to it.
    const std::string below = waiting_below(taken);
    // With "Hi" taken and "old" waiting, an untouched composer reads "old": that part is cut off,
    // "Hi" returns and "old" waits behind it again. If the user made it "old!", it no longer fits,
    // and the composer gets "Hi\nold!". An empty text below fits anything typed.
    const bool can_wait = typed_on.ends_with(below);
    if (can_wait)
        typed_on.resize(typed_on.size() - below.size());
    const std::string& caption = taken.caption.text.shown();
    // Text that merely had no room continues the caption and is joined without a break: "abc" and
    // "def" are "abcdef" again. A break is put in just when the caption was taken whole and
    // something else was typed since.
    const bool is_another = taken.is_whole && !caption.empty() && !typed_on.empty();
    set_other_text(window, caption + (is_another ? "\n" : "") + typed_on);
    if (can_wait) {
        window.state.history.recalled = taken.recalled;
        window.state.history.draft = taken.waiting;
    }
}

// A caption that was typed for nothing is a line to recall, and the composer's text stays as it is.
tg_gui_photos_answer ask_how(tg_gui_chat_window& window, std::span<const tg_gui_path> photos, tg_gui_caption& typed)
{
    const tg_gui_photos_answer answer = tg_gui_window_send_photos_dialog(window, photos, typed);
    if (answer == tg_gui_photos_answer::cancelled) {
        // If the text is unchanged, the composer still has it, and a line to recall would be a
        // second copy.
        if (typed != tg_gui_caption_in(window.state.composer))
            tg_gui_history_add(window.state.history, typed);
        window.say(cancelled);
    }
    return answer;
}

// --- a single file ---

void say_why_not(tg_gui_chat_window& window, tg_upload_begun begun, bool is_photo)
{
    const std::string_view reason = tg_mtproto_upload_failure_text();
    switch (begun) {
        case tg_upload_begun::too_large:
            window.say_with({372, "File too big (%lu MiB limit on this build)"}, tg_gui_session_upload_limit_mib);
            break;
        case tg_upload_begun::unreadable:
            window.say(is_photo ? tg_wording{332, "Could not read that photo"}
                                : tg_wording{333, "Could not read that file"});
            break;
        case tg_upload_begun::empty:
            window.say(334, "That file is empty (0 bytes)");
            break;
        case tg_upload_begun::photo_refused:
            window.say_with({373, "Not sent as a photo: %.100s"},
                            reason.empty() ? tg_str(374, "not a valid JPEG or PNG") : reason);
            break;
        default:
            window.say(337, "Upload failed");
            break;
    }
}

// Connecting alone may take long, and Escape ends that, too.
bool start(tg_gui_chat_window& window, const tg_gui_path& path, bool is_photo, const tg_draft& caption,
           const tg_wording& status)
{
    // Said before the call below, which may take long, so the user sees what is going on and how
    // to end it.
    window.announce(status);
    const tg_gui_transfer_request request(window);
    tg_session& session = window.session;
    const std::string text = caption.text.utf8();
    const tg_upload_begun begun =
        is_photo ? tg_gui_session_transfer_start_photo(session, path.c_str(), text, caption.named)
                 : tg_gui_session_transfer_start_upload(session, path.c_str(), text, caption.named);
    if (begun != tg_upload_begun::started) {
        say_why_not(window, begun, is_photo);
        return false;
    }
    tg_gui_window_jump_to_bottom(window);
    // Noted for later: say_end chooses its wording by is_photo when the upload has ended.
    window.transfer.is_photo = is_photo;
    window.transfer.name = tg_gui_shown_name(path).view();
    return true;
}

void send_photo(tg_gui_chat_window& window, const tg_gui_path& path)
{
    tg_gui_caption typed;
    const tg_gui_photos_answer answer = ask_how(window, std::span(&path, 1), typed);
    // The dialog can also answer that the photo is to go as a plain file. It then takes the way of
    // an upload, still with its caption.
    const bool is_photo = answer == tg_gui_photos_answer::photos;
    if (answer == tg_gui_photos_answer::cancelled)
        return;
    const taken_caption taken = take_caption(window, typed);
    if (!start(window, path, is_photo, taken.caption,
               is_photo ? tg_wording{139, "Sending photo... (ESC cancels)"} : uploading)) {
        keep_caption(window, taken);
    } else {
        // Not before the start has succeeded, so that after a failure the edit is still open and
        // keep_caption can put its text back.
        leave_edited(window);
        if (tg_mtproto_upload_became_file(window.session.transfers.upload))
            window.announce({138, "Photo over 10 MiB; sending as file"});
    }
}

void say_end(tg_gui_program& program, const tg_ended_transfer& end)
{
    const bool is_photo = program.transfer.is_photo;
    switch (end.upload) {
        case tg_upload_result::sent:
            program.say(end.became_file ? tg_wording{329, "File sent (photo was over 10 MiB)"}
                        : is_photo      ? tg_wording{330, "Photo sent"}
                                        : tg_wording{331, "File sent"});
            break;
        case tg_upload_result::cancelled:
            program.say(is_photo ? tg_wording{335, "Photo upload cancelled"} : tg_wording{336, "Upload cancelled"});
            break;
        case tg_upload_result::unconfirmed:
            program.say_text(end.text);
            break;
        case tg_upload_result::failed:
            // A refusal that has a line of its own is told with that; otherwise the reason follows
            // the general words, and without a reason those stand alone.
            if (const auto refusal = tg_refusal_line(end.text); !refusal.empty())
                program.say_text(refusal);
            else if (end.text.empty())
                program.say(337, "Upload failed");
            else
                program.say_with({375, "Upload failed: %.100s"}, end.text);
            break;
    }
}

// --- several files ---

// Who reads that nothing was sent sends all of it again.
void say_not_sent(tg_gui_program& program, std::string_view reason)
{
    const tg_gui_send_queue& queue = program.transfer.queue;
    // Reads the queue as it stood when sending stopped, so it must come before end_queue. With 25
    // files, a refused second album gives "Album 2 not sent", as files are left; a refused third
    // gives "2 albums sent, the last not". The refusal's own line is used just when no album has
    // gone out, for it doesn't tell of those that have.
    if (queue.leaving > 0 && queue.next < queue.paths.size())
        program.say_with({387, "Album %d not sent: %.30s"}, queue.albums + 1, reason);
    else if (const auto refusal = tg_refusal_line(reason); queue.albums == 0 && !refusal.empty())
        program.say_text(refusal);
    else if (queue.albums == 0)
        program.say_with({385, "Album not sent: %.30s"}, reason);
    else
        program.say_with(queue.albums == 1 ? tg_wording{421, "%d album sent, the last not: %.24s"}
                                           : tg_wording{422, "%d albums sent, the last not: %.24s"},
                         queue.albums, reason);
}

void say_albums(tg_gui_program& program)
{
    const tg_gui_send_queue& queue = program.transfer.queue;
    tg_plain_text<96> line;
    const bool is_one = queue.album_items == 1;
    if (queue.albums > 1)
        tg_format(line,
                  queue.are_photos ? tg_str(427, "%d albums sent: %d photos") : tg_str(428, "%d albums sent: %d files"),
                  queue.albums, queue.album_items);
    else if (queue.are_photos)
        tg_format(line, is_one ? tg_str(423, "Album sent: %d photo") : tg_str(424, "Album sent: %d photos"),
                  queue.album_items);
    else
        tg_format(line, is_one ? tg_str(425, "Album sent: %d file") : tg_str(426, "Album sent: %d files"),
                  queue.album_items);
    // Of 23 photos with one unreadable, 22 go out as 10, 10 and 2: "3 albums sent: 22 photos, 1
    // skipped".
    if (queue.skipped > 0) {
        tg_plain_text<32> skipped;
        tg_format(skipped, tg_str(429, ", %d skipped"), queue.skipped);
        line.append(skipped);
    }
    program.say_text(line);
}

void end_queue(tg_gui_program& program)
{
    // Emptying the paths is what tells tg_gui_upload_finished that no queue runs any more. The
    // caption given back last is empty if the first album has taken it along.
    program.transfer.queue = {};
    tg_gui_session_batch_end(program.session);
    tg_gui_give_back_caption(program);
}

std::string_view reason_or(std::uint32_t text, const char* english)
{
    const std::string_view reason = tg_mtproto_upload_failure_text();
    return reason.empty() ? tg_str(text, english) : reason;
}

// The message with what was uploaded since the last album.
void start_album(tg_gui_program& program)
{
    tg_gui_send_queue& queue = program.transfer.queue;
    // The number is shown when there is more than one album to expect, or one has gone already.
    if (queue.albums > 0 || queue.paths.size() > album_room)
        program.say_with({384, "Sending album %d..."}, queue.albums + 1);
    else
        program.say(348, "Sending the album...");
    // Noted before the message starts. While leaving is above 0, the transfer that ends is the
    // album and not a file, which continue_queue and say_not_sent both go by.
    queue.leaving = tg_gui_session_batch_photos(program.session);
    // It stands below the first one only, and is empty from then on.
    const tg_draft& caption = program.session.drafts.caption();
    if (tg_gui_session_batch_send_album(program.session, caption.text.utf8(), caption.named) ==
        tg_upload_begun::started)
        return;
    // The reason is told first, as end_queue wipes the counts that the line is made of.
    say_not_sent(program, reason_or(386, "no reply"));
    end_queue(program);
}

// False when none is left.
bool start_one(tg_gui_program& program)
{
    tg_gui_send_queue& queue = program.transfer.queue;
    while (queue.next < queue.paths.size()) {
        // Moved on before the attempt, so a file that can't be started isn't tried twice. It also
        // makes the shown position count from 1: the first of twelve reads "1/12".
        const tg_gui_path& path = queue.paths[queue.next++];
        const tg_upload_begun begun = queue.are_photos
                                          ? tg_gui_session_transfer_start_batch_photo(program.session, path.c_str())
                                          : tg_gui_session_transfer_start_batch_doc(program.session, path.c_str());
        if (begun == tg_upload_begun::started) {
            tg_format(program.transfer.name, "%d/%d %.16s", queue.next, queue.paths.size(), tg_gui_shown_name(path));
            return true;
        }
        // A file that doesn't start costs just itself; the loop goes on with the next, and
        // say_albums names the number left out.
        ++queue.skipped;
        tg_gui_log("sendq: file %d of %d left out, rc=%d (%.40s)", queue.next, queue.paths.size(),
                   static_cast<int>(begun), tg_mtproto_query_fail);
    }
    return false;
}

// The next file, or the message with those that are there.
void start_next(tg_gui_program& program)
{
    // The room is tested first, so at ten uploaded no further file is taken from the queue. Twelve
    // files go as ten uploads, an album, two uploads and an album; the call after that finds
    // nothing uploaded and nothing left, and tells the sum.
    if (tg_gui_session_batch_photos(program.session) < album_room && start_one(program))
        return;
    if (tg_gui_session_batch_photos(program.session) > 0) {
        start_album(program);
        return;
    }
    say_albums(program);
    end_queue(program);
}

tg_wording sending(const tg_gui_send_queue& queue)
{
    return queue.are_photos ? tg_wording{135, "Sending photos... (ESC cancels)"}
                            : tg_wording{136, "Sending files... (ESC cancels)"};
}

// False when nothing will be sent.
bool start_queue(tg_gui_chat_window& window, std::vector<tg_gui_path> paths, bool are_photos)
{
    if (!tg_gui_session_batch_begin(window.session)) {
        window.say(134, "Could not start the upload");
        return false;
    }
    // A new queue, so that counts of albums, items and skipped files start from nothing.
    window.transfer.queue = {.paths = std::move(paths), .are_photos = are_photos};
    window.announce(sending(window.transfer.queue));
    const tg_gui_transfer_request request(window);
    // start_one passes over files that don't start, so false means that not one of them did.
    if (start_one(window))
        return true;
    window.say_with(are_photos ? tg_wording{430, "No photo sent: %.30s"} : tg_wording{431, "No file sent: %.30s"},
                    reason_or(432, "none was readable"));
    // Cleared by hand and not by end_queue, which would also give back the caption; begin_queue
    // does that through keep_caption, with the edit and the draft.
    window.transfer.queue = {};
    tg_gui_session_batch_end(window.session);
    return false;
}

void begin_queue(tg_gui_chat_window& window, std::vector<tg_gui_path> paths, bool are_photos)
{
    // Stays empty for plain files: they get no dialog, and the composer keeps its text.
    std::optional<taken_caption> taken;
    if (are_photos) {
        tg_gui_caption typed;
        const tg_gui_photos_answer answer = ask_how(window, paths, typed);
        if (answer == tg_gui_photos_answer::cancelled)
            return;
        // Photos may become files by the user's choice in the dialog. The caption is taken either
        // way.
        are_photos = answer == tg_gui_photos_answer::photos;
        taken = take_caption(window, typed);
    }
    if (!start_queue(window, std::move(paths), are_photos)) {
        if (taken)
            keep_caption(window, *taken);
        return;
    }
    // As with a single photo, the edit ends just after the start has succeeded.
    if (taken)
        leave_edited(window);
    tg_gui_window_jump_to_bottom(window);
}

void continue_queue(tg_gui_program& program, const tg_ended_transfer& end)
{
    tg_gui_send_queue& queue = program.transfer.queue;
    if (end.upload == tg_upload_result::sent) {
        // Above 0 it was an album that arrived; otherwise a single file was uploaded, and the next
        // step is simply taken.
        if (queue.leaving > 0) {
            // The caption is dropped once the first album is out, so the albums after it go
            // without one and the end of the queue has none to give back.
            end_caption(program);
            ++queue.albums;
            // Back to 0, so that the next transfer to end counts as a file's upload again.
            queue.album_items += std::exchange(queue.leaving, 0);
            program.say(sending(queue));
        }
        start_next(program);
        return;
    }
    // An album without confirmation may have arrived, so it is told in the transfer's own words
    // and not as unsent. A cancel is "Album cancelled" as long as none went out, and after that
    // the line names how many did.
    if (end.upload == tg_upload_result::unconfirmed)
        program.say_text(end.text);
    else if (end.upload != tg_upload_result::cancelled)
        say_not_sent(program, end.text.empty() ? tg_str(938, "upload failed") : end.text.view());
    else if (queue.albums == 0)
        program.say(350, "Album cancelled");
    else
        say_not_sent(program, tg_str(336, "Upload cancelled"));
    end_queue(program);
}

// --- what the user wants ---

bool may_send(tg_gui_chat_window& window, tg_sent_kind kind, const tg_wording& no_chat)
{
    if (!window.shows_chats() || !window.session.open.chat)
        window.say(no_chat);
    else if (tg_gui_session_transfer_busy(window.session))
        window.say({137, "A transfer is already running"});
    else
        return !tg_gui_window_cannot_write(window, kind);
    return false;
}

void pick(tg_gui_chat_window& window, bool are_photos, const tg_gui_file_question& question)
{
    // Tested here as well, so that nothing is said when no chats are shown; may_send by itself
    // would ask for a chat to be opened.
    if (!window.shows_chats() ||
        !may_send(window, are_photos ? tg_sent_kind::photo : tg_sent_kind::file, {141, "Open a chat first"}))
        return;
    // Too many are refused as a whole and not cut down to thirty. An empty list passes through the
    // branches without a word, and a single plain file goes without a caption, leaving the
    // composer alone.
    std::vector<tg_gui_path> paths = tg_gui_window_pick_files(window, question);
    if (paths.size() > most_files)
        window.say_with({390, "Pick at most %d files at a time"}, most_files);
    else if (paths.size() > 1)
        begin_queue(window, std::move(paths), are_photos);
    else if (paths.size() == 1 && are_photos)
        send_photo(window, paths.front());
    else if (paths.size() == 1)
        start(window, paths.front(), false, {}, uploading);
}

}  // namespace

void tg_gui_window_send_files(tg_gui_chat_window& window)
{
    pick(window, false, {.title = {926, "Send file to this chat"}});
}

void tg_gui_window_send_photos(tg_gui_chat_window& window)
{
    // "#?" matches any name, so photos without a usual ending can be picked, too.
    pick(window, true, {.title = {925, "Send photo to this chat"}, .pattern = "#?"});
}

void tg_gui_window_send_dropped(tg_gui_chat_window& window, std::vector<tg_gui_path> paths, std::size_t count)
{
    const auto is_photo = [](const tg_gui_path& path) { return tg_gui_attachment_is_photo(path.c_str()); };
    // One file that is no photo makes the whole drop go as files. An empty list counts as photos
    // here, and ends at the test for empty paths below.
    const bool are_photos = std::ranges::all_of(paths, is_photo);
    if (!may_send(window, are_photos ? tg_sent_kind::photo : tg_sent_kind::file,
                  {326, "Open a chat first, then drop the file"}))
        return;
    // Goes by count, which includes files that have no path in the list, and not by the size of
    // the list.
    if (count > most_files) {
        window.say_with({414, "Drop at most %d files at a time"}, most_files);
        return;
    }
    if (paths.empty()) {
        window.say(2557, "Not sent: the path of that file is too long");
        return;
    }
    // Others whose path is too long count as skipped.
    paths.resize(count);
    // Three dropped files with one usable path are three entries by now, two of them empty, and so
    // take the way of the queue.
    if (count > 1)
        begin_queue(window, std::move(paths), are_photos);
    else if (are_photos)
        send_photo(window, paths.front());
    else
        start(window, paths.front(), false, {}, {327, "Sending... (ESC cancels)"});
}

void tg_gui_upload_finished(tg_gui_program& program, const tg_ended_transfer& end)
{
    // A queue keeps its paths until it ends, so they tell whether this transfer belongs to it or
    // was a single file.
    if (!program.transfer.queue.paths.empty()) {
        continue_queue(program, end);
        return;
    }
    say_end(program, end);
    // Dropped just when the upload was sent. In the other cases the call below finds the caption
    // still there and returns it to the composer.
    if (end.upload == tg_upload_result::sent)
        end_caption(program);
    tg_gui_give_back_caption(program);
}

void tg_gui_give_back_caption(tg_gui_program& program)
{
    // Copied before the stored one is cleared, so the same caption can't be given back twice.
    const tg_draft caption = program.session.drafts.caption();
    program.session.drafts.set_caption({});
    if (caption.text.empty())
        return;
    const auto before = program.state.composer.text;
    tg_gui_draft_give_back(program.session, caption);
    // Marked just when the composer's text has really changed by it.
    if (program.state.composer.text != before)
        program.state.unseen.hold_text();
}
