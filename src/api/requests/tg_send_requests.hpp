// Requests that put something into a chat: messages, edits, forwards, reactions, drafts, files
// and places.
//
//   tg_send_options options{.topic = topic, .reply_to = id};
//   options.entities.add(tg_send_style{tg_send_style::bold, 0, 5});
//   const tg_request<4096> request(tg_mtproto_build_messages_send_message, chat, text, tg_random_id(), options);
#pragma once

#include <span>
#include <vector>

#include "tg_location.hpp"
#include "tg_media.hpp"
#include "tg_peer.hpp"

// --- what a message carries besides its text ---

// Offsets and lengths count UTF-16 units of the text.
struct tg_send_style {
    enum kind : std::uint32_t { bold = 1, italic, code, pre, strike, spoiler, text_url, underline };

    kind style = bold;
    std::uint32_t offset = 0;
    std::uint32_t length = 0;
    std::string_view text = {};  // a code block's language, or a link's address
};

// Somebody without a username.
struct tg_send_mention {
    std::uint32_t offset = 0;
    std::uint32_t length = 0;
    tg_input_user user{};
};

// The texts of styles aren't copied: they have to last until the request is built.
class tg_send_entities {
public:
    // Entries that say nothing are left out. Among too many, a mention takes the last style's place.
    void add(const tg_send_style& style);
    void add(const tg_send_mention& mention);
    // The text loses so many units at its beginning.
    void cut_front(std::uint32_t units);

    std::span<const tg_send_style> styles() const { return styles_; }
    std::span<const tg_send_mention> mentions() const { return mentions_; }
    bool empty() const { return styles_.empty() && mentions_.empty(); }

private:
    std::vector<tg_send_style> styles_;
    std::vector<tg_send_mention> mentions_;
};

tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_send_style& style);
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_send_mention& mention);
// All of them in the order of their offsets, styles first.
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_send_entities& entities);

struct tg_outgoing_text {
    std::string_view text = {};  // in UTF-8
    tg_send_entities entities = {};
};

struct tg_send_options {
    std::uint32_t topic = 0;      // of a forum; 0 and 1, which is the general one, need no word
    std::uint32_t reply_to = 0;   // a message's id
    std::string_view quote = {};  // a part of that message; one above 1,023 bytes isn't sent
    bool silent = false;
    bool clear_draft = false;
    std::uint32_t schedule_date = 0;
    tg_send_entities entities = {};
};

// --- messages ---

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_send_message(tg_mtproto_tl_writer& out,
                                                                          const tg_input_peer& peer,
                                                                          std::string_view text,
                                                                          std::uint64_t random_id,
                                                                          const tg_send_options& options);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_edit_message(tg_mtproto_tl_writer& out,
                                                                          const tg_input_peer& peer,
                                                                          std::uint32_t message_id,
                                                                          std::string_view text,
                                                                          const tg_send_entities& entities);
// A copy doesn't tell who wrote the message, and comes without the words below a picture or a file. Each has a random
// id of its own. The topic is one of the forum that gets them, or 0.
enum class tg_forward_manner { with_author, as_copy };
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_forward_messages(
    tg_mtproto_tl_writer& out, const tg_input_peer& from, std::span<const std::uint32_t> message_ids,
    std::span<const std::uint64_t> random_ids, const tg_input_peer& to, std::uint32_t topic, tg_forward_manner manner);
// 0 takes the user's reaction back.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_send_reaction(tg_mtproto_tl_writer& out,
                                                                           const tg_input_peer& peer,
                                                                           std::uint32_t message_id, char32_t reaction);
// An empty text clears the draft. Of the options, the topic, the reply and the styles count.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_save_draft(tg_mtproto_tl_writer& out,
                                                                        std::string_view text,
                                                                        const tg_send_options& options,
                                                                        const tg_input_peer& peer);

// --- files and places ---

// What was uploaded in parts.
struct tg_uploaded_file {
    std::uint64_t id = 0;
    std::uint32_t parts = 0;
    std::string_view name = {};
    bool is_big = false;  // saved with the requests for big files
};

// Where a medium goes, and what stands below it.
struct tg_media_target {
    tg_input_peer peer = {};
    std::uint32_t topic = 0;
    tg_outgoing_text caption = {};
    std::uint64_t random_id = 0;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_send_media_photo(tg_mtproto_tl_writer& out,
                                                                              const tg_media_target& target,
                                                                              const tg_uploaded_file& file);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_send_media_document(tg_mtproto_tl_writer& out,
                                                                                 const tg_media_target& target,
                                                                                 const tg_uploaded_file& file,
                                                                                 std::string_view mime_type);
// One that the service has already.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_send_media_input_document(tg_mtproto_tl_writer& out,
                                                                                       const tg_media_target& target,
                                                                                       const tg_document_ref& document);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_send_media_geo(tg_mtproto_tl_writer& out,
                                                                            const tg_media_target& target,
                                                                            const tg_location& location);

// An album: its pieces are uploaded one by one and sent together, up to ten.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_upload_media_photo(tg_mtproto_tl_writer& out,
                                                                                const tg_input_peer& peer,
                                                                                const tg_uploaded_file& file);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_upload_media_document(tg_mtproto_tl_writer& out,
                                                                                   const tg_input_peer& peer,
                                                                                   const tg_uploaded_file& file,
                                                                                   std::string_view mime_type);
// The caption belongs to the first one; the target's random id isn't used.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_send_multi_media(
    tg_mtproto_tl_writer& out, const tg_media_target& target, std::span<const tg_uploaded_media> items,
    std::span<const std::uint64_t> random_ids);
