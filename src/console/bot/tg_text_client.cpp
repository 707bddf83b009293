/*
 * Runs two interactive clients over one shared loop. The loop takes typed lines, hands each to the
 * client's own handler and calls an idle handler when a line is long in coming; what a handler
 * returns decides whether to prompt again, keep waiting or leave. The command client nests a
 * second loop inside the first for an open chat, while the other has a single loop and sends what
 * isn't a word of its own. Both work on one selected chat, which is loaded at the start and
 * written back when it changes hands, and a failed send or poll ends the client with its exit
 * status.
 */
#include "tg_text_client.hpp"

#include <algorithm>
#include <utility>

#include "tg_bot_inbox.hpp"
#include "tg_bot_report.hpp"
#include "tg_bot_say.hpp"
#include "tg_bot_updates.hpp"
#include "tg_console_parse.hpp"
#include "tg_file.hpp"
#include "tg_scan.hpp"
#include "tg_selected_chat.hpp"
#include "tg_terminal.hpp"
#include "tg_tls.hpp"
#include "tg_typed_lines.hpp"

namespace {

constexpr int done = 0;
constexpr int failed = 2;

using chat_id_text = tg_plain_text<64>;

// No text, no number and 0 all give the fallback, and what is too long is cut: 5000 becomes 3600.
// A fallback of 0 therefore means that nothing is read unless the user asks for it.
std::uint32_t tg_text_client_initial_watch_seconds(const char* text, std::uint32_t fallback)
{
    constexpr std::uint32_t longest = 3600;
    const std::uint32_t seconds = tg_parse_decimal_ulong(text != nullptr ? text : "").value_or(0);
    return seconds > 0 ? std::min(seconds, longest) : fallback;
}

// One minus may stand in front, as in "-10042", but not alone. The length limit counts the minus,
// because the whole text has to fit into a chat_id_text.
bool tg_text_client_is_chat_id_text(std::string_view text)
{
    const std::string_view digits = text.substr(text.starts_with('-') ? 1 : 0);
    return !digits.empty() && digits.find_first_not_of("0123456789") == digits.npos &&
           text.size() <= chat_id_text::capacity();
}

// What both clients do.
class talk {
public:
    talk(const tg_bot_files& files, tg_bot_reading reading) : files_(files), reading_(reading) {}

    // For the end of the program.
    int status() const { return status_; }

protected:
    // `wait` is for more of what the user types, at the prompt that is there.
    enum class then { go_on, wait, back, input_ended, quit };

    // A failure ends the client.
    then after(int status)
    {
        // The status is kept apart from the returned step: `quit` alone doesn't tell whether the
        // user wanted to leave or something failed, and callers look at status() for that.
        status_ = status;
        return status == done ? then::go_on : then::quit;
    }
    then poll() { return after(tg_run_telegram_read_once_state_paths(files_, reading_)); }
    then send(std::string_view chat_id, std::string_view text)
    {
        // Remembered before the call, so that further pieces of an overlong line go to the same
        // chat.
        recipient_ = chat_id;
        const tg_bot_call_result call = tg_bot_send_message_from_token_file(files_.token, chat_id, text);
        return after(tg_bot_tell_failure("telegram", call) ? done : failed);
    }
    then send_and_poll(std::string_view chat_id, std::string_view text)
    {
        const then next = send(chat_id, text);
        return next == then::go_on ? poll() : next;
    }

    // Hands over one typed line after the other. `idle` is called when so many seconds have passed
    // without one; 0 is never.
    template <class start, class wait, class command>
    then converse(const std::uint32_t& seconds, start prompt, wait idle, command obey)
    {
        // `seconds` is a reference on purpose: a handler may change the interval while the loop
        // runs, and the next wait uses the new one. After `go_on` the prompt is shown again, after
        // `wait` it isn't, since it still stands there. Whatever else a handler returns ends the
        // loop and goes to the caller.
        then next = then::go_on;
        tg_typed_lines::piece typed;
        while (next == then::go_on || next == then::wait) {
            if (next == then::go_on)
                prompt();
            const tg_typed kind = lines_.next(seconds, typed);
            const std::string_view text = tg_trimmed(typed);
            if (kind == tg_typed::end)
                return then::input_ended;
            if (kind == tg_typed::nothing) {
                next = idle();
            } else if (kind == tg_typed::line) {
                // A new line starts without a recipient. If its handler sends nothing, as with a
                // command that only prints, the pieces that follow it find none and are dropped
                // instead of going to the chat of an earlier line.
                recipient_.clear();
                next = obey(text);
            } else if (!recipient_.empty() && !text.empty()) {
                // This is a further piece of a line that was too long for one. It bypasses the
                // handler, so a piece that happens to look like a command is sent as text. The
                // recipient is copied because send() assigns to recipient_, and the argument would
                // otherwise be a view into that same member.
                next = send(chat_id_text(recipient_), text);
            }
        }
        return next;
    }

    // Only a reference: the caller's files have to outlive the client.
    const tg_bot_files& files_;
    const tg_bot_reading reading_;
    tg_selected_chat selected_;

private:
    tg_typed_lines lines_;
    chat_id_text recipient_;  // of the line at hand, for what is longer than one message
    int status_ = done;
};

// --- the text client ---

bool tg_text_client_print_chat_line(std::uint32_t number, std::string_view line)
{
    tg_client_state_chat chat;
    if (!tg_client_state_parse_line(line, chat))
        return false;
    tg_bot_say("%lu. %s", number, chat.id);
    if (!chat.sender.empty())
        tg_bot_say(" %s", chat.sender);
    if (!chat.date.empty())
        tg_bot_say(" %s", chat.date);
    if (!chat.text.empty())
        tg_bot_say(" - %s", chat.text);
    tg_bot_say("\n");
    return true;
}

void tg_text_client_print_last_inbox_line(const char* path)
{
    constexpr std::size_t before_text = 512;
    static std::array<char, before_text + tg_bot_message_text::capacity()> room;
    std::string_view end;
    const tg_file_status status = tg_inbox_log_end(path, room, end);
    if (status != tg_file_status::ok)
        return tg_bot_say("telegram inbox last: read failed: %s\n", tg_file_status_name(status));
    // Trimming comes first, because the line break at the end of the log would otherwise make the
    // last line an empty one. For "a\nb\n" that leaves "a\nb", and "b" is shown. Without a line
    // break rfind() gives npos, and npos + 1 is 0, so all of it is shown.
    end = tg_trimmed(end);
    tg_bot_say("telegram inbox last: %s\n", end.empty() ? "none" : end.substr(end.rfind('\n') + 1));
}

constexpr std::string_view client_help =
    "telegram text client commands:\n"
    "  /read, /refresh, p      receive new messages\n"
    "  /watch <seconds>, /watch off\n"
    "                           auto-read while waiting at the prompt\n"
    "  /chats, l               show saved chats\n"
    "  /last                   show last inbox line\n"
    "  /status                 show local files, offset and selected chat\n"
    "  /open <index>           open a send/read chat loop\n"
    "  <index>                 open saved chat by number\n"
    "  /send <text>            send to the selected chat\n"
    "  /send-id <chat-id> <text>\n"
    "                           send directly and select that chat\n"
    "  reply <index> <text>    send to saved chat index\n"
    "  /help                   show help\n"
    "  /quit                   quit\n";

constexpr std::string_view chat_help =
    "telegram chat commands:\n"
    "  <text>                  send text to the selected chat\n"
    "  /read, /refresh, /p     receive new messages\n"
    "  /watch <seconds>        set automatic receive interval\n"
    "  /watch off              disable automatic receive\n"
    "  /chats                  show saved chats\n"
    "  /last                   show last inbox line\n"
    "  /status                 show local files, offset and selected chat\n"
    "  /help                   show chat commands\n"
    "  /back                   return to console\n"
    "  /quit                   quit\n";

// The client with commands. Each command is a row in a table with its words and a method, and all
// these methods have one signature so that both levels, the prompt and an open chat, can share
// them. The level that is passed along carries the name for messages, the help and the interval,
// so the same method speaks and acts for the level it was called from.
class text_client : public talk {
public:
    text_client(const tg_bot_files& files, const char* poll_seconds)
        : talk(files, tg_bot_reading::chat), poll_seconds_(poll_seconds)
    {
    }

    int run()
    {
        level top{"telegram text client", client_help, tg_text_client_initial_watch_seconds(poll_seconds_, 0)};
        if (!tg_text_client_load_selected_chat(files_.selected_chat, selected_))
            tg_bot_say("telegram selected chat file: invalid, ignoring\n");
        tg_bot_say("%s: manual mode\n", top.name);
        print_status();
        if (top.watch > 0)
            tell_watch(top);
        // The first poll comes before any prompt, and when it fails the client ends here without a
        // word of farewell.
        if (poll() != then::go_on)
            return status();
        tg_bot_say(client_help);
        const then end = take_commands(top, [this, &top](const typed& line) { return obey_at_top(top, line); });
        // After a failure neither word would be true, so they are only said when the status is
        // still `done`.
        if (status() == done)
            tg_bot_say("%s: %s\n", top.name, end == then::quit ? "quit" : "eof");
        return status();
    }

private:
    // The prompt, or a chat that was opened there.
    struct level {
        std::string_view name;
        std::string_view help;
        std::uint32_t watch;  // seconds between two looks for new messages; 0 for none
    };
    // Views into the line at hand, good only while its handler runs. "/send-id 42 hi" gives the
    // word "/send-id" and the rest "42 hi"; `line` is kept whole because some parsers want the
    // command word, too.
    struct typed {
        std::string_view line;
        std::string_view word;
        std::string_view rest;  // without the blanks before it
    };
    struct command {
        std::string_view words;  // one of them
        bool has_more;           // behind the word
        then (text_client::*run)(level& where, const typed& line);
    };

    // Puts the prompt and the idle check around converse() and splits each line for `obey`.
    // `where` must be the very object that the handlers change, since its interval is read anew
    // for each wait.
    template <class function>
    then take_commands(const level& where, function obey)
    {
        const auto prompt = [this] {
            if (selected_.is_none())
                tg_bot_say("tg> ");
            else
                tg_bot_say("tg:%s:%s> ", selected_.index_text(), selected_.chat_id);
        };
        const auto idle = [this] {
            if (!tg_bot_has_news(files_))
                return then::wait;
            // The cursor still stands behind the prompt, so what poll() prints has to start on a
            // line of its own. The `go_on` after it then brings a fresh prompt.
            tg_bot_say("\n");
            return poll();
        };
        return converse(where.watch, prompt, idle, [&obey](std::string_view line) {
            std::string_view rest = line;
            const std::string_view word = tg_take_word(rest);
            tg_skip_blanks(rest);
            return obey(typed{line, word, rest});
        });
    }

    // Gives the row that has the typed word among its words, or null. A command without arguments
    // is only meant when nothing follows: in a chat, "q" quits, but "q is a letter" matches no row
    // and is sent as text. The pointer stays good because the tables are static.
    static const command* find_command(std::span<const command> commands, const typed& line)
    {
        const auto is_meant = [&line](const command& each) {
            std::string_view words = each.words;
            for (std::string_view word; !(word = tg_take_word(words)).empty();)
                if (word == line.word)
                    return each.has_more || line.rest.empty();
            return false;
        };
        const auto found = std::ranges::find_if(commands, is_meant);
        return found != commands.end() ? &*found : nullptr;
    }

    // --- at the prompt ---

    then obey_at_top(level& top, const typed& line)
    {
        static constexpr std::array<command, 12> commands{{
            {"q quit /quit", false, &text_client::quit},
            {"/back", false, &text_client::stay},
            {"h help /help", false, &text_client::help},
            {"s status /status", false, &text_client::show_status},
            {"watch /watch", true, &text_client::watch},
            {"i last inbox /last", false, &text_client::show_last},
            {"l list chats /chats", false, &text_client::list},
            {"p poll read refresh /read /refresh", false, &text_client::read_and_list},
            {"chat open /open", true, &text_client::open},
            {"/send-id", true, &text_client::send_to_id},
            {"/send", true, &text_client::send_to_selected},
            {"r send reply", true, &text_client::reply},
        }};
        // The order counts: the table goes before the bare index, and only what neither of them
        // takes is called unknown. Nothing is sent to a chat from here without a command for it.
        if (line.line.empty())
            return then::go_on;
        if (const command* const found = find_command(commands, line); found != nullptr)
            return (this->*found->run)(top, line);
        if (const std::optional<std::string_view> index = tg_console_parse_index_command(line.line))
            return open_chat(*index);
        tg_bot_say("%s: unknown command, use /help\n%s", top.name, top.help);
        return then::go_on;
    }

    then quit(level&, const typed&) { return then::quit; }
    then stay(level& where, const typed&)
    {
        tg_bot_say("%s: already at top level\n", where.name);
        return then::go_on;
    }
    then help(level& where, const typed&)
    {
        tg_bot_say(where.help);
        return then::go_on;
    }
    then show_status(level&, const typed&)
    {
        print_status();
        return then::go_on;
    }
    then watch(level& where, const typed& line)
    {
        // The parser gets the whole line, not the rest. A bare "/watch" changes nothing and just
        // tells the interval, an argument that makes no sense is refused, and a good one is stored
        // in the level. An open chat has a level of its own, so its interval is gone after /back
        // and that of the prompt is untouched.
        const std::optional<std::uint32_t> seconds = tg_console_parse_watch_command(line.line);
        if (!line.rest.empty() && !seconds) {
            tg_bot_say("%s: use /watch <seconds <= 3600> or /watch off\n", where.name);
            return then::go_on;
        }
        where.watch = seconds.value_or(where.watch);
        tell_watch(where);
        return then::go_on;
    }
    then show_last(level&, const typed&)
    {
        tg_text_client_print_last_inbox_line(files_.inbox_log);
        return then::go_on;
    }
    then list(level&, const typed&)
    {
        tg_bot_say("telegram client chats:\n");
        const bool is_shown = tg_client_state_show(files_.chat_state, tg_client_state_missing::is_empty, seen_,
                                                   tg_text_client_print_chat_line);
        // From here on find_chat() goes by `seen_`. Before the first list it holds nothing that
        // the user could have read a number from.
        has_seen_list_ = true;
        // From now on the chat at hand has the number that the user has just read.
        if (!selected_.is_none())
            tg_format(selected_.index, "%lu", seen_.number_of(selected_.chat_id));
        return after(is_shown ? done : failed);
    }
    then read_and_list(level& where, const typed& line)
    {
        // A failed poll goes straight back to the loop, and no list is shown.
        const then next = poll();
        return next == then::go_on ? list(where, line) : next;
    }
    then open(level& where, const typed& line)
    {
        if (const std::optional<std::string_view> index = tg_console_parse_index_command(line.rest))
            return open_chat(*index);
        tg_bot_say("%s: use %s <index>\n", where.name, line.word);
        return then::go_on;
    }
    then send_to_id(level& where, const typed& line)
    {
        std::string_view text = line.rest;
        const std::string_view chat_id = tg_take_word(text);
        tg_skip_blanks(text);
        if (!tg_text_client_is_chat_id_text(chat_id) || text.empty()) {
            tg_bot_say("%s: use /send-id <chat-id> <text>\n", where.name);
            return then::go_on;
        }
        // The chat is selected only after the message has gone out, so an id that can't be reached
        // never replaces the current one. A failed send ends the client.
        if (const then next = send(chat_id, text); next != then::go_on)
            return next;
        // The index "0" marks a chat that was chosen by its id, and the prompt shows "id" for it.
        // The next list replaces it with the chat's number if it has one.
        selected_ = {tg_plain_text<32>("0"), chat_id_text(chat_id)};
        if (!tg_text_client_save_selected_chat(files_.selected_chat, selected_))
            return after(failed);
        tg_bot_say("telegram chat: selected chat id %s\n", chat_id);
        return then::go_on;
    }
    then send_to_selected(level& where, const typed& line)
    {
        if (!selected_.is_none() && !line.rest.empty())
            return send(selected_.chat_id, line.rest);
        tg_bot_say("%s: %s\n", where.name,
                   selected_.is_none() ? "open a chat first with /open <index>" : "use /send <text>");
        return then::go_on;
    }
    then reply(level& where, const typed& line)
    {
        // Only what stands behind the command word is parsed. The reply goes to the chat with that
        // index, while the selected chat stays as it is.
        const std::optional<tg_console_reply> reply = tg_console_parse_reply_command(line.rest);
        chat_id_text chat_id;
        if (!reply)
            tg_bot_say("%s: use %s <index> <text>\n", where.name, line.word);
        else if (find_chat(where.name, reply->index, chat_id) > 0)
            return send(chat_id, reply->text);
        return then::go_on;
    }

    // --- in a chat ---

    then open_chat(std::string_view index)
    {
        // The new chat is collected apart from `selected_`, which is replaced only once the choice
        // has been found and saved. Until then each way out leaves the old selection in place.
        tg_selected_chat chosen;
        // An open chat reads by itself every 2 seconds when the user gave no usable interval,
        // unlike the prompt, where the fallback is 0.
        level chat{"telegram chat", chat_help, tg_text_client_initial_watch_seconds(poll_seconds_, 2)};
        const std::uint32_t number = find_chat(chat.name, index, chosen.chat_id);
        tg_format(chosen.index, "%lu", number);
        if (number == 0 || !tg_text_client_save_selected_chat(files_.selected_chat, chosen))
            return then::go_on;
        selected_ = chosen;
        tg_bot_say("%s: selected index %s, chat %s\n", chat.name, chosen.index, chosen.chat_id);
        tell_watch(chat);
        tg_bot_say("%s: type text to send; /read polls; /back returns\n%s", chat.name, chat.help);
        then next = poll();
        // A second loop runs inside the handler of the first, and the prompt's loop stands still
        // until it returns.
        if (next == then::go_on)
            next = take_commands(chat, [this, &chat](const typed& line) { return obey_in_chat(chat, line); });
        if (status() == done)
            tg_bot_say("%s: %s\n", chat.name, next == then::quit ? "quit" : next == then::back ? "back" : "eof");
        // Only `quit` goes through to the outer loop and ends the client, be it typed or due to a
        // failure. After `back` and also at the end of the input the outer loop goes on and asks
        // for the next line itself.
        return next == then::quit ? next : then::go_on;
    }

    then obey_in_chat(level& chat, const typed& line)
    {
        static constexpr std::array<command, 8> commands{{
            {"/back", false, &text_client::go_back},
            {"/quit q", false, &text_client::quit},
            {"/help", false, &text_client::help},
            {"/status", false, &text_client::show_status},
            {"/last", false, &text_client::show_last},
            {"/list /chats", false, &text_client::list},
            {"/read /refresh /poll /p", false, &text_client::read},
            {"/watch", true, &text_client::watch},
        }};
        // An empty line looks for messages at once. Then come the commands, and whatever is left
        // is sent unless it starts with a slash: a mistyped "/hlep" is reported and doesn't reach
        // the other side.
        if (line.line.empty())
            return poll();
        if (const command* const found = find_command(commands, line); found != nullptr)
            return (this->*found->run)(chat, line);
        if (!line.line.starts_with('/'))
            return send_and_poll(selected_.chat_id, line.line);
        tg_bot_say("%s: unknown command, use /help\n", chat.name);
        return then::go_on;
    }
    then go_back(level&, const typed&) { return then::back; }
    then read(level&, const typed&) { return poll(); }

    // --- what both use ---

    // Gives the chat's number, or 0 when there is none, which is said. A number stands for the chat
    // beside which the user saw it last, also when the list has changed since.
    std::uint32_t find_chat(std::string_view who_asks, std::string_view index, chat_id_text& chat_id) const
    {
        // 0 is both the answer for "none" and the mark of a chat chosen by id, so it is refused
        // first. The comparison with the selected chat below can't match such a chat by accident.
        const std::uint32_t number = tg_parse_decimal_ulong(index).value_or(0);
        if (number == 0) {
            tg_bot_say("%s: invalid chat index\n", who_asks);
            return 0;
        }
        // The selected chat is tried before the lists, because the prompt shows its number all the
        // time. Typing that number gives the chat in the prompt even if new messages have moved
        // it.
        if (tg_parse_decimal_ulong(selected_.index) == number) {
            chat_id = selected_.chat_id;
            return number;
        }
        const tg_client_state* const seen = has_seen_list_ ? &seen_ : nullptr;
        return tg_client_state_find_chat_id_by_index(files_.chat_state, number, chat_id, seen) ? number : 0;
    }

    static void tell_watch(const level& where)
    {
        if (where.watch > 0)
            tg_bot_say("%s: auto-read every %lu second(s)\n", where.name, where.watch);
        else
            tg_bot_say("%s: auto-read disabled\n", where.name);
    }

    void print_status() const
    {
        tg_bot_say(
            "telegram offset file: %s\n"
            "telegram inbox log file: %s\n"
            "telegram chat state file: %s\n"
            "telegram selected chat file: %s\n"
            "tls certificate validation requested: %s\n",
            files_.offset, files_.inbox_log, files_.chat_state, files_.selected_chat,
            tg_tls_certificate_validation_enabled() ? "yes" : "no");
        tg_bot_number offset;
        // The offset is left out when its file can't be loaded; an empty one is shown as "none".
        if (tg_offset_state_load_file(files_.offset, offset))
            tg_bot_say("telegram offset: %s\n", offset.empty() ? "none" : offset.c_str());
        if (selected_.is_none())
            tg_bot_say("telegram selected chat: none\n");
        else
            tg_bot_say("telegram selected chat: %s (%s)\n", selected_.index_text(), selected_.chat_id);
    }

    // Kept as text, since each level turns it into seconds with a fallback of its own.
    const char* const poll_seconds_;
    tg_client_state seen_;  // the list of chats as it was shown last
    bool has_seen_list_ = false;
};

// --- the human chat ---

class human_chat : public talk {
public:
    explicit human_chat(const tg_bot_files& files) : talk(files, tg_bot_reading::human) {}

    int run(const char* poll_seconds)
    {
        // No argument at all means 2 seconds, while one that is 0 or no number means 5. The
        // variable has to live as long as converse(), which holds a reference to it.
        const std::uint32_t watch =
            tg_text_client_initial_watch_seconds(poll_seconds != nullptr ? poll_seconds : "2", 5);
        // One that makes no sense is none.
        (void)tg_text_client_load_selected_chat(files_.selected_chat, selected_);
        tg_bot_say("Sorvane\nType a message. Empty line checks for replies. Type quit to exit.\n");
        if (look() == then::go_on)
            converse(
                watch, [] {}, [this] { return look(); }, [this](std::string_view line) { return obey(line); });
        return status();
    }

private:
    // For new messages. The first one decides whom the user talks to.
    then look()
    {
        const then next = poll();
        if (next == then::go_on)
            tg_text_client_select_first_chat_quiet();
        return next;
    }

    then obey(std::string_view line)
    {
        // An empty line and the words for leaving are dealt with before a chat is looked for, so
        // they work without one and are never sent.
        if (line.empty())
            return poll();
        if (line == "quit" || line == "exit") {
            tg_bot_say("bye\n");
            return then::quit;
        }
        // A number is taken as a chat id only while no chat is selected. Later the same digits are
        // a message like any other.
        if (selected_.is_none() && tg_text_client_is_chat_id_text(line)) {
            selected_ = {tg_plain_text<32>("0"), chat_id_text(line)};
            is_untried_ = true;
            tg_bot_say("chat selected\n");
            return then::go_on;
        }
        // A chat may have turned up since the last look, for instance through the poll after an
        // empty line, which selects none.
        tg_text_client_select_first_chat_quiet();
        if (selected_.is_none()) {
            tg_bot_say("No chat yet. Send a Telegram message to the bot, press Enter, or type the chat id.\n");
            return then::go_on;
        }
        if (const then next = send(selected_.chat_id, line); next != then::go_on)
            return next;
        // True once at most after an id was typed: the first message that got through makes the
        // chat worth saving. If send() fails, the client ends above and the file keeps what it
        // had.
        if (std::exchange(is_untried_, false))
            save();
        return poll();
    }

    void tg_text_client_select_first_chat_quiet()
    {
        tg_client_state list;
        // A chat that is already selected is never replaced, and a list that can't be read is no
        // failure here: the user is asked for a chat later.
        if (!selected_.is_none() || list.read(files_.chat_state) != tg_file_status::ok)
            return;
        list.for_each_line([this](std::uint32_t, std::string_view line) {
            tg_client_state_chat chat;
            if (tg_client_state_parse_line(line, chat)) {
                selected_ = {tg_plain_text<32>("1"), chat.id};
                save();
            }
            // True as long as nothing is selected: lines that can't be parsed are passed over, and
            // the first good one settles it.
            return selected_.is_none();
        });
    }

    // A chat that can't be saved is only for now.
    void save() const { (void)tg_text_client_save_selected_chat(files_.selected_chat, selected_); }

    // The user has typed the chat's number, and nothing has reached it yet: there may be no such chat.
    bool is_untried_ = false;
};

}  // namespace

int tg_text_client_run(const tg_bot_files& files, const char* poll_seconds)
{
    // What is typed is UTF-8, too.
    const tg_terminal_utf8 keys;
    return text_client(files, poll_seconds).run();
}

int tg_text_client_run_human(const tg_bot_files& files, const char* poll_seconds)
{
    // Lives until the chat is over, as in the client above.
    const tg_terminal_utf8 keys;
    return human_chat(files).run(poll_seconds);
}
