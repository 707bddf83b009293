/*
 * Reads and changes the address book, the list of blocked people, the user's own profile and the
 * list of devices, through an open session against the test service. Most tests make a change and
 * read it back, then script an error to see what is left of the earlier result. The helpers turn
 * an optional answer into text, where "?" means that it isn't known. world.calls() hands over the
 * calls recorded so far and empties the record, so it is called once before a stretch that must
 * send nothing.
 */
#include "tg_people.hpp"

#include <thread>

#include "session_fixture.hpp"
#include "tg_own_account.hpp"

namespace {

using name = tg_person_name;

class account : public session_fixture {
protected:
    std::string contact(const tg_peer& person)
    {
        tg_contact_names names;
        const std::optional<bool> known = tg_gui_session_contact_get(*session, person, names);
        // Three cases: "?" where there was no answer, "none" for somebody who isn't a contact, or
        // else both names with a blank between them.
        return !known ? "?" : *known ? std::string(names.first) + ' ' + std::string(names.last) : "none";
    }
    std::string blocked(const tg_peer& person, tg_if_unknown if_unknown = tg_if_unknown::ask)
    {
        const std::optional<bool> known = tg_gui_session_user_blocked(*session, person, if_unknown);
        return !known ? "?" : *known ? "yes" : "no";
    }
};

}  // namespace

TEST_F(account, keeps_an_address_book)
{
    open();
    const std::optional<std::uint32_t> before = tg_gui_session_contacts_run(*session);
    ASSERT_TRUE(before);
    EXPECT_EQ(tg_gui_list::contacts, state->sidebar.shows);
    EXPECT_EQ(*before, session->chats.found.size());

    EXPECT_EQ(tg_outcome::answered, tg_gui_session_contact_set(*session, mira, {{name("Müra"), name("Зоя")}}));
    EXPECT_EQ("Müra Зоя", contact(mira));
    // Two empty names take the person out of the address book.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_contact_set(*session, mira, {}));
    EXPECT_EQ("none", contact(mira));

    // Nobody asks for these.
    world.calls();
    // The user's own chat, the user and two groups: none of them can be a contact or be blocked,
    // so reading gives "?" and changing fails before a call is made.
    for (const tg_peer& other : {saved_messages, nora, garden, evening}) {
        EXPECT_EQ("?", contact(other));
        EXPECT_EQ("?", blocked(other));
        EXPECT_EQ(tg_outcome::failed, tg_gui_session_contact_set(*session, other, {{name("X"), {}}}));
        EXPECT_EQ(tg_outcome::failed, tg_gui_session_block_user(*session, other, true));
    }
    EXPECT_TRUE(world.calls().empty());

    // Telegram wants to be left alone for a moment, or for long.
    world.script("users.getFullUser", "error 420 FLOOD_WAIT_1");
    // A wait of one second is sat out and the call repeated, so the real answer arrives. With 30
    // seconds it gives up, and the answer stays unknown.
    EXPECT_EQ("none", contact(mira));
    world.script("users.getFullUser", "error 420 FLOOD_WAIT_30");
    EXPECT_EQ("?", contact(mira));
    world.script("contacts.getContacts", "error 500 NO_LUCK");
    EXPECT_FALSE(tg_gui_session_contacts_run(*session));
    // A list that couldn't be read leaves no rows behind, so the earlier contacts aren't taken for
    // the new answer.
    EXPECT_EQ(0, state->chats.count);
}

TEST_F(account, knows_whom_the_user_has_blocked)
{
    open();
    EXPECT_EQ("no", blocked(mira, tg_if_unknown::say_no));
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_block_user(*session, mira, true));
    world.calls();
    // The change itself has told the session the answer, so no call is needed.
    EXPECT_EQ("yes", blocked(mira));
    EXPECT_TRUE(world.calls().empty());

    // On another device.
    world.command("as nora contacts.unblock(id: @mira)");
    // The update comes on its own time, so this looks up to 500 times with 10 milliseconds
    // between, about five seconds. It stops as soon as the answer is no longer "yes".
    for (int tries = 0; tries < 500 && blocked(mira) == "yes"; ++tries) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        tg_gui_session_receive_pending(*session);
    }
    EXPECT_EQ("no", blocked(mira, tg_if_unknown::say_no));
    start();
    open();
    EXPECT_EQ("no", blocked(mira));

    // The service answers here without an error, but with false. That counts as refused, and the
    // person must not be noted as blocked.
    world.script("contacts.block", "answer boolFalse()");
    EXPECT_EQ(tg_outcome::refused, tg_gui_session_block_user(*session, mira, true));
    EXPECT_EQ("no", blocked(mira));
}

TEST_F(account, changes_what_it_tells_of_the_user_and_ends_its_other_logins)
{
    open();
    // A second login of the same user, so that there are two devices to list and one to end.
    world.authorize(2, "nora");
    tg_user_profile profile;
    EXPECT_EQ(tg_outcome::answered,
              tg_gui_session_set_profile(*session, {.first_name = "Nöra", .last_name = "", .about = "On the sea"}));
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_profile(*session, profile));
    EXPECT_EQ("Nöra", profile.user.first_name.view());
    EXPECT_EQ("", profile.user.last_name.view());
    EXPECT_EQ("On the sea", profile.about.view());
    world.script("account.updateProfile", "error 400 ABOUT_TOO_LONG");
    EXPECT_EQ(tg_outcome::refused, tg_gui_session_set_profile(*session, {.about = "..."}));
    // When reading fails, the profile keeps what it held before, unlike the list of devices below,
    // which is emptied.
    world.script("users.getFullUser", "error 500 NO_LUCK");
    EXPECT_NE(tg_outcome::answered, tg_gui_session_profile(*session, profile));
    EXPECT_EQ("On the sea", profile.about.view());

    tg_utf8_text<2400> list;
    EXPECT_EQ(2U, tg_gui_session_devices(*session, list, tg_device_lines::two_each));
    EXPECT_NE(std::string::npos, list.view().find("this device")) << list.view();
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_devices_end_others(*session));
    EXPECT_EQ(1U, tg_gui_session_devices(*session, list, tg_device_lines::two_each));
    world.script("account.getAuthorizations", "error 500 NO_LUCK");
    EXPECT_FALSE(tg_gui_session_devices(*session, list, tg_device_lines::two_each));
    EXPECT_TRUE(list.empty());
}
