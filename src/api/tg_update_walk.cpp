#include "tg_update_walk.hpp"

namespace {

using status = tg_mtproto_tl_status;

// An object of the answer as if it were an answer by itself.
struct part {
    tg_mtproto_rpc_result& whole;
};
status tg_tl_take(tg_mtproto_tl_reader& in, const part& wanted)
{
    tg_api_object object;
    const status read = tg_mtproto_tl_read(in, object);
    if (read == status::ok)
        wanted.whole = {0, object.constructor, object.body};
    return read;
}

}  // namespace

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_update_walk::list& items)
{
    items.in = in;
    if (const status read = tg_mtproto_tl_read_count(items.in, items.left); read != status::ok)
        return read;
    return tg_mtproto_tl_read(in, tg_tl_skip<tg_api_object>());
}

tg_update_walk::tg_update_walk(const tg_mtproto_rpc_result& answer)
{
    begin(answer.result_constructor, {answer.body});
}

tg_update_walk::tg_update_walk(tg_bytes_in pushed)
{
    tg_mtproto_tl_reader in{pushed};
    std::uint32_t constructor = 0;
    if (tg_mtproto_tl_read(in, constructor) == status::ok)
        begin(constructor, in);
}

void tg_update_walk::begin(std::uint32_t constructor, tg_mtproto_tl_reader in)
{
    // What stands before an end that came too soon counts.
    switch (constructor) {
        case tg_id::updateShort:
            updates_ = {in, 1};
            break;
        case tg_id::updates:
        case tg_id::updatesCombined:
            (void)tg_mtproto_tl_read(in, updates_, part{users}, part{chats});
            break;
        case tg_id::updates_difference:
        case tg_id::updates_differenceSlice:
            (void)tg_mtproto_tl_read(in, messages_, tg_tl_skip<tg_api_object>(), updates_, part{chats}, part{users},
                                     part{state});
            break;
        default:
            break;
    }
}

bool tg_update_walk::next(tg_update& update)
{
    const bool is_message = messages_.left > 0;
    list& items = is_message ? messages_ : updates_;
    if (items.left == 0)
        return false;
    --items.left;
    const std::uint32_t start = items.in.position;
    tg_api_object object;
    if (tg_mtproto_tl_read(items.in, object) != status::ok) {
        messages_.left = updates_.left = 0;
        return false;
    }
    const tg_bytes_in until_its_end = items.in.data.first(items.in.position);
    update = is_message ? tg_update{tg_id::updateNewMessage, {until_its_end, start}}
                        : tg_update{object.constructor, {until_its_end, start + 4}};
    return true;
}
