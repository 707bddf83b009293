/*
 * Sets a serialized request inside the calls that name the interface layer and the client. The
 * wrapper and the request are written in one pass, outermost call first. `tg_mtproto_wrap_request`
 * uses a single static buffer, so its result must be used before the next call.
 */
#include "tg_mtproto_wrapper.hpp"

#include <optional>

#include "tg_mtproto_ids.hpp"
#include "tg_release.hpp"

namespace {

constexpr std::uint32_t layer = 214;

constexpr std::uint32_t no_flags = 0;
constexpr const char* device_model = "AmigaOS 4";
constexpr const char* system_version = "PowerPC";
constexpr const char* system_lang_code = "en-US";
constexpr const char* no_lang_pack = "";
constexpr const char* lang_code = "en";

std::array<std::uint8_t, tg_mtproto_largest_request> wrapped;

}  // namespace

tg_mtproto_tl_status tg_mtproto_build_initialized_query(tg_mtproto_tl_writer& out, std::uint32_t api_id,
                                                        tg_bytes_in request, tg_mtproto_updates updates)
{
    const std::optional<std::uint32_t> without_updates =
        updates == tg_mtproto_updates::welcome ? std::nullopt : std::optional(tg_id::invokeWithoutUpdates);
    // The fields go out by position, in the order that `initConnection` defines, so none may be
    // moved. The request comes last and raw, since it is a serialized object itself.
    return tg_mtproto_tl_write(out, without_updates, tg_id::invokeWithLayer, layer, tg_id::initConnection, no_flags,
                               api_id, device_model, system_version, tg_version, system_lang_code, no_lang_pack,
                               lang_code, tg_tl_raw{request});
}

tg_bytes_in tg_mtproto_wrap_request(std::uint32_t api_id, tg_bytes_in request, tg_mtproto_updates updates)
{
    // Writing starts at the front of the buffer, so `request` must not point into an earlier
    // result. The limit covers the wrapper and the request together.
    tg_mtproto_tl_writer out{wrapped};
    const tg_mtproto_tl_status status = tg_mtproto_build_initialized_query(out, api_id, request, updates);
    return status == tg_mtproto_tl_status::ok ? out.written() : tg_bytes_in();
}
