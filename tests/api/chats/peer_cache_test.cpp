/*
 * Checks the cache that collects what answers tell about users and chats, and two small helpers
 * near it: the names of peer kinds and the list of known forums. A test first adds the peers it
 * cares about, then scans the chats and users of an answer, which fills in the entries. Objects
 * marked min tell less than full ones, and much of what is checked is which of their values may
 * replace older ones. Pictures also reach an avatar store that is asked by id alone, without the
 * cache.
 */
#include "tg_peer_cache.hpp"

#include <memory>

#include "test_answer.hpp"
#include "tg_avatar_store.hpp"

namespace {

constexpr tg_peer ann{tg_peer_kind::user, 7};
constexpr tg_peer news{tg_peer_kind::channel, 9};

// tg_peer_cache_add gives null once the cache is full, and its result is used unchecked here, so
// at most 128 peers may be listed.
std::unique_ptr<tg_peer_cache> cache_of(std::initializer_list<tg_peer> listed)
{
    auto cache = std::make_unique<tg_peer_cache>();
    for (const tg_peer& peer : listed)
        tg_peer_cache_add(*cache, peer)->listed = true;
    return cache;
}

// Chats are scanned before users, which decides the order of the entries when new ones are added.
void tell(tg_peer_cache& cache, const std::string& chats, const std::string& users)
{
    const test_answer answer("messages.messages(chats: [" + chats + "], users: [" + users + "])");
    tg_peer_cache_scan_chats(answer, cache);
    tg_peer_cache_scan_users(answer, cache);
}

}  // namespace

TEST(peer_cache, has_each_peer_once_and_room_for_128)
{
    const auto cache = cache_of({});
    for (std::uint64_t id = 1; id <= 128; ++id)
        ASSERT_NE(nullptr, tg_peer_cache_add(*cache, {tg_peer_kind::user, id}));
    EXPECT_FALSE(cache->full);
    EXPECT_EQ(nullptr, tg_peer_cache_add(*cache, {tg_peer_kind::chat, 1}));
    EXPECT_TRUE(cache->full);
    // A peer that is already there is found even in a full cache: id 5 was added fifth and sits at
    // index 4.
    EXPECT_EQ(&cache->entries()[4], tg_peer_cache_add(*cache, {tg_peer_kind::user, 5}));
    cache->clear();
    EXPECT_EQ(nullptr, cache->find({tg_peer_kind::user, 5}));
    EXPECT_EQ(0U, tg_peer_cache_add(*cache, {tg_peer_kind::user, 5})->unread);
}

TEST(peer_cache, completes_only_who_is_listed_unless_all_are_wanted)
{
    // The first two words of the title are parted by a tab, which the label shows as a space.
    const std::string chats =
        "channel(id: 9, title: \"News	of the day\", broadcast: true, photo: "
        "chatPhotoEmpty())";
    const std::string users = R"(user(id: 7, first_name: "Ann", contact: true), user(id: 8, first_name: "Bob"))";
    const auto cache = cache_of({ann, news});
    tell(*cache, chats, users);
    ASSERT_EQ(2U, cache->count);
    EXPECT_EQ("Ann", cache->find(ann)->label());
    EXPECT_EQ(tg_chat_kind::contact, cache->find(ann)->kind);
    EXPECT_EQ("News of the day", cache->find(news)->label());
    EXPECT_EQ(tg_chat_kind::channel, cache->find(news)->kind);

    cache->clear();
    cache->add_new = true;
    tell(*cache, chats, users);
    // With add_new set, the channel comes first, then Ann and Bob, so Bob is at index 2. Without
    // it he was passed over.
    ASSERT_EQ(3U, cache->count);
    EXPECT_EQ("Bob", cache->entries()[2].label());
    EXPECT_TRUE(cache->entries()[2].listed);
}

TEST(peer_cache, asks_with_a_hash_that_is_the_user_s_own)
{
    const auto cache = cache_of({ann, news});
    // Looks at the hash a request would carry, which can be missing although the entry holds one.
    const auto hash = [&](const tg_peer& peer) { return cache->find(peer)->input_peer().access_hash; };
    const std::string channel = "channel(id: 9, photo: chatPhotoEmpty(), title: \"t\", ";
    // The hash of a min object is kept in the entry, but input_peer must not offer it.
    tell(*cache, channel + "min: true, access_hash: 4)", "user(id: 7, min: true, access_hash: 4)");
    EXPECT_EQ(std::nullopt, hash(ann));
    EXPECT_EQ(std::nullopt, hash(news));
    EXPECT_EQ(4U, cache->find(ann)->access_hash);  // enough to fetch a picture
    EXPECT_EQ(tg_chat_kind::unknown, cache->find(ann)->kind);
    tell(*cache, channel + "access_hash: 5)", "user(id: 7, access_hash: 5)");
    EXPECT_EQ(5U, hash(ann));
    EXPECT_EQ(5U, hash(news));
    EXPECT_EQ(tg_chat_kind::group, cache->find(news)->kind);
    // After full objects, min ones may still bring a new name. They must not replace the hash 5 or
    // turn the group into a channel, even with broadcast set.
    tell(*cache, channel + "min: true, broadcast: true, access_hash: 6)",
         "user(id: 7, first_name: \"New\", min: true, access_hash: 6)");
    EXPECT_EQ(5U, hash(ann));
    EXPECT_EQ(5U, hash(news));
    EXPECT_EQ("New", cache->find(ann)->label());
    EXPECT_EQ(tg_chat_kind::person, cache->find(ann)->kind);
    EXPECT_EQ(tg_chat_kind::group, cache->find(news)->kind);
}

TEST(peer_cache, keeps_a_picture_that_is_not_told_again)
{
    const auto cache = cache_of({ann});
    tell(*cache, "", "user(id: 7, photo: userProfilePhoto(photo_id: 5, dc_id: 2, stripped_thumb: \"tiny\"))");
    // An empty picture doesn't erase the one known before. User 8 is not listed, so his picture
    // must not get into the avatar store either.
    tell(*cache, "",
         "user(id: 7, photo: userProfilePhotoEmpty()), user(id: 8, photo: userProfilePhoto(photo_id: 6, "
         "dc_id: 2, stripped_thumb: \"other\"))");
    EXPECT_EQ(5U, cache->find(ann)->photo.id);
    EXPECT_EQ("tiny", tg_text_of(cache->find(ann)->photo.stripped));
    ASSERT_NE(nullptr, tg_mtproto_avatar_lookup(7));
    EXPECT_EQ("tiny", tg_text_of(tg_mtproto_avatar_lookup(7)->stripped));
    EXPECT_EQ(nullptr, tg_mtproto_avatar_lookup(8));

    // Friends see another one than strangers do.
    const std::string public_one = ", photo: userProfilePhoto(photo_id: 6, dc_id: 2, stripped_thumb: \"public\"))";
    // The picture in a min object is ignored unless apply_min_photo says that it may be used.
    tell(*cache, "", "user(id: 7, min: true" + public_one);
    EXPECT_EQ(5U, tg_mtproto_avatar_lookup(7)->id);
    tell(*cache, "", "user(id: 7, min: true, apply_min_photo: true" + public_one);
    EXPECT_EQ(6U, tg_mtproto_avatar_lookup(7)->id);
}

TEST(peer_kind, has_a_name_in_files)
{
    for (const tg_peer_kind kind : {tg_peer_kind::user, tg_peer_kind::chat, tg_peer_kind::channel})
        EXPECT_EQ(kind, tg_mtproto_peer_constructor_from_name(tg_mtproto_peer_constructor_name(kind)));
    EXPECT_STREQ("unknown", tg_mtproto_peer_constructor_name(tg_peer_kind::none));
    EXPECT_EQ(tg_peer_kind::none, tg_mtproto_peer_constructor_from_name("User"));
    // The name given for none reads back as none, like any other word that isn't known. Case
    // matters, as "User" shows.
    EXPECT_EQ(tg_peer_kind::none, tg_mtproto_peer_constructor_from_name("unknown"));
}

TEST(forums, are_the_last_48_that_were_told_of)
{
    tg_known_forums forums;
    // Each call uses a new cache, so only forums remembers anything between calls. An entry whose
    // is_forum has no value leaves the earlier answer as it was.
    const auto tell_of = [&forums](std::uint64_t id, const std::string& flags) {
        const auto cache = cache_of({});
        cache->add_new = true;
        tell(*cache, "channel(id: " + std::to_string(id) + flags + ", photo: chatPhotoEmpty())", "");
        for (const tg_peer_cache_entry& chat : cache->entries())
            if (chat.is_forum)
                tg_mtproto_channel_note_forum(forums, id, *chat.is_forum);
        return tg_mtproto_channel_is_forum(forums, id);
    };
    EXPECT_TRUE(tell_of(1, ", forum: true"));
    // A min channel without the flag says nothing about being a forum, so the answer stays true. A
    // full one without it, as in the next check, means no.
    EXPECT_TRUE(tell_of(1, ", min: true"));
    EXPECT_FALSE(tell_of(1, ""));
    EXPECT_TRUE(tell_of(1, ", min: true, forum: true"));
    // These 48 forums fill the list and push out forum 1, the oldest.
    for (std::uint64_t id = 2; id <= 49; ++id)
        EXPECT_TRUE(tell_of(id, ", forum: true"));
    EXPECT_FALSE(tg_mtproto_channel_is_forum(forums, 1));
    EXPECT_TRUE(tg_mtproto_channel_is_forum(forums, 2));
    EXPECT_FALSE(tell_of(0, ", forum: true"));
}
