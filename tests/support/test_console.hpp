// A console that remembers what it shows: rows of characters that each take one column. It knows the
// control sequences of the chat's layout, and fails the test for any other, for text in the last
// column, and when it would have to scroll by itself.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <string>
#include <string_view>
#include <vector>

// Plays terminal output into a grid of characters that a test then reads back as text. Both take
// functions cut what they have used from the front of the same view, which is what moves the loop
// in play on. They share one cursor, kept from 0, while callers count rows and columns from 1. The
// grid keeps its size throughout, whatever lines are inserted or deleted.
class test_console {
public:
    test_console(std::size_t rows, std::size_t columns) : columns_(columns), rows_(rows, std::string(columns, ' ')) {}

    // A sequence has to be whole within one call, as no part of it is kept for the next.
    void play(std::string_view bytes)
    {
        while (!bytes.empty()) {
            if (bytes.starts_with("\33["))
                take_sequence(bytes);
            else
                take_character(bytes);
        }
    }

    // Rows are counted from 1, and end with their last character.
    std::string row(std::size_t number) const
    {
        const std::string& whole = rows_[number - 1];
        // In a blank row nothing is found, and npos + 1 wraps to 0, so the result is empty.
        return whole.substr(0, whole.find_last_not_of(' ') + 1);
    }
    std::string rows(std::size_t first, std::size_t last) const
    {
        std::string all;
        for (std::size_t number = first; number <= last; ++number)
            all += row(number) + '\n';
        return all;
    }
    std::size_t cursor_row() const { return row_ + 1; }
    std::size_t cursor_column() const { return column_ + 1; }

private:
    void take_character(std::string_view& bytes)
    {
        const char byte = bytes.front();
        // Taken off before the checks: a failed ASSERT only leaves this function, and play would
        // otherwise meet the same byte forever.
        bytes.remove_prefix(1);
        if (byte == '\b') {
            --column_;
            return;
        }
        ASSERT_GE(static_cast<unsigned char>(byte), 0x20U);
        // With 80 columns, column_ may be 78 at most here, so the cursor ends in the last column
        // at the furthest.
        ASSERT_LT(column_ + 1, columns_) << "in row " << row_ + 1;
        rows_[row_][column_++] = byte;
    }

    void take_sequence(std::string_view& bytes)
    {
        const std::size_t end = bytes.find_first_not_of("0123456789;", 2);
        // Numbers left out stay 1: "\33[H" goes to 1,1 and "\33[5H" to row 5, column 1.
        unsigned row = 1;
        unsigned column = 1;
        std::sscanf(std::string(bytes.substr(2, end - 2)).c_str(), "%u;%u", &row, &column);
        const char last = bytes[end];
        bytes.remove_prefix(end + 1);
        const auto here = rows_.begin() + static_cast<std::ptrdiff_t>(row_);
        switch (last) {
            case 'H':
                ASSERT_LE(row, rows_.size());
                ASSERT_LE(column, columns_);
                row_ = row - 1;
                column_ = column - 1;
                break;
            case 'J':
                std::fill(here, rows_.end(), std::string(columns_, ' '));
                break;
            case 'K':
                std::fill(here->begin() + static_cast<std::ptrdiff_t>(column_), here->end(), ' ');
                break;
            case 'L':
                rows_.insert(here, std::string(columns_, ' '));
                // The bottom row falls out, so that the number of rows stays the same.
                rows_.pop_back();
                break;
            case 'M':
                rows_.erase(here);
                rows_.emplace_back(columns_, ' ');
                break;
            case 'm':
                break;
            default:
                ADD_FAILURE() << "unknown sequence " << last;
        }
    }

    std::size_t columns_;
    std::vector<std::string> rows_;
    std::size_t row_ = 0;
    std::size_t column_ = 0;
};
