/*
 * Turns calls, answers, violations and notes into text, printed at once while is_printing is set.
 * Calls and violations are also kept in lists until somebody takes them; answers and notes are
 * only printed.
 */
#include "journal.hpp"

#include <cstdio>
#include <ctime>

namespace {

// A part of a file says nothing to anybody.
std::string text_of(const tl::value& what)
{
    constexpr std::size_t longest_text = 8192;
    return tl::print(what, longest_text);
}

}  // namespace

void journal::call(int dc_id, const std::string& person, const tl::value& call, const tl::value& wrapped)
{
    const std::string text = text_of(call);
    keep(calls_, text);
    keep(wrapped_calls_, text_of(wrapped));
    print(dc_id, "->", (person.empty() ? "" : person + ": ") + text);
}

void journal::answer(int dc_id, const tl::value& answer)
{
    print(dc_id, "<-", text_of(answer));
}

void journal::violation(int dc_id, const std::string& what)
{
    keep(violations_, what);
    print(dc_id, "!!", "not allowed: " + what);
}

void journal::note(int dc_id, const std::string& what)
{
    print(dc_id, "--", what);
}

void journal::keep(std::vector<std::string>& lines, std::string next)
{
    constexpr std::size_t most = 2000;
    // A full list drops what is new and keeps the first 2000 entries, until it's taken and starts
    // empty again.
    if (lines.size() < most)
        lines.push_back(std::move(next));
}

void journal::print(int dc_id, const char* mark, const std::string& text) const
{
    if (!is_printing)
        return;
    // Only the printed text is cut to 600 bytes and marked with dots; the lists got theirs before,
    // at the length that text_of() allows.
    constexpr std::size_t readable = 600;
    const std::time_t now = std::time(nullptr);
    char clock[16];
    std::strftime(clock, sizeof clock, "%H:%M:%S", std::localtime(&now));
    std::printf("%s dc%d %s %s%s\n", clock, dc_id, mark, text.substr(0, readable).c_str(),
                text.size() > readable ? " ..." : "");
    // Without this, lines would wait in the buffer when the output goes to a pipe or a file.
    std::fflush(stdout);
}
