/*
 * Decides which chats have a place in the file of known chats, whose size is fixed. tg_store_chats
 * is the main path: it loads the lists that protect or bar a chat, opens a change to the file,
 * finds places for the page's new chats, merges the page and saves. The class places does the
 * choosing, and what it found is gathered in the tg_chat_placing that the caller keeps. Groups
 * that became supergroups wait in session.chats.moved until tg_place_moved_groups exchanges their
 * places and moves their settings and drafts.
 */
#include "tg_chat_room.hpp"

#include <algorithm>

#include "tg_chat_reader.hpp"
#include "tg_known_chats.hpp"
#include "tg_notify_prefs.hpp"
#include "tg_session_drafts.hpp"

namespace {

// As many places are held free for archived chats at most, and archived chats beyond this number
// are among the first to give way.
constexpr std::size_t kept_for_archive = 32;

// Finds places for the chats of one page. Call take for each chat in the page's order, then
// put_in_order once. It holds references, so the change to the file must outlive it.
class places {
public:
    places(tg_session& session, tg_peer_cache& stored, tg_chat_placing& placing)
        : session_(session), stored_(stored), placing_(placing)
    {
    }

    // Whether the chat is among the stored ones then.
    bool take(const tg_peer_cache_entry& chat)
    {
        const tg_peer_cache_entry* const known = stored_.find(chat.peer);
        const bool is_new = known == nullptr;
        if (is_new && is_hidden(chat))
            return false;
        // Nobody could give way, and the mark tells readers of the cache that chats are missing
        // from it.
        if (is_new && !place(chat)) {
            stored_.full = true;
            return false;
        }
        // One whom Telegram lists for the first time was looked up, too, perhaps before the program's last end.
        if (chat.peer.kind == tg_peer_kind::user && (is_new ? placing_.is_wanted : known->top_message == 0))
            session_.schedule.new_chats.awaited.push_back(chat.peer);
        // Whoever is noted here doesn't give way to chats that come later. Without it, the chats
        // of one page would push each other out again.
        if (!was_found(chat))
            placing_.found.push_back(chat.peer);
        return true;
    }

    // Chats that came earlier in the page take the lower places.
    void put_in_order()
    {
        // Copied first, because the loop below writes over the same slots. If chats A, B and C got
        // the slots 7, 3 and 5, the sorted slots are 3, 5 and 7, and A goes to 3, B to 5 and C to
        // 7.
        std::vector<tg_peer_cache_entry> chats;
        for (const std::size_t slot : taken_)
            chats.push_back(stored_.entry_list[slot]);
        std::ranges::sort(taken_);
        for (std::size_t i = 0; i < taken_.size(); ++i)
            stored_.entry_list[taken_[i]] = chats[i];
        stored_.recount();
    }

private:
    bool is_archived(const tg_peer_cache_entry& chat) const
    {
        return session_.chats.archived.contains(tg_archived_chat(chat.peer));
    }
    bool is_hidden(const tg_peer_cache_entry& chat) const
    {
        return !chat.self && session_.chats.hidden.contains(tg_hidden_chat(chat.peer));
    }
    bool was_found(const tg_peer_cache_entry& chat) const
    {
        return std::ranges::find(placing_.found, chat.peer) != placing_.found.end();
    }
    // Archived chats are refused here because free_slot treats them by a rule of their own.
    bool may_go(const tg_peer_cache_entry& chat) const
    {
        return !chat.self && !was_found(chat) && !is_archived(chat) &&
               !session_.chats.pins.contains(tg_pinned_chat{chat.peer});
    }

    std::size_t archived_count() const
    {
        return static_cast<std::size_t>(std::ranges::count_if(
            stored_.entries(), [this](const tg_peer_cache_entry& each) { return is_archived(each); }));
    }

    // Some places wait for archived chats, unless the user wants this one.
    bool has_room() const
    {
        const std::size_t most = stored_.entry_list.size();
        // With 128 places, 50 archived chats and 20 of those in the file, 32 are reserved. There
        // is room while count - 20 + 32 is below 128, so up to a count of 115; the other chats
        // then fill 96 places at most. With 5 archived chats, 5 are reserved.
        const std::size_t reserved =
            placing_.is_wanted ? 0 : std::min(session_.chats.archived.entries().size(), kept_for_archive);
        return stored_.count < most && stored_.count - archived_count() + reserved < most;
    }
    // When the user typed half a text there. On a console no date counts: its user types the numbers that he has seen,
    // and the lowest chat gives way.
    std::int64_t draft_date_of(const tg_peer_cache_entry& chat) const
    {
        std::int64_t date = 0;
        for (const tg_draft& draft : session_.drafts.all())
            if (session_.window != nullptr && draft.chat == chat.peer && !draft.text.empty())
                date = std::max(date, draft.time);
        return date;
    }
    // When somebody wrote there last, be it half a text.
    std::int64_t date_of(const tg_peer_cache_entry& chat) const
    {
        const tg_last_message* const last =
            session_.window != nullptr ? session_.last_messages.find(chat.peer) : nullptr;
        return std::max<std::int64_t>(last != nullptr ? last->date : 0, draft_date_of(chat));
    }
    // The chat that has been quiet for longest. Never the open one, where the user may be writing.
    template <class predicate>
    std::optional<std::size_t> quiet_slot(predicate is_free) const
    {
        std::optional<std::size_t> quietest;
        // Goes from the bottom up, and a later candidate must be strictly older to win. Of chats
        // with equal dates the lowest one goes, which on a console, where all dates are 0, decides
        // alone.
        for (std::size_t slot = stored_.count; slot-- > 0;)
            if (const tg_peer_cache_entry& chat = stored_.entry_list[slot];
                chat.peer != session_.open.chat && is_free(chat) &&
                (!quietest || date_of(chat) < date_of(stored_.entry_list[*quietest])))
                quietest = slot;
        return quietest;
    }
    // Hidden chats give way first, then archived ones that are too many, then whomever nothing keeps. Telegram's list
    // doesn't go by half a text, and so its chat stays when an older one comes.
    std::optional<std::size_t> free_slot(const tg_peer_cache_entry& fresh) const
    {
        std::optional slot = quiet_slot([this](const tg_peer_cache_entry& chat) { return is_hidden(chat); });
        if (!slot && archived_count() > kept_for_archive)
            slot =
                quiet_slot([this](const tg_peer_cache_entry& chat) { return is_archived(chat) && !was_found(chat); });
        // Last messages don't count against the new chat, but a draft does. If the new chat's date
        // is 300, a chat with a draft from 500 stays, and one without a draft has 0 and may go. An
        // empty result means that everybody is kept.
        return slot ? slot : quiet_slot([&](const tg_peer_cache_entry& chat) {
            return may_go(chat) && draft_date_of(chat) <= date_of(fresh);
        });
    }

    bool place(const tg_peer_cache_entry& chat)
    {
        // With room, the old count is the index of the first free slot. Otherwise the slot belongs
        // to a chat that is overwritten and so leaves the file.
        const std::optional<std::size_t> slot = has_room() ? stored_.count++ : free_slot(chat);
        if (!slot)
            return false;
        stored_.entry_list[*slot] = chat;
        taken_.push_back(*slot);
        ++placing_.joined;
        return true;
    }

    tg_session& session_;
    tg_peer_cache& stored_;
    tg_chat_placing& placing_;
    std::vector<std::size_t> taken_;  // in the page's order
};

// Those that get no place leave the page.
void place_chats(tg_session& session, tg_peer_cache& stored, tg_peer_cache& page, tg_chat_placing& placing)
{
    places all(session, stored, placing);
    // The predicate does the placing while the page is being thinned out. Chats that can't be
    // opened, and those in the archive's folder, ask for no place and stay in the page.
    tg_leave_out(page, [&all](const tg_peer_cache_entry& chat) {
        return chat.can_be_opened() && chat.folder != tg_archive_list && !all.take(chat);
    });
    all.put_in_order();
}

// From X, old, Y, new, Z the first rotation makes X, new, old, Y, Z, and the second X, new, Y, Z,
// old. If the new chat already stands above the old one, it keeps its place and the old one alone
// moves. Nothing happens when one of them isn't in the list or the old one is last already.
void give_way(std::span<tg_peer_cache_entry> chats, const tg_moved_group& group)
{
    const auto old = std::ranges::find(chats, group.from, &tg_peer_cache_entry::peer);
    const auto fresh = std::ranges::find(chats, group.to, &tg_peer_cache_entry::peer);
    if (old == chats.end() || fresh == chats.end() || old + 1 == chats.end())
        return;
    if (old < fresh)
        std::rotate(old, fresh, fresh + 1);
    const auto now = std::ranges::find(chats, group.from, &tg_peer_cache_entry::peer);
    std::rotate(now, now + 1, chats.end());
}

}  // namespace

void tg_place_moved_groups(tg_session& session)
{
    // Emptying the queue here means that each move is handled once, even if more groups are found
    // later.
    const std::vector<tg_moved_group> moved = std::exchange(session.chats.moved, {});
    if (moved.empty())
        return;
    // These stay for the session, without duplicates, so that tg_move_drafts can try again
    // whenever it is called.
    for (const tg_moved_group& group : moved)
        if (std::ranges::find(session.chats.outlived, group) == session.chats.outlived.end())
            session.chats.outlived.push_back(group);
    tg_known_chats_change change(session);
    for (const tg_moved_group& group : moved)
        give_way(change.cache.entries(), group);
    (void)change.save();
    for (const tg_moved_group& group : moved)
        tg_notify_override_move(tg_notify_chat_file, group.from.id, group.to.id);
    tg_move_drafts(session);
}

void tg_move_drafts(tg_session& session)
{
    for (const tg_moved_group& group : session.chats.outlived)
        tg_gui_draft_move(session, group.from, group.to);
}

void tg_sign_known_chats(const tg_session& session, tg_peer_cache& stored)
{
    // Without the account's own number there is nothing to sign with, and an owner who is there
    // already isn't added twice.
    if (session.own_id == 0 || std::ranges::any_of(stored.entries(), &tg_peer_cache_entry::self))
        return;
    if (tg_peer_cache_entry* const owner = tg_peer_cache_add(stored, {tg_peer_kind::user, session.own_id})) {
        owner->self = true;
        owner->title = session.own_name;
    }
}

bool tg_store_chats(tg_session& session, tg_peer_cache& page, tg_chat_placing& placing)
{
    // places asks these three lists who is archived, hidden or pinned, so they have to be up to
    // date before it starts.
    session.chats.archived.load();
    session.chats.hidden.load();
    session.chats.pins.load();
    tg_known_chats_change change(session);
    if (!change)
        return false;
    // The owner's entry comes before the page, which might otherwise take the last free place.
    tg_sign_known_chats(session, change.cache);
    session.note_forums(page);
    // This removes chats without a place from the page, and so has to come before the merge, which
    // would otherwise bring them in.
    place_chats(session, change.cache, page, placing);
    (void)tg_mtproto_merge_peer_cache(change.cache, page);
    return change.save();
}

bool tg_gui_search_cache_entry(tg_session& session, const tg_peer_cache_entry& chat)
{
    tg_peer_cache& page = tg_chat_cursor::page;
    // A chat that is still hidden would be refused a place.
    session.chats.hidden.set(tg_hidden_chat(chat.peer), false);
    page.clear();
    tg_peer_cache_entry& entry = page.entry_list[page.count++];
    entry = chat;
    // place_chats gives no place to a chat in the archive's folder, and this one needs one
    // wherever it is.
    entry.folder = 0;
    tg_chat_placing placing{.is_wanted = true};
    // An empty page after storing means that the chat was left out for want of a place.
    return entry.can_be_opened() && tg_store_chats(session, page, placing) && page.count > 0;
}
