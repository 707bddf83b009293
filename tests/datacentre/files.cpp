/*
 * Stores files in memory under ids counted up from first_id, and reads ranges of them. add_copy()
 * loads a file from disk as a single piece and hands it to add(), which gives the id. What read()
 * returns comes from the pieces, or is computed from the place when there are none.
 */
#include "files.hpp"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "tl_codec.hpp"

namespace {

constexpr std::int64_t first_id = 5001;

}  // namespace

const picture* stored_file::find_picture(std::string_view type) const
{
    const auto found = std::ranges::find(pictures, type, &picture::type);
    return found == pictures.end() ? nullptr : &*found;
}

std::string stored_file::read(std::int64_t offset, std::int64_t limit) const
{
    // The range is cut to the file: of 100 bytes, offset 90 and limit 50 give the last 10, and an
    // offset past the end gives nothing.
    const auto begin = std::min(offset, size);
    const auto length = static_cast<std::size_t>(std::min(limit, size - begin));
    std::string read;
    read.reserve(length + 8);
    while (!pieces.empty() && read.size() < length) {
        // With pieces of 10 bytes, place 25 is byte 5 of piece 2. append() stops at the end of a
        // piece, and the next round goes on in the following one.
        const std::size_t place = static_cast<std::size_t>(begin) + read.size();
        const std::size_t piece_length = pieces.front()->size();
        read.append(*pieces[place / piece_length], place % piece_length, length - read.size());
    }
    // Each eight bytes tell their place, so that none can be taken for another.
    for (auto place = static_cast<std::uint64_t>(begin); read.size() < length; place += 8)
        read += tl::encode_long(place * 0x9E3779B97F4A7C15);
    // The made-up bytes come eight at a time and may go up to seven too far.
    read.resize(length);
    return read;
}

const stored_file& file_store::add(stored_file next)
{
    next.id = first_id + static_cast<std::int64_t>(files_.size());
    // A deque doesn't move its elements when it grows at the end, so references and pointers given
    // out stay valid.
    return files_.emplace_back(std::move(next));
}

const stored_file& file_store::add_copy(int dc_id, const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    if (!file || std::filesystem::is_directory(path))
        throw std::runtime_error("can't read " + path);
    std::string content{std::istreambuf_iterator<char>(file), {}};
    const auto size = static_cast<std::int64_t>(content.size());
    return add({dc_id, path.substr(path.rfind('/') + 1), "application/octet-stream", size, {std::move(content)}});
}

const stored_file* file_store::find(std::int64_t id) const
{
    const auto found = std::ranges::find(files_, id, &stored_file::id);
    return found == files_.end() ? nullptr : &*found;
}

std::string file_store::reference_of(const stored_file& file) const
{
    return "file " + std::to_string(file.id) + ", reference " + std::to_string(generation_);
}
