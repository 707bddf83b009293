#include "tg_mtproto_quiet_stream.hpp"

#include <algorithm>
#include <array>
#include <string_view>

#include "newlib.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"

namespace {

std::array<bool, 8> slot_is_taken{};

// What the lines about failures have in common, whether or not they begin with a capital.
constexpr std::array<std::string_view, 8> signs_of_failure{"rror",    "ail",    "nvalid", "FLOOD",
                                                           "MIGRATE", "BANNED", "imeout", "onnect"};

tg_plain_text<32> file_of(std::size_t slot)
{
    tg_plain_text<32> name;
    tg_format(name, "T:tg-quiet-%d.tmp", slot);
    return name;
}

// A run that ended abruptly leaves its files behind.
void sweep_once()
{
    static const bool swept = [] {
        for (std::size_t slot = 0; slot < slot_is_taken.size(); ++slot)
            newlib::remove(file_of(slot).c_str());
        return true;
    }();
    (void)swept;
}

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
    sweep_once();
    slot_ =
        static_cast<std::size_t>(std::find(slot_is_taken.begin(), slot_is_taken.end(), false) - slot_is_taken.begin());
    std::FILE* const file = slot_ < slot_is_taken.size() ? tg_file_fopen_scratch(file_of(slot_).c_str()) : nullptr;
    if (file == nullptr)
        return;
    slot_is_taken[slot_] = true;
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

void tg_mtproto_quiet_stream::replay(std::FILE* destination) const
{
    if (stream_ != fallback_ && stream_ != destination)
        for_each_line(stream_, [destination](std::string_view line) { tg_print(destination, "%s", line); });
}

void tg_mtproto_quiet_stream::close()
{
    if (stream_ == fallback_)
        return;
    std::fclose(stream_);
    newlib::remove(file_of(slot_).c_str());
    slot_is_taken[slot_] = false;
    stream_ = fallback_;
}
