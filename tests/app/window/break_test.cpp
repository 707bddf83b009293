// Ctrl-C while the window waits for an answer of its user.
#include <string>

#include "own_desk.hpp"

namespace {

using ctrl_c = own_desk;

}  // namespace

TEST_F(ctrl_c, cancels_what_is_asked_and_ends_the_window)
{
    const std::string about_otto = "wait 30\nmove You: Yes, in the box\nright-click You: Yes, in the box\n";
    const std::string change_name = "click Contact...\nanswer Rename...\nwait\ntype x\nkey return\nwait\n";
    for (const std::string& question : {
             std::string("menu Sorvane About...\nsee Sorvane"),
             about_otto + "click Block...\nsee Block this person",
             std::string("menu Chats Create poll...\nsee Answer 1"),
             about_otto + change_name + "see Last name",
         }) {
        SCOPED_TRACE(question);
        // Where that isn't enough, the script's end says so.
        play(question + "\nbreak\n");
        for (const std::string& call : datacentre.calls())
            EXPECT_FALSE(call.starts_with("contacts.")) << call;
    }
}
