/*
 * Lets ARexx scripts send commands to the program through a public port, and starts the user's
 * script for news. tg_gui_rexx_get turns a message into a line, tg_gui_rexx_common or its caller
 * carries it out, and tg_gui_rexx_answer gives the message back to its sender. Replies to the
 * program's own news scripts arrive at the same port and are sorted out on the way. All of it
 * shares the one state in rexx, which has a port from tg_gui_rexx_open until tg_gui_rexx_close.
 */
#include "tg_gui_rexx.hpp"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "dos.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_pages.hpp"
#include "tg_format.hpp"
#include "tg_gui_library.hpp"
#include "tg_log.hpp"
#include "tg_release.hpp"
#include "tg_send.hpp"
#include "tg_session_life.hpp"
#include "tg_topics.hpp"

namespace {

struct rexx_port {
    MsgPort* port = nullptr;
    std::optional<tg_gui_library> library;
    // A message stays here until its reply comes back, because the interpreter uses it and its
    // strings until then.
    std::array<RexxMsg*, 3> news{};   // scripts that run; null for a free place
    const RexxMsg* newest = nullptr;  // as long as it hasn't asked for its news

    bool has_news_out() const
    {
        return std::ranges::any_of(news, [](const RexxMsg* one) { return one != nullptr; });
    }
};
rexx_port rexx;

bool tg_gui_rexx_lib_open()
{
    if (!rexx.library || !*rexx.library)
        rexx.library.emplace("rexxsyslib.library", 0);
    return static_cast<bool>(*rexx.library);
}

void forget(RexxMsg* script)
{
    // DeleteRexxMsg leaves the argument strings alone, so they go first. The message must be back,
    // or never sent.
    ClearRexxMsg(script, 2);
    DeleteRexxMsg(script);
}

// What comes back must be one of the program's own.
void tg_gui_rexx_news_back(Message* message)
{
    const auto found = std::ranges::find(rexx.news, message);
    if (found == rexx.news.end())
        return;
    RexxMsg* const script = *found;
    *found = nullptr;
    // A script that ends without asking for its news would otherwise keep the next one from
    // starting.
    if (rexx.newest == script)
        rexx.newest = nullptr;
    if (script->rm_Result1 != 0)
        tg_gui_log("arexx: news script ended with %ld (error %ld)", script->rm_Result1, script->rm_Result2);
    else
        tg_gui_log("arexx: news script ended");
    forget(script);
}

// Others are only sent back.
RexxMsg* full_message(Message* message)
{
    // A shorter message ends before the fields of a RexxMsg, which must then be neither read nor
    // written.
    return message->mn_Length >= full_rexx_message ? static_cast<RexxMsg*>(message) : nullptr;
}

bool is_line(const RexxMsg& message)
{
    // The top byte holds the kind of message, the bits below it hold modifiers. A command that
    // wants a result has 0x01020000, and the mask leaves 0x01000000, which is RXCOMM.
    constexpr std::uint32_t action = 0xFF000000;
    return (message.rm_Action & action) == RXCOMM && message.rm_Args[0] != nullptr;
}

// A topic or something found may be called like a chat.
bool lists_chats(const tg_gui_state& state)
{
    return state.mode == tg_gui_mode::chat && state.sidebar.lists_chats();
}

// Wherever they are listed.
std::vector<tg_peer> chats_named(tg_session& session, std::string_view name)
{
    std::vector<tg_peer> found;
    for (const tg_session_chat_row& chat : tg_gui_session_all_chats(session))
        if (tg_gui_is_called(tg_gui_row_title(chat), name))
            found.push_back(chat.peer);
    return found;
}

// Whom a script writes to. A stranger can take anybody's name, and his chat is the newest: a name that two known chats
// have is nobody's.
tg_peer only_chat_named(tg_session& session, std::string_view name)
{
    std::vector<tg_peer> all = chats_named(session, name);
    // Several matches are looked up once more when tg_gui_session_find_moved returns true. No
    // match and more than one both end in an empty peer.
    if (all.size() > 1 && tg_gui_session_find_moved(session, all))
        all = chats_named(session, name);
    if (all.size() > 1)
        tg_gui_log("arexx: more than one chat has that name, nothing sent");
    return all.size() == 1 ? all.front() : tg_peer();
}

// Whatever the user looks at. A demonstration has a list of its own.
std::vector<tg_gui_told_chat> main_chats(const tg_gui_state& state, tg_session& session)
{
    std::vector<tg_gui_told_chat> chats;
    if (*session.files.peer_cache == '\0')
        for (const tg_gui_chat_row& row : state.chats.rows())
            chats.push_back({tg_gui_name_for_scripts(row.title), std::max(tg_gui_unread_in(state, row), 0)});
    else
        for (const tg_session_chat_row& row : tg_gui_session_main_chats(session)) {
            // What the user has before him counts as read, even if the row still has a number: 3
            // unread become 0.
            const bool is_seen = session.is_open_chat(row.peer) && !session.open.is_part() && tg_gui_sees_newest(state);
            chats.push_back(
                {tg_gui_name_for_scripts(tg_gui_row_title(row)), is_seen ? 0 : static_cast<std::int32_t>(row.unread)});
        }
    return chats;
}

// Nothing is sent before all checks have passed. Switched off or not to be split gives 10; a name
// without exactly one chat, or a closed session, gives 5.
tg_gui_rexx_code send(const tg_gui_state& state, tg_session& session, std::string_view argument)
{
    if (!state.options.arexx_may_send) {
        tg_gui_log("arexx: send asked, but it is switched off");
        return tg_gui_rexx_code::malformed;
    }
    std::string_view chat;
    std::string_view text;
    if (!tg_gui_rexx_split_send(argument, chat, text))
        return tg_gui_rexx_code::malformed;
    const tg_peer peer = only_chat_named(session, chat);
    if (!peer || !session.is_open)
        return tg_gui_rexx_code::refused;
    // For Telegram, whoever writes in a chat has read it, and what came there would be no news any more.
    tg_gui_session_take_news(session);
    const tg_outcome outcome = tg_gui_session_send_to(session, peer, text);
    // Without an answer the text may have arrived, so the script gets 15 and not 20: sending it
    // again could write it twice.
    return outcome == tg_outcome::answered    ? tg_gui_rexx_code::done
           : outcome == tg_outcome::no_answer ? tg_gui_rexx_code::uncertain
                                              : tg_gui_rexx_code::failed;
}

}  // namespace

void tg_gui_rexx_open()
{
    constexpr int most_copies = 8;
    MsgPort* const port = CreateMsgPort();
    if (port == nullptr)
        return;
    bool is_public = false;
    for (int copy = 0; copy <= most_copies && !is_public; ++copy) {
        port->ln_Name = copy == 0 ? "SORVANE" : "SORVANE." + std::to_string(copy);
        // No other task may add a port of that name between the search and AddPort.
        Forbid();
        is_public = FindPort(port->ln_Name.c_str()) == nullptr && AddPort(port);
        Permit();
    }
    if (!is_public) {
        DeleteMsgPort(port);
        return;
    }
    rexx.port = port;
    tg_live_program_set_port(port->ln_Name);
    tg_gui_log("arexx: port open");
}

void tg_gui_rexx_close()
{
    constexpr int most_rounds = 50;
    if (rexx.port == nullptr)
        return;
    tg_live_program_set_port({});
    // From here on nobody finds the port by its name. What is left are lines already there and the
    // ends of news scripts.
    RemPort(rexx.port);
    // tg_gui_rexx_get also takes in the ends of news scripts, which is what the rounds wait for.
    // 50 pauses of 5 ticks are 250 ticks, or 5 seconds at 50 ticks a second.
    for (int round = 0;; ++round) {
        while (const std::optional<tg_gui_rexx_line> line = tg_gui_rexx_get())
            tg_gui_rexx_answer(*line, tg_gui_rexx_code::failed);
        if (!rexx.has_news_out() || round == most_rounds)
            break;
        Delay(5);
    }
    // PA_IGNORE lets a late reply be queued without signalling a task that may be gone. The port
    // can't be deleted, since the interpreter still holds a message that names it.
    if (rexx.has_news_out()) {
        // The script's end still has to find it.
        rexx.port->mp_Flags = PA_IGNORE;
        tg_gui_log("arexx: a news script still runs: its port stays");
    } else {
        DeleteMsgPort(rexx.port);
    }
    rexx = {};
}

bool tg_gui_rexx_is_open()
{
    return rexx.port != nullptr;
}

bool tg_gui_rexx_show_other(const tg_port_name& port)
{
    MsgPort* const replies = tg_gui_rexx_lib_open() ? CreateMsgPort() : nullptr;
    if (replies == nullptr)
        return false;
    RexxMsg* const message = CreateRexxMsg(replies, "", "");
    message->rm_Args[0] = CreateArgstring("SHOW");
    message->rm_Action = RXCOMM;
    Forbid();
    MsgPort* const other = FindPort(port.c_str());
    if (other != nullptr)
        PutMsg(other, message);
    Permit();
    // It answers between two requests, and not while it asks its user something.
    while (other != nullptr && GetMsg(replies) == nullptr) {
        // A signal may be left over from before, so the loop looks for the reply again after each
        // Wait. After Ctrl-C neither the port nor the message is freed, as the other program still
        // has the message.
        if ((Wait(replies->signal() | SIGBREAKF_CTRL_C) & SIGBREAKF_CTRL_C) != 0) {
            // The answer still has to find its port.
            replies->mp_Flags = PA_IGNORE;
            return false;
        }
    }
    // The result has to be read before the message is freed. If no port was found, the message was
    // never sent and can go at once.
    const bool is_shown = other != nullptr && message->rm_Result1 == 0;
    forget(message);
    DeleteMsgPort(replies);
    if (rexx.port == nullptr)
        rexx.library.reset();
    return is_shown;
}

std::uint32_t tg_gui_rexx_signal()
{
    return rexx.port != nullptr ? rexx.port->signal() : 0;
}

bool tg_gui_rexx_has_lines()
{
    // Also true when only the reply of a news script is there, and then tg_gui_rexx_get may return
    // nothing.
    return rexx.port != nullptr && !rexx.port->mp_MsgList.empty();
}

std::optional<tg_gui_rexx_line> tg_gui_rexx_get()
{
    // A longer one isn't cut: half a message would go out.
    constexpr std::size_t longest = 1039;
    if (rexx.port == nullptr)
        return std::nullopt;
    while (Message* const message = GetMsg(rexx.port)) {
        // ReplyMsg sets this type, so it is a news script coming back and no request. It must not
        // be answered.
        if (message->ln_Type == NT_REPLYMSG) {
            tg_gui_rexx_news_back(message);
            continue;
        }
        tg_gui_rexx_line line{message, tg_gui_command::refused, {}};
        const RexxMsg* const full = full_message(message);
        // Even what isn't a command becomes a line, with an empty text, because its sender waits
        // for the reply.
        const std::string_view text = full != nullptr && is_line(*full) ? full->rm_Args[0] : "";
        if (text.size() <= longest)
            line.command = tg_gui_rexx_command(text, line.argument);
        return line;
    }
    return std::nullopt;
}

void tg_gui_rexx_answer(const tg_gui_rexx_line& line, tg_gui_rexx_code code, std::string_view text)
{
    if (RexxMsg* const full = full_message(line.message)) {
        // A text without data means no RESULT, while an empty one with data gives an empty RESULT.
        const bool has_result = code == tg_gui_rexx_code::done && text.data() != nullptr;
        if (has_result && (full->rm_Action & RXFF_RESULT) != 0) {
            full->rm_ResultText = tg_gui_rexx_lib_open() ? CreateArgstring(text) : nullptr;
            if (full->rm_ResultText == nullptr)
                code = tg_gui_rexx_code::failed;
        }
        // Set after the text, since a string that couldn't be made turns 0 into 20.
        full->rm_Result1 = static_cast<std::int32_t>(code);
    }
    // Afterwards the message is the sender's again and may be gone, so the line must not be used
    // any more.
    ReplyMsg(line.message);
}

bool tg_gui_rexx_common(const tg_gui_state& state, tg_session& session, const tg_gui_rexx_line& line)
{
    static tg_gui_reply_text reply;
    reply.clear();
    tg_gui_rexx_code code = tg_gui_rexx_code::done;
    switch (line.command) {
        case tg_gui_command::send:
            code = send(state, session, line.argument);
            // Without a text, so that a script never gets a RESULT for sending.
            tg_gui_rexx_answer(line, code);
            return true;
        case tg_gui_command::unread:
            tg_format(reply, "%lu", tg_gui_unread_total(main_chats(state, session)));
            break;
        case tg_gui_command::chat:
            if (state.mode == tg_gui_mode::chat)
                reply = tg_gui_name_for_scripts(state.header.title).view();
            break;
        case tg_gui_command::version:
            reply = "Sorvane " TG_VERSION;
            break;
        case tg_gui_command::chats:
            if (state.mode == tg_gui_mode::chat)
                tg_gui_rexx_chats_text(main_chats(state, session), reply);
            else
                code = tg_gui_rexx_code::refused;
            break;
        case tg_gui_command::last:
            // The user reads far back, and the newest one isn't here.
            if (state.messages.newer_cut)
                code = tg_gui_rexx_code::refused;
            else
                tg_gui_rexx_last_text(state, reply);
            break;
        case tg_gui_command::news:
            // Lets tg_gui_rexx_tell_news start the next script, which then replaces in_script.
            rexx.newest = nullptr;
            tg_gui_rexx_news_text(state, reply);
            break;
        default:
            return false;
    }
    tg_gui_rexx_answer(line, code, reply.view());
    return true;
}

tg_peer tg_gui_rexx_chat_to_open(const tg_gui_state& state, tg_session& session, std::string_view name)
{
    // Has to come before the check below, which fails while the sidebar doesn't list chats.
    if (state.sidebar.shows == tg_gui_list::topics)
        tg_gui_session_topics_leave(session);
    if (!lists_chats(state))
        return {};
    const tg_gui_chat_row* const chat = state.chats.at(tg_gui_chat_by_name(state, name));
    // A folder shows only some of them.
    const tg_peer peer = chat != nullptr ? chat->peer : only_chat_named(session, name);
    session.chats.list_again(peer);
    return peer;
}

bool tg_gui_rexx_wants_news(const tg_gui_state& state)
{
    return rexx.port != nullptr && !state.options.news_script.empty();
}

void tg_gui_rexx_tell_news(tg_gui_state& state)
{
    tg_gui_notifications& news = state.notifications;
    if (!tg_gui_rexx_wants_news(state)) {
        news.for_script.clear();
        news.in_script.reset();
        return;
    }
    const auto place = std::ranges::find(rexx.news, nullptr);
    if (news.for_script.empty() || rexx.newest != nullptr || place == rexx.news.end())
        return;
    news.in_script = news.for_script.front();
    // Taken off the queue before the start is tried: when that fails, no script is started for
    // this entry later.
    news.for_script.erase(news.for_script.begin());
    if (!tg_gui_rexx_lib_open()) {
        tg_gui_log("arexx: no rexxsyslib.library, news script not started");
        return;
    }
    const tg_gui_told_name name = tg_gui_name_for_scripts(news.in_script->title);
    RexxMsg* const script = CreateRexxMsg(rexx.port, "rexx", rexx.port->ln_Name.c_str());
    script->rm_Args[0] = CreateArgstring(state.options.news_script.view());
    script->rm_Args[1] = CreateArgstring(name.view());
    // A function call with one argument: slot 0 names the script, slot 1 is the chat's name, which
    // arrives whole even with spaces in it.
    script->rm_Action = RXFUNC | 1;

    Forbid();
    MsgPort* const interpreter = FindPort("REXX");
    if (interpreter != nullptr)
        PutMsg(interpreter, script);
    // The script may end before it is entered below. Its reply then waits in the port until
    // tg_gui_rexx_get takes it, so entering it after Permit is early enough.
    Permit();
    if (interpreter == nullptr) {
        tg_gui_log("arexx: ARexx is not running, news script not started");
        forget(script);
        return;
    }
    *place = script;
    rexx.newest = script;
    tg_gui_log("arexx: news script started");
}
