// The list of somebody's chats.
#include <algorithm>
#include <tuple>

#include "methods.hpp"

namespace {

// Where a chat stands in the list. Several may have had news in the same second, and messages
// of several may have the same id.
using list_place = std::tuple<std::int64_t, std::int64_t, std::string>;

list_place place_of(const view& seen, const chat& where)
{
    const post& newest = *seen.newest_of(where);
    return {newest.date, seen.number_of(where, newest).id, tl::print(seen.peer(where))};
}

// The chats with their latest messages.
tl::object dialogs_of(const view& seen, std::string name, const std::vector<const chat*>& chats)
{
    tl::list dialogs;
    tl::list messages;
    for (const chat* where : chats) {
        dialogs.push_back(seen.dialog(*where));
        messages.push_back(seen.message(*where, *seen.newest_of(*where)));
    }
    return seen.with_names(tl::object(std::move(name), {{"dialogs", dialogs}, {"messages", messages}}));
}

tl::value get_dialogs(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    // Nobody has archived anything yet.
    std::vector<const chat*> chats =
        call["folder_id"].number() == 0 ? chats_of(seen, who.all.people) : std::vector<const chat*>();
    const std::size_t count = chats.size();
    if (const std::int64_t date = call["offset_date"].number(); date != 0) {
        const tl::value& peer = call["offset_peer"];
        const bool is_alone = peer.name() == "inputPeerEmpty";
        const list_place last{date, call["offset_id"].number(),
                              is_alone ? "" : tl::print(seen.peer(seen.chat_of(peer)))};
        std::erase_if(chats, [&](const chat* where) { return place_of(seen, *where) >= last; });
    }
    chats.resize(std::min(chats.size(), static_cast<std::size_t>(page_size(call))));

    tl::object result = dialogs_of(seen, "messages.dialogs", chats);
    if (chats.size() < count) {
        result.name = "messages.dialogsSlice";
        result.set("count", count);
    }
    return result;
}

tl::value get_peer_dialogs(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    std::vector<const chat*> chats;
    for (const tl::value& peer : call["peers"].items())
        if (const chat& where = seen.chat_of(peer["peer"]); seen.newest_of(where) != nullptr)
            chats.push_back(&where);
    tl::object result = dialogs_of(seen, "messages.peerDialogs", chats);
    result.set("state", state_of(who));
    return result;
}

// Nobody has pinned anything yet.
tl::value get_pinned_dialogs(caller& who, const tl::value&)
{
    return tl::object("messages.peerDialogs", {{"state", state_of(who)}});
}

constexpr method_entry entries[] = {
    {"messages.getDialogs", get_dialogs},
    {"messages.getPeerDialogs", get_peer_dialogs},
    {"messages.getPinnedDialogs", get_pinned_dialogs},
};

}  // namespace

const method_table dialog_methods = entries;

std::vector<const chat*> chats_of(const view& seen, world& all)
{
    std::vector<std::pair<list_place, const chat*>> places;
    for (const chat& where : all.chats())
        if (where.has(seen.who()) && seen.newest_of(where) != nullptr)
            places.emplace_back(place_of(seen, where), &where);
    std::ranges::sort(places, std::greater());
    std::vector<const chat*> chats;
    for (const auto& [place, where] : places)
        chats.push_back(where);
    return chats;
}
