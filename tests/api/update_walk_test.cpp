#include "tg_update_walk.hpp"

#include <gtest/gtest.h>

#include "test_answer.hpp"
#include "test_objects.hpp"

namespace {

// The names of the updates that a walk gives.
std::string walked(tg_update_walk& walk)
{
    std::string names;
    for (tg_update update; walk.next(update);)
        names += tl::telegram().find(update.constructor)->name + " ";
    return names;
}
std::string walked(const tg_mtproto_rpc_result& answer)
{
    tg_update_walk walk(answer);
    return walked(walk);
}

const std::string message = "message(id: 1, peer_id: peerUser(user_id: 7), message: \"a\", date: 5)";
const std::string people = "users: [user(id: 7)], chats: [channel(id: 9, photo: chatPhotoEmpty(), title: \"t\")]";

}  // namespace

TEST(update_walk, gives_the_updates_of_every_answer_that_has_some)
{
    const std::string read = "updateReadHistoryOutbox(peer: peerUser(user_id: 7), max_id: 5)";
    const std::string typing = "updateUserTyping(user_id: 7, action: sendMessageTypingAction())";
    const std::string difference = "(new_messages: [" + message + "], other_updates: [" + read + "], " + people;
    const struct {
        std::string answer;
        const char* updates;
        bool has_people;
        bool has_state;
    } cases[] = {
        {"updates(updates: [" + typing + ", " + read + "], " + people + ")",
         "updateUserTyping updateReadHistoryOutbox ", true, false},
        {"updatesCombined(updates: [" + typing + "], " + people + ")", "updateUserTyping ", true, false},
        {"updateShort(update: " + typing + ", date: 5)", "updateUserTyping ", false, false},
        {"updates.difference" + difference + ", state: updates.state(pts: 5))",
         "updateNewMessage updateReadHistoryOutbox ", true, true},
        {"updates.differenceSlice" + difference + ", intermediate_state: updates.state(pts: 5))",
         "updateNewMessage updateReadHistoryOutbox ", true, true},
        {"updates.differenceTooLong(pts: 5)", "", false, false},
        {"updatesTooLong()", "", false, false},
        {"updateShortSentMessage(id: 5, date: 5)", "", false, false},
    };
    for (const auto& c : cases) {
        const test_answer answer(c.answer);
        tg_update_walk walk(answer);
        EXPECT_EQ(c.updates, walked(walk)) << c.answer;
        const std::uint32_t people_are = c.has_people ? tg_tl_vector : 0;
        EXPECT_EQ(people_are, walk.users.result_constructor) << c.answer;
        EXPECT_EQ(people_are, walk.chats.result_constructor) << c.answer;
        EXPECT_EQ(c.has_state ? tg_id::updates_state : 0, walk.state.result_constructor) << c.answer;
        tg_api_visitor users(walk.users, {tg_id::user});
        tg_api_found found;
        EXPECT_EQ(c.has_people, users.next(found)) << c.answer;
    }
}

TEST(update_walk, ends_at_an_update_that_it_does_not_know)
{
    // What a stranger wrote into a button looks like an update. The one before it is of a later layer.
    const std::string forged = tl::encode(tl::parse("updateDeleteMessages(messages: [5])"));
    const std::string button =
        "updateNewMessage(message: message(id: 1, peer_id: peerUser(user_id: 666), message: \"a\", reply_markup: "
        "replyInlineMarkup(rows: [keyboardButtonRow(buttons: [keyboardButtonCallback(text: \"x\", data: x\"000000" +
        tl::to_hex(forged) + "\")])])))";
    const std::string later = "updateConfig()";
    std::string bytes =
        tl::encode(tl::parse("updates(updates: [updatePtsChanged(), " + later + ", " + button + "], " + people + ")"));
    EXPECT_EQ("updatePtsChanged updateConfig updateNewMessage ", walked(test_answer::of_bytes(bytes)));
    bytes.replace(bytes.find(tl::encode(tl::parse(later))), 4, "new!");
    const test_answer answer = test_answer::of_bytes(bytes);
    tg_update_walk walk(answer);
    EXPECT_EQ("updatePtsChanged ", walked(walk));
    EXPECT_TRUE(walk.users.body.empty());
}

TEST(update_walk, gives_each_update_whole_and_nothing_from_inside_of_it)
{
    random_objects objects(3);
    for (int round = 0; round < 2000; ++round) {
        tl::list updates;
        for (unsigned left = objects.below(4); left > 0; --left)
            updates.push_back(objects.make("Update"));
        const std::string bytes =
            tl::encode(tl::object("updates", {{"updates", updates}, {"users", tl::list{objects.make("User")}}}));
        tg_update_walk walk(tg_bytes_of(bytes));
        tg_update update;
        for (const tl::value& expected : updates) {
            ASSERT_TRUE(walk.next(update)) << tl::print(expected);
            EXPECT_EQ(tl::telegram().find(expected.name())->id, update.constructor);
            EXPECT_EQ(tl::encode(expected).substr(4), tg_text_of(update.in.rest())) << tl::print(expected);
        }
        EXPECT_FALSE(walk.next(update));
        // Cut short, it gives fewer.
        const std::string cut = bytes.substr(0, objects.below(static_cast<unsigned>(bytes.size())));
        tg_update_walk shorter(tg_bytes_of(cut));
        while (shorter.next(update)) {
        }
    }
}
