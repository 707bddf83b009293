/*
 * Reads the flags, id and about text of a userFull, then finds the user with that id in the same
 * answer; without that user the parse fails.
 */
#include "tg_profile.hpp"

bool tg_mtproto_parse_user_profile(const tg_mtproto_rpc_result& answer, tg_user_profile& profile)
{
    profile = {};
    std::uint32_t flags = 0;
    std::uint64_t id = 0;
    const tg_mtproto_tl_status read =
        tg_read_answer(answer, tg_id::users_userFull, tg_tl_is{tg_id::userFull}, flags, tg_tl_skip<std::uint32_t>(), id,
                       tg_tl_if(flags, 1, profile.about));
    profile.blocked = tg_tl_has(flags, 0);
    return read == tg_mtproto_tl_status::ok && tg_mtproto_find_user(answer, id, profile.user);
}
