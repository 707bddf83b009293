// A chat session on loopback, for somebody with 120 chats: what the user waits for.
#include <cstdlib>
#include <memory>
#include <string>

#include "comparison.hpp"
#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "tg_open_chat.hpp"
#include "tg_session_life.hpp"

namespace {

template <class function>
bool is_fast(const char* name, microseconds limit, function work)
{
    microseconds best = std::numeric_limits<double>::max();
    for (int turn = 0; turn < 50; ++turn)
        best = std::min(best, time_of(work));
    std::printf("%-28s %8.0f us (up to %.0f) %s\n", name, best, limit, best <= limit ? "ok" : "TOO SLOW");
    return best <= limit;
}

}  // namespace

int main()
{
    constexpr tg_peer mira{tg_peer_kind::user, 1003};
    constexpr tg_peer otto{tg_peer_kind::user, 1002};
    const test_drawer drawer;
    test_datacentre world;
    std::filesystem::create_directory("data");
    write_file("data/telegram-api.txt", "12345\n0123456789abcdef0123456789abcdef\n");
    write_file("telegram-auth.bin", world.authorize(2, "nora").file_text);
    world.command("crowd nora 120");
    for (const char* const name : {"mira", "otto"})
        for (int number = 1; number <= 60; ++number)
            world.command("say " + std::string(name) + " nora This is message " + std::to_string(number));

    const auto state = std::make_unique<tg_gui_state>();
    tg_gui_chat_driver driver(*state);
    const auto session = std::make_unique<tg_session>(driver, &driver);
    session->files = {"data/telegram-api.txt", "telegram-auth.bin", "data/telegram-peers.txt"};
    if (!tg_gui_session_open(*session).empty())
        return EXIT_FAILURE;

    bool is_fine = true;
    tg_peer next = mira;
    is_fine &= is_fast("a chat of 60 messages", 10000, [&] {
        tg_gui_session_open_chat(*session, next);
        is_fine &= state->messages.count == 60;
        next = next == mira ? otto : mira;
    });
    is_fine &= is_fast("a tick without news", 3000, [&] { tg_gui_session_tick(*session); });
    tg_gui_session_close(*session);
    return is_fine ? EXIT_SUCCESS : EXIT_FAILURE;
}
