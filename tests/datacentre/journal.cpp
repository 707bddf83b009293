#include "journal.hpp"

#include <cstdio>
#include <ctime>

void journal::call(int dc_id, const std::string& person, const tl::value& call, const tl::value& wrapped)
{
    calls_.push_back(tl::print(call));
    wrapped_calls_.push_back(tl::print(wrapped));
    print(dc_id, "->", (person.empty() ? "" : person + ": ") + calls_.back());
}

void journal::answer(int dc_id, const tl::value& answer)
{
    print(dc_id, "<-", tl::print(answer));
}

void journal::violation(int dc_id, const std::string& what)
{
    violations_.push_back(what);
    print(dc_id, "!!", "not allowed: " + what);
}

void journal::note(int dc_id, const std::string& what)
{
    print(dc_id, "--", what);
}

void journal::print(int dc_id, const char* mark, const std::string& text) const
{
    if (!is_printing)
        return;
    constexpr std::size_t readable = 600;
    const std::time_t now = std::time(nullptr);
    char clock[16];
    std::strftime(clock, sizeof clock, "%H:%M:%S", std::localtime(&now));
    std::printf("%s dc%d %s %s%s\n", clock, dc_id, mark, text.substr(0, readable).c_str(),
                text.size() > readable ? " ..." : "");
    std::fflush(stdout);
}
