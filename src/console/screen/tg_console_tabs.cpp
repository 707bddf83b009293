/*
 * Chooses how many chat tabs fit into a width and builds their bar. Both public functions go
 * through the same fit, so the number reported agrees with the tabs drawn. Names are measured and
 * cut in console columns, not bytes, and add_tab writes exactly the frame that frame_columns
 * counts.
 */
#include "tg_console_tabs.hpp"

#include "tg_console_text.hpp"
#include "tg_console_ui.hpp"

namespace {

struct tab_style {
    std::string_view key;        // before a tab's number
    std::string_view separator;  // between two tabs
    std::size_t shortest_name;
};
constexpr tab_style full{"F", "|", 8};
constexpr tab_style compact{"", "", 4};

constexpr std::size_t longest_name = 16;

struct fitting {
    tab_style style = full;
    std::size_t tabs = 0;
    std::size_t name = 0;  // the most columns that one gets
};

// "[F1 ", and "*]" behind the name.
std::size_t frame_columns(const tab_style& style, std::size_t number)
{
    return style.key.size() + std::to_string(number).size() + 4;
}

std::size_t bar_columns(std::span<const tg_console_tab> tabs, const tab_style& style, std::size_t longest)
{
    // Needs at least one tab, or the subtraction wraps; fit ends its count at 1.
    std::size_t columns = (tabs.size() - 1) * style.separator.size();
    for (std::size_t index = 0; index < tabs.size(); ++index)
        columns += frame_columns(style, index + 1) + tg_console_columns(tg_console_cut(tabs[index].name, longest));
    return columns;
}

fitting fit(std::span<const tg_console_tab> tabs, const tab_style& style, std::size_t width)
{
    // Names shrink down to the style's shortest before a tab is given up, so the first fit has the
    // most tabs.
    for (std::size_t count = tabs.size(); count > 0; --count)
        for (std::size_t name = longest_name; name >= style.shortest_name; --name)
            if (bar_columns(tabs.first(count), style, name) <= width)
                return {style, count, name};
    return {};
}

fitting fit(std::span<const tg_console_tab> tabs, std::size_t width)
{
    constexpr std::size_t enough_tabs = 4;
    const fitting whole = fit(tabs, full, width);
    // The compact style is tried only below four full tabs, and taken only if it shows more of
    // them.
    const fitting tight = whole.tabs < enough_tabs ? fit(tabs, compact, width) : fitting();
    const fitting best = tight.tabs > whole.tabs ? tight : whole;
    // A piece of the first name has to do where none fits.
    const std::size_t frame = frame_columns(compact, 1);
    // The compact frame of tab 1 has 5 columns, so a width of 8 leaves 3 for the name.
    return best.tabs == 0 && !tabs.empty() && width > frame ? fitting{compact, 1, width - frame} : best;
}

void add_tab(std::string& bar, const tg_console_tab& tab, std::size_t number, const fitting& fits)
{
    using enum tg_console_role;
    bar += tg_console_ui_role_string(tab.is_open ? status : tab.has_news ? peer : base);
    // Blanks stand in for absent marks, so a tab keeps its width when its state changes.
    bar += tab.is_open ? '[' : ' ';
    bar.append(fits.style.key).append(std::to_string(number)) += ' ';
    bar += tg_console_cut(tab.name, fits.name);
    bar += tab.has_news ? '*' : ' ';
    bar += tab.is_open ? ']' : ' ';
}

}  // namespace

std::size_t tg_console_tabs_fitting(std::span<const tg_console_tab> tabs, std::size_t width)
{
    return fit(tabs, width).tabs;
}

std::string tg_console_tabs_bar(std::span<const tg_console_tab> tabs, std::size_t width)
{
    const fitting fits = fit(tabs, width);
    std::string bar;
    for (std::size_t index = 0; index < fits.tabs; ++index) {
        if (index > 0 && !fits.style.separator.empty())
            bar.append(tg_console_ui_role_string(tg_console_role::meta)).append(fits.style.separator);
        add_tab(bar, tabs[index], index + 1, fits);
    }
    return bar + tg_console_ui_role_string(tg_console_role::base);
}
