// The photo viewer: a window of its own for one photo, as large as the screen has room for. It shows the blurred
// picture that came with the message until the photo itself is there and decoded.
#pragma once

#include "tg_gui_photos.hpp"
#include "tg_photos.hpp"

class tg_gui_photo_viewer {
public:
    // The other two are the chat window's.
    tg_gui_photo_viewer(tg_gui_state& state, tg_session& session, tg_gui_amiga_backend& chat_window,
                        tg_gui_photos& photos)
        : session_(session), chat_window_(chat_window), photos_(photos), backend_(state)
    {
    }
    tg_gui_photo_viewer(const tg_gui_photo_viewer&) = delete;
    tg_gui_photo_viewer& operator=(const tg_gui_photo_viewer&) = delete;
    ~tg_gui_photo_viewer() { close(); }

    // Opens it, or brings it to the front with another photo. False when that isn't to be had.
    bool show(const tg_message_picture& photo, std::string_view title);
    void close();

    Window* window() const { return window_; }  // null while it is closed
    std::uint64_t photo_id() const { return photo_.id; }
    bool is_active() const { return window_ != nullptr && (window_->Flags & WFLG_WINDOWACTIVE) != 0; }
    // 0 while it is closed.
    std::uint32_t signal() const { return window_ != nullptr ? window_->UserPort->signal() : 0; }

    // At each tick: fetches and decodes what is missing, and shows what has come.
    void step();
    // Answers a REFRESHWINDOW.
    void refresh();

private:
    tg_image_size shown_size() const;
    tg_image_size size_on(const Screen& screen) const;
    bool open();
    void close_window();
    void take_photo(const tg_message_picture& photo, const tg_viewer_photo& known);
    bool begin();
    tg_gui_rect picture_area();
    void render();
    void paint();

    tg_session& session_;
    tg_gui_amiga_backend& chat_window_;
    tg_gui_photos& photos_;

    Window* window_ = nullptr;
    tg_image_size size_;  // of its inside, as it was opened
    tg_gui_amiga_backend backend_;
    tg_plain_text<48> title_;
    tg_gui_photo photo_;
    tg_photo_use use_ = tg_photo_use::viewer;
    tg_gui_photo_slot slot_;
    bool is_hopeless_ = false;  // its file is of no use
};

// How large a photo is shown where there is so much room: whole, and never larger than it is.
tg_image_size tg_gui_photo_viewer_fit(tg_image_size photo, tg_image_size room);
