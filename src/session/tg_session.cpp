/*
 * Takes the session's requests to Telegram, and turns the way they end into what everything else
 * goes by. A request passes the check of the link and the remembered waits, goes out, and leaves
 * behind its refusal, the updates in its answer and the state of the link. What may arrive twice
 * is asked once more after silence. Readings plan their next try from the outcome. Steps set the
 * time limit and the rules for requests as long as they live, and then put back the earlier ones.
 */
#include "tg_session.hpp"

#include <algorithm>
#include <ctime>

#include "tg_account_files.hpp"
#include "tg_api_ids.hpp"
#include "tg_avatar_store.hpp"
#include "tg_display.hpp"
#include "tg_foreign_channel.hpp"
#include "tg_mtproto_notice.hpp"
#include "tg_transfer.hpp"

namespace {

// What would be there twice if it were asked for anew.
bool makes_something(tg_bytes_in request)
{
    // send() takes some refusals of these for no answer, and send_surely() notes the chat when one
    // of them was answered.
    constexpr std::array methods{tg_id::messages_sendMessage, tg_id::messages_sendMedia,
                                 tg_id::messages_forwardMessages, tg_id::channels_createForumTopic};
    return std::ranges::find(methods, tg_mtproto_constructor_of(request)) != methods.end();
}

}  // namespace

tg_session::tg_session(tg_chat_engine_ops& its_front, tg_gui_chat_driver* its_window)
    : front(its_front), window(its_window)
{
    target.context = &context;
    if (window != nullptr)
        window->source = this;
    // The hook holds this session's address, so the destructor has to empty it.
    tg_session_forget_account = [this] { forget_account(); };
}

tg_session::~tg_session()
{
    if (window != nullptr)
        window->source = nullptr;
    tg_session_forget_account = nullptr;
}

void tg_session::forget_account()
{
    forget<tg_account_memory>();
    tg_mtproto_avatar_store_load();
    tg_gui_session_close_foreign_channel();
}

tg_outcome tg_session::send(tg_bytes_in request, const tg_peer& chat, tg_mtproto_rpc_result& answer,
                            std::string_view method, bool is_retry)
{
    refusal_.clear();
    answer = {};
    // A link that isn't known yet counts as there, so a step's first request goes out. After one
    // that left no connection, the step's next ones fail at once.
    if (is_in_step_ && !has_link_.value_or(true))
        return tg_outcome::failed;
    if (is_in_step_ && !is_for_user_)
        if (const std::optional<std::int64_t> seconds = waits_.rest_of(request, chat)) {
            // Worded like Telegram's own refusal, so that end_reading() finds the wait in it: 30
            // seconds left give FLOOD_WAIT_30.
            tg_format(refusal_, "FLOOD_WAIT_%ld", *seconds);
            return tg_outcome::refused;
        }
    tg_plain_text<96> label;
    tg_format(label, "mtproto %s", method);
    const tg_net_patience patience(patience_);
    tg_mtproto_request_target patient = target;
    // Set in a copy, so `target` keeps its own limit. A patience of 10 gives 20 here.
    patient.idle_limit = 2 * patience_;
    tg_outcome outcome = tg_ask(patient, request, answer, {log, label});
    // It may have been done all the same, or Telegram is still busy with a first try.
    if (outcome == tg_outcome::refused && (is_retry || makes_something(request)) &&
        tg_transfer_is_own_trouble(tg_mtproto_parse_rpc_error(answer).value_or(tg_mtproto_rpc_error())))
        outcome = tg_outcome::no_answer;
    // Goes by the outcome as corrected above: a refusal that became no answer leaves neither a
    // reason nor a wait.
    if (outcome == tg_outcome::refused) {
        refusal_ = tg_mtproto_query_fail.view();
        if (const std::optional<std::uint32_t> seconds = tg_forced_wait(refusal()))
            waits_.note(request, chat, *seconds);
    } else if (outcome == tg_outcome::answered)
        updates.join_answer(tg_mtproto_constructor_of(request), answer);
    // One that can't be written says nothing of the connection.
    if (!request.empty())
        has_link_ = context.connected;
    // end_reading() compares this id with the current connection, to tell silence on a link that
    // worked from a link that never brought anything.
    if (context.connected) {
        answered_on_ = context.session.session_id;
        show_link(false);
    }
    return outcome;
}

tg_outcome tg_session::send_surely(tg_bytes_in request, const tg_peer& chat, tg_mtproto_rpc_result& answer,
                                   std::string_view method)
{
    tg_outcome outcome = send(request, chat, answer, method);
    // Only silence leads to a second try. A refusal or a failure isn't repeated, and neither is
    // anything once a break was requested.
    const bool is_retry = outcome == tg_outcome::no_answer && !tg_net_break_requested();
    if (is_retry)
        outcome = tg_end_of_retry(send(request, chat, answer, method, is_retry));
    // A quiz takes one vote, and has it.
    const bool has_vote = is_retry && refusal_ == "REVOTE_NOT_ALLOWED";
    // A refusal saying that all is as wanted already is a good end. REVOTE_NOT_ALLOWED means that
    // only after a retry, when the first try may have brought the vote.
    if (outcome == tg_outcome::refused && (has_vote || refusal_.view().ends_with("_NOT_MODIFIED"))) {
        refusal_.clear();
        outcome = tg_outcome::answered;
    }
    if (outcome == tg_outcome::no_answer)
        look_again();
    // The chat list's row has to tell of it, also where the user leaves before its messages are read again.
    if (outcome == tg_outcome::answered && makes_something(request) && !open.is_part())
        news.read_elsewhere.note(chat_with(open.chat));
    return outcome;
}

void tg_session::look_again()
{
    for (tg_planned_reading& each : readings.all())
        each.plan();
    blocked.clear();
}

tg_reading_end tg_session::end_reading(tg_planned_reading& planned, tg_outcome outcome) const
{
    const tg_mtproto_session_id& connection = context.session.session_id;
    const std::optional<std::uint32_t> forced_wait = tg_forced_wait(refusal());
    if (outcome == tg_outcome::answered)
        return planned.succeed(connection);
    // Any bad end on a live connection without a forced wait counts as a refusal here, silence
    // included.
    const bool is_refused = context.connected && !forced_wait;
    // One that ends before it brought any answer was none.
    const bool was_link = answered_on_ == connection || context.connection.silence > 0;
    if (is_refused || (outcome == tg_outcome::no_answer && was_link))
        return planned.fail(is_refused, connection);
    // Telegram wants to be left alone, or the next connection is there for all.
    planned.plan();
    // Neither case adds to the failures, so the pauses of fail() don't grow. FLOOD_WAIT_30 rests
    // this reading for 30 seconds; without a forced wait the value is 0.
    planned.wait(forced_wait.value_or(0));
    return tg_reading_end::later;
}

std::int64_t tg_session::server_time() const
{
    // Until the session is open, the machine's own clock stands in for the service's.
    return is_open ? std::int64_t{tg_mtproto_context_time(context)} : std::int64_t{std::time(nullptr)};
}

tg_peer tg_session::chat_with(const tg_peer& peer) const
{
    // An own id of 0 isn't known yet and must match nobody.
    const bool is_own = own_id != 0 && peer == tg_peer{tg_peer_kind::user, own_id};
    return is_own ? tg_peer{tg_peer_kind::self} : peer;
}

tg_peer tg_session::peer_in(const tg_peer& chat) const
{
    if (chat.kind != tg_peer_kind::self)
        return chat;
    return own_id != 0 ? tg_peer{tg_peer_kind::user, own_id} : tg_peer();
}

bool tg_session::is_open_chat(const tg_peer& peer) const
{
    // Both sides are brought to one form, so the own user and Saved Messages are the same chat.
    return open.chat && chat_with(peer) == chat_with(open.chat);
}

std::string_view tg_session::name_of(const tg_peer& who) const
{
    // Names from the open place come before those of the known chats. An entry with an empty label
    // doesn't end the search.
    for (const tg_peer_cache* const all : {&people, &known})
        if (const tg_peer_cache_entry* const entry = all->find(who); entry != nullptr && !entry->label().empty())
            return entry->label();
    const tg_known_person* const member = who.kind == tg_peer_kind::user ? mentions.people.find(who.id) : nullptr;
    return member != nullptr ? member->name.view() : std::string_view();
}

bool tg_session::is_hidden(const tg_peer& chat, std::uint32_t message_id) const
{
    return chat.is_group() && chats.hidden_messages.contains({chat.id, message_id});
}

void tg_session::note_forums(const tg_peer_cache& named)
{
    // Settled before the loop, because noting the others may push the open chat out. What the
    // answer says of it wins over what was noted earlier.
    const tg_peer_cache_entry* const here = named.find(open.chat);
    const bool is_told = here != nullptr && here->is_forum;
    const bool is_in_forum = is_told ? *here->is_forum : tg_mtproto_channel_is_forum(forums, open.chat.id);
    for (const tg_peer_cache_entry& chat : named.entries())
        if (chat.is_forum)
            tg_mtproto_channel_note_forum(forums, chat.peer.id, *chat.is_forum);
    // Last, since there may be no room for all, and the open one has to stay.
    tg_mtproto_channel_note_forum(forums, open.chat.id, is_in_forum);
}

void tg_session::show_link(bool is_lost) const
{
    // The exchange runs even where a repaint is due already, so the flag is set in any case, and
    // only a change asks for painting.
    if (tg_gui_state* const shown = state())
        shown->unpainted.all |= std::exchange(shown->is_link_lost, is_lost) != is_lost;
}

std::string tg_session::utf8_of_typed(std::string_view text) const
{
    return state() != nullptr ? tg_mtproto_latin1_to_utf8(text) : std::string(text);
}

// Members are initialised in the order in which the class declares them: `patience_` still sees
// whether an outer step runs, and `is_inner_` sets that flag only afterwards. Within a step of 5
// seconds, one that wants 10 gets 5.
tg_session_step::tg_session_step(tg_session& session, std::uint32_t seconds, tg_asked_by who)
    : session_(session),
      // Within another step, that one's limit holds, too.
      patience_(std::exchange(session.patience_, session.is_in_step_ ? std::min(seconds, session.patience_) : seconds)),
      is_inner_(std::exchange(session.is_in_step_, true)),
      was_for_user_(std::exchange(session.is_for_user_, who == tg_asked_by::user))
{
    // An inner step inherits what the outer one found out, so a missing link isn't looked for
    // anew.
    if (!is_inner_)
        session_.has_link_.reset();
}

tg_session_step::~tg_session_step()
{
    // Puts back what the constructor exchanged, so steps have to end in the reverse order of their
    // beginning.
    session_.patience_ = patience_;
    session_.is_in_step_ = is_inner_;
    session_.is_for_user_ = was_for_user_;
}
