// Whatever the service may send by its schema is read, and ends where it ends.
#include <gtest/gtest.h>

#include <memory>

#include "test_answer.hpp"
#include "test_objects.hpp"
#include "tg_message_list.hpp"
#include "tg_message_parts.hpp"

using status = tg_mtproto_tl_status;

namespace {

// Run time grows with this: the first test reads seven types, so 7 * 400 = 2800 objects, each
// followed by up to 200 cut reads.
constexpr int rounds = 400;

// Reads objects whole, and cut short at any length.
template <class record>
void expect_whole(std::string_view type)
{
    random_objects objects(1);
    for (int round = 0; round < rounds; ++round) {
        const tl::value made = objects.make(type);
        // The four bytes behind the object mark its end. A read that takes too little or too much
        // leaves something other than "next".
        const std::string bytes = tl::encode(made) + "next";
        tg_mtproto_tl_reader in{tg_bytes_of(bytes)};
        // Made anew for the whole read, then used again for the cut ones, which so run over a
        // record that is already filled.
        auto read = std::make_unique<record>();
        EXPECT_EQ(status::ok, tg_mtproto_tl_read(in, *read)) << tl::print(made);
        EXPECT_EQ("next", tg_text_of(in.rest())) << tl::print(made);
        // Below 200 bytes the step is 1 and each length is tried. 1000 bytes give 1000 / 200 + 1 =
        // 6, so that long objects don't cost more reads.
        const std::size_t step = bytes.size() / 200 + 1;
        // The 4 leaves out the marker, so the longest cut still lacks a byte of the object: with
        // 20 bytes of object, lengths run from 0 to 19.
        for (std::size_t length = 0; length + 4 < bytes.size(); length += step) {
            const std::string cut = bytes.substr(0, length);  // so that a read behind it is noticed
            in = {tg_bytes_of(cut)};
            EXPECT_NE(status::ok, tg_mtproto_tl_read(in, *read)) << length << tl::print(made);
        }
    }
}

}  // namespace

TEST(random_objects, are_read_to_their_end)
{
    expect_whole<tg_photo_ref>("Photo");
    expect_whole<tg_document_ref>("Document");
    expect_whole<tg_reply_header>("MessageReplyHeader");
    expect_whole<tg_forward_header>("MessageFwdHeader");
    expect_whole<tg_replies>("MessageReplies");
    expect_whole<tg_message_reactions>("MessageReactions");
    expect_whole<tg_peer>("Peer");
}

TEST(random_messages, are_all_listed)
{
    // One list serves all rounds and the cut answers between them, so comparing ids also shows
    // that nothing is left of an earlier parse.
    const auto list = std::make_unique<tg_message_text_list>();
    random_objects objects(2);
    for (int round = 0; round < rounds; ++round) {
        tl::list messages;
        std::vector<std::uint32_t> ids;
        for (unsigned left = 1 + objects.below(8); left > 0; --left) {
            messages.push_back(objects.make("Message"));
            if (messages.back().name() == "message" && messages.back()["message"].text().empty())
                messages.back().get<tl::object>()->set("message", "words");  // or it has nothing to show
            // An empty message is expected neither among the records nor in the count of skipped
            // ones, which must stay 0.
            if (messages.back().name() != "messageEmpty")
                ids.push_back(static_cast<std::uint32_t>(messages.back()["id"].number()));
        }
        const tl::object answer("messages.messages",
                                {{"messages", messages}, {"users", tl::list{objects.make("User")}}});
        const std::string bytes = tl::encode(answer);
        EXPECT_EQ(status::ok, tg_mtproto_parse_message_text_list(test_answer::of_bytes(bytes), *list));
        std::vector<std::uint32_t> read;
        for (const tg_message_record& message : list->records())
            read.push_back(message.id);
        ASSERT_EQ(ids, read) << tl::print(answer);
        EXPECT_EQ(0U, list->skipped);
        // Cuts start behind the constructor's four bytes. Their status is dropped: the parser only
        // has to get through them.
        const std::size_t step = bytes.size() / 50 + 1;
        for (std::size_t length = 4; length < bytes.size(); length += step)
            (void)tg_mtproto_parse_message_text_list(test_answer::of_bytes(bytes.substr(0, length)), *list);
    }
}
