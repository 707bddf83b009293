// Nora's chat session, used as the window uses it, in a world where others write to her. What she does is
// checked there, too: `world.command("chats nora")`.
//
//   TEST_F(session_fixture, shows_what_mira_writes)
//   {
//       open();
//       go_to(mira);
//       world.command("say mira nora Ahoy");
//       tick();
//       EXPECT_TRUE(messages().ends_with("|Ahoy|"));
//   }
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "test_canvas.hpp"
#include "test_clock.hpp"
#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "tg_display.hpp"
#include "tg_gui_paint.hpp"
#include "tg_open_chat.hpp"
#include "tg_session_life.hpp"

// Also lets time pass that nobody waits for.
class hurried_clock final : public test_clock {
public:
    void pass(std::chrono::seconds time) { ahead_ += time; }
    // Whoever waits for the network in vain has soon waited long enough.
    bool skips_silence = false;

    host::moment now() override { return clock::now() + ahead_; }
    std::chrono::system_clock::time_point date() override { return clock::date() + ahead_; }
    void sleep(const host::nap& wanted) override
    {
        std::optional<host::moment> limit = wanted.limit;
        if (skips_silence && limit)
            limit = std::min(*limit, now() + std::chrono::milliseconds(300));
        clock::sleep({wanted.watched, limit, wanted.next});
        if (skips_silence && wanted.limit && poll(wanted.watched.data(), wanted.watched.size(), 0) == 0)
            ahead_ += std::max(*wanted.limit - now(), {});
    }

private:
    std::chrono::nanoseconds ahead_{0};
};

class session_fixture : public testing::Test {
protected:
    // Whom Nora knows.
    static constexpr tg_peer saved_messages{tg_peer_kind::self};
    static constexpr tg_peer nora{tg_peer_kind::user, 1001};
    static constexpr tg_peer otto{tg_peer_kind::user, 1002};
    static constexpr tg_peer mira{tg_peer_kind::user, 1003};
    static constexpr tg_peer jonas{tg_peer_kind::user, 1004};
    static constexpr tg_peer garden{tg_peer_kind::chat, 2001};
    static constexpr tg_peer evening{tg_peer_kind::channel, 3001};
    static constexpr tg_peer harbour{tg_peer_kind::channel, 3002};
    static constexpr tg_peer workshop{tg_peer_kind::channel, 3004};      // a forum
    static constexpr tg_peer harbour_talk{tg_peer_kind::channel, 3005};  // where the comments on Harbour news are

    session_fixture()
    {
        std::filesystem::create_directory("data");
        write_file("data/telegram-api.txt", "12345\n0123456789abcdef0123456789abcdef\n");
        write_file("telegram-auth.bin", world.authorize(2, "nora").file_text);
        start();
    }

    // The program begins, or begins anew after its end; its files stay.
    void start()
    {
        if (session != nullptr)
            tg_gui_session_close(*session);
        session.reset();
        driver.reset();
        state = std::make_unique<tg_gui_state>();
        state->messages.selected = tg_gui_none;
        driver.emplace(*state);
        session = std::make_unique<tg_session>(*driver, &*driver);
        session->files = {"data/telegram-api.txt", "telegram-auth.bin", "data/telegram-peers.txt"};
        session->log = log;
    }
    void open() { ASSERT_EQ("", tg_gui_session_open(*session).view()) << log.take(); }

    // As a click on its row does it.
    void go_to(const tg_peer& chat)
    {
        state->chats.selected = state->chats.place_of(tg_row_of_chat(chat));
        ASSERT_NE(tg_gui_none, state->chats.selected) << chats();
        tg_gui_note_open_chat(*state);
        tg_gui_session_open_chat(*session, chat);
    }
    // What came is shown then, and what there is to ask for.
    void tick(int times = 1)
    {
        while (times-- > 0)
            tg_gui_session_tick(*session);
    }

    // What the session has asked for by this method since the last look, whichever method that was for; a line each.
    std::string calls_of(std::string_view method)
    {
        std::string all;
        for (const std::string& call : world.calls())
            if (call.starts_with(method))
                all += call + '\n';
        return all;
    }

    // What the window shows, as UTF-8, each row with a "|" behind it.
    std::string messages() const
    {
        std::string all;
        for (const tg_gui_message_row& row : state->messages.rows())
            all += shown(row.text) + '|';
        return all;
    }
    std::string chats() const
    {
        std::string all;
        for (const tg_gui_chat_row& row : state->chats.rows())
            all += shown(row.title) + '|';
        return all;
    }
    // Its lowest line.
    std::string status() const
    {
        recorder window(820, 560);
        (void)tg_gui_paint_status_bar(*state, window);
        return window.take_texts();
    }
    // Null for a chat that the sidebar doesn't show.
    const tg_gui_chat_row* row_of(const tg_peer& chat) const
    {
        const std::int32_t place = state->chats.place_of(tg_row_of_chat(chat));
        return place != tg_gui_none ? &state->chats.rows()[static_cast<std::size_t>(place)] : nullptr;
    }

    hurried_clock clock;
    test_drawer drawer;
    test_datacentre world;
    captured_stream log;
    std::unique_ptr<tg_gui_state> state;
    std::optional<tg_gui_chat_driver> driver;
    std::unique_ptr<tg_session> session;

private:
    static std::string shown(std::string_view display_text)
    {
        std::array<char, 32768> utf8;
        return tg_mtproto_latin1_to_utf8(display_text, utf8) ? utf8.data() : "?";
    }
};
