// Times of our code beside another implementation's, in one run.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <limits>

using microseconds = double;

template <class function>
microseconds time_of(function work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
}

// Both take turns, and each one's best time counts: other work on the machine only ever
// makes a time worse.
template <class ours, class theirs>
bool compare(const char* name, double limit, int turns, ours our_work, theirs their_work)
{
    microseconds our_time = std::numeric_limits<double>::max();
    microseconds their_time = our_time;
    for (int turn = 0; turn < turns; ++turn) {
        our_time = std::min(our_time, time_of(our_work));
        their_time = std::min(their_time, time_of(their_work));
    }
    const double factor = our_time / their_time;
    std::printf("%-28s %10.0f us %10.0f us   x %4.2f (up to %.1f) %s\n", name, our_time, their_time, factor, limit,
                factor <= limit ? "ok" : "TOO SLOW");
    return factor <= limit;
}
