#include "tg_writing_rights.hpp"

#include <algorithm>

#include "tg_dialog_requests.hpp"
#include "tg_format.hpp"
#include "tg_transfer.hpp"

namespace {

bool is_topic_closed(const tg_session& session)
{
    const tg_open_place& open = session.open;
    const std::span topics = session.topics.list.topics();
    const auto topic = std::ranges::find(topics, open.topic, &tg_forum_topic::id);
    return open.is_forum && !open.rights.is_admin && topic != topics.end() && topic->closed && !topic->my;
}

bool is_blocked(const tg_session& session)
{
    const tg_peer& person = session.open.chat;
    const tg_blocked_person* const known = session.blocked.find(person.id);
    return person.kind == tg_peer_kind::user && known != nullptr && known->is_blocked;
}

}  // namespace

std::string_view tg_gui_session_refusal_here(const tg_session& session, tg_sent_kind kind)
{
    using right = tg_chat_rights;
    const right& rights = session.open.rights;
    const bool has_no_media = rights.forbids(right::media);
    if (session.open.has_ended)
        return session.open.chat.is_group() ? "CHANNEL_PRIVATE" : "INPUT_USER_DEACTIVATED";
    if (rights.forbids(right::writing))
        return "CHAT_WRITE_FORBIDDEN";
    if (is_topic_closed(session))
        return "TOPIC_CLOSED";
    if (kind == tg_sent_kind::any)
        return {};
    // He may be let in again at any moment.
    if (is_blocked(session))
        return "YOU_BLOCKED_USER";
    if (kind == tg_sent_kind::photo && (has_no_media || rights.forbids(right::photos)))
        return "CHAT_SEND_PHOTOS_FORBIDDEN";
    if (kind == tg_sent_kind::file && (has_no_media || rights.forbids(right::files)))
        return "CHAT_SEND_DOCS_FORBIDDEN";
    return {};
}

void tg_gui_session_show_rights(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    const tg_open_place& open = session.open;
    const bool is_open = tg_gui_session_refusal_here(session).empty();
    const tg_display_text<80> closed(is_open          ? ""
                                     : open.has_ended ? tg_str(open.end)
                                                      : tg_str(2551, "You can only read here"));
    state->unpainted.all |= closed != state->composer.closed;
    state->composer.closed = closed;
    state->messages.can_edit_all = open.rights.can_edit;
    state->messages.can_delete_all = open.rights.can_delete;
    state->messages.are_posts = open.rights.is_broadcast;
    if (state->composer.is_closed() && state->keys == tg_gui_keys::composer)
        tg_gui_give_keys(*state, tg_gui_keys::nobody);
}

std::string_view tg_gui_session_refusal_of_file(tg_session& session, tg_sent_kind kind)
{
    const std::string_view known = tg_gui_session_refusal_here(session, kind);
    if (!known.empty() || !session.open.rights.is_slowed)
        return known;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "channels.getFullChannel (slow mode)", tg_mtproto_build_get_full_chat, session.open.chat);
    const std::int64_t wait =
        outcome == tg_outcome::answered ? tg_mtproto_slow_mode_end(answer) - session.server_time() : 0;
    if (wait <= tg_transfer_pause::longest)
        return {};
    tg_plain_text<32> reason;
    tg_format(reason, "SLOWMODE_WAIT_%lu", static_cast<std::uint32_t>(wait));
    (void)session.refuse(reason);
    return session.refusal();
}
