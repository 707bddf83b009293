/*
 * Asks whether this copy may open although another one is running. With no other one, or without
 * the libraries for a requester, the answer is yes.
 */
#include "tg_gui_other_program.hpp"

#include "tg_gui_library.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_live_program.hpp"
#include "tg_locale.hpp"

namespace {

constexpr tg_wording title{2479, "Sorvane is open already"};
constexpr tg_wording question{2480,
                              "Another Sorvane uses this login just now. Telegram may end\n"
                              "a login that two programs use at the same time."};

}  // namespace

bool tg_gui_may_open_beside_others(Window* window)
{
    const std::optional<tg_port_name> other = tg_other_live_program();
    if (!other)
        return true;
    // Without them there is no window either, which says so.
    const tg_gui_core_libraries libraries;
    if (!libraries)
        return true;
    const auto ask = [window](const tg_wording& buttons) {
        return tg_gui_amiga_easyreq_args(window, {tg_str(title), tg_str(question), tg_str(buttons)});
    };
    if (!other->empty() && tg_show_other_program != nullptr) {
        constexpr std::int32_t show = 1;
        const std::int32_t button = ask({2481, "Show that one|Open here too|Cancel"});
        // Buttons count from 1 on the left, and the last is 0. So 2, open here too, gives true and
        // 0 gives false. After 1 it is false once the other program is shown; if that fails, the
        // shorter question below follows.
        if (button != show || tg_show_other_program(*other))
            return button > show;
    }
    return ask({2482, "Open here too|Cancel"}) != 0;
}
