#include "tg_login_turn.hpp"

#include <array>

namespace {

const char* file_in_drawer()
{
    tg_file_make_data_drawer();
    return "data/telegram-login.turn";
}

}  // namespace

tg_login_turn::tg_login_turn() : tg_file_turn(file_in_drawer()) {}

bool tg_login_can_be_saved(const char* path)
{
    // Longer than an authorization, and gone at the end of this function.
    constexpr std::array<char, 2048> filler{};
    const tg_file_replacement file = tg_file_fopen_replace(path, tg_file_access::owner);
    return file && std::fwrite(filler.data(), 1, filler.size(), file.stream()) == filler.size() &&
           std::fflush(file.stream()) == 0;
}
