/*
 * Plain rules on data that the caller passes in: nothing here touches a file, decodes a photo or
 * keeps state of its own. The prune plan only sets marks in the caller's entries, and the choice
 * of a slot only returns an index. The gate belongs to one job from its first acquire until a
 * release with the same slot or a reset. A pace has to go through init first, because observe
 * relies on its limits.
 */
#include "tg_gui_photo_cache.hpp"

#include <algorithm>

namespace {

// Null when every file is kept or marked.
tg_gui_photo_cache_entry* oldest_of(std::span<tg_gui_photo_cache_entry> entries)
{
    tg_gui_photo_cache_entry* oldest = nullptr;
    for (tg_gui_photo_cache_entry& entry : entries)
        if (!entry.keep && !entry.remove && (oldest == nullptr || entry.date < oldest->date))
            oldest = &entry;
    return oldest;
}

}  // namespace

tg_gui_photo_cache_plan tg_gui_photo_cache_prune_plan(std::span<tg_gui_photo_cache_entry> entries, std::uint64_t limit,
                                                      std::uint32_t most_removed)
{
    tg_gui_photo_cache_plan plan;
    for (tg_gui_photo_cache_entry& entry : entries) {
        // A mark left from an earlier plan would make oldest_of pass over the file.
        entry.remove = false;
        plan.size_left += entry.size;
    }
    // Each round marks one file and looks through all of them again. With sizes 50, 30 and 40 from
    // old to new and a limit of 60, the total goes from 120 to 70 to 40, and two are marked.
    while (limit != 0 && plan.size_left > limit && (most_removed == 0 || plan.removed < most_removed)) {
        tg_gui_photo_cache_entry* const oldest = oldest_of(entries);
        // Kept files count towards the size but can't be marked, so size_left may still be above
        // the limit here.
        if (oldest == nullptr)
            break;
        oldest->remove = true;
        plan.size_left -= oldest->size;
        ++plan.removed;
    }
    return plan;
}

std::optional<std::size_t> tg_gui_photo_cache_choose_slot(std::span<const tg_gui_photo_slot_use> slots)
{
    std::optional<std::size_t> oldest;
    for (std::size_t i = 0; i < slots.size(); ++i) {
        if (slots[i].state == tg_gui_photo_slot_state::free)
            return i;
        // A failed slot competes by age like a ready one. When all are working or pinned, there is
        // no answer, and the caller gets nullopt.
        if (slots[i].state != tg_gui_photo_slot_state::working && !slots[i].is_pinned &&
            (!oldest || slots[i].last_use < slots[*oldest].last_use))
            oldest = i;
    }
    return oldest;
}

bool tg_gui_photo_decode_gate_acquire(tg_gui_photo_decode_gate& gate, const tg_gui_photo_decode_job& job)
{
    // A null slot means that the gate is free. A slot that has moved on to another photo doesn't
    // own the gate with its new job until the old one is released.
    if (gate.owner.slot == nullptr)
        gate.owner = job;
    return tg_gui_photo_decode_gate_owns(gate, job);
}

void tg_gui_photo_decode_gate_release(tg_gui_photo_decode_gate& gate, const tg_gui_photo_slot* slot)
{
    if (gate.owner.slot == slot)
        tg_gui_photo_decode_gate_reset(gate);
}

tg_gui_photo_pace tg_gui_photo_pace_init(tg_gui_photo_pace wanted)
{
    const std::uint32_t minimum = std::max<std::uint32_t>(wanted.minimum, 1U);
    const std::uint32_t maximum = std::max(wanted.maximum, minimum);
    return {minimum, std::clamp(wanted.budget, minimum, maximum), maximum,
            std::max<std::uint32_t>(wanted.target_ms, 1U)};
}

bool tg_gui_photo_pace_observe(tg_gui_photo_pace& pace, std::uint32_t elapsed_ms)
{
    const std::uint32_t before = pace.budget;
    // Half the target, rounded up: with 15 ms, steps below 8 ms double the budget, and those from
    // 8 to 15 ms leave it alone. Comparing with half the maximum first keeps the doubling from
    // overflowing: 100 with a maximum of 150 becomes 150.
    if (elapsed_ms < pace.target_ms / 2 + pace.target_ms % 2)
        pace.budget = before > pace.maximum / 2 ? pace.maximum : 2 * before;
    else if (elapsed_ms > pace.target_ms)
        pace.budget = std::max(before / 2, pace.minimum);
    return pace.budget != before;
}
