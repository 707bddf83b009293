/*
 * Keeps the options in step with what the system can read, and installs a WEBP datatype on
 * request. An offer takes its two files from files(), asks through wants_it(), and hands both to
 * the session in one call. The outcome becomes a line in the window, or a requester where a
 * particular file stood in the way. After an install, use_datatype() runs
 * tg_gui_window_look_for_stickers() again, so that stickers can change without a restart.
 */
#include "tg_gui_stickers.hpp"

#include "tg_file.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_image_dt.hpp"
#include "tg_log.hpp"
#include "tg_media.hpp"
#include "tg_new_versions.hpp"
#include "tg_release.hpp"

namespace {

constexpr tg_wording title{626, "Sticker pictures"};

// The order counts: index 0 is the datatype and index 1 its descriptor, as in tg_webp_datatype(),
// and the offer reads its size and both destinations by these indexes. A swap would pair a file
// with the size and hash of the other.
std::array<tg_file_to_install, 2> files()
{
    const std::array<tg_released_file, 2> released = tg_webp_datatype();
    return {tg_file_to_install{{"webp-45.4-os4.datatype", released[0].size, released[0].sha256},
                               "data/webp-datatype.tmp",
                               "SYS:Classes/DataTypes/webp.datatype"},
            tg_file_to_install{{"WebP-45.4.descriptor", released[1].size, released[1].sha256},
                               "data/webp-descriptor.tmp",
                               "DEVS:DataTypes/WebP"}};
}

bool wants_it(tg_gui_chat_window& window, std::span<const tg_file_to_install> datatype)
{
    constexpr std::int32_t install = 1;
    tg_plain_text<96> from;
    tg_format(from, tg_str(647, "its Telegram channel, @%.40s,"), tg_update_main_channel());
    tg_plain_text<767> text;
    // The size is rounded up to whole KB: 2048 bytes show as 2, and 2049 as 3.
    tg_format(text,
              tg_str(648,
                     "Stickers are WEBP pictures, and this system has\nno datatype that reads them.\n\nSorvane can "
                     "fetch its own webp.datatype (%lu KB)\nfrom %s\nand install it:\n\n    %s\n    %s\n\nNo file "
                     "already there is replaced."),
              (datatype[0].file.size + 1023) / 1024, from, datatype[0].destination, datatype[1].destination);
    return tg_gui_amiga_easyreq_cancel_args(window.window,
                                            {tg_str(title), text.c_str(), tg_str(627, "Install|Cancel")}) == install;
}

// `why` serves as the format, so it needs exactly one string placeholder, for `path`.
void explain(tg_gui_chat_window& window, const tg_wording& why, std::string_view path)
{
    window.announce({359, "The WEBP datatype was not installed"});
    tg_plain_text<767> text;
    tg_format(text, tg_str(why), path);
    tg_gui_amiga_easyreq_args(window.window, {tg_str(title), text.c_str(), tg_str(600, "OK")});
}

void use_datatype(tg_gui_chat_window& window)
{
    // The refresh comes first, because both checks below ask what the system reads now.
    tg_image_dt_refresh();
    tg_gui_window_look_for_stickers(window.state.options);
    // Asked directly, not taken from webp_available, which is also false when the user has
    // switched stickers off.
    const bool is_read = tg_image_dt_reads_webp();
    tg_gui_log(is_read ? "webp: datatype installed, it reads WEBP" : "webp: datatype installed, not seen yet");
    window.say(is_read ? tg_wording{357, "WEBP datatype installed: stickers are pictures"}
                       : tg_wording{358, "Datatype installed: restart to see stickers"});
}

}  // namespace

void tg_gui_window_look_for_stickers(tg_gui_options& options)
{
    // With stickers switched off the datatypes aren't asked at all. The result is passed on below
    // either way, so switching them off also ends the stills.
    options.webp_available = options.stickers && tg_image_dt_reads_webp();
    tg_mtproto_set_sticker_stills(options.webp_available);
    if (options.stickers)
        tg_gui_log(options.webp_available ? "stickers: a datatype reads WEBP" : "stickers: no WEBP datatype");
}

// Whether a datatype already reads WEBP isn't checked here: that is up to the caller.
void tg_gui_window_offer_webp(tg_gui_chat_window& window)
{
    const std::array datatype = files();
    // Nobody has released one.
    if (tg_update_main_channel().empty() || datatype[0].file.size == 0)
        return;
    if (!wants_it(window, datatype)) {
        tg_gui_log("webp: the datatype was offered and declined");
        return;
    }
    window.announce({179, "Fetching the WEBP datatype..."});
    // Both temporary files lie in data/, so the drawer has to be there before the install begins.
    tg_file_make_data_drawer();
    // What it holds depends on the result: the path of a file for `taken` and `not_written`, the
    // reason itself for `refused`.
    tg_update_reason reason;
    switch (tg_gui_session_install_channel_files(window.session, tg_update_main_channel(), datatype, reason)) {
        case tg_files_installed::done:
            return use_datatype(window);
        case tg_files_installed::taken:
            return explain(window,
                           {649,
                            "A file is already there:\n\n    %.80s\n\nIt was left as it is, and nothing was "
                            "installed.\nIf it is a WEBP datatype that does not work here,\ntake it out by hand "
                            "and ask again."},
                           reason);
        case tg_files_installed::not_written:
            return explain(window, {650, "This file could not be written:\n\n    %.80s\n\nNothing was installed."},
                           reason);
        case tg_files_installed::refused:
            return window.say_refusal(tg_gui_refused, reason);
        case tg_files_installed::not_there:
            return window.say(360, "The WEBP datatype is not posted there yet");
        case tg_files_installed::wrong_file:
            return window.say(361, "Not the file expected: nothing installed");
        case tg_files_installed::not_fetched:
            return window.say(362, "Could not fetch the WEBP datatype");
    }
}
