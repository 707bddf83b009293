// The people whom the user keeps in his address book or has blocked. Nothing happens for groups, channels and the
// user himself.
#pragma once

#include "tg_session.hpp"

// --- the address book ---

// Shows them by name, as far as there is room: `contacts` in the sidebar, and `session.chats.found`. How many there
// are at Telegram; nothing when it didn't say, and then none are shown.
std::optional<std::uint32_t> tg_gui_session_contacts_run(tg_session& session);

// In UTF-8, since they go back as they came: display text lacks letters.
struct tg_contact_names {
    tg_person_name first;
    tg_person_name last;
};
// Whether somebody is in it, and under which name; nothing when Telegram didn't say.
std::optional<bool> tg_gui_session_contact_get(tg_session& session, const tg_peer& person, tg_contact_names& names);
// Without a first name, he is taken out. `session.refusal()` may know why not.
struct tg_contact_change {
    tg_contact_names names = {};
    bool shows_phone = false;  // the user's own number, to him
};
[[nodiscard]] tg_outcome tg_gui_session_contact_set(tg_session& session, const tg_peer& person,
                                                    const tg_contact_change& change);

// --- blocking ---

enum class tg_if_unknown { say_no, ask };
// Nothing when it can't be known.
std::optional<bool> tg_gui_session_user_blocked(tg_session& session, const tg_peer& person, tg_if_unknown if_unknown);
[[nodiscard]] tg_outcome tg_gui_session_block_user(tg_session& session, const tg_peer& person, bool block);
