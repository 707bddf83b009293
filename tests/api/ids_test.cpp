#include <gtest/gtest.h>

#include <algorithm>
#include <charconv>

#include "test_drawer.hpp"
#include "tg_scan.hpp"
#include "tl_schema.hpp"

namespace {

// What the schema calls "auth.loginToken" is auth_loginToken here, and a name with an ending of
// ours is that of an older form.
const tl::definition* definition_of(std::string name)
{
    for (const std::string_view ending : {"_plain", "_older"})
        if (name.ends_with(ending))
            return nullptr;
    const tl::definition* const found = tl::telegram().find(name);
    if (found != nullptr || name.find('_') == name.npos)
        return found;
    name[name.find('_')] = '.';
    return tl::telegram().find(name);
}

}  // namespace

TEST(constructor_ids, are_the_published_ones)
{
    int count = 0;
    for (const char* const header : {"/../src/mtproto/tg_mtproto_ids.hpp", "/../src/api/tg_api_ids.hpp"}) {
        const std::string text = read_file(SORVANE_TEST_FILES + std::string(header));
        std::string_view rest = text;
        for (std::string_view line; tg_take_line(rest, line);) {
            if (!tg_take_piece(line, "inline constexpr std::uint32_t "))
                continue;
            const std::string name(tg_take_word(line));
            ASSERT_TRUE(tg_take_piece(line, " = 0x"));
            std::uint32_t id = 0;
            std::from_chars(line.data(), line.data() + line.size(), id, 16);
            // Containers have no definition that a schema could hold.
            if (const tl::definition* const published = definition_of(name))
                EXPECT_EQ(published->id, id) << name;
            else
                EXPECT_TRUE(name == "msg_container" || name.ends_with("_plain") || name.ends_with("_older")) << name;
            ++count;
        }
    }
    EXPECT_GT(count, 300);
}
