/*
 * Turns the user's Telegram folders into tabs over the chat list and decides which chats the
 * chosen one shows. The folders are fetched into `session.chats.folders`, while the choice is kept
 * apart as an id in `folder_id` and in a small file. That id is matched with the folders each time
 * it is needed, so a choice can be loaded before they are there and falls back to all chats when
 * its folder is gone. Selecting a tab saves the id and reloads the chats.
 */
#include "tg_chat_folders.hpp"

#include "tg_chat_list.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_log.hpp"
#include "tg_scan.hpp"

namespace {

constexpr const char* choice_file = "data/telegram-folder.txt";

// --- what a folder shows, as the service sends it ---

constexpr std::uint32_t contacts = 0x1;
constexpr std::uint32_t other_people = 0x2;
constexpr std::uint32_t groups = 0x4;
constexpr std::uint32_t channels = 0x8;
constexpr std::uint32_t bots = 0x10;
// The five flags before bring kinds of chats in; these three take some of them out again.
constexpr std::uint32_t no_muted = 0x800;
constexpr std::uint32_t no_read = 0x1000;
constexpr std::uint32_t no_archived = 0x2000;

// A chat whose kind isn't known belongs to all that it may be.
std::uint32_t category_of(const tg_session_chat_row& row)
{
    using kind = tg_chat_kind;
    // Bots are users as well, so they are tested first. A user who may be a contact or not gives
    // 0x1 | 0x2 = 0x3, and a folder with either flag shows the chat.
    if (row.peer.kind == tg_peer_kind::user && row.is_bot)
        return bots;
    if (row.peer.kind == tg_peer_kind::user)
        return row.chat_kind == kind::contact  ? contacts
               : row.chat_kind == kind::person ? other_people
                                               : contacts | other_people;
    if (row.peer.kind == tg_peer_kind::chat || row.chat_kind == kind::group)
        return groups;
    return row.chat_kind == kind::channel ? channels : channels | groups;
}

// An empty peer stands for the account itself there, whose chat is Saved Messages.
bool is_among(std::span<const tg_peer> peers, const tg_session_chat_row& row)
{
    const tg_peer peer = row.kind == tg_row_kind::saved_messages ? tg_peer() : row.peer;
    return std::ranges::find(peers, peer) != peers.end();
}

// The order decides: an excluded chat is out even if it is pinned, and a pinned or included one is
// in whatever the flags say. Saved Messages has no category and shows only when named. With flags
// 0x804, groups without muted ones, a muted group is hidden unless the folder names it.
bool is_shown(const tg_session& session, const tg_folder& folder, const tg_session_chat_row& row)
{
    const tg_folder_list& list = session.chats.folders;
    if (is_among(list.excluded(folder), row))
        return false;
    if (is_among(list.pinned(folder), row) || is_among(list.included(folder), row))
        return true;
    if (row.kind == tg_row_kind::saved_messages)
        return false;
    const auto leaves_out = [&folder](std::uint32_t flag) { return (folder.flags & flag) != 0; };
    // A chat without unread messages still counts as unread when the user marked it so.
    return (folder.flags & category_of(row)) != 0 && !(leaves_out(no_muted) && row.muted) &&
           !(leaves_out(no_read) && row.unread == 0 && !row.marked_unread) &&
           !(leaves_out(no_archived) && session.chats.archived.contains(tg_archived_chat(row.peer)));
}

// --- tabs ---

// Telegram may leave out the list of all chats. It is the first tab then.
bool adds_all_chats(const tg_session& session)
{
    return std::ranges::none_of(session.chats.folders.folders(), &tg_folder::shows_all);
}

// Null for "All chats".
const tg_folder* folder_at(const tg_session& session, std::size_t tab)
{
    // The added tab moves the folders up by one: tab 0 is all chats and tab 1 is `folders[0]`.
    // `tab < first` is tested before the subtraction, which would wrap around below zero. A tab
    // behind the end also gives null, so callers check the count where that matters.
    const std::span folders = session.chats.folders.folders();
    const std::size_t first = adds_all_chats(session) ? 1 : 0;
    if (tab < first || tab - first >= folders.size())
        return nullptr;
    const tg_folder& folder = folders[tab - first];
    return folder.shows_all ? nullptr : &folder;
}

void save_choice(std::uint32_t id)
{
    // 0 stands for all chats, which is also what a missing file means at the next start.
    if (id == 0) {
        tg_file_remove(choice_file);
        return;
    }
    tg_file_make_data_drawer();
    tg_plain_text<16> line;
    tg_format(line, "%lu\n", id);
    // One that can't be saved holds until the program ends.
    (void)tg_file_write_text(choice_file, line);
}

}  // namespace

std::size_t tg_gui_session_folder_count(const tg_session& session)
{
    const std::size_t folders = session.chats.folders.count;
    // A single tab offers no choice and counts as none. One folder gives 2 tabs when the list of
    // all chats is added, but a lone "all chats" entry gives 1, and so 0.
    const std::size_t tabs = folders == 0 ? 0 : folders + (adds_all_chats(session) ? 1 : 0);
    return tabs > 1 ? tabs : 0;
}

std::string_view tg_gui_session_folder_title(const tg_session& session, std::size_t tab)
{
    const tg_folder* const folder = folder_at(session, tab);
    // Empty for all chats, whose name is the caller's to write.
    return folder != nullptr ? folder->title.view() : std::string_view();
}

std::uint32_t tg_gui_session_folder_id(const tg_session& session, std::size_t tab)
{
    const tg_folder* const folder = folder_at(session, tab);
    return folder != nullptr ? folder->id : 0;
}

std::size_t tg_gui_session_folder_current(const tg_session& session)
{
    // Null here means all chats, and `folder_at` gives null for that tab too, wherever Telegram
    // placed it. So a choice whose folder is gone also finds its tab.
    const tg_folder* const chosen = tg_gui_folder_chosen(session);
    const std::size_t count = tg_gui_session_folder_count(session);
    for (std::size_t tab = 0; tab < count; ++tab)
        if (folder_at(session, tab) == chosen)
            return tab;
    return 0;
}

bool tg_gui_session_folder_select(tg_session& session, std::size_t tab)
{
    if (tab >= tg_gui_session_folder_count(session))
        return false;
    // The id is kept and not the tab, so the choice holds when the folders change their order.
    session.chats.folder_id = tg_gui_session_folder_id(session, tab);
    save_choice(session.chats.folder_id);
    tg_gui_session_reload_chats(session);
    return true;
}

void tg_gui_folder_load_choice(tg_session& session)
{
    std::array<char, 64> room;
    std::uint32_t length = 0;
    // A choice made already wins over the file. Text that isn't a number gives 0, all chats.
    if (session.chats.folder_id != 0 || tg_file_read_text(choice_file, room, length) != tg_file_status::ok)
        return;
    const std::string_view text(room.data(), length);
    session.chats.folder_id = tg_parse_decimal_ulong(tg_trimmed(text)).value_or(0);
}

const tg_folder* tg_gui_folder_chosen(const tg_session& session)
{
    const tg_session_chats& chats = session.chats;
    const std::span folders = chats.folders.folders();
    const auto chosen = std::ranges::find_if(folders, [&chats](const tg_folder& each) {
        return !each.shows_all && each.id == chats.folder_id && each.id != 0;
    });
    return chosen != folders.end() ? &*chosen : nullptr;
}

bool tg_gui_folder_shows_unread(const tg_session& session)
{
    const tg_folder* const folder = tg_gui_folder_chosen(session);
    return folder != nullptr && (folder->flags & no_read) != 0;
}

std::size_t tg_gui_folder_older_chats(const tg_session& session)
{
    // A deleted chat's place may stay free until the next start.
    constexpr std::size_t most_free = 16;
    const tg_folder* const folder = tg_gui_folder_chosen(session);
    // With 16 places to be kept, a list of 120 has room up to 103 known chats; at 104 it counts as
    // full, and only then are the missing ones counted.
    const bool has_room = session.known.entries().size() + most_free < session.known.entry_list.size();
    if (folder == nullptr || has_room)
        return 0;
    // The empty peer means the account itself and isn't a missing chat.
    const auto is_older = [&session](const tg_peer& chat) { return chat && session.known.find(chat) == nullptr; };
    const tg_folder_list& list = session.chats.folders;
    return static_cast<std::size_t>(std::ranges::count_if(list.pinned(*folder), is_older) +
                                    std::ranges::count_if(list.included(*folder), is_older));
}

void tg_gui_folder_filter(const tg_session& session, tg_chat_rows& rows)
{
    // Needs a chosen folder, since the pointer is used at once; callers ask `tg_gui_folder_chosen`
    // first.
    const tg_folder& folder = *tg_gui_folder_chosen(session);
    rows.keep_if([&](const tg_session_chat_row& row) { return is_shown(session, folder, row); });
    // Sorted after the filter, in the order of the folder's pins. The empty pin is turned into the
    // account's own peer, to match the row of Saved Messages.
    rows.put_first(session.chats.folders.pinned(folder),
                   [](const tg_peer& pin) { return pin ? pin : tg_peer{tg_peer_kind::self}; });
}

tg_outcome tg_gui_session_fetch_folders(tg_session& session)
{
    // Read into another list, so that a damaged answer leaves the old folders.
    static tg_folder_list fresh;
    tg_mtproto_rpc_result answer;
    tg_outcome outcome = session.ask(answer, "messages.getDialogFilters", tg_mtproto_build_messages_get_dialog_filters);
    if (outcome == tg_outcome::answered && tg_mtproto_parse_dialog_filters(answer, fresh) != tg_mtproto_tl_status::ok)
        outcome = tg_outcome::no_answer;
    if (outcome == tg_outcome::answered)
        session.chats.folders = fresh;
    else
        tg_gui_log("folders: fetch failed");
    return outcome;
}
