/*
 * Times the decoding of two pictures and the inflating and parsing of a packed history, all read
 * from one directory. Each file is loaded whole before its clock starts, and each timed step is
 * followed by a line with its time and a checksum of what it made. The steps for the history build
 * on each other: the inflated bytes are what the parser gets. A failure is noted in the status,
 * and the next file still has its turn.
 */
#include "tg_media_bench.hpp"

#include <chrono>
#include <memory>
#include <new>

#include "tg_checksum.hpp"
#include "tg_file.hpp"
#include "tg_file_length.hpp"
#include "tg_format.hpp"
#include "tg_image_jpeg.hpp"
#include "tg_message_list.hpp"
#include "tg_mtproto_gzip.hpp"

namespace {

// Nothing where there is no memory for it.
struct heap_bytes {
    heap_bytes() = default;
    // The memory starts as zeros. When the allocation fails, the size stays 0, so the object tests
    // as false and its bytes are an empty span.
    explicit heap_bytes(std::size_t count) : room(new (std::nothrow) std::uint8_t[count]())
    {
        size = room != nullptr ? count : 0;
    }

    explicit operator bool() const { return size > 0; }
    tg_bytes_out bytes() const { return {room.get(), size}; }

    std::unique_ptr<std::uint8_t[]> room;
    std::size_t size = 0;
};

// Nothing when it isn't there, empty or too large.
heap_bytes tg_app_bench_load(std::string_view directory, std::string_view name)
{
    tg_plain_text<512> path;
    // The 2 stands for a slash and the terminating zero, the 1 for that zero's place beyond the
    // capacity. The slash is counted even where none is added.
    if (directory.size() + name.size() + 2 > path.capacity() + 1)
        return {};
    path = directory;
    // "pics" becomes "pics/photo.jpg", while "Work:" and "Work:pics/" take the name directly. An
    // empty directory stays empty, which leaves the name relative to the current one.
    if (!directory.empty() && directory.back() != ':' && directory.back() != '/')
        path.append("/");
    path.append(name);
    const tg_open_file file = tg_file_fopen_read(path.c_str());
    // A file that isn't there, one of unknown length and an empty one all come out as 0.
    const std::size_t size = file != nullptr ? tg_file_length(file.get()).value_or(0) : 0;
    if (size == 0)
        return {};
    heap_bytes content(size);
    // A short read gives nothing, not a partly filled buffer. The move is needed because a
    // conditional expression would otherwise copy, and heap_bytes can't be copied.
    return content && std::fread(content.room.get(), 1, content.size, file.get()) == content.size ? std::move(content)
                                                                                                  : heap_bytes();
}

constexpr int turns = 3;

class bench {
public:
    bench(const char* directory, std::FILE* out) : directory_(directory), out_(out) {}

    // Each file's memory is released at the end of its own statement, before the next one is
    // loaded.
    int run()
    {
        if (const heap_bytes file = load("avatar.jpg"))
            decode_avatar(file.bytes());
        if (const heap_bytes file = load("photo.jpg"))
            decode_photo(file.bytes());
        if (const heap_bytes file = load("history.gz"))
            read_history(file.bytes());
        return status_;
    }

private:
    // Whether all runs went well, and how long each took.
    template <class function>
    bool takes(int runs, function run)
    {
        using clock = std::chrono::steady_clock;
        // The first failed run ends the measuring and leaves microseconds_ as it was, so tell may
        // only follow a true result.
        const clock::time_point begin = clock::now();
        for (int i = 0; i < runs; ++i)
            if (!run())
                return false;
        const auto time = std::chrono::duration_cast<std::chrono::microseconds>(clock::now() - begin);
        // The average of the runs: three that take 900000 microseconds together give 300000.
        microseconds_ = static_cast<std::uint32_t>(time.count() / runs);
        return true;
    }

    heap_bytes load(const char* name)
    {
        heap_bytes file = tg_app_bench_load(directory_, name);
        if (!file)
            fail("no %s in %s", name, directory_);
        return file;
    }

    void decode_avatar(tg_bytes_in file)
    {
        // Static, to keep the pixels off the stack.
        static std::array<std::uint8_t, tg_image_size{40, 40}.bytes()> small;
        if (takes(turns, [&] { return tg_avatar_decode_jpeg(file, {small, {40, 40}}); }))
            tell("avatar to 40x40, each", tg_checksum_of(small));
        else
            fail("avatar.jpg did not decode");
        if (const picture large({240, 240}); large.rgb && !decode(file, large, true, "avatar up to 240x240, bilinear"))
            status_ = 1;
    }

    void decode_photo(tg_bytes_in file)
    {
        const picture shown({300, 225});
        if (!shown.rgb)
            status_ = 1;
        else if (!decode(file, shown, false, "photo to 300x225"))
            fail("photo.jpg did not decode");
    }

    // A picture to decode into. Where there is no memory, rgb tests as false, which callers check
    // before they decode.
    struct picture {
        explicit picture(tg_image_size wanted) : size(wanted), rgb(static_cast<std::size_t>(wanted.bytes())) {}

        tg_image_size size;
        heap_bytes rgb;
    };
    bool decode(tg_bytes_in file, const picture& shown, bool is_smooth, const char* label)
    {
        const tg_image_jpeg_choice choice{.largest_side = 1024, .is_smooth = is_smooth};
        // One run only, unlike the small avatar and the history, so the labels for this don't say
        // "each".
        if (!takes(1, [&] { return tg_image_decode_jpeg_scaled(file, {shown.rgb.bytes(), shown.size}, choice); }))
            return false;
        tell(label, tg_checksum_of(shown.rgb.bytes()));
        return true;
    }

    void read_history(tg_bytes_in file)
    {
        const tg_bytes_in packed = tg_gzip_content(file);
        // The file ends with the length of what is in it.
        const std::uint32_t length = packed.empty() ? 0 : tg_load_little<std::uint32_t>(&file.last(4)[0]);
        // The length must be above 4, as read_messages takes four bytes off the front, and below
        // 16 MB, so that a damaged length can't ask for more. A length of 3 becomes 0 and ends in
        // the message below.
        const heap_bytes history(length > 4 && length < 0x1000000 ? length : 0);
        if (!history)
            return fail("history.gz is not a gzip file");
        if (!takes(turns, [&] { return tg_gzip_inflate(packed, history.bytes()); }))
            return fail("history.gz did not inflate");
        tg_plain_text<64> label;
        tg_format(label, "inflate %lu KB, each", length / 1024);
        tell(label.c_str(), tg_checksum_of(history.bytes()));
        read_messages(history.bytes());
    }

    void read_messages(tg_bytes_in object)
    {
        const std::unique_ptr<tg_message_text_list> list(new (std::nothrow) tg_message_text_list);
        if (list == nullptr)
            return;
        // The first four bytes go in as a number and the rest as the body. read_history has made
        // sure that there are more than four.
        const tg_mtproto_rpc_result answer{0, tg_load_little<std::uint32_t>(object.data()), object.subspan(4)};
        if (!takes(turns,
                   [&] { return tg_mtproto_parse_message_text_list(answer, *list) == tg_mtproto_tl_status::ok; }))
            return fail("history did not parse");
        // Covers the id and text of each message. The id is stored in a fixed byte order, so
        // machines of either order get the same sum.
        tg_checksum sum;
        for (const tg_message_record& message : list->records()) {
            std::array<std::uint8_t, 4> id;
            tg_store_little(id.data(), message.id);
            sum.add(id);
            sum.add(tg_bytes_of(message.text));
        }
        tg_plain_text<64> label;
        tg_format(label, "parse %lu messages, each", list->count);
        tell(label.c_str(), sum.value());
    }

    // Shows tenths of a millisecond, cut off and not rounded: 12370 microseconds print as "12.3
    // ms". The flush brings the line out before the next long step begins.
    void tell(const char* label, std::uint32_t sum)
    {
        tg_print(out_, "media bench: %s %lu.%lu ms, sum %08lx\n", label, microseconds_ / 1000,
                 microseconds_ % 1000 / 100, sum);
        std::fflush(out_);
    }
    // The reason is a format for the arguments. Callers return right after it or have nothing left
    // to do.
    template <class... values>
    void fail(std::string_view reason, const values&... arguments)
    {
        tg_print(out_, "media bench: ");
        tg_print(out_, reason, arguments...);
        tg_print(out_, "\n");
        status_ = 1;
    }

    const char* directory_;
    std::FILE* out_;
    std::uint32_t microseconds_ = 0;
    int status_ = 0;
};

}  // namespace

int tg_app_media_bench(const char* directory, std::FILE* out)
{
    return bench(directory, out).run();
}
