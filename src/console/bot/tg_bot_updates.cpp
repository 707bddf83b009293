#include "tg_bot_updates.hpp"

#include "tg_bot_inbox.hpp"
#include "tg_bot_report.hpp"
#include "tg_bot_say.hpp"
#include "tg_platform.hpp"
#include "tg_scan.hpp"

namespace {

constexpr int done = 0;
constexpr int failed = 2;
constexpr std::uint32_t most_updates = 5;

// What is said around the updates. The last three get the number of updates and of answers.
struct wording {
    std::string_view label;
    std::string_view offset_loaded;
    std::string_view nothing_waits;
    std::string_view more_wait;
    std::string_view processed;

    // Whoever hears of the offset also hears that it was saved.
    bool tells_offset() const { return !offset_loaded.empty(); }
};

constexpr wording plain_words{
    .label = "telegram read once state",
    .offset_loaded = "telegram offset loaded: %s\n",
    .nothing_waits = "telegram read once state: no update to process\n",
    .more_wait = "telegram read once state: update limit reached: %lu\n",
    .processed = "telegram read once state: processed %lu update(s)\n",
};
constexpr wording inbox_words{
    .label = plain_words.label,
    .offset_loaded = "inbox offset loaded: %s\n",
    .nothing_waits = "inbox: no update to process\n",
    .more_wait = "inbox update limit reached: %lu\n",
    .processed = "inbox processed: %lu update(s)\n",
};
constexpr wording chat_words{
    .label = plain_words.label,
    .offset_loaded = "",
    .nothing_waits = "chat: no new messages\n",
    .more_wait = "chat: update limit reached: %lu\n",
    .processed = "",
};
constexpr wording human_words{
    .label = plain_words.label,
    .offset_loaded = "",
    .nothing_waits = "",
    .more_wait = "more messages pending\n",
    .processed = "",
};
constexpr wording echo_words{
    .label = "telegram echo once state",
    .offset_loaded = "telegram offset loaded: %s\n",
    .nothing_waits = "telegram echo once state: no update to process\n",
    .more_wait = "telegram echo once state: update limit reached: %lu\n",
    .processed = "telegram echo once state: processed %lu update(s), sent %lu message(s)\n",
};

using found_update = std::optional<tg_bot_update_summary>;

// False when what Telegram sent makes no sense.
bool find_update(std::string_view label, const tg_bot_call_result& call, std::uint32_t index, found_update& update)
{
    const tg_bot_status status = tg_bot_get_updates_at(call, index, update);
    if (status != tg_bot_status::ok)
        tg_bot_say("%s: %s failed: %s\n", label, index < most_updates ? "update" : "update limit check",
                   tg_bot_status_name(status));
    return status == tg_bot_status::ok;
}

bool find_next_offset(std::string_view label, const tg_bot_update_summary& update, tg_bot_number& offset)
{
    const tg_bot_status status = tg_bot_update_next_offset(update, offset);
    if (status != tg_bot_status::ok)
        tg_bot_say("%s: next offset failed: %s\n", label, tg_bot_status_name(status));
    return status == tg_bot_status::ok;
}

enum class keeping { kept, not_kept, left_to_another };

// Keeps an update and notes where the next one begins, which is one step for one program at a time. Another one
// may have done so since the offset was read.
template <class function>
keeping keep_in_turn(const char* offset_file, const tg_bot_number& offset, const tg_bot_number& next, bool is_told,
                     function keep)
{
    tg_file_replacement turn = tg_file_fopen_change(offset_file);
    tg_bot_number now;
    if (!tg_offset_state_load_file(offset_file, now))
        return keeping::not_kept;
    if (!now.empty() && now != offset)
        return keeping::left_to_another;
    // Without a place for the offset it would be kept again each time.
    const bool is_kept = !turn || keep();
    return is_kept && tg_offset_state_save_file(std::move(turn), next, is_told) ? keeping::kept : keeping::not_kept;
}

// Handles the updates one by one, and notes after each where the next one begins. `show` gets the update, its
// place, the next offset and the count of answers; `keep` the update and the next offset.
template <class show_function, class keep_function>
int read_waiting(const tg_bot_files& files, const wording& words, show_function show, keep_function keep)
{
    tg_bot_number offset;
    if (!tg_offset_state_load_file(files.offset, offset))
        return failed;
    tg_bot_say(words.offset_loaded, offset.empty() ? "none" : offset.c_str());
    const tg_bot_call_result call = tg_bot_get_updates_from_token_file(files.token, offset);
    if (!tg_bot_tell_failure(words.label, call))
        return failed;

    std::uint32_t answers = 0;
    found_update update;
    for (std::uint32_t index = 0;; ++index) {
        if (!find_update(words.label, call, index, update))
            return failed;
        if (update && index == most_updates)
            tg_bot_say(words.more_wait, most_updates);
        if (!update || index == most_updates) {
            tg_bot_say(index == 0 ? words.nothing_waits : words.processed, index, answers);
            return done;
        }
        tg_bot_number next;
        if (!find_next_offset(words.label, *update, next) || !show(*update, index, next, answers))
            return failed;
        const keeping end =
            keep_in_turn(files.offset, offset, next, words.tells_offset(), [&] { return keep(*update, next); });
        // What that program leaves is there for the next reading.
        if (end != keeping::kept)
            return end == keeping::not_kept ? failed : done;
        offset = next;
    }
}

// --- ways to show an update ---

void show_plain(std::string_view label, const tg_bot_update_summary& update, std::uint32_t index)
{
    tg_bot_say("%s update index: %lu\n", label, index);
    tg_print_update_summary(update);
}

void show_text(const tg_bot_update_summary& update)
{
    tg_bot_message_text text;
    if (update.kind == tg_bot_message_kind::unsupported)
        text = "<non-text or unsupported message>";
    else if (!update.text)
        text = tg_inbox_content_text(update);
    else if (const tg_json_status status = tg_bot_message_text_of(update, text); status != tg_json_status::ok)
        tg_format(text, "<decode failed: %s>", tg_json_status_name(status));
    tg_bot_say("inbox text: %s\n", tg_bot_in_one_line(text));
}

void show_item(const tg_bot_update_summary& update, std::uint32_t index)
{
    tg_bot_say("inbox item: %lu\ninbox update: %s\n", index, update.update_id);
    if (!update.has_message())
        return tg_bot_say("inbox message: none\n");
    tg_bot_say("inbox date: %s\ninbox chat: %s\ninbox sender: %s\ninbox type: %s\n", tg_format_inbox_date(update.date),
               update.chat_id, tg_bot_in_one_line(update.sender.empty() ? "unknown" : update.sender.view()),
               tg_bot_message_kind_name(update.kind));
    show_text(update);
    tg_bot_say("inbox line: %s\n", tg_build_inbox_line(update));
}

bool is_file(const char* path)
{
    return path != nullptr && *path != '\0';
}

// The log first, since it has everything: whoever is interrupted finds a message twice rather than
// not at all.
bool keep(const tg_bot_files& files, const tg_bot_update_summary& update, bool is_told)
{
    return (!is_file(files.inbox_log) || tg_append_inbox_log_line_mode(files.inbox_log, update, is_told)) &&
           (!is_file(files.chat_state) || !update.has_message() ||
            tg_update_chat_state_file_mode(files.chat_state, update, is_told));
}

bool keep_nothing(const tg_bot_update_summary&, const tg_bot_number&)
{
    return true;
}

// --- echo ---

// Whoever writes to the bot can't stop it: by a text that is too long for an answer, or by blocking the bot before one
// comes.
bool can_never_be_answered(const tg_bot_call_result& refused)
{
    return refused.status == tg_bot_status::ok && (refused.http_status_code == 400 || refused.http_status_code == 403);
}

enum class echo_end { sent, has_no_text, unanswerable, not_sent };

echo_end echo(std::string_view label, const char* token_file, const tg_bot_update_summary& update)
{
    if (!update.text) {
        tg_bot_say("%s: update has no text message\n", label);
        return echo_end::has_no_text;
    }
    tg_bot_message_text text;
    tg_plain_text<512> reply("Echo: ");
    if (tg_bot_message_text_of(update, text) != tg_json_status::ok || !reply.append(text)) {
        tg_bot_say("%s: echo text too long\n", label);
        return echo_end::unanswerable;
    }
    const tg_bot_call_result call = tg_bot_send_message_from_token_file(token_file, update.chat_id, reply);
    return tg_bot_tell(label, call)      ? echo_end::sent
           : can_never_be_answered(call) ? echo_end::unanswerable
                                         : echo_end::not_sent;
}

// A failure ends the reading, and its update is met again. A message that can't be answered is only noted.
int echo_waiting(const tg_bot_files& files, bool& has_unanswered)
{
    return read_waiting(
        files, echo_words,
        [&](const auto& update, auto index, const auto& next, std::uint32_t& answers) {
            show_plain(echo_words.label, update, index);
            tg_bot_say("telegram next offset: %s\n", next);
            const echo_end end = echo(echo_words.label, files.token, update);
            answers += end == echo_end::sent ? 1 : 0;
            has_unanswered = has_unanswered || end == echo_end::unanswerable;
            return end != echo_end::not_sent;
        },
        keep_nothing);
}

// --- loops ---

bool complain(std::string_view what, std::string_view reason)
{
    tg_bot_say("telegram %s loop: %s\n", what, reason);
    return false;
}

struct pace {
    std::uint32_t seconds = 0;
    std::uint32_t most = 0;

    // What is wrong is said.
    bool read(std::string_view what, std::string_view seconds_text, std::string_view most_text)
    {
        const std::optional<std::uint32_t> wait = tg_parse_decimal_ulong(seconds_text);
        if (!wait)
            return complain(what, "invalid poll seconds");
        const std::optional<std::uint32_t> count = tg_parse_decimal_ulong(most_text);
        if (!count)
            return complain(what, "invalid max iterations");
        if (*wait > 3600)
            return complain(what, "poll seconds must be <= 3600");
        if (*count < 1 || *count > 10000)
            return complain(what, "max iterations must be between 1 and 10000");
        seconds = *wait;
        most = *count;
        return true;
    }
};

template <class function>
int repeat(std::string_view what, std::string_view seconds, std::string_view most, function pass)
{
    pace chosen;
    if (!chosen.read(what, seconds, most))
        return failed;
    for (std::uint32_t round = 1;; ++round) {
        tg_bot_say("telegram %s loop iteration: %lu/%lu\n", what, round, chosen.most);
        const int status = pass();
        if (status != done || round == chosen.most)
            return status;
        if (chosen.seconds == 0)
            continue;
        tg_bot_say("telegram %s loop sleep: %lu seconds\n", what, chosen.seconds);
        tg_platform_sleep_seconds(chosen.seconds);
    }
}

}  // namespace

int tg_run_telegram_get_updates_paths(const char* token_file, const char* offset)
{
    const tg_bot_call_result call = tg_bot_get_updates_from_token_file(token_file, offset != nullptr ? offset : "");
    if (!tg_bot_tell("telegram", call))
        return failed;
    found_update update;
    for (std::uint32_t index = 0; index < most_updates; ++index) {
        if (!find_update("telegram getUpdates", call, index, update))
            return failed;
        if (!update && index == 0)
            tg_bot_say("telegram update: none\n");
        if (!update)
            return done;
        show_plain("telegram", *update, index);
    }
    tg_bot_say("telegram getUpdates: summary limited to %lu updates\n", most_updates);
    return done;
}

int tg_run_telegram_read_once_state_paths(const tg_bot_files& files, tg_bot_reading reading)
{
    switch (reading) {
        case tg_bot_reading::plain:
            return read_waiting(
                files, plain_words,
                [](const auto& update, auto index, const auto& next, auto&) {
                    show_plain(plain_words.label, update, index);
                    tg_bot_say("telegram next offset: %s\n", next);
                    return true;
                },
                keep_nothing);
        case tg_bot_reading::inbox:
            return read_waiting(
                files, inbox_words,
                [](const auto& update, auto index, const auto&, auto&) {
                    show_item(update, index);
                    return true;
                },
                [&files](const auto& update, const auto& next) {
                    const bool is_kept = keep(files, update, true);
                    if (is_kept)
                        tg_bot_say("inbox next offset: %s\n", next);
                    return is_kept;
                });
        default:
            return read_waiting(
                files, reading == tg_bot_reading::chat ? chat_words : human_words,
                [](const auto& update, auto, const auto&, auto&) {
                    tg_bot_say_message(update);
                    return true;
                },
                [&files](const auto& update, const auto&) { return keep(files, update, false); });
    }
}

bool tg_bot_has_news(const tg_bot_files& files)
{
    tg_bot_number offset;
    if (!tg_offset_state_load_file(files.offset, offset))
        return true;
    const tg_bot_call_result call = tg_bot_get_updates_from_token_file(files.token, offset);
    found_update update;
    return !call.is_done() || tg_bot_get_updates_at(call, 0, update) != tg_bot_status::ok || update;
}

int tg_run_telegram_echo_once_paths(const char* token_file, const char* offset)
{
    constexpr std::string_view label = "telegram echo once";
    const tg_bot_call_result call = tg_bot_get_updates_from_token_file(token_file, offset != nullptr ? offset : "");
    found_update update;
    if (!tg_bot_tell_failure(label, call) || !find_update(label, call, 0, update))
        return failed;
    if (!update) {
        tg_bot_say("telegram update: none\n%s: no update to process\n", label);
        return done;
    }
    tg_print_update_summary(*update);
    tg_bot_number next;
    if (!find_next_offset(label, *update, next))
        return failed;
    tg_bot_say("telegram next offset: %s\n", next);
    const echo_end end = echo(label, token_file, *update);
    return end == echo_end::sent || end == echo_end::has_no_text ? done : failed;
}

int tg_run_telegram_echo_once_state_paths(const tg_bot_files& files)
{
    bool has_unanswered = false;
    const int status = echo_waiting(files, has_unanswered);
    return has_unanswered ? failed : status;
}

int tg_run_telegram_read_loop_paths(const tg_bot_files& files, tg_bot_reading reading, std::string_view poll_seconds,
                                    std::string_view most)
{
    return repeat("read", poll_seconds, most, [&] { return tg_run_telegram_read_once_state_paths(files, reading); });
}

int tg_run_telegram_echo_loop_paths(const tg_bot_files& files, std::string_view poll_seconds, std::string_view most)
{
    bool has_unanswered = false;
    const int status = repeat("echo", poll_seconds, most, [&] { return echo_waiting(files, has_unanswered); });
    return has_unanswered ? failed : status;
}
