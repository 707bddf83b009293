#include "tg_chat_room.hpp"

#include <algorithm>

#include "tg_chat_reader.hpp"

namespace {

constexpr std::size_t reserved_for_archive = 32;

class places {
public:
    places(const tg_session& session, tg_peer_cache& stored, tg_chat_placing& placing)
        : session_(session), stored_(stored), placing_(placing)
    {
        reserve_ = std::min(session.chats.archived.entries().size(), reserved_for_archive);
        unarchived_ = static_cast<std::size_t>(std::ranges::count_if(
            stored.entries(), [this](const tg_peer_cache_entry& each) { return !is_archived(each); }));
    }

    // Whether the chat is among the stored ones then.
    bool take(const tg_peer_cache_entry& chat)
    {
        if (is_hidden(chat) && stored_.find(chat.peer) == nullptr)
            return false;
        if (stored_.find(chat.peer) == nullptr && !place(chat)) {
            placing_.is_full = stored_.full = true;
            return false;
        }
        if (!was_found(chat))
            placing_.found.push_back(chat.peer);
        return true;
    }

    // Chats that came earlier in the page take the lower places.
    void put_in_order()
    {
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
    bool may_go(const tg_peer_cache_entry& chat) const
    {
        return !chat.self && !was_found(chat) && !is_archived(chat) &&
               !session_.chats.pins.contains(tg_pinned_chat{chat.peer});
    }

    // The last hidden chat, or else the last one that nothing keeps; never the open one, where the user may be
    // writing.
    std::optional<std::size_t> free_slot() const
    {
        const auto last = [this](auto is_free) -> std::optional<std::size_t> {
            for (std::size_t slot = stored_.count; slot-- > 0;)
                if (const tg_peer_cache_entry& chat = stored_.entry_list[slot];
                    chat.peer != session_.open.chat && is_free(chat))
                    return slot;
            return std::nullopt;
        };
        const std::optional<std::size_t> hidden =
            last([this](const tg_peer_cache_entry& chat) { return is_hidden(chat); });
        return hidden ? hidden : last([this](const tg_peer_cache_entry& chat) { return may_go(chat); });
    }

    bool place(const tg_peer_cache_entry& chat)
    {
        const std::size_t most = stored_.entry_list.size();
        std::optional<std::size_t> slot;
        if (stored_.count < most && unarchived_ + reserve_ < most) {
            slot = stored_.count++;
            ++unarchived_;
        } else {
            slot = free_slot();
        }
        if (!slot)
            return false;
        stored_.entry_list[*slot] = chat;
        taken_.push_back(*slot);
        return true;
    }

    const tg_session& session_;
    tg_peer_cache& stored_;
    tg_chat_placing& placing_;
    std::size_t reserve_;
    std::size_t unarchived_;
    std::vector<std::size_t> taken_;  // in the page's order
};

}  // namespace

void tg_place_chats(const tg_session& session, tg_peer_cache& stored, tg_peer_cache& page, tg_chat_placing& placing)
{
    constexpr std::uint32_t archive = 1;
    places all(session, stored, placing);
    const auto gone = std::ranges::remove_if(page.entries(), [&all](const tg_peer_cache_entry& chat) {
        return tg_can_be_opened(chat) && chat.folder != archive && !all.take(chat);
    });
    page.count -= static_cast<std::uint32_t>(gone.size());
    page.recount();
    all.put_in_order();
}
