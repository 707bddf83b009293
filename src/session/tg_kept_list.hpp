// A list in a file of short lines that several programs change: a window, a console, a script. In
// memory is what the file held when it was read last; each change begins with what it holds by then.
//
// An entry reads and writes its own line:
//
//   struct hidden_chat { std::uint64_t id; };
//   bool tg_read_entry(std::string_view line, hidden_chat& chat);
//   void tg_write_entry(std::FILE* file, const hidden_chat& chat);
//
//   tg_kept_list<hidden_chat> hidden("data/telegram-hidden.txt");
//   hidden.change([id](auto& chats) { return std::erase(chats, id) > 0; });
#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "tg_file.hpp"

template <class entry>
class tg_kept_list {
public:
    explicit tg_kept_list(const char* path, tg_file_access access = tg_file_access::everyone,
                          std::size_t longest_line = 512)
        : path_(path), access_(access), longest_line_(longest_line)
    {
    }

    std::span<const entry> entries() const { return entries_; }
    bool contains(const entry& wanted) const { return std::ranges::find(entries_, wanted) != entries_.end(); }

    // Takes over what other programs changed. Without a file the list is empty.
    void load()
    {
        if (is_unsaved_)
            change([](const std::vector<entry>&) { return false; });
        else
            read();
    }

    // `edit` says whether it changed anything. Nothing slow belongs into it: other programs wait. False when
    // the change couldn't be saved; it holds here all the same, and each loading tries again.
    template <class function>
    bool change(function&& edit)
    {
        tg_file_make_data_drawer();
        tg_file_replacement file = tg_file_fopen_change(path_, access_);
        if (!is_unsaved_)
            read();
        if (!edit(entries_) && !is_unsaved_)
            return true;
        is_unsaved_ = !save(file);
        return !is_unsaved_;
    }

private:
    void read()
    {
        entries_.clear();
        std::vector<char> room(longest_line_);
        tg_file_lines lines(path_, room);
        entry next;
        for (std::string_view line; lines.next(line); next = {})
            if (tg_read_entry(line, next))
                entries_.push_back(next);
    }

    bool save(tg_file_replacement& file) const
    {
        if (!file)
            return false;
        if (entries_.empty())
            return file.remove();
        for (const entry& each : entries_)
            tg_write_entry(file.stream(), each);
        return file.commit() == tg_file_status::ok;
    }

    const char* path_;
    tg_file_access access_;
    std::size_t longest_line_;
    std::vector<entry> entries_;
    bool is_unsaved_ = false;
};
