/*
 * Reads the address book, adds and removes contacts, and blocks or unblocks people. A call about
 * one person first turns the peer into one that Telegram can be asked about, from the chats or
 * else from the address book last read, and gives up when there is none. What is learnt about
 * blocking goes into `session.blocked`, from which later questions are answered without a request.
 * Reading the address book fills `session.chats.found`, which makes people without a chat
 * reachable for the other calls.
 */
#include "tg_people.hpp"

#include "tg_account_requests.hpp"
#include "tg_chat_list.hpp"
#include "tg_contacts.hpp"
#include "tg_log.hpp"
#include "tg_profile.hpp"

namespace {

// Those of the address book needn't have a chat.
tg_input_peer person_found(const tg_session& session, const tg_peer& person)
{
    // This list holds what was last put in `session.chats.found`, so a contact without a chat is
    // found only while it is still there. Otherwise the peer is empty, which callers test as
    // false.
    const auto found = std::ranges::find(session.chats.found, person, &tg_peer_cache_entry::peer);
    return found != session.chats.found.end() ? found->input_peer() : tg_input_peer();
}

// Nobody for the user himself, and for all that isn't a person.
tg_input_peer known_person(tg_session& session, const tg_peer& person)
{
    // A chat is preferred, and the found list is only asked when there is none.
    const tg_input_peer chat = tg_gui_session_other_chat(session, person);
    const tg_input_peer peer = chat ? chat : person_found(session, person);
    // An `own_id` of 0 matches nobody, so until it is set each peer of the kind `user` passes as
    // another person.
    const bool is_other_person = peer.kind == tg_peer_kind::user && (session.own_id == 0 || peer.id != session.own_id);
    return is_other_person && session.is_open ? peer : tg_input_peer();
}

tg_input_user user_of(const tg_input_peer& peer)
{
    // Without an access hash 0 is sent, and it is left to Telegram to accept or refuse it.
    return {peer.id, peer.access_hash.value_or(0)};
}

// What Telegram says of him. It also tells whether the user has blocked him.
tg_outcome ask_about(tg_session& session, const tg_input_peer& person, tg_user_profile& profile)
{
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "users.getFullUser", tg_mtproto_build_users_get_full_user, user_of(person));
    if (outcome != tg_outcome::answered)
        return outcome;
    if (!tg_mtproto_parse_user_profile(answer, profile))
        return tg_outcome::no_answer;
    // Noted at each successful reading, whatever the profile was asked for. Looking up a contact
    // therefore also spares `tg_gui_session_user_blocked` a request later.
    session.blocked.note({person.id, profile.blocked});
    return outcome;
}

// A short pause that the service asks for is shorter than the user's next try.
bool waited_out(std::string_view refusal)
{
    constexpr std::uint32_t longest = 5;
    // Gives false for a refusal that names no wait and for a wait above 5, and the caller then
    // keeps the refusal. A wait of 5 sleeps for 6 seconds, one more than asked, and a wait of 6
    // isn't slept at all. The calling thread stands still meanwhile.
    const std::optional<std::uint32_t> seconds = tg_forced_wait(refusal);
    if (!seconds || *seconds > longest)
        return false;
    tg_gui_log("contact: Telegram asks to wait, then again");
    tg_platform_sleep_seconds(*seconds + 1);
    return true;
}

}  // namespace

// --- the address book ---

std::optional<std::uint32_t> tg_gui_session_contacts_run(tg_session& session)
{
    // Static, so it outlives the call and still holds the last address book. It has to be emptied
    // each time, and two calls must not overlap.
    static tg_peer_cache contacts;
    tg_mtproto_rpc_result answer;
    contacts.clear();
    // Emptied before the request, so after a failure the sidebar shows no contacts instead of
    // those from an earlier reading.
    session.chats.found.clear();
    const bool is_read =
        session.is_open &&
        session.ask(answer, "contacts.getContacts", tg_mtproto_build_contacts_get_contacts) == tg_outcome::answered &&
        tg_mtproto_parse_contacts_peer_cache(answer, contacts) == tg_mtproto_tl_status::ok;
    // People who can't be opened are left out here but not taken off `total_dialogs`, so the
    // number returned can be larger than the list shown.
    if (is_read)
        std::ranges::copy_if(contacts.entries(), std::back_inserter(session.chats.found),
                             &tg_peer_cache_entry::can_be_opened);
    tg_gui_log(is_read ? "contacts: read" : "contacts: Telegram did not give the address book");
    tg_gui_session_show_found_chats(session, tg_gui_list::contacts, false);
    return is_read ? std::optional(contacts.total_dialogs) : std::nullopt;
}

std::optional<bool> tg_gui_session_contact_get(tg_session& session, const tg_peer& person, tg_contact_names& names)
{
    const tg_input_peer peer = known_person(session, person);
    tg_user_profile profile;
    tg_outcome outcome = peer ? ask_about(session, peer, profile) : tg_outcome::failed;
    // One more try at most, and only after a refusal: a missing answer isn't repeated. A second
    // refusal is final, even if it asks for another short pause.
    if (outcome == tg_outcome::refused && waited_out(session.refusal()))
        outcome = ask_about(session, peer, profile);
    if (outcome != tg_outcome::answered) {
        tg_gui_log("contact: Telegram did not say whether they are one%s%.40s", session.refusal().empty() ? "" : ": ",
                   session.refusal());
        return std::nullopt;
    }
    // `names` is written only here, so it keeps what the caller had in it when nothing could be
    // learnt.
    names = {profile.user.first_name, profile.user.last_name};
    const bool is_contact = profile.user.is(tg_user_is_contact);
    tg_gui_log(is_contact ? "contact: in the contacts" : "contact: not one");
    return is_contact;
}

tg_outcome tg_gui_session_contact_set(tg_session& session, const tg_peer& person, const tg_contact_change& change)
{
    const tg_input_peer peer = known_person(session, person);
    if (!peer)
        return tg_outcome::failed;
    // The first name alone decides: with only a last name given, the person is taken out, not
    // renamed. Adding is also the way to rename somebody who is already there.
    const bool adds = !change.names.first.empty();
    const tg_outcome outcome =
        adds ? session.set("contacts.addContact", tg_mtproto_build_contacts_add_contact, user_of(peer),
                           change.names.first, change.names.last, change.shows_phone)
             : session.set("contacts.deleteContacts", tg_mtproto_build_contacts_delete_contacts, user_of(peer));
    tg_gui_log(outcome != tg_outcome::answered ? "contact: Telegram did not take it"
               : adds                          ? "contact: put in the contacts"
                                               : "contact: taken out");
    // His chat is called by another name now.
    if (outcome == tg_outcome::answered && session.chats.archived.contains(tg_archived_chat(person)))
        session.read_again(tg_reading::archive);
    else if (outcome == tg_outcome::answered)
        session.read_all_chats_again();
    return outcome;
}

// --- blocking ---

std::optional<bool> tg_gui_session_user_blocked(tg_session& session, const tg_peer& person, tg_if_unknown if_unknown)
{
    const tg_input_peer peer = known_person(session, person);
    if (!peer)
        return std::nullopt;
    // A noted state is taken as it is, without asking Telegram again. It changes when a profile is
    // read or when the user blocks or unblocks the person here.
    if (const tg_blocked_person* const known = session.blocked.find(peer.id))
        return known->is_blocked;
    // For callers that can't wait for a request: "not blocked" then also covers "not known".
    // Nothing is noted, so a later call with `ask` still asks.
    if (if_unknown == tg_if_unknown::say_no)
        return false;
    tg_user_profile profile;
    if (ask_about(session, peer, profile) != tg_outcome::answered) {
        tg_gui_log("block: Telegram did not say whether they are blocked");
        return std::nullopt;
    }
    tg_gui_log(profile.blocked ? "block: Telegram holds them blocked" : "block: Telegram does not hold them blocked");
    return profile.blocked;
}

tg_outcome tg_gui_session_block_user(tg_session& session, const tg_peer& person, bool block)
{
    const tg_input_peer peer = known_person(session, person);
    tg_mtproto_rpc_result answer;
    // One builder serves both requests, and `block` chooses between them. It must agree with the
    // name given beside it.
    tg_outcome outcome = peer ? session.set(answer, block ? "contacts.block" : "contacts.unblock",
                                            tg_mtproto_build_contacts_block, block, peer)
                              : tg_outcome::failed;
    if (outcome == tg_outcome::answered && answer.result_constructor != tg_tl_bool_true)
        outcome = tg_outcome::refused;
    if (outcome != tg_outcome::answered) {
        tg_gui_log(block ? "block: Telegram did not block them" : "block: Telegram did not unblock them");
        return outcome;
    }
    // Noted only after Telegram said true, so a failed try leaves the earlier state standing.
    session.blocked.note({peer.id, block});
    tg_gui_log(block ? "block: blocked on Telegram" : "block: unblocked on Telegram");
    return outcome;
}
