// Rules for the window's photos: which files to keep, which of the few places for a decoded photo
// to use next, whose turn it is to be decoded, and how much of it at a time.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <span>

// --- the files of downloaded photos ---

// As the system dates its files.
struct tg_gui_photo_date {
    std::uint32_t days = 0;
    std::uint32_t minute = 0;
    std::uint32_t tick = 0;
    auto operator<=>(const tg_gui_photo_date&) const = default;
};

struct tg_gui_photo_cache_entry {
    std::uint32_t size = 0;
    tg_gui_photo_date date;
    bool keep = false;
    bool remove = false;  // the plan's answer
};

struct tg_gui_photo_cache_plan {
    std::uint64_t size_left = 0;
    std::uint32_t removed = 0;
};

// Marks the oldest files until the others fit the limit. A limit of 0 is none, and so is a
// maximum of 0.
tg_gui_photo_cache_plan tg_gui_photo_cache_prune_plan(std::span<tg_gui_photo_cache_entry> entries, std::uint64_t limit,
                                                      std::uint32_t most_removed = 0);

// --- the places for decoded photos ---

enum class tg_gui_photo_slot_state { failed = -1, free = 0, ready = 1, working = 2 };

struct tg_gui_photo_slot_use {
    tg_gui_photo_slot_state state = tg_gui_photo_slot_state::free;
    bool is_pinned = false;      // its photo is on the screen
    std::uint32_t last_use = 0;  // the higher, the later
};

// A free one, or else the one whose photo was used the longest time ago.
std::optional<std::size_t> tg_gui_photo_cache_choose_slot(std::span<const tg_gui_photo_slot_use> slots);

// --- one photo at a time ---

struct tg_gui_photo_slot;

struct tg_gui_photo_decode_job {
    const tg_gui_photo_slot* slot = nullptr;
    std::uint64_t photo_id = 0;
    std::uint32_t kind = 0;  // 0 in the transcript, 1 in the viewer
    bool operator==(const tg_gui_photo_decode_job&) const = default;
};

struct tg_gui_photo_decode_gate {
    tg_gui_photo_decode_job owner;
};

inline void tg_gui_photo_decode_gate_reset(tg_gui_photo_decode_gate& gate)
{
    gate.owner = {};
}
inline bool tg_gui_photo_decode_gate_owns(const tg_gui_photo_decode_gate& gate, const tg_gui_photo_decode_job& job)
{
    return job.slot != nullptr && gate.owner == job;
}
// Whether the job has the gate now. It may have had it before.
[[nodiscard]] bool tg_gui_photo_decode_gate_acquire(tg_gui_photo_decode_gate& gate, const tg_gui_photo_decode_job& job);
// Whatever the slot's job has become meanwhile.
void tg_gui_photo_decode_gate_release(tg_gui_photo_decode_gate& gate, const tg_gui_photo_slot* slot);

// --- how much at a time ---

// The budget of a step is doubled or halved until a step takes about as long as it should.
struct tg_gui_photo_pace {
    std::uint32_t minimum = 1;
    std::uint32_t budget = 1;
    std::uint32_t maximum = 1;
    std::uint32_t target_ms = 1;
};

// The same with the budget inside of its limits, and none of them 0.
tg_gui_photo_pace tg_gui_photo_pace_init(tg_gui_photo_pace wanted);
// Whether that changed the budget.
bool tg_gui_photo_pace_observe(tg_gui_photo_pace& pace, std::uint32_t elapsed_ms);

// Prepares so many previews and counts those that changed.
template <class function>
int tg_gui_photo_preview_prepare_all(int count, function prepare)
{
    int changed = 0;
    for (int i = 0; i < count; ++i)
        changed += prepare(i) ? 1 : 0;
    return changed;
}
