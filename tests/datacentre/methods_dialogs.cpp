// The list of somebody's chats: its pages, pins, archive and folders.
#include <algorithm>
#include <tuple>

#include "methods.hpp"

namespace {

// Orders somebody's chats by their newest message and answers with pages, pins or single chats
// from that order. place_of makes the sort key, chats_of sorts by it, and dialogs_of turns the
// chosen chats into an answer. Folder and unread mark lie in the caller's membership of a chat,
// while the pin lists and the filters lie in his own record. dialogs_of needs chats that have a
// newest message, so whoever calls it drops the others first. Handlers that change something store
// it before they send the update.
constexpr int archive = 1;

// Where a chat stands in the list. Several may have had news in the same second, and messages
// of several may have the same id.
using list_place = std::tuple<std::int64_t, std::int64_t, std::string>;

// Compares by date, then message id, then the printed peer, so that chats with equal dates and ids
// still have a fixed order. The chat must have a message, as newest_of is dereferenced unchecked.
// get_dialogs builds the same triple from a page's offset, so both must print the peer in the same
// way.
list_place place_of(const view& seen, const chat& where)
{
    const post& newest = *seen.newest_of(where);
    return {newest.date, seen.number_of(where, newest).id, tl::print(seen.peer(where))};
}

// Keeps the order of chats_of, newest first. Pinned chats are still among them; get_dialogs takes
// those out itself.
std::vector<chat*> chats_in(caller& who, int folder)
{
    std::vector<chat*> chats = chats_of(who.sees(), who.all.people);
    std::erase_if(chats, [&](const chat* where) { return where->of(who.user()).folder != folder; });
    return chats;
}

// Those that still have messages.
std::vector<chat*> pins_of(caller& who, int folder)
{
    const view seen = who.sees();
    // This is a copy, so a chat without messages is only left out of the answer. Its stored pin
    // stays and shows again once the chat has a message.
    std::vector<chat*> pins = who.user().pins[folder];
    std::erase_if(pins, [&](const chat* where) { return seen.newest_of(*where) == nullptr; });
    return pins;
}

// The chats with their latest messages. The archive can stand among them like a chat.
tl::object dialogs_of(caller& who, std::string name, const std::vector<chat*>& chats,
                      const std::vector<chat*>& archived = {})
{
    const view seen = who.sees();
    tl::list dialogs;
    tl::list messages;
    if (!archived.empty()) {
        // The front one has the latest news, since chats_in delivers the archive sorted. The
        // folder entry borrows its peer and top message from it.
        const chat& latest = *archived.front();
        // Counts chats, not messages: three archived chats with 4, 0 and 1 unread give 2.
        const auto unread = std::ranges::count_if(archived, [&](const chat* c) { return seen.unread_in(*c) != 0; });
        dialogs.push_back(tl::object("dialogFolder",
                                     {{"pinned", true},
                                      {"folder", tl::object("folder", {{"id", archive}, {"title", "Archived Chats"}})},
                                      {"peer", seen.peer(latest)},
                                      {"top_message", seen.number_of(latest, *seen.newest_of(latest)).id},
                                      {"unread_unmuted_peers_count", unread}}));
        messages.push_back(seen.message(latest, *seen.newest_of(latest)));
    }
    for (const chat* where : chats) {
        dialogs.push_back(seen.dialog(*where));
        messages.push_back(seen.message(*where, *seen.newest_of(*where)));
    }
    return seen.with_names(tl::object(std::move(name), {{"dialogs", dialogs}, {"messages", messages}}));
}

// The first page begins with the archive and with what is pinned; later ones go by date alone.
tl::value get_dialogs(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const auto folder = static_cast<int>(call["folder_id"].number());
    if (folder != 0 && folder != archive)
        throw refusal{400, "FOLDER_ID_INVALID"};
    std::vector<chat*> chats = chats_in(who, folder);
    // Taken before pins and earlier pages are removed, so a slice reports the size of the whole
    // folder, pinned chats included.
    const std::size_t count = chats.size();
    const std::vector<chat*> pins = pins_of(who, folder);
    // Pins are taken out on every page, not just the first. Otherwise a pinned chat would come
    // once at the top and again at its own date.
    std::erase_if(chats, [&](chat* where) { return std::ranges::find(pins, where) != pins.end(); });

    std::vector<chat*> archived;
    // An offset date of 0 stands for the first page.
    if (const std::int64_t date = call["offset_date"].number(); date != 0) {
        const tl::value& peer = call["offset_peer"];
        const std::string name = peer.name() == "inputPeerEmpty" ? "" : tl::print(seen.peer(seen.chat_of(peer)));
        const list_place last{date, call["offset_id"].number(), name};
        // Only what sorts strictly below the last chat seen remains. With a last place of date 100
        // and id 5, a chat at date 100 with id 7 goes, the last chat itself goes, and those at
        // date 100 with id 4 or at date 99 stay.
        std::erase_if(chats, [&](const chat* where) { return place_of(seen, *where) >= last; });
    } else if (!call["exclude_pinned"].truth()) {
        chats.insert(chats.begin(), pins.begin(), pins.end());
        // Only the main list shows the archive; the archive doesn't contain itself.
        if (folder == 0)
            archived = chats_in(who, archive);
    }
    // The archive's entry takes one place on the page: of a page of 20, 19 are left for chats.
    const auto room = static_cast<std::size_t>(page_size(call)) - (archived.empty() ? 0 : 1);
    // Must be worked out before the resize, after which the chats would fit in any case. A later
    // page counts as a slice even when it is the last one.
    const bool is_whole = call["offset_date"].number() == 0 && chats.size() <= room;
    chats.resize(std::min(chats.size(), room));

    tl::object result = dialogs_of(who, "messages.dialogs", chats, archived);
    if (!is_whole) {
        result.name = "messages.dialogsSlice";
        result.set("count", count);
    }
    return result;
}

tl::value get_peer_dialogs(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    std::vector<chat*> chats;
    // Chats without messages are dropped here because dialogs_of dereferences the newest one. The
    // rest keep the order in which they were asked for.
    for (const tl::value& peer : call["peers"].items())
        if (chat& where = seen.chat_of(peer["peer"]); seen.newest_of(where) != nullptr)
            chats.push_back(&where);
    tl::object result = dialogs_of(who, "messages.peerDialogs", chats);
    result.set("state", state_of(who));
    return result;
}

// --- pins ---

tl::value get_pinned_dialogs(caller& who, const tl::value& call)
{
    const auto folder = static_cast<int>(call["folder_id"].number());
    tl::object result = dialogs_of(who, "messages.peerDialogs", pins_of(who, folder));
    result.set("state", state_of(who));
    return result;
}

tl::object dialog_peer(const view& seen, const chat& where)
{
    return tl::object("dialogPeer", {{"peer", seen.peer(where)}});
}

tl::value toggle_dialog_pin(caller& who, const tl::value& call)
{
    // Holds for each folder by itself, as every folder has its own list of pins.
    constexpr std::size_t most_pins = 5;
    chat& where = who.sees().chat_of(call["peer"]["peer"]);
    // Taken from the membership and not from the call, so that a pin lands in the list of the
    // folder where the chat lies.
    const int folder = where.of(who.user()).folder;
    const bool is_pinned = call["pinned"].truth();
    std::vector<chat*>& pins = who.user().pins[folder];
    // A chat that is pinned already may be pinned again with a full list, since the number doesn't
    // grow by it.
    if (is_pinned && std::ranges::find(pins, &where) == pins.end() && pins.size() == most_pins)
        throw refusal{400, "PINNED_DIALOGS_TOO_MUCH"};
    // Erased in both cases: a chat pinned again moves to the front without standing there twice,
    // and unpinning one that isn't pinned does nothing.
    std::erase(pins, &where);
    if (is_pinned)
        pins.insert(pins.begin(), &where);
    tl::object update("updateDialogPinned", {{"pinned", is_pinned}, {"peer", dialog_peer(who.sees(), where)}});
    if (folder != 0)
        update.set("folder_id", folder);
    who.tell_own(update);
    return true;
}

// Those that aren't named stay behind the others, but for a call with force.
tl::value reorder_pinned_dialogs(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const auto folder = static_cast<int>(call["folder_id"].number());
    std::vector<chat*>& pins = who.user().pins[folder];
    std::vector<chat*> ordered;
    for (const tl::value& peer : call["order"].items()) {
        chat* const where = &seen.chat_of(peer["peer"]);
        // Only what was pinned in this folder gets through, and only once, because erase finds
        // nothing for a stranger or a repeated chat. With pins A, B, C and the order C, A, ordered
        // becomes C, A and B is left in pins. The result is then C, A, B, or with force just C, A.
        if (std::erase(pins, where) != 0)
            ordered.push_back(where);
    }
    if (!call["force"].truth())
        ordered.insert(ordered.end(), pins.begin(), pins.end());
    pins = ordered;
    tl::list order;
    for (const chat* where : pins)
        order.push_back(dialog_peer(seen, *where));
    tl::object update("updatePinnedDialogs", {{"order", order}});
    if (folder != 0)
        update.set("folder_id", folder);
    who.tell_own(update);
    return true;
}

// --- marks, archive, folders ---

tl::value mark_dialog_unread(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& where = seen.chat_of(call["peer"]["peer"]);
    where.of(who.user()).is_marked_unread = call["unread"].truth();
    who.tell_own(
        tl::object("updateDialogUnreadMark", {{"unread", call["unread"]}, {"peer", dialog_peer(seen, where)}}));
    return true;
}

tl::value get_dialog_unread_marks(caller& who, const tl::value&)
{
    const view seen = who.sees();
    tl::list marked;
    // Goes through the visible list, so a marked chat without messages isn't named.
    for (const chat* where : chats_of(seen, who.all.people))
        if (where->of(who.user()).is_marked_unread)
            marked.push_back(dialog_peer(seen, *where));
    return marked;
}

tl::value edit_peer_folders(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    std::vector<chat*> moved;
    for (const tl::value& each : call["folder_peers"].items()) {
        const auto folder = static_cast<int>(each["folder_id"].number());
        if (folder != 0 && folder != archive)
            throw refusal{400, "FOLDER_ID_INVALID"};
        chat& where = seen.chat_of(each["peer"]);
        moved.push_back(&where);
        // Must come before the folder is changed, since the old folder tells which list holds the
        // pin. Moving a chat thus unpins it, even if it is moved to the folder where it already
        // is.
        std::erase(who.user().pins[where.of(who.user()).folder], &where);
        where.of(who.user()).folder = folder;
    }
    return who.report(moved_to_folders(std::move(moved)));
}

tl::value get_dialog_filters(caller& who, const tl::value&)
{
    // The default filter isn't stored but put in front for each answer, so changes and reordering
    // only concern the filters somebody made himself.
    tl::list filters{tl::object("dialogFilterDefault")};
    filters.insert(filters.end(), who.user().folders.begin(), who.user().folders.end());
    return tl::object("messages.dialogFilters", {{"filters", filters}});
}

// Without a filter, the folder goes.
tl::value update_dialog_filter(caller& who, const tl::value& call)
{
    std::vector<tl::value>& folders = who.user().folders;
    const std::int64_t id = call["id"].number();
    const auto known = std::ranges::find_if(folders, [&](const tl::value& f) { return f["id"].number() == id; });
    // A known filter is replaced where it stands and keeps its place, a new one goes to the end.
    // Removing an unknown id changes nothing and still succeeds.
    if (!call.has("filter")) {
        if (known != folders.end())
            folders.erase(known);
    } else if (known != folders.end()) {
        *known = call["filter"];
    } else {
        folders.push_back(call["filter"]);
    }
    who.tell_own(tl::object("updateDialogFilter", {{"id", id}, {"filter", call["filter"]}}));
    return true;
}

tl::value update_dialog_filters_order(caller& who, const tl::value& call)
{
    const tl::list& order = call["order"].items();
    // Gives the position of the folder's id in the wanted order, or the end if it isn't named.
    // Sorting by that puts unnamed folders last, and the stable sort keeps them as they were:
    // folders 2, 3, 4 with the order 4, 2 become 4, 2, 3.
    const auto place_in_order = [&](const tl::value& folder) {
        return std::ranges::find_if(order, [&](const tl::value& id) { return id.number() == folder["id"].number(); });
    };
    std::ranges::stable_sort(who.user().folders, {}, place_in_order);
    who.tell_own(tl::object("updateDialogFilterOrder", {{"order", call["order"]}}));
    return true;
}

// --- notifications ---

// Whose settings an InputNotifyPeer names: a chat's, a topic's, or those of a kind of chat.
tl::value& notify_settings(caller& who, const tl::value& input)
{
    // Settings for a kind of chat are kept under the input's type name and created empty when
    // first asked for, so even reading them adds an entry. The result is a reference, through
    // which update_notify_settings writes.
    if (!input.has("peer"))
        return who.user().notify.try_emplace(input.name(), tl::object("peerNotifySettings")).first->second;
    membership& own = who.sees().chat_of(input["peer"]).of(who.user());
    return own.in(static_cast<int>(input["top_msg_id"].number())).notify;
}

tl::value notify_peer(caller& who, const tl::value& input)
{
    // Turns the input's type name into that of the answer: inputNotifyUsers loses its first six
    // characters, and with an n in front of the rest it becomes notifyUsers.
    tl::object result("n" + input.name().substr(std::string_view("inputN").size()));
    if (input.has("peer")) {
        const view seen = who.sees();
        result.set("peer", seen.peer(seen.chat_of(input["peer"])));
        if (input.has("top_msg_id"))
            result.set("top_msg_id", input["top_msg_id"]);
    }
    return result;
}

tl::value get_notify_settings(caller& who, const tl::value& call)
{
    return notify_settings(who, call["peer"]);
}

tl::value update_notify_settings(caller& who, const tl::value& call)
{
    // Starts from an empty object that later replaces the stored one whole, so nothing of the
    // former settings survives.
    tl::object settings("peerNotifySettings");
    for (const char* const name : {"show_previews", "silent", "mute_until"})
        settings.set(name, call["settings"][name]);
    // The input has one sound, while the stored settings have one for each system, so all three
    // get the same.
    for (const char* const system : {"ios_sound", "android_sound", "other_sound"})
        settings.set(system, call["settings"]["sound"]);
    notify_settings(who, call["peer"]) = settings;
    who.tell_own(
        tl::object("updateNotifySettings", {{"peer", notify_peer(who, call["peer"])}, {"notify_settings", settings}}));
    return true;
}

constexpr method_entry entries[] = {
    {"account.getNotifySettings", get_notify_settings},
    {"account.updateNotifySettings", update_notify_settings},
    {"folders.editPeerFolders", edit_peer_folders},
    {"messages.getDialogFilters", get_dialog_filters},
    {"messages.getDialogUnreadMarks", get_dialog_unread_marks},
    {"messages.getDialogs", get_dialogs},
    {"messages.getPeerDialogs", get_peer_dialogs},
    {"messages.getPinnedDialogs", get_pinned_dialogs},
    {"messages.markDialogUnread", mark_dialog_unread},
    {"messages.reorderPinnedDialogs", reorder_pinned_dialogs},
    {"messages.toggleDialogPin", toggle_dialog_pin},
    {"messages.updateDialogFilter", update_dialog_filter},
    {"messages.updateDialogFiltersOrder", update_dialog_filters_order},
};

}  // namespace

const method_table dialog_methods = entries;

// Works out each chat's place once and sorts the pairs, instead of building the key anew in every
// comparison. Chats without messages are left out first, because place_of can't handle them.
std::vector<chat*> chats_of(const view& seen, world& all)
{
    std::vector<std::pair<list_place, chat*>> places;
    for (chat& where : all.chats()) {
        // A basic group that was left stays in the list until its history is deleted.
        const bool is_listed = where.has(seen.who()) || where.what == chat::kind::group;
        if (is_listed && seen.newest_of(where) != nullptr)
            places.emplace_back(place_of(seen, where), &where);
    }
    // Descending, so the newest comes first; get_dialogs relies on this for its pages and
    // dialogs_of for the front of the archive.
    std::ranges::sort(places, std::greater());
    std::vector<chat*> chats;
    for (const auto& [place, where] : places)
        chats.push_back(where);
    return chats;
}
