// A log for operations whose caller has no console to show it on: a temporary file that keeps
// the lines, tells in the end which one explains a failure, and goes with this object.
#pragma once

#include <cstdio>
#include <functional>
#include <string_view>

#include "tg_text.hpp"

class tg_mtproto_quiet_stream {
public:
    // Eight can be open at a time; one more is the fallback itself.
    explicit tg_mtproto_quiet_stream(std::FILE* fallback);
    tg_mtproto_quiet_stream(const tg_mtproto_quiet_stream&) = delete;
    tg_mtproto_quiet_stream& operator=(const tg_mtproto_quiet_stream&) = delete;
    ~tg_mtproto_quiet_stream() { close(); }

    // To print to.
    operator std::FILE*() const { return stream_; }

    // The last line that speaks of a failure, or else the last line; empty without any, and
    // for the fallback.
    tg_plain_text<256> capture_error() const;
    // Hands out all lines, long ones in several pieces; or copies them to another stream.
    void replay(const std::function<void(std::string_view piece)>& take) const;
    void replay(std::FILE* destination) const;
    // From here on the fallback takes the lines.
    void close();

private:
    std::FILE* fallback_;
    std::FILE* stream_;
};
