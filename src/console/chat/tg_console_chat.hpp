// The chat on the console: what the user types goes to the open chat, unless it is a command, and new
// messages appear while he types nothing.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "tg_chat_console.hpp"
#include "tg_gui_state.hpp"
#include "tg_live_program.hpp"
#include "tg_lone_return.hpp"
#include "tg_place_page.hpp"
#include "tg_session.hpp"
#include "tg_shown_numbers.hpp"
#include "tg_sticker_list.hpp"

// The messages that commands mean when the user names none: the newest that were shown of the open chat.
struct tg_console_latest {
    std::uint32_t any = 0;  // also one that the user sent; 0 while that one isn't shown yet
    std::uint32_t received = 0;
    std::uint32_t with_buttons = 0;
    std::uint32_t keyboard = 0;  // its buttons, as they were shown
    std::uint32_t with_poll = 0;
    std::uint64_t poll_id = 0;

    void take(const tg_console_latest& newer);
    // One that isn't there any more.
    void forget(std::uint32_t message_id);
};

class tg_console_chat final : public tg_chat_engine_ops {
public:
    tg_console_chat(const tg_session_files& files, bool may_fill_screen, std::FILE* out);
    ~tg_console_chat();
    tg_console_chat(const tg_console_chat&) = delete;
    tg_console_chat& operator=(const tg_console_chat&) = delete;

    // Until the user leaves. Gives an exit status.
    int run();

    // --- for the commands ---

    void end(int status) { exit_status_ = status; }
    // A question's answer. Where the input ends in its place, the chat ends, too.
    std::optional<std::string> ask(const tg_wording& question) { return answer_or_end(console.ask(question)); }
    std::optional<std::string> ask_chat_number();

    tg_peer open_chat() const { return session.chat_with(session.open.chat); }
    void switch_to(const tg_peer& chat);
    // To the chat that was open before.
    bool switch_back();
    // Nothing is open then.
    void leave();
    // The newest messages are shown again, before anything else happens.
    void show_anew() { is_shown_ = false; }
    // What is shown from now on is from another place.
    void forget_latest();

    // What a typed number stands for; nobody for a number without a chat.
    tg_peer chat_of(std::string_view number);
    std::uint32_t number_of(const tg_peer& chat) const;
    bool has_chats();
    void print_chats(const tg_wording& before);
    // The bar of chats, after the list has changed.
    void show_tabs();

    // New messages, because the user wants them now.
    void read_now();
    // The newest ones are new again, also those that the user sent.
    void begin_anew();
    // The newest messages that match, or all of them; they may have been shown before.
    [[nodiscard]] tg_outcome show_page(std::uint32_t limit, std::uint32_t& count, std::string_view words = {});
    void send(std::string_view text, bool is_silent);
    // Without an answer nobody knows whether it arrived: the next messages tell.
    void say_not_sent(tg_outcome outcome, const tg_wording& otherwise = {2284, "Could not send message."});
    // Why Telegram didn't take something, in words. False, and nothing, where it has only its own word.
    bool say_refusal(std::string_view refusal);
    // What updates have told since the last time.
    void print_news();

    tg_session session;
    tg_chat_console console;
    tg_message_lines lines;
    tg_console_latest latest;
    // What the numbers in the last lists of the open chat stand for.
    tg_shown_numbers<std::uint32_t> later;
    tg_shown_numbers<std::uint32_t> topics;
    // The same for lists of the account.
    tg_shown_numbers<std::uint32_t> folders;
    tg_shown_numbers<std::uint64_t> stickers;
    tg_shown_numbers<std::uint64_t> gifs;
    std::optional<tg_media_kind> listed_media;
    tg_gui_notifications notifications;
    std::uint32_t read_every = 2;  // in seconds; 0 for never

private:
    // What was typed and not sent yet.
    struct typing {
        std::size_t length = 0;
        std::size_t caret = 0;
        tg_countdown rest;
    };

    void on_opening(tg_opening_step step) override;
    void on_service_notice(std::string_view text) override;
    void on_place_end(std::string_view why) override;
    void on_message(const tg_chat_message_view& message) override;
    void on_reactions(std::uint32_t message_id, const tg_message_reactions& reactions, bool from_edit) override;
    bool on_web_page(const tg_web_page& page, bool photo_is_here) override;
    void on_deletion(std::uint32_t message_id) override;
    void on_notification(const tg_chat_notify_slot& message) override;
    void on_chat_list_changed(tg_gui_list which, std::span<const tg_session_chat_row> chats) override;
    void on_unread(const tg_row_id& id, std::uint32_t count) override;

    std::optional<std::string> answer_or_end(std::optional<std::string> answer);
    bool may_open_beside_others();
    bool open();
    void tell_login_end();
    void choose_first_chat();
    void renew_list();
    void print_hints();

    void take_turn();
    void show_newest();
    void show_draft();
    void take_line();
    bool keeps_drafts() const;
    void keep_draft(std::string_view text);
    void keep_unsent(std::string_view text);
    bool may_read();
    void read_in_passing();
    void tell_link();
    tg_outcome read();
    void print_messages();
    void forget_messages();

    void print_changes();
    bool is_here(const tg_chat_notify_slot& message) const;
    void print_notices();
    void ring();

    const tg_live_program live_;
    std::optional<int> exit_status_;
    std::string first_line_;  // a command in the place of the first chat's number

    tg_peer previous_;
    bool is_shown_ = true;
    tg_countdown pause_;             // before the next reading
    tg_lone_return lone_return_{0};  // behind the last look for news
    bool wants_news_ = false;        // behind what was typed ahead
    typing typing_;
    bool is_link_lost_ = false;  // and that was said

    tg_console_page page_;  // messages on their way to the console
    tg_console_latest in_page_;
    std::string place_end_;            // what to say below them
    tg_console_page changes_;          // and what has changed on them
    std::vector<std::uint32_t> sent_;  // and not read yet
    std::vector<tg_chat_notify_slot> notices_;
    std::vector<tg_peer> with_news_;         // in the bar of chats
    bool has_news_in_other_topics_ = false;  // of the open forum, since one was chosen
    bool tabs_are_old_ = false;
};

// Whether the chat may have the whole screen, where the console can do that.
inline bool tg_console_fills_screen = true;

// The mode of this name, on an address of the user's own. Gives an exit status, or else the user wants a new login in
// the place of one that is over: then the old one is out of the way.
inline constexpr int tg_console_wants_login = -1;
int tg_mtproto_auth_chat_file(std::string_view host, std::string_view port, const char* api_file, const char* auth_file,
                              std::string_view dc_id, const char* peer_cache_file, std::FILE* out);
