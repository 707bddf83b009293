#include "tg_future_tokens.hpp"

#include <cstdio>

#include "tg_file.hpp"
#include "tg_guard.hpp"
#include "tg_hex.hpp"
#include "tg_log.hpp"
#include "tg_secret.hpp"

namespace {

// Two digits for each byte, and the line's end.
constexpr std::size_t longest_line = 2 * tg_future_auth_token::capacity() + 3;
// What a request may spend on tokens.
constexpr std::size_t offer_limit = 2048;

// False for anything but whole bytes.
bool read_token(std::string_view digits, tg_future_auth_token& token)
{
    tg_secret_bytes<tg_future_auth_token::capacity()> bytes;
    const std::size_t length = digits.size() / 2;
    return length > 0 && length <= bytes.size() && tg_read_hex(digits, tg_bytes_out(bytes).first(length)) &&
           token.assign(tg_bytes_in(bytes).first(length));
}

void write_token(std::FILE* file, tg_bytes_in token)
{
    tg_secret_text<longest_line> line;
    tg_append_hex(line, token);
    line.append("\n");
    std::fwrite(line.c_str(), 1, line.size(), file);
}

// As a string of a request: a length of one or four bytes, and filled up to whole words.
constexpr std::size_t size_in_request(std::size_t length)
{
    return (length + (length <= 253 ? 1 : 4) + 3) / 4 * 4;
}

}  // namespace

tg_future_tokens::tg_future_tokens()
{
    std::array<char, longest_line> room;
    const tg_at_scope_end wipe([&room] { tg_wipe(room.data(), room.size()); });
    tg_file_lines lines(tg_mtproto_future_tokens_path, room);
    for (std::string_view line; count_ < tokens_.size() && lines.next(line);)
        if (read_token(line, tokens_[count_]))
            ++count_;
}

tg_future_tokens::~tg_future_tokens()
{
    tg_wipe(&tokens_, sizeof tokens_);
}

std::span<const tg_bytes_in> tg_future_tokens::offer()
{
    std::size_t offered = 0;
    for (std::size_t size = 0; offered < count_; ++offered) {
        size += size_in_request(tokens_[offered].size());
        if (size > offer_limit)
            break;
        offered_[offered] = tokens_[offered];
    }
    return std::span(offered_).first(offered);
}

bool tg_mtproto_future_token_keep(tg_bytes_in token)
{
    // First, so that no other program's token gets lost.
    tg_file_replacement file = tg_file_fopen_change(tg_mtproto_future_tokens_path, tg_file_access::owner);
    if (!file)
        return false;
    const tg_future_tokens stored;
    write_token(file.stream(), token);
    std::size_t count = 1;
    for (const tg_future_auth_token& each : stored.all())
        if (!(each == token) && count++ < tg_future_tokens::limit)
            write_token(file.stream(), each);
    return file.commit() == tg_file_status::ok;
}

void tg_mtproto_future_token_note(const tg_mtproto_rpc_result& answer)
{
    const bool is_log_out = answer.result_constructor == tg_id::auth_loggedOut;
    tg_future_auth_token token;
    const tg_at_scope_end wipe([&token] { tg_wipe(&token, sizeof token); });
    const tg_mtproto_tl_status read = is_log_out ? tg_mtproto_parse_logged_out_token(answer, token)
                                                 : tg_mtproto_parse_future_auth_token(answer, token);
    const char* ending = "";
    if (read != tg_mtproto_tl_status::ok)
        ending = ", not kept";
    else if (!token.empty())
        ending = tg_mtproto_future_token_keep(token) ? ", kept" : ", not kept";
    const std::uint32_t flags = answer.body.size() >= 4 ? tg_load_little<std::uint32_t>(answer.body.data()) : 0;
    tg_gui_log("%s flags %lx, token %lu bytes%s", is_log_out ? "logout: answer" : "login: authorization", flags,
               token.size(), ending);
}
