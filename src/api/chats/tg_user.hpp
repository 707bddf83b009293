// A user as an answer tells of one.
#pragma once

#include <cstdint>
#include <optional>

#include "tg_api_objects.hpp"

// A profile photo, of a user or a chat. Its id is 0 when there is none.
struct tg_profile_photo {
    std::uint64_t id = 0;
    std::uint32_t dc = 0;
    // A tiny JPEG without its header, as a placeholder.
    tg_bounded_bytes<128> stripped;
};

enum class tg_presence { unknown, online, offline, recently, last_week, last_month, never };

struct tg_user_status {
    tg_presence presence = tg_presence::unknown;
    std::uint32_t time = 0;  // until when online, or since when offline
};

// Bits of `tg_user_record::flags`, as the service sends them.
enum tg_user_flag : unsigned {
    tg_user_is_self = 10,
    tg_user_is_contact = 11,
    tg_user_is_deleted = 13,
    tg_user_is_bot = 14,
    // Told beside other things: without what only friends see, and with an access hash that
    // only serves to fetch pictures.
    tg_user_is_min = 20,
    tg_user_has_same_photo_for_all = 25,  // of a `min` one
};

// Telegram takes 64 letters in any script.
using tg_person_name = tg_utf8_text<193>;

struct tg_user_record {
    std::uint32_t flags = 0;
    std::uint32_t flags2 = 0;
    std::uint64_t id = 0;
    std::optional<std::uint64_t> access_hash;
    tg_person_name first_name;
    tg_person_name last_name;
    tg_utf8_text<96> username;
    tg_utf8_text<64> phone;
    tg_profile_photo photo;
    tg_user_status status;

    bool is(tg_user_flag flag) const { return tg_tl_has(flags, flag); }
};

// Whoever has several usernames, a person or a channel, has them only in a list. The first active one counts.
struct tg_username_list {
    tg_utf8_text<96>& active;
};
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_username_list& names);

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_profile_photo& photo);
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_user_status& status);
// Up to the usernames; nobody wants what stands behind them. Without picture and status, a user
// still counts.
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_user_record& user);

// "First Last", in one line, or the username of somebody without a name; may be empty.
tg_utf8_text<192> tg_user_name(const tg_user_record& user);
// For somebody who has deleted his account: Telegram tells no name of him, and without one his words read as another's.
std::string_view tg_deleted_user_name();

// The user with an id among those whom an answer tells of. False when there is none.
[[nodiscard]] bool tg_mtproto_find_user(const tg_mtproto_rpc_result& answer, std::uint64_t id, tg_user_record& user);
// The first of the users that were asked for.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_user_vector_first(const tg_mtproto_rpc_result& answer,
                                                                      tg_user_record& user);

// From behind the update's constructor. False for an id that nobody can have.
[[nodiscard]] bool tg_mtproto_read_update_user_status(tg_mtproto_tl_reader& in, std::uint64_t& id,
                                                      tg_user_status& status);
