// What comes with a message beside its words, as far as people see it. Whoever shows messages
// hands it on whole; what a download needs stays in the message's record.
#pragma once

#include <optional>

#include "tg_media.hpp"

// A photo, a document's or that of a link's preview.
struct tg_message_picture {
    tg_message_picture() = default;
    explicit tg_message_picture(const tg_photo_ref& photo)
        : id(photo.id), width(photo.display.width), height(photo.display.height)
    {
    }

    std::uint64_t id = 0;
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    bool replaces_text = false;  // the message's own text is only its label
    bool ready = false;          // it was downloaded
    tg_utf8_text<256> page;      // the address that it is a preview of, and opens

    bool operator==(const tg_message_picture&) const = default;
};

struct tg_message_extras {
    bool pinned = false;
    std::optional<tg_document_kind> document = {};
    std::uint64_t document_id = 0;  // its sender may put another one into its place
    std::optional<tg_message_picture> picture = {};
    std::uint64_t pending_page_id = 0;  // of a link's preview that is still to come
    std::uint64_t poll_id = 0;
    std::uint64_t album_id = 0;
    std::uint8_t buttons = 0;    // below the message, from a bot
    std::uint32_t keyboard = 0;  // a sum over these, which tells whether they are still the same
    std::optional<std::uint32_t> views = {};
    std::optional<std::uint32_t> comments = {};  // to a channel's post
};
