// How the user wants to hear of news: for all chats in one small file, for single ones in another. The
// chat window and the console share both.
#pragma once

#include <span>
#include <vector>

#include "tg_gui_state.hpp"

struct tg_notify_preferences {
    tg_notify_mode mode = tg_notify_mode::title;
    bool mode_chosen = false;  // or the display decides
    bool beep = false;
    std::uint32_t quiet_seconds = 0;  // between two rings of one chat
    tg_plain_text<256> sound;         // a file; empty for the built-in chime
};
// Defaults for what the file doesn't say, or when there is none.
tg_notify_preferences tg_notify_preferences_load(const char* path);
// The same for whoever rings: also where the choices for single chats stand.
void tg_notify_preferences_take(tg_gui_notifications& notifications);
// The old file stays when anything goes wrong.
[[nodiscard]] bool tg_notify_preferences_save(const char* path, const tg_notify_preferences& preferences);

// The choices for single chats.
inline constexpr const char* tg_notify_chat_file = "data/telegram-chat-notify.txt";

struct tg_notify_override {
    enum class kind { none, mute, ring };

    kind rule = kind::none;
    tg_plain_text<256> sound;
    std::int64_t mute_until = 0;  // by this machine's clock; 0 for no end

    bool is_chosen() const { return rule != kind::none || !sound.empty(); }
};
// A mute that has ended is none any more.
tg_notify_override tg_notify_override_get(const char* path, std::uint64_t peer_id);
[[nodiscard]] bool tg_notify_override_set(const char* path, std::uint64_t peer_id, const tg_notify_override& wanted);
// To another chat, unless that one has a choice of its own.
void tg_notify_override_move(const char* path, std::uint64_t from, std::uint64_t to);

// All that are muted here and now, and for how many seconds.
struct tg_muted_here {
    std::uint64_t peer_id = 0;
    std::int64_t seconds = 0;
};
inline constexpr std::int64_t tg_no_end = INT32_MAX;
std::vector<tg_muted_here> tg_notify_muted_here(const char* path);

// All that speaks for a ring or against it. Times are in seconds; 0 stands for a clock that failed,
// and for a chat that never rang.
struct tg_notify_case {
    tg_peer_kind peer = tg_peer_kind::none;
    std::int64_t mute_until = 0;  // by the service's clock, as `server_time`
    bool peer_silent = false;
    tg_notify_override::kind rule = tg_notify_override::kind::none;
    bool chat_is_open = false;
    std::int64_t server_time = 0;
    std::int64_t local_time = 0;
    std::int64_t last_ring = 0;
    std::uint32_t quiet_seconds = 0;
};
bool tg_notify_should_ring(const tg_notify_case& news);
// Whether a chat that rang then may ring again. A clock that was put back since doesn't tell, and would keep
// the chat quiet until it is where it was.
bool tg_notify_quiet_is_over(std::int64_t last_ring, std::int64_t now, std::uint32_t quiet_seconds);

// 22,050 samples in a second, signed, 8 bits each.
inline constexpr std::size_t tg_notify_chime_length = 4840;
void tg_notify_chime_render(std::span<std::int8_t, tg_notify_chime_length> samples);
