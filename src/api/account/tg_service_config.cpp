#include "tg_service_config.hpp"

#include "tg_api_ids.hpp"

tg_mtproto_tl_status tg_mtproto_parse_config_summary(const tg_mtproto_rpc_result& answer, tg_config_summary& config)
{
    config = {};
    return tg_read_answer(answer, tg_id::config, tg_tl_skip<std::uint32_t>(), config.date, config.expires,
                          config.test_mode, config.this_dc);
}
