#pragma once

#include <cstdint>

// The forum topic that is open, where whatever is sent goes; 0 outside of one.
extern std::uint32_t tg_mtproto_send_topic;
