/*
 * Checks that a kept list holds its entries in memory while somebody else has its file open, and
 * joins them with the file's later on. hide() adds an entry through change() and leaves in
 * is_saved whether it reached the file.
 */
#include <gtest/gtest.h>

#include "newlib.hpp"
#include "test_clock.hpp"
#include "test_drawer.hpp"
#include "tg_session_chats.hpp"

namespace {

constexpr const char* hidden_file = "data/telegram-hidden.txt";

// Nobody waits.
class instant_clock final : public test_clock {
public:
    host::moment now() override { return clock::now() + ahead_; }
    // Moves the clock to the wanted limit at once, so the waits below can be measured without
    // taking real time.
    void sleep(const host::nap& wanted) override { ahead_ += wanted.limit.value_or(now()) - now(); }

private:
    std::chrono::nanoseconds ahead_{0};
};

class kept_list : public testing::Test {
protected:
    std::vector<std::uint64_t> hide(std::uint64_t id)
    {
        is_saved = hidden.change([id](std::vector<tg_hidden_chat>& chats) {
            chats.push_back(chat(id));
            return true;
        });
        return shown();
    }
    std::vector<std::uint64_t> shown() const
    {
        std::vector<std::uint64_t> ids;
        for (const tg_hidden_chat& each : hidden.entries())
            ids.push_back(each.id);
        return ids;
    }
    static tg_hidden_chat chat(std::uint64_t id) { return tg_hidden_chat(tg_peer{tg_peer_kind::user, id}); }

    const test_drawer drawer_;
    const amiga_files files_;
    instant_clock clock_;
    tg_kept_list<tg_hidden_chat> hidden{hidden_file};
    bool is_saved = false;
};

}  // namespace

using ids = std::vector<std::uint64_t>;

TEST_F(kept_list, keeps_what_it_knows_while_another_program_writes_the_file)
{
    EXPECT_EQ((ids{1}), hide(1));
    std::FILE* const others = newlib::fopen(hidden_file, "ab");
    ASSERT_NE(nullptr, others);
    EXPECT_EQ((ids{1, 2}), hide(2));
    EXPECT_FALSE(is_saved);
    hidden.load();
    EXPECT_EQ((ids{1, 2}), shown());
    tg_write_entry(others, chat(3));
    std::fclose(others);

    hidden.load();
    // The file had 1 and 3, and the unsaved 2 goes behind them. The fresh list below shows that
    // this load also wrote the 2 to the file.
    EXPECT_EQ((ids{1, 3, 2}), shown());
    tg_kept_list<tg_hidden_chat> next_start(hidden_file);
    next_start.load();
    EXPECT_TRUE(std::ranges::equal(hidden.entries(), next_start.entries()));
}

TEST_F(kept_list, waits_once_for_whoever_reads_the_file)
{
    EXPECT_EQ((ids{1}), hide(1));
    const auto seconds_to_hide = [this](std::uint64_t id) {
        const host::moment begin = host::now();
        hide(id);
        return std::chrono::duration_cast<std::chrono::seconds>(host::now() - begin).count();
    };
    std::FILE* const others = newlib::fopen(hidden_file, "rb");
    EXPECT_EQ(10, seconds_to_hide(2));
    // The file is still held, but the ten seconds were spent on 2, so 3 is kept unsaved without a
    // new wait.
    EXPECT_EQ(0, seconds_to_hide(3));
    EXPECT_FALSE(is_saved);
    std::fclose(others);
    // The first change that gets through also saves 2 and 3.
    EXPECT_EQ((ids{1, 2, 3, 4}), hide(4));
    EXPECT_TRUE(is_saved);
}
