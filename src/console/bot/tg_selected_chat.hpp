// The chat that the bot's owner talked to last, in a file of its own.
#pragma once

#include "tg_text.hpp"

struct tg_selected_chat {
    tg_plain_text<32> index;  // on the list of chats; "0" for one that isn't there, empty for none
    tg_plain_text<64> chat_id;

    bool is_none() const { return index.empty(); }
    // As the user sees it.
    std::string_view index_text() const { return index == "0" ? "id" : index.view(); }
};

// Without a file there is none, nor after a failure, which is said. False for a file that makes no
// sense.
[[nodiscard]] bool tg_text_client_load_selected_chat(const char* path, tg_selected_chat& chat);
[[nodiscard]] bool tg_text_client_save_selected_chat(const char* path, const tg_selected_chat& chat);
