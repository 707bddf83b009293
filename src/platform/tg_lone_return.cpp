/*
 * Accepts an empty line once the first pause, or later 200 milliseconds since the last one, has
 * passed.
 */
#include "tg_lone_return.hpp"

#include <utility>

#include "dos.hpp"

bool tg_lone_return::is_meant()
{
    const std::int64_t now = tg_platform_milliseconds();
    const std::int64_t passed = now - std::exchange(since_, now);
    return passed >= std::exchange(pause_, held) || !IsInteractive(Input());
}
