/*
 * Turns a session, with or without its authorization key, into "name=value" lines under a header
 * line, and back. Both kinds of file go through write_session and load, and differ in their
 * header, the room for the text and the auth_key line at the end. Loading looks every value up by
 * name, collects what it finds in local records and hands them over after a single check at the
 * end. Authorizations are written to a replacement that takes effect when it is committed; an
 * update opens it before it looks at the saved key, so that the check and the write belong
 * together.
 */
#include "tg_mtproto_session.hpp"

#include <algorithm>
#include <charconv>
#include <optional>
#include <string_view>
#include <utility>

#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_hex.hpp"
#include "tg_mtproto_message.hpp"
#include "tg_scan.hpp"
#include "tg_status_word.hpp"

namespace {

// The first line tells the two kinds of file apart, so loading one kind as the other is a
// parse_error.
constexpr std::string_view authorization_header = "mtproto-authorization-v1";
constexpr std::string_view session_header = "mtproto-session-v1";

// The largest files that are read, with a NUL behind them.
constexpr std::size_t authorization_room = 1152;
// At their longest, the files written here take 754 bytes with the key, whose digits alone are
// 512, and 226 without it. Another line in write_session has to fit into both rooms.
constexpr std::size_t session_room = 512;

// Callers can tell a bad argument from the rest; whatever else went wrong with the file becomes
// file_error.
tg_mtproto_session_status session_status_of(tg_file_status status)
{
    switch (status) {
        case tg_file_status::ok:
            return tg_mtproto_session_status::ok;
        case tg_file_status::invalid_argument:
            return tg_mtproto_session_status::invalid_argument;
        default:
            return tg_mtproto_session_status::file_error;
    }
}

// Numbers of 64 bits are split into halves of eight digits, the upper one first:
// 0x0123456789ABCDEF gives hi=01234567 and lo=89abcdef. The session id is a row of bytes, not a
// number, and is loaded as big-endian so that its 16 digits stand in the order of the bytes, as
// read_session expects them. A name changed here has to change there too.
template <std::size_t room>
void write_session(tg_plain_text<room>& text, std::string_view header, const tg_mtproto_session& session)
{
    tg_format(text,
              "%s\n"
              "dc_id=%lu\n"
              "auth_key_id_hi=%08lx\n"
              "auth_key_id_lo=%08lx\n"
              "server_salt_hi=%08lx\n"
              "server_salt_lo=%08lx\n"
              "seq_no=%lu\n"
              "last_msg_id_hi=%08lx\n"
              "last_msg_id_lo=%08lx\n"
              "session_id=%016lx\n",
              header, session.dc_id, tg_upper_half(session.auth_key_id), tg_lower_half(session.auth_key_id),
              tg_upper_half(session.server_salt), tg_lower_half(session.server_salt), session.seq_no,
              tg_upper_half(session.last_msg_id), tg_lower_half(session.last_msg_id),
              tg_load_big<std::uint64_t>(session.session_id.data()));
}

// Reads lines of the form "name=value", which may stand in any order. Once one is missing or
// malformed, the text isn't good.
class line_reader {
public:
    line_reader(std::string_view text, std::string_view header) : text_(text)
    {
        // substr throws when it starts behind the end, so a text shorter than the header is cut at
        // its own end; the rest is then empty and the text isn't good.
        const std::string_view rest = text.substr(std::min(header.size(), text.size()));
        // The line has to end right behind the header, or a version "v10" would pass for "v1".
        good_ = text.starts_with(header) && (rest.starts_with("\n") || rest.starts_with("\r\n"));
    }

    bool good() const { return good_; }
    // Asking this way leaves good_ alone, which makes it the test for lines that may be missing.
    bool has(std::string_view name) const { return tg_find_value(text_, name).has_value(); }

    // Leading blanks are skipped, and the number ends at the first other character.
    std::uint32_t number(std::string_view name)
    {
        std::string_view value = required(name);
        tg_skip_blanks(value);
        std::uint32_t result = 0;
        std::from_chars(value.data(), value.data() + value.size(), result);
        return result;
    }
    // Two hexadecimal digits for each byte, and nothing behind them.
    void bytes(std::string_view name, tg_bytes_out result)
    {
        const std::string_view digits = required(name);
        // After an earlier failure the digits aren't decoded any more, and nothing turns good_
        // back to true.
        good_ = good_ && tg_read_hex(digits, result);
    }
    // Exactly eight digits, the upper byte first, as write_session puts them: "0000002a" gives 42.
    std::uint32_t word(std::string_view name)
    {
        std::array<std::uint8_t, 4> result{};
        bytes(name, result);
        return tg_load_big<std::uint32_t>(result.data());
    }
    // A missing line counts as 0, but one that is there and malformed still spoils the text.
    std::uint32_t word_if_there(std::string_view name) { return has(name) ? word(name) : 0; }

private:
    // A missing name gives an empty view and marks the text as not good, so callers can go on
    // without a check of their own.
    std::string_view required(std::string_view name)
    {
        const std::optional<std::string_view> value = tg_find_value(text_, name);
        good_ = good_ && value.has_value();
        return value.value_or(std::string_view());
    }

    // Only a view: the text has to outlive the reader.
    std::string_view text_;
    bool good_;
};

constexpr std::uint64_t joined(std::uint32_t high, std::uint32_t low)
{
    // The upper half is widened first, since shifting a 32-bit value by 32 is undefined. For
    // example, 1 and 2 give 0x100000002.
    return std::uint64_t{high} << 32 | low;
}

tg_mtproto_session read_session(line_reader& in)
{
    tg_mtproto_session session;
    session.dc_id = in.number("dc_id");
    // The two arguments may be evaluated in either order, which doesn't matter because each line
    // is found by its name.
    session.auth_key_id = joined(in.word("auth_key_id_hi"), in.word("auth_key_id_lo"));
    session.server_salt = joined(in.word("server_salt_hi"), in.word("server_salt_lo"));
    // Without the line, seq_no keeps the 1 that a new session starts with; reading a missing line
    // as 0 would break its odd count.
    if (in.has("seq_no"))
        session.seq_no = in.number("seq_no");
    session.last_msg_id = joined(in.word_if_there("last_msg_id_hi"), in.word_if_there("last_msg_id_lo"));
    in.bytes("session_id", session.session_id);
    return session;
}

// Session files have no key.
template <std::size_t room>
tg_mtproto_session_status load(const char* path, std::string_view header, tg_mtproto_session& session,
                               tg_mtproto_auth_key* key)
{
    // With an authorization this text holds the key in hexadecimal, hence the secret text.
    tg_secret_text<room> text;
    const tg_file_status status = tg_file_read_text(path, text);
    if (status != tg_file_status::ok)
        return session_status_of(status);

    line_reader in(text, header);
    const tg_mtproto_session read = read_session(in);
    tg_mtproto_auth_key read_key;
    if (key != nullptr)
        in.bytes("auth_key", read_key);
    // One check is enough for all the reads above. Until here the caller's records haven't been
    // touched.
    if (!in.good())
        return tg_mtproto_session_status::parse_error;
    session = read;
    if (key != nullptr)
        *key = read_key;
    return tg_mtproto_session_status::ok;
}

// Takes the replacement over, so that it ends with this call. One that couldn't be opened is
// reported here, for both callers.
tg_mtproto_session_status write_authorization(tg_file_replacement file, const tg_mtproto_session& session,
                                              const tg_mtproto_auth_key& key)
{
    if (!file)
        return tg_mtproto_session_status::file_error;
    tg_secret_text<authorization_room> text;
    write_session(text, authorization_header, session);
    text.append("auth_key=");
    tg_append_hex(text, key);
    text.append("\n");
    std::fwrite(text.c_str(), 1, text.size(), file.stream());
    return session_status_of(file.commit());
}

}  // namespace

const char* tg_mtproto_session_status_name(tg_mtproto_session_status status)
{
    // In the order of the enumerators: a new status needs its word at the same place.
    static constexpr std::array words{"ok",          "invalid-argument", "file-error",
                                      "parse-error", "buffer-too-small", "rng-unavailable"};
    return tg_status_word(words, status);
}

// The key's id and the first salt are computed from the results of the exchange. seq_no and
// last_msg_id keep their defaults, 1 and 0, as nothing has been sent in this session yet.
tg_mtproto_session tg_mtproto_session_from_auth_key(std::uint32_t dc_id, const tg_mtproto_auth_key& key,
                                                    const tg_secret_bytes<32>& new_nonce,
                                                    const std::array<std::uint8_t, 16>& server_nonce,
                                                    const tg_mtproto_session_id& session_id)
{
    tg_mtproto_session session;
    session.dc_id = dc_id;
    session.auth_key_id = tg_mtproto_auth_key_id(key);
    session.server_salt = tg_mtproto_initial_server_salt(new_nonce, server_nonce);
    session.session_id = session_id;
    return session;
}

tg_mtproto_session_status tg_mtproto_session_save_authorization(const char* path, const tg_mtproto_session& session,
                                                                const tg_mtproto_auth_key& key)
{
    // Checked before anything is opened, so that a missing path is told apart from a file that
    // can't be written.
    if (path == nullptr || *path == '\0')
        return tg_mtproto_session_status::invalid_argument;
    return write_authorization(tg_file_fopen_replace(path, tg_file_access::owner), session, key);
}

tg_mtproto_session_status tg_mtproto_session_update_authorization(const char* path, const tg_mtproto_session& session,
                                                                  const tg_mtproto_auth_key& key)
{
    // From here on nobody else saves the file.
    tg_file_replacement file = tg_file_fopen_replace(path, tg_file_access::owner);
    tg_mtproto_session saved;
    tg_mtproto_auth_key saved_key;
    // A file that can't be loaded or holds another key isn't ours any more: the replacement is
    // dropped without a commit, and that counts as ok. Only the keys are compared, not the salt or
    // the sequence number. When the replacement didn't open, this is skipped and
    // write_authorization reports it.
    if (file && (tg_mtproto_session_load_authorization(path, saved, saved_key) != tg_mtproto_session_status::ok ||
                 saved_key != key))
        return tg_mtproto_session_status::ok;
    return write_authorization(std::move(file), session, key);
}

bool tg_mtproto_session_is_authorization(const char* path)
{
    const tg_open_file file = tg_file_fopen_read(path);
    if (file == nullptr)
        return false;
    // Without a buffer, the key isn't read.
    std::setvbuf(file.get(), nullptr, _IONBF, 0);
    // Just the 24 characters of the header are asked for. What follows them isn't looked at, so a
    // damaged file still counts, while a file that ends within the header doesn't, unless nothing
    // could be read at all.
    std::array<char, authorization_header.size()> start;
    const std::size_t length = std::fread(start.data(), 1, start.size(), file.get());
    return length == 0 || std::string_view(start.data(), length) == authorization_header;
}

tg_mtproto_session_status tg_mtproto_session_load_authorization(const char* path, tg_mtproto_session& session,
                                                                tg_mtproto_auth_key& key)
{
    // Passing the key makes its line mandatory.
    return load<authorization_room>(path, authorization_header, session, &key);
}

tg_mtproto_session_status tg_mtproto_session_save(const char* path, const tg_mtproto_session& session)
{
    // There is no key in this text, so a plain one will do.
    tg_plain_text<session_room> text;
    write_session(text, session_header, session);
    return session_status_of(tg_file_write_text(path, text, tg_file_access::owner));
}

tg_mtproto_session_status tg_mtproto_session_load(const char* path, tg_mtproto_session& session)
{
    // With null for the key, an auth_key line is neither required nor read.
    return load<session_room>(path, session_header, session, nullptr);
}
