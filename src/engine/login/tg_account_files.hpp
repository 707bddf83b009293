// What the program keeps of an account in its drawer: keys, which let somebody in, and lists, which mean something to
// him alone. The file of known chats names the owner of them all.
#pragma once

#include <functional>

#include "tg_user.hpp"

// The drawer's own login. A command may be told another one, which then is all that it touches.
inline constexpr const char* tg_drawer_auth_file = "telegram-auth.bin";
bool tg_is_drawer_login(const char* auth_file);
// Where a login is kept that Telegram has ended.
tg_plain_text<160> tg_closed_auth_file(const char* auth_file);

// The program uses this login and its lists from now on, until it leaves them. When another program removes or replaces
// the login meanwhile, the lists are somebody else's, and nothing that this one does gets into them.
void tg_use_account(const char* auth_file, const char* peer_cache_file);
void tg_leave_account();

// Somebody is logged in here. What another person has left in the drawer goes, but not the login itself, which may be
// the new one. False when there was nothing of anybody else. Where the file of known chats is lost or damaged, nobody
// knows whose the others are: they stay with the login that was there, and go when there is a new one.
enum class tg_login_age { known, made_new };
bool tg_take_over_account_files(const tg_user_record& user, const char* auth_file, const char* peer_cache_file,
                                tg_login_age age);

// All of it, once the session is closed. What the program keeps of the computer stays: its API credentials, the tokens
// for the next login, settings and downloads.
void tg_mtproto_logout_remove_files(const char* auth_file, const char* peer_cache_file);
// The keys alone: the lists stay for whoever comes back. Gives how many there were.
int tg_remove_account_keys(const char* auth_file);

// Whoever removes lists then lets the chat session, which sets this, forget what it holds of the account: it would
// write it back into the files.
extern std::function<void()> tg_session_forget_account;
