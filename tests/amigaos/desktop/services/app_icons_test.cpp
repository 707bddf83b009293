/*
 * Follows an application icon through a played script: the script's click, drop and close arrive
 * as messages at the icon's port, while the display's list of frames shows which windows exist.
 * The icon is replaced halfway, between two messages.
 */
#include <gtest/gtest.h>

#include <string>

#include "play_script.hpp"
#include "script.hpp"
#include "workbench_icons.hpp"

namespace {

std::string titles()
{
    std::string all;
    for (const scripted_frame* const frame : script::find()->display().frames())
        all += frame->title() + '\n';
    return all;
}

// How many files the next message brings.
std::int32_t next(MsgPort* port)
{
    Wait(port->signal());
    auto* const message = GetMsg<AppMessage>(port);
    // Read before the reply, which gives the message back to its sender.
    const std::int32_t files = message->am_NumArgs;
    ReplyMsg(message);
    return files;
}

}  // namespace

TEST(app_icon, tells_clicks_and_drops_and_keeps_its_window_for_a_new_label)
{
    play_script("click 20 20\ndrop /tmp /usr\nclose\n");
    MsgPort* const port = CreateMsgPort();
    AppIcon* icon = AddAppIcon(0, "Sorvane", port, nullptr);
    ASSERT_NE(nullptr, icon);
    EXPECT_EQ("Sorvane\n", titles());
    EXPECT_EQ(0, next(port));

    const scripted_frame* const frame = script::find()->display().frames().front();
    RemoveAppIcon(icon);
    icon = AddAppIcon(0, "Sorvane (4)", port, nullptr);
    EXPECT_EQ("Sorvane (4)\n", titles());
    // The same frame, not just an equal one: removing and adding without a pause only changes its
    // title.
    EXPECT_EQ(frame, script::find()->display().frames().front());
    EXPECT_EQ(2, next(port));
    // Closing the window comes as a message without files, just as a click does.
    EXPECT_EQ(0, next(port));

    RemoveAppIcon(icon);
    // Changes no signal, but gives the removed icon's window the chance to go before the check.
    SetSignal(0, 0);
    EXPECT_EQ("", titles());
    DeleteMsgPort(port);
}
