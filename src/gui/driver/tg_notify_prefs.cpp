/*
 * Reads and writes the user's choices about news as lines of text, decides whether a chat may
 * ring, and computes the built-in chime. Nothing is cached: each question about a single chat goes
 * through its file again with for_each_chat. A change copies the other chats' lines into a
 * replacement file, adds the new line and commits, so the old file is in place until then.
 * take_chat and write_chat must agree on the form of a line, as must take_setting and
 * tg_notify_preferences_save.
 */
#include "tg_notify_prefs.hpp"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <ctime>
#include <numbers>

#include "tg_charset.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_scan.hpp"

namespace {

// In seconds. It limits the value both when it is read and when it is written.
constexpr std::uint32_t longest_quiet = 3600;
// Longer lines were never written by this program.
constexpr std::size_t longest_line = 320;

// The order has to follow tg_notify_mode, because a word's index is cast to the mode and back.
constexpr std::array<std::string_view, 4> mode_words{"off", "title", "popup", "text"};

// A line break inside a sound's path would end its line, and the rest would be read as a line of
// its own.
bool is_one_line(std::string_view text)
{
    return text.find_first_of("\r\n") == text.npos;
}

void take_quiet(std::string_view text, std::uint32_t& quiet)
{
    std::uint32_t value = 0;
    std::size_t digits = 0;
    for (; digits < text.size() && text[digits] >= '0' && text[digits] <= '9'; ++digits) {
        // Checked before multiplying: value is at most 3600 there and grows to 36009 at most, so
        // it can't overflow.
        if (value > longest_quiet)
            return;
        value = value * 10 + static_cast<std::uint32_t>(text[digits] - '0');
    }
    // "30" and "30 seconds" are taken; "30s" and an empty text leave quiet as it was.
    if (digits > 0 && (digits == text.size() || text[digits] == ' '))
        quiet = std::min(value, longest_quiet);
}

void take_setting(std::string_view line, tg_notify_preferences& preferences)
{
    line = line.substr(0, line.find('\r'));
    if (tg_take_piece(line, "mode=")) {
        // A word that isn't in the list, such as the "auto" written for an unchosen mode, clears
        // mode_chosen and leaves mode alone.
        const auto* const word =
            std::ranges::find_if(mode_words, [line](std::string_view each) { return tg_ascii_same(line, each); });
        preferences.mode_chosen = word != mode_words.end();
        if (preferences.mode_chosen)
            preferences.mode = static_cast<tg_notify_mode>(word - mode_words.begin());
    } else if (tg_take_piece(line, "beep=")) {
        preferences.beep = tg_ascii_same(line, "on");
    } else if (tg_take_piece(line, "quiet=")) {
        take_quiet(line, preferences.quiet_seconds);
    } else if (tg_take_piece(line, "sound=")) {
        // A path that is too long is dropped, not cut, since a cut path would name another file.
        preferences.sound = line.size() <= preferences.sound.capacity() ? line : std::string_view();
    }
}

// --- single chats ---

struct chat_line {
    std::uint64_t peer_id = 0;
    tg_notify_override rule;
};

// "00000000 00001234 ring SOUND", "00000000 00001234 mute-until 1798107396 SOUND" or "sound 00000000 00001234 SOUND"
bool take_chat(std::string_view line, chat_line& chat)
{
    using enum tg_notify_override::kind;
    line = line.substr(0, line.find('\r'));
    const bool has_only_sound = tg_take_piece(line, "sound ");
    std::uint32_t high = 0;
    std::uint32_t low = 0;
    // The id stands in two halves of 32 bits: "00000001 00000002" becomes 0x100000002.
    if (tg_take_fields(line, tg_hex(high), tg_hex(low)) != 2)
        return false;
    chat = {std::uint64_t{high} << 32 | low, {}};
    if (!has_only_sound) {
        const std::string_view word = tg_take_word(line);
        const bool has_end = word == "mute-until";
        if (!has_end && word != "mute" && word != "ring")
            return false;
        chat.rule.rule = word == "ring" ? ring : mute;
        // An end that can't be read becomes 1, a moment long past, so for_each_chat drops the
        // mute. With 0 it would last without end.
        if (has_end)
            chat.rule.mute_until = tg_parse_decimal_ulong(tg_take_word(line)).value_or(1);
    }
    // When nothing but blanks is left, the search gives npos, which min turns into the end of the
    // line and so an empty sound.
    const std::string_view sound = line.substr(std::min(line.find_first_not_of(" \t"), line.size()));
    if (sound.size() > chat.rule.sound.capacity())
        return false;
    chat.rule.sound = sound;
    // A "sound" line without a sound chooses nothing and doesn't count as a chat's line.
    return !has_only_sound || !sound.empty();
}

template <class function>
void for_each_chat(const char* path, const function& take)
{
    // Taken once, so that all lines are measured against the same moment.
    const std::int64_t now = std::time(nullptr);
    std::array<char, longest_line> room;
    tg_file_lines lines(path, room);
    chat_line chat;
    for (std::string_view line; lines.next(line);) {
        if (!take_chat(line, chat))
            continue;
        tg_notify_override& rule = chat.rule;
        // An ended mute loses its rule and its time, but the chat keeps its own sound. The file
        // itself isn't changed.
        if (rule.mute_until != 0 && rule.mute_until <= now)
            rule = {tg_notify_override::kind::none, rule.sound};
        take(chat);
    }
}

void write_chat(std::FILE* file, std::uint64_t peer_id, const tg_notify_override& rule)
{
    using enum tg_notify_override::kind;
    const auto high = static_cast<std::uint32_t>(peer_id >> 32);
    const auto low = static_cast<std::uint32_t>(peer_id);
    const char* const separator = rule.sound.empty() ? "" : " ";
    // The branches cover a mute with an end, any other rule, and a sound alone. With neither rule
    // nor sound no line is written, which is how a choice is removed.
    if (rule.rule == mute && rule.mute_until != 0)
        tg_print(file, "%08lx %08lx mute-until %lu%s%s\n", high, low, static_cast<std::uint32_t>(rule.mute_until),
                 separator, rule.sound);
    else if (rule.rule != none)
        tg_print(file, "%08lx %08lx %s%s%s\n", high, low, rule.rule == mute ? "mute" : "ring", separator, rule.sound);
    else if (!rule.sound.empty())
        tg_print(file, "sound %08lx %08lx %s\n", high, low, rule.sound);
}

// Copies all lines but the chat's own, of any length. False when the old file couldn't be read.
bool copy_others(const char* path, std::uint64_t peer_id, std::FILE* to)
{
    const tg_open_file from = tg_file_fopen_read(path);
    // A missing file just means that there is nothing to copy. After any other error the caller
    // must give up, or the other chats' choices would be lost.
    if (from == nullptr)
        return errno == ENOENT;
    std::string line;
    const auto put_line = [&] {
        chat_line chat;
        // Lines that take_chat doesn't understand are kept as they are.
        if (!take_chat(line, chat) || chat.peer_id != peer_id)
            tg_print(to, "%s\n", line);
        line.clear();
    };
    for (int byte; (byte = std::getc(from.get())) != EOF;)
        if (byte == '\n')
            put_line();
        else
            line += static_cast<char>(byte);
    // The last line may lack its line break; it is copied too and gets one.
    if (!line.empty())
        put_line();
    // getc returns EOF at the end and after a read error alike. Telling them apart keeps half a
    // copy from replacing the file.
    return std::ferror(from.get()) == 0;
}

}  // namespace

tg_notify_preferences tg_notify_preferences_load(const char* path)
{
    tg_notify_preferences preferences;
    std::array<char, longest_line> room;
    tg_file_lines lines(path, room);
    for (std::string_view line; lines.next(line);)
        take_setting(line, preferences);
    return preferences;
}

void tg_notify_preferences_take(tg_gui_notifications& notifications)
{
    const tg_notify_preferences wanted = tg_notify_preferences_load(tg_gui_notification_file);
    notifications.mode = wanted.mode;
    notifications.mode_chosen = wanted.mode_chosen;
    // A mode worked out from earlier preferences doesn't hold for the new ones.
    notifications.mode_resolved = false;
    notifications.sound_on = wanted.beep;
    notifications.quiet_seconds = wanted.quiet_seconds;
    notifications.sound_file = wanted.sound;
    notifications.chat_file = tg_notify_chat_file;
}

bool tg_notify_preferences_save(const char* path, const tg_notify_preferences& preferences)
{
    if (!is_one_line(preferences.sound))
        return false;
    const auto mode = static_cast<std::size_t>(preferences.mode);
    tg_plain_text<512> text;
    // The sound line is left out when there is no sound. A chosen popup mode with a beep and 30
    // seconds gives the lines "mode=popup", "beep=on" and "quiet=30".
    tg_format(text, "mode=%s\nbeep=%s\n%s%s%squiet=%lu\n",
              preferences.mode_chosen ? mode_words[std::min(mode, mode_words.size() - 1)] : "auto",
              preferences.beep ? "on" : "off", preferences.sound.empty() ? "" : "sound=", preferences.sound,
              preferences.sound.empty() ? "" : "\n", std::min(preferences.quiet_seconds, longest_quiet));
    return tg_file_write_text(path, text) == tg_file_status::ok;
}

tg_notify_override tg_notify_override_get(const char* path, std::uint64_t peer_id)
{
    tg_notify_override found;
    // Goes on to the end of the file, so the last line wins if a chat has several.
    for_each_chat(path, [&](const chat_line& chat) {
        if (chat.peer_id == peer_id)
            found = chat.rule;
    });
    return found;
}

std::vector<tg_muted_here> tg_notify_muted_here(const char* path)
{
    // Read before for_each_chat reads the clock itself. A mute that it still lets through thus has
    // time left here, unless the clock is put back in between.
    const std::int64_t now = std::time(nullptr);
    std::vector<tg_muted_here> muted;
    for_each_chat(path, [&](const chat_line& chat) {
        const std::int64_t until = chat.rule.mute_until;
        if (chat.rule.rule == tg_notify_override::kind::mute)
            muted.push_back({chat.peer_id, until != 0 ? until - now : tg_no_end});
    });
    return muted;
}

bool tg_notify_override_set(const char* path, std::uint64_t peer_id, const tg_notify_override& wanted)
{
    if (!is_one_line(wanted.sound))
        return false;
    tg_file_replacement file = tg_file_fopen_replace(path);
    // The chat's old line is left out of the copy, so wanted replaces rule, end and sound
    // together. To change one of them, pass the others along.
    if (!file || !copy_others(path, peer_id, file.stream()))
        return false;
    write_chat(file.stream(), peer_id, wanted);
    return file.commit() == tg_file_status::ok;
}

void tg_notify_override_move(const char* path, std::uint64_t from, std::uint64_t to)
{
    const tg_notify_override choice = tg_notify_override_get(path, from);
    // The old choice is removed when the new chat has one, its own or the one just written. If
    // writing fails, the old one stays. The two ids must differ, or the choice would be removed.
    if (choice.is_chosen() &&
        (tg_notify_override_get(path, to).is_chosen() || tg_notify_override_set(path, to, choice)))
        (void)tg_notify_override_set(path, from, {});
}

bool tg_notify_should_ring(const tg_notify_case& news)
{
    using enum tg_notify_override::kind;
    // A failed local clock forbids the ring, as its 0 would be stored as last_ring and mean that
    // the chat never rang. A server time of 0 lies before any mute's end, so such a chat stays
    // quiet.
    const bool is_unwanted = news.peer_silent || news.chat_is_open || news.rule == mute ||
                             news.server_time < news.mute_until || news.local_time == 0;
    const bool is_chat = news.peer == tg_peer_kind::user;
    // A channel without a rule is refused below, one with ring goes on; kinds that are neither
    // user nor group don't ring at all.
    const bool is_group = news.peer == tg_peer_kind::chat || news.peer == tg_peer_kind::channel;
    // Groups are quiet unless the user wants to hear them.
    if (is_unwanted || !(is_chat || (is_group && news.rule == ring)))
        return false;
    return news.last_ring == 0 || tg_notify_quiet_is_over(news.last_ring, news.local_time, news.quiet_seconds);
}

bool tg_notify_quiet_is_over(std::int64_t last_ring, std::int64_t now, std::uint32_t quiet_seconds)
{
    // With a ring at 1000 and 30 seconds, 1029 is too early and 1030 is enough; 900 passes because
    // the clock went back.
    return now < last_ring || now - last_ring >= std::int64_t{quiet_seconds};
}

void tg_notify_chime_render(std::span<std::int8_t, tg_notify_chime_length> samples)
{
    // One wave, between -127 and 127.
    static constexpr auto sine = [] {
        std::array<std::int32_t, 256> wave{};
        for (std::size_t i = 0; i < wave.size(); ++i) {
            // Both halves use angles from 0 up to pi, where twelve terms are enough, and the
            // second half is negated. As the sum isn't negative there, adding 0.5 rounds properly.
            const double x = 2 * std::numbers::pi * static_cast<double>(i < 128 ? i : i - 128) / 256;
            // Taylor's series; the compiler has no sine.
            double term = x;
            double sum = x;
            for (int n = 1; n < 12; ++n) {
                // Each term is made from the one before: the first step multiplies x by -x * x /
                // 6.
                term *= -x * x / ((2.0 * n) * (2.0 * n + 1));
                sum += term;
            }
            const auto value = static_cast<std::int32_t>(127 * sum + 0.5);
            wave[i] = i < 128 ? value : -value;
        }
        return wave;
    }();
    constexpr std::uint32_t rate = 22050;
    // Two tones of 2420 samples, about 0.11 seconds each, fill the span exactly.
    constexpr std::uint32_t length = tg_notify_chime_length / 2;
    constexpr std::uint32_t attack = 64;
    auto* sample = samples.data();
    for (const std::uint32_t tone : {880U, 1319U}) {
        // The full range of phase is one wave, and its top 8 bits pick the sample, so overflow
        // just starts the next wave. For 880 the division gives 2615, which is about 879.8 Hz.
        const std::uint32_t step = (tone * 65536 / rate) << 16;
        std::uint32_t phase = 0;
        for (std::uint32_t i = 0; i < length; ++i, phase += step) {
            const std::uint32_t fading = (length - i) * 256 / length;
            // Squaring makes the tone fade faster at first: halfway, fading is 128 and loudness
            // 64. From the highest loudness of 256, dividing by 320 below leaves at most 101,
            // which fits the signed 8 bits.
            std::uint32_t loudness = fading * fading >> 8;
            // Rises from 0 over the first 64 samples, so that a tone doesn't start with a click.
            if (i < attack)
                loudness = loudness * i / attack;
            *sample++ = static_cast<std::int8_t>(sine[phase >> 24] * static_cast<std::int32_t>(loudness) / 320);
        }
    }
}
