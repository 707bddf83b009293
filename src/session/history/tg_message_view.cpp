/*
 * Turns a stored message into what a front end shows. The constructor copies the plain fields and
 * settles the sender first, because the sentence of a service message is built from that; such a
 * message is then done, while an ordinary one may get a forward line and a quote. Quotes come in
 * two steps: words that came with the answer are taken at once, and quote_from later fills those
 * still empty from a page of messages.
 */
#include "tg_message_view.hpp"

#include <algorithm>

#include "tg_locale.hpp"
#include "tg_message_reader.hpp"
#include "tg_service_message.hpp"

std::string_view tg_name_among(const tg_peer_cache& people, const tg_peer& who)
{
    const tg_peer_cache_entry* const known = people.find(who);
    if (known == nullptr)
        return {};
    // An ended account without a label reads as a deleted user; the empty label of one that goes
    // on is given back as it is.
    return known->label().empty() && known->has_ended ? tg_deleted_user_name() : known->label();
}

tg_message_view::tg_message_view(const tg_session& session, const tg_message_record& message,
                                 tg_forward_line forward_line)
{
    id = message.id;
    text = message.text;
    if (message.date != 0)
        date = session.local_time(message.date);
    service = message.action != 0;
    edited = message.edited && !service;
    set_sender(session, message);

    extras = message.extras;
    if (message.reactions_read)
        reactions = &message.reactions;
    reactions_stale = !message.reactions_read;
    unread_mention = tg_mtproto_message_mention_unread(message);

    if (service) {
        set_service_text(session, message);
        return;
    }
    if (message.forwarded && forward_line == tg_forward_line::shown)
        set_forward_header(session, message);
    if (message.is_reply) {
        set_quote(session, message);
        // Every comment answers the post.
        const bool answers_post = session.open.is_thread && message.reply_to_id == session.open.topic;
        // Among the comments to post 500, a plain answer to 500 gets 0 here, so that quote_from
        // adds nothing to it. Where words of the post are quoted, the id stays.
        reply_to_id = answers_post && reply_header.empty() ? 0 : message.reply_to_id;
    }
}

void tg_message_view::set_sender(const tg_session& session, const tg_message_record& message)
{
    const tg_open_place& open = session.open;
    // What the user keeps for himself is his own, unless he had it from somebody else.
    own = message.outgoing || (open.chat.kind == tg_peer_kind::self && !message.forwarded);
    anonymous = open.chat.kind == tg_peer_kind::chat || open.chat.kind == tg_peer_kind::channel;
    chat_name = open.label;
    own_name = session.own_name;
    sender = message.from ? message.from : open.chat;
    if (!own)
        sender_name = tg_name_among(session.people, message.from);
}

void tg_message_view::set_service_text(const tg_session& session, const tg_message_record& message)
{
    tg_service_names names{.actor = sender_name, .is_you = own, .target = {}};
    // Only a private chat lends its name to an unnamed actor: in a group or channel that would
    // name the place, not a person.
    if (names.actor.empty() && !anonymous && !own)
        names.actor = chat_name;
    names.target = tg_name_among(session.people, {tg_peer_kind::user, message.action_user});
    service_text_ = tg_mtproto_service_text(message, names);
    text = service_text_;
}

// In front of another chat's words stands whose they are: else they would read as this one's.
void tg_message_view::set_quote(const tg_session& session, const tg_message_record& message)
{
    reply_header = message.reply_quote;
    if (!message.quotes_elsewhere || reply_header.empty())
        return;
    std::string_view name = tg_name_among(session.people, message.quoted);
    if (name.empty())
        name = message.quoted_name;
    if (name.empty())
        name = tg_locale_utf8(tg_str(1824, "Forwarded message"));
    tg_format(answered_text_, "%s: %s", name, message.reply_quote);
    reply_header = answered_text_;
}

void tg_message_view::set_forward_header(const tg_session& session, const tg_message_record& message)
{
    // Copied, because tabs and line ends in the name have to become spaces before it goes into the
    // header.
    tg_utf8_text<65> name(tg_name_among(session.people, message.forward_from));
    if (name.empty())
        name = message.forward_name;
    name.replace_if(tg_is_tab_or_line_end, ' ');
    if (name.empty())
        forward_text_ = tg_locale_utf8(tg_str(1824, "Forwarded message"));
    else
        tg_format(forward_text_, tg_locale_utf8(tg_str(1823, "Forwarded from %s")), name);
    forward_header = forward_text_;
}

void tg_message_view::quote_from(std::span<const tg_message_record> page)
{
    if (reply_to_id == 0 || !reply_header.empty())
        return;
    const auto answered = std::ranges::find(page, reply_to_id, &tg_message_record::id);
    if (answered == page.end()) {
        reply_header = "earlier message";
        return;
    }
    // The buffer is free here: had set_quote filled it, reply_header wouldn't be empty and the
    // first check would have returned. Spoilers are taken out, so that a quote doesn't give away
    // what the message hides.
    answered_text_ = tg_without_spoilers(answered->text);
    answered_text_.replace_if(tg_is_tab_or_line_end, ' ');
    reply_header = answered_text_.empty() ? std::string_view("media") : answered_text_;
}
