/*
 * Asks the server who has a username, or who the account itself is, and takes the answer into the
 * file of known chats. Each answer fills the shared list found anew, so its content holds only
 * until the next one; from there it is merged into a tg_peer_cache_change and saved. Looking up a
 * channel stops before that and leaves the file alone. The account's own label is read from the
 * file first, and the server is asked only when the file has none.
 */
#include "tg_resolve.hpp"

#include "tg_account_requests.hpp"
#include "tg_ask.hpp"
#include "tg_contacts.hpp"
#include "tg_mtproto_quiet_stream.hpp"
#include "tg_scan.hpp"

namespace {

// Whom the last answer told of.
tg_peer_cache found;

// On a connection of its own. Data centres of an older layer only know the older form.
bool ask_for_username(const tg_mtproto_request_target& target, std::string_view username, tg_mtproto_rpc_result& answer,
                      const tg_mtproto_report& report)
{
    constexpr std::uint32_t packet_limit = 12;
    const tg_request<256> request(tg_mtproto_build_contacts_resolve_username_flags, username);
    // Any outcome but an answer leads to the older form, a refusal too, so a refused name is asked
    // for twice.
    if (tg_mtproto_send_saved_query_limited(target, request, answer, report, packet_limit) == tg_outcome::answered)
        return true;
    report.line("modern-method-no-result, trying fallback");
    const tg_request<256> older(tg_mtproto_build_contacts_resolve_username, username);
    return tg_mtproto_send_saved_query_limited(target, older, answer, report, packet_limit) == tg_outcome::answered;
}

}  // namespace

tg_plain_text<128> tg_mtproto_normalize_username(std::string_view text)
{
    // Blanks, tabs and @ are skipped only in front, and the name ends before the first blank,
    // slash or question mark: " @some_name/12" gives "some_name".
    tg_skip_all(text, " \t@");
    for (const std::string_view prefix : {"https://t.me/", "http://t.me/", "t.me/"})
        if (text.starts_with(prefix)) {
            text.remove_prefix(prefix.size());
            break;
        }
    return tg_plain_text<128>(text.substr(0, text.find_first_of("\t\n\r /?")));
}

int tg_mtproto_auth_resolve_username(const tg_mtproto_request_target& target, std::string_view username,
                                     const char* peer_cache_file, std::FILE* out)
{
    constexpr int failed = 2;
    const tg_mtproto_report report{out, "mtproto resolve-username"};
    const tg_plain_text<128> name = tg_mtproto_normalize_username(username);
    if (name.empty()) {
        report.line("empty-username");
        return failed;
    }
    tg_mtproto_rpc_result answer;
    if (!ask_for_username(target, name, answer, report) || !tg_mtproto_open_answer(answer, report))
        return failed;
    report.line("result constructor 0x%08lx body %lu", answer.result_constructor, answer.body.size());
    std::fflush(out);
    if (tg_mtproto_parse_resolved_peer_cache(answer, found) != tg_mtproto_tl_status::ok || found.count == 0) {
        report.line("peer-parse-failed constructor 0x%08lx", answer.result_constructor);
        return failed;
    }
    // Opened only now that the answer is here, since nothing slow belongs in between. Leaving
    // without save, as when the list is full, keeps the file as it was.
    tg_peer_cache_change change(peer_cache_file, report);
    if (!tg_mtproto_merge_peer_cache(change.cache, found)) {
        report.line("peer-cache-full");
        return failed;
    }
    if (!change.save())
        return failed;
    report.line("ok");
    report.line("username %s", name);
    tg_mtproto_print_peers(change.cache, report);
    report.line("peer_cache_saved %s", peer_cache_file);
    return 0;
}

tg_resolve_status tg_mtproto_channel_peer(const tg_mtproto_request_target& target, std::string_view username,
                                          tg_input_peer& channel, std::FILE* log)
{
    const tg_mtproto_report report{log, "channel file"};
    // The username goes in as it is, without tg_mtproto_normalize_username. A request without
    // bytes isn't sent and counts as not found.
    const tg_request<192> request(tg_mtproto_build_contacts_resolve_username_flags, username);
    if (tg_bytes_in(request).empty())
        return tg_resolve_status::not_found;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = tg_ask(target, request, answer, report);
    if (outcome != tg_outcome::answered)
        return outcome == tg_outcome::refused ? tg_resolve_status::refused : tg_resolve_status::failed;
    if (tg_mtproto_parse_resolved_peer_cache(answer, found) != tg_mtproto_tl_status::ok || found.count == 0)
        return tg_resolve_status::not_found;
    // Only the first peer of the answer is considered, and the test of count ensures that there is
    // one. The caller's channel stays untouched unless this is a channel with its hash.
    const tg_input_peer peer = found.entry_list.front().input_peer();
    if (peer.kind != tg_peer_kind::channel || !peer.access_hash)
        return tg_resolve_status::not_found;
    channel = peer;
    return tg_resolve_status::found;
}

bool tg_mtproto_auth_refresh_self_cache_on_context(const tg_mtproto_request_target& target, const char* peer_cache_file,
                                                   std::FILE* log)
{
    constexpr std::uint32_t packet_limit = 4;
    const tg_mtproto_report report{log, "mtproto users.getSelf"};
    const tg_request<64> request(tg_mtproto_build_users_get_self);
    tg_mtproto_rpc_result answer;
    if (tg_ask(target, request, answer, report, packet_limit) != tg_outcome::answered)
        return false;
    tg_user_record user;
    if (tg_mtproto_parse_user_vector_first(answer, user) != tg_mtproto_tl_status::ok) {
        report.line("user-parse-failed constructor 0x%08lx", answer.result_constructor);
        return false;
    }
    found.clear();
    tg_peer_cache_entry& self = *tg_peer_cache_add(found, {tg_peer_kind::user, user.id});
    self.learn(user);
    // By this flag the merge finds the owner's entry, and the file gives it the line without a
    // number.
    self.self = true;
    if (self.label().empty())
        return true;
    // If the list has another owner, the merge passes over this entry and still reports room, so
    // the stored owner stays.
    tg_peer_cache_change change(peer_cache_file, report);
    return tg_mtproto_merge_peer_cache(change.cache, found) && change.save();
}

tg_peer_label tg_mtproto_chat_load_own_label(const tg_mtproto_request_target& target, const char* peer_cache_file)
{
    tg_peer_label label;
    // Without a file nobody is asked and the label is "me". The result of the refresh can be
    // ignored, because a failure shows as a label that is still empty after the second load.
    if (peer_cache_file != nullptr && !tg_mtproto_load_self_cache_label(peer_cache_file, label)) {
        const tg_mtproto_quiet_stream quiet(stderr);
        (void)tg_mtproto_auth_refresh_self_cache_on_context(target, peer_cache_file, quiet);
        (void)tg_mtproto_load_self_cache_label(peer_cache_file, label);
    }
    return label.empty() ? tg_peer_label("me") : label;
}
