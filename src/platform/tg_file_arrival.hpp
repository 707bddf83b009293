// A file that takes minutes to arrive, such as a download. Until it is whole it grows under a name
// of its own in the drawer where it will stay, and vanishes when it doesn't come that far. What a
// killed program left there goes with the next one.
//
//     tg_file_arrival file;
//     if (!file.open("downloads"))
//         return false;
//     ...                                            // write to file.stream()
//     return file.settle("downloads/letter.txt", tg_file_taken::left) == tg_file_settled::yes;
#pragma once

#include <cstdio>
#include <span>

#include "tg_file.hpp"
#include "tg_text.hpp"

// What becomes of another file with the name.
enum class tg_file_taken { replaced, left };
enum class tg_file_settled { yes, name_taken, failed };

class tg_file_arrival {
public:
    tg_file_arrival() = default;
    tg_file_arrival(const tg_file_arrival&) = delete;
    tg_file_arrival& operator=(const tg_file_arrival&) = delete;
    ~tg_file_arrival() { drop(); }

    // Begins anew if need be. The buffer is for the stream, and has to last as long.
    [[nodiscard]] bool open(const char* drawer, std::span<char> buffer = {});
    std::FILE* stream() const { return stream_; }
    // Gives it its name, which has to be one in the same drawer, once every byte is on the disk.
    // When the name is taken, another one may be tried.
    [[nodiscard]] tg_file_settled settle(const char* path, tg_file_taken other);
    void drop();
    // Removes what killed programs have left in a drawer. Opening one does it, too.
    void tidy(const char* drawer);

private:
    void choose_name(const char* drawer, int number);
    bool has_turn();
    bool take_name(const char* path, tg_file_taken other);

    std::FILE* stream_ = nullptr;
    tg_plain_text<512> beside_;
    // The stream is it already, unless it has to be closed before the end.
    tg_file_turn turn_;
};
