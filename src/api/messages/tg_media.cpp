/*
 * Reads photos and documents out of the service's answers into records that tell whether a
 * download is possible. Each size of a photo goes through `offer`, which keeps it in a list and
 * lets it compete for two places, the picture for the transcript and the full one. A document
 * collects its attributes first; then its kind is chosen, and only then is its thumbnail linked,
 * since that depends on the kind. The readers of uploads and of sticker and GIF lists build on the
 * same records. One switch, `sticker_stills`, is shared by all documents that are read.
 */
#include "tg_media.hpp"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

#include "tg_charset.hpp"
#include "tg_file_name.hpp"

namespace {

using status = tg_mtproto_tl_status;

// No photo or document has as many sizes or attributes.
constexpr std::uint32_t most_parts = 64;

// Looked at by `link_thumbnail` while a document is read, so a change doesn't reach thumbnails
// that were linked before.
bool sticker_stills = false;

// --- which of a photo's sizes ---

struct size_wish {
    std::uint32_t side;   // the nearer to this, the better
    std::uint32_t bytes;  // at most
};
// `bytes` is a hard limit and `side` only a wish: a picture of 1280 may be taken when nothing
// nearer to 800 came, but not one above 1 MiB.
constexpr size_wish display_wish{800, 1024 * 1024};
constexpr size_wish full_wish{1024, 2 * 1024 * 1024};

std::uint32_t side_of(const tg_photo_size& size)
{
    return std::max(size.width, size.height);
}

bool is_acceptable(const tg_photo_size& size)
{
    // The numbers come from the answer, so a size without a type, an area or a byte count is
    // refused before it can be chosen. That also catches a progressive one whose list of parts was
    // empty, as its `bytes` stays 0.
    constexpr std::uint32_t longest = 8192;
    return !size.type.empty() && size.width > 0 && size.height > 0 && side_of(size) <= longest && size.bytes > 0;
}

// A progressive one is only taken when there is no other.
bool is_better(const tg_photo_size& size, const tg_photo_size& chosen, const size_wish& wish)
{
    // An empty type means that nothing is chosen yet.
    if (chosen.type.empty())
        return true;
    if (size.is_progressive != chosen.is_progressive)
        return !size.is_progressive;
    // Of two that are as near, the smaller.
    const auto order = [&wish](const tg_photo_size& one) {
        // Compared by distance first, then by side. For a wish of 800, sides of 320 and 1280 are
        // both 480 away, so 320 wins. The larger is subtracted from, since unsigned numbers would
        // wrap below zero. On a full tie the one that came first stays.
        const std::uint32_t side = side_of(one);
        return std::pair(side < wish.side ? wish.side - side : side - wish.side, side);
    };
    return order(size) < order(chosen);
}

void offer(tg_photo_ref& photo, const tg_photo_size& size)
{
    if (!is_acceptable(size))
        return;
    // A full list doesn't end the choice: a ninth size can still become `display` or `full`.
    if (photo.size_count < photo.size_list.size())
        photo.size_list[photo.size_count++] = size;
    if (size.bytes <= display_wish.bytes && is_better(size, photo.display, display_wish))
        photo.display = size;
    if (size.bytes <= full_wish.bytes && is_better(size, photo.full, full_wish))
        photo.full = size;
}

void keep_stripped(tg_photo_ref& photo, tg_bytes_in thumbnail)
{
    constexpr std::size_t shortest = 3;
    // The length is tested first because `front` needs a byte. The first fitting thumbnail stays,
    // and one that is too long for its buffer is cleared, so no half of one is kept.
    const bool is_one = thumbnail.size() >= shortest && thumbnail.front() == 1;
    if (photo.stripped.empty() && is_one && !photo.stripped.assign(thumbnail))
        photo.stripped.clear();
}

status take_size(tg_mtproto_tl_reader& in, tg_photo_ref& photo)
{
    tg_api_object object;
    if (const status read = tg_mtproto_tl_read(in, object); read != status::ok)
        return read;
    // The fields are read from the object's own body, so sizes that are passed over below still
    // leave `in` at the next one.
    tg_mtproto_tl_reader body{object.body};
    tg_photo_size size;
    tg_bytes_in thumbnail;
    // Each part overwrites the one before, so after parts of 1000, 5000 and 20000 `size.bytes` is
    // 20000.
    const auto take_progress = [&size](tg_mtproto_tl_reader& at) { return tg_mtproto_tl_read(at, size.bytes); };
    status read = status::ok;
    switch (object.constructor) {
        case tg_id::photoSize:
            read = tg_mtproto_tl_read(body, size.type, size.width, size.height, size.bytes);
            break;
        case tg_id::photoSizeProgressive:
            // The last of its parts is the whole.
            size.is_progressive = true;
            read = tg_mtproto_tl_read(body, size.type, size.width, size.height, tg_tl_each(take_progress, most_parts));
            break;
        case tg_id::photoStrippedSize:
            read = tg_mtproto_tl_read(body, tg_tl_skip<std::string_view>(), thumbnail);
            // It returns without `offer`, because this is a placeholder and not a size to
            // download.
            keep_stripped(photo, thumbnail);
            return read;
        case tg_id::photoSizeEmpty:
        case tg_id::photoCachedSize:
        case tg_id::photoPathSize:
            return status::ok;
        default:
            return status::invalid_data;
    }
    if (read == status::ok)
        offer(photo, size);
    return read;
}

auto sizes_of(tg_photo_ref& photo)
{
    // The reader keeps a reference to `photo`, which must live until the read is over.
    return tg_tl_each([&photo](tg_mtproto_tl_reader& in) { return take_size(in, photo); }, most_parts);
}

auto unwanted_parts()
{
    // Nothing of these parts is kept, but they must be read past, as the fields behind them would
    // otherwise be read from the wrong place.
    return tg_tl_each([](tg_mtproto_tl_reader& in) { return tg_mtproto_tl_read(in, tg_tl_skip<tg_api_object>()); },
                      most_parts);
}

// One that is too long is as good as none.
void keep_reference(tg_file_reference& reference, tg_bytes_in bytes)
{
    // An empty reference makes `settle` call the photo unusable, and keeps a document out of
    // `tg_mtproto_parse_document_list`.
    if (!reference.assign(bytes))
        reference.clear();
}

void settle(tg_photo_ref& photo)
{
    // Needs the file reference and the chosen sizes in place, so it comes last. A photo whose
    // reading failed never gets here and stays unusable.
    const bool is_there = !photo.file_reference.empty();
    photo.usable = is_there && !photo.display.type.empty();
    photo.full_usable = is_there && !photo.full.type.empty();
}

// --- documents ---

// Whole seconds; what would be weeks is no duration.
std::uint32_t seconds_of(std::uint64_t duration)
{
    constexpr double too_long = 2097152;
    // The 64 bits are those of a `double`: 0x4004000000000000 is 2.5 and gives 2. The limit also
    // keeps the cast within range, and NaN fails the comparison and gives 0.
    const double seconds = std::abs(std::bit_cast<double>(duration));
    return seconds < too_long ? static_cast<std::uint32_t>(seconds) : 0;
}

status take_attribute(tg_mtproto_tl_reader& in, tg_document_ref& document)
{
    constexpr unsigned is_voice = 10;
    tg_api_object object;
    if (const status read = tg_mtproto_tl_read(in, object); read != status::ok)
        return read;
    tg_mtproto_tl_reader body{object.body};
    std::uint32_t flags = 0;
    std::uint64_t duration = 0;
    std::string_view name;
    status read = status::ok;
    switch (object.constructor) {
        case tg_id::documentAttributeImageSize:
            document.attributes |= tg_document_has_image_size;
            return tg_mtproto_tl_read(body, document.width, document.height);
        case tg_id::documentAttributeAnimated:
            document.attributes |= tg_document_is_animated;
            return status::ok;
        case tg_id::documentAttributeSticker:
            document.attributes |= tg_document_is_sticker;
            read = tg_mtproto_tl_read(body, flags, document.sticker_alt);
            document.sticker_alt = tg_whole_utf8(document.sticker_alt);
            return read;
        case tg_id::documentAttributeVideo:
            document.attributes |= tg_document_is_video;
            // A video's duration comes as a `double` in 64 bits and is converted below, while that
            // of audio is already a whole number and goes straight into the record.
            read = tg_mtproto_tl_read(body, flags, duration, document.width, document.height);
            document.duration = seconds_of(duration);
            return read;
        case tg_id::documentAttributeAudio:
            read = tg_mtproto_tl_read(body, flags, document.duration);
            // One attribute stands for both, and its flag tells them apart. It can only be tested
            // after the read that fills `flags`.
            document.attributes |= tg_tl_has(flags, is_voice) ? tg_document_is_voice : tg_document_is_audio;
            return read;
        case tg_id::documentAttributeFilename:
            read = tg_mtproto_tl_read(body, name);
            // If the name comes twice, the last one replaces the first and isn't appended to it.
            document.file_name.clear();
            tg_append_file_name(document.file_name, name);
            return read;
        case tg_id::documentAttributeHasStickers:
        case tg_id::documentAttributeCustomEmoji:
            return status::ok;
        default:
            return status::invalid_data;
    }
}

// Stickers are shown without their file's name, and whoever sends one could call any file so.
bool is_named_like_sticker(std::string_view name)
{
    constexpr std::array<std::string_view, 3> endings{".webp", ".tgs", ".webm"};
    // Without a name nothing speaks against a sticker. One called "a.pdf" loses the attribute in
    // `tg_mtproto_read_document` and is then shown by its other attributes, or as a file with its
    // name.
    return name.empty() ||
           std::ranges::any_of(endings, [name](std::string_view ending) { return tg_ascii_ends_with(name, ending); });
}

// An animated sticker is a sticker, and so on: the first that fits.
tg_document_kind kind_of(std::uint32_t attributes)
{
    // The order is the rule: animated and video together, 2 + 4 = 6, give an animation because
    // that row stands before video. An image size alone, 32, matches no row and gives a file.
    constexpr std::array<std::pair<tg_document_attribute, tg_document_kind>, 5> kinds{{
        {tg_document_is_sticker, tg_document_kind::sticker},
        {tg_document_is_animated, tg_document_kind::animation},
        {tg_document_is_voice, tg_document_kind::voice},
        {tg_document_is_video, tg_document_kind::video},
        {tg_document_is_audio, tg_document_kind::audio},
    }};
    for (const auto& [attribute, kind] : kinds)
        if ((attributes & attribute) != 0)
            return kind;
    return tg_document_kind::file;
}

void link_thumbnail(const tg_document_ref& document, tg_photo_ref& thumbnail)
{
    // With stills off a sticker keeps only its placeholder. That is copied out first, because the
    // next line empties the whole record.
    if (document.kind == tg_document_kind::sticker && !sticker_stills) {
        const tg_stripped_thumbnail stripped = thumbnail.stripped;
        thumbnail = {};
        thumbnail.stripped = stripped;
    }
    // Without a size or a reference there is nothing to download; the thumbnail stays unusable,
    // but its placeholder is kept.
    if (thumbnail.display.type.empty() || document.file_reference.empty())
        return;
    // The picture has no identity of its own. It is fetched under the document's id, hash and
    // reference, and `is_document_thumb` marks that. `settle` must follow, as the reference has
    // only now arrived.
    thumbnail.id = document.id;
    thumbnail.access_hash = document.access_hash;
    thumbnail.dc = document.dc;
    thumbnail.file_reference = document.file_reference;
    thumbnail.is_document_thumb = true;
    settle(thumbnail);
}

}  // namespace

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_photo_ref& photo)
{
    photo = {};
    std::uint32_t constructor = 0;
    std::uint32_t flags = 0;
    tg_bytes_in reference;
    status read = tg_mtproto_tl_read(in, constructor);
    // An empty photo is no error: its id is read, and the record stays unusable.
    if (read == status::ok && constructor == tg_id::photoEmpty)
        return tg_mtproto_tl_read(in, photo.id);
    if (read == status::ok && constructor != tg_id::photo)
        return status::invalid_data;
    // The arguments stand in the order of the answer. `flags` is filled by the same call that
    // later tests it, so it has to come before the optional parts.
    if (read == status::ok)
        read = tg_mtproto_tl_read(in, flags, photo.id, photo.access_hash, reference, tg_tl_skip<std::uint32_t>(),
                                  sizes_of(photo), tg_tl_if(flags, 1, unwanted_parts()), photo.dc);
    if (read != status::ok)
        return read;
    keep_reference(photo.file_reference, reference);
    settle(photo);
    return read;
}

tg_mtproto_tl_status tg_mtproto_read_document(tg_mtproto_tl_reader& in, tg_document_ref& document,
                                              tg_photo_ref& thumbnail)
{
    document = {};
    thumbnail = {};
    std::uint32_t constructor = 0;
    std::uint32_t flags = 0;
    tg_bytes_in reference;
    const auto take_one = [&document](tg_mtproto_tl_reader& at) { return take_attribute(at, document); };
    status read = tg_mtproto_tl_read(in, constructor);
    if (read == status::ok && constructor == tg_id::documentEmpty)
        return tg_mtproto_tl_read(in, document.id);
    if (read == status::ok && constructor != tg_id::document)
        return status::invalid_data;
    // The sizes go into `thumbnail` while the document is still being read. What they belong to is
    // filled in by `link_thumbnail` at the end.
    if (read == status::ok)
        read = tg_mtproto_tl_read(in, flags, document.id, document.access_hash, reference, tg_tl_skip<std::uint32_t>(),
                                  document.mime_type, document.size, tg_tl_if(flags, 0, sizes_of(thumbnail)),
                                  tg_tl_if(flags, 1, unwanted_parts()), document.dc, tg_tl_each(take_one, most_parts));
    if (read != status::ok)
        return read;
    keep_reference(document.file_reference, reference);
    // This must come before `kind_of`, which would otherwise choose sticker first, and the file's
    // name wouldn't be shown.
    if (!is_named_like_sticker(document.file_name))
        document.attributes &= ~std::uint32_t{tg_document_is_sticker};
    document.kind = kind_of(document.attributes);
    // Says only that the document was read. Whether it has a reference must be asked separately,
    // as `tg_mtproto_parse_document_list` does.
    document.usable = true;
    link_thumbnail(document, thumbnail);
    return read;
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_document_ref& document)
{
    // The sizes have to be read in any case to get to the fields behind them, so they go into a
    // record that is thrown away.
    tg_photo_ref unwanted;
    return tg_mtproto_read_document(in, document, unwanted);
}

bool tg_mtproto_set_sticker_stills(bool shown)
{
    return sticker_stills = shown;
}

namespace {

status read_uploaded(const tg_mtproto_rpc_result& answer, std::uint32_t constructor, std::uint32_t file,
                     tg_uploaded_media& media)
{
    // `media` is emptied first and filled only when all is there, so after a failure it holds
    // nothing, not even a part. Any failure is reported as invalid data.
    media = {};
    tg_uploaded_media read;
    const status end = tg_read_answer(answer, constructor, tg_tl_skip<std::uint32_t>(), tg_tl_is{file},
                                      tg_tl_skip<std::uint32_t>(), read.id, read.access_hash, read.file_reference);
    if (end != status::ok || read.id == 0 || read.file_reference.empty())
        return status::invalid_data;
    media = read;
    return status::ok;
}

}  // namespace

tg_mtproto_tl_status tg_mtproto_read_uploaded_photo(const tg_mtproto_rpc_result& answer, tg_uploaded_media& media)
{
    return read_uploaded(answer, tg_id::messageMediaPhoto, tg_id::photo, media);
}

tg_mtproto_tl_status tg_mtproto_read_uploaded_document(const tg_mtproto_rpc_result& answer, tg_uploaded_media& media)
{
    const status read = read_uploaded(answer, tg_id::messageMediaDocument, tg_id::document, media);
    // Set after the call, since `read_uploaded` resets the whole record.
    media.is_document = read == status::ok;
    return read;
}

tg_mtproto_tl_status tg_mtproto_parse_document_list(const tg_mtproto_rpc_result& answer, tg_document_list& list)
{
    constexpr std::array without_news{tg_id::messages_recentStickersNotModified,
                                      tg_id::messages_favedStickersNotModified, tg_id::messages_savedGifsNotModified};
    if (std::ranges::find(without_news, answer.result_constructor) != without_news.end())
        return status::ok;
    // Serves as the flags for `tg_tl_if` below: 1 sets bit 0, and the object before the documents
    // is skipped. Saved GIFs have no such object and give 0.
    const std::uint32_t has_packs = answer.result_constructor == tg_id::messages_savedGifs ? 0 : 1;
    if (has_packs != 0 && answer.result_constructor != tg_id::messages_recentStickers &&
        answer.result_constructor != tg_id::messages_favedStickers)
        return status::invalid_data;

    const auto take_one = [&list](tg_mtproto_tl_reader& in) {
        tg_document_ref document;
        const status read = tg_mtproto_tl_read(in, document);
        const auto known = list.documents();
        // Compared with all that the list holds, also from earlier calls, as it isn't cleared
        // here. So one list can gather several answers with each document once.
        const bool is_new = std::ranges::find(known, document.id, &tg_document_ref::id) == known.end();
        // A document that failed to read isn't usable, so this also keeps out broken ones before
        // `read` is returned. When the list is full, the rest is read and dropped.
        if (is_new && document.usable && !document.file_reference.empty() && known.size() < list.document_list.size())
            list.document_list[list.count++] = document;
        return read;
    };
    tg_mtproto_tl_reader in{answer.body};
    // The count below includes what earlier calls added, so ok means that the list holds
    // something, not that this answer was read to its end.
    const status read = tg_mtproto_tl_read(in, tg_tl_skip<std::uint64_t>(),
                                           tg_tl_if(has_packs, 0, tg_tl_skip<tg_api_object>()), tg_tl_each(take_one));
    // Some are better than none.
    return list.count > 0 ? status::ok : read;
}
