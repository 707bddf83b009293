// WebP pictures.
#include <webp/decode.h>

#include "datatype.hpp"
#include "dos.hpp"
#include "exec.hpp"
#include "libraries.hpp"

namespace {

// Keeps the file as it was read, still compressed, and decodes it anew at each `read`. The header
// is filled once, from the features that `read_picture` found.
class picture final : public DTObject {
public:
    picture(std::vector<std::uint8_t> file, const WebPBitstreamFeatures& features) : file_(std::move(file))
    {
        header_.bmh_Width = static_cast<std::uint32_t>(features.width);
        header_.bmh_Height = static_cast<std::uint32_t>(features.height);
        header_.bmh_Masking = features.has_alpha != 0 ? mskHasAlpha : mskNone;
    }

    const BitMapHeader* header() const override { return &header_; }

    bool read(const ReadPixels& request) override
    {
        // The size is what the decoder may fill at most; it refuses when the picture doesn't fit.
        // With four bytes a pixel, a picture 100 pixels wide needs `bytes_per_row` of at least
        // 400.
        const std::size_t room = std::size_t{request.bytes_per_row} * header_.bmh_Height;
        return WebPDecodeARGBInto(file_.data(), file_.size(), request.pixels, room,
                                  static_cast<int>(request.bytes_per_row)) != nullptr;
    }

private:
    std::vector<std::uint8_t> file_;
    BitMapHeader header_;
};

bool is_installed = false;

bool has_datatype()
{
    host::set_library("webp.datatype", 45);
    return is_installed || OpenLibrary("webp.datatype", 0) != nullptr;
}

bool has_file(const char* name)
{
    const BPTR lock = Lock(name, SHARED_LOCK);
    // After this the lock is just compared with null, never used.
    UnLock(lock);
    return lock != nullptr;
}

}  // namespace

std::int32_t host::refresh_datatypes()
{
    // Both the class and its descriptor must be there. The answer is kept until the next refresh,
    // and while it is true `has_datatype` doesn't try OpenLibrary.
    is_installed = has_file("SYS:Classes/DataTypes/webp.datatype") && has_file("DEVS:DataTypes/WebP");
    return 0;
}

std::unique_ptr<DTObject> host::read_picture(const char* name)
{
    if (!has_datatype())
        return nullptr;
    std::vector<std::uint8_t> file = content_of(name);
    WebPBitstreamFeatures features;
    // `features` has no values before this call succeeds, so the test below must look at `is_webp`
    // first.
    const bool is_webp = WebPGetFeatures(file.data(), file.size(), &features) == VP8_STATUS_OK;
    // An animation has no pixels of its own, only those of its pictures.
    if (!is_webp || features.has_animation != 0)
        return nullptr;
    return std::make_unique<picture>(std::move(file), features);
}
