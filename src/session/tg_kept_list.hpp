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
//   hidden.set({id}, false);
#pragma once

#include <algorithm>
#include <functional>
#include <span>
#include <utility>
#include <vector>

#include "tg_countdown.hpp"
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
    // Null when it isn't among them.
    const entry* find(const entry& wanted) const
    {
        const auto found = std::ranges::find(entries_, wanted);
        return found != entries_.end() ? &*found : nullptr;
    }
    bool contains(const entry& wanted) const { return find(wanted) != nullptr; }

    // Takes over what other programs changed. Without a file the list is empty; one that can't be read leaves it as it
    // was known.
    void load()
    {
        if (unsaved_.empty())
            (void)read();
        else
            (void)save_changes();
    }

    // An edit says whether it changed anything. It owns what it needs: where it can't be saved, it holds here all the
    // same, and is made again on what the file has by then, with each loading and `save_again`. Nothing slow belongs
    // into it: other programs wait.
    using edit = std::function<bool(std::vector<entry>&)>;
    // False when the change couldn't be saved.
    bool change(edit wanted)
    {
        unsaved_.push_back(std::move(wanted));
        return save_changes();
    }
    // The same for one entry, which is among them from now on, or isn't.
    bool set(const entry& one, bool is_there)
    {
        return change([one, is_there](std::vector<entry>& all) {
            if ((std::ranges::find(all, one) != all.end()) == is_there)
                return false;
            if (is_there)
                all.push_back(one);
            else
                std::erase(all, one);
            return true;
        });
    }
    bool is_saved() const { return unsaved_.empty(); }
    // From time to time: the disk may have been full.
    void save_again()
    {
        if (pause_.is_due())
            (void)save_changes();
    }

private:
    bool save_changes()
    {
        constexpr std::int64_t pause = 10;
        pause_.start(pause);
        // The system would ask the user each time, and other programs wait for his answer.
        const tg_quiet_disks quiet;
        tg_file_make_data_drawer();
        tg_file_replacement file = tg_file_fopen_change(path_, access_);
        const bool is_read = read();
        bool differs = false;
        for (const edit& each : unsaved_)
            differs = each(entries_) || differs;
        if (!is_read || (differs && !save(file)))
            return false;
        read_ = entries_;
        unsaved_.clear();
        pause_.stop();
        return true;
    }

    bool read()
    {
        std::vector<char> room(longest_line_);
        tg_file_lines lines(path_, room);
        if (!lines.are_unreadable()) {
            read_.clear();
            entry next;
            for (std::string_view line; lines.next(line); next = {})
                if (tg_read_entry(line, next))
                    read_.push_back(next);
        }
        entries_ = read_;
        return !lines.are_unreadable();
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
    std::vector<entry> read_;  // as the file was when it could be read last
    std::vector<edit> unsaved_;
    tg_countdown pause_;  // before they are tried again
};
