// The account while somebody uses it: one connection, the chats that the account knows, the place that is
// open, and the news. The chat window and the console are two faces of one session: each holds it, and calls
// what the folders in here offer.
#pragma once

#include <array>
#include <cstdint>
#include <cstdio>

#include "tg_api_credentials.hpp"
#include "tg_ask.hpp"
#include "tg_drafts.hpp"
#include "tg_forced_waits.hpp"
#include "tg_gui_driver.hpp"
#include "tg_last_messages.hpp"
#include "tg_locale.hpp"
#include "tg_message_answers.hpp"
#include "tg_net.hpp"
#include "tg_op_context.hpp"
#include "tg_original_text.hpp"
#include "tg_peer_cache_file.hpp"
#include "tg_readings.hpp"
#include "tg_session_account.hpp"
#include "tg_session_chats.hpp"
#include "tg_session_lists.hpp"
#include "tg_session_mentions.hpp"
#include "tg_session_news.hpp"
#include "tg_session_photos.hpp"
#include "tg_session_pinned.hpp"
#include "tg_session_schedule.hpp"
#include "tg_session_search.hpp"
#include "tg_session_topics.hpp"
#include "tg_session_transfers.hpp"
#include "tg_told_updates.hpp"
#include "tg_unconfirmed_messages.hpp"

// The texts belong to whoever opens the session, and outlast it.
struct tg_session_files {
    const char* api = "";
    const char* auth = "";
    const char* peer_cache = "";
};

// Of a data centre, in the place of its own address.
struct tg_session_address {
    std::string_view host;
    std::string_view port;
    std::uint32_t dc_id = 0;
};

// Where the user is: whatever is written goes there.
struct tg_open_place {
    tg_input_peer chat = {};  // nobody when no chat is open, or the session itself
    tg_peer_label label = {};
    std::uint32_t topic = 0;      // of a forum; under a post its thread's first message
    bool is_forum = false;        // its topics are listed
    bool is_thread = false;       // the comments on a post
    bool has_ended = false;       // the user isn't in there any more, or nobody is
    tg_wording end = {};          // how that is told
    bool told_end = false;        // and he knows it
    tg_chat_rights rights = {};   // as far as they were told
    bool is_left = false;         // the user is on his way to another place, and writes nowhere
    std::uint32_t newest_id = 0;  // of the messages that were read
    std::uint32_t first_id = 0;   // with which the first page of them began
    // It has messages of its own: a forum has none as long as no topic is open. Whether the user may write there is
    // another question (`tg_writing_rights.hpp`).
    bool is_chosen() const { return chat && !is_left && !(is_forum && topic == 0); }
    // A forum's topic or a post's comments, and not the whole chat.
    bool is_part() const { return is_forum || is_thread; }

    std::uint32_t unread_mentions = 0;  // as Telegram said last
    std::uint32_t old_mentions = 0;     // those up to this message were there before the user came
    std::uint32_t told_read = 0;        // up to which message Telegram knows it as read, or doesn't want to know
    std::uint32_t newest_sent = 0;      // of the messages that the user has sent since he came
    bool is_deleted = false;            // the topic or the post, and nobody gets there any more

    // Of whom the user talks with, as far as it was told.
    tg_user_status status = {};
    bool is_with_bot = false;

    tg_display_text<80> failure = {};  // what the status line says of this place alone
};

// The post whose comments are open, in its channel.
struct tg_commented_post {
    tg_peer channel;
    std::uint32_t id = 0;
};

// The message that the user is changing.
struct tg_edited_text {
    std::uint32_t message_id = 0;
    std::string shown;              // as it was, to be typed here
    tg_original_text text;          // as it is now
    bool keeps_formatting = false;  // all of it is in the text, as markdown
};

// What the user wants to see. The rest isn't asked for.
struct tg_session_wishes {
    bool previews = true;  // below the chats' titles
    bool avatars = true;
    bool inline_photos = true;
    bool full_size_photos = false;
    bool messages = true;  // of the open chat: there may be only an icon
};

// What Telegram was told of the user.
struct tg_told_presence {
    bool is_online = false;
    tg_countdown holds;          // at Telegram, without being told again
    tg_countdown after_failure;  // before the next try
    std::string typed;           // what he was typing then
    tg_countdown typing;         // is shown to the others
};

// --- what the session remembers, by how long it holds: `forget` makes one of them anew ---

// Until somebody else logs in.
struct tg_account_memory {
    tg_peer_label own_name;
    std::uint64_t own_id = 0;  // 0 as long as it isn't known
    tg_peer_cache known;       // the file of known chats, as it was read last
    tg_session_chats chats;
    tg_known_notify_settings notify_settings;
    tg_known_forums forums;
    tg_known_polls polls;
    tg_mute_learning mutes;
    tg_last_messages last_messages;
    tg_drafts drafts;
    tg_unconfirmed_messages unconfirmed;
    tg_saved_files saved_files;
    tg_session_avatars avatars;
    tg_told_presence told;
};

// Until the session is opened or closed.
struct tg_opening_memory {
    bool is_logged_out = false;  // and the account's files go when the session closes
    tg_session_news news;
    tg_told_updates updates;
    tg_readings readings;
    tg_session_schedule schedule;
    tg_chat_walk chat_walk{.wants_all = true};
    tg_news_of<tg_blocked_person, &tg_blocked_person::user_id> blocked;
    tg_session_topics topics;  // of the open forum
    tg_news_of<tg_counted_topic, &tg_counted_topic::topic> counted_topics;

    // What the user looked for, and chooses from.
    tg_session_search search;
    tg_session_lists lists;
};

// As long as the user stays where he is.
struct tg_place_memory {
    tg_open_place open;
    tg_peer_cache people;  // named by its last page of messages, and by those pushed since
    tg_session_mentions mentions;
    tg_session_pinned pinned;
    tg_bot_keyboard keyboard;  // of the message whose buttons were asked for last
    tg_commented_post commented;
    tg_edited_text edited;
};

// What is said of a change without an answer.
inline constexpr tg_wording tg_not_confirmed{2700, "Not confirmed - it will show in a moment"};

class tg_session final : public tg_gui_chat_source,
                         tg_mtproto_listener,
                         public tg_account_memory,
                         public tg_opening_memory,
                         public tg_place_memory {
public:
    // `window` is null for a front end that has no window.
    tg_session(tg_chat_engine_ops& its_front, tg_gui_chat_driver* its_window);
    tg_session(const tg_session&) = delete;
    tg_session& operator=(const tg_session&) = delete;
    ~tg_session();

    // --- asking Telegram ---

    // A request as its builder in api/requests/ writes it, and the answer ready for its reader until the next
    // request. Nobody has to look first whether a chat is open: without one the request can't be built, and
    // has failed.
    template <class builder, class... values>
    [[nodiscard]] tg_outcome ask(tg_mtproto_rpc_result& answer, std::string_view method, const builder& build,
                                 const values&... arguments)
    {
        tg_mtproto_tl_writer out{request_};
        const bool is_built = build(out, arguments...) == tg_mtproto_tl_status::ok;
        return send(is_built ? out.written() : tg_bytes_in(), tg_asked_chat(arguments...), answer, method);
    }
    // Where the answer says no more than that it's done.
    template <class builder, class... values>
    [[nodiscard]] tg_outcome tell(std::string_view method, const builder& build, const values&... arguments)
    {
        tg_mtproto_rpc_result answer;
        return ask(answer, method, build, arguments...);
    }
    // For what sets something, or sends a message with its number, and so may reach Telegram twice: without an answer
    // it is asked once more, and that nothing is left to do is a good end: `answer` is the refusal then. Where no
    // answer comes in the end, all that it may have changed is read again.
    template <class builder, class... values>
    [[nodiscard]] tg_outcome set(tg_mtproto_rpc_result& answer, std::string_view method, const builder& build,
                                 const values&... arguments)
    {
        tg_mtproto_tl_writer out{request_};
        const bool is_built = build(out, arguments...) == tg_mtproto_tl_status::ok;
        return send_surely(is_built ? out.written() : tg_bytes_in(), tg_asked_chat(arguments...), answer, method);
    }
    template <class builder, class... values>
    [[nodiscard]] tg_outcome set(std::string_view method, const builder& build, const values&... arguments)
    {
        tg_mtproto_rpc_result answer;
        return set(answer, method, build, arguments...);
    }
    // Why the last request was refused, as the service says it; empty after any other end.
    std::string_view refusal() const { return refusal_.view(); }
    // For what is known to be refused, and isn't asked.
    tg_outcome refuse(std::string_view reason)
    {
        refusal_ = reason;
        return tg_outcome::refused;
    }

    // --- what it asks for again by itself ---

    // There is a reason to.
    template <class... reading>
    void read_again(reading... what)
    {
        (readings[what].plan(), ...);
    }
    // The chat list to its end: whoever is new there, or has another name, may stand anywhere.
    void read_all_chats_again()
    {
        chat_walk.wants_all = true;
        read_again(tg_reading::chats);
    }
    // All of it: nobody tells what has changed.
    void look_again();
    // What came before a connection began isn't pushed.
    void read_on_each_connection(tg_reading what)
    {
        if (context.connected && !readings[what].was_read_on(context.session.session_id))
            read_again(what);
    }
    // `read` takes the session and gives its outcome, `pause` is the time between two of them, in seconds.
    template <class function>
    tg_reading_end read_when_due(tg_reading what, const function& read, std::int64_t pause = 0)
    {
        return readings[what].is_due(pause) ? read_now(what, read) : tg_reading_end::later;
    }
    // Also for the user, who doesn't wait for it to be due.
    template <class function>
    tg_reading_end read_now(tg_reading what, const function& read)
    {
        readings[what].begin();
        return end_reading(readings[what], read(*this));
    }

    // --- clocks ---

    std::int64_t server_time() const;
    // A moment of the service's clock, as the user's clock shows it.
    std::int64_t local_time(std::int64_t server_seconds) const { return clock().local_time(server_seconds); }
    // And back; 0 or less for a moment before 1970.
    std::int64_t server_moment(std::int64_t local_seconds) const { return clock().service_moment(local_seconds); }
    std::int64_t local_now() const { return local_time(server_time()); }

    // --- who is who ---

    // The chat with this peer, as the session knows it: with the own id, that is Saved Messages.
    tg_peer chat_with(const tg_peer& peer) const;
    // And as Telegram and files know it; nobody as long as the own id isn't known.
    tg_peer peer_in(const tg_peer& chat) const;
    bool is_open_chat(const tg_peer& peer) const;
    // Of somebody whom the program met before; empty for a stranger.
    std::string_view name_of(const tg_peer& who) const;
    // Whether the user doesn't want to see this message.
    bool is_hidden(const tg_peer& chat, std::uint32_t message_id) const;
    // What an answer told of channels.
    void note_forums(const tg_peer_cache& named);

    // --- what the window's rows show beside the chats themselves ---

    std::string_view draft(const tg_peer& chat) override;
    tg_local_clock clock() const override { return tg_local_clock(context.time_offset); }
    bool last_message(const tg_peer& chat, const tg_local_clock& clock, tg_chat_message_view& last) override;
    bool title_of(const tg_chat_notify_slot& message, tg_display_text<48>& title) override;
    bool is_muted(const tg_peer& chat) const override;
    // The last messages, which may be others now.
    void refresh_previews() const;

    // --- the front end ---

    tg_chat_engine_ops& front;
    tg_gui_chat_driver* const window;
    // For what only a window has: rows that stay, a composer, a sidebar. What happens is told to `front`.
    tg_gui_state* state() const { return window != nullptr ? &window->state : nullptr; }
    // What the user typed there, for Telegram. A window lets him type display text, and a console UTF-8.
    std::string utf8_of_typed(std::string_view text) const;

    // --- the login, and its connection ---

    bool is_open = false;
    tg_session_files files;
    std::optional<tg_session_address> address;
    tg_api_pair api;
    tg_mtproto_auth_context context;
    tg_mtproto_op_context target;           // on that connection
    std::FILE* log = nullptr;               // for what requests complain of; null when nobody reads it
    std::optional<tg_session_login> login;  // while the login pages are shown

    // Polls in a row that found no connection. Whoever polls waits longer then, and the user is told of the third.
    std::uint32_t link_failures = 0;
    static constexpr std::uint32_t lost_after = 3;
    void count_link(bool works)
    {
        constexpr std::uint32_t most = 1000;
        link_failures = works ? 0 : std::min(link_failures + 1, most);
        show_link(link_failures >= lost_after);
    }

    // --- what it remembers ---

    tg_session_wishes wishes;

    template <class memory>
    void forget()
    {
        static_cast<memory&>(*this) = {};
    }

    // --- files ---

    tg_session_transfers transfers;
    tg_session_photos photos;

    // --- what comes by itself ---

    // Whatever comes on the connection from now on is shown to this one, which notes the updates in it; null for none.
    void listen(void (*take_updates)(tg_session& session, tg_bytes_in message))
    {
        take_updates_ = take_updates;
        context.listener = this;
    }

private:
    friend class tg_session_step;

    void hear(tg_bytes_in message) override
    {
        if (take_updates_ != nullptr)
            take_updates_(*this, message);
    }

    // In the window. Any request may find the link again, long before the next poll.
    void show_link(bool is_lost) const;
    // Its files are gone, and another one may log in.
    void forget_account();
    // `chat` is the one that the request is about.
    [[nodiscard]] tg_outcome send(tg_bytes_in request, const tg_peer& chat, tg_mtproto_rpc_result& answer,
                                  std::string_view method, bool is_retry = false);
    [[nodiscard]] tg_outcome send_surely(tg_bytes_in request, const tg_peer& chat, tg_mtproto_rpc_result& answer,
                                         std::string_view method);
    tg_reading_end end_reading(tg_planned_reading& planned, tg_outcome outcome) const;

    void (*take_updates_)(tg_session& session, tg_bytes_in message) = nullptr;
    std::array<std::uint8_t, 24576> request_;
    tg_plain_text<64> refusal_;
    tg_forced_waits waits_;
    std::uint32_t patience_ = 10;
    bool is_in_step_ = false;
    bool is_for_user_ = false;
    // Whether the last request of a step left a connection; nothing before the first one.
    std::optional<bool> has_link_;
    tg_mtproto_session_id answered_on_{};  // the last connection that brought an answer
};

// Who wants it. What Telegram doesn't want to hear for now, only the user may try.
enum class tg_asked_by { session, user };

// What the session does by itself, between two things that the user does. He waits for it, so the first request that
// finds no connection is the last one, and each has only so many seconds for its answer.
class [[nodiscard]] tg_session_step {
public:
    tg_session_step(tg_session& session, std::uint32_t seconds, tg_asked_by who = tg_asked_by::session);
    tg_session_step(const tg_session_step&) = delete;
    tg_session_step& operator=(const tg_session_step&) = delete;
    ~tg_session_step();

    // Whether there is a connection; nothing when nobody asked for one.
    std::optional<bool> has_link() const { return session_.has_link_; }
    // What needs a new connection waits for another step.
    void keep_link() { session_.has_link_ = session_.context.connected; }
    // The next request looks for a connection again, although an earlier one found none.
    void seek_link() { session_.has_link_.reset(); }

private:
    tg_session& session_;
    std::uint32_t patience_;
    bool is_inner_;
    bool was_for_user_;
};
