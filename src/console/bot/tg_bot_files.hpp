// What a bot's owner keeps in files: where the next update begins, and the chats that have written
// to the bot. Whatever goes wrong with them is said on standard output.
#pragma once

#include "tg_bot.hpp"

// The paths; a null or empty one is no file. Another program may serve the same bot.
struct tg_bot_files {
    const char* token = nullptr;
    const char* offset = nullptr;
    const char* inbox_log = nullptr;
    const char* chat_state = nullptr;
    const char* selected_chat = nullptr;
};

// --- the offset ---

// Empty when there is no file yet.
[[nodiscard]] bool tg_offset_state_load_file(const char* path, tg_bot_number& offset);
// Into the file that was opened to be changed. `is_told` confirms it on standard output.
[[nodiscard]] bool tg_offset_state_save_file(tg_file_replacement file, const tg_bot_number& offset, bool is_told);

// --- the chats, the one that wrote last first ---

// In the file they stand on one line, with "|" between them.
struct tg_client_state_chat {
    tg_plain_text<64> id;
    tg_utf8_text<128> sender;
    tg_plain_text<64> date;
    tg_utf8_text<512> text;
};
using tg_client_state_line = tg_plain_text<1024>;

tg_client_state_line tg_client_state_build_line(const tg_client_state_chat& chat);
// False for a line that this program never wrote.
[[nodiscard]] bool tg_client_state_parse_line(std::string_view line, tg_client_state_chat& chat);

// The list as it was when it was read. A chat's number is that of its line, from 1.
class tg_client_state {
public:
    // `open_failed` without a file. After a failure the list is empty.
    [[nodiscard]] tg_file_status read(const char* path);

    // Calls a function with the number and the text of each line until it gives false, and gives
    // what the last call gave.
    template <class function>
    bool for_each_line(function visit) const
    {
        std::uint32_t number = 0;
        std::string_view rest = text_;
        for (std::string_view line; take_line(rest, line);)
            if (!visit(++number, line))
                return false;
        return true;
    }
    // Empty when there is no such line.
    std::string_view line(std::uint32_t number) const;
    // 0 when the chat isn't there.
    std::uint32_t number_of(std::string_view chat_id) const;

private:
    static bool take_line(std::string_view& rest, std::string_view& line);

    tg_plain_text<16384> text_;
};

// Reads the list and prints each line of it, until one can't be printed. Whoever hasn't heard from
// anybody may do without the file.
enum class tg_client_state_missing { is_failure, is_empty };
[[nodiscard]] bool tg_client_state_show(const char* path, tg_client_state_missing missing, tg_client_state& list,
                                        bool (*print)(std::uint32_t number, std::string_view line));

// The chat that a number stands for: on the list that the user saw, if there is one, and else in the
// file. A chat that has left the file isn't found.
[[nodiscard]] bool tg_client_state_find_chat_id_by_index(const char* path, std::uint32_t number,
                                                         tg_plain_text<64>& chat_id,
                                                         const tg_client_state* seen = nullptr);

// Puts a chat first. When the list is full, the chats at its end leave it.
[[nodiscard]] bool tg_client_state_update_file_line(const char* path, const tg_client_state_chat& chat, bool is_told);
