// Runs a function when the scope ends, on every way out of it.
#pragma once

#include <utility>

template <class function>
class [[nodiscard]] tg_at_scope_end {
public:
    explicit tg_at_scope_end(function last) : last_(std::move(last)) {}
    tg_at_scope_end(const tg_at_scope_end&) = delete;
    tg_at_scope_end& operator=(const tg_at_scope_end&) = delete;
    ~tg_at_scope_end() { last_(); }

private:
    function last_;
};

// Gives a variable another value until the scope ends.
template <class value>
class [[nodiscard]] tg_restore_at_scope_end {
public:
    explicit tg_restore_at_scope_end(value& variable) : variable_(variable), old_(variable) {}
    tg_restore_at_scope_end(value& variable, value meanwhile) : variable_(variable), old_(variable)
    {
        variable_ = std::move(meanwhile);
    }
    tg_restore_at_scope_end(const tg_restore_at_scope_end&) = delete;
    tg_restore_at_scope_end& operator=(const tg_restore_at_scope_end&) = delete;
    ~tg_restore_at_scope_end() { variable_ = std::move(old_); }

private:
    value& variable_;
    value old_;
};
