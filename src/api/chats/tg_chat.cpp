/*
 * Reads chats and channels out of answers and works out what the account may do in them. A chat is
 * read in two steps: its names decide whether the read succeeds, while the photo, rights and the
 * rest are taken as far as they can be read. rights() then combines the flags, admin rights and
 * bans of such a record. The functions at the end search an answer for a channel, a writer's name
 * or the end of slow mode.
 */
#include "tg_chat.hpp"

using status = tg_mtproto_tl_status;

namespace {

// What a chat begins with, up to its names.
status take_names(tg_mtproto_tl_reader& in, tg_chat_record& chat)
{
    // The conditions below test this reference because the flags are read in the same call, just
    // before the fields that depend on them.
    const std::uint32_t& flags = chat.flags;
    switch (chat.constructor) {
        case tg_id::chat:
            chat.peer.kind = tg_peer_kind::chat;
            return tg_mtproto_tl_read(in, chat.flags, chat.peer.id, chat.title);
        case tg_id::chatEmpty:
            chat.peer.kind = tg_peer_kind::chat;
            return tg_mtproto_tl_read(in, chat.peer.id);
        case tg_id::chatForbidden:
            chat.peer.kind = tg_peer_kind::chat;
            return tg_mtproto_tl_read(in, chat.peer.id, chat.title);
        case tg_id::channel:
            chat.peer.kind = tg_peer_kind::channel;
            return tg_mtproto_tl_read(in, chat.flags, chat.flags2, chat.peer.id, tg_tl_if(flags, 13, chat.access_hash),
                                      chat.title, tg_tl_if(flags, 6, chat.username));
        case tg_id::channelForbidden:
            chat.peer.kind = tg_peer_kind::channel;
            return tg_mtproto_tl_read(in, chat.flags, chat.peer.id, chat.access_hash, chat.title);
        default:
            return status::invalid_data;
    }
}

// chatAdminRights and chatBannedRights are flags, the latter with a date behind them.
struct admin_rights {
    std::uint32_t& flags;
};
status tg_tl_take(tg_mtproto_tl_reader& in, admin_rights& rights)
{
    return tg_mtproto_tl_read(in, tg_tl_is{tg_id::chatAdminRights}, rights.flags);
}
// A channel can have two sets of bans, the account's own and everybody's, and both go into one
// word. So each is read into a local and added: 2 and then 128 leave 130. Admin rights come once
// and are written directly.
struct bans {
    std::uint32_t& flags;
};
status tg_tl_take(tg_mtproto_tl_reader& in, bans& told)
{
    std::uint32_t flags = 0;
    const status read = tg_mtproto_tl_read(in, tg_tl_is{tg_id::chatBannedRights}, flags, tg_tl_skip<std::uint32_t>());
    told.flags |= flags;
    return read;
}

void take_rest_of_group(tg_mtproto_tl_reader& in, tg_chat_record& chat)
{
    constexpr unsigned has_new_group = 6;
    const tg_tl_skip<std::uint32_t> unwanted;
    admin_rights own{chat.admin_rights};
    bans of_all{chat.bans};
    if (tg_mtproto_tl_read(in, unwanted, unwanted, unwanted) != status::ok)
        return;
    // The new group's id may have been read when its access hash fails, so the id is taken back
    // and the chat doesn't point to a group known by half.
    if (tg_tl_has(chat.flags, has_new_group) &&
        tg_mtproto_tl_read(in, tg_tl_is{tg_id::inputChannel}, chat.moved_to, tg_tl_skip<std::uint64_t>()) != status::ok)
        chat.moved_to = 0;
    (void)tg_mtproto_tl_read(in, tg_tl_if(chat.flags, 14, own), tg_tl_if(chat.flags, 18, of_all));
}

// The fields follow their order in the answer, with bit 18 before bit 17. Sorting them by bit
// would read one field as another.
void take_rest_of_channel(tg_mtproto_tl_reader& in, tg_chat_record& chat)
{
    admin_rights own{chat.admin_rights};
    bans known{chat.bans};
    (void)tg_mtproto_tl_read(in, chat.date, tg_tl_if(chat.flags, 9, tg_tl_skip<tg_api_object>()),
                             tg_tl_if(chat.flags, 14, own), tg_tl_if(chat.flags, 15, known),
                             tg_tl_if(chat.flags, 18, known), tg_tl_if(chat.flags, 17, tg_tl_skip<std::uint32_t>()),
                             tg_tl_if(chat.flags2, 0, tg_username_list{chat.username}));
}

}  // namespace

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_chat_record& chat)
{
    chat = {};
    status read = tg_mtproto_tl_read(in, chat.constructor);
    if (read == status::ok)
        read = take_names(in, chat);
    // A closed chat ends with its names, so there is nothing more to read.
    if (read != status::ok || chat.is_closed())
        return read;
    // From here on a failure no longer changes the result: a chat with its id and title is of use
    // without a photo or rights. The rest is read only behind a photo that could be read, since
    // otherwise its place isn't known.
    if (tg_mtproto_tl_read(in, chat.photo) != status::ok)
        chat.photo = {};
    else if (chat.constructor == tg_id::channel)
        take_rest_of_channel(in, chat);
    else
        take_rest_of_group(in, chat);
    return read;
}

tg_chat_rights tg_chat_record::rights() const
{
    enum admin_right : unsigned { posting = 1, editing = 2, deleting = 3 };
    const bool is_own = is(tg_chat_is_own);
    const auto has = [&](admin_right right) { return is_own || tg_tl_has(admin_rights, right); };
    const bool is_channel = peer.kind == tg_peer_kind::channel;
    const bool is_broadcast = is_channel && is(tg_chat_is_broadcast);
    // Whoever reads a channel may comment on it without being in the group for that.
    const bool is_guest = is_channel && is(tg_chat_was_left) && (!is(tg_chat_has_link) || is(tg_chat_join_to_write));
    tg_chat_rights rights;
    rights.is_broadcast = is_broadcast;
    rights.is_admin = is_own || admin_rights != 0;
    rights.is_slowed = is_channel && !rights.is_admin && is(tg_chat_is_slow);
    rights.can_edit = is_broadcast && has(editing);
    rights.can_delete = is_broadcast && has(deleting);
    // What everybody is denied, its admins aren't.
    rights.bans = rights.is_admin ? 0 : bans;
    // This has to come after the bans were cleared for admins: in a broadcast, an admin without
    // the posting right still can't write. Admin rights of 12, bits 2 and 3, allow editing and
    // deleting there but leave writing banned.
    if (is_broadcast ? !has(posting) : is_guest)
        rights.bans |= tg_tl_flag(tg_chat_rights::writing, true);
    return rights;
}

// The record is filled anew for each channel on the way, so after false it can hold another
// channel than the one asked for.
bool tg_mtproto_find_channel(const tg_mtproto_rpc_result& answer, std::uint64_t id, tg_chat_record& chat)
{
    tg_api_visitor channels(answer, {tg_id::channel});
    for (tg_api_found found; channels.next(found);)
        if (tg_mtproto_tl_read(found.in, chat) == status::ok && chat.peer.id == id)
            return true;
    return false;
}

tg_utf8_text<192> tg_told_name(const tg_mtproto_rpc_result& answer, const tg_peer& writer)
{
    tg_user_record user;
    // A user who is in the answer but has no name is shown as deleted. A writer who isn't in it at
    // all gives an empty text, and so does one of the kind chat.
    if (writer.kind == tg_peer_kind::user && tg_mtproto_find_user(answer, writer.id, user)) {
        const tg_utf8_text<192> name = tg_user_name(user);
        return name.empty() ? tg_utf8_text<192>(tg_deleted_user_name()) : name;
    }
    tg_chat_record channel;
    if (writer.kind == tg_peer_kind::channel && tg_mtproto_find_channel(answer, writer.id, channel))
        return tg_utf8_text<192>(channel.title);
    return {};
}

std::uint32_t tg_mtproto_slow_mode_end(const tg_mtproto_rpc_result& answer)
{
    const tg_tl_skip<std::uint32_t> number;
    const tg_tl_skip<std::uint64_t> id;
    const tg_tl_skip<tg_api_object> object;
    tg_api_visitor channels(answer, {tg_id::channelFull});
    tg_api_found found;
    std::uint32_t flags = 0;
    std::uint32_t end = 0;
    // The end stands behind bit 18, and the fields before it have no fixed size together, so each
    // has to be skipped in its turn. It is the last one taken: 0 means that there is none, or that
    // the read broke off before it.
    if (channels.next(found))
        // From `about` on: how many people there are, what is read, the picture, the settings, and where it belongs.
        (void)tg_mtproto_tl_read(found.in, tg_tl_is{tg_id::channelFull}, flags, number, id,
                                 tg_tl_skip<std::string_view>(), tg_tl_if(flags, 0, number), tg_tl_if(flags, 1, number),
                                 tg_tl_if(flags, 2, number), tg_tl_if(flags, 2, number), tg_tl_if(flags, 13, number),
                                 number, number, number, object, object, tg_tl_if(flags, 23, object), object,
                                 tg_tl_if(flags, 4, id), tg_tl_if(flags, 4, number), tg_tl_if(flags, 5, number),
                                 tg_tl_if(flags, 8, object), tg_tl_if(flags, 9, number), tg_tl_if(flags, 11, number),
                                 tg_tl_if(flags, 14, id), tg_tl_if(flags, 15, object), tg_tl_if(flags, 17, number),
                                 tg_tl_if(flags, 18, end));
    return end;
}
