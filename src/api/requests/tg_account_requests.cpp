#include "tg_account_requests.hpp"

namespace {

constexpr std::uint32_t no_flags = 0;
constexpr std::uint64_t no_hash = 0;

}  // namespace

tg_mtproto_tl_status tg_mtproto_build_account_get_password(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::account_getPassword);
}

tg_mtproto_tl_status tg_mtproto_build_account_update_status(tg_mtproto_tl_writer& out, bool offline)
{
    return tg_mtproto_tl_write(out, tg_id::account_updateStatus, offline);
}

tg_mtproto_tl_status tg_mtproto_build_account_get_authorizations(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::account_getAuthorizations);
}

tg_mtproto_tl_status tg_mtproto_build_account_update_profile(tg_mtproto_tl_writer& out, const tg_profile_change& change)
{
    const std::uint32_t flags =
        tg_tl_flag(0, change.first_name) | tg_tl_flag(1, change.last_name) | tg_tl_flag(2, change.about);
    if (flags == 0 || change.first_name == "")
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::account_updateProfile, flags, change.first_name, change.last_name,
                               change.about);
}

tg_mtproto_tl_status tg_mtproto_build_account_get_notify_settings(tg_mtproto_tl_writer& out, const tg_input_peer& peer)
{
    return tg_mtproto_tl_write(out, tg_id::account_getNotifySettings, tg_id::inputNotifyPeer, peer);
}

tg_mtproto_tl_status tg_mtproto_build_account_update_notify_mute(tg_mtproto_tl_writer& out, std::uint32_t mute_until,
                                                                 const tg_input_peer& peer)
{
    constexpr std::uint32_t has_mute_until = tg_tl_flag(2, true);
    return tg_mtproto_tl_write(out, tg_id::account_updateNotifySettings, tg_id::inputNotifyPeer, peer,
                               tg_id::inputPeerNotifySettings, has_mute_until, mute_until);
}

tg_mtproto_tl_status tg_mtproto_build_users_get_self(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::users_getUsers, tg_tl_one(tg_id::inputUserSelf));
}

tg_mtproto_tl_status tg_mtproto_build_users_get_user_from_message(tg_mtproto_tl_writer& out, const tg_input_peer& chat,
                                                                  std::uint32_t message_id, std::uint64_t user_id)
{
    return tg_mtproto_tl_write(
        out, tg_id::users_getUsers,
        tg_tl_one(tg_id::inputUserFromMessage, chat, tg_tl_needed(message_id), tg_tl_needed(user_id)));
}

tg_mtproto_tl_status tg_mtproto_build_users_get_full_user(tg_mtproto_tl_writer& out, const tg_input_user& user)
{
    if (user.id == 0)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::users_getFullUser, user);
}

tg_mtproto_tl_status tg_mtproto_build_users_get_full_user_self(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::users_getFullUser, tg_id::inputUserSelf);
}

tg_mtproto_tl_status tg_mtproto_build_contacts_resolve_username(tg_mtproto_tl_writer& out, std::string_view username)
{
    return tg_mtproto_tl_write(out, tg_id::contacts_resolveUsername_plain, tg_tl_needed(username));
}

tg_mtproto_tl_status tg_mtproto_build_contacts_resolve_username_flags(tg_mtproto_tl_writer& out,
                                                                      std::string_view username)
{
    return tg_mtproto_tl_write(out, tg_id::contacts_resolveUsername, no_flags, tg_tl_needed(username));
}

tg_mtproto_tl_status tg_mtproto_build_contacts_search(tg_mtproto_tl_writer& out, std::string_view query,
                                                      std::uint32_t limit)
{
    return tg_mtproto_tl_write(out, tg_id::contacts_search, tg_tl_needed(query), tg_tl_needed(limit));
}

tg_mtproto_tl_status tg_mtproto_build_contacts_get_contacts(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::contacts_getContacts, no_hash);
}

tg_mtproto_tl_status tg_mtproto_build_contacts_add_contact(tg_mtproto_tl_writer& out, const tg_input_user& user,
                                                           std::string_view first_name, std::string_view last_name,
                                                           bool share_phone)
{
    constexpr std::string_view known_phone;
    if (user.id == 0)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::contacts_addContact, tg_tl_flag(0, share_phone), user,
                               tg_tl_needed(first_name), last_name, known_phone);
}

tg_mtproto_tl_status tg_mtproto_build_contacts_delete_contacts(tg_mtproto_tl_writer& out, const tg_input_user& user)
{
    if (user.id == 0)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::contacts_deleteContacts, tg_tl_one(user));
}

tg_mtproto_tl_status tg_mtproto_build_contacts_block(tg_mtproto_tl_writer& out, bool block, const tg_input_peer& peer)
{
    if (peer.kind != tg_peer_kind::user)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, block ? tg_id::contacts_block : tg_id::contacts_unblock, no_flags, peer);
}

tg_mtproto_tl_status tg_mtproto_build_help_get_config(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::help_getConfig);
}

tg_mtproto_tl_status tg_mtproto_build_updates_get_state(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::updates_getState);
}

tg_mtproto_tl_status tg_mtproto_build_updates_get_difference(tg_mtproto_tl_writer& out,
                                                             const tg_updates_position& position,
                                                             const tg_difference_limits& limits)
{
    const std::optional<std::uint32_t> slice = tg_tl_some(limits.slice);
    const std::optional<std::uint32_t> total = tg_tl_some(limits.total);
    return tg_mtproto_tl_write(out, tg_id::updates_getDifference, tg_tl_flag(1, slice) | tg_tl_flag(0, total),
                               position.pts, slice, total, position.date, position.qts);
}
