// New versions of the program: looking for them in the channels that announce them, and installing one.
#pragma once

#include "tg_known_versions.hpp"
#include "tg_session.hpp"
#include "tg_version_install.hpp"

// --- what the user wants ---

// Somebody announces versions of this program.
bool tg_gui_session_update_possible();
bool tg_gui_session_update_can_install();
bool tg_gui_session_update_enabled();
// Like the other one, false when it couldn't be saved. Then it holds until the program ends.
bool tg_gui_session_update_set_enabled(bool on);
// To be installed by themselves.
bool tg_gui_session_update_auto();
bool tg_gui_session_update_set_auto(bool on);

// --- looking: once a day, a channel at a time ---

enum class tg_update_look { failed = -1, nothing = 0, news = 1, goes_on = 2 };
// `news` comes with a line for the user: once for each version, and once a day for one that is still to install itself.
using tg_update_line = tg_display_text<96>;
tg_update_look tg_gui_session_update_look(tg_session& session, tg_update_line& line);
// The newest one that is known; empty for none newer than this.
tg_plain_text<32> tg_gui_session_update_newer();
// For a user who asks: all channels at once, whenever the last look was, and also when he wants none.
struct tg_update_answer {
    tg_plain_text<32> newer;          // empty when nobody told of a newer one
    std::string_view channel;         // where that is from
    std::string_view silent_channel;  // one that could not be asked, and why
    tg_plain_text<64> reason;
};
tg_update_answer tg_gui_session_update_ask(tg_session& session);

// --- installing: `reason` says why it failed ---

using tg_update_reason = tg_display_text<96>;
[[nodiscard]] tg_update_result tg_gui_session_update_install(tg_session& session, std::string_view version,
                                                             tg_update_reason& reason);
// The translation into the user's language.
[[nodiscard]] tg_update_result tg_gui_session_language_fetch(tg_session& session, tg_catalog_name& language,
                                                             tg_update_reason& reason);

struct tg_file_to_install {
    tg_channel_file file;
    const char* arrives_at = "";  // until all are there
    const char* destination = "";
};
// All of them, up to four, or none. Files that are there already stay.
enum class tg_files_installed {
    done = 0,
    refused = 1,      // `reason` is Telegram's own word for why
    not_fetched = 2,  // for any other reason
    not_there = 3,    // the channel hasn't got them
    wrong_file = 4,   // one isn't what it should be
    taken = 5,        // `reason` names the file that is there already,
    not_written = 6   // or the one that couldn't be written
};
[[nodiscard]] tg_files_installed tg_gui_session_install_channel_files(tg_session& session, std::string_view channel,
                                                                      std::span<const tg_file_to_install> files,
                                                                      tg_update_reason& reason);
[[nodiscard]] tg_update_result tg_gui_session_fetch_channel_file(tg_session& session, std::string_view channel,
                                                                 const tg_channel_file& file, const char* destination,
                                                                 tg_update_reason& reason);
