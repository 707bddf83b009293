// Reading pages of a history: no allocation, less than a millisecond for 100 messages, and no
// more time for each message of a longer page.
#include <cstdlib>
#include <memory>
#include <new>

#include "comparison.hpp"
#include "test_history.hpp"
#include "tg_message_list.hpp"

namespace {

std::size_t allocations = 0;

}  // namespace

void* operator new(std::size_t size)
{
    ++allocations;
    if (void* const memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}

int main()
{
    constexpr microseconds limit = 1000;
    // A message's share of the shortest page; times differ by some tenths anyway.
    microseconds share = 0;
    constexpr double tolerance = 1.5;
    const auto list = std::make_unique<tg_message_text_list>();
    bool is_fine = true;
    for (const int count : {10, 50, 100}) {
        const std::string bytes = test_history(count);
        const tg_mtproto_rpc_result answer{0, tl::decode_int(bytes), tg_bytes_of(bytes).subspan(4)};
        const std::size_t before = allocations;
        microseconds best = std::numeric_limits<double>::max();
        for (int turn = 0; turn < 200; ++turn)
            best = std::min(best, time_of([&] {
                                is_fine &=
                                    tg_mtproto_parse_message_text_list(answer, *list) == tg_mtproto_tl_status::ok;
                            }));
        share = share > 0 ? share : best / count;
        is_fine &= best < limit && best / count < share * tolerance && allocations == before;
        std::printf("%3d messages %8.0f us %6.2f us each, %zu allocations\n", count, best, best / count,
                    allocations - before);
    }
    return is_fine ? EXIT_SUCCESS : EXIT_FAILURE;
}
