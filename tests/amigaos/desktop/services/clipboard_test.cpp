/*
 * Checks the way between the host's plain text and the clipboard device's clips, which are IFF
 * forms of type FTXT with their text in CHRS chunks. One test converts forms directly. The others
 * send requests through the fixture's open device: writes gather a clip until CMD_UPDATE passes it
 * to the host, and reads walk through the host's text as a clip.
 */
#include "clipboard.hpp"

#include <gtest/gtest.h>

#include <array>
#include <string>

#include "display.hpp"
#include "play_script.hpp"
#include "text_clip.hpp"

using namespace std::literals;

TEST(text_clip, takes_the_texts_of_any_form_that_is_whole)
{
    // The outer length is 4 for FTXT, 8 for the chunk's head, 3 for the text and 1 to make it
    // even: 16, or 0x10. The chunk's own length stays 3, without the filling byte.
    EXPECT_EQ(
        "FORM\0\0\0\x10"
        "FTXTCHRS\0\0\0\3abc\0"sv,
        host::clip_of_text("abc"));

    struct form {
        std::string_view clip;
        std::optional<std::string> text;
    };
    // Other chunks are passed over and the texts joined. A form without any CHRS is an empty text,
    // while another type, a cut head or a chunk longer than its form gives none. The length
    // 0xFFFFFFFF would wrap to 0 in 32 bits if it were rounded up to an even number.
    const std::array forms{
        form{"FORM\0\0\0\x0E"
             "FTXTCHRS\0\0\0\2ab"sv,
             "ab"},
        form{"FORM\0\0\0\x20"
             "FTXTFONT\0\0\0\1x\0CHRS\0\0\0\2abCHRS\0\0\0\0"sv,
             "ab"},
        form{"FORM\0\0\0\4"
             "FTXT"sv,
             ""},
        form{"FORM\0\0\0\4"
             "ILBM"sv,
             std::nullopt},
        form{"FORM\0\0\0\x10"
             "FTXTCHRS\0\0\0\x09"
             "ab"sv,
             std::nullopt},
        form{"FORM\0\0\0\x0E"
             "FTXTCHRS\xFF\xFF\xFF\xFF"
             "ab"sv,
             std::nullopt},
        form{"FORM\0\0"sv, std::nullopt},
        form{""sv, std::nullopt},
    };
    for (const form& each : forms)
        EXPECT_EQ(each.text, host::text_of_clip(each.clip)) << each.clip;
}

class clipboard : public testing::Test {
protected:
    clipboard()
    {
        play_script("");
        EXPECT_TRUE(OpenDevice(&request));
    }
    ~clipboard() override { DeleteMsgPort(port); }

    // The text is a copy that lives until DoIO is back, so io_Data stays valid for the whole
    // request.
    std::int8_t write(std::string text)
    {
        request.io_Command = CMD_WRITE;
        request.io_Data = text.data();
        request.io_Length = static_cast<std::uint32_t>(text.size());
        return DoIO(&request);
    }
    std::string read(std::uint32_t length)
    {
        std::string text(length, '\0');
        request.io_Command = CMD_READ;
        request.io_Data = text.data();
        request.io_Length = length;
        EXPECT_EQ(0, DoIO(&request));
        // Cut to what the device really gave, which is nothing at the end of the clip.
        return text.substr(0, request.io_Actual);
    }

    // Declared before the request, which is built with it.
    MsgPort* port = CreateMsgPort();
    IOClipReq request{port};
};

TEST_F(clipboard, gives_the_host_what_was_written_in_pieces)
{
    // The form promises 0x12 = 18 bytes: 4 + 8 + 5 letters + 1 to fill. The pieces of 20, 5 and 1
    // bytes make up these and the 8 bytes of the form's head.
    EXPECT_EQ(0, write("FORM\0\0\0\x12"
                       "FTXTCHRS\0\0\0\5"s));
    EXPECT_EQ(0, write("Z\xFCric"s));
    // Nothing reaches the host before CMD_UPDATE, however much was written.
    EXPECT_EQ("", host::the_display()->clipboard());
    EXPECT_EQ(0, write("\0"s));
    request.io_Command = CMD_UPDATE;
    EXPECT_EQ(0, DoIO(&request));
    EXPECT_EQ("Züric", host::the_display()->clipboard());
}

TEST_F(clipboard, reads_the_hosts_text_as_a_clip)
{
    host::the_display()->set_clipboard("Zürich");
    EXPECT_EQ(
        "FORM\0\0\0\x12"
        "FTXT"s,
        read(12));
    // Without a buffer, a read only moves on: here over the 8 bytes of the CHRS chunk's head, up
    // to the text.
    request.io_Data = nullptr;
    request.io_Length = 8;
    EXPECT_EQ(0, DoIO(&request));
    // Six letters of one byte each, where the host's UTF-8 has seven bytes. The next read finds
    // the end.
    EXPECT_EQ("Z\xFCrich", read(100));
    EXPECT_EQ("", read(100));
}

TEST_F(clipboard, refuses_what_is_no_text)
{
    host::the_display()->set_clipboard("before");
    write(
        "FORM\0\0\0\4"
        "ILBM"s);
    request.io_Command = CMD_UPDATE;
    // The refusal comes with the update, and the host keeps the text it had.
    EXPECT_NE(0, DoIO(&request));
    EXPECT_EQ("before", host::the_display()->clipboard());
}
