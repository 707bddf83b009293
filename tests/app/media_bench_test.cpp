/*
 * Runs the media bench on two pictures and a packed history with known contents, and compares the
 * sums it prints with sums worked out here. The fixture writes the three files into a drawer;
 * run() calls the bench in this process and returns its status and output as one text. One test
 * uses good files, the other missing ones and then files damaged one at a time.
 */
#include "tg_media_bench.hpp"

#include <gtest/gtest.h>

#include <functional>
#include <regex>
#include <string>

#include "test_drawer.hpp"
#include "test_gzip.hpp"
#include "test_mosaic.hpp"
#include "tg_bytes.hpp"
#include "tl_codec.hpp"

using namespace std::string_literals;

namespace {

std::string sum_of(std::string_view bytes)
{
    // FNV-1a in 32 bits; no bytes at all give 811c9dc5. Bytes count as unsigned, or those from
    // 0x80 on could change the upper bits as well.
    std::uint32_t sum = 2166136261;
    for (const char byte : bytes)
        sum = (sum ^ static_cast<unsigned char>(byte)) * 16777619;
    char digits[9];
    std::snprintf(digits, sizeof digits, "%08lx", static_cast<unsigned long>(sum));
    return digits;
}

// Of a mosaic that shows every fourth of its pixels.
std::string sum_of_mosaic(int width, int height)
{
    // Grey, so one level stands for red, green and blue. Squares of 4 by 4 pixels share a level:
    // at width 40, the pixel at x 5, y 4 has level 1 * 10 + 1 = 11.
    std::string rgb;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            rgb.append(3, static_cast<char>(mosaic_level(y / 4 * (width / 4) + x / 4)));
    return sum_of(rgb);
}

std::string text_of(const std::vector<std::uint8_t>& bytes)
{
    return std::string(tg_text_of(bytes));
}

std::string packed(const std::string& text)
{
    return text_of(gzip_of({text.begin(), text.end()}));
}

const std::string history = tl::encode(tl::parse(
    "messages.messages(messages: [message(id: 258, peer_id: peerUser(user_id: 7), date: 5, message: \"Ahoy\"), "
    "message(id: 257, peer_id: peerUser(user_id: 7), date: 5, message: \"Are you there?\")])"));

class media_bench : public testing::Test {
protected:
    media_bench()
    {
        write_file("avatar.jpg", text_of(mosaic(160, 160)));
        write_file("photo.jpg", text_of(mosaic(1200, 900)));
        write_file("history.gz", packed(history));
    }

    // The exit status and what was printed, without the times.
    static std::string run(const char* directory = "")
    {
        testing::internal::CaptureStdout();
        const int status = tg_app_media_bench(directory, stdout);
        const std::string output = testing::internal::GetCapturedStdout();
        return std::to_string(status) + "\n" + std::regex_replace(output, std::regex("[0-9]+\\.[0-9] ms, "), "");
    }

    test_drawer drawer;
};

}  // namespace

TEST_F(media_bench, tells_the_sums_of_what_it_decodes)
{
    // The two messages as id and text, the lowest byte of an id first: 258 is 2 1 0 0, and 257 is
    // 1 1 0 0.
    const std::string messages = "\2\1\0\0Ahoy\1\1\0\0Are you there?"s;
    const std::string output = run();
    // The bilinear sum is checked only for its eight digits, as no value for it is worked out
    // here.
    EXPECT_EQ("0\nmedia bench: avatar to 40x40, each sum " + sum_of_mosaic(40, 40) +
                  "\nmedia bench: avatar up to 240x240, bilinear sum ?\nmedia bench: photo to 300x225 sum " +
                  sum_of_mosaic(300, 225) + "\nmedia bench: inflate 0 KB, each sum " + sum_of(history) +
                  "\nmedia bench: parse 2 messages, each sum " + sum_of(messages) + "\n",
              std::regex_replace(output, std::regex("bilinear sum [0-9a-f]{8}"), "bilinear sum ?"));
    EXPECT_EQ(output, run((drawer.path().string() + "/").c_str()));
}

TEST_F(media_bench, says_what_is_missing_or_damaged_and_goes_on)
{
    EXPECT_EQ("1\nmedia bench: no avatar.jpg in x\nmedia bench: no photo.jpg in x\nmedia bench: no history.gz in x\n",
              run("x"));
    const std::string too_long(500, '/');
    EXPECT_NE(std::string::npos, run(too_long.c_str()).find("no history.gz"));

    const std::string good = packed(history);
    // The last four bytes of a gzip file give the unpacked length, lowest byte first. Below, 4 and
    // 0x1000000 (16 MB) are refused as no gzip file; 5 gets past that check, and only inflating
    // shows that it is wrong.
    const auto with_length = [&](std::uint32_t length) {
        std::string file = good;
        tg_store_little(reinterpret_cast<std::uint8_t*>(&file[file.size() - 4]), length);
        return file;
    };
    // 17 bytes are one fewer than the ten of a gzip head and the eight of its tail. "no object"
    // unpacks well and fails only in parsing.
    const struct {
        const char* name;
        std::string content;
        const char* complaint;
    } cases[] = {
        {"avatar.jpg", "", "no avatar.jpg in "},
        {"avatar.jpg", "GIF89a", "avatar.jpg did not decode"},
        {"photo.jpg", text_of(mosaic(1200, 900)).substr(0, 9000), "photo.jpg did not decode"},
        {"history.gz", good.substr(0, 17), "history.gz is not a gzip file"},
        {"history.gz", "\x1f\x8c" + good.substr(2), "history.gz is not a gzip file"},
        {"history.gz", with_length(4), "history.gz is not a gzip file"},
        {"history.gz", with_length(0x1000000), "history.gz is not a gzip file"},
        {"history.gz", with_length(5), "history.gz did not inflate"},
        {"history.gz", packed("no object"), "history did not parse"},
    };
    for (const auto& each : cases) {
        // The old contents go back after each case, so only one file is bad at a time and the last
        // run can end with 0 again.
        const std::string before = read_file(each.name);
        write_file(each.name, each.content);
        const std::string output = run();
        EXPECT_TRUE(output.starts_with("1\n")) << each.complaint;
        EXPECT_NE(std::string::npos, output.find("media bench: " + std::string(each.complaint) + "\n")) << output;
        write_file(each.name, before);
    }
    EXPECT_TRUE(run().starts_with("0\n"));
}
