#include "tg_mtproto_notice.hpp"

#include <algorithm>
#include <array>

#include "tg_mtproto_container.hpp"

namespace {

using kind = tg_mtproto_message_kind;

struct known_object {
    std::uint32_t constructor;
    tg_mtproto_message_kind kind;
};

constexpr std::array known_objects{
    known_object{tg_id::rpc_result, kind::result},
    known_object{tg_id::gzip_packed, kind::packed},

    known_object{tg_id::updates, kind::news},
    known_object{tg_id::updatesCombined, kind::news},
    known_object{tg_id::updateShort, kind::news},
    known_object{tg_id::updateShortMessage, kind::news},
    known_object{tg_id::updateShortChatMessage, kind::news},
    known_object{tg_id::updateShortSentMessage, kind::news},
    known_object{tg_id::updatesTooLong, kind::news},
    known_object{tg_id::updateShortMessage_older, kind::news},
    known_object{tg_id::updateShortChatMessage_older, kind::news},
    known_object{tg_id::msg_container, kind::news},
    known_object{tg_id::bad_msg_notification, kind::news},
    known_object{tg_id::bad_server_salt, kind::news},
    known_object{tg_id::new_session_created, kind::news},

    known_object{tg_id::msgs_ack, kind::note},
    known_object{tg_id::msg_detailed_info, kind::note},
    known_object{tg_id::msg_new_detailed_info, kind::note},
    known_object{tg_id::msgs_state_info, kind::note},
    known_object{tg_id::msgs_state_req, kind::note},
    known_object{tg_id::msgs_all_info, kind::note},
    known_object{tg_id::msg_resend_req, kind::note},
    known_object{tg_id::pong, kind::note},
    known_object{tg_id::ping, kind::note},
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

void tg_mtproto_heed_refused_ack(tg_mtproto_auth_context& context, tg_bytes_in body)
{
    const std::optional<tg_mtproto_bad_msg> notice = tg_mtproto_find_bad_msg(body);
    if (notice && (notice->error_code == wrong_salt || notice->error_code == msg_id_too_high))
        (void)tg_mtproto_heed_bad_msg(context, *notice);
}
