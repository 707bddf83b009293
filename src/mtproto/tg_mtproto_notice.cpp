#include "tg_mtproto_notice.hpp"

#include <algorithm>
#include <array>

namespace {

using kind = tg_mtproto_message_kind;

struct known_object {
    std::uint32_t constructor;
    tg_mtproto_message_kind kind;
};

constexpr std::array known_objects{
    known_object{0xf35c6d01, kind::result},  // rpc_result
    known_object{0x3072cfa1, kind::packed},  // gzip_packed

    known_object{0x74ae4240, kind::news},  // updates
    known_object{0x725b04c3, kind::news},  // updatesCombined
    known_object{0x78d4dec1, kind::news},  // updateShort
    known_object{0x313bc7f8, kind::news},  // updateShortMessage
    known_object{0x4d6deea5, kind::news},  // updateShortChatMessage
    known_object{0x9015e101, kind::news},  // updateShortSentMessage
    known_object{0xe317af7e, kind::news},  // updatesTooLong
    known_object{0x914fbf11, kind::news},  // updateShortMessage of older layers
    known_object{0x16812688, kind::news},  // updateShortChatMessage of older layers
    known_object{0x73f1f8dc, kind::news},  // msg_container
    known_object{0xa7eff811, kind::news},  // bad_msg_notification
    known_object{0xedab447b, kind::news},  // bad_server_salt
    known_object{0x9ec20908, kind::news},  // new_session_created

    known_object{0x62d6b459, kind::note},  // msgs_ack
    known_object{0x276d3ec6, kind::note},  // msg_detailed_info
    known_object{0x809db6df, kind::note},  // msg_new_detailed_info
    known_object{0x04deb57d, kind::note},  // msgs_state_info
    known_object{0x347773c5, kind::note},  // pong
};

// Error codes of notices.
constexpr std::uint32_t msg_id_too_low = 16;
constexpr std::uint32_t msg_id_too_high = 17;
constexpr std::uint32_t seq_no_too_low = 32;
constexpr std::uint32_t seq_no_too_high = 33;
constexpr std::uint32_t wrong_salt = 48;

}  // namespace

std::uint32_t tg_mtproto_constructor_of(tg_bytes_in object)
{
    return object.size() < 4 ? 0 : tg_load_little<std::uint32_t>(object.data());
}

tg_mtproto_message_kind tg_mtproto_kind_of(std::uint32_t constructor)
{
    const auto* const found =
        std::find_if(known_objects.begin(), known_objects.end(),
                     [constructor](const known_object& known) { return known.constructor == constructor; });
    return found != known_objects.end() ? found->kind : kind::unknown;
}

bool tg_mtproto_heed_bad_msg(tg_mtproto_auth_context& context, const tg_mtproto_bad_msg& notice)
{
    tg_mtproto_session& session = context.session;
    // The sequence already stands behind the refused request.
    switch (notice.error_code) {
        case wrong_salt:
            if (notice.new_server_salt)
                session.server_salt = *notice.new_server_salt;
            return notice.new_server_salt.has_value();
        case msg_id_too_low:
            // The notice's own id has set the clock right.
            return true;
        case msg_id_too_high:
            // The ids came from a clock that was ahead, and no id above them would be taken.
            context.msg_id_floor = session.last_msg_id = context.server_msg_id;
            return true;
        case seq_no_too_low:
            session.seq_no += 2;
            return true;
        case seq_no_too_high:
            if (session.seq_no < 2)
                return false;
            session.seq_no -= 2;
            return true;
        default:
            return false;
    }
}
