// A message as the front end gets it: with names, and in the user's time.
#pragma once

#include "tg_session.hpp"

enum class tg_forward_line { shown, hidden };

// Holds the texts that the message itself hasn't got, and points to the others: message and session outlast it.
class tg_message_view : public tg_chat_message_view {
public:
    tg_message_view(const tg_session& session, const tg_message_record& message, tg_forward_line forward_line);
    tg_message_view(const tg_message_view&) = delete;
    tg_message_view& operator=(const tg_message_view&) = delete;

    // Puts the first words of the answered message into the quote, where there is none yet.
    void quote_from(std::span<const tg_message_record> page);

private:
    void set_sender(const tg_session& session, const tg_message_record& message);
    void set_service_text(const tg_session& session, const tg_message_record& message);
    void set_quote(const tg_session& session, const tg_message_record& message);
    void set_forward_header(const tg_session& session, const tg_message_record& message);

    tg_utf8_text<256> service_text_;
    tg_utf8_text<128> forward_text_;
    tg_utf8_text<96> answered_text_;
};

// Only the first piece of an album says where it comes from. `album` is that of the message before.
inline bool tg_continues_album(const tg_message_record& message, std::uint64_t& album)
{
    return std::exchange(album, message.extras.album_id) == message.extras.album_id && album != 0;
}

// What an answer calls somebody whom it named; empty for a stranger.
std::string_view tg_name_among(const tg_peer_cache& people, const tg_peer& who);
