#include "tg_send.hpp"

#include "tg_chat_list.hpp"
#include "tg_display.hpp"
#include "tg_send_requests.hpp"

tg_outcome tg_gui_session_send_to(tg_session& session, const tg_peer& chat, std::string_view text)
{
    static std::array<char, 16385> utf8;
    if (!tg_mtproto_latin1_to_utf8(text, utf8))
        return tg_outcome::failed;
    return session.tell("messages.sendMessage", tg_mtproto_build_messages_send_message,
                        tg_gui_session_peer(session, chat), std::string_view(utf8.data()), tg_random_id(),
                        tg_send_options());
}
