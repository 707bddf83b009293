/*
 * Shows one photo in a window of its own and repaints it as it gets finer. show() takes the photo,
 * opens or keeps the window, begins what can begin and paints; after that step() begins what is
 * still missing and paints again when something has changed. The slot is the viewer's own, but the
 * decoding is done by photos_, which reaches slot and backend by way of photos_.viewer. That is
 * set from open() to close_window() only, so without a window nothing more is decoded here.
 */
#include "tg_gui_photo_viewer.hpp"

#include <algorithm>

#include "tg_gui_text.hpp"

namespace {

constexpr int margin = 8;  // on each side of the photo

// A photo that the message doesn't tell the size of.
constexpr tg_image_size usual_size{320, 240};

tg_image_size size_of(const tg_message_picture& photo)
{
    return {static_cast<int>(photo.width), static_cast<int>(photo.height)};
}

}  // namespace

// The width is limited first and then the height, each time with the other side scaled along, so
// the proportions stay. In a room of 320 by 200, a start of 640 by 480 becomes 320 by 240 and then
// 266 by 200.
tg_image_size tg_gui_photo_viewer_fit(tg_image_size photo, tg_image_size room)
{
    const tg_image_size within{std::max(room.width, 1), std::max(room.height, 1)};
    tg_image_size fitted =
        tg_image_canonical_size(photo.is_empty() ? usual_size : photo, std::max(within.width, within.height));
    // The product is made in 64 bits, and a side never falls below 1: a photo of 1000 by 2 brought
    // to a width of 100 would otherwise have no height left.
    const auto scaled = [](int side, int to, int from) {
        return std::max(static_cast<int>(std::int64_t{side} * to / from), 1);
    };
    if (fitted.width > within.width)
        fitted = {within.width, scaled(fitted.height, within.width, fitted.width)};
    if (fitted.height > within.height)
        fitted = {scaled(fitted.width, within.height, fitted.height), within.height};
    return fitted;
}

// --- the window ---

// Where letters are larger, a photo is, too.
tg_image_size tg_gui_photo_viewer::shown_size() const
{
    return {chat_window_.sized(photo_.size.width), chat_window_.sized(photo_.size.height)};
}

// Of its inside.
tg_image_size tg_gui_photo_viewer::size_on(const Screen& screen) const
{
    const int longest = chat_window_.sized(use_ == tg_photo_use::large_viewer ? 2048 : 768);
    // Leaves a part of the screen free, but asks for at least 80 by 60, so that the fitting has
    // something to work with on a tiny screen.
    const tg_image_size room{std::max<std::int32_t>(std::min<std::int32_t>(screen.Width - 48, longest), 80),
                             std::max<std::int32_t>(std::min<std::int32_t>(screen.Height - 64, longest), 60)};
    const tg_image_size photo = tg_gui_photo_viewer_fit(shown_size(), room);
    // A small photo still gets a window of 176 by 136 inside: one of 100 by 50 would need only 116
    // by 66 with its margins. The screen's limit is applied last and wins over this minimum.
    return {std::min<std::int32_t>(std::max(photo.width + 2 * margin, 176), screen.Width - 16),
            std::min<std::int32_t>(std::max(photo.height + 2 * margin, 136), screen.Height - 32)};
}

bool tg_gui_photo_viewer::open()
{
    Screen* const screen = chat_window_.window()->WScreen;
    const tg_image_size size = size_on(*screen);
    // Another photo that needs the same inside keeps the window, with its place on the screen. Any
    // other size closes it and opens a new one.
    if (window_ != nullptr && size == size_)
        return true;
    close_window();
    size_ = size;
    WindowTags tags;
    tags.WA_Left = std::max<std::int32_t>((screen->Width - size.width) / 2, 0);
    tags.WA_Top = std::max<std::int32_t>((screen->Height - size.height) / 2, 0);
    tags.WA_InnerWidth = size.width;
    tags.WA_InnerHeight = size.height;
    tags.WA_Title = title_.c_str();
    tags.WA_IDCMP = IDCMP_REFRESHWINDOW | IDCMP_CLOSEWINDOW | IDCMP_RAWKEY | IDCMP_VANILLAKEY | IDCMP_INTUITICKS;
    tags.WA_CustomScreen = screen;
    tags.WA_DragBar = tags.WA_DepthGadget = tags.WA_CloseGadget = tags.WA_AutoAdjust = true;
    window_ = OpenWindowTagList(tags);
    if (window_ == nullptr)
        return false;
    // Only with a window can the backend open, and only with an open backend may the decoder learn
    // of the slot.
    backend_.open_beside(chat_window_, window_);
    photos_.viewer = {&slot_, &backend_};
    return true;
}

void tg_gui_photo_viewer::close_window()
{
    if (window_ == nullptr)
        return;
    // The reverse of open(): first the decoder loses its pointers to slot and backend, then the
    // backend lets go of the window, and the window itself goes last.
    photos_.viewer = {};
    backend_.close();
    CloseWindow(std::exchange(window_, nullptr));
}

// Works without a window, too, as show() and the destructor need it. Since the destructor still
// uses photos_, that has to outlive the viewer. With photo_ emptied, the same photo counts as a
// new one next time.
void tg_gui_photo_viewer::close()
{
    close_window();
    photos_.decoding.clear(slot_);
    photo_ = {};
}

bool tg_gui_photo_viewer::show(const tg_message_picture& photo, std::string_view title)
{
    // Asked before anything is changed: for a photo that the session doesn't know, a window that
    // is already open stays as it is.
    const tg_viewer_photo known = tg_gui_session_request_viewer_photo(session_, photo.id);
    if (!known.is_known)
        return false;
    take_photo(photo, known);
    // Set before open(), because the window is given a pointer into title_ and no copy of it.
    tg_gui_emoji_expand_pairs(title_, title.empty() ? "Photo" : title);
    if (!open()) {
        close();
        return false;
    }
    // A window that open() has kept still has to be told of the new title.
    SetWindowTitles(window_, title_.c_str(), nullptr);
    begin();
    paint();
    WindowToFront(window_);
    ActivateWindow(window_);
    return true;
}

// --- the photo ---

void tg_gui_photo_viewer::take_photo(const tg_message_picture& photo, const tg_viewer_photo& known)
{
    // The same photo in the same kind keeps its slot and all that is decoded. Otherwise the slot
    // is emptied, and the size comes from the session, or else from the message, or else is the
    // usual one.
    const tg_photo_use use = tg_gui_session_viewer_photo_kind(session_);
    if (photo_.id == photo.id && use_ == use)
        return;
    photos_.decoding.clear(slot_);
    const tg_image_size told{static_cast<int>(known.width), static_cast<int>(known.height)};
    photo_ = {photo.id, told.is_empty() ? size_of(photo) : told, {}};
    if (photo_.size.is_empty())
        photo_.size = usual_size;
    use_ = use;
    is_hopeless_ = false;
}

// The blurred picture, and then the photo as soon as its file is there. True when there is something new to see.
bool tg_gui_photo_viewer::begin()
{
    // A preview doesn't count as done, so the photo itself can follow it. While a pass is under
    // way, nothing is begun a second time.
    const bool is_done = slot_.picture != nullptr && !slot_.is_preview;
    if (is_done || is_hopeless_ || slot_.pass != nullptr)
        return false;
    // Taken from the window as it is now, so the photo is decoded for the box in which render()
    // draws it.
    const tg_gui_rect area = picture_area();
    photo_.box = {area.width, area.height};
    const bool has_preview =
        slot_.state == tg_gui_photo_slot_state::free && photos_.decoding.preview(slot_, photo_, use_, backend_);
    // The user may have chosen another size meanwhile.
    use_ = tg_gui_session_viewer_photo_kind(session_);
    // Not there yet: the slot has no pass then, so the next step() comes here and asks again.
    if (!tg_gui_session_request_viewer_photo(session_, photo_.id).is_here)
        return has_preview;
    // A file that can't be decoded is gone then, and a smaller size may follow.
    is_hopeless_ = photos_.decoding.begin(slot_, photo_, use_, backend_) == tg_gui_photo_begun::never &&
                   tg_gui_session_request_viewer_photo(session_, photo_.id).is_here;
    return has_preview;
}

void tg_gui_photo_viewer::step()
{
    if (window_ == nullptr)
        return;
    // On a line of its own, so that it runs at each tick. The exchange below stands first for the
    // same reason: the flag is reset even when begin() alone is cause enough to paint.
    const bool has_begun = begin();
    if (std::exchange(photos_.viewer.has_changed, false) || has_begun)
        paint();
}

// --- painting ---

tg_gui_rect tg_gui_photo_viewer::picture_area()
{
    // Centred in what the margins leave. In an inside of 400 by 300, a photo fitted to 320 by 240
    // begins at 40, 30.
    const tg_image_size inside{backend_.width(), backend_.height()};
    const tg_image_size shown =
        tg_gui_photo_viewer_fit(shown_size(), {inside.width - 2 * margin, inside.height - 2 * margin});
    return {(inside.width - shown.width) / 2, (inside.height - shown.height) / 2, shown.width, shown.height};
}

void tg_gui_photo_viewer::render()
{
    const tg_gui_rect area = picture_area();
    // From back to front: the page, the panel where the photo belongs, and then the photo. The
    // panel is what is seen as long as the slot has nothing to draw.
    backend_.fill_rect(tg_pen_page, backend_.whole());
    backend_.fill_rect(tg_pen_panel, area);
    tg_gui_photo_draw_slot(slot_, backend_, area, backend_.whole());
}

void tg_gui_photo_viewer::paint()
{
    backend_.forget_photos();
    {
        // Lives only in this block, so the painting has ended before its result is copied.
        const tg_gui_amiga_backend::painting painting(backend_);
        render();
    }
    backend_.copy(backend_.whole());
    backend_.report();
}

void tg_gui_photo_viewer::refresh()
{
    // Needs an open window. BeginRefresh and EndRefresh belong together, and the true at the end
    // tells Intuition that all damage is repaired. A buffer that is missing is asked for after
    // measuring and before painting.
    BeginRefresh(window_);
    backend_.measure_geometry();
    if (!backend_.has_buffer())
        backend_.buffer_alloc();
    paint();
    EndRefresh(window_, true);
}
