#include "tg_history_requests.hpp"

namespace {

// The program keeps no answers for the service to compare with.
constexpr std::uint64_t no_hash = 0;
constexpr std::uint32_t no_max_id = 0;
constexpr std::uint32_t no_min_id = 0;

}  // namespace

tg_mtproto_tl_status tg_mtproto_build_messages_get_history(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                           const tg_history_page& page)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getHistory, peer, page.offset_id, page.offset_date, page.add_offset,
                               tg_tl_needed(page.limit), no_max_id, no_min_id, no_hash);
}
