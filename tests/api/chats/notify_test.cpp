/*
 * Checks the store of notification settings that is kept per peer. Settings get in by three ways:
 * an update that names its peer, a settings object kept for a given peer, and a mute time set
 * directly. The first two replace all that was known of the peer, while the last changes the mute
 * time alone. A counter tells when mute times have changed.
 */
#include "tg_notify.hpp"

#include "test_answer.hpp"

using status = tg_mtproto_tl_status;

namespace {

constexpr tg_peer ann{tg_peer_kind::user, 7};

class notify_settings : public testing::Test {
protected:
    // The reader starts at 4, behind the id of the update, because the function under test expects
    // the reader to stand at the first field.
    status tell_update(const std::string& peer, const std::string& settings)
    {
        const std::string bytes = tl::encode(tl::parse("updateNotifySettings(peer: " + peer +
                                                       ", notify_settings: peerNotifySettings(" + settings + "))"));
        tg_mtproto_tl_reader in{tg_bytes_of(bytes), 4};
        return tg_mtproto_read_update_notify_settings(known, in);
    }

    tg_known_notify_settings known;
};

}  // namespace

TEST_F(notify_settings, are_kept_by_peer)
{
    EXPECT_FALSE(tg_mtproto_peer_notify_get(known, ann));
    const std::uint32_t before = tg_mtproto_peer_notify_mute_changes(known);
    const std::string all =
        "show_previews: true, silent: true, mute_until: 50, ios_sound: notificationSoundDefault(), android_sound: "
        "notificationSoundLocal(title: \"t\", data: \"d\"), other_sound: notificationSoundRingtone(id: 5), "
        "stories_muted: true, stories_hide_sender: false, stories_ios_sound: notificationSoundNone()";
    // The same update is told twice, but the counter may rise only once, as the second changes
    // nothing.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(status::ok, tell_update("notifyPeer(peer: peerUser(user_id: 7))", all));
    EXPECT_EQ(before + 1, tg_mtproto_peer_notify_mute_changes(known));
    EXPECT_EQ(50U, tg_mtproto_peer_notify_get(known, ann)->mute_until);
    EXPECT_TRUE(tg_mtproto_peer_notify_get(known, ann)->silent);
    // The number alone doesn't make a peer: chat 7 is not user 7.
    EXPECT_FALSE(tg_mtproto_peer_notify_get(known, {tg_peer_kind::chat, 7}));
    EXPECT_FALSE(tg_mtproto_peer_notify_get(known, {}));

    tg_mtproto_peer_notify_set_mute(known, ann, 60);
    EXPECT_TRUE(tg_mtproto_peer_notify_get(known, ann)->silent);
    EXPECT_EQ(before + 2, tg_mtproto_peer_notify_mute_changes(known));
    EXPECT_EQ(status::ok, tg_mtproto_peer_notify_keep(known, test_answer("peerNotifySettings()"), ann));
    // Settings without fields clear both the mute time of 60 and the silent flag that the first
    // update had set.
    EXPECT_EQ(0U, tg_mtproto_peer_notify_get(known, ann)->mute_until);
    EXPECT_FALSE(tg_mtproto_peer_notify_get(known, ann)->silent);
}

TEST_F(notify_settings, are_kept_only_when_they_are_whole)
{
    // notifyUsers names no single peer, so there is nothing to keep the settings under.
    EXPECT_EQ(status::invalid_data, tell_update("notifyUsers()", "mute_until: 50"));
    EXPECT_EQ(status::invalid_data, tg_mtproto_peer_notify_keep(known, test_answer("userEmpty()"), ann));
    std::string bytes =
        tl::encode(tl::parse("peerNotifySettings(mute_until: 50, other_sound: notificationSoundDefault())"));
    // The sound is the last object and consists of its 4-byte id alone, so taking 4 bytes off cuts
    // exactly there. The mute time before it is complete, yet it must not be kept.
    const test_answer cut = test_answer::of_bytes(bytes.substr(0, bytes.size() - 4));
    EXPECT_EQ(status::truncated, tg_mtproto_peer_notify_keep(known, cut, ann));
    bytes.replace(bytes.size() - 4, 4, "new!");
    EXPECT_EQ(status::invalid_data, tg_mtproto_peer_notify_keep(known, test_answer::of_bytes(bytes), ann));
    EXPECT_FALSE(tg_mtproto_peer_notify_get(known, ann));
}

TEST_F(notify_settings, have_room_for_everybody)
{
    // More peers than the store may hold at once. Only peers that were set just before are looked
    // up, so older ones may have made room for them.
    for (std::uint64_t id = 1; id <= 1500; ++id)
        tg_mtproto_peer_notify_set_mute(known, {tg_peer_kind::channel, id}, 9);
    tg_mtproto_peer_notify_set_mute(known, ann, 9);
    EXPECT_EQ(9U, tg_mtproto_peer_notify_get(known, ann)->mute_until);
    tg_mtproto_peer_notify_set_mute(known, {tg_peer_kind::channel, 128}, 10);
    EXPECT_EQ(10U, tg_mtproto_peer_notify_get(known, {tg_peer_kind::channel, 128})->mute_until);
}
