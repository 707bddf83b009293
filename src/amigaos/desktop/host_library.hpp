// A library of the host that is loaded when something first needs it. SDL brings fifty others
// along: linked to the program, it would double the time that a command on the console takes to start.
#pragma once

#include <dlfcn.h>

namespace host {

class host_library {
public:
    explicit host_library(const char* file) : library_(dlopen(file, RTLD_NOW | RTLD_LOCAL)) {}
    host_library(const host_library&) = delete;
    host_library& operator=(const host_library&) = delete;

    // Whether it is there, with all that was looked for.
    bool is_whole() const { return library_ != nullptr && !lacks_something_; }

    template <typename function>
    function find(const char* name)
    {
        void* const found = library_ != nullptr ? dlsym(library_, name) : nullptr;
        lacks_something_ = lacks_something_ || found == nullptr;
        return reinterpret_cast<function>(found);
    }

private:
    // It is never closed: its threads may still run.
    void* library_;
    bool lacks_something_ = false;
};

}  // namespace host
