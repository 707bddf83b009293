#include "tg_file_requests.hpp"

namespace {

constexpr std::uint32_t no_flags = 0;
constexpr std::size_t largest_part = 524288;
constexpr std::uint32_t most_parts = 3000;
constexpr std::uint32_t most_big_parts = 8000;

constexpr bool is_allowed(const tg_file_part& part)
{
    constexpr std::uint32_t step = 4096;
    constexpr std::uint32_t largest = 1048576;
    return part.limit != 0 && part.limit % step == 0 && largest % part.limit == 0 && part.offset % step == 0;
}

template <class... values>
tg_mtproto_tl_status get_file(tg_mtproto_tl_writer& out, const tg_file_part& part, const values&... location)
{
    if (!is_allowed(part))
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::upload_getFile, no_flags, location..., std::uint64_t{part.offset},
                               part.limit);
}

bool is_part(tg_bytes_in bytes)
{
    return !bytes.empty() && bytes.size() <= largest_part;
}

}  // namespace

tg_mtproto_tl_status tg_mtproto_build_upload_get_document(tg_mtproto_tl_writer& out, const tg_document_ref& document,
                                                          const tg_file_part& part)
{
    constexpr std::string_view the_file_itself;
    if (!document.usable || document.file_reference.empty())
        return tg_mtproto_tl_status::invalid_argument;
    return get_file(out, part, tg_id::inputDocumentFileLocation, document.id, document.access_hash,
                    tg_bytes_in(document.file_reference), the_file_itself);
}

tg_mtproto_tl_status tg_mtproto_build_upload_get_photo(tg_mtproto_tl_writer& out, const tg_photo_ref& photo,
                                                       const tg_file_part& part)
{
    if (!photo.usable || photo.file_reference.empty() || photo.display.type.empty())
        return tg_mtproto_tl_status::invalid_argument;
    return get_file(out, part,
                    photo.is_document_thumb ? tg_id::inputDocumentFileLocation : tg_id::inputPhotoFileLocation,
                    photo.id, photo.access_hash, tg_bytes_in(photo.file_reference), photo.display.type.view());
}

tg_mtproto_tl_status tg_mtproto_build_upload_get_peer_photo(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                            std::uint64_t photo_id, const tg_file_part& part)
{
    return get_file(out, part, tg_id::inputPeerPhotoFileLocation, no_flags, peer, photo_id);
}

tg_mtproto_tl_status tg_mtproto_build_upload_save_file_part(tg_mtproto_tl_writer& out, std::uint64_t file_id,
                                                            std::uint32_t part, tg_bytes_in bytes)
{
    if (!is_part(bytes) || part >= most_parts)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::upload_saveFilePart, file_id, part, bytes);
}

tg_mtproto_tl_status tg_mtproto_build_upload_save_big_file_part(tg_mtproto_tl_writer& out, std::uint64_t file_id,
                                                                std::uint32_t part, std::uint32_t total_parts,
                                                                tg_bytes_in bytes)
{
    if (!is_part(bytes) || total_parts > most_big_parts || part >= total_parts)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::upload_saveBigFilePart, file_id, part, total_parts, bytes);
}
