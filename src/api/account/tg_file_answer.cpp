/*
 * Tells a redirect from a file part by the answer's constructor; only the latter has bytes to
 * read, behind two skipped numbers.
 */
#include "tg_file_answer.hpp"

tg_mtproto_tl_status tg_mtproto_parse_upload_file(const tg_mtproto_rpc_result& answer, tg_fetched_part& part)
{
    part = {};
    part.is_elsewhere = answer.result_constructor == tg_id::upload_fileCdnRedirect;
    if (part.is_elsewhere)
        return tg_mtproto_tl_status::ok;
    const tg_tl_skip<std::uint32_t> number;
    return tg_read_answer(answer, tg_id::upload_file, number, number, part.bytes);
}
