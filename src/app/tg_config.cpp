#include "tg_config.hpp"

#include <algorithm>
#include <optional>
#include <span>

#include "tg_config_options.hpp"
#include "tg_format.hpp"
#include "tg_scan.hpp"
#include "tg_terminal.hpp"

namespace {

// "-h, " before the long spelling.
constexpr std::size_t short_form_length = 4;

bool has_short_form(const tg_option& option)
{
    return option.synopsis[1] != '-';
}

bool is_spelled(const tg_option& option, std::string_view word)
{
    std::string_view spelling = option.synopsis;
    if (has_short_form(option)) {
        if (word == spelling.substr(0, 2))
            return true;
        spelling.remove_prefix(short_form_length);
    }
    return word == spelling.substr(0, spelling.find(' '));
}

// Gives how many of the following words belong to the option; nothing when there are too few.
std::optional<std::size_t> store_arguments(tg_config& config, const tg_option& option, std::span<char* const> words)
{
    const auto required = static_cast<std::size_t>(std::ranges::count(option.synopsis, '<'));
    if (words.size() < required)
        return std::nullopt;
    if (option.last != nullptr)
        config.*option.last = nullptr;
    std::string_view rest = option.synopsis;
    std::size_t taken = 0;
    for (std::string_view name; !(name = tg_take_argument_name(rest)).empty(); ++taken) {
        const bool is_there = taken < required || (taken < words.size() && words[taken][0] != '-');
        if (!is_there)
            break;
        if (rest.empty() && option.last != nullptr)
            config.*option.last = words[taken];
        else
            config.arguments(option.mode).*tg_argument_word(name) = words[taken];
    }
    return taken;
}

void print_entry(std::FILE* stream, const tg_option& option)
{
    constexpr std::string_view blanks = "                         ";
    const std::string_view indent = blanks.substr(0, has_short_form(option) ? 2 : 2 + short_form_length);
    std::string_view lines = option.description;
    std::string_view line;
    if (option.column == 0) {
        tg_print(stream, "%s%s\n", indent, option.synopsis);
    } else {
        const std::size_t gap = option.column - indent.size() - option.synopsis.size();
        (void)tg_take_line(lines, line);
        tg_print(stream, "%s%s%s%s\n", indent, option.synopsis, blanks.substr(0, gap), line);
    }
    while (tg_take_line(lines, line))
        tg_print(stream, "%s%s\n", blanks, line);
}

}  // namespace

bool tg_config_parse(tg_config& config, int argc, char* const* argv)
{
    if (argc < 2)
        return true;
    std::span<char* const> words(argv + 1, static_cast<std::size_t>(argc - 1));
    while (!words.empty()) {
        config.mistake = words.front();
        const auto option = std::ranges::find_if(
            tg_options(), [&](const tg_option& candidate) { return is_spelled(candidate, words.front()); });
        if (option == tg_options().end())
            return false;
        const std::optional<std::size_t> taken = store_arguments(config, *option, words.subspan(1));
        if (!taken)
            return false;
        if (option->mode != tg_mode::none)
            config.add(option->mode);
        if (option->effect != nullptr)
            option->effect(config);
        words = words.subspan(1 + *taken);
    }
    config.mistake = nullptr;
    return true;
}

void tg_config_print_usage(std::FILE* stream, std::string_view program)
{
    const tg_terminal_utf8 words;
    tg_print(stream, "Usage: %s [options]\n\nOptions:\n", program);
    for (const tg_option& option : tg_options())
        if (!option.description.empty())
            print_entry(stream, option);
}
