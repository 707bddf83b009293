// What the user types in the console's chat: commands, and messages.
#pragma once

#include "tg_console_chat.hpp"

// A line without blanks at its end.
void tg_console_run_line(tg_console_chat& chat, std::string_view line);
// The commands' names.
std::string_view tg_console_overview();

// Typed text as Telegram gets it.
std::string tg_console_utf8(std::string_view typed);

// --- for the commands ---

// A line with something that was received in it, between two texts of our own.
void tg_console_say_about(tg_console_chat& chat, const tg_wording& before, std::string_view received,
                          const tg_wording& after = {0, "."});
// How a change ended. `failed` is for one that was refused or never went out.
inline constexpr tg_wording tg_not_taken{2259, "Telegram did not take it. Try again."};
inline constexpr tg_wording tg_choose_first{2194, "Choose a chat first with /list or /add name."};
bool tg_console_say_end(tg_console_chat& chat, tg_outcome outcome, const tg_wording& done,
                        const tg_wording& failed = tg_not_taken);
// A whole number from 1 on, and nothing else; 0 for all other words.
std::uint32_t tg_console_number(std::string_view word);
// "on", "off", or the other way round than it was.
bool tg_console_switch(std::string_view word, bool is_on);

// --- the commands, each with what was typed behind it ---

// The open chat, and the list of them.
void tg_console_peer(tg_console_chat& chat, std::string_view number);
void tg_console_swap(tg_console_chat& chat, std::string_view);
void tg_console_saved(tg_console_chat& chat, std::string_view);
void tg_console_list(tg_console_chat& chat, std::string_view);
void tg_console_folders(tg_console_chat& chat, std::string_view);
void tg_console_folder(tg_console_chat& chat, std::string_view number);
void tg_console_search(tg_console_chat& chat, std::string_view words);
void tg_console_move(tg_console_chat& chat, std::string_view numbers);
void tg_console_remove(tg_console_chat& chat, std::string_view number);
void tg_console_add(tg_console_chat& chat, std::string_view name);
void tg_console_contacts(tg_console_chat& chat, std::string_view);
void tg_console_history(tg_console_chat& chat, std::string_view);
void tg_console_read(tg_console_chat& chat, std::string_view);
void tg_console_find(tg_console_chat& chat, std::string_view words);

// The open chat's messages.
void tg_console_silent(tg_console_chat& chat, std::string_view text);
void tg_console_later(tg_console_chat& chat, std::string_view wish);
void tg_console_forward(tg_console_chat& chat, std::string_view message_id);
void tg_console_forwardto(tg_console_chat& chat, std::string_view words);
void tg_console_hide(tg_console_chat& chat, std::string_view message_id);
void tg_console_unhide(tg_console_chat& chat, std::string_view);
void tg_console_translate(tg_console_chat& chat, std::string_view);
void tg_console_ids(tg_console_chat& chat, std::string_view on_or_off);
void tg_console_reactions(tg_console_chat& chat, std::string_view);
void tg_console_react(tg_console_chat& chat, std::string_view words);
void tg_console_vote(tg_console_chat& chat, std::string_view answers);
void tg_console_voters(tg_console_chat& chat, std::string_view);
void tg_console_press(tg_console_chat& chat, std::string_view button);

// Files, and what Telegram keeps ready.
void tg_console_sendfile(tg_console_chat& chat, std::string_view path);
void tg_console_photo(tg_console_chat& chat, std::string_view path_and_caption);
void tg_console_getfile(tg_console_chat& chat, std::string_view);
void tg_console_sticker(tg_console_chat& chat, std::string_view number);
void tg_console_gif(tg_console_chat& chat, std::string_view number);
void tg_console_location(tg_console_chat& chat, std::string_view coordinates);

// The topics of an open forum.
void tg_console_topics(tg_console_chat& chat, std::string_view);
void tg_console_topic(tg_console_chat& chat, std::string_view wish);

// The open chat as a whole, its person, and the user's own account.
void tg_console_mute(tg_console_chat& chat, std::string_view duration);
void tg_console_unmute(tg_console_chat& chat, std::string_view);
void tg_console_markread(tg_console_chat& chat, std::string_view);
void tg_console_markunread(tg_console_chat& chat, std::string_view);
void tg_console_ring(tg_console_chat& chat, std::string_view on_or_off);
void tg_console_block(tg_console_chat& chat, std::string_view);
void tg_console_unblock(tg_console_chat& chat, std::string_view);
void tg_console_addcontact(tg_console_chat& chat, std::string_view name);
void tg_console_delcontact(tg_console_chat& chat, std::string_view);
void tg_console_profile(tg_console_chat& chat, std::string_view wish);
void tg_console_devices(tg_console_chat& chat, std::string_view wish);
void tg_console_logout(tg_console_chat& chat, std::string_view wish);

// The console itself, and the program.
void tg_console_help(tg_console_chat& chat, std::string_view);
void tg_console_quit(tg_console_chat& chat, std::string_view);
void tg_console_color(tg_console_chat& chat, std::string_view on_or_off);
void tg_console_bell(tg_console_chat& chat, std::string_view on_or_off);
void tg_console_watch(tg_console_chat& chat, std::string_view seconds);
void tg_console_resize(tg_console_chat& chat, std::string_view);
void tg_console_diff(tg_console_chat& chat, std::string_view on_or_off);
void tg_console_difftest(tg_console_chat& chat, std::string_view);
void tg_console_update(tg_console_chat& chat, std::string_view yes);
void tg_console_language(tg_console_chat& chat, std::string_view);
