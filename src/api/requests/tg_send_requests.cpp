#include "tg_send_requests.hpp"

#include <algorithm>

#include "tg_reactions.hpp"
#include "tg_send_media.hpp"

namespace {

using status = tg_mtproto_tl_status;

constexpr std::uint32_t no_flags = 0;
constexpr std::string_view no_checksum;

struct entity_constructor {
    std::uint32_t id;
    bool has_text = false;
};
// By the style's number, which begins at 1.
constexpr std::array entity_constructors{
    entity_constructor{tg_id::messageEntityBold},          entity_constructor{tg_id::messageEntityItalic},
    entity_constructor{tg_id::messageEntityCode},          entity_constructor{tg_id::messageEntityPre, true},
    entity_constructor{tg_id::messageEntityStrike},        entity_constructor{tg_id::messageEntitySpoiler},
    entity_constructor{tg_id::messageEntityTextUrl, true}, entity_constructor{tg_id::messageEntityUnderline},
};

}  // namespace

// --- what a message carries ---

void tg_send_entities::add(const tg_send_style& style)
{
    const bool is_known = style.style >= 1 && style.style <= entity_constructors.size();
    const bool leads_nowhere = style.style == tg_send_style::text_url && style.text.empty();
    if (style.length != 0 && is_known && !leads_nowhere)
        styles_.push_back(style);
}

void tg_send_entities::add(const tg_send_mention& mention)
{
    constexpr std::size_t most = 100;
    if (mention.length == 0)
        return;
    // With more, the service refuses the message. Better the last formatting is missing than a person's name.
    if (styles_.size() + mentions_.size() >= most && !styles_.empty())
        styles_.pop_back();
    mentions_.push_back(mention);
}

void tg_send_entities::cut_front(std::uint32_t units)
{
    const auto move = [units](auto& entity) {
        const std::uint32_t end = entity.offset + entity.length;
        entity.offset -= std::min(entity.offset, units);
        entity.length = end - std::min(end, units) - entity.offset;
    };
    const tg_send_entities all = *this;
    *this = {};
    for (tg_send_style style : all.styles()) {
        move(style);
        add(style);
    }
    for (tg_send_mention mention : all.mentions()) {
        move(mention);
        add(mention);
    }
}

status tg_tl_put(tg_mtproto_tl_writer& out, const tg_send_style& style)
{
    const entity_constructor& entity = entity_constructors.at(style.style - 1U);
    return tg_mtproto_tl_write(out, entity.id, style.offset, style.length, tg_tl_when(entity.has_text, style.text));
}

status tg_tl_put(tg_mtproto_tl_writer& out, const tg_send_mention& mention)
{
    return tg_mtproto_tl_write(out, tg_id::inputMessageEntityMentionName, mention.offset, mention.length, mention.user);
}

status tg_tl_put(tg_mtproto_tl_writer& out, const tg_send_entities& entities)
{
    std::span<const tg_send_style> styles = entities.styles();
    std::span<const tg_send_mention> mentions = entities.mentions();
    status result = tg_mtproto_tl_write(out, tg_tl_vector, static_cast<std::uint32_t>(styles.size() + mentions.size()));
    while (result == status::ok && (!styles.empty() || !mentions.empty())) {
        if (mentions.empty() || (!styles.empty() && styles.front().offset <= mentions.front().offset)) {
            result = tg_tl_put(out, styles.front());
            styles = styles.subspan(1);
        } else {
            result = tg_tl_put(out, mentions.front());
            mentions = mentions.subspan(1);
        }
    }
    return result;
}

status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_reply& reply)
{
    constexpr std::size_t longest_quote = 1023;
    const std::uint32_t topic = reply.is_in_topic() ? reply.topic : 0;
    const bool names_topic = topic != 0 && (reply.is_draft || (reply.reply_to != 0 && reply.reply_to != topic));
    const bool has_quote = reply.reply_to != 0 && !reply.quote.empty() && reply.quote.size() <= longest_quote;
    return tg_mtproto_tl_write(out, tg_id::inputReplyToMessage, tg_tl_flag(0, names_topic) | tg_tl_flag(2, has_quote),
                               reply.reply_to != 0 ? reply.reply_to : topic, tg_tl_when(names_topic, topic),
                               tg_tl_when(has_quote, reply.quote));
}

// --- messages ---

status tg_mtproto_build_messages_send_message(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                              std::string_view text, std::uint64_t random_id,
                                              const tg_send_options& options)
{
    const tg_input_reply reply{options.reply_to, options.topic, options.quote};
    const bool has_reply{reply};
    const bool has_entities = !options.entities.empty();
    const std::optional<std::uint32_t> schedule_date = tg_tl_some(options.schedule_date);
    const std::uint32_t flags = tg_tl_flag(0, has_reply) | tg_tl_flag(3, has_entities) | tg_tl_flag(5, options.silent) |
                                tg_tl_flag(7, options.clear_draft) | tg_tl_flag(10, schedule_date);
    return tg_mtproto_tl_write(out, tg_id::messages_sendMessage, flags, peer, tg_tl_when(has_reply, reply),
                               tg_tl_needed(text), random_id, tg_tl_when(has_entities, options.entities),
                               schedule_date);
}

status tg_mtproto_build_messages_edit_message(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                              std::uint32_t message_id, std::string_view text,
                                              const tg_send_entities& entities)
{
    constexpr std::uint32_t has_text = tg_tl_flag(11, true);
    const bool has_entities = !entities.empty();
    return tg_mtproto_tl_write(out, tg_id::messages_editMessage, has_text | tg_tl_flag(3, has_entities), peer,
                               message_id, text, tg_tl_when(has_entities, entities));
}

status tg_mtproto_build_messages_forward_messages(tg_mtproto_tl_writer& out, const tg_input_peer& from,
                                                  std::span<const std::uint32_t> message_ids,
                                                  std::span<const std::uint64_t> random_ids, const tg_input_peer& to,
                                                  std::uint32_t topic, tg_forward_manner manner)
{
    if (message_ids.size() != random_ids.size())
        return status::invalid_argument;
    const bool names_topic = topic > 1;
    const bool is_copy = manner == tg_forward_manner::as_copy;
    const std::uint32_t flags = tg_tl_flag(9, names_topic) | tg_tl_flag(11, is_copy) | tg_tl_flag(12, is_copy);
    return tg_mtproto_tl_write(out, tg_id::messages_forwardMessages, flags, from, tg_message_ids{message_ids},
                               tg_tl_list<std::uint64_t>{random_ids}, to, tg_tl_when(names_topic, topic));
}

status tg_mtproto_build_messages_send_reaction(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                               std::uint32_t message_id, char32_t reaction)
{
    constexpr std::uint32_t has_reactions = tg_tl_flag(0, true);
    if (static_cast<std::int32_t>(message_id) < 0)
        return status::invalid_argument;
    if (reaction == 0)
        return tg_mtproto_tl_write(out, tg_id::messages_sendReaction, has_reactions, peer, tg_tl_needed(message_id),
                                   tg_tl_list<std::uint32_t>{});
    const tg_plain_text<5> emoji = tg_reaction_encode(reaction);
    return tg_mtproto_tl_write(out, tg_id::messages_sendReaction, has_reactions, peer, tg_tl_needed(message_id),
                               tg_tl_one(tg_id::reactionEmoji, tg_tl_needed(emoji.view())));
}

status tg_mtproto_build_messages_save_draft(tg_mtproto_tl_writer& out, std::string_view text,
                                            const tg_send_options& options, const tg_input_peer& peer)
{
    tg_input_reply reply{.reply_to = text.empty() ? 0 : options.reply_to, .topic = options.topic, .is_draft = true};
    if (!reply.is_in_topic())
        reply.quote = options.quote;
    const bool has_reply{reply};
    const bool has_entities = !text.empty() && !options.entities.empty();
    const std::uint32_t flags = tg_tl_flag(3, has_entities) | tg_tl_flag(4, has_reply);
    return tg_mtproto_tl_write(out, tg_id::messages_saveDraft, flags, tg_tl_when(has_reply, reply), peer, text,
                               tg_tl_when(has_entities, options.entities));
}

// --- files and places ---

namespace {

struct input_file {
    const tg_uploaded_file& file;
};
status tg_tl_put(tg_mtproto_tl_writer& out, const input_file& input)
{
    const tg_uploaded_file& file = input.file;
    if (file.is_big)
        return tg_mtproto_tl_write(out, tg_id::inputFileBig, file.id, tg_tl_needed(file.parts),
                                   tg_tl_needed(file.name));
    return tg_mtproto_tl_write(out, tg_id::inputFile, file.id, tg_tl_needed(file.parts), tg_tl_needed(file.name),
                               no_checksum);
}

struct input_photo {
    const tg_uploaded_file& file;
};
status tg_tl_put(tg_mtproto_tl_writer& out, const input_photo& photo)
{
    return tg_mtproto_tl_write(out, tg_id::inputMediaUploadedPhoto, no_flags, input_file{photo.file});
}

struct input_document {
    const tg_uploaded_file& file;
    std::string_view mime_type;
};
status tg_tl_put(tg_mtproto_tl_writer& out, const input_document& document)
{
    // A GIF stays one; any other file arrives as it was sent.
    const bool is_gif = document.mime_type == "image/gif";
    const std::uint32_t force_file = tg_tl_flag(4, !is_gif);
    const std::uint32_t attributes = is_gif ? 2 : 1;
    return tg_mtproto_tl_write(out, tg_id::inputMediaUploadedDocument, force_file, input_file{document.file},
                               tg_tl_needed(document.mime_type), tg_tl_vector, attributes,
                               tg_tl_when(is_gif, tg_id::documentAttributeAnimated), tg_id::documentAttributeFilename,
                               document.file.name);
}

status put_album_item(tg_mtproto_tl_writer& out, const tg_uploaded_media& item, std::uint64_t random_id,
                      const tg_outgoing_text& caption)
{
    if (item.file_reference.empty())
        return status::invalid_argument;
    const bool has_entities = !caption.entities.empty();
    return tg_mtproto_tl_write(out, tg_id::inputSingleMedia, tg_tl_flag(0, has_entities),
                               item.is_document ? tg_id::inputMediaDocument : tg_id::inputMediaPhoto, no_flags,
                               item.is_document ? tg_id::inputDocument : tg_id::inputPhoto, item.id, item.access_hash,
                               tg_bytes_in(item.file_reference), random_id, caption.text,
                               tg_tl_when(has_entities, caption.entities));
}

}  // namespace

status tg_mtproto_build_messages_send_media_photo(tg_mtproto_tl_writer& out, const tg_media_target& target,
                                                  const tg_uploaded_file& file)
{
    return tg_write_send_media(out, target, input_photo{file});
}

status tg_mtproto_build_messages_send_media_document(tg_mtproto_tl_writer& out, const tg_media_target& target,
                                                     const tg_uploaded_file& file, std::string_view mime_type)
{
    return tg_write_send_media(out, target, input_document{file, mime_type});
}

status tg_mtproto_build_messages_send_media_input_document(tg_mtproto_tl_writer& out, const tg_media_target& target,
                                                           const tg_document_ref& document)
{
    if (!document.usable || document.file_reference.empty())
        return status::invalid_argument;
    return tg_write_send_media(out, target, tg_id::inputMediaDocument, no_flags, tg_id::inputDocument, document.id,
                               document.access_hash, tg_bytes_in(document.file_reference));
}

status tg_mtproto_build_messages_send_media_geo(tg_mtproto_tl_writer& out, const tg_media_target& target,
                                                const tg_location& location)
{
    if (!location.is_on_earth())
        return status::invalid_argument;
    return tg_write_send_media(out, target, tg_id::inputMediaGeoPoint, tg_id::inputGeoPoint, no_flags,
                               tg_mtproto_double_from_micro(location.latitude),
                               tg_mtproto_double_from_micro(location.longitude));
}

status tg_mtproto_build_messages_upload_media_photo(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                    const tg_uploaded_file& file)
{
    return tg_mtproto_tl_write(out, tg_id::messages_uploadMedia, no_flags, peer, input_photo{file});
}

status tg_mtproto_build_messages_upload_media_document(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                       const tg_uploaded_file& file, std::string_view mime_type)
{
    return tg_mtproto_tl_write(out, tg_id::messages_uploadMedia, no_flags, peer, input_document{file, mime_type});
}

status tg_mtproto_build_messages_send_multi_media(tg_mtproto_tl_writer& out, const tg_media_target& target,
                                                  std::span<const tg_uploaded_media> items,
                                                  std::span<const std::uint64_t> random_ids)
{
    constexpr std::size_t most_items = 10;
    if (items.empty() || items.size() > most_items || items.size() != random_ids.size())
        return status::invalid_argument;
    const tg_input_reply reply{.topic = target.topic};
    const bool has_reply{reply};
    const std::uint32_t before = out.length;
    status result =
        tg_mtproto_tl_write(out, tg_id::messages_sendMultiMedia, tg_tl_flag(0, has_reply), target.peer,
                            tg_tl_when(has_reply, reply), tg_tl_vector, static_cast<std::uint32_t>(items.size()));
    for (std::size_t i = 0; i < items.size() && result == status::ok; ++i)
        result = put_album_item(out, items[i], random_ids[i], i == 0 ? target.caption : tg_outgoing_text());
    if (result != status::ok)
        out.length = before;
    return result;
}
