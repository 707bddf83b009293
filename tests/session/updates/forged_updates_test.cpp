// Whoever writes messages also chooses bytes in them, and may choose what looks like news from Telegram.
#include <gtest/gtest.h>

#include <memory>

#include "test_drawer.hpp"
#include "test_objects.hpp"
#include "tg_notify.hpp"
#include "tg_session_updates.hpp"
#include "tl_codec.hpp"

namespace {

// An update of each kind.
std::vector<std::string> all_updates()
{
    // A fixed seed, so each run makes the same updates and a failure can be repeated.
    random_objects objects(1);
    std::vector<std::string> all;
    // make() goes by name. Where several definitions share a name, just the one that find()
    // returns is taken, so that none is made twice.
    for (const auto& [id, each] : tl::telegram().all())
        if (!each.is_method && each.result.name == "Update" && tl::telegram().find(each.name) == &each)
            all.push_back(tl::encode(objects.make(each.name)));
    return all;
}

// A session that hears of things, and what it has noted.
class listener {
public:
    // Marks the session open by hand, with user 7 as the open chat, so updates are taken in
    // without a login.
    listener()
    {
        session->is_open = true;
        session->open.chat = {{tg_peer_kind::user, 7}, 1};
    }

    void hear(const std::string& message) { tg_session_hear(*session, tg_bytes_of(message)); }

    // Call it once a round: take() and take_changes() empty what they read, and a second call
    // would give other notes. It is const only because the session is reached through a pointer.
    std::string notes() const
    {
        tg_session_news& news = session->news;
        std::string all;
        // Writes each value as a number and a blank. Texts go in by length alone, which is the
        // same for both listeners, as their bytes may differ.
        const auto add = [&all](const auto&... values) { ((all += std::to_string(values) + ' '), ...); };
        for (const tg_chat_notify_slot& each : news.unheard.all())
            add(each.peer.id, each.message_id);
        for (const tg_message_record& each : news.edits.items())
            add(each.id, each.text.size());
        for (const tg_message_place& each : news.deletions)
            add(each.channel_id, each.id);
        for (const tg_changed_reactions& each : news.reactions.items())
            add(each.chat.id, each.message_id, each.reactions.count);
        for (const tg_peer& each : news.read_elsewhere.items())
            add(each.id);
        for (const tg_peer& each : session->chats.unread.changed.take())
            add(each.id, session->chats.unread.in(each));
        for (const tg_changed_status& each : news.statuses.items())
            add(each.user_id, each.status.time);
        for (const tg_archive_move& each : news.archive_moves.items())
            add(each.chat.id, each.archived);
        for (const tg_web_page& each : news.pages.items())
            add(each.id);
        for (const std::uint64_t each : news.polls.items())
            add(each);
        for (const tg_draft& each : session->drafts.all())
            add(each.chat.id, each.topic, each.text.shown().size());
        add(news.read_by_others ? news.read_by_others->max_id : 0, news.typing.has_value(),
            session->last_messages.take_changes(), session->notify_settings.mute_changes);
        for (const tg_planned_reading& each : session->readings.all())
            add(each.is_due());
        return all;
    }
    // Clears the news and planned readings. Drafts and unread counts stay, so a difference there
    // would still show in later rounds.
    void forget()
    {
        session->news = {};
        session->readings = {};
    }

private:
    // The driver refers to the state and the session to the driver, so they have to be declared in
    // this order.
    std::unique_ptr<tg_gui_state> state_ = std::make_unique<tg_gui_state>();
    tg_gui_chat_driver driver_{*state_};
    std::unique_ptr<tg_session> session = std::make_unique<tg_session>(driver_, &driver_);
};

}  // namespace

// The same updates twice: strangers have put whole updates into one's bytes, and nothing into the other's.
TEST(forged_updates, have_no_effect)
{
    const test_drawer drawer;
    listener honest;
    listener deceived;
    // Both start from the same seed and must draw alike: the same kinds of update in the same
    // order, with nothing but the hidden bytes to tell them apart.
    random_objects plain(5);
    random_objects forged(5);
    forged.hidden = all_updates();
    plain.hidden.clear();
    // Zeros of the same number and lengths as the forged entries. Other lengths would change the
    // notes and the messages for reasons that have nothing to do with forging.
    for (const std::string& each : forged.hidden)
        plain.hidden.emplace_back(each.size(), '\0');
    const auto message = [](random_objects& objects) {
        tl::list updates;
        for (unsigned left = 1 + objects.below(3); left > 0; --left)
            updates.push_back(objects.make(objects.below(2) == 0 ? "Update" : "updateNewMessage", 5));
        return tl::encode(tl::object("updates", {{"updates", updates}, {"users", tl::list{objects.make("User")}}}));
    };
    int with_bytes = 0;
    for (int round = 0; round < 5000; ++round) {
        const std::string truth = message(plain);
        const std::string trick = message(forged);
        // Counts the rounds in which hidden bytes really got into the message. In the others the
        // two are equal and prove nothing.
        with_bytes += truth == trick ? 0 : 1;
        honest.hear(truth);
        deceived.hear(trick);
        ASSERT_EQ(honest.notes(), deceived.notes()) << round;
        honest.forget();
        deceived.forget();
    }
    // Guards against a test that passes because hardly anything was forged: more than 300 of the
    // 5000 rounds must differ.
    EXPECT_GT(with_bytes, 300);
}
