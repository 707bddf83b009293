// A person's files on their way to her own chat and back, with nothing around them.
#pragma once

#include <cstdio>
#include <filesystem>

#include "tg_download.hpp"
#include "tg_mtproto_query.hpp"
#include "tg_upload.hpp"

// Times mean nothing then.
inline bool told(const char* failure, bool is_fine)
{
    if (!is_fine)
        std::printf("%s failed: %s\n", failure, tg_mtproto_query_fail.c_str());
    return is_fine;
}

inline bool upload(const tg_mtproto_op_context& chat, const char* path)
{
    tg_upload file;
    return told("an upload", tg_mtproto_upload_begin(file, chat, {}, path, stdout, tg_upload_kind::file) ==
                                     tg_upload_begun::started &&
                                 tg_mtproto_file_send(file, {}) == tg_upload_result::sent);
}

// The newest file, which is that one.
inline bool download(const tg_mtproto_op_context& chat, const char* path)
{
    const tg_downloaded done = tg_mtproto_file_download(chat, 0, stdout, {});
    const bool is_whole = done.result == tg_download_result::complete &&
                          std::filesystem::file_size(done.text.c_str()) == std::filesystem::file_size(path);
    std::filesystem::remove_all("downloads");
    return told("a download", is_whole);
}
