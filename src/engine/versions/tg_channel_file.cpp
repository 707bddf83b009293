/*
 * Fetches a named file from a channel and installs files under a digest check. A fetch resolves
 * the channel, searches its posts for a fitting document, downloads that to the destination and
 * hashes what arrived there. Each stage runs only when the one before it succeeded, and the result
 * of the first that fails is returned. Installing is separate: it copies and hashes in a single
 * pass, and commits the copy only when the digest agrees.
 */
#include "tg_channel_file.hpp"

#include <array>
#include <optional>

#include "tg_ask.hpp"
#include "tg_download.hpp"
#include "tg_file.hpp"
#include "tg_hex.hpp"
#include "tg_history_requests.hpp"
#include "tg_known_versions.hpp"
#include "tg_lent_messages.hpp"
#include "tg_log.hpp"
#include "tg_mtproto_crypto.hpp"
#include "tg_mtproto_quiet_stream.hpp"
#include "tg_resolve.hpp"

namespace {

using result = tg_update_result;

constexpr std::size_t sha256_digits = 64;

result end_with(result how, std::string_view line)
{
    tg_gui_log(line);
    return how;
}

// The digest of all that a stream holds. It is copied on the way when there is somewhere to copy it
// to. Empty when it can't be read.
tg_plain_text<65> digest_of(std::FILE* source, std::FILE* copy = nullptr)
{
    tg_sha256_context hash;
    tg_mtproto_sha256_init(hash);
    std::array<std::uint8_t, 4096> block;
    // A read error ends this loop just as the end of the file does. Only `ferror` below tells them
    // apart, and without it the digest of half a file would pass for that of the whole.
    while (const std::size_t count = std::fread(block.data(), 1, block.size(), source)) {
        tg_mtproto_sha256_update(hash, tg_bytes_in(block).first(count));
        if (copy != nullptr)
            std::fwrite(block.data(), 1, count, copy);
    }
    tg_plain_text<65> digits;
    if (std::ferror(source) == 0)
        tg_append_hex(digits, tg_mtproto_sha256_final(hash));
    return digits;
}

// The name must match exactly. An announced size must match to the byte; with size 0, any document
// of up to 1048576 bytes will do, so one of 1048577 is turned away.
bool is_wanted(const tg_document_ref& document, const tg_channel_file& file)
{
    constexpr std::uint64_t largest_unknown = 1048576;
    const bool has_size = file.size != 0 ? document.size == file.size : document.size <= largest_unknown;
    return document.usable && !document.file_reference.empty() && document.file_name == file.name && has_size;
}

// The newest post wins: a file may have been published once more.
std::optional<tg_document_ref> newest_match(const tg_message_text_list& list, const tg_channel_file& file)
{
    // Points into `list`, so the document is copied out before the list can be filled again. Ids
    // decide, not the order in which the posts came: of 40, 52 and 47 it is 52.
    const tg_message_record* newest = nullptr;
    for (const tg_message_record& post : list.records())
        if (is_wanted(post.document, file) && (newest == nullptr || post.id > newest->id))
            newest = &post;
    return newest != nullptr ? std::optional(newest->document) : std::nullopt;
}

// The service finds words in file names, but not every name by itself. Then the last posts are
// looked through.
result find_document(const tg_mtproto_request_target& target, const tg_input_peer& channel, const tg_channel_file& file,
                     std::FILE* log, tg_message_text_list& posts, tg_document_ref& document)
{
    // First up to 10 documents that match the name, then up to 30 without any text. The second
    // search is made only when the first was answered and had no match; one that isn't answered
    // ends it all.
    for (const tg_message_search search :
         {tg_message_search{.text = file.name, .limit = 10, .filter = tg_search_filter::documents},
          tg_message_search{.limit = 30, .filter = tg_search_filter::documents}}) {
        const tg_request<512> request(tg_mtproto_build_messages_search, channel, search);
        tg_mtproto_rpc_result answer;
        if (tg_ask(target, request, answer, {log, "channel file"}) != tg_outcome::answered ||
            tg_mtproto_parse_message_text_list(answer, posts) != tg_mtproto_tl_status::ok)
            return end_with(result::failed, "channel file: the search was not answered");
        if (const std::optional<tg_document_ref> found = newest_match(posts, file)) {
            document = *found;
            return result::done;
        }
    }
    return end_with(result::not_there, "channel file: no post carries that file");
}

result find_in_channel(tg_update_source& source, std::string_view username, const tg_channel_file& file,
                       tg_document_ref& document)
{
    // Nothing is asked when there is no list to borrow. The result is `failed` then, with no
    // reason and no line in the log.
    const tg_lent_messages posts;
    if (!posts)
        return result::failed;
    const tg_mtproto_quiet_stream quiet(source.log);
    tg_input_peer channel;
    const tg_resolve_status resolved = tg_mtproto_channel_peer(source.home, username, channel, quiet);
    // The posts are searched only with a channel that was found, as `channel` isn't filled in
    // otherwise.
    const result found = resolved == tg_resolve_status::found
                             ? find_document(source.home, channel, file, quiet, *posts, document)
                             // Both are numbered alike.
                             : end_with(static_cast<result>(resolved), "channel file: the channel was not found");
    // Covers both a channel that wasn't found and a search that brought nothing.
    if (found != result::done)
        source.reason = tg_mtproto_query_fail;
    return found;
}

// Runs the whole download before it returns. A download that doesn't begin gives a reason only
// when the destination can't be created; otherwise the reason stays empty, as the fetch has
// cleared it.
bool download(tg_update_source& source, const tg_document_ref& document, const char* destination)
{
    tg_download file;
    const tg_download_begun begun = tg_mtproto_download_begin_at(file, source.files, document, destination, source.log);
    if (begun == tg_download_begun::cannot_create)
        tg_format(source.reason, "Could not write %s", destination);
    if (begun != tg_download_begun::started)
        return false;
    // The condition does the work: each call is one step.
    while (tg_mtproto_download_step(file) == tg_transfer_step::more) {
    }
    tg_download_text text;
    const bool is_complete = tg_mtproto_download_end(file, text) == tg_download_result::complete;
    if (!is_complete)
        source.reason = text;
    return is_complete;
}

}  // namespace

tg_update_result tg_mtproto_fetch_channel_file_on(tg_update_source& source, std::string_view channels,
                                                  const tg_channel_file& file, const char* destination)
{
    // Otherwise the words of an earlier failure would still be there after a success.
    source.reason.clear();
    const std::string_view username = tg_update_channel_at(channels, 0);
    if (username.empty())
        return end_with(result::not_there, "channel file: no release channel is set");
    // Checked before anything goes over the network. A digest has 64 digits or is left out: one of
    // 63 could never match, and the download would be in vain. `destination` may be empty but not
    // null, as its first character is read.
    if (file.name.empty() || *destination == '\0' || (!file.sha256.empty() && file.sha256.size() != sha256_digits))
        return result::failed;

    tg_document_ref document;
    if (const result found = find_in_channel(source, username, file, document); found != result::done)
        return found;
    if (!download(source, document, destination)) {
        // The destination must be a path that the caller can spare: what is there is removed after
        // a failure, also when the download didn't begin.
        tg_file_remove(destination);
        return end_with(result::failed, "channel file: the download failed");
    }
    // Hashes the file as it is on the disk, so that damage in writing shows as well. The texts are
    // compared digit by digit, which is why capital letters in `file.sha256` would not match.
    if (!file.sha256.empty() && tg_gui_file_sha256_hex(destination) != file.sha256) {
        tg_file_remove(destination);
        return end_with(result::wrong_file, "channel file: not the file expected, removed");
    }
    return end_with(result::done, "channel file: fetched and checked");
}

tg_plain_text<65> tg_gui_file_sha256_hex(const char* path)
{
    const tg_open_file file = tg_file_fopen_read(path);
    return file != nullptr ? digest_of(file.get()) : tg_plain_text<65>();
}

tg_install_status tg_gui_install_copy(const char* from, const char* to, std::string_view sha256)
{
    if (tg_file_exists(to))
        return tg_install_status::taken;
    // Judged by the source, as there is no copy yet at this point.
    const bool is_program = tg_mtproto_file_is_amiga_executable(from);
    return tg_install_over(from, to, sha256, is_program ? tg_file_access::program : tg_file_access::everyone)
               ? tg_install_status::done
               : tg_install_status::failed;
}

// An empty `sha256` doesn't mean unchecked here, as it does in a fetch: a source that can be read
// gives 64 digits, which differ from it.
bool tg_install_over(const char* from, const char* to, std::string_view sha256, tg_file_access access)
{
    const tg_open_file source = tg_file_fopen_read(from);
    if (source == nullptr)
        return false;
    tg_file_replacement copy = tg_file_fopen_replace(to, access);
    // The order matters: `digest_of` fills the copy while it hashes, and `commit` is reached only
    // when the digest is right.
    return copy && digest_of(source.get(), copy.stream()) == sha256 && copy.commit() == tg_file_status::ok;
}
