// Requests for parts of files, in both directions.
#pragma once

#include "tg_media.hpp"
#include "tg_peer.hpp"

// A part of a file that is fetched. The service takes lengths of 4 KB, 8 KB and so on up to
// 1 MB, and offsets that are multiples of 4 KB.
struct tg_file_part {
    std::uint32_t offset = 0;
    std::uint32_t limit = 0;
};

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_upload_get_document(tg_mtproto_tl_writer& out,
                                                                        const tg_document_ref& document,
                                                                        const tg_file_part& part);
// In the size that was chosen for display.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_upload_get_photo(tg_mtproto_tl_writer& out,
                                                                     const tg_photo_ref& photo,
                                                                     const tg_file_part& part);
// The small profile photo.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_upload_get_peer_photo(tg_mtproto_tl_writer& out,
                                                                          const tg_input_peer& peer,
                                                                          std::uint64_t photo_id,
                                                                          const tg_file_part& part);

// Up to 512 KB a part, and 3,000 parts.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_upload_save_file_part(tg_mtproto_tl_writer& out,
                                                                          std::uint64_t file_id, std::uint32_t part,
                                                                          tg_bytes_in bytes);
// For files above 10 MB: 8,000 parts.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_upload_save_big_file_part(tg_mtproto_tl_writer& out,
                                                                              std::uint64_t file_id, std::uint32_t part,
                                                                              std::uint32_t total_parts,
                                                                              tg_bytes_in bytes);
