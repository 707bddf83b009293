// Files that people sent. Each lies at one data centre, and whoever reads one shows with a
// reference that he got it from a message not long ago.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "tl_value.hpp"

// One size of a photo, or a small picture of a document.
struct picture {
    std::string type = {};  // the service's letter for it
    int width = 0;
    int height = 0;
    std::string bytes = {};
    std::vector<int> steps = {};  // at which lengths a progressive one can be shown
};

// What an upload and its file hold together: a copy of a large one would take longer than its clients wait.
class shared_bytes {
public:
    shared_bytes(std::string bytes = {}) : bytes_(std::make_shared<const std::string>(std::move(bytes))) {}

    const std::string& operator*() const { return *bytes_; }
    const std::string* operator->() const { return bytes_.get(); }

private:
    std::shared_ptr<const std::string> bytes_;
};

struct stored_file {
    int dc_id = 0;
    std::string name = {};
    std::string mime_type = {};
    std::int64_t size = 0;
    // All but the last are equally long. Without any, the file only has to be long: its bytes are
    // made up while it is read.
    std::vector<shared_bytes> pieces = {};
    bool is_photo = false;
    std::int64_t id = 0;
    std::vector<picture> pictures = {};
    tl::list attributes = {};  // beside the name

    std::string read(std::int64_t offset, std::int64_t limit) const;
    const picture* find_picture(std::string_view type) const;
};

// What a client has sent of a file so far.
struct upload {
    int total = 0;  // parts; only of a big file, which says so with each of them
    std::map<int, shared_bytes> parts = {};
};

class file_store {
public:
    // Gives the file its id.
    const stored_file& add(stored_file next);
    // One that lies on this machine's disk.
    const stored_file& add_copy(int dc_id, const std::string& path);
    const stored_file* find(std::int64_t id) const;
    int count() const { return static_cast<int>(files_.size()); }

    std::string reference_of(const stored_file& file) const;
    // Those that were given out so far are too old from now on.
    void expire_references() { ++generation_; }

    // By the ids that the clients chose.
    std::map<std::int64_t, upload> uploads;

private:
    std::deque<stored_file> files_;
    int generation_ = 1;
};
