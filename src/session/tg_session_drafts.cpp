#include "tg_session_drafts.hpp"

#include "tg_gui_markdown.hpp"
#include "tg_gui_text.hpp"
#include "tg_message_parts.hpp"
#include "tg_scan.hpp"

namespace {

// As it can be typed here.
void set_typed(const tg_session& session, const tg_message_text& text, tg_draft& draft)
{
    static tg_typed_text typed;
    static tg_display_text<16384> shown;
    const tg_gui_state* const state = session.state();
    if (state != nullptr)
        tg_gui_driver_text_from_utf8(shown, text);
    else
        shown = text;
    // What markdown can't say is typed without its formatting.
    (void)tg_gui_edit_text(state != nullptr && state->options.markdown, shown, typed);
    draft.text = typed.view();
}

// Whether Telegram only tells what it was given: of a long text, the first message.
bool is_beginning_of(std::string_view told, std::string_view whole)
{
    const std::size_t length = tg_gui_message_part(whole, tg_longest_saved_draft).length;
    return length < whole.size() && tg_trimmed(whole.substr(0, length)) == tg_trimmed(told);
}

bool composer_shows(const tg_gui_state& state, const tg_draft* draft)
{
    static const tg_draft none;
    const tg_draft& shown = draft != nullptr ? *draft : none;
    return state.mode == tg_gui_mode::chat && state.composer.edited_id == 0 &&
           state.composer.text.view() == shown.text && state.reply.id == shown.reply_to;
}

bool is_open_place(const tg_session& session, const tg_draft& draft)
{
    const tg_open_place& open = session.open;
    return session.is_open_chat(draft.chat) && tg_draft_topic(open.topic) == draft.topic &&
           tg_gui_session_can_write(session);
}

}  // namespace

void tg_gui_draft_take(tg_session& session, const tg_draft& draft)
{
    tg_drafts& drafts = session.drafts;
    const tg_draft* const known = drafts.find(draft.chat, draft.topic);
    if (known != nullptr && known->is_unsaved && draft.time <= known->time)
        return;
    if (known != nullptr && draft.reply_to == known->reply_to && is_beginning_of(draft.text, known->text))
        return;
    const tg_gui_state* const state = session.state();
    const bool follows = state != nullptr && is_open_place(session, draft) && composer_shows(*state, known);
    if (!drafts.set(draft))
        return;
    drafts.have_changed = true;
    drafts.composer_follows = drafts.composer_follows || follows;
}

bool tg_chat_draft_read(const tg_session& session, tg_mtproto_tl_reader& in, tg_draft& draft)
{
    static tg_draft_update update;
    if (tg_mtproto_read_update_draft(in, update) != tg_mtproto_tl_status::ok)
        return false;
    const bool has_reply = !update.text.empty() && update.reply_to_id != update.topic_id;
    draft = {.chat = session.chat_with(update.peer),
             .topic = tg_draft_topic(update.topic_id),
             .reply_to = has_reply ? update.reply_to_id : 0,
             .time = update.date};
    set_typed(session, update.text, draft);
    return true;
}

void tg_chat_draft_take_update(tg_session& session, tg_mtproto_tl_reader& in)
{
    tg_draft draft;
    if (tg_chat_draft_read(session, in, draft))
        tg_gui_draft_take(session, draft);
}

bool tg_gui_session_can_write(const tg_session& session)
{
    const tg_open_place& open = session.open;
    return open.chat && !(open.is_forum && open.topic == 0);
}

const tg_draft* tg_gui_draft_of_open_place(const tg_session& session)
{
    return tg_gui_session_can_write(session) ? session.drafts.find(session.open.chat, session.open.topic) : nullptr;
}

void tg_gui_draft_send_end(tg_session& session)
{
    if (session.drafts.set({.chat = session.open.chat, .topic = session.open.topic}))
        session.drafts.have_changed = true;
}
