// A library of the system, open as long as this exists.
#pragma once

#include <utility>

#include "exec.hpp"

class tg_gui_library {
public:
    tg_gui_library(const char* name, std::uint32_t version) : base_(OpenLibrary(name, version)) {}
    tg_gui_library(tg_gui_library&& other) noexcept : base_(std::exchange(other.base_, nullptr)) {}
    tg_gui_library& operator=(tg_gui_library other) noexcept
    {
        std::swap(base_, other.base_);
        return *this;
    }
    ~tg_gui_library()
    {
        if (base_ != nullptr)
            CloseLibrary(base_);
    }

    explicit operator bool() const { return base_ != nullptr; }

private:
    Library* base_;
};

// What a window can't do without, and menus, which it can.
struct tg_gui_core_libraries {
    tg_gui_library intuition{"intuition.library", 39};
    tg_gui_library graphics{"graphics.library", 39};
    tg_gui_library gadtools{"gadtools.library", 39};

    explicit operator bool() const { return intuition && graphics; }
};
