#include "tg_app_window.hpp"

#include <cstdio>
#include <memory>
#include <new>

#include "tg_format.hpp"
#include "tg_gui_demo.hpp"
#include "tg_gui_window.hpp"
#include "tg_locale.hpp"

namespace {

constexpr int failed = 2;

// The program has one, which is too large for the stack. Null when there is no memory for it.
tg_gui_state* tg_app_gui_state_zeroed()
{
    static std::unique_ptr<tg_gui_state> state;
    state.reset();
    state.reset(new (std::nothrow) tg_gui_state());
    return state.get();
}

int tg_app_gui_no_memory()
{
    tg_print(stdout, "%s\n", tg_str(2325, "Not enough free memory for the window."));
    return failed;
}

}  // namespace

int tg_app_gui_test()
{
    tg_gui_state* const state = tg_app_gui_state_zeroed();
    if (state == nullptr)
        return tg_app_gui_no_memory();
    tg_gui_demo_state(*state);
    tg_gui_window_session no_session;
    return tg_gui_run_window(*state, no_session) ? 0 : failed;
}
