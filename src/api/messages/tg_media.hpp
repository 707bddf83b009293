// Photos and documents of messages: what a download needs, and what the window needs to choose
// a picture's size.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "tg_api_objects.hpp"
#include "tg_text.hpp"

// Shows to the service that the program got the file from a message.
using tg_file_reference = tg_bounded_bytes<256>;
// A tiny JPEG without its header, as a placeholder.
using tg_stripped_thumbnail = tg_bounded_bytes<128>;

struct tg_photo_size {
    tg_utf8_text<8> type;  // a letter by which the service knows the size; empty for none
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    std::uint32_t bytes = 0;
    bool is_progressive = false;
};

// A photo, or the picture that stands for a document.
struct tg_photo_ref {
    std::uint64_t id = 0;
    std::uint64_t access_hash = 0;
    std::uint32_t dc = 0;
    tg_file_reference file_reference;
    // Whether it can be downloaded in the size for the transcript, and as the full picture.
    bool usable = false;
    bool full_usable = false;
    tg_photo_size display;
    tg_photo_size full;
    std::array<tg_photo_size, 8> size_list{};  // in the order in which they came
    std::uint32_t size_count = 0;
    tg_stripped_thumbnail stripped;
    bool is_document_thumb = false;

    std::span<const tg_photo_size> sizes() const { return std::span(size_list).first(size_count); }
};

enum class tg_document_kind : std::uint8_t { file, sticker, animation, video, voice, audio };

struct tg_document_ref {
    bool usable = false;
    std::uint64_t id = 0;
    std::uint64_t access_hash = 0;
    std::uint64_t size = 0;
    std::uint32_t dc = 0;
    tg_file_reference file_reference;
    tg_utf8_text<64> mime_type;
    tg_utf8_text<128> file_name;
    tg_document_kind kind = tg_document_kind::file;
    std::uint32_t attributes = 0;  // a set of tg_document_attribute
    tg_utf8_text<20> sticker_alt;  // its emoji
    std::uint32_t duration = 0;    // in seconds
    std::uint32_t width = 0;
    std::uint32_t height = 0;
};

enum tg_document_attribute : std::uint32_t {
    tg_document_is_sticker = 1,
    tg_document_is_animated = 2,
    tg_document_is_video = 4,
    tg_document_is_audio = 8,
    tg_document_is_voice = 16,
    tg_document_has_image_size = 32,
};

// What was uploaded for an album.
struct tg_uploaded_media {
    std::uint64_t id = 0;
    std::uint64_t access_hash = 0;
    tg_file_reference file_reference;
    bool is_document = false;
};

// All three leave a record that isn't usable behind what they can't read.
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_photo_ref& photo);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_read_document(tg_mtproto_tl_reader& in, tg_document_ref& document,
                                                            tg_photo_ref& thumbnail);
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_document_ref& document);

// Whether stickers are shown as pictures, and not only by their placeholder. Gives the value.
bool tg_mtproto_set_sticker_stills(bool shown);

// The answers to messages.uploadMedia.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_read_uploaded_photo(const tg_mtproto_rpc_result& answer,
                                                                  tg_uploaded_media& media);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_read_uploaded_document(const tg_mtproto_rpc_result& answer,
                                                                     tg_uploaded_media& media);

// Recent and favourite stickers, saved GIFs: those that can be sent again, each once.
struct tg_document_list {
    std::array<tg_document_ref, 12> document_list{};
    std::size_t count = 0;

    std::span<const tg_document_ref> documents() const { return std::span(document_list).first(count); }
};
// Adds to the list. An answer that says that nothing is new leaves it as it is.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_document_list(const tg_mtproto_rpc_result& answer,
                                                                  tg_document_list& list);
