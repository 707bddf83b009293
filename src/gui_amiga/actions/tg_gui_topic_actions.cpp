/*
 * Makes, renames, closes and reopens topics of the open group through the session. Each action
 * announces itself, makes one session call and then says how that ended, with one wording for
 * success, one for trouble on the way and a shared one for a refusal. The actions of the menu
 * start from the row it was opened on; a new topic starts from the open group and asks for a
 * title.
 */
#include "tg_gui_topic_actions.hpp"

#include "tg_gui_box_dialog.hpp"
#include "tg_topics.hpp"

namespace {

using topic_title = tg_display_text<129>;

constexpr tg_wording name_label{904, "Topic name:"};
constexpr tg_wording refused{367, "Telegram refused: %.48s"};

void say_changed(tg_gui_chat_window& window, tg_outcome outcome, const tg_wording& done)
{
    window.say_end(outcome, {done, {110, "Could not change the topic (network?)"}, refused});
}

void rename(tg_gui_chat_window& window, const tg_forum_topic& topic)
{
    // Id and title are copied first: `topic` belongs to the session, and painting, the dialog and
    // the request all run before these values are needed for the last time.
    const std::uint32_t id = topic.id;
    std::string title(topic.title);
    window.paint();
    // Nothing is sent when the user cancels, leaves the title as it was or empties it.
    if (tg_gui_window_edit_dialog(window, {901, "Rename topic"}, {903, "A new name for the topic"}, name_label,
                                  {906, "Rename"}, topic_title::capacity(), title) != tg_gui_edited::changed ||
        title.empty())
        return;
    window.announce({109, "Renaming the topic..."});
    say_changed(window, tg_gui_session_topic_rename(window.session, id, title), {111, "Topic renamed"});
}

void close(tg_gui_chat_window& window, const tg_forum_topic& topic)
{
    const std::uint32_t id = topic.id;
    window.announce({107, "Closing the topic..."});
    say_changed(window, tg_gui_session_topic_close(window.session, id, true),
                {112, "Topic closed: only admins write in it"});
}

void reopen(tg_gui_chat_window& window, const tg_forum_topic& topic)
{
    const std::uint32_t id = topic.id;
    window.announce({108, "Opening the topic again..."});
    say_changed(window, tg_gui_session_topic_close(window.session, id, false), {113, "Topic open again"});
}

}  // namespace

void tg_gui_window_new_topic(tg_gui_chat_window& window)
{
    tg_session& session = window.session;
    window.state.unpainted.all = true;
    if (!session.is_open || !session.open.is_forum) {
        window.say(103, "Open a group with topics first");
        return;
    }
    topic_title title;
    if (!tg_gui_window_text_dialog(window, {900, "New topic"}, {902, "A new topic in this group"}, name_label,
                                   {905, "Create"}, title))
        return;
    window.announce({104, "Making the topic..."});
    std::uint32_t id = 0;
    const tg_outcome outcome = tg_gui_session_topic_create(session, session.utf8_of_typed(title), id);
    // A failure leaves the old place open, so keys typed ahead for the new topic are dropped
    // rather than ending up there.
    if (outcome == tg_outcome::answered)
        tg_gui_window_open_topic(window, id);
    else
        window.drop_typed_ahead();
    // Comes after the opening, which sets a status of its own that this one replaces.
    window.say_end(outcome,
                   {{106, "Topic made - ENTER writes in it"}, {105, "Could not make the topic (network?)"}, refused});
}

void tg_gui_window_run_topic_action(tg_gui_chat_window& window, tg_gui_action item)
{
    // Read before the menu is closed, so that it doesn't depend on what closing leaves behind.
    const std::optional<tg_row_id> row = window.state.menu.row;
    tg_gui_close_menu(window.state);
    const tg_forum_topic* const topic = row ? tg_gui_session_topic(window.session, row->item_id) : nullptr;
    if (topic == nullptr)
        return;
    if (item == tg_gui_action::rename_topic)
        rename(window, *topic);
    else if (item == tg_gui_action::close_topic)
        close(window, *topic);
    else if (item == tg_gui_action::reopen_topic)
        reopen(window, *topic);
}
