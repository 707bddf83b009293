// What was read for the user to choose from. Telegram and other devices go on meanwhile, so that a choice names its
// entry, and counts only where the list was read.
#pragma once

#include <vector>

#include "tg_media.hpp"
#include "tg_reactions.hpp"
#include "tg_session_news.hpp"

struct tg_scheduled_message {
    std::uint32_t id = 0;
    std::uint32_t date = 0;  // by the service's clock
    tg_utf8_text<48> text = {};
};

struct tg_chat_reactions {
    tg_peer chat;
    tg_allowed_reactions allowed;
    tg_countdown holds;  // an admin may allow others
};

struct tg_session_lists {
    tg_peer scheduled_in;  // the chat
    std::vector<tg_scheduled_message> scheduled;

    tg_document_list media;  // stickers or GIFs

    tg_latest_of<tg_chat_reactions, 8, &tg_chat_reactions::chat> reactions;
};
