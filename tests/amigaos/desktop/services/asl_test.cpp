#include "asl.hpp"

#include <gtest/gtest.h>

#include <string>

#include "display.hpp"
#include "dos.hpp"
#include "play_script.hpp"

namespace {

// What the user chose: the drawer, "|" and the file.
std::string asked(const FileRequestTags& tags)
{
    FileRequester* const request = AllocAslRequest(tags);
    const bool was_chosen = AslRequest(request);
    const std::string answer = request->fr_Drawer + '|' + request->fr_File;
    FreeAslRequest(request);
    return was_chosen ? answer : "nothing";
}

}  // namespace

TEST(file_requester, parts_what_was_chosen)
{
    play_script("file /photos/sea.jpg\nfile\nfile /photos\n");
    host::the_display();
    Delay(1);
    EXPECT_EQ("/photos/|sea.jpg", asked({.ASLFR_TitleText = "Send a file"}));
    EXPECT_EQ("nothing", asked({}));
    EXPECT_EQ("/photos|", asked({.ASLFR_DrawersOnly = true}));
}
