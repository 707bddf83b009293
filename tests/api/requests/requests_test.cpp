/*
 * Checks that each builder writes the request that the schema asks for, and refuses arguments that
 * can't make one. A case pairs the printed request with a lambda that calls the builder;
 * check_requests runs it, decodes the bytes and compares the text. Required fields that are zero
 * or empty don't show in the text, while an optional field shows whenever it is present, even as 0
 * or "". So a missing name in an expected text can mean a zero on the wire. The peers come from
 * the shared header, and those without an access hash are added here.
 */
#include "request_bytes.hpp"
#include "tg_account_requests.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_file_requests.hpp"
#include "tg_history_requests.hpp"
#include "tg_login_requests.hpp"
#include "tg_message_requests.hpp"
#include "tg_poll_requests.hpp"
#include "tg_send_requests.hpp"

namespace {

using out = tg_mtproto_tl_writer&;
using status = tg_mtproto_tl_status;

// A user known by id alone. Blocking one needs the access hash, so that request is refused.
const tg_input_peer stranger{{tg_peer_kind::user, 7}, std::nullopt};
// A channel without its access hash. Full info and read contents are still asked for, with a hash
// of 0 that the text doesn't show; leaving it and reading its history are refused.
const tg_input_peer closed_channel{{tg_peer_kind::channel, 9}, std::nullopt};

// Shared by the code and the login token requests, which print both of its values.
const tg_api_credentials api{17, "hash"};
const std::array<std::uint32_t, 2> ids{3, 4};
// A single 0 among the ids refuses the whole request instead of being dropped.
const std::array<std::uint32_t, 2> bad_ids{3, 0};
const std::array<std::uint64_t, 2> random_ids{30, 40};

tg_bytes_in bytes(std::string_view text)
{
    return tg_bytes_of(text);
}

}  // namespace

// An empty phone number, code, first name or token is refused. An empty last name is fine, as the
// sign-up for "Ada" shows, and is merely absent from the text.
TEST(requests, to_log_in_and_out)
{
    // Tokens are an argument that can be left out; without them the settings have no logout_tokens
    // at all, rather than an empty list.
    const std::array<tg_bytes_in, 2> tokens{bytes("one"), bytes("two")};
    // The first byte is 1 and the other 31 are zero, which prints as 01 and 62 zeros.
    const std::array<std::uint8_t, 32> m1{1};
    // The last argument of sign_in decides where the code goes: false puts it into phone_code,
    // true into email_verification, and the other field stays absent. The sign-up sets
    // no_joined_notifications by itself, as no argument asks for it. Builders that need nothing
    // but the writer are passed by name, without a lambda.
    check_requests({
        {R"(auth.sendCode(phone_number: "49", api_id: 17, api_hash: "hash", settings: codeSettings()))",
         [&](out o) { return tg_mtproto_build_auth_send_code(o, "49", api); }},
        {R"(auth.sendCode(phone_number: "49", api_id: 17, api_hash: "hash", settings: codeSettings(logout_tokens: ["one", "two"])))",
         [&](out o) { return tg_mtproto_build_auth_send_code(o, "49", api, tokens); }},
        {"refused", [&](out o) { return tg_mtproto_build_auth_send_code(o, "", api); }},
        {R"(auth.resendCode(phone_number: "49", phone_code_hash: "h"))",
         [](out o) { return tg_mtproto_build_auth_resend_code(o, "49", "h"); }},
        {R"(auth.signIn(phone_number: "49", phone_code_hash: "h", phone_code: "123"))",
         [](out o) { return tg_mtproto_build_auth_sign_in(o, "49", "h", "123", false); }},
        {R"(auth.signIn(phone_number: "49", phone_code_hash: "h", email_verification: emailVerificationCode(code: "123")))",
         [](out o) { return tg_mtproto_build_auth_sign_in(o, "49", "h", "123", true); }},
        {"refused", [](out o) { return tg_mtproto_build_auth_sign_in(o, "49", "h", "", false); }},
        {R"(auth.signUp(no_joined_notifications: true, phone_number: "49", phone_code_hash: "h", first_name: "Ada"))",
         [](out o) { return tg_mtproto_build_auth_sign_up(o, "49", "h", "Ada", ""); }},
        {"refused", [](out o) { return tg_mtproto_build_auth_sign_up(o, "49", "h", "", "Lovelace"); }},
        {R"(auth.checkPassword(password: inputCheckPasswordSRP(srp_id: 5, A: "A", M1: x"0100000000000000000000000000000000000000000000000000000000000000")))",
         [&](out o) {
             // In order the srp_id, A and M1.
             return tg_mtproto_build_auth_check_password_srp(o, {5, bytes("A"), m1});
         }},
        {"auth.checkPassword(password: inputCheckPasswordEmpty())", tg_mtproto_build_auth_check_password_empty},
        {"auth.requestPasswordRecovery()", tg_mtproto_build_auth_request_password_recovery},
        {R"(auth.recoverPassword(code: "9"))", [](out o) { return tg_mtproto_build_auth_recover_password(o, "9"); }},
        {R"(auth.exportLoginToken(api_id: 17, api_hash: "hash"))",
         [](out o) { return tg_mtproto_build_auth_export_login_token(o, api); }},
        {R"(auth.importLoginToken(token: "t"))",
         [](out o) { return tg_mtproto_build_auth_import_login_token(o, bytes("t")); }},
        {"refused", [](out o) { return tg_mtproto_build_auth_import_login_token(o, {}); }},
        {"auth.logOut()", tg_mtproto_build_auth_log_out},
        {"auth.resetAuthorizations()", tg_mtproto_build_auth_reset_authorizations},
    });
}

// Covers profile, notifications, users, contacts and the state of updates. Several builders take a
// bool or a kind that changes the method or its fields, so both sides are listed where they
// differ.
TEST(requests, about_the_account_and_people)
{
    // In a profile a field that isn't given is absent, while an empty last name is sent to clear
    // it. An empty first name is refused, and so is a change of nothing. Both ways to resolve a
    // username must give the same request for a plain name. For blocking, true makes
    // contacts.block and false contacts.unblock; a group can't be blocked, nor a user without an
    // access hash.
    check_requests({
        {"account.getPassword()", tg_mtproto_build_account_get_password},
        {"account.updateStatus(offline: true)", [](out o) { return tg_mtproto_build_account_update_status(o, true); }},
        {"account.getAuthorizations()", tg_mtproto_build_account_get_authorizations},
        {R"(account.updateProfile(first_name: "Ada"))",
         [](out o) { return tg_mtproto_build_account_update_profile(o, {.first_name = "Ada"}); }},
        // Present, though it is empty.
        {R"(account.updateProfile(last_name: ""))",
         [](out o) { return tg_mtproto_build_account_update_profile(o, {.last_name = ""}); }},
        {"refused", [](out o) { return tg_mtproto_build_account_update_profile(o, {.first_name = ""}); }},
        {"refused", [](out o) { return tg_mtproto_build_account_update_profile(o, {}); }},
        {"account.getNotifySettings(peer: inputNotifyPeer(peer: inputPeerChat(chat_id: 8)))",
         [](out o) { return tg_mtproto_build_account_get_notify_settings(o, a_group); }},
        {"account.updateNotifySettings(peer: inputNotifyPeer(peer: inputPeerChat(chat_id: 8)), settings: "
         "inputPeerNotifySettings(mute_until: 99))",
         [](out o) { return tg_mtproto_build_account_update_notify_mute(o, 99, a_group); }},
        {"users.getUsers(id: [inputUserSelf()])", tg_mtproto_build_users_get_self},
        {"users.getUsers(id: [inputUserFromMessage(peer: inputPeerChat(chat_id: 8), msg_id: 3, user_id: 7)])",
         [](out o) { return tg_mtproto_build_users_get_user_from_message(o, a_group, 3, 7); }},
        {"users.getFullUser(id: inputUser(user_id: 7, access_hash: 70))",
         [](out o) {
             // User id first, then access hash; the same order holds for the contacts below.
             return tg_mtproto_build_users_get_full_user(o, {7, 70});
         }},
        {"refused",
         [](out o) {
             // An id of 0 is refused even with an access hash.
             return tg_mtproto_build_users_get_full_user(o, {0, 70});
         }},
        {"users.getFullUser(id: inputUserSelf())", tg_mtproto_build_users_get_full_user_self},
        {R"(contacts.resolveUsername(username: "ada"))",
         [](out o) { return tg_mtproto_build_contacts_resolve_username(o, "ada"); }},
        {R"(contacts.resolveUsername(username: "ada"))",
         [](out o) { return tg_mtproto_build_contacts_resolve_username_flags(o, "ada"); }},
        {R"(contacts.search(q: "ada", limit: 5))", [](out o) { return tg_mtproto_build_contacts_search(o, "ada", 5); }},
        {"contacts.getContacts()", tg_mtproto_build_contacts_get_contacts},
        {R"(contacts.addContact(add_phone_privacy_exception: true, id: inputUser(user_id: 7, access_hash: 70), first_name: "Ada"))",
         [](out o) {
             // The empty last name doesn't show in the text, and the true at the end becomes
             // add_phone_privacy_exception.
             return tg_mtproto_build_contacts_add_contact(o, {7, 70}, "Ada", "", true);
         }},
        {"contacts.deleteContacts(id: [inputUser(user_id: 7, access_hash: 70)])",
         [](out o) {
             // The method takes a list, so the one user is wrapped in a vector of one.
             return tg_mtproto_build_contacts_delete_contacts(o, {7, 70});
         }},
        {"contacts.block(id: inputPeerUser(user_id: 7, access_hash: 70))",
         [](out o) { return tg_mtproto_build_contacts_block(o, true, a_user); }},
        {"contacts.unblock(id: inputPeerUser(user_id: 7, access_hash: 70))",
         [](out o) { return tg_mtproto_build_contacts_block(o, false, a_user); }},
        {"refused", [](out o) { return tg_mtproto_build_contacts_block(o, true, a_group); }},
        {"refused", [](out o) { return tg_mtproto_build_contacts_block(o, true, stranger); }},
        {"help.getConfig()", tg_mtproto_build_help_get_config},
        {"updates.getState()", tg_mtproto_build_updates_get_state},
        {"updates.getDifference(pts: 1, pts_limit: 10, pts_total_limit: 100, date: 2, qts: 3)",
         [](out o) {
             // The state is given as pts, date and qts, but on the wire the two limits stand
             // between pts and date. The slice becomes pts_limit and the total pts_total_limit.
             return tg_mtproto_build_updates_get_difference(o, {1, 2, 3}, {.slice = 10, .total = 100});
         }},
        {"updates.getDifference(pts: 1, date: 2, qts: 3)",
         [](out o) {
             // Limits that aren't set are left out altogether; as optional fields they would show
             // even as 0.
             return tg_mtproto_build_updates_get_difference(o, {1, 2, 3}, {});
         }},
    });
}

// Covers the dialog list, pins, folders, leaving, members and forum topics. Full info and leaving
// go through one builder each, which picks the method by the kind of peer: a channel gets a
// channels method, a basic group a messages method.
TEST(requests, about_the_chat_list)
{
    // Mixed kinds in a set order, as the pinned dialogs must be written just as the array has
    // them.
    const std::array<tg_input_peer, 2> order{a_group, a_user};
    // The offset peer counts only along with an offset: the first case passes a user but no date
    // or id, and inputPeerEmpty is sent. Without a limit the request is refused. A user has no
    // full chat, and a channel without its hash can't be left. Deleting the history is refused for
    // a channel, while a basic group passes with its id alone.
    check_requests({
        {"messages.getDialogs(folder_id: 0, offset_peer: inputPeerEmpty(), limit: 20)",
         [](out o) { return tg_mtproto_build_messages_get_dialogs(o, {.limit = 20, .offset_peer = a_user}); }},
        {"messages.getDialogs(exclude_pinned: true, folder_id: 1, offset_date: 5, offset_id: 6, offset_peer: "
         "inputPeerUser(user_id: 7, access_hash: 70), limit: 20)",
         [](out o) {
             // In order the limit, offset date, offset id, offset peer, folder and whether pinned
             // ones are left out. With a date and an id set, the peer is now written.
             return tg_mtproto_build_messages_get_dialogs(o, {20, 5, 6, a_user, 1, true});
         }},
        {"refused", [](out o) { return tg_mtproto_build_messages_get_dialogs(o, {}); }},
        {"messages.getPeerDialogs(peers: [inputDialogPeer(peer: inputPeerChat(chat_id: 8))])",
         [](out o) { return tg_mtproto_build_messages_get_peer_dialogs(o, a_group); }},
        {"messages.getPinnedDialogs(folder_id: 1)",
         [](out o) { return tg_mtproto_build_messages_get_pinned_dialogs(o, 1); }},
        {"messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: inputPeerChat(chat_id: 8)))",
         [](out o) { return tg_mtproto_build_messages_toggle_dialog_pin(o, true, a_group); }},
        {"messages.reorderPinnedDialogs(folder_id: 1, order: [inputDialogPeer(peer: inputPeerChat(chat_id: 8)), "
         "inputDialogPeer(peer: inputPeerUser(user_id: 7, access_hash: 70))])",
         [&](out o) { return tg_mtproto_build_messages_reorder_pinned_dialogs(o, 1, order); }},
        {"messages.markDialogUnread(unread: true, peer: inputDialogPeer(peer: inputPeerChat(chat_id: 8)))",
         [](out o) { return tg_mtproto_build_messages_mark_dialog_unread(o, true, a_group); }},
        {"messages.getDialogUnreadMarks()", tg_mtproto_build_messages_get_dialog_unread_marks},
        {"messages.getDialogFilters()", tg_mtproto_build_messages_get_dialog_filters},
        {"folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: inputPeerChat(chat_id: 8), folder_id: 1)])",
         [](out o) { return tg_mtproto_build_folders_edit_peer_folder(o, 1, a_group); }},
        {"messages.getAllDrafts()", tg_mtproto_build_messages_get_all_drafts},
        {"channels.getFullChannel(channel: inputChannel(channel_id: 9))",
         [](out o) { return tg_mtproto_build_get_full_chat(o, closed_channel); }},
        {"messages.getFullChat(chat_id: 8)", [](out o) { return tg_mtproto_build_get_full_chat(o, a_group); }},
        {"refused", [](out o) { return tg_mtproto_build_get_full_chat(o, a_user); }},
        {"channels.leaveChannel(channel: inputChannel(channel_id: 9, access_hash: 90))",
         [](out o) { return tg_mtproto_build_leave_peer(o, a_channel); }},
        {"messages.deleteChatUser(chat_id: 8, user_id: inputUserSelf())",
         [](out o) { return tg_mtproto_build_leave_peer(o, a_group); }},
        {"refused", [](out o) { return tg_mtproto_build_leave_peer(o, closed_channel); }},
        {"messages.deleteHistory(revoke: true, peer: inputPeerChat(chat_id: 8))",
         [](out o) { return tg_mtproto_build_messages_delete_history(o, a_group, true); }},
        {"refused", [](out o) { return tg_mtproto_build_messages_delete_history(o, a_channel, true); }},
        {"channels.getParticipants(channel: inputChannel(channel_id: 9, access_hash: 90), filter: "
         "channelParticipantsRecent(), limit: 5)",
         [](out o) {
             // Channel id and access hash, then the limit. The filter has no argument here, as the
             // builder fixes it to recent members.
             return tg_mtproto_build_channels_get_participants_recent(o, {9, 90}, 5);
         }},
        {R"(channels.getParticipants(channel: inputChannel(channel_id: 9, access_hash: 90), filter: channelParticipantsSearch(q: "ada"), limit: 5))",
         [](out o) {
             // Same method as above, but the text given becomes the q of a search filter.
             return tg_mtproto_build_channels_get_participants_search(o, {9, 90}, "ada", 5);
         }},
        {"channels.getForumTopics(channel: inputChannel(channel_id: 9, access_hash: 90), limit: 48)",
         [](out o) {
             // Empty offsets ask for the first page; being zero they don't show in the text,
             // unlike the limit of 48.
             return tg_mtproto_build_channels_get_forum_topics(o, {9, 90}, {}, 48);
         }},
        {R"(channels.createForumTopic(channel: inputChannel(channel_id: 9, access_hash: 90), title: "News", random_id: 3))",
         [](out o) {
             // The 3 is the random_id. The caller supplies it, so the builder stays predictable
             // and a repeat can carry the same number.
             return tg_mtproto_build_channels_create_forum_topic(o, {9, 90}, "News", 3);
         }},
        {R"(channels.editForumTopic(channel: inputChannel(channel_id: 9, access_hash: 90), topic_id: 4, title: "Old", closed: true))",
         [](out o) {
             // Title and closed flag together, both as optional fields of one edit.
             return tg_mtproto_build_channels_edit_forum_topic(o, {9, 90}, 4, {"Old", true});
         }},
        {"channels.editForumTopic(channel: inputChannel(channel_id: 9, access_hash: 90), topic_id: 4, closed: false)",
         [](out o) {
             // False is a value here, not an absence: it reopens the topic and must reach the
             // wire, while the title stays out.
             return tg_mtproto_build_channels_edit_forum_topic(o, {9, 90}, 4, {.closed = false});
         }},
        {"refused",
         [](out o) {
             // With neither a title nor a flag there is nothing to edit.
             return tg_mtproto_build_channels_edit_forum_topic(o, {9, 90}, 4, {});
         }},
    });
}

// Covers paging through a history, a thread, mentions and searches. Offsets of zero don't show in
// the text, but a limit must be given: the history without one is refused.
TEST(requests, for_history_and_searches)
{
    // The peer of the user's own chat is written as inputPeerSelf, without an id. A search needs a
    // text or a filter: pinned messages can be listed without words, while a limit alone is
    // refused. The global search without offsets still writes its offset peer, as inputPeerEmpty.
    check_requests({
        {"messages.getHistory(peer: inputPeerSelf(), limit: 50)",
         [](out o) { return tg_mtproto_build_messages_get_history(o, myself, {.limit = 50}); }},
        {"messages.getHistory(peer: inputPeerChat(chat_id: 8), offset_id: 1, offset_date: 2, add_offset: -3, limit: 4)",
         [](out o) {
             // In order the offset id, offset date, add_offset and limit. The negative add_offset
             // must keep its sign; it moves the window towards newer messages.
             return tg_mtproto_build_messages_get_history(o, a_group, {1, 2, -3, 4});
         }},
        {"refused", [](out o) { return tg_mtproto_build_messages_get_history(o, a_group, {}); }},
        {"messages.getReplies(peer: inputPeerChat(chat_id: 8), msg_id: 5, offset_id: 1, add_offset: -3, limit: 4)",
         [](out o) {
             // The 5 is the message that the replies belong to. The date in the window is 0 and so
             // doesn't show.
             return tg_mtproto_build_messages_get_replies(o, a_group, 5, {1, 0, -3, 4});
         }},
        {"messages.getUnreadMentions(peer: inputPeerChat(chat_id: 8), offset_id: 1, add_offset: -3, limit: 4)",
         [](out o) {
             // Same order of numbers as for the history, so -3 is again the add_offset and 4 the
             // limit.
             return tg_mtproto_build_messages_get_unread_mentions(o, a_group, {1, 0, -3, 4});
         }},
        {"messages.getScheduledHistory(peer: inputPeerChat(chat_id: 8))",
         [](out o) { return tg_mtproto_build_messages_get_scheduled_history(o, a_group); }},
        {"messages.getDiscussionMessage(peer: inputPeerChat(chat_id: 8), msg_id: 5)",
         [](out o) { return tg_mtproto_build_messages_get_discussion_message(o, a_group, 5); }},
        {R"(messages.search(peer: inputPeerChat(chat_id: 8), q: "x", top_msg_id: 6, filter: inputMessagesFilterEmpty(), offset_id: 5, limit: 4))",
         [](out o) {
             // In order the text, limit, offset id and thread. The wire has another order, with
             // top_msg_id ahead of the filter, and different numbers show a mix-up.
             return tg_mtproto_build_messages_search(o, a_group, {"x", 4, 5, 6});
         }},
        {"messages.search(peer: inputPeerChat(chat_id: 8), filter: inputMessagesFilterPinned(), limit: 4)",
         [](out o) {
             // No text is needed, because the filter already narrows the search.
             return tg_mtproto_build_messages_search(o, a_group, {.limit = 4, .filter = tg_search_filter::pinned});
         }},
        {"refused", [](out o) { return tg_mtproto_build_messages_search(o, a_group, {.limit = 4}); }},
        {R"(messages.searchGlobal(q: "x", filter: inputMessagesFilterEmpty(), offset_peer: inputPeerEmpty(), limit: 4))",
         [](out o) { return tg_mtproto_build_messages_search_global(o, "x", {.limit = 4}); }},
        {R"(messages.searchGlobal(q: "x", filter: inputMessagesFilterEmpty(), offset_rate: 5, offset_peer: inputPeerUser(user_id: 7, access_hash: 70), offset_id: 6, limit: 4))",
         [](out o) {
             // In order the limit, offset_rate, offset peer and offset id. All have different
             // values, so that two swapped numbers can't go unseen.
             return tg_mtproto_build_messages_search_global(o, "x", {4, 5, a_user, 6});
         }},
    });
}

// Covers reading, reactions, translation, pins, deletion, scheduled messages, typing, buttons and
// document lists. Where channels have methods of their own, the peer's kind or a separate builder
// leads to them.
TEST(requests, about_messages)
{
    // Reading a channel's history needs its access hash, while marking contents as read goes
    // without. Empty lists of ids and lists with a 0 are refused. A language code may have 8
    // characters, but 9 are refused. For scheduled messages true sends and false deletes. A typing
    // notice with thread 0 leaves top_msg_id out, and with 5 it names the thread.
    check_requests({
        {"channels.readHistory(channel: inputChannel(channel_id: 9, access_hash: 90), max_id: 5)",
         [](out o) { return tg_mtproto_build_read_history_peer(o, a_channel, 5); }},
        {"messages.readHistory(peer: inputPeerChat(chat_id: 8), max_id: 5)",
         [](out o) { return tg_mtproto_build_read_history_peer(o, a_group, 5); }},
        {"refused", [](out o) { return tg_mtproto_build_read_history_peer(o, closed_channel, 5); }},
        {"messages.readDiscussion(peer: inputPeerChat(chat_id: 8), msg_id: 5, read_max_id: 6)",
         [](out o) { return tg_mtproto_build_messages_read_discussion(o, a_group, 5, 6); }},
        {"channels.readMessageContents(channel: inputChannel(channel_id: 9), id: [3, 4])",
         [](out o) { return tg_mtproto_build_read_message_contents(o, closed_channel, ids); }},
        {"messages.readMessageContents(id: [3, 4])",
         [](out o) { return tg_mtproto_build_read_message_contents(o, a_group, ids); }},
        {"refused", [](out o) { return tg_mtproto_build_read_message_contents(o, a_group, bad_ids); }},
        {"refused", [](out o) { return tg_mtproto_build_read_message_contents(o, a_group, {}); }},
        {"messages.getMessagesReactions(peer: inputPeerChat(chat_id: 8), id: [3, 4])",
         [](out o) { return tg_mtproto_build_messages_get_messages_reactions(o, a_group, ids); }},
        {R"(messages.translateText(peer: inputPeerChat(chat_id: 8), id: [3], to_lang: "12345678"))",
         [](out o) { return tg_mtproto_build_messages_translate_message(o, a_group, 3, "12345678"); }},
        {"refused", [](out o) { return tg_mtproto_build_messages_translate_message(o, a_group, 3, "123456789"); }},
        {"messages.updatePinnedMessage(silent: true, pm_oneside: true, peer: inputPeerChat(chat_id: 8), id: 3)",
         [](out o) {
             // The kind of change gives the silent flag, and the true behind it gives pm_oneside,
             // so the two can be set apart from each other.
             return tg_mtproto_build_messages_update_pinned_message(o, a_group, 3, tg_pin_change::pin_silently, true);
         }},
        {"messages.updatePinnedMessage(unpin: true, peer: inputPeerChat(chat_id: 8), id: 3)",
         [](out o) {
             // Unpinning sets its own flag and neither of the other two.
             return tg_mtproto_build_messages_update_pinned_message(o, a_group, 3, tg_pin_change::unpin, false);
         }},
        {"messages.deleteMessages(revoke: true, id: [3, 4])",
         [](out o) { return tg_mtproto_build_messages_delete_messages(o, true, ids); }},
        {"channels.deleteMessages(channel: inputChannel(channel_id: 9, access_hash: 90), id: [3, 4])",
         [](out o) {
             // Unlike the builder above, this one takes no revoke argument, and the ids are tied
             // to the channel given by id and hash.
             return tg_mtproto_build_channels_delete_messages(o, {9, 90}, ids);
         }},
        {"messages.sendScheduledMessages(peer: inputPeerChat(chat_id: 8), id: [3])",
         [](out o) { return tg_mtproto_build_messages_scheduled_act(o, true, a_group, 3); }},
        {"messages.deleteScheduledMessages(peer: inputPeerChat(chat_id: 8), id: [3])",
         [](out o) { return tg_mtproto_build_messages_scheduled_act(o, false, a_group, 3); }},
        {"messages.setTyping(peer: inputPeerChat(chat_id: 8), action: sendMessageTypingAction())",
         [](out o) { return tg_mtproto_build_messages_set_typing(o, a_group, 0); }},
        {"messages.setTyping(peer: inputPeerChat(chat_id: 8), top_msg_id: 5, action: sendMessageTypingAction())",
         [](out o) { return tg_mtproto_build_messages_set_typing(o, a_group, 5); }},
        {R"(messages.getBotCallbackAnswer(peer: inputPeerChat(chat_id: 8), msg_id: 3, data: "d"))",
         [](out o) { return tg_mtproto_build_messages_get_bot_callback_answer(o, a_group, 3, bytes("d")); }},
        {"messages.getRecentStickers()",
         [](out o) { return tg_mtproto_build_messages_get_document_list(o, tg_document_collection::recent_stickers); }},
        {"messages.getFavedStickers()",
         [](out o) {
             // The collection picks the method itself, so three values give three different
             // requests from one builder.
             return tg_mtproto_build_messages_get_document_list(o, tg_document_collection::favourite_stickers);
         }},
        {"messages.getSavedGifs()",
         [](out o) { return tg_mtproto_build_messages_get_document_list(o, tg_document_collection::saved_gifs); }},
    });
}

// Covers fetching files by document, photo or peer, and saving parts of small and big files. The
// references are filled by hand with just the fields that a location needs.
TEST(requests, for_parts_of_files)
{
    // Starts out unusable: an empty reference passed in its place is refused below.
    tg_document_ref document;
    document.usable = true;
    document.id = 5;
    document.access_hash = 6;
    // Stops the test if the reference doesn't fit, since the requests below print it.
    ASSERT_TRUE(document.file_reference.assign(bytes("ref")));
    tg_photo_ref photo;
    photo.usable = true;
    photo.id = 7;
    photo.access_hash = 8;
    // Names the size to fetch and becomes the thumb_size of the location.
    photo.display.type = "x";
    ASSERT_TRUE(photo.file_reference.assign(bytes("ref")));
    // Copied once the photo is complete, so that the flag on the next line is the sole difference
    // between the two.
    tg_photo_ref thumb = photo;
    // Moves the same id, hash and reference from a photo location to a document location; the
    // thumb_size is kept.
    thumb.is_document_thumb = true;
    // Offset and limit: one whole MiB from the start. The offset of 0 doesn't show in the expected
    // texts.
    const tg_file_part first{0, 1048576};
    // Parts count from 0. Number 2999 of a small file passes and 3000 is refused. For a big file
    // 7999 of 8000 is the last one; number 8000 lies behind the end, and a total of 8001 is too
    // many even for part 0.
    check_requests({
        {R"(upload.getFile(location: inputDocumentFileLocation(id: 5, access_hash: 6, file_reference: "ref"), limit: 1048576))",
         [&](out o) { return tg_mtproto_build_upload_get_document(o, document, first); }},
        {"refused",
         [&](out o) {
             // 12288 is 3 * 4096, but 1048576 can't be divided by it evenly, so a multiple of 4096
             // alone isn't enough for a limit.
             return tg_mtproto_build_upload_get_document(o, document, {0, 12288});
         }},
        {"refused",
         [&](out o) {
             // The limit of 4096 is fine, as the photo below shows; the offset of 1000 isn't a
             // multiple of it.
             return tg_mtproto_build_upload_get_document(o, document, {1000, 4096});
         }},
        {"refused", [&](out o) { return tg_mtproto_build_upload_get_document(o, {}, first); }},
        {R"(upload.getFile(location: inputPhotoFileLocation(id: 7, access_hash: 8, file_reference: "ref", thumb_size: "x"), offset: 4096, limit: 4096))",
         [&](out o) {
             // The second block of 4096 bytes; being no longer 0, the offset now shows in the
             // text.
             return tg_mtproto_build_upload_get_photo(o, photo, {4096, 4096});
         }},
        {R"(upload.getFile(location: inputDocumentFileLocation(id: 7, access_hash: 8, file_reference: "ref", thumb_size: "x"), limit: 1048576))",
         [&](out o) { return tg_mtproto_build_upload_get_photo(o, thumb, first); }},
        {"upload.getFile(location: inputPeerPhotoFileLocation(peer: inputPeerChat(chat_id: 8), photo_id: 5), limit: "
         "1048576)",
         [&](out o) { return tg_mtproto_build_upload_get_peer_photo(o, a_group, 5, first); }},
        {R"(upload.saveFilePart(file_id: 5, file_part: 2999, bytes: "b"))",
         [](out o) { return tg_mtproto_build_upload_save_file_part(o, 5, 2999, bytes("b")); }},
        {"refused", [](out o) { return tg_mtproto_build_upload_save_file_part(o, 5, 3000, bytes("b")); }},
        {R"(upload.saveBigFilePart(file_id: 5, file_part: 7999, file_total_parts: 8000, bytes: "b"))",
         [](out o) { return tg_mtproto_build_upload_save_big_file_part(o, 5, 7999, 8000, bytes("b")); }},
        {"refused", [](out o) { return tg_mtproto_build_upload_save_big_file_part(o, 5, 8000, 8000, bytes("b")); }},
        {"refused", [](out o) { return tg_mtproto_build_upload_save_big_file_part(o, 5, 0, 8001, bytes("b")); }},
    });
    // One byte more than 512 * 1024. The buffer of request_text could hold it, so "refused" comes
    // from the limit on a part and not from lack of room.
    const std::vector<std::uint8_t> too_much(524289);
    EXPECT_EQ("refused",
              request_text([&](out o) { return tg_mtproto_build_upload_save_file_part(o, 5, 0, too_much); }));
}
