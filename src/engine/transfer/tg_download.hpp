// Fetching a document into a file, from whichever data centre has it, eight parts on their way at
// once. A download runs in steps, so that a window can live in between.
//
// Nothing is seen of a file that isn't whole: it gets its name at the end. The target's texts have
// to last until then.
#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>

#include "tg_download_place.hpp"
#include "tg_op_context.hpp"
#include "tg_transfer.hpp"

// The numbers are the console's and the window's, which have a text for each.
enum class tg_download_begun { started = 0, not_found = 1, cannot_create = 3, no_room = 6 };
enum class tg_download_result { complete = 0, move_refused = 2, disk_full = 3, failed = 4, cancelled = 5 };

struct tg_download_state;
struct tg_download {
    tg_download();
    ~tg_download();

    std::unique_ptr<tg_download_state> running;  // null when none is
    tg_plain_text<96> message;                   // why the last one didn't begin
};

// The file of a message; of 0, the newest file in the chat or the topic. It goes to the drawer for downloads, and
// takes no other file's name.
[[nodiscard]] tg_download_begun tg_mtproto_download_begin(tg_download& download, const tg_mtproto_op_context& target,
                                                          std::uint32_t message_id, std::FILE* log);
// A document that the caller knows, to a path of his, which is replaced.
[[nodiscard]] tg_download_begun tg_mtproto_download_begin_at(tg_download& download, const tg_mtproto_op_context& target,
                                                             const tg_document_ref& document, const char* path,
                                                             std::FILE* log);
tg_transfer_step tg_mtproto_download_step(tg_download& download);
// The next step is the last one then.
void tg_mtproto_download_cancel(tg_download& download);

// The path of the file or, for a failure, the reason.
using tg_download_text = tg_download_path;
// Also ends one that isn't finished, and then nothing stays of it.
tg_download_result tg_mtproto_download_end(tg_download& download, tg_download_text& text);
bool tg_mtproto_download_runs(const tg_download& download);
// The message that the running one's file came with; 0 where the caller gave the document.
std::uint32_t tg_mtproto_download_message_id(const tg_download& download);
// Its sender may replace it meanwhile.
std::uint64_t tg_mtproto_download_document_id(const tg_download& download);
// Of the running one, in bytes.
tg_transfer_progress tg_mtproto_download_progress(const tg_download& download);

// All of it in one call.
struct tg_downloaded {
    tg_download_begun begun;
    tg_download_result result = tg_download_result::failed;
    tg_download_text text = {};
};
tg_downloaded tg_mtproto_file_download(const tg_mtproto_op_context& target, std::uint32_t message_id, std::FILE* log,
                                       const tg_transfer_watcher& watcher);
