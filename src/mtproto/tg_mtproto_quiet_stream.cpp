#include "tg_mtproto_quiet_stream.hpp"

#include <algorithm>
#include <array>
#include <string_view>

#include "tg_format.hpp"

namespace {

// Each takes one of the files that a program may have open.
constexpr int most_at_a_time = 8;
int open_now = 0;

// What the lines about failures have in common, whether or not they begin with a capital.
constexpr std::array<std::string_view, 8> signs_of_failure{"rror",    "ail",    "nvalid", "FLOOD",
                                                           "MIGRATE", "BANNED", "imeout", "onnect"};

// Longer lines come in several pieces.
template <class function>
void for_each_line(std::FILE* stream, function take)
{
    std::array<char, 256> line;
    std::rewind(stream);
    while (std::fgets(line.data(), static_cast<int>(line.size()), stream) != nullptr)
        take(std::string_view(line.data()));
    // Between reading and writing the position must be set.
    std::fseek(stream, 0, SEEK_END);
}

bool speaks_of_failure(std::string_view line)
{
    return std::any_of(signs_of_failure.begin(), signs_of_failure.end(),
                       [line](std::string_view sign) { return line.find(sign) != std::string_view::npos; });
}

}  // namespace

tg_mtproto_quiet_stream::tg_mtproto_quiet_stream(std::FILE* fallback) : fallback_(fallback), stream_(fallback)
{
    // The C library's temporary files have no name that another program could meet.
    std::FILE* const file = open_now < most_at_a_time ? std::tmpfile() : nullptr;
    if (file == nullptr)
        return;
    ++open_now;
    stream_ = file;
}

tg_plain_text<256> tg_mtproto_quiet_stream::capture_error() const
{
    tg_plain_text<256> last;
    tg_plain_text<256> failure;
    if (stream_ == fallback_)
        return last;
    for_each_line(stream_, [&](std::string_view line) {
        line = line.substr(0, line.find_last_not_of("\r\n") + 1);
        // Dots show progress.
        if (line.find_first_not_of(". \t") == std::string_view::npos)
            return;
        last = line;
        if (speaks_of_failure(line))
            failure = line;
    });
    return failure.empty() ? last : failure;
}

void tg_mtproto_quiet_stream::replay(const std::function<void(std::string_view piece)>& take) const
{
    if (stream_ != fallback_)
        for_each_line(stream_, take);
}

void tg_mtproto_quiet_stream::replay(std::FILE* destination) const
{
    if (stream_ != destination)
        replay([destination](std::string_view piece) { tg_print(destination, "%s", piece); });
}

void tg_mtproto_quiet_stream::close()
{
    if (stream_ == fallback_)
        return;
    std::fclose(stream_);
    --open_now;
    stream_ = fallback_;
}
