// TL objects for tests.
#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <vector>

#include "tg_mtproto_tl.hpp"

// What the values look like on the wire.
template <class... values>
std::vector<std::uint8_t> tl_bytes(const values&... value)
{
    std::vector<std::uint8_t> buffer(0x40000);
    tg_mtproto_tl_writer out{buffer};
    EXPECT_EQ(tg_mtproto_tl_status::ok, tg_mtproto_tl_write(out, value...));
    buffer.resize(out.length);
    return buffer;
}
