// What the numbers on the screen stand for. Others change lists at any time, but the user types a
// number that he sees: it means what it stood for when it was last shown.
#pragma once

#include <cstdint>
#include <map>

template <class thing>
class tg_shown_numbers {
public:
    bool empty() const { return shown_.empty(); }
    void show(std::uint32_t number, const thing& what) { shown_[number] = what; }
    // Null for one that was never shown.
    const thing* find(std::uint32_t number) const
    {
        const auto found = shown_.find(number);
        return found != shown_.end() ? &found->second : nullptr;
    }

private:
    std::map<std::uint32_t, thing> shown_;
};
