// Turns photos into pictures: one at a time, whoever shows it, and in steps, so that the window stays alive. First
// comes a coarse picture, then finer ones. The last one is kept in a file, from which it is read the next time.
//
//     if (decoding.begin(slot, photo, tg_photo_use::viewer, backend) != tg_gui_photo_begun::yes)
//         return;
//     while (decoding.has_work(slot, backend))
//         if (decoding.step(slot, backend))
//             paint();
#pragma once

#include "tg_gui_amiga_backend.hpp"
#include "tg_gui_photo_slot.hpp"
#include "tg_session.hpp"

enum class tg_gui_photo_begun {
    yes,
    not_now,    // another photo is decoded, or there is no memory: worth another try
    not_there,  // it has no file yet
    never,      // the file is no picture for this window
};

class tg_gui_photo_decoding {
public:
    explicit tg_gui_photo_decoding(tg_session& session) : session_(session) {}

    // --- whose turn it is ---

    // True for the one whose turn it is already, and for any when it is nobody's.
    [[nodiscard]] bool take_turn(const tg_gui_photo_slot& slot);
    // Null for nobody's.
    const tg_gui_photo_slot* whose_turn() const { return gate_.owner.slot; }
    void end_turn(const tg_gui_photo_slot& slot) { tg_gui_photo_decode_gate_release(gate_, &slot); }

    // --- one photo ---

    // Takes the turn, too. What the slot shows stays there until there is something better.
    tg_gui_photo_begun begin(tg_gui_photo_slot& slot, const tg_gui_photo& photo, tg_photo_use use,
                             tg_gui_amiga_backend& backend);
    bool has_work(const tg_gui_photo_slot& slot, const tg_gui_amiga_backend& backend) const;
    // Goes on when it is the slot's turn. True when it may look different now.
    bool step(tg_gui_photo_slot& slot, tg_gui_amiga_backend& backend);
    // The blurred picture that came with the message, for a slot with nothing in it. False when there is none.
    bool preview(tg_gui_photo_slot& slot, const tg_gui_photo& photo, tg_photo_use use, tg_gui_amiga_backend& backend);

    // Ends the work on it. What it shows stays.
    void cancel(tg_gui_photo_slot& slot);
    void clear(tg_gui_photo_slot& slot);

private:
    // What a step does, and how much of it: JPEG blocks, bytes, or rows.
    enum effort : std::size_t { decoding, reading, mapping };

    tg_gui_photo_begun open_photo(tg_gui_photo_slot& slot, tg_image_size size, tg_gui_amiga_backend& backend);
    bool open_decoded(tg_gui_photo_slot& slot, tg_image_size size);
    void remove_file(const char* path);
    void reject(tg_gui_photo_slot& slot, int code);

    effort next_effort(const tg_gui_photo_slot& slot, const tg_gui_amiga_backend& backend) const;
    bool read_more(tg_gui_photo_slot& slot);
    bool decode_more(tg_gui_photo_slot& slot);
    bool map_more(tg_gui_photo_slot& slot, tg_gui_amiga_backend& backend);
    bool finish_pass(tg_gui_photo_slot& slot);
    bool keep(const tg_gui_photo_slot& slot, tg_image_in picture);
    bool convert_sticker(const tg_gui_photo_slot& slot, const char* path, tg_image_size size);
    int budget(effort what) const { return static_cast<int>(paces_[what].budget); }

    tg_session& session_;
    tg_gui_photo_decode_gate gate_;
    std::array<tg_gui_photo_pace, 3> paces_{
        tg_gui_photo_pace{64, 192, 1024, 120},
        tg_gui_photo_pace{393216, 393216, 3145728, 120},
        tg_gui_photo_pace{64, 192, 1024, 120},
    };
};

// Draws what the slot shows. False when that is nothing yet.
bool tg_gui_photo_draw_slot(tg_gui_photo_slot& slot, tg_gui_amiga_backend& backend, const tg_gui_rect& box,
                            const tg_gui_rect& clip);
