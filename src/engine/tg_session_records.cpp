#include "tg_session_records.hpp"

std::uint32_t tg_mtproto_send_topic = 0;
