#include "tg_download_place.hpp"

#include <algorithm>
#include <array>

#include "tg_charset.hpp"
#include "tg_display.hpp"
#include "tg_file.hpp"
#include "tg_file_name.hpp"
#include "tg_file_place.hpp"
#include "tg_locale.hpp"
#include "tg_platform.hpp"
#include "tg_scan.hpp"

namespace {

constexpr const char* drawer_file = "data/telegram-downloads.txt";
tg_plain_text<96> chosen_drawer;  // empty until it is known

// False when nothing is left of the name, so that the usual drawer takes its place.
bool choose_drawer(std::string_view name)
{
    name = name.substr(0, name.find_last_not_of(tg_blanks) + 1);
    if (name.ends_with('/'))
        name.remove_suffix(1);
    chosen_drawer = name.empty() ? "downloads" : name;
    return !name.empty();
}

struct file_type {
    std::string_view mime_type;
    std::string_view extension;
};
constexpr std::array file_types{
    file_type{"video/mp4", "mp4"},
    file_type{"video/quicktime", "mov"},
    file_type{"video/webm", "webm"},
    file_type{"video/x-matroska", "mkv"},
    file_type{"video/3gpp", "3gp"},
    file_type{"image/jpeg", "jpg"},
    file_type{"image/jpg", "jpg"},
    file_type{"image/png", "png"},
    file_type{"image/gif", "gif"},
    file_type{"image/webp", "webp"},
    file_type{"audio/ogg", "ogg"},
    file_type{"audio/opus", "opus"},
    file_type{"audio/mpeg", "mp3"},
    file_type{"audio/mp4", "m4a"},
    file_type{"audio/x-m4a", "m4a"},
    file_type{"audio/flac", "flac"},
    file_type{"audio/x-flac", "flac"},
    file_type{"audio/wav", "wav"},
    file_type{"audio/x-wav", "wav"},
    file_type{"audio/aac", "aac"},
    file_type{"audio/x-aac", "aac"},
    file_type{"application/pdf", "pdf"},
    file_type{"application/zip", "zip"},
    file_type{"application/x-lha", "lha"},
    file_type{"application/x-tgsticker", "tgs"},
    file_type{"text/plain", "txt"},
};

std::string_view extension_of(std::string_view mime_type)
{
    const std::string_view type = mime_type.substr(0, mime_type.find_first_of("; "));
    const auto* const found =
        std::ranges::find_if(file_types, [&](const file_type& each) { return tg_ascii_same(each.mime_type, type); });
    return found != file_types.end() ? found->extension : "bin";
}

std::string_view word_of(tg_document_kind kind)
{
    static constexpr std::array<std::string_view, 6> words{"file", "sticker", "gif", "video", "voice", "audio"};
    return words[static_cast<std::size_t>(kind)];
}

// Terminals obey control characters, also those that UTF-8 writes with two bytes. Where the text turns, a program's
// name reads as a picture's. And in a command, such as the media player's, the shell runs what stands between
// backquotes, and '"' or '*' may end the name.
constexpr bool belongs_into_name(char32_t letter)
{
    constexpr std::u32string_view never = U"/:\\`\"*";
    return letter >= 0x20 && (letter < 0x7F || letter > 0x9F) && !tg_turns_direction(letter) &&
           never.find(letter) == never.npos;
}

// To the Workbench "x.info" is the icon of "x", which says what opens that.
void keep_from_being_icon(tg_download_path& path)
{
    constexpr std::string_view icon_tail = ".info";
    if (!tg_ascii_ends_with(path, icon_tail))
        return;
    path.assign(path.view().substr(0, path.size() - icon_tail.size()));
    path.append("_info");
}

bool is_there_room(std::uint32_t free_kb, std::uint32_t kb)
{
    // Every 32 KB take one more for their place on the disk, and some room stays.
    return free_kb >= std::uint64_t{kb} + (kb + 1) / 32 + 257;
}

}  // namespace

const char* tg_gui_session_download_dir()
{
    if (!chosen_drawer.empty())
        return chosen_drawer.c_str();
    std::array<char, 256> room;
    tg_file_lines lines(drawer_file, room);
    std::string_view line;
    (void)lines.next(line);
    (void)choose_drawer(line.substr(0, chosen_drawer.capacity()));
    return chosen_drawer.c_str();
}

tg_drawer_choice tg_gui_session_set_download_dir(std::string_view drawer)
{
    if (drawer.empty() || drawer.size() > chosen_drawer.capacity() || !choose_drawer(drawer))
        return tg_drawer_choice::refused;
    tg_file_make_data_drawer();
    tg_plain_text<97> line(chosen_drawer);
    line.append("\n");
    return tg_file_write_text(drawer_file, line) == tg_file_status::ok ? tg_drawer_choice::stored
                                                                       : tg_drawer_choice::not_stored;
}

tg_download_name tg_gui_dl_sanitize_name(std::string_view name)
{
    tg_plain_text<512> clean;
    while (!name.empty()) {
        const std::string_view begin = name;
        if (belongs_into_name(tg_mtproto_utf8_read_codepoint(name)))
            clean.append(begin.substr(0, begin.size() - name.size()));
    }
    // What is called like a passing file of ours would be removed like one.
    std::string_view text = clean;
    const auto find_tail = [&] {
        return std::ranges::find_if(tg_tails_beside,
                                    [&](std::string_view each) { return tg_ascii_ends_with(text, each); });
    };
    for (auto tail = find_tail(); tail != tg_tails_beside.end(); tail = find_tail())
        text.remove_suffix(tail->size());
    // A dot in front hides a file, and two lead to the drawer above.
    return tg_download_name(text.substr(std::min(text.find_first_not_of('.'), text.size())));
}

tg_download_name tg_download_name_of(const tg_document_ref& document)
{
    tg_download_name name = tg_gui_dl_sanitize_name(document.file_name);
    if (name.empty())
        tg_format(name, "%.7s_%08lx.%.4s", word_of(document.kind), static_cast<std::uint32_t>(document.id),
                  extension_of(document.mime_type));
    return name;
}

tg_download_path tg_download_path_in(std::string_view drawer, std::string_view name, std::uint32_t number)
{
    tg_download_path path(drawer);
    if (!drawer.ends_with(':'))
        path.append("/");
    tg_plain_text<16> tail;
    if (number > 1)
        tg_format(tail, "-%lu", number);
    tg_append_file_name(path, tg_platform_file_name(name), tail, tg_platform_longest_file_name());
    keep_from_being_icon(path);
    return path;
}

tg_room_complaint tg_complain_of_room(const char* drawer, std::uint64_t size)
{
    tg_room_complaint text;
    const std::uint32_t free_kb = tg_platform_volume_free_kb(drawer).value_or(0);
    const auto kb = static_cast<std::uint32_t>(size / 1024);
    if (free_kb != 0 && size != 0 && size >> 32 == 0 && !is_there_room(free_kb, kb))
        tg_format(text, tg_str(1820, "Need %lu KB, only %lu KB free in %.16s"), kb + 1, free_kb, drawer);
    return text;
}

tg_room_complaint tg_mtproto_download_note_full(std::string_view drawer, std::uint32_t written)
{
    constexpr std::uint32_t nothing_left = 255;
    tg_room_complaint text;
    const tg_download_path path(drawer);
    const std::optional<std::uint32_t> free_kb = tg_platform_volume_free_kb(path.c_str());
    if (free_kb && *free_kb <= nothing_left)
        tg_format(text, tg_str(1821, "%.20s is full, stopped at %lu KB"), path, written / 1024);
    return text;
}
