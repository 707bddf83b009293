// Round pictures of people and chats. Each is made once, in a small size that serves all places, and kept for the next
// paints.
#pragma once

#include "tg_gui_pens.hpp"
#include "tg_gui_true_colour.hpp"

inline constexpr tg_image_size tg_gui_avatar_size{32, 32};

struct tg_gui_avatar {
    std::uint64_t peer_id = 0;  // 0 where the place is free
    enum class step { unmade, made, failed } state = step::unmade;
    // Of the stored thumbnails, when it was made. There may be another picture of somebody who had none.
    std::uint32_t generation = 0;
    std::vector<std::uint8_t> rgb;
    std::vector<std::int32_t> pens;  // a pen for each pixel, from the first time that they are needed

    tg_image_in picture() const { return {rgb, tg_gui_avatar_size}; }
};

class tg_gui_avatars {
public:
    // There is time again for making pictures. Those that have to wait for the next paint aren't drawn.
    void begin_paint();
    // Whether any have to. Of more than can be kept, some always would.
    bool are_waiting() const { return are_waiting_ && asked_ <= avatars_.size(); }
    // Somebody has another picture, or the pens are gone.
    void forget(std::uint64_t peer_id);
    void forget_all() { *this = {}; }

    // Null when there is no picture, or none yet.
    tg_gui_avatar* get(std::uint64_t peer_id, tg_gui_pens& pens);

private:
    tg_gui_avatar& place_for(std::uint64_t peer_id);
    void make(tg_gui_avatar& avatar, tg_gui_pens& pens);

    std::array<tg_gui_avatar, 32> avatars_;
    std::size_t next_ = 0;  // to make way
    std::int64_t time_spent_ = 0;
    std::size_t asked_ = 0;  // since the paint began
    bool are_waiting_ = false;
    int lines_ = 0;  // in the log
};

// With a soft edge. False when the bitmap takes no true colours.
bool tg_gui_avatar_draw_rgb(tg_gui_true_colour& true_colour, tg_gui_target& target, bool is_window,
                            const tg_gui_avatar& avatar, const tg_gui_rect& box);
// False when the screen has no pens for it.
bool tg_gui_avatar_draw_pens(tg_gui_pens& pens, const tg_gui_target& target, tg_gui_avatar& avatar,
                             const tg_gui_rect& box);
