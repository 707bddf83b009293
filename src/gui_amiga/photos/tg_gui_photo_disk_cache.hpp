// The files in the drawer "photos": how much room they take, and which go when that is more than the user allows. All
// of it happens in small steps beside the user.
#pragma once

#include <functional>
#include <vector>

#include "dos.hpp"
#include "tg_gui_photo_cache.hpp"
#include "tg_text.hpp"

class tg_gui_photo_disk_cache {
public:
    // Begins to read the drawer. The limit is in megabytes, 0 for none.
    explicit tg_gui_photo_disk_cache(std::uint32_t limit);
    tg_gui_photo_disk_cache(const tg_gui_photo_disk_cache&) = delete;
    tg_gui_photo_disk_cache& operator=(const tg_gui_photo_disk_cache&) = delete;
    ~tg_gui_photo_disk_cache();

    void set_limit(std::uint32_t megabytes);
    // One has come, changed or gone.
    void note(const char* path);
    // Whether too much is there. When nothing of it may go, that isn't asked again before the next call.
    void look_at_limit();

    // No file may be removed meanwhile: the system would lose its place in the drawer.
    bool is_scanning() const { return drawer_ != nullptr; }
    bool is_clearing() const { return clearing_.has_value(); }
    bool is_pending() const { return is_scanning() || is_clearing() || is_over_limit_; }

    // Removes all files, whoever looks at them.
    void clear();
    struct cleared {
        std::uint32_t files = 0;
        std::uint64_t bytes = 0;
        std::size_t busy = 0;        // files that can't be removed
        bool is_incomplete = false;  // nobody knows which files there were
    };
    // A step of what is pending. The photos that are on the screen keep their files. The end of a clearing is
    // returned.
    std::optional<cleared> step(const std::function<bool(std::uint64_t photo_id)>& is_shown);

private:
    struct file_name {
        tg_plain_text<108> name;
        std::uint64_t photo_id = 0;
        int failures = 0;  // to remove it
    };

    void scan();
    void end_scan(bool has_failed);
    void prune(const std::function<bool(std::uint64_t photo_id)>& is_shown);
    std::optional<cleared> clear_more();
    void take(std::string_view name, const FileInfoBlock& file);
    std::size_t index_of(std::string_view name) const;
    void forget(std::size_t index);
    bool remove(std::size_t index);

    BPTR drawer_ = nullptr;  // while it is read
    FileInfoBlock file_{};   // the last one that was read, where the system keeps its place in the drawer
    bool is_incomplete_ = false;
    bool is_over_limit_ = false;
    std::uint64_t limit_ = 0;  // in bytes
    std::uint64_t total_ = 0;
    // The same files in the same order.
    std::vector<tg_gui_photo_cache_entry> entries_;
    std::vector<file_name> names_;
    std::optional<cleared> clearing_;
    std::size_t next_cleared_ = 0;
};
