/*
 * Adds, renames and removes contacts, blocks and unblocks people, and lists the contacts in the
 * sidebar. Contact and block actions first ask Telegram how things stand and choose their question
 * by the answer, as the window may know less or be out of date. The change is then sent, and the
 * status line tells how it ended. After an action on a row of the contact list, the list is read
 * again with that status line kept.
 */
#include "tg_gui_people_actions.hpp"

#include "tg_chat_archive.hpp"
#include "tg_gui_box_dialog.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_settings.hpp"
#include "tg_gui_typing.hpp"
#include "tg_people.hpp"

namespace {

constexpr tg_wording asking{514, "Asking Telegram..."};
constexpr tg_wording contact_title{667, "Contact"};
constexpr std::size_t longest_name = 63;

// --- contacts ---

// The text of a requester with the name in it.
tg_plain_text<256> about(const tg_wording& text, std::string_view name)
{
    tg_plain_text<256> line;
    // The name is held to one line, so that a long one leaves room for the sentence around it.
    tg_format(line, tg_str(text), tg_gui_requester_text(name, 1));
    return line;
}

void set_contact(tg_gui_chat_window& window, const tg_peer& person, const tg_contact_change& change,
                 const tg_wording& done)
{
    window.say_end(tg_gui_session_contact_set(window.session, person, change), {done, tg_gui_no_link, tg_gui_refused});
}

tg_gui_edited edit_name(tg_gui_chat_window& window, const tg_wording& label, const tg_wording& confirm,
                        tg_person_name& name)
{
    // The dialog edits a std::string, so the name goes through one on its way in and out.
    std::string text(name);
    const tg_gui_edited end = tg_gui_window_edit_dialog(window, contact_title, {974, "The name in your contacts"},
                                                        label, confirm, longest_name, text);
    // Written back however the dialog ended, so callers have to look at the result before they use
    // the name.
    name = text;
    return end;
}

// `unchanged` when both names are as they were.
tg_gui_edited edit_names(tg_gui_chat_window& window, const tg_wording& confirm, tg_contact_names& names)
{
    const tg_gui_edited first = edit_name(window, {969, "First name"}, confirm, names.first);
    // A contact needs a first name, so leaving it empty counts as cancelling. The last name may be
    // empty.
    if (first == tg_gui_edited::cancelled || names.first.empty())
        return tg_gui_edited::cancelled;
    const tg_gui_edited last = edit_name(window, {970, "Last name"}, confirm, names.last);
    // A changed first name with an untouched last one is `changed`, and so is the reverse.
    // Cancelling at the last name cancels both, even if the first was edited.
    return last == tg_gui_edited::unchanged ? first : last;
}

void add_contact(tg_gui_chat_window& window, const tg_gui_chat_row& person, tg_contact_names& names)
{
    // `unchanged` goes on here, unlike when renaming: the names offered may be right as they are,
    // and the person still has to be added.
    if (edit_names(window, {975, "Add"}, names) == tg_gui_edited::cancelled)
        return;
    const auto question = about({976, "Let %s see your phone number too?"}, person.title);
    // Only "Yes" shares the phone number. "No" gives 0 and still adds the contact.
    const bool shows_phone =
        tg_gui_amiga_easyreq_args(window.window, {tg_str(contact_title), question.c_str(), tg_str(618, "Yes|No")}) == 1;
    set_contact(window, person.peer, {names, shows_phone}, {556, "Now in your contacts"});
}

void change_contact(tg_gui_chat_window& window, const tg_gui_chat_row& person, tg_contact_names& names)
{
    const auto text = about({973, "%s is in your contacts."}, person.title);
    const std::int32_t button = tg_gui_amiga_easyreq_args(
        window.window, {tg_str(contact_title), text.c_str(), tg_str(668, "Rename...|Remove|Cancel")});
    // From the left the buttons are 1 for "Rename...", 2 for "Remove" and 0 for "Cancel". A change
    // without names is the one that removes the contact.
    if (button == 2)
        set_contact(window, person.peer, {}, {558, "No longer in your contacts"});
    else if (button == 1 && edit_names(window, {906, "Rename"}, names) == tg_gui_edited::changed)
        set_contact(window, person.peer, {names}, {557, "Renamed in your contacts"});
}

void ask_about_contact(tg_gui_chat_window& window, const tg_gui_chat_row& person)
{
    window.announce(asking);
    tg_contact_names names;
    const std::optional<bool> is_contact = tg_gui_session_contact_get(window.session, person.peer, names);
    // Empty means that there was no answer, which must not be taken for "not a contact": that
    // would offer to add somebody who may be one already.
    if (!is_contact) {
        window.say(tg_gui_no_link);
        return;
    }
    window.end_announcement();
    if (*is_contact)
        change_contact(window, person, names);
    else
        add_contact(window, person, names);
}

}  // namespace

void tg_gui_window_contact_chat(tg_gui_chat_window& window, const tg_gui_chat_row& person)
{
    if (!window.session.is_open)
        return;
    ask_about_contact(window, person);
    if (person.kind != tg_row_kind::person)
        return;
    // The list as it is now, and what became of it.
    const auto status = window.state.status;
    // Reading the list writes its own lines to the status line, so what was said about the change
    // is saved before and put back after.
    tg_gui_window_contacts(window);
    window.state.status = status;
}

void tg_gui_window_block_chat(tg_gui_chat_window& window, const tg_gui_chat_row& person)
{
    if (!window.session.is_open)
        return;
    window.announce(asking);
    const std::optional<bool> is_blocked = tg_gui_session_user_blocked(window.session, person.peer, tg_if_unknown::ask);
    if (!is_blocked) {
        window.say(tg_gui_no_link);
        return;
    }
    window.end_announcement();
    // Whoever picked "Unblock" has said it already.
    const bool is_sure = *is_blocked && window.state.menu.blocked;
    if (!is_sure && !tg_gui_amiga_confirm_block(window.window, person.title, *is_blocked))
        return;
    // Turns round the state that Telegram has just reported, not the one the menu showed.
    const tg_outcome outcome = tg_gui_session_block_user(window.session, person.peer, !*is_blocked);
    const bool is_done = outcome == tg_outcome::answered;
    if (outcome == tg_outcome::no_answer)
        window.say(tg_not_confirmed);
    else if (*is_blocked)
        window.say(is_done ? tg_wording{516, "Not blocked any more"} : tg_wording{518, "Could not unblock (network?)"});
    else
        window.say(is_done ? tg_wording{515, "Blocked on Telegram"} : tg_wording{517, "Could not block (network?)"});
}

// Shows the contacts in the place of the chats. Not while forwarding, when the sidebar lists the
// targets.
void tg_gui_window_contacts(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    if (!window.shows_chats() || !window.session.is_open || state.sidebar.shows == tg_gui_list::forward_targets)
        return;
    // It would take the clicks.
    tg_gui_settings_show(state, false);
    if (window.session.chats.shows_archive)
        tg_gui_session_set_archive_view(window.session, false);
    window.announce({546, "Reading your contacts..."});
    const std::optional<std::uint32_t> total = tg_gui_session_contacts_run(window.session);
    // Read only after the request, which has put the contacts into these rows.
    const auto shown = static_cast<std::uint32_t>(state.chats.count);
    // Without any, the chats come back at once.
    tg_gui_give_keys(state, shown > 0 ? tg_gui_keys::search_box : tg_gui_keys::nobody);
    // Empties the box, and with `search.messages` off again, typing filters the list and does not
    // search messages.
    state.search = {};
    window.drop_typed_ahead();
    // No answer is told apart from an account without contacts, as both can leave the list empty.
    if (!total)
        window.say(tg_gui_no_link);
    else if (shown == 0)
        window.say(547, "This account has no contacts");
    else if (shown < *total)
        window.say_with({549, "First %d of %lu by name: click one, ESC back"}, shown, *total);
    else
        window.say(548, "Your contacts: click one, ESC goes back");
}
