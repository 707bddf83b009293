// Requests about the account itself, other people, and what the service has to tell.
#pragma once

#include <optional>

#include "tg_peer.hpp"

// --- the account ---

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_account_get_password(tg_mtproto_tl_writer& out);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_account_update_status(tg_mtproto_tl_writer& out, bool offline);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_account_get_authorizations(tg_mtproto_tl_writer& out);

// What is given is changed. An empty last name or text about oneself is cleared; a first name
// can't be.
struct tg_profile_change {
    std::optional<std::string_view> first_name = {};
    std::optional<std::string_view> last_name = {};
    std::optional<std::string_view> about = {};
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_account_update_profile(tg_mtproto_tl_writer& out,
                                                                           const tg_profile_change& change);

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_account_get_notify_settings(tg_mtproto_tl_writer& out,
                                                                                const tg_input_peer& peer);
// The peer is muted until that time: not at all when it's in the past.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_account_update_notify_mute(tg_mtproto_tl_writer& out,
                                                                               std::uint32_t mute_until,
                                                                               const tg_input_peer& peer);

// --- people ---

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_users_get_self(tg_mtproto_tl_writer& out);
// For somebody whose access hash isn't known, but who wrote a message that is.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_users_get_user_from_message(tg_mtproto_tl_writer& out,
                                                                                const tg_input_peer& chat,
                                                                                std::uint32_t message_id,
                                                                                std::uint64_t user_id);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_users_get_full_user(tg_mtproto_tl_writer& out,
                                                                        const tg_input_user& user);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_users_get_full_user_self(tg_mtproto_tl_writer& out);

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_contacts_resolve_username(tg_mtproto_tl_writer& out,
                                                                              std::string_view username);
// In the form of the present layer.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_contacts_resolve_username_flags(tg_mtproto_tl_writer& out,
                                                                                    std::string_view username);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_contacts_search(tg_mtproto_tl_writer& out, std::string_view query,
                                                                    std::uint32_t limit);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_contacts_get_contacts(tg_mtproto_tl_writer& out);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_contacts_add_contact(tg_mtproto_tl_writer& out,
                                                                         const tg_input_user& user,
                                                                         std::string_view first_name,
                                                                         std::string_view last_name, bool share_phone);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_contacts_delete_contacts(tg_mtproto_tl_writer& out,
                                                                             const tg_input_user& user);
// Only users can be blocked.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_contacts_block(tg_mtproto_tl_writer& out, bool block,
                                                                   const tg_input_peer& peer);

// --- the service ---

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_help_get_config(tg_mtproto_tl_writer& out);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_updates_get_state(tg_mtproto_tl_writer& out);

// Where the account stands in the stream of updates.
struct tg_updates_position {
    std::uint32_t pts = 0;
    std::uint32_t date = 0;
    std::uint32_t qts = 0;
};
// So many events at once. Beyond the total limit the service only says that there is too much.
struct tg_difference_limits {
    std::uint32_t slice = 0;
    std::uint32_t total = 0;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_updates_get_difference(tg_mtproto_tl_writer& out,
                                                                           const tg_updates_position& position,
                                                                           const tg_difference_limits& limits);
