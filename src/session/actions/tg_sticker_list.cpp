/*
 * Reads the account's favourite and recent stickers or saved GIFs into `session.lists.media`,
 * words a menu label for each, and sends a chosen one, or a location, to the open place. The
 * session's list is the shared state: label and send take a zero-based place in it, so they must
 * come after a list call and before the next one, which empties it. Both sending calls build their
 * target the same way, from the open chat and its topic.
 */
#include "tg_sticker_list.hpp"

#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_message_requests.hpp"
#include "tg_send_requests.hpp"

namespace {

// Adds one collection to what the list holds already.
tg_outcome read(tg_session& session, tg_document_collection collection)
{
    tg_mtproto_rpc_result answer;
    const bool is_gifs = collection == tg_document_collection::saved_gifs;
    const tg_outcome outcome = session.ask(answer, is_gifs ? "messages.getSavedGifs" : "messages.getStickers",
                                           tg_mtproto_build_messages_get_document_list, collection);
    if (outcome == tg_outcome::refused)
        tg_gui_log("media: list rpc error %.47s", session.refusal());
    else if (outcome != tg_outcome::answered)
        tg_gui_log("media: list no answer");
    if (outcome != tg_outcome::answered)
        return outcome;
    // One that was cut short has some, too.
    const std::size_t known = session.lists.media.count;
    // Growth of the list counts as success even where the parser stopped early. With 5 favourites
    // held and recent ones that break off after 2, the count is 7, more than 5, so the outcome
    // stays `answered`.
    const bool is_read = tg_mtproto_parse_document_list(answer, session.lists.media) == tg_mtproto_tl_status::ok;
    return is_read || session.lists.media.count > known ? outcome : tg_outcome::no_answer;
}

tg_media_target target_here(const tg_session& session)
{
    // Telegram tells a repeated request from a new message by the random id, so each target gets
    // its own.
    return {.peer = session.open.chat, .topic = session.open.topic, .random_id = tg_random_id()};
}

}  // namespace

tg_outcome tg_gui_session_media_list(tg_session& session, tg_media_kind kind)
{
    // Emptied before the first return, so that a failed call doesn't leave stickers where GIFs
    // were asked for.
    session.lists.media.count = 0;
    if (!session.is_open)
        return tg_outcome::failed;
    tg_outcome outcome = kind == tg_media_kind::gifs ? read(session, tg_document_collection::saved_gifs)
                                                     : read(session, tg_document_collection::favourite_stickers);
    if (outcome == tg_outcome::answered && kind == tg_media_kind::stickers)
        outcome = read(session, tg_document_collection::recent_stickers);
    // A part of them serves as well.
    if (session.lists.media.count > 0)
        outcome = tg_outcome::answered;
    tg_gui_log(outcome == tg_outcome::answered ? "media: list read" : "media: list failed");
    return outcome;
}

tg_utf8_text<168> tg_gui_session_media_label(const tg_session& session, std::size_t place, tg_media_kind kind)
{
    constexpr std::uint32_t most_minutes = 100;
    constexpr std::uint32_t largest_side = 100'000;
    tg_utf8_text<168> label;
    const std::span documents = session.lists.media.documents();
    if (place >= documents.size())
        return label;
    const tg_document_ref& document = documents[place];
    if (kind == tg_media_kind::stickers) {
        tg_format(label, tg_locale_utf8(tg_str(1478, "Sticker %d %s")), place + 1, document.sticker_alt);
        return label;
    }
    // The remainders keep the numbers short enough for the 32 letters: 754 seconds give 12:34, and
    // 100 minutes start again at 0.
    tg_plain_text<32> details;
    tg_format(details, "%lu:%02lu %lux%lu", document.duration / 60 % most_minutes, document.duration % 60,
              document.width % largest_side, document.height % largest_side);
    tg_format(label, tg_locale_utf8(tg_str(1479, "GIF %d  %s")), place + 1, details);
    return label;
}

tg_outcome tg_gui_session_media_send(tg_session& session, std::size_t place)
{
    const std::span documents = session.lists.media.documents();
    if (!session.open.is_chosen() || place >= documents.size())
        return tg_outcome::failed;
    return session.set("sendMedia(document)", tg_mtproto_build_messages_send_media_input_document, target_here(session),
                       documents[place]);
}

tg_outcome tg_gui_session_send_location(tg_session& session, const tg_location& location)
{
    if (!session.open.is_chosen())
        return tg_outcome::failed;
    return session.set("sendMedia(geo)", tg_mtproto_build_messages_send_media_geo, target_here(session), location);
}
