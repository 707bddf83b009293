// A clock of a test's own, which the program goes by as long as it exists.
#pragma once

#include "events.hpp"

class test_clock : public host::clock {
public:
    test_clock() { host::set_clock(*this); }
    test_clock(const test_clock&) = delete;
    test_clock& operator=(const test_clock&) = delete;
    ~test_clock() override { host::set_clock(before_); }

private:
    host::clock& before_ = host::the_clock();
};
