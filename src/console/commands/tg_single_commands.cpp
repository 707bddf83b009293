/*
 * Runs a single Telegram request for a Shell command and reports the outcome in lines, with an
 * exit status. A command checks its arguments, builds the request, and has try_once send it and
 * open the answer; a parser then draws a summary from the answer for the report. Reading commands
 * go through ask, which needs only success or not, while send keeps the finer outcome because a
 * message may have arrived without an answer. Some results lie in static storage, so these
 * commands must not run on two threads at once.
 */
#include "tg_single_commands.hpp"

#include <algorithm>

#include "tg_account_requests.hpp"
#include "tg_ask.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_dialogs.hpp"
#include "tg_history_requests.hpp"
#include "tg_message_answers.hpp"
#include "tg_peer_cache_file.hpp"
#include "tg_print_text.hpp"
#include "tg_scan.hpp"
#include "tg_send_requests.hpp"
#include "tg_service_config.hpp"
#include "tg_transfer.hpp"

namespace {

constexpr int done = 0;
constexpr int failed = 2;
constexpr int uncertain = 15;  // as at the window's port

// Needs no id or access hash, so the commands for the own chat do without the file of known chats.
constexpr tg_input_peer own_chat{{tg_peer_kind::self}};

// On a connection of its own.
tg_outcome try_once(const tg_mtproto_request_target& target, tg_bytes_in request, tg_mtproto_rpc_result& answer,
                    const tg_mtproto_report& report)
{
    constexpr std::uint32_t packet_limit = 32;
    // An empty request couldn't be built. Nothing was sent, so this is failed and not no_answer,
    // which would make send try again.
    if (request.empty()) {
        report.line("query-build-failed");
        return tg_outcome::failed;
    }
    const tg_outcome outcome = tg_mtproto_send_saved_query_limited(target, request, answer, report, packet_limit);
    if (outcome != tg_outcome::answered || tg_mtproto_open_answer(answer, report))
        return outcome;
    // What the service says of its own troubles doesn't tell whether it was done.
    const std::optional<tg_mtproto_rpc_error> error = tg_mtproto_parse_rpc_error(answer);
    // A plain error from the service is refused, and send doesn't repeat it. The service's own
    // trouble, or an answer that is neither a result nor an error, is no_answer: the request may
    // have been carried out.
    return error && !tg_transfer_is_own_trouble(*error) ? tg_outcome::refused : tg_outcome::no_answer;
}

// For requests that only read: whatever went wrong, nothing was changed, so the kind of failure
// doesn't matter.
bool ask(const tg_mtproto_request_target& target, tg_bytes_in request, tg_mtproto_rpc_result& answer,
         const tg_mtproto_report& report)
{
    return try_once(target, request, answer, report) == tg_outcome::answered;
}

// 0 for a limit that can't be, which is reported.
std::uint32_t read_limit(const char* text, const tg_mtproto_report& report)
{
    constexpr std::uint32_t most = 100;
    // No text, text that isn't a number, 0 and 101 all end in the same report and a result of 0.
    // Callers must stop at 0 before they send anything.
    const std::uint32_t limit = tg_parse_decimal_ulong(text != nullptr ? text : "").value_or(0);
    if (limit != 0 && limit <= most)
        return limit;
    report.line("invalid-arguments");
    return 0;
}

// Gives failed, so that a caller can return it directly. Only send puts another status in its
// place.
int report_unreadable(const char* what, const tg_mtproto_rpc_result& answer, const tg_mtproto_report& report)
{
    report.line("%s-parse-failed constructor 0x%08lx", what, answer.result_constructor);
    return failed;
}

const char* yes_or_no(bool is_so)
{
    return is_so ? "yes" : "no";
}

// --- chats ---

void report_rows(const tg_mtproto_rpc_result& answer, bool has_dialogs, const tg_mtproto_report& report)
{
    static tg_dialog_list list;
    // Rows are an extra: the command has already written "ok" from the summary, so a failure here
    // doesn't change its status. It is mentioned only when the summary counted dialogs.
    if (tg_mtproto_parse_dialog_peer_list(answer, list) != tg_mtproto_tl_status::ok) {
        if (has_dialogs)
            report.line("peer_list_parse_skipped");
        return;
    }
    report.line("peer_count %lu", list.count);
    std::uint32_t number = 0;
    for (const tg_dialog_row& row : list.rows())
        report.line("peer %lu type %s id 0x%016lx top %lu unread %lu", ++number,
                    tg_mtproto_peer_constructor_name(row.peer.kind), row.peer.id, row.top_message, row.unread);
    if (list.overflow)
        report.line("peer_list_truncated");
}

// False when it couldn't be saved. Otherwise `page` becomes the whole list, with what was known before.
bool keep(tg_peer_cache& page, const char* path, const tg_mtproto_report& report)
{
    // Entries that are neither listed nor the own account are dropped before the merge. remove_if
    // moves the others to the front and gives the leftover tail: of 40 entries with 14 such
    // others, the first 26 stay and count becomes 26.
    const auto others = std::ranges::remove_if(
        page.entries(), [](const tg_peer_cache_entry& entry) { return !entry.listed && !entry.self; });
    page.count -= static_cast<std::uint32_t>(others.size());
    tg_peer_cache_change change(path, report);
    if (!change)
        return false;
    // The number just received replaces the one from the file.
    change.cache.total_dialogs = page.total_dialogs;
    const bool has_room = tg_mtproto_merge_peer_cache(change.cache, page);
    // Once set, the mark stays, even when this merge found room for its entries.
    change.cache.full = change.cache.full || !has_room;
    change.cache.recount();
    // The caller prints page after this returns, so it must hold the merged list and not just the
    // chats of this request.
    page = change.cache;
    return change.save();
}

void report_chats(const tg_peer_cache& cache, const tg_mtproto_report& report)
{
    report.line("peers %lu total_dialogs %lu users %lu chats %lu", cache.count, cache.total_dialogs, cache.users,
                cache.chats);
    tg_mtproto_print_peers(cache, report, true);
    if (cache.full)
        report.line("peer_cache_truncated");
    // The count includes chats known from earlier runs, so it can be above the limit asked for.
    // With 120 kept of 300 this line is written.
    if (cache.count < cache.total_dialogs)
        report.line("more_peers_available cached %lu total %lu", cache.count, cache.total_dialogs);
}

// --- messages ---

int get_history(const tg_mtproto_request_target& target, const tg_input_peer& peer, std::uint32_t limit,
                const tg_mtproto_report& report)
{
    tg_mtproto_rpc_result answer;
    if (!ask(target, tg_request<96>(tg_mtproto_build_messages_get_history, peer, tg_history_page{.limit = limit}),
             answer, report))
        return failed;
    tg_messages_summary summary;
    if (tg_mtproto_parse_messages_summary(answer, summary) != tg_mtproto_tl_status::ok)
        return report_unreadable("messages", answer, report);
    report.line("ok");
    report.line("constructor 0x%08lx", answer.result_constructor);
    report.line("messages %lu chats %lu users %lu", summary.messages, summary.chats, summary.users);
    // The total is optional, and its line is left out when the answer gave none.
    if (summary.total)
        report.line("count %lu", *summary.total);
    return done;
}

int send(const tg_mtproto_request_target& target, const tg_input_peer& peer, const char* text,
         const tg_mtproto_report& report)
{
    static tg_updates_summary summary;
    // Built once and sent with the same bytes both times. The random id is part of them; building
    // again for the second try would draw a new id, and the text could then appear twice.
    const tg_request<8456> request(tg_mtproto_build_messages_send_message, peer, std::string_view(text), tg_random_id(),
                                   tg_send_options());
    tg_mtproto_rpc_result answer;
    tg_outcome outcome = try_once(target, request, answer, report);
    // With the same number it stays one message.
    if (outcome == tg_outcome::no_answer)
        outcome = tg_end_of_retry(try_once(target, request, answer, report));
    if (outcome != tg_outcome::answered)
        return outcome == tg_outcome::no_answer ? uncertain : failed;
    if (tg_mtproto_parse_updates_summary(answer, summary) != tg_mtproto_tl_status::ok) {
        (void)report_unreadable("updates", answer, report);
        // The service did answer the request, so the message has probably arrived. A plain failure
        // would invite a script to send it again.
        return uncertain;
    }
    report.line("ok");
    report.line("constructor 0x%08lx", answer.result_constructor);
    if (summary.found)
        report.line("message_id %lu date %lu", summary.message_id, summary.date);
    return done;
}

// Must come before send, which makes a string_view from the pointer and can't take null. Empty
// text is turned away too, before a connection is made.
bool is_text(const char* text, const tg_mtproto_report& report)
{
    const bool has_text = text != nullptr && *text != '\0';
    if (!has_text)
        report.line("invalid-arguments");
    return has_text;
}

}  // namespace

// Shows the order the commands here keep: "ok" is written only after the answer was parsed, so a
// script that finds it can count on the main result. Before that, a failed step ends the command
// with its status.
int tg_mtproto_auth_get_config(const tg_mtproto_request_target& target, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto help.getConfig"};
    tg_mtproto_rpc_result answer;
    if (!ask(target, tg_request<32>(tg_mtproto_build_help_get_config), answer, report))
        return failed;
    tg_config_summary config;
    if (tg_mtproto_parse_config_summary(answer, config) != tg_mtproto_tl_status::ok)
        return report_unreadable("config", answer, report);
    report.line("ok");
    report.line("this_dc %lu", config.this_dc);
    report.line("date %lu expires %lu", config.date, config.expires);
    return done;
}

int tg_mtproto_auth_get_self(const tg_mtproto_request_target& target, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto users.getUsers(self)"};
    tg_mtproto_rpc_result answer;
    if (!ask(target, tg_request<64>(tg_mtproto_build_users_get_self), answer, report))
        return failed;
    tg_user_record user;
    if (tg_mtproto_parse_user_vector_first(answer, user) != tg_mtproto_tl_status::ok)
        return report_unreadable("user", answer, report);
    // Names are free text. A line break inside one would split a line of the report, so it becomes
    // a blank.
    const auto shown = [](std::string_view name) { return tg_console_received(name, tg_line_breaks::blank); };
    report.line("ok");
    report.line("id 0x%016lx", user.id);
    report.line("self %s bot %s", yes_or_no(user.is(tg_user_is_self)), yes_or_no(user.is(tg_user_is_bot)));
    if (!user.first_name.empty() || !user.last_name.empty())
        report.line("name %s %s", shown(user.first_name), shown(user.last_name));
    if (!user.username.empty())
        report.line("username %s", shown(user.username));
    return done;
}

int tg_mtproto_auth_get_dialogs(const tg_mtproto_request_target& target, const char* limit, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto messages.getDialogs"};
    const std::uint32_t most = read_limit(limit, report);
    tg_mtproto_rpc_result answer;
    // The test of the limit stands first, so nothing is sent for a bad one; read_limit has already
    // reported it.
    if (most == 0 || !ask(target, tg_request<64>(tg_mtproto_build_messages_get_dialogs, tg_dialog_page{.limit = most}),
                          answer, report))
        return failed;
    tg_dialogs_summary summary;
    if (tg_mtproto_parse_dialogs_summary(answer, summary) != tg_mtproto_tl_status::ok)
        return report_unreadable("dialogs", answer, report);
    report.line("ok");
    report.line("constructor 0x%08lx", summary.constructor);
    report.line("dialogs %lu messages %lu chats %lu users %lu", summary.dialogs, summary.messages, summary.chats,
                summary.users);
    if (summary.total)
        report.line("count %lu", *summary.total);
    report_rows(answer, summary.dialogs > 0, report);
    return done;
}

int tg_mtproto_auth_list_peers(const tg_mtproto_request_target& target, const char* limit, const char* peer_cache_file,
                               std::FILE* out)
{
    static tg_peer_cache page;
    const tg_mtproto_report report{out, "mtproto list-peers"};
    const std::uint32_t most = read_limit(limit, report);
    if (most == 0)
        return failed;
    report.line("page offset first");
    tg_mtproto_rpc_result answer;
    if (!ask(target, tg_request<64>(tg_mtproto_build_messages_get_dialogs, tg_dialog_page{.limit = most}), answer,
             report))
        return failed;
    if (tg_mtproto_parse_dialog_peer_cache(answer, page) != tg_mtproto_tl_status::ok)
        return report_unreadable("dialogs", answer, report);
    // Saving comes before "ok", so a script that sees "ok" knows that the file was written. From
    // here on page is the merged list.
    if (!keep(page, peer_cache_file, report))
        return failed;
    report.line("ok");
    report.line("constructor 0x%08lx", answer.result_constructor);
    report_chats(page, report);
    report.line("peer_cache_saved %s", peer_cache_file);
    return done;
}

int tg_mtproto_auth_get_history_self(const tg_mtproto_request_target& target, const char* limit, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto messages.getHistory(self)"};
    const std::uint32_t most = read_limit(limit, report);
    return most != 0 ? get_history(target, own_chat, most, report) : failed;
}

int tg_mtproto_auth_get_history_peer(const tg_mtproto_request_target& target, const char* peer_cache_file,
                                     const char* peer, const char* limit, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto messages.getHistory(peer)"};
    const std::uint32_t most = read_limit(limit, report);
    tg_input_peer known;
    if (most == 0 || !tg_mtproto_load_peer_cache_peer(peer_cache_file, peer, known, out, report.label))
        return failed;
    return get_history(target, known, most, report);
}

int tg_mtproto_auth_send_self(const tg_mtproto_request_target& target, const char* text, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto messages.sendMessage(self)"};
    return is_text(text, report) ? send(target, own_chat, text, report) : failed;
}

int tg_mtproto_auth_send_peer(const tg_mtproto_request_target& target, const char* peer_cache_file, const char* peer,
                              const char* text, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto messages.sendMessage(peer)"};
    tg_input_peer known;
    // The text is checked first, so the file isn't read for a message that can't be sent.
    if (!is_text(text, report) || !tg_mtproto_load_peer_cache_peer(peer_cache_file, peer, known, out, report.label))
        return failed;
    const std::string_view kind = tg_mtproto_peer_constructor_name(known.kind);
    // Tells only whether there is an access hash, never its value.
    report.line("peer=%s id=0x%016lx access_hash=%s", known ? kind : "?", known.id, known.access_hash ? "yes" : "NO");
    return send(target, known, text, report);
}
