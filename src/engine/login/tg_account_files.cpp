#include "tg_account_files.hpp"

#include <algorithm>

#include "tg_file.hpp"
#include "tg_file_arrival.hpp"
#include "tg_log.hpp"
#include "tg_login_turn.hpp"
#include "tg_mtproto_saved_query.hpp"
#include "tg_mtproto_service.hpp"
#include "tg_path.hpp"
#include "tg_peer_cache_file.hpp"

std::function<void()> tg_session_forget_account;

namespace {

const char* path_or(const char* path, const char* usual)
{
    return path != nullptr && *path != '\0' ? path : usual;
}

// --- the list of all that is kept ---

// Of a login on its way.
constexpr std::array keys_to_be{tg_login_key_file, "data/phone-code-hash.txt", "phone-code-hash.txt"};

// Their ids mean nothing to another account.
constexpr std::array lists{"data/telegram-archived.txt",    "data/telegram-pins.txt",        "data/telegram-hidden.txt",
                           "data/telegram-hidden-msgs.txt", "data/telegram-chat-notify.txt", "data/telegram-thumbs.bin",
                           "data/telegram-last.txt",        "data/telegram-saved.txt",       "data/telegram-folder.txt",
                           "data/telegram-drafts.txt"};

// The user may have files of his own in there.
struct picture_drawer {
    const char* path;
    std::string_view names;  // begin so
};
constexpr std::array picture_drawers{picture_drawer{"avatars", "tgav"}, picture_drawer{"photos", "tgph"}};

constexpr std::string_view keys_of_other_dcs = "data/telegram-auth-dc";

// Keys beside the login: those of other data centres, and one that Telegram may not have ended after all.
int remove_other_keys(const char* auth_file)
{
    int removed = tg_file_remove(tg_closed_auth_file(auth_file).c_str());
    for (std::uint32_t dc = 1; dc <= tg_mtproto_dc_options.size(); ++dc) {
        tg_plain_text<64> path;
        tg_format(path, "%s%lu.bin", keys_of_other_dcs, dc);
        removed += tg_file_remove(path.c_str());
    }
    return removed;
}

void remove_lists(const char* peer_cache_file)
{
    for (const char* const path : lists)
        tg_file_remove(path);
    for (const picture_drawer& drawer : picture_drawers) {
        tg_file_remove_all(drawer.path, drawer.names);
        tg_file_arrival().tidy(drawer.path);
    }
    // At the end, since it says whose the others are, and the program may be killed in between.
    tg_file_remove(path_or(peer_cache_file, tg_mtproto_peer_cache_path));
    if (tg_session_forget_account)
        tg_session_forget_account();
}

// --- while the program uses it ---

tg_plain_text<512> used_peer_cache;

bool is_picture(std::string_view path)
{
    return std::ranges::any_of(picture_drawers, [path](const picture_drawer& drawer) {
        return path.starts_with(drawer.path) && tg_name_in(path).starts_with(drawer.names);
    });
}

bool is_lost(std::string_view path)
{
    const bool is_of_account = path == used_peer_cache || std::ranges::find(lists, path) != lists.end() ||
                               path.starts_with(keys_of_other_dcs) || is_picture(path);
    return is_of_account && !tg_mtproto_keeps_login();
}

// --- whose it is ---

tg_peer_cache_entry entry_of(const tg_user_record& user)
{
    tg_peer_cache_entry entry;
    entry.peer = {tg_peer_kind::user, user.id};
    entry.learn(user);
    entry.self = true;
    return entry;
}

// Older versions kept no id. A name can change, and then the lists are read anew.
bool is_same_person(const tg_peer_cache_entry& owner, const tg_peer_cache_entry& user)
{
    if (owner.peer.id != 0)
        return owner.peer.id == user.peer.id;
    const bool has_username = !owner.username.empty() && owner.username == user.username;
    return has_username || (!owner.title.empty() && owner.title == user.title);
}

// Chats that nobody has his name on are the user's from now on.
enum class owner { user, another, unknown };
owner claim_lists(const tg_peer_cache_entry& user, const char* peer_cache_file)
{
    tg_peer_cache_change change(path_or(peer_cache_file, tg_mtproto_peer_cache_path), {nullptr, ""});
    const std::span known = change.cache.entries();
    if (known.empty())
        return owner::unknown;
    const auto self = std::ranges::find_if(known, &tg_peer_cache_entry::self);
    if (self != known.end() && !is_same_person(*self, user))
        return owner::another;
    if (self != known.end() && self->peer == user.peer && self->label() == user.label())
        return owner::user;
    if (self != known.end())
        *self = user;
    else if (tg_peer_cache_entry* const added = tg_peer_cache_add(change.cache, user.peer))
        *added = user;
    change.cache.recount();
    (void)change.save();
    return owner::user;
}

}  // namespace

void tg_use_account(const char* auth_file, const char* peer_cache_file)
{
    tg_file_close_to_others(auth_file);
    tg_mtproto_use_login(auth_file);
    used_peer_cache = path_or(peer_cache_file, tg_mtproto_peer_cache_path);
    tg_file_is_anothers = is_lost;
}

void tg_leave_account()
{
    tg_file_is_anothers = nullptr;
    tg_mtproto_use_login("");
}

bool tg_is_drawer_login(const char* auth_file)
{
    return std::string_view(auth_file) == tg_drawer_auth_file || tg_file_is_same(auth_file, tg_drawer_auth_file);
}

tg_plain_text<160> tg_closed_auth_file(const char* auth_file)
{
    tg_plain_text<160> path(tg_drawer_of(auth_file));
    path.append("telegram-auth-closed.bin");
    return path;
}

bool tg_take_over_account_files(const tg_user_record& user, const char* auth_file, const char* peer_cache_file,
                                tg_login_age age)
{
    if (user.id == 0)
        return false;
    const owner whose = claim_lists(entry_of(user), peer_cache_file);
    if (whose == owner::user || (whose == owner::unknown && age == tg_login_age::known))
        return false;
    remove_other_keys(path_or(auth_file, tg_drawer_auth_file));
    remove_lists(peer_cache_file);
    tg_gui_log("account: another person's files removed");
    return true;
}

void tg_mtproto_logout_remove_files(const char* auth_file, const char* peer_cache_file)
{
    tg_remove_account_keys(auth_file);
    remove_lists(peer_cache_file);
    tg_gui_log("logout: account files removed");
}

int tg_remove_account_keys(const char* auth_file)
{
    const char* const login = path_or(auth_file, tg_drawer_auth_file);
    int removed = tg_file_remove(login);
    // They may be those of somebody who is logging in just now.
    if (!tg_login_turn().is_taken())
        for (const char* const path : keys_to_be)
            removed += tg_file_remove(path);
    return removed + remove_other_keys(login);
}
