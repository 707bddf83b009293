#include <gtest/gtest.h>

#include <cctype>
#include <map>
#include <string>

#include "test_drawer.hpp"

namespace fs = std::filesystem;

namespace {

void pass_blanks(const std::string& code, std::size_t* at)
{
    while (*at < code.size() && std::isspace(static_cast<unsigned char>(code[*at])) != 0)
        ++*at;
}

// String literals that follow each other are one text.
std::string text_at(const std::string& code, std::size_t at)
{
    std::string text;
    for (pass_blanks(code, &at); at < code.size() && code[at] == '"'; pass_blanks(code, &at)) {
        for (++at; at < code.size() && code[at] != '"'; ++at) {
            if (code[at] == '\\')
                text += code[at++];
            text += code[at];
        }
        ++at;
    }
    return text;
}

}  // namespace

// Translations know a text by its number alone, so a second text with it would be shown as the first.
TEST(texts, have_a_number_each)
{
    const std::string digits = "0123456789";
    std::map<unsigned long, std::string> texts;
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(SORVANE_TEST_FILES "/../src")) {
        if (!file.is_regular_file())
            continue;
        const std::string code = read_file(file.path());
        for (std::size_t at = 0; (at = code.find_first_of(digits, at)) != std::string::npos;) {
            const std::size_t begin = at;
            at = std::min(code.find_first_not_of(digits, at), code.size());
            // Lower numbers also count other things. A name may end in digits.
            if (at - begin < 2 || at - begin > 5 || code[at] != ',' || std::isalnum(code[begin - 1]) != 0)
                continue;
            const std::string text = text_at(code, at + 1);
            if (text.empty())
                continue;
            const auto [known, is_new] = texts.emplace(std::stoul(code.substr(begin, at - begin)), text);
            EXPECT_EQ(known->second, text) << known->first << " in " << file.path().filename();
        }
    }
    EXPECT_GT(texts.size(), 1000U);
}
