// The ways into the chat window. Each runs until the user quits, and gives the exit status.
#pragma once

// Chats and messages to look at, without an account.
int tg_app_gui_test();
