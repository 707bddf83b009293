/*
 * Turns news from chats into marks on sidebar rows, a tally of waiting messages, words for a
 * pop-up and requests to ring. on_notification leaves out what the user already sees and finds a
 * title; tg_gui_driver_notify_tell then counts the message and, unless the chat is muted, notes a
 * ring and keeps its words. These steps meet in state.notifications, from which titles, labels and
 * pop-ups are worked out on each call. A ring takes two steps: it is noted when news comes and
 * decided in tg_gui_notify_ring_take_sound, which gives at most one sound a call.
 */
#include "tg_gui_notify.hpp"

#include <algorithm>
#include <ctime>

#include "tg_gui_text.hpp"
#include "tg_locale.hpp"
#include "tg_notify.hpp"
#include "tg_notify_prefs.hpp"

namespace {

// Limits what is shown, not what is counted: the tally keeps its full size.
constexpr std::uint32_t highest_shown = 999;

// Null for a chat without news.
template <class notifications>
auto* find(notifications& news, const tg_peer& chat)
{
    // The result points into the tally itself, so use it before entries are added or removed.
    const auto found = std::ranges::find(news.tally, chat, &tg_gui_notify_tally_entry::peer);
    return found != news.tally.end() ? &*found : nullptr;
}

tg_plain_text<64> name_and_count(const tg_gui_state& state, const char* word)
{
    tg_plain_text<64> text("Sorvane");
    const std::uint32_t total = tg_gui_notify_total(state);
    if (state.notifications.mode == tg_notify_mode::off || total == 0)
        return text;
    tg_plain_text<32> count;
    // A total of 1200 with the word " new" gives " (999 new)". Cutting the word at 8 keeps a long
    // translation from filling the buffer.
    tg_format(count, " (%lu%.8s)", std::min(total, highest_shown), word);
    text.append(count);
    return text;
}

// In groups the sender's name comes first.
tg_display_text<96> words_of(const tg_chat_notify_slot& news)
{
    constexpr std::size_t longest_name = 31;
    tg_display_text<96> words;
    if (news.peer.is_group() && !news.sender_name.empty()) {
        tg_display_text<48> name;
        tg_gui_driver_line_from_utf8(name, news.sender_name);
        // With 31 for the name and 2 for the colon and space, about 63 of the 96 stay for the
        // message.
        words = name.view().substr(0, tg_cut_display::length(name, longest_name));
        words.append(": ");
    }
    tg_display_text<96> text;
    tg_gui_driver_text_from_utf8(text, news.text);
    words.append(text);
    return words;
}

// Several messages of a chat are one piece of news, as long as it waits.
void keep_for_script(tg_gui_notifications& told)
{
    // The chat is taken from last_peer, so the last_ fields must be set before this is called. A
    // waiting entry is overwritten and ends up with the newest title and words.
    const auto waiting = std::ranges::find(told.for_script, told.last_peer, &tg_gui_script_news::chat);
    tg_gui_script_news& news = waiting != told.for_script.end() ? *waiting : told.for_script.emplace_back();
    news = {told.last_peer, told.last_title, told.last_text};
}

// In a forum. Its general topic is the first one.
std::uint32_t topic_of(const tg_chat_notify_slot& news)
{
    return news.topic_id != 0 ? news.topic_id : 1;
}

void tell_unlisted(tg_gui_chat_driver& driver, const tg_chat_notify_slot& news, bool is_muted)
{
    tg_display_text<48> title;
    // Without a source or a title the news is dropped: it isn't counted and doesn't ring either.
    if (driver.source != nullptr && driver.source->title_of(news, title))
        tg_gui_driver_notify_tell(driver.state, news, title, is_muted);
}

}  // namespace

void tg_gui_chat_driver::on_service_notice(std::string_view text)
{
    tg_display_text<2048> notice;
    // Converted before the search, because the stored notices are in this form too.
    tg_gui_driver_text_from_utf8(notice, text);
    // Each try to write where nobody may brings the same one.
    if (std::ranges::find(state.service_notices, notice) == state.service_notices.end())
        state.service_notices.push_back(notice);
}

void tg_gui_chat_driver::on_notification(const tg_chat_notify_slot& news)
{
    if (news.own)
        return;
    const bool is_muted = source != nullptr && source->is_muted(news.peer);
    const tg_gui_chat_row* const open = tg_gui_open_chat_row(state);
    const bool is_open = open != nullptr && open->peer == news.peer;
    // With topic 5 open, news with a topic_id of 0 belongs to topic 1 and isn't here. An
    // open_topic of 0 makes the whole chat count as here.
    const bool is_here = is_open && (state.open_topic == 0 || topic_of(news) == state.open_topic);
    // A forum's topics stand where it would stand itself.
    const bool has_topics = is_open && state.sidebar.shows == tg_gui_list::topics;
    tg_gui_chat_row* const row = has_topics ? state.chats.find({tg_row_kind::topic, news.peer, topic_of(news)})
                                 : state.sidebar.lists_chats() ? state.chats.find(tg_row_of_chat(news.peer))
                                                               : nullptr;
    // The open chat gets its mark too, as long as its newest message isn't in sight.
    if (row != nullptr && !(is_here && tg_gui_sees_newest(state)))
        row->fresh = state.unpainted.all = true;
    // Seen at once, so it is neither counted nor told. While the user is away, news of the open
    // chat goes on to both.
    if (is_here && !state.notifications.away)
        return;
    // Both conditions include is_open, so open can't be null in this branch.
    if (is_here || has_topics)
        tg_gui_driver_notify_tell(state, news, open->title, is_muted);
    else if (row != nullptr)
        tg_gui_driver_notify_tell(state, news, row->title, is_muted);
    else
        tell_unlisted(*this, news, is_muted);
}

void tg_gui_driver_notify_tell(tg_gui_state& state, const tg_chat_notify_slot& news, std::string_view chat_title,
                               bool is_muted)
{
    tg_gui_notifications& told = state.notifications;
    // Counted before the mute is looked at: muted chats add to the totals, but they don't ring and
    // leave the pop-up's words alone.
    tg_gui_notify_count(state, news);
    // Unless is_muted settles it, the chat file is read anew for each piece of news, so a changed
    // choice works at once.
    if (is_muted || tg_notify_override_get(told.chat_file, news.peer.id).rule == tg_notify_override::kind::mute)
        return;
    tg_gui_notify_ring_note(told, news.peer, news.silent, news.own, std::time(nullptr));
    told.last_peer = news.peer;
    told.last_topic = topic_of(news);
    told.last_title = chat_title;
    told.last_text = words_of(news);
    ++told.told;
    keep_for_script(told);
}

void tg_gui_notify_count(tg_gui_state& state, const tg_chat_notify_slot& news)
{
    tg_gui_notifications& told = state.notifications;
    tg_gui_notify_tally_entry* entry = find(told, news.peer);
    if (entry == nullptr)
        entry = &told.tally.emplace_back(news.peer);
    // One piece of news can stand for several messages. With 2 in the tally and a count of 3 there
    // are 5 places; the last one gets the id, the two before it stay blank.
    entry->messages.resize(entry->messages.size() + news.count);
    entry->messages.back() = news.message_id;
    entry->topic = topic_of(news);
}

void tg_gui_notify_seen(tg_gui_state& state, const tg_peer& chat)
{
    tg_gui_notify_cap(state, chat, 0);
}

bool tg_gui_notify_cap(tg_gui_state& state, const tg_peer& chat, std::int32_t unread)
{
    // Nothing unread removes the whole entry instead of leaving an empty one, which
    // tg_gui_notify_pick could return. The lambda holds a copy of chat, as the caller's reference
    // may lead into the tally that is being shifted.
    if (unread <= 0)
        return std::erase_if(state.notifications.tally, [chat](const auto& news) { return news.peer == chat; }) > 0;
    tg_gui_notify_tally_entry* const entry = find(state.notifications, chat);
    // The count is lowered here but not raised: 3 counted and 5 unread stays at 3.
    if (entry == nullptr || std::ssize(entry->messages) <= unread)
        return false;
    // The oldest go first. Of 5 messages with 2 unread, the first 3 are erased and the newest 2
    // ids stay.
    entry->messages.erase(entry->messages.begin(), entry->messages.end() - unread);
    return true;
}

std::uint32_t tg_gui_notify_count_for(const tg_gui_state& state, const tg_peer& chat)
{
    const tg_gui_notify_tally_entry* const entry = find(state.notifications, chat);
    return entry != nullptr ? static_cast<std::uint32_t>(entry->messages.size()) : 0;
}

std::uint32_t tg_gui_notify_total(const tg_gui_state& state)
{
    // Added up on each call, so there is no second number to keep in step with the tally. Callers
    // limit it for display.
    std::uint32_t total = 0;
    for (const tg_gui_notify_tally_entry& entry : state.notifications.tally)
        total += static_cast<std::uint32_t>(entry.messages.size());
    return total;
}

tg_plain_text<64> tg_gui_notify_title(const tg_gui_state& state)
{
    // One message has its own string number, so that a translation can use another form for it
    // than for several.
    return name_and_count(state, tg_gui_notify_total(state) == 1 ? tg_str(1437, " new") : tg_str(1395, " new"));
}

tg_plain_text<64> tg_gui_notify_icon_label(const tg_gui_state& state)
{
    return name_and_count(state, "");
}

const tg_gui_notify_tally_entry* tg_gui_notify_pick(const tg_gui_state& state)
{
    const tg_gui_notifications& news = state.notifications;
    const tg_gui_notify_tally_entry* const last = find(news, news.last_peer);
    // The chat told last is preferred while it still has news. It may have been read since, or the
    // rest may be muted chats, which don't become last_peer; then the front entry is taken.
    return last != nullptr || news.tally.empty() ? last : &news.tally.front();
}

tg_gui_popup tg_gui_notify_popup_text(const tg_gui_state& state)
{
    const tg_gui_notifications& news = state.notifications;
    const std::uint32_t total = std::min(tg_gui_notify_total(state), highest_shown);
    // At least 1, because the words kept may outlive the chat's tally entry, and the pop-up still
    // speaks of one message.
    const std::uint32_t of_chat =
        std::clamp<std::uint32_t>(tg_gui_notify_count_for(state, news.last_peer), 1U, highest_shown);
    tg_gui_popup popup;
    tg_gui_emoji_expand_pairs(popup.title, news.last_title);
    if (popup.title.empty())
        popup.title = "Telegram";
    if (news.mode == tg_notify_mode::popup_with_text && !news.last_text.empty()) {
        tg_plain_text<16> count;
        tg_format(count, " (%lu)", of_chat);
        // The count is added whole or not at all, so a long title doesn't end in half a number.
        if (of_chat > 1 && popup.title.size() + count.size() <= popup.title.capacity())
            popup.title.append(count);
        tg_gui_emoji_expand_pairs(popup.text, news.last_text);
        return popup;
    }
    tg_plain_text<48> text;
    if (of_chat == 1)
        text = tg_str(1344, "1 new message");
    else
        tg_format(text, tg_str(1360, "%d new messages"), static_cast<std::int32_t>(of_chat));
    // With 3 here and 8 in total, the text becomes "3 new messages, 8 in all". Both numbers stop
    // at 999, so a chat at that limit gets no second number.
    if (total > of_chat) {
        tg_plain_text<32> all;
        tg_format(all, tg_str(1396, ", %d in all"), static_cast<std::int32_t>(total));
        text.append(all);
    }
    popup.text = text;
    return popup;
}

void tg_gui_notify_ring_note(tg_gui_notifications& news, const tg_peer& peer, bool silent, bool own, std::int64_t now)
{
    if (silent || own || !news.sound_on || news.mode == tg_notify_mode::off)
        return;
    // A chat keeps its one slot, and with it the last_ring that its quiet time is measured from.
    auto* entry = std::ranges::find(news.rings, peer, &tg_gui_ring_entry::peer);
    if (entry == news.rings.end()) {
        // A slot can be taken when it is empty, or when it has nothing pending and its quiet time
        // is over. Taking it sooner would forget when that chat rang.
        entry = std::ranges::find_if(news.rings, [&](const tg_gui_ring_entry& each) {
            return !each.peer || (!each.pending && tg_notify_quiet_is_over(each.last_ring, now, news.quiet_seconds));
        });
        // With no slot to take, this news stays silent; count and words don't depend on it.
        if (entry == news.rings.end())
            return;
        *entry = {peer, 0, false};
    }
    // Several messages before the next look make one ring.
    entry->pending = true;
}

std::optional<tg_plain_text<256>> tg_gui_notify_ring_take_sound(tg_gui_notifications& news, const tg_peer& open_chat,
                                                                const tg_known_notify_settings& known,
                                                                std::int64_t server_time, std::int64_t local_time)
{
    // The first chat that may ring ends the loop. Later ones stay pending, so each call gives one
    // sound and the next call goes on.
    for (tg_gui_ring_entry& entry : news.rings) {
        if (!entry.peer)
            continue;
        if (!entry.pending) {
            if (entry.last_ring > 0 && tg_notify_quiet_is_over(entry.last_ring, local_time, news.quiet_seconds))
                entry = {};
            continue;
        }
        // A ring that isn't wanted now isn't wanted later.
        entry.pending = false;
        // Choices and settings are looked up now, not when the ring was noted, so a mute made in
        // between still counts.
        const tg_notify_override chat = tg_notify_override_get(news.chat_file, entry.peer.id);
        const tg_notify_settings settings =
            tg_mtproto_peer_notify_get(known, entry.peer).value_or(tg_notify_settings());
        const tg_notify_case ring{.peer = entry.peer.kind,
                                  .mute_until = settings.mute_until,
                                  .peer_silent = settings.silent,
                                  .rule = chat.rule,
                                  .chat_is_open = !news.away && open_chat == entry.peer,
                                  .server_time = server_time,
                                  .local_time = local_time,
                                  .last_ring = entry.last_ring,
                                  .quiet_seconds = news.quiet_seconds};
        if (news.sound_on && news.mode != tg_notify_mode::off && tg_notify_should_ring(ring)) {
            // Starts the quiet time. With 30 seconds and a ring at 1000, a request at 1010 is
            // refused, but the slot keeps 1000 and is cleared by a call from 1030 on.
            entry.last_ring = local_time;
            return chat.sound.empty() ? news.sound_file : chat.sound;
        }
        // A refused chat that hasn't rung has no quiet time to remember, so its slot is given
        // back.
        if (entry.last_ring == 0)
            entry = {};
    }
    return std::nullopt;
}
