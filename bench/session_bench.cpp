// A chat session on loopback, for somebody with more chats than the list holds: what the user waits for.
#include <sys/inotify.h>
#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <map>
#include <memory>
#include <string>

#include "comparison.hpp"
#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "tg_chat_list.hpp"
#include "tg_guard.hpp"
#include "tg_open_chat.hpp"
#include "tg_photos.hpp"
#include "tg_send.hpp"
#include "tg_session_life.hpp"
#include "tg_transfers.hpp"

namespace {

// Each turn hands time_of a copy of work, so whatever has to last from one turn to the next must
// be captured by reference, as main does with the chat to open.
template <class function>
bool is_fast(const char* name, microseconds limit, function work)
{
    microseconds best = std::numeric_limits<double>::max();
    for (int turn = 0; turn < 50; ++turn)
        best = std::min(best, time_of(work));
    std::printf("%-28s %8.0f us (up to %.0f) %s\n", name, best, limit, best <= limit ? "ok" : "TOO SLOW");
    return best <= limit;
}

// How often each file of a drawer is opened meanwhile.
template <class function>
std::map<std::string, int> opened_files(const char* drawer, function work)
{
    alignas(inotify_event) std::array<char, 65536> room;
    std::map<std::string, int> opened;
    // Without blocking, read() fails as soon as no event is left, which ends the loop below;
    // otherwise it would wait there forever.
    const int watch = inotify_init1(IN_NONBLOCK);
    // Has to be there before work() runs, as inotify reports only what happens afterwards.
    inotify_add_watch(watch, drawer, IN_OPEN);
    work();
    for (ssize_t length = 0; (length = read(watch, room.data(), room.size())) > 0;)
        for (ssize_t place = 0; place < length;) {
            inotify_event event;
            std::memcpy(&event, &room[static_cast<std::size_t>(place)], sizeof event);
            // Events of files in the drawer bear a name; one of the drawer itself has length 0.
            if (event.len > 0)
                ++opened[&room[static_cast<std::size_t>(place) + sizeof event]];
            // The length includes the zeros that pad the name: a name of 5 letters takes 16 bytes,
            // and with the 16 of the event itself the next one begins 32 further on.
            place += static_cast<ssize_t>(sizeof event + event.len);
        }
    close(watch);
    return opened;
}

// With all that a list can have: hidden, archived, pinned and marked chats, and a folder of 2000 peers.
void fill_lists(tg_session& session)
{
    tg_session_chats& chats = session.chats;
    const std::span known = tg_gui_session_load_known(session).entries();
    // Takes every twentieth known chat from first on: 0, 20, 40 for the hidden ones, 1, 21, 41 for
    // the archived, 2, 22, 42 for the pinned. So this loop puts no known chat into two lists.
    // Users 1 to 100 are then added to each of the three.
    const auto add = [known](auto& list, std::size_t first, auto entry_of) {
        list.change([&](auto& entries) {
            for (std::size_t i = first; i < known.size(); i += 20)
                entries.push_back(entry_of(known[i].peer));
            for (std::uint64_t id = 1; id <= 100; ++id)
                entries.push_back(entry_of({tg_peer_kind::user, id}));
            return true;
        });
    };
    add(chats.hidden, 0, [](const tg_peer& peer) { return tg_hidden_chat(peer); });
    add(chats.archived, 1, [](const tg_peer& peer) { return tg_archived_chat(peer); });
    add(chats.pins, 2, [](const tg_peer& peer) { return tg_pinned_chat{peer}; });
    for (const tg_peer_cache_entry& chat : known)
        chats.marked_unread.push_back(chat.peer);
    tg_folder_list& folders = chats.folders;
    folders.count = 1;
    folders.folder_list[0].id = chats.folder_id = 2;
    folders.folder_list[0].included = folders.peer_count = 2000;
    // The known chats come last, behind made-up users. With 130 known ones, places 0 to 1869 get
    // the users 1 to 1870, and place 1870 gets known[0]. There may be at most 2000 known chats, or
    // the subtraction wraps.
    for (std::uint32_t i = 0; i < folders.peer_count; ++i)
        folders.peer_list[i] =
            i < 2000 - known.size() ? tg_peer{tg_peer_kind::user, i + 1} : known[i + known.size() - 2000].peer;
}

bool opens_each_once(tg_session& session)
{
    bool is_fine = true;
    // Only files that were opened are in the map, so one that the reload leaves alone is fine; one
    // opened twice fails.
    for (const auto& [file, times] : opened_files("data", [&] { tg_gui_session_reload_chats(session); })) {
        std::printf("  %-26s opened %d time%s\n", file.c_str(), times, times == 1 ? "" : "s: TOO OFTEN");
        is_fine &= times == 1;
    }
    return is_fine;
}

// The window lives between these calls.
class longest_call {
public:
    template <class function>
    auto operator()(const char* name, function work)
    {
        const auto begin = std::chrono::steady_clock::now();
        // Notes the time when the scope ends, after work() has returned; so the result goes
        // straight to the caller, and work may also return nothing.
        const tg_at_scope_end note_time([&] {
            const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - begin;
            if (time.count() > longest_) {
                longest_ = time.count();
                // Only the pointer is kept, so a name has to live as long as this object, as
                // string literals do.
                name_ = name;
            }
        });
        return work();
    }
    bool is_short() const
    {
        constexpr double limit = 100;
        std::printf("%-28s %8.1f ms (up to %.0f), by %s: %s\n", "with files on their way", longest_, limit, name_,
                    longest_ <= limit ? "ok" : "TOO SLOW");
        return longest_ <= limit;
    }

private:
    double longest_ = 0;
    const char* name_ = "";
};

// A large file goes out while the user reads a chat full of photos, and others write.
bool stays_awake(test_datacentre& world, tg_session& session, tg_gui_state& state)
{
    constexpr tg_peer mira{tg_peer_kind::user, 1003};
    constexpr std::uintmax_t length = 100'000'000;
    write_file("boats.iff", "FORM");
    // Grows the file to 100,000,000 bytes, of which all after the first four read as zeros.
    std::filesystem::resize_file("boats.iff", length);
    for (int i = 0; i < 12; ++i)
        world.command("picture mira nora " + std::string(i % 2 == 0 ? "2" : "4") + " 1600 1200");
    // Opened after the pictures were sent, so that they are there to be loaded, and before the
    // upload, whose call names no chat.
    tg_gui_session_open_chat(session, mira);
    if (tg_gui_session_transfer_start_upload(session, "boats.iff", "") != tg_upload_begun::started)
        return false;
    longest_call call;
    const auto wants_more = [&] {
        return tg_gui_session_transfer_busy(session) || tg_gui_session_photo_pending(session);
    };
    for (int pass = 0; pass == 0 || wants_more(); ++pass) {
        // Goes from left to right: a step while the upload is busy, its end only after the last
        // step, and failure only if that end doesn't say sent. Once the upload is over, the passes
        // go on for the photos that are left.
        if (tg_gui_session_transfer_busy(session) &&
            call("a step of the upload", [&] { return tg_gui_session_transfer_step(session); }) ==
                tg_transfer_step::finished &&
            call("its end", [&] { return tg_gui_session_transfer_end(session); }).upload != tg_upload_result::sent)
            return false;
        call("painting", [&] {
            for (const tg_gui_message_row& row : state.messages.rows())
                if (row.extras.picture)
                    tg_gui_session_request_inline_photo(session, row.extras.picture->id);
        });
        call("a step of a photo", [&] { return tg_gui_session_photo_step(session); });
        call("pushes", [&] { tg_gui_session_receive_pending(session); });
        if (pass % 50 == 0) {
            // Outside call(), so the other side's work doesn't count as the user's waiting.
            world.command("say otto nora Still there?");
            call("a tick", [&] { tg_gui_session_tick(session); });
        }
    }
    return call.is_short();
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
    world.command("crowd nora 130");
    for (const char* const name : {"mira", "otto"})
        for (int number = 1; number <= 60; ++number)
            world.command("say " + std::string(name) + " nora This is message " + std::to_string(number));

    const auto state = std::make_unique<tg_gui_state>();
    state->options.inline_photos.value = 1;
    tg_gui_chat_driver driver(*state);
    const auto session = std::make_unique<tg_session>(driver, &driver);
    session->files = {"data/telegram-api.txt", "telegram-auth.bin", "data/telegram-peers.txt"};
    if (!tg_gui_session_open(*session).empty())
        return EXIT_FAILURE;

    bool is_fine = true;
    tg_peer next = mira;
    // The right side of &= is evaluated first, so what the function itself does to is_fine is
    // kept: false from a wrong count stays false even when is_fast returns true. Each turn opens
    // the other chat, never the one that the turn before left open.
    is_fine &= is_fast("a chat of 60 messages", 10000, [&] {
        tg_gui_session_open_chat(*session, next);
        is_fine &= state->messages.count == 60;
        next = next == mira ? otto : mira;
    });
    is_fine &= is_fast("a tick without news", 3000, [&] { tg_gui_session_tick(*session); });
    // Adds messages to both chats, so it comes after the measurement that counts on the 60 from
    // the start.
    is_fine &= stays_awake(world, *session, *state);
    is_fine &= is_fast("a short text, into its row", 5000, [&] {
        tg_sent sent;
        is_fine &= tg_gui_session_send(*session, "Good morning", {}, sent) == tg_outcome::answered &&
                   state->messages.rows().back().id == sent.message_id;
    });
    // The other measurements are over by now, so the full lists weigh only on those of the chat
    // list.
    fill_lists(*session);
    is_fine &= is_fast("the chat list", 1000, [&] { tg_gui_session_reload_chats(*session); });
    is_fine &= opens_each_once(*session);
    std::printf("  %d rows\n", state->chats.count);
    tg_gui_session_close(*session);
    return is_fine ? EXIT_SUCCESS : EXIT_FAILURE;
}
