/*
 * Checks the text file that lists the account's chats: how a saved cache looks and reads back, how
 * a chat is found, moved, added or merged, and that a full or unreadable file stays untouched.
 * Tests fill the shared `cache` through the helpers or write the lines by hand, then call a
 * function and look at the result. Loading replaces what `cache` holds, so order() also brings it
 * up to date for the checks that come after it.
 */
#include "tg_peer_cache_file.hpp"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "test_drawer.hpp"
#include "tg_guard.hpp"

namespace fs = std::filesystem;

namespace {

constexpr const char* file = "peers.txt";

tg_peer_cache cache;

tg_peer_cache_entry channel(std::uint64_t id, std::string_view title)
{
    tg_peer_cache_entry entry;
    entry.peer = {tg_peer_kind::channel, id};
    // The hash follows from the id, which makes it easy to foretell in the file: id 8 gives
    // 0xa008.
    entry.access_hash = 0xA000 + id;
    entry.title = title;
    return entry;
}

// Needs a free place among the 128 of the list. The totals depend on the entries, so recount() has
// to follow each change.
void put(const tg_peer_cache_entry& entry)
{
    cache.entry_list[cache.count++] = entry;
    cache.recount();
}

void save(std::initializer_list<std::string_view> titles)
{
    cache.clear();
    for (const std::string_view title : titles)
        put(channel(cache.count + 1, title));
    // ASSERT leaves this function alone: the calling test goes on even if the file wasn't saved.
    ASSERT_TRUE(tg_mtproto_save_peer_cache_file(file, cache, stderr, "test"));
}

// The titles in the file's order.
std::string order()
{
    std::string titles;
    (void)tg_mtproto_load_peer_cache_file(file, cache);
    for (const tg_peer_cache_entry& each : cache.entries())
        titles += each.title;
    return titles;
}

std::string numbered_lines(std::uint32_t count)
{
    std::string text;
    // The number is written in decimal but read as hexadecimal, so chat 10 has the id 0x10, which
    // is 16. The ids still differ from one another. The lines are loaded without a header.
    for (std::uint32_t i = 1; i <= count; ++i)
        text += "peer " + std::to_string(i) + " type chat id 0x" + std::to_string(i) +
                " access_hash - top 0 unread 0 self no bot no username - title -\n";
    return text;
}

struct peer_cache_file : testing::Test {
    const test_drawer drawer;
};

}  // namespace

TEST_F(peer_cache_file, has_a_line_for_each_chat_that_reads_back)
{
    cache.clear();
    cache.total_dialogs = 7;
    tg_peer_cache_entry self;
    self.peer = {tg_peer_kind::user, 5};
    self.self = true;
    self.title = "Me Myself";
    put(self);
    // 0x123456789 + 0xA000 gives the hash 0x123460789 seen in the file. Control characters are
    // replaced when the title is written, \x1c by * and the tab by a blank. The word "title"
    // within the title must not be taken for the field's name when the line is read.
    tg_peer_cache_entry news = channel(0x123456789,
                                       "\x1c"
                                       "News\x1c\tand title x");
    news.username = "news";
    news.top_message = 3;
    news.unread = 4;
    news.kind = tg_chat_kind::group;
    put(news);
    tg_peer_cache_entry stranger;
    stranger.peer = {tg_peer_kind::user, 6};
    stranger.access_hash = 7;
    stranger.hash_is_min = true;  // good for pictures only
    stranger.bot = true;
    put(stranger);
    // A title that is just a dash is written with a blank after it, which tells it from the dash
    // that stands for no title.
    put(channel(8, "-"));
    ASSERT_TRUE(tg_mtproto_save_peer_cache_file(file, cache, stderr, "test"));
    // The account has a line of its own and isn't among the 3 that are counted, though it takes
    // one of the 4 entries after loading. The stranger's hash 7 isn't written, because it is a min
    // hash.
    EXPECT_EQ(
        "mtproto-peer-cache-v1\n"
        "count 3 total_dialogs 7 users 1 chats 2\n"
        "self id 0x0000000000000005 username - title Me Myself\n"
        "peer 1 type channel id 0x0000000123456789 access_hash 0x0000000123460789 top 3 unread 4 self no bot no "
        "kind group username news title *News* and title x\n"
        "peer 2 type user id 0x0000000000000006 access_hash - top 0 unread 0 self no bot yes username - title -\n"
        "peer 3 type channel id 0x0000000000000008 access_hash 0x000000000000a008 top 0 unread 0 self no bot no "
        "username - title - \n",
        read_file(file));

    ASSERT_TRUE(tg_mtproto_load_peer_cache_file(file, cache));
    ASSERT_EQ(4U, cache.count);
    EXPECT_TRUE(cache.entry_list[0].self);
    EXPECT_EQ(5U, cache.entry_list[0].peer.id);
    const tg_peer_cache_entry& read = cache.entry_list[1];
    EXPECT_EQ(news.peer, read.peer);
    EXPECT_EQ(news.access_hash, read.access_hash);
    EXPECT_EQ(3U, read.top_message);
    EXPECT_EQ(4U, read.unread);
    EXPECT_EQ(tg_chat_kind::group, read.kind);
    EXPECT_EQ("news", read.username.view());
    EXPECT_EQ("*News* and title x", read.title.view());
    EXPECT_FALSE(cache.entry_list[2].access_hash);
    EXPECT_TRUE(cache.entry_list[2].bot);
    EXPECT_TRUE(cache.entry_list[2].label().empty());
    EXPECT_EQ("-", cache.entry_list[3].label());
}

TEST_F(peer_cache_file, finds_one_chat_by_its_number_or_says_what_is_wrong)
{
    // The numbers start at 3, so a chat is found by the number on its line and not by its place.
    // Chats 3 and 4 share the id 0x1f and differ in type.
    write_file(file,
               "self username me title -\n"
               "peer 3 type user id 0x1f access_hash - top 0 unread 0 self no bot no username - title -\n"
               "peer 4 type channel id 0x1f access_hash 0x2a top 0 unread 0 self no bot no username news title -\n"
               "peer 5 type planet id 0x1 access_hash - top 0 unread 0 self no bot no username - title Mars\n"
               "peer 6 type chat\n"
               "peer 7 type chat id 0xab access_hash - top 0 unread 0 self no bot no kind other username - title Us\n");
    // 0, 7x and the empty key can't be numbers of chats, while 8 could be one and isn't listed.
    const struct {
        std::string_view key, complaint;
    } cases[] = {
        {"3", "peer-cache-access-hash-missing"}, {"5", "peer-cache-type-unsupported"},
        {"6", "peer-cache-parse-failed"},        {"8", "peer-cache-index-not-found"},
        {"0", "invalid-peer-cache-arguments"},   {"7x", "invalid-peer-cache-arguments"},
        {"", "invalid-peer-cache-arguments"},
    };
    captured_stream log;
    tg_input_peer peer;
    for (const auto& c : cases) {
        EXPECT_FALSE(tg_mtproto_load_peer_cache_peer(file, c.key, peer, log, "label"));
        EXPECT_EQ("label: " + std::string(c.complaint) + "\n", log.take()) << c.key;
    }
    EXPECT_FALSE(tg_mtproto_load_peer_cache_peer("missing", "3", peer, log, "label"));
    EXPECT_EQ("label: peer-cache-open-failed\n", log.take());

    EXPECT_TRUE(tg_mtproto_load_peer_cache_peer(file, "4", peer, log, "label"));
    EXPECT_EQ((tg_peer{tg_peer_kind::channel, 0x1F}), peer);
    EXPECT_EQ(0x2AU, peer.access_hash);
    // This type needs no access hash, unlike user 3, and the unknown kind "other" is no obstacle.
    EXPECT_TRUE(tg_mtproto_load_peer_cache_peer(file, "7", peer, log, "label"));
    EXPECT_TRUE(tg_mtproto_load_peer_cache_peer(file, "self", peer, log, "label"));
    EXPECT_EQ(tg_peer_kind::self, peer.kind);

    tg_peer_label label;
    // A label can be had without a usable peer: 5 has an unsupported type and still gives "Mars".
    // 3 has neither a title nor a username, so there is nothing to return.
    EXPECT_TRUE(tg_mtproto_load_peer_cache_label(file, "5", label));
    EXPECT_EQ("Mars", label.view());
    EXPECT_FALSE(tg_mtproto_load_peer_cache_label(file, "3", label));
    EXPECT_TRUE(tg_mtproto_load_peer_cache_label(file, "self", label));
    EXPECT_EQ("Saved Messages", label.view());
    EXPECT_TRUE(tg_mtproto_load_self_cache_label(file, label));
    EXPECT_EQ("me", label.view());

    // A person may have the channel's id.
    tg_numbered_peer found;
    EXPECT_TRUE(tg_mtproto_peer_cache_find_by_id(file, {tg_peer_kind::channel, 0x1F}, found));
    EXPECT_EQ(4U, found.number);
    EXPECT_EQ("news", found.label.view());
    EXPECT_FALSE(tg_mtproto_peer_cache_find_by_id(file, {tg_peer_kind::chat, 0x1F}, found));
}

TEST_F(peer_cache_file, moves_a_chat_past_the_others)
{
    save({"a", "b", "c", "d", "e", "f"});
    // Numbers count from 1, and the second one is the place where the chat ends up: e goes from 5
    // to 2, then a from 1 to 6. The chats between close the gap.
    EXPECT_TRUE(tg_mtproto_peer_cache_reorder_public_index(file, 5, 2, nullptr));
    EXPECT_EQ("aebcdf", order());
    EXPECT_TRUE(tg_mtproto_peer_cache_reorder_public_index(file, 1, 6, nullptr));
    EXPECT_EQ("ebcdfa", order());
    EXPECT_FALSE(tg_mtproto_peer_cache_reorder_public_index(file, 1, 7, nullptr));
    captured_stream out;
    EXPECT_FALSE(tg_mtproto_peer_cache_reorder_public_index("missing", 1, 2, out));
    EXPECT_EQ("No cached chats to reorder.\n", out.take());
    EXPECT_FALSE(std::filesystem::exists("missing"));
}

TEST_F(peer_cache_file, takes_over_what_is_new_and_keeps_what_it_was_not_told_again)
{
    save({"a", "b"});
    const auto add = [](tg_peer_cache_entry entry) {
        tg_numbered_peer added;
        return tg_mtproto_peer_cache_add_selected(file, entry, added, stderr)
                   ? std::to_string(added.number) + " " + added.label.c_str()
                   : "refused";
    };
    tg_peer_cache_entry known = channel(2, "");
    known.access_hash = 99;
    known.kind = tg_chat_kind::group;
    // An empty title or an unknown kind means that nothing was told, so "b" and the group stay,
    // while the new hash 99 replaces the old one. The checks on `cache` rely on order() having
    // loaded the file just before.
    EXPECT_EQ("2 b", add(known));
    known.kind = tg_chat_kind::unknown;
    EXPECT_EQ("2 b", add(known));
    EXPECT_EQ("3 c", add(channel(3, "c")));
    EXPECT_EQ("abc", order());
    EXPECT_EQ(99U, cache.entry_list[1].access_hash);
    EXPECT_EQ(tg_chat_kind::group, cache.entry_list[1].kind);
    // A min hash is refused even for a chat that is listed, as it would take the place of a good
    // one.
    known.hash_is_min = true;
    EXPECT_EQ("refused", add(known));

    // There is one entry for the account, whose id older versions didn't store.
    write_file(file, "self username me title Me\n" + numbered_lines(127));
    // One account and 127 chats fill the 128 places. The merge can therefore succeed only by
    // finding the account's entry again, as there is no room for a second one.
    ASSERT_TRUE(tg_mtproto_load_peer_cache_file(file, cache));
    static tg_peer_cache fresh;
    // `self` refers into `fresh`, so the id that is set further down is what the second merge
    // gets.
    tg_peer_cache_entry& self = fresh.entry_list[fresh.count++];
    self.peer = {tg_peer_kind::user, 5};
    self.self = true;
    EXPECT_TRUE(tg_mtproto_merge_peer_cache(cache, fresh));
    EXPECT_EQ(5U, cache.entry_list[0].peer.id);
    EXPECT_EQ("Me", cache.entry_list[0].title.view());
    // And it stays that one, whoever else adds chats.
    self.peer.id = 6;
    EXPECT_TRUE(tg_mtproto_merge_peer_cache(cache, fresh));
    EXPECT_EQ(5U, cache.entry_list[0].peer.id);
    EXPECT_EQ(1, std::ranges::count_if(cache.entries(), &tg_peer_cache_entry::self));
}

TEST_F(peer_cache_file, that_cannot_be_read_stays_as_it_was)
{
    write_file("peers", "written by somebody else");
    fs::permissions("peers", fs::perms::none);
    fs::permissions(".", fs::perms::all);
    {
        constexpr uid_t nobody = 65534;
        const uid_t me = geteuid();
        // Root can read a file whatever its permissions say, so the test goes on as another user
        // then. The directory is open to everybody, which leaves the unreadable file itself as the
        // reason to refuse.
        ASSERT_TRUE(me != 0 || seteuid(nobody) == 0);
        // `change` is declared later and destroyed earlier, still under the other user's id. The
        // old id has to be back before the permissions are changed below.
        const tg_at_scope_end back([me] { EXPECT_EQ(0, seteuid(me)); });
        tg_peer_cache_change change("peers", {nullptr, ""});
        EXPECT_FALSE(change);
        EXPECT_FALSE(change.save());
    }
    fs::permissions("peers", fs::perms::owner_read);
    EXPECT_EQ("written by somebody else", read_file("peers"));
}

TEST_F(peer_cache_file, that_is_full_stays_as_it_was)
{
    const std::string full = numbered_lines(130);
    // 130 chats for 128 places: saving what was loaded would lose two of them. So adding is
    // refused, and the file must stay the same to the byte.
    write_file(file, full);
    ASSERT_TRUE(tg_mtproto_load_peer_cache_file(file, cache));
    EXPECT_EQ(128U, cache.count);
    EXPECT_TRUE(cache.full);
    tg_numbered_peer added;
    EXPECT_FALSE(tg_mtproto_peer_cache_add_selected(file, channel(1000, "new"), added, stderr));
    EXPECT_EQ(full, read_file(file));
    ASSERT_TRUE(tg_mtproto_save_peer_cache_file("again", cache, stderr, "test"));
    EXPECT_TRUE(read_file("again").ends_with("title -\ntruncated yes\n"));
}
