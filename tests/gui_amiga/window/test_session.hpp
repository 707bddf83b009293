// A chat session for a window that shows one of the test states.
#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "tg_session.hpp"

// Puts the chats that the sidebar shows into a file of known chats.
inline void save_chats(const tg_gui_state& state, const char* path)
{
    const auto known = std::make_unique<tg_peer_cache>();
    for (const tg_gui_chat_row& row : state.chats.rows())
        if (tg_peer_cache_entry* const chat = tg_peer_cache_add(*known, row.peer)) {
            chat->title = row.title.view();
            chat->access_hash = 1;
            chat->unread = static_cast<std::uint32_t>(row.unread);
        }
    EXPECT_TRUE(tg_mtproto_save_peer_cache_file(path, *known, stdout, "test"));
}

// Logs Nora in, and lets the session's requests reach the data centre.
inline void aim_at(test_datacentre& datacentre, tg_session& session)
{
    write_file("auth.bin", datacentre.authorize(2, "nora").file_text);
    session.target = {{"127.0.0.2", tg_mtproto_dc_port(), "12345", "auth.bin", "2", &session.context}};
}
