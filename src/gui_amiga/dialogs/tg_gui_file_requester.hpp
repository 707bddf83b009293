// Asking the user for files, for a drawer, or for a name to save something under: the system's own
// requester, over the chat window. Paths keep their bytes, whatever charset they are in.
//
//   const auto player = tg_gui_window_pick_file(window, {.title = {634, "Media player"}});
//   if (!player)
//       return;  // the user thought better of it, or the status line says what is wrong
#pragma once

#include <optional>
#include <vector>

#include "tg_gui_chat_window.hpp"

struct tg_gui_file_question {
    tg_wording title;
    const char* drawer = "";   // where the user begins to look
    const char* name = "";     // what a new file would be called
    const char* pattern = "";  // which files are shown until the user wants others: "#?.(jpg|png)"
    Window* over = nullptr;    // in place of the chat window
    // What the status line says when nothing comes of it. Whoever cancels usually knows that he did.
    tg_wording no_requester{131, "asl.library V38 not found"};
    tg_wording bad_name{132, "Name too long or invalid"};
    std::optional<tg_wording> cancelled{};
};

std::optional<tg_gui_path> tg_gui_window_pick_file(tg_gui_chat_window& window, const tg_gui_file_question& question);
// Among several, a path that can't be used is empty.
std::vector<tg_gui_path> tg_gui_window_pick_files(tg_gui_chat_window& window, const tg_gui_file_question& question);
std::optional<tg_gui_path> tg_gui_window_pick_drawer(tg_gui_chat_window& window, const tg_gui_file_question& question);
// To save something there. Nobody has asked yet whether it may replace what has the name now.
std::optional<tg_gui_path> tg_gui_window_pick_new_file(tg_gui_chat_window& window,
                                                       const tg_gui_file_question& question);
