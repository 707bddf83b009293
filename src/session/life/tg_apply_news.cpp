#include "tg_apply_news.hpp"

#include "tg_chat_folders.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_marks.hpp"

namespace {

bool apply_lists(tg_session& session)
{
    tg_session_news& news = session.news;
    const bool has_changed = news.marks_stale || news.folders_stale;
    if (std::exchange(news.marks_stale, false))
        (void)tg_gui_session_fetch_marks(session);
    if (std::exchange(news.folders_stale, false))
        (void)tg_gui_session_fetch_folders(session);
    if (has_changed)
        tg_gui_session_reload_chats(session);
    return has_changed;
}

bool tell_new_messages(tg_session& session)
{
    const bool has_some = !session.news.unheard.all().empty();
    for (const tg_chat_notify_slot& message : session.news.unheard.all())
        session.front.on_notification(message);
    session.news.unheard.clear();
    return has_some;
}

}  // namespace

bool tg_gui_session_apply_pushes(tg_session& session)
{
    const bool lists = apply_lists(session);
    return tell_new_messages(session) || lists;
}
