// Records that the chat session and the engine share. The session fills them; without one they
// are as they stand here.
#pragma once

#include <array>
#include <cstdint>

#include "tg_media.hpp"
#include "tg_message_list.hpp"
#include "tg_mtproto_context.hpp"
#include "tg_peer.hpp"

// The connection on which updates come. Transfers with several requests on their way need
// another one. Null without a session.
extern const tg_mtproto_auth_context* tg_main_connection;

// The album that is being put together.
struct tg_upload_batch {
    bool in_use = false;
    tg_input_peer peer;
    std::uint32_t topic = 0;
    std::uint32_t count = 0;
    std::array<tg_uploaded_media, 10> items{};
};
extern tg_upload_batch tg_gui_batch;

// One list for all who read messages out of an answer. Whoever finds it busy comes again later.
extern tg_message_text_list tg_shared_message_texts;
extern bool tg_shared_message_texts_busy;

// The newest message of each chat, as `data/telegram-last.txt` keeps them between runs.
struct tg_last_messages_state {
    std::uint32_t count = 0;
    std::uint32_t unsaved = 0;
    bool loaded = false;  // the file was read, or isn't to be
    bool dirty = false;   // to be written with the next save
};
extern tg_last_messages_state tg_gui_last_state;

// The drawer for downloads, empty until it is read from its file.
extern tg_plain_text<96> tg_gui_dl_dir;

// After a log-out: lets the session forget what it holds of the account beside its files.
extern void (*tg_session_forget_account)();
