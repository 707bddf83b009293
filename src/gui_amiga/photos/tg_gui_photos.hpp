// Photos in the chat window's transcript: which are on the screen, which of them are waited for, and places for the
// decoded ones. The photo viewer's place comes first when photos are decoded.
#pragma once

#include <functional>

#include "tg_gui_photo_decoding.hpp"

class tg_gui_photos final : public tg_gui_photo_source {
public:
    tg_gui_photos(tg_session& session, tg_gui_amiga_backend& backend);
    tg_gui_photos(const tg_gui_photos&) = delete;
    tg_gui_photos& operator=(const tg_gui_photos&) = delete;

    // --- the painter's ---

    void begin_paint() override;
    bool draw(std::uint64_t photo_id, tg_image_size size, const tg_gui_rect& box, const tg_gui_rect& clip) override;

    // --- the loop's ---

    // Has the session fetch what the screen still misses, and shows blurred pictures until then. Like the next one,
    // true when something looks different now.
    bool prepare();
    // For a moment, and not while the user does something.
    bool decode(const std::function<bool()>& has_input);
    // Whether there is more to decode.
    bool is_pending() const;

    // Other settings make other pictures.
    void clear();
    // The files go. What is on the screen stays there, and nothing more is decoded.
    void stop();
    // In the transcript or in the viewer.
    bool is_shown(std::uint64_t photo_id) const;

    tg_gui_photo_decoding decoding;
    // As long as the photo viewer is open.
    struct {
        tg_gui_photo_slot* slot = nullptr;
        tg_gui_amiga_backend* backend = nullptr;
        bool has_changed = false;  // for the viewer, which is to paint it
    } viewer;

private:
    bool is_visible(std::uint64_t photo_id) const;
    const tg_gui_photo_slot* place_for(std::uint64_t photo_id) const;
    tg_gui_photo_slot* find(std::uint64_t photo_id);
    tg_gui_photo_slot* claim(std::uint64_t photo_id);
    void offer(const tg_gui_photo& photo);
    void use(tg_gui_photo_slot& slot);
    tg_gui_photo_slot* next_slot();
    bool begin_next();
    bool decode_once(bool& has_changed);

    tg_session& session_;
    tg_gui_amiga_backend& backend_;
    static constexpr std::size_t most_photos = 24;
    std::array<tg_gui_photo_slot, most_photos> slots_;
    std::vector<tg_gui_photo> wanted_;    // the oldest wish first
    std::vector<std::uint64_t> visible_;  // since the last whole paint began
    std::uint32_t last_use_ = 0;
};
