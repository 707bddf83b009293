/*
 * Opens a session, finds Mira's chat in the list, and checks that her message shows after one
 * tick.
 */
#include "session_fixture.hpp"
#include "tg_open_chat.hpp"

TEST_F(session_fixture, shows_chats_and_what_is_written_in_the_open_one)
{
    open();
    EXPECT_NE(nullptr, row_of(mira)) << chats();
    tg_gui_session_open_chat(*session, mira);
    world.command("say mira nora Ahoy");
    tg_gui_session_tick(*session);
    EXPECT_TRUE(messages().ends_with("|Ahoy|")) << messages();
}
