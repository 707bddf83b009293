/*
 * Shows a small borderless window with a title and a line of text at the upper right of a screen,
 * and reports clicks on it. open chooses a font, sizes the window by it, saves the pixels under
 * the corners, and only then opens the window, obtains the pens and paints. Since those pixels are
 * put back at each paint, the corners look cut off. show replaces the content of the open window,
 * while take_click empties its port and also does the repainting that the system asks for.
 */
#include "tg_gui_popup_window.hpp"

#include <algorithm>
#include <array>

#include "diskfont.hpp"
#include "tg_gui_amiga_backend.hpp"
#include "tg_gui_amiga_colours.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_log.hpp"

namespace {

std::uint32_t depth_of(const Screen& screen)
{
    return GetBitMapAttr(screen.RastPort.BitMap, BMA_DEPTH);
}

// Avatars are too dark for a text on this ground.
std::uint32_t name_colour(std::optional<std::int32_t> avatar)
{
    constexpr std::uint32_t unless_known = 0xAFD7FF;
    if (!avatar)
        return unless_known;
    // The remainder keeps the index within the table, for a negative number too, as the cast turns
    // it into a large positive one.
    const std::uint32_t colour = tg_gui_avatar_rgb[static_cast<std::size_t>(*avatar) % tg_gui_avatar_rgb.size()];
    std::uint32_t lighter = 0;
    for (const int shift : {0, 8, 16}) {
        const std::uint32_t part = colour >> shift & 0xFF;
        // Each part moves 45 percent of the way to 255: 0x20 becomes 32 + 100 = 132, 0x40 becomes
        // 149 and 0x60 becomes 167, so 0x204060 turns into 0x8495A7.
        lighter |= (part + 45 * (255 - part) / 100) << shift;
    }
    return lighter;
}

// What the system draws light and shadow with.
struct system_pens {
    std::int32_t shine = 2;
    std::int32_t shadow = 1;
};
system_pens pens_of(Screen& screen)
{
    system_pens pens;
    DrawInfo* const info = GetScreenDrawInfo(&screen);
    if (info == nullptr)
        return pens;
    // SHADOWPEN comes after SHINEPEN in the table, so this one test covers both. The numbers are
    // copied before the DrawInfo is freed.
    if (info->dri_NumPens > SHADOWPEN)
        pens = {info->dri_Pens[SHINEPEN], info->dri_Pens[SHADOWPEN]};
    FreeScreenDrawInfo(&screen, info);
    return pens;
}

// A screen's bitmap can't always be read.
bool has_pixels(const Screen& screen, const WindowTags& place)
{
    const BitMap* const bitmap = screen.RastPort.BitMap;
    const auto reaches = [bitmap](bitmap_attribute side, std::int32_t end) {
        // A negative end would become a huge number in the cast, so it is refused first. In a
        // bitmap 640 wide, a window that ends at 640 passes and one that ends at 641 doesn't.
        return end >= 0 && GetBitMapAttr(bitmap, side) >= static_cast<std::uint32_t>(end);
    };
    return bitmap != nullptr && reaches(BMA_WIDTH, *place.WA_Left + place.WA_Width) &&
           reaches(BMA_HEIGHT, *place.WA_Top + place.WA_Height);
}

// Where its four corners begin.
std::array<std::pair<std::int32_t, std::int32_t>, 4> corners_of(std::int32_t width, std::int32_t height,
                                                                std::int32_t corner)
{
    // keep_corners and paint_ground both walk through this order, which is how each finds the same
    // corner at the same place in the saved strip.
    return {{{0, 0}, {width - corner, 0}, {0, height - corner}, {width - corner, height - corner}}};
}

}  // namespace

std::unique_ptr<tg_gui_popup_window> tg_gui_popup_window::open(Screen& screen, const tg_gui_popup_content& content)
{
    std::unique_ptr<tg_gui_popup_window> popup(new tg_gui_popup_window(screen));
    // On failure the half-made object is destroyed, which is why the destructor allows for a
    // missing window.
    if (!popup->open_window()) {
        tg_gui_log("notify: pop-up did not open");
        return nullptr;
    }
    popup->obtain_pens();
    popup->show(content);
    return popup;
}

// find_font already uses screen_ and diskfont_, so the class has to declare these two before
// own_font_.
tg_gui_popup_window::tg_gui_popup_window(Screen& screen)
    : screen_(screen), diskfont_("diskfont.library", 36), own_font_(find_font())
{
    // This RastPort has no bitmap. It only measures texts, which is needed before there is a
    // window.
    InitRastPort(&measure_);
    SetFont(&measure_, own_font_ != nullptr ? own_font_.get() : screen.RastPort.Font);
}

tg_gui_popup_window::~tg_gui_popup_window()
{
    // The screen may close with its last window.
    for (std::optional<tg_gui_own_pen>* const each : {&ground_, &ink_, &faint_, &name_})
        each->reset();
    if (window_ != nullptr)
        CloseWindow(window_);
}

// The screen's own, but large enough to be read from afar.
tg_gui_popup_window::font tg_gui_popup_window::find_font() const
{
    constexpr std::int32_t most_above = 3;
    const TextAttr* const usual = screen_.Font;
    if (!diskfont_ || usual == nullptr || usual->ta_Name.empty() || usual->ta_YSize == 0)
        return nullptr;
    const std::int32_t wanted = tg_gui_popup_font_size(usual->ta_YSize, screen_.Height);
    const auto open = [&](std::int32_t height, std::uint8_t flags, std::int32_t least) {
        const TextAttr attributes{usual->ta_Name, static_cast<std::uint16_t>(height), flags};
        font found(OpenDiskFont(&attributes));
        const bool fits = found != nullptr && found->tf_YSize >= least && found->tf_YSize <= wanted + most_above;
        return fits ? std::move(found) : nullptr;
    };
    // Sizes that were really drawn come first, a scaled one last. With a usual height of 8 and 12
    // wanted, designed fonts of 12, 13 and 14 are asked for; after that a font of 12 is taken in
    // whatever form, if it turns out between 9 and 15 high. Failing that, the screen's font is
    // used.
    for (std::int32_t height = wanted; height < wanted + most_above; ++height)
        if (font designed = open(height, FPF_DESIGNED, wanted))
            return designed;
    return open(wanted, 0, usual->ta_YSize + 1);
}

bool tg_gui_popup_window::open_window()
{
    constexpr std::int32_t without_font = 8;
    const std::int32_t margin = sized(8);
    const TextFont* const letters = measure_.Font;
    // A font of 5 rows or fewer, or none at all, is counted as 8 rows high.
    const std::int32_t line = letters != nullptr && letters->tf_YSize > 5 ? letters->tf_YSize : without_font;
    const std::int32_t text = letters != nullptr ? TextLength(&measure_, "You have got a new message now") : 0;
    // Wide enough for a typical line, for a fifth of the screen and for a least width. With a text
    // of 240, margins of 8 and a screen 640 wide, that is the largest of 256, 128 and 160.
    const std::int32_t width = std::max({text + 2 * margin, screen_.Width / 5, sized(160)});
    const std::int32_t height = 2 * (line + sized(6));
    const std::int32_t top = screen_.BarHeight + sized(7);
    const bool is_wide = width > screen_.Width - 2 * margin;
    // At the right edge, a margin away: a width of 256 on a screen of 640 begins at 376. A screen
    // of 240 has no room for that, so the window shrinks to 224 and begins at 8. Where it doesn't
    // fit below the screen's bar, it goes to the top.
    const WindowTags tags{.WA_Left = is_wide ? margin : std::max<std::int32_t>(screen_.Width - width - margin, 0),
                          .WA_Top = top + height <= screen_.Height ? top : 0,
                          .WA_Width = is_wide ? screen_.Width - 2 * margin : width,
                          .WA_Height = height,
                          .WA_IDCMP = IDCMP_ACTIVEWINDOW | IDCMP_MOUSEBUTTONS | IDCMP_REFRESHWINDOW,
                          .WA_PubScreen = &screen_,
                          .WA_Borderless = true,
                          .WA_RMBTrap = true};
    // Before the window opens, since afterwards its own pixels are in that place.
    keep_corners(tags);
    window_ = OpenWindowTagList(tags);
    if (window_ == nullptr)
        return false;
    // The same font that the size was measured with, or the texts wouldn't fit the window.
    SetFont(window_->RPort, measure_.Font);
    tg_gui_log("notify: pop-up %dx%d at %d,%d, font %d%s%s", tags.WA_Width, tags.WA_Height, *tags.WA_Left, *tags.WA_Top,
               line, own_font_ != nullptr ? "" : " (screen's)", corners_ != nullptr ? "" : ", square");
    return true;
}

void tg_gui_popup_window::keep_corners(const WindowTags& place)
{
    // Without the saved pixels corners_ stays null, and paint_ground fills a plain rectangle.
    if (!has_pixels(screen_, place))
        return;
    const BitMap* const shown = screen_.RastPort.BitMap;
    const std::int32_t corner = 3 * round_step();
    // The four corners lie side by side in one strip: with a step of 2 each is 6 by 6, and they
    // begin at 0, 6, 12 and 18.
    corners_.reset(AllocBitMap(4 * corner, corner, depth_of(screen_), 0, shown));
    if (corners_ == nullptr)
        return;
    std::int32_t kept = 0;
    for (const auto& [x, y] : corners_of(place.WA_Width, place.WA_Height, corner)) {
        BltBitMap(shown, *place.WA_Left + x, *place.WA_Top + y, corners_.get(), kept, 0, corner, corner, MINTERM_COPY);
        kept += corner;
    }
}

void tg_gui_popup_window::obtain(std::optional<tg_gui_own_pen>& pen, std::uint32_t rgb, std::int32_t otherwise) const
{
    // Above 8 bits each colour can be had exactly; with fewer, pens are shared and a near one has
    // to do.
    const BestPenTags tags{.OBP_Precision = depth_of(screen_) > 8 ? PRECISION_EXACT : PRECISION_IMAGE};
    pen.emplace(screen_.ViewPort.ColorMap, rgb, tags, otherwise);
}

void tg_gui_popup_window::obtain_pens()
{
    constexpr std::uint32_t ground = 0x262B37;
    constexpr std::uint32_t ink = 0xFFFFFF;
    constexpr std::uint32_t faint = 0xC2C8D2;
    const system_pens others = pens_of(screen_);
    obtain(ground_, ground, others.shadow);
    obtain(ink_, ink, others.shine);
    obtain(faint_, faint, others.shine);
}

void tg_gui_popup_window::show(const tg_gui_popup_content& content)
{
    // Compared before content_ is replaced. The first call always gets here with name_ empty, and
    // later ones keep the pen as long as the colour is the same.
    if (!name_ || content.avatar_colour != content_.avatar_colour)
        obtain(name_, name_colour(content.avatar_colour), pens_of(screen_).shine);
    content_ = content;
    paint();
}

// --- how it looks ---

void tg_gui_popup_window::paint()
{
    const tg_gui_locked_layer locked(*window_);
    // Only the letters are drawn, without a box in the background pen around them.
    SetDrMd(window_->RPort, JAM1);
    paint_ground();
    const TextFont* const letters = window_->RPort->Font;
    if (letters == nullptr)
        return;
    // With a font 12 high, its baseline at 9 and sizes left unscaled, the title stands on row 14
    // and the text on row 28.
    write(*name_, letters->tf_Baseline + sized(5), content_.text.title);
    write(content_.is_count ? *faint_ : *ink_, letters->tf_YSize + letters->tf_Baseline + sized(7), content_.text.text);
}

void tg_gui_popup_window::paint_ground()
{
    const std::int32_t right = window_->Width - 1;
    const std::int32_t bottom = window_->Height - 1;
    RastPort* const port = window_->RPort;
    SetAPen(port, ground_->number());
    if (corners_ == nullptr) {
        RectFill(port, 0, 0, right, bottom);
        return;
    }
    const std::int32_t step = round_step();
    const std::int32_t corner = 3 * step;
    std::int32_t kept = 0;
    for (const auto& [x, y] : corners_of(window_->Width, window_->Height, corner)) {
        // The corners come before the ground, which then covers all of them but the pixels that
        // are to look cut off.
        BltBitMapRastPort(corners_.get(), kept, 0, port, x, y, corner, corner, MINTERM_COPY);
        kept += corner;
    }
    // Three rectangles that overlap make the shape. With a step of 1 and a width of 100, row 0
    // goes from 3 to 96, rows 1 and 2 from 1 to 98, and from row 3 on it is the full width; the
    // bottom mirrors this.
    RectFill(port, corner, 0, right - corner, bottom);
    RectFill(port, step, step, right - step, bottom - step);
    RectFill(port, 0, corner, right, bottom - corner);
}

// The first row begins three of them further in, the next two one.
std::int32_t tg_gui_popup_window::round_step() const
{
    return sized(1);
}

// By the screen's letters: its own are larger than the usual ones everywhere.
std::int32_t tg_gui_popup_window::sized(std::int32_t pixels) const
{
    return tg_gui_sized(pixels, screen_.Font != nullptr ? screen_.Font->ta_YSize : 0);
}

// As much of it as there is room for.
void tg_gui_popup_window::write(const tg_gui_own_pen& colour, std::int32_t baseline, std::string_view text)
{
    constexpr std::string_view cut = "...";
    RastPort* const port = window_->RPort;
    const std::int32_t margin = sized(8);
    const std::int32_t room = window_->Width - 2 * margin;
    const bool fits = TextLength(port, text) <= room;
    if (!fits) {
        // Room for the dots is set aside before the text is shortened: of 200 pixels with dots of
        // 12, the text may keep 188. Where not even one letter fits, the dots stand alone.
        const std::int32_t room_before = room - TextLength(port, cut);
        while (!text.empty() && TextLength(port, text) > room_before)
            text.remove_suffix(1);
    }
    SetAPen(port, colour.number());
    Move(port, margin, baseline);
    Text(port, text);
    // Text leaves the position behind its last letter, so the dots follow without another Move.
    if (!fits)
        Text(port, cut);
}

// --- what the user does ---

std::optional<tg_gui_press_time> tg_gui_popup_window::take_click()
{
    std::optional<tg_gui_press_time> click;
    while (auto* const message = GetMsg<IntuiMessage>(window_->UserPort)) {
        // The port is emptied even after a click, so that each message is answered and each
        // refresh is done. The first click counts, as one press can give two messages: the button
        // and the window becoming active.
        if (take(*message) && !click)
            click = {message->Seconds, message->Micros};
        // After the reply the message belongs to the system again, so its time has been copied
        // before.
        ReplyMsg(message);
    }
    return click;
}

bool tg_gui_popup_window::take(const IntuiMessage& message)
{
    if (message.Class == IDCMP_REFRESHWINDOW) {
        // Until EndRefresh, drawing reaches only the damaged parts. The pair must stay together,
        // and true tells the system that the damage has been dealt with.
        BeginRefresh(window_);
        paint();
        EndRefresh(window_, true);
        return false;
    }
    // Only the press of the left button counts; its release and the other buttons fall through to
    // false.
    if (message.Class == IDCMP_MOUSEBUTTONS && message.Code == SELECTDOWN) {
        tg_gui_log("notify: pop-up clicked");
        return true;
    }
    if (message.Class != IDCMP_ACTIVEWINDOW)
        return false;
    // Where the system makes it the active one, that was a click, unless the user came to it by the keyboard.
    tg_gui_log("notify: pop-up active, pointer %d,%d", window_->MouseX, window_->MouseY);
    // The pointer is counted from the window's corner, so a place left of it or above it is
    // negative and is not taken for a click.
    return tg_gui_rect{0, 0, window_->Width, window_->Height}.contains(window_->MouseX, window_->MouseY);
}
