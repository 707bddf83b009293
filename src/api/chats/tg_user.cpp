/*
 * Reads users, their photos, statuses and usernames from TL data and makes names to show from
 * them. The `tg_tl_take` overloads nest: the one for a user record reads the photo, the status and
 * the username list through the others. Only the fields up to the phone number decide whether a
 * user counts, and what follows is read as far as it goes. The functions at the end pick a user or
 * a status change out of an answer or update.
 */
#include "tg_user.hpp"

#include <algorithm>

#include "tg_format.hpp"
#include "tg_locale.hpp"

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_username_list& names)
{
    const auto take_name = [&names](tg_mtproto_tl_reader& at) {
        constexpr unsigned is_active = 1;
        std::uint32_t flags = 0;
        std::string_view name;
        const tg_mtproto_tl_status read = tg_mtproto_tl_read(at, tg_tl_is{tg_id::username}, flags, name);
        // `active` is the record's own username, so one that was read before the list wins.
        // Otherwise, of "a" with flags 0, "b" with 2 and "c" with 2, "b" is taken, and the rest
        // are read only to get past them.
        if (names.active.empty() && tg_tl_has(flags, is_active))
            names.active = name;
        return read;
    };
    return tg_mtproto_tl_read(in, tg_tl_each(take_name));
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_profile_photo& photo)
{
    std::uint32_t constructor = 0;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read(in, constructor);
    // An empty photo is a success that leaves `photo` as it was, so the caller has to pass a fresh
    // one to see id 0.
    if (status != tg_mtproto_tl_status::ok || constructor == tg_id::userProfilePhotoEmpty ||
        constructor == tg_id::chatPhotoEmpty)
        return status;
    if (constructor != tg_id::userProfilePhoto && constructor != tg_id::chatPhoto)
        return tg_mtproto_tl_status::invalid_data;
    std::uint32_t flags = 0;
    tg_bytes_in stripped;
    // The small picture stands between id and data center only if bit 1 is set. The photo counts
    // whether or not those bytes can be kept.
    const tg_mtproto_tl_status read = tg_mtproto_tl_read(in, flags, photo.id, tg_tl_if(flags, 1, stripped), photo.dc);
    (void)photo.stripped.assign(stripped);
    return read;
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_user_status& status)
{
    struct form {
        std::uint32_t constructor;
        tg_presence presence;
        // What follows the constructor: nothing, a word of flags, or a time.
        enum { alone, with_flags, with_time } rest;
    };
    // Three of the statuses come in two forms, with flags and plain, that mean the same presence.
    static constexpr std::array forms{
        form{tg_id::userStatusOnline, tg_presence::online, form::with_time},
        form{tg_id::userStatusOffline, tg_presence::offline, form::with_time},
        form{tg_id::userStatusRecently, tg_presence::recently, form::with_flags},
        form{tg_id::userStatusRecently_plain, tg_presence::recently, form::alone},
        form{tg_id::userStatusLastWeek, tg_presence::last_week, form::with_flags},
        form{tg_id::userStatusLastWeek_plain, tg_presence::last_week, form::alone},
        form{tg_id::userStatusLastMonth, tg_presence::last_month, form::with_flags},
        form{tg_id::userStatusLastMonth_plain, tg_presence::last_month, form::alone},
        form{tg_id::userStatusEmpty, tg_presence::never, form::alone},
    };
    std::uint32_t constructor = 0;
    const tg_mtproto_tl_status read = tg_mtproto_tl_read(in, constructor);
    if (read != tg_mtproto_tl_status::ok)
        return read;
    const auto* const found = std::ranges::find(forms, constructor, &form::constructor);
    if (found == forms.end())
        return tg_mtproto_tl_status::invalid_data;
    // Also sets the time back to 0, so that none from an earlier status stays beside a presence
    // without one.
    status = {found->presence};
    std::uint32_t word = 0;
    if (found->rest == form::alone)
        return read;
    // The flags aren't wanted but have to be read, so that the reader stands behind the status.
    return tg_mtproto_tl_read(in, found->rest == form::with_time ? status.time : word);
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_user_record& user)
{
    // Callers reuse one record for many users; fields that this one lacks must not keep the last
    // one's values.
    user = {};
    // The order is that of the data, and each optional field hangs on a bit of the flags read just
    // before it.
    const tg_mtproto_tl_status read = tg_mtproto_tl_read(
        in, tg_tl_is{tg_id::user}, user.flags, user.flags2, user.id, tg_tl_if(user.flags, 0, user.access_hash),
        tg_tl_if(user.flags, 1, user.first_name), tg_tl_if(user.flags, 2, user.last_name),
        tg_tl_if(user.flags, 3, user.username), tg_tl_if(user.flags, 4, user.phone));
    if (read != tg_mtproto_tl_status::ok)
        return read;
    // Each step needs the one before: after a failed read nobody knows where the next field
    // starts. A bad photo therefore also costs the status and the username list, but not the user.
    if (tg_mtproto_tl_read(in, tg_tl_if(user.flags, 5, user.photo)) != tg_mtproto_tl_status::ok)
        user.photo = {};
    else if (tg_mtproto_tl_read(in, tg_tl_if(user.flags, 6, user.status)) != tg_mtproto_tl_status::ok)
        user.status = {};
    else
        (void)tg_mtproto_tl_read(in, tg_tl_if(user.flags, 14, tg_tl_skip<std::uint32_t>()),
                                 tg_tl_if(user.flags, 18, tg_tl_skip<tg_api_object>()),
                                 tg_tl_if(user.flags, 19, tg_tl_skip<std::string_view>()),
                                 tg_tl_if(user.flags, 22, tg_tl_skip<std::string_view>()),
                                 tg_tl_if(user.flags, 30, tg_tl_skip<tg_api_object>()),
                                 tg_tl_if(user.flags2, 0, tg_username_list{user.username}));
    // Still the result of the first part. The reader may stand anywhere in the rest of the record,
    // so nothing more should be read from it.
    return read;
}

tg_utf8_text<192> tg_user_name(const tg_user_record& user)
{
    tg_utf8_text<192> name;
    // The space comes only between two names, so "Ann" alone gets none at its end.
    const bool has_both = !user.first_name.empty() && !user.last_name.empty();
    tg_format(name, "%s%s%s", user.first_name, has_both ? " " : "", user.last_name);
    if (name.empty())
        name = user.username;
    // Done last, so that it covers the username as well.
    name.replace_if(tg_is_tab_or_line_end, ' ');
    return name;
}

std::string_view tg_deleted_user_name()
{
    // Static, so that the view outlives the call. Each call writes the text anew, and earlier
    // views see that.
    static tg_utf8_text<64> name;
    name = tg_locale_utf8(tg_str(1469, "Deleted account"));
    return name;
}

bool tg_mtproto_find_user(const tg_mtproto_rpc_result& answer, std::uint64_t id, tg_user_record& user)
{
    tg_api_visitor users(answer, {tg_id::user});
    // Every readable user overwrites `user`, so after false it may hold somebody else.
    for (tg_api_found found; users.next(found);)
        if (tg_mtproto_tl_read(found.in, user) == tg_mtproto_tl_status::ok && user.id == id)
            return true;
    return false;
}

tg_mtproto_tl_status tg_mtproto_parse_user_vector_first(const tg_mtproto_rpc_result& answer, tg_user_record& user)
{
    // The count is skipped unseen. In an empty vector no user follows, and the read fails instead
    // of giving an empty record.
    return tg_read_answer(answer, tg_tl_vector, tg_tl_skip<std::uint32_t>(), user);
}

bool tg_mtproto_read_update_user_status(tg_mtproto_tl_reader& in, std::uint64_t& id, tg_user_status& status)
{
    // This is 2 to the power of 52, so ids from 1 to 4503599627370495 pass. Both outputs may have
    // been written even when the result is false.
    constexpr std::uint64_t behind_last_id = std::uint64_t{0x100000} << 32;
    return tg_mtproto_tl_read(in, id, status) == tg_mtproto_tl_status::ok && id != 0 && id < behind_last_id;
}
