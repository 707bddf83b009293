// A typed text on its way to Telegram: what it says, how it is formatted, and whom it mentions.
#pragma once

#include "tg_entities.hpp"
#include "tg_send_requests.hpp"
#include "tg_session.hpp"

// From UTF-8. Holds until the next one is prepared.
tg_outgoing_text tg_prepare_text(const tg_session& session, std::string text, std::span<const tg_named_person> named);

// As it will come back, with markers.
tg_message_text tg_text_as_read(const tg_outgoing_text& sent);

// Somebody whom a text from Telegram mentions by name is to be mentioned again. The message that does so, where it is
// one, also names strangers.
void tg_name_again(const tg_session& session, std::vector<tg_named_person>& named, const tg_mtproto_rpc_result& answer,
                   const tg_mention_name& mention, std::uint32_t message_id = 0);

// Telegram has it. The people who were picked for it are forgotten, unless more parts of the text follow.
void tg_gui_mentions_sent(tg_session& session, const tg_outgoing_text& text, const tg_mtproto_rpc_result& answer,
                          bool more_parts);
