// An answer of the service, written as text.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <string_view>

#include "tg_mtproto_answer.hpp"
#include "tl_codec.hpp"

class test_answer {
public:
    explicit test_answer(std::string_view text) : bytes_(tl::encode(tl::parse(text))) {}
    static test_answer of_bytes(std::string bytes) { return test_answer(std::move(bytes), 0); }

    // As long as this object lasts.
    operator tg_mtproto_rpc_result() const { return {0, tl::decode_int(bytes_), tg_bytes_of(bytes_).subspan(4)}; }

private:
    test_answer(std::string bytes, int) : bytes_(std::move(bytes)) {}

    std::string bytes_;
};
