// Between the chat session and the window's state: what the session tells becomes rows of display
// text. It also keeps rows as the service's later words about them want it.
#pragma once

#include "tg_chat_engine_ops.hpp"
#include "tg_gui_state.hpp"
#include "tg_time.hpp"
#include "tg_web_page.hpp"

// What the driver asks the session. One that knows nothing is fine.
class tg_gui_chat_source {
public:
    // What the user has begun to write there, as display text.
    virtual std::string_view draft(const tg_peer& /*chat*/) { return {}; }
    // For the times of a whole list.
    virtual tg_local_clock clock() const { return tg_local_clock(); }
    virtual bool last_message(const tg_peer& /*chat*/, const tg_local_clock&, tg_chat_message_view&) { return false; }
    // Of a chat that the sidebar has no row for; none where nobody wants to hear of it.
    virtual bool title_of(const tg_chat_notify_slot&, tg_display_text<48>&) { return false; }
    // At Telegram.
    virtual bool is_muted(const tg_peer& /*chat*/) const { return false; }

protected:
    ~tg_gui_chat_source() = default;
};

// --- messages, with texts in UTF-8: for one that has no row nothing happens, and the result says so ---

void tg_gui_driver_append_own(tg_gui_state& state, std::string_view text, std::string_view own_name,
                              std::string_view reply_quote, std::uint32_t message_id, std::int64_t date);
// `tg_gui_none` for none.
std::int32_t tg_gui_driver_index_of(const tg_gui_state& state, std::uint32_t message_id);
bool tg_gui_driver_remove_by_id(tg_gui_state& state, std::uint32_t message_id);
bool tg_gui_driver_update_text(tg_gui_state& state, std::uint32_t message_id, std::string_view text);
bool tg_gui_driver_mark_photo_ready(tg_gui_state& state, std::uint64_t photo_id);

// Up to which of the user's messages the others have read; 0 when another chat opens.
bool tg_gui_driver_set_read_outbox_max(tg_gui_state& state, std::uint32_t max_id);
void tg_gui_driver_reset_read_outbox(tg_gui_state& state);
bool tg_gui_driver_has_unseen_own(const tg_gui_state& state);

bool tg_gui_driver_update_reactions(tg_gui_state& state, std::uint32_t message_id,
                                    const tg_message_reactions& reactions);
// The messages on the screen whose reactions may have changed, the newest first: how many there are.
std::size_t tg_gui_driver_reaction_poll_ids(const tg_gui_state& state, std::span<std::uint32_t> ids);
void tg_gui_driver_reactions_asked(tg_gui_state& state, std::span<const std::uint32_t> ids);

void tg_gui_driver_set_pending_webpage(tg_gui_state& state, std::uint32_t message_id, std::uint64_t page_id);
bool tg_gui_driver_apply_webpage(tg_gui_state& state, const tg_web_page& page, bool photo_ready);

// --- the session's side ---

class tg_gui_chat_driver final : public tg_chat_engine_ops {
public:
    explicit tg_gui_chat_driver(tg_gui_state& its_state) : state(its_state) {}

    void on_service_notice(std::string_view text) override;
    void on_place(bool is_another) override;
    void on_place_end(std::string_view why) override;
    void on_message(const tg_chat_message_view& message) override;
    void on_sent(const tg_sent_message& message) override;
    void on_edit(const tg_chat_message_view& message) override;
    void on_own_edit(std::uint32_t message_id, std::string_view text) override;
    void on_deletion(std::uint32_t message_id) override { tg_gui_driver_remove_by_id(state, message_id); }
    void on_pin(std::uint32_t message_id, bool is_pinned) override;
    void on_reactions(std::uint32_t message_id, const tg_message_reactions& reactions, bool) override
    {
        tg_gui_driver_update_reactions(state, message_id, reactions);
    }
    void on_poll(std::uint64_t poll_id, std::string_view text) override;
    bool on_web_page(const tg_web_page& page, bool photo_is_here) override
    {
        return tg_gui_driver_apply_webpage(state, page, photo_is_here);
    }
    void on_read_by_others(std::uint32_t up_to) override { tg_gui_driver_set_read_outbox_max(state, up_to); }
    void on_unread_mentions(std::uint32_t count) override;
    void on_messages_leave() override;
    bool on_gap() override;
    void on_chat_list_changed(tg_gui_list which, std::span<const tg_session_chat_row> chats) override;
    void on_notification(const tg_chat_notify_slot& news) override;
    void on_unread(const tg_row_id& which, std::uint32_t count) override;
    void on_photo_file(const char* path) override
    {
        if (pictures != nullptr)
            pictures->on_photo_file(path);
    }
    void on_avatar(const tg_peer& peer) override
    {
        if (pictures != nullptr)
            pictures->on_avatar(peer);
    }

    tg_gui_state& state;
    tg_gui_chat_source* source = nullptr;
    // The window's, which decodes them. The session needs none.
    tg_picture_watcher* pictures = nullptr;
    // While a page of older messages is loaded: where the next one goes. It counts them.
    std::optional<std::size_t> insertion = {};
    // Such a page may push the newest rows out.
    bool older_page = false;
};

// Takes the messages that a search finds into the sidebar, which lists `hits`.
class tg_gui_search_driver final : public tg_chat_engine_ops {
public:
    explicit tg_gui_search_driver(tg_gui_state& its_state) : state(its_state) {}

    void on_message(const tg_chat_message_view& message) override;

    tg_gui_state& state;
    tg_peer chat;                // that the next ones are in
    std::int32_t insertion = 0;  // where they go: each above the one before
};

// --- the chat list ---

void tg_gui_driver_show_topics(tg_gui_state& state, const tg_peer& forum, std::span<const tg_gui_topic_row> topics);
// True when a preview or a time changed.
bool tg_gui_driver_refresh_previews(tg_gui_chat_driver& driver);
std::int32_t tg_gui_driver_color_for(std::string_view name);
// What stands in the place of a chat's picture, by its title.
void tg_gui_driver_set_disc(tg_gui_chat_row& row);
std::int32_t tg_gui_driver_topic_color(std::uint32_t rgb);
// Who a message is from: nobody in particular where that is no news.
std::string_view tg_gui_sender_of(const tg_chat_message_view& message);
// What a chat is called in the list.
tg_display_text<48> tg_gui_row_title(const tg_session_chat_row& chat);
// "hh:mm" for today, "dd/mm" for other days.
tg_display_text<8> tg_gui_row_time(const tg_gui_state& state, std::int64_t date);
