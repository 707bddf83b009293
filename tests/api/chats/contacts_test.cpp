/*
 * Checks the parsers that fill a peer cache from the contacts, from a search and from a resolved
 * name. Each test writes an answer as text, has it parsed into a cache and compares the labels in
 * their order, then the counters. One cache serves several answers, so each parse must replace
 * what the last one left.
 */
#include "tg_contacts.hpp"

#include <memory>

#include "test_answer.hpp"

using status = tg_mtproto_tl_status;

namespace {

using parser = tg_mtproto_tl_status (*)(const tg_mtproto_rpc_result&, tg_peer_cache&);

// The entries' labels.
std::string parsed(parser parse, const std::string& answer, tg_peer_cache& cache)
{
    EXPECT_EQ(status::ok, parse(test_answer(answer), cache)) << answer;
    std::string labels;
    // Every label is followed by a space, the last one too, which is why the expected texts end
    // with one.
    for (const tg_peer_cache_entry& entry : cache.entries())
        labels += std::string(entry.label()) + " ";
    return labels;
}

std::string user(int id, const std::string& name)
{
    return "user(id: " + std::to_string(id) + ", access_hash: 5, first_name: \"" + name + "\")";
}

std::string contacts(const std::vector<std::string>& names)
{
    // Two users come before the named ones, oneself and one without an access hash. Neither may
    // appear among the contacts.
    std::string list;
    std::string users =
        "user(id: 900, self: true, access_hash: 1, first_name: \"Me\"), user(id: 901, first_name: "
        "\"Stranger\")";
    for (std::size_t i = 0; i < names.size(); ++i) {
        list += (i > 0 ? ", " : "") + std::string("contact(user_id: 1, mutual: true)");
        users += ", " + user(static_cast<int>(i) + 1, names[i]);
    }
    return "contacts.contacts(contacts: [" + list + "], saved_count: 3, users: [" + users + "])";
}

}  // namespace

TEST(contacts, come_by_name)
{
    const auto cache = std::make_unique<tg_peer_cache>();
    const parser parse = tg_mtproto_parse_contacts_peer_cache;
    // Upper and lower case count as the same in sorting; by plain byte values bob would also come
    // after Alice, but Zoe before bob.
    EXPECT_EQ("Alice bob carol ", parsed(parse, contacts({"bob", "Alice", "carol"}), *cache));
    EXPECT_EQ(3U, cache->total_dialogs);
    EXPECT_EQ(3U, cache->users);
    EXPECT_FALSE(cache->full);
    EXPECT_TRUE(cache->entries()[0].input_peer().access_hash);
    parsed(parse, contacts({"same", "Same"}), *cache);
    // Names that differ only in case keep the order of the answer. By bytes, Same would be first.
    EXPECT_EQ("same", cache->entries()[0].title);

    // 129 names, one more than the cache takes. It is the last by name that must be left out, not
    // the last in the answer: z is missing at first, but with A in its place n227 is. The total
    // still says 129.
    std::vector<std::string> names;
    for (int i = 0; i < 128; ++i)
        names.push_back("n" + std::to_string(100 + i));
    names.push_back("z");
    const std::string without_last = parsed(parse, contacts(names), *cache);
    EXPECT_TRUE(without_last.ends_with("n227 "));
    EXPECT_TRUE(cache->full);
    EXPECT_EQ(129U, cache->total_dialogs);
    names.back() = "A";
    const std::string with_first = parsed(parse, contacts(names), *cache);
    EXPECT_TRUE(with_first.starts_with("A n100 ") && with_first.ends_with("n226 "));

    // An unchanged list is a success without entries, so the names of the parse before are gone.
    EXPECT_EQ("", parsed(parse, "contacts.contactsNotModified()", *cache));
    EXPECT_EQ(status::invalid_data, parse(test_answer("userEmpty()"), *cache));
}

TEST(found_peers, are_those_whom_the_answer_names)
{
    const auto cache = std::make_unique<tg_peer_cache>();
    // The answers below share these chats and users. Those that an answer doesn't point to, such
    // as Other, must stay out of the cache.
    const std::string rest =
        "chats: [channel(id: 9, title: \"News\", photo: chatPhotoEmpty()), channel(id: 10, title: "
        "\"Other\", photo: chatPhotoEmpty()), channelForbidden(id: 11, access_hash: 6, title: \"Shut\")], users: [" +
        user(7, "Ann") + ", " + user(8, "Bob") + "])";
    // The own results come before the others, and channel 9, which is in both, is shown once. The
    // closed channel is listed as well.
    EXPECT_EQ("News Ann Shut ",
              parsed(tg_mtproto_parse_contacts_search_peer_cache,
                     "contacts.found(my_results: [peerChannel(channel_id: 9)], results: [peerUser(user_id: "
                     "7), peerChannel(channel_id: 9), peerChannel(channel_id: 11)], " +
                         rest,
                     *cache));
    EXPECT_EQ(1U, cache->users);
    EXPECT_EQ(2U, cache->chats);
    EXPECT_EQ("Bob ", parsed(tg_mtproto_parse_resolved_peer_cache,
                             "contacts.resolvedPeer(peer: peerUser(user_id: 8), " + rest, *cache));
    EXPECT_EQ(1U, cache->total_dialogs);
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_resolved_peer_cache(test_answer("userEmpty()"), *cache));
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_contacts_search_peer_cache(test_answer("userEmpty()"), *cache));
}
