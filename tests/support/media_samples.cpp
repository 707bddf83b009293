// Writes what `Sorvane --media-bench DRAWER` measures: media_samples DRAWER
#include <filesystem>
#include <fstream>

#include "test_gzip.hpp"
#include "test_history.hpp"
#include "test_jpeg.hpp"

namespace {

bool write(const std::filesystem::path& path, const std::vector<std::uint8_t>& content)
{
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(content.data()), static_cast<std::streamsize>(content.size()));
    return static_cast<bool>(file.flush());
}

std::vector<std::uint8_t> jpeg(const test_jpeg_form& form)
{
    return encode_jpeg(form, test_photo(form));
}

}  // namespace

int main(int count, char** words)
{
    if (count != 2) {
        std::fprintf(stderr, "usage: %s DRAWER\n", words[0]);
        return 2;
    }
    const std::filesystem::path drawer = words[1];
    std::error_code exists;
    std::filesystem::create_directories(drawer, exists);
    const std::string history = test_history(60);
    const bool is_done = write(drawer / "avatar.jpg", jpeg({.width = 160, .height = 160})) &&
                         write(drawer / "photo.jpg", jpeg({.width = 1280, .height = 960})) &&
                         write(drawer / "history.gz", gzip_of({history.begin(), history.end()}));
    if (!is_done)
        std::fprintf(stderr, "%s can't be written\n", words[1]);
    return is_done ? 0 : 1;
}
