/*
 * Paints the whole window for the chat, the QR code or the other login steps, and single parts of
 * it when little has changed. tg_gui_paint draws everything; most functions for one part return
 * the rectangle they painted, or nothing when that part can't be painted by itself. Painting is
 * skipped while the window or the font has no size. Two things outlive a call: the encoded QR
 * symbol, which is made anew only for another link, and the flag that lets the first paint log its
 * steps.
 */
#include "tg_gui_paint.hpp"

#include <algorithm>

#include "tg_gui_composer.hpp"
#include "tg_gui_menu.hpp"
#include "tg_gui_settings.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_gui_transcript.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_qr.hpp"

namespace {

// Graphics drivers differ most in their first paint.
bool leaves_trail = true;
// Logs until tg_gui_paint has got through once. Should a paint not come to its end, the last line
// tells which step it had reached.
void trail(std::string_view step)
{
    if (leaves_trail)
        tg_gui_log(step);
}

bool has_size(tg_gui_draw_ops& ops)
{
    return ops.width() > 0 && ops.height() > 0 && ops.line_height() > 0;
}

// While there is nothing to tell.
const char* what_holds_now(const tg_gui_state& state)
{
    // The first that applies wins: a lost link hides the hints about keys, and the one about
    // editing shows only while the composer has the keys.
    if (state.is_link_lost)
        return tg_str(908, "No answer from Telegram");
    if (state.keys != tg_gui_keys::composer)
        return tg_str(101, "Live - F1-F10 chats, Amiga+Q quits");
    return state.composer.edited_id != 0 ? tg_str(298, "Editing - ENTER saves, ESC cancels")
                                         : tg_str(237, "Type - ENTER sends, ESC cancels");
}

tg_gui_rect paint_status_strip(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    const std::int32_t height = tg_gui_status_h(ops);
    const std::int32_t margin = ops.sized(10);
    const tg_gui_rect strip{0, ops.height() - height, ops.width(), height};
    ops.fill_rect(tg_pen_panel, strip);
    tg_gui_draw_clipped(ops, tg_pen_dim, margin, tg_gui_centred_baseline(ops, strip.y, height),
                        state.status.empty() ? what_holds_now(state) : state.status.view(), strip.width - margin - 2);
    return strip;
}

void paint_chat(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    const std::int32_t sidebar = tg_gui_sidebar_w(ops);
    const std::int32_t height = ops.height() - tg_gui_status_h(ops);
    trail("chat paint: sidebar");
    // Later parts lie over earlier ones. The settings cover what was painted before them, and the
    // menu comes last so that nothing hides it.
    tg_gui_paint_sidebar(state, ops, sidebar, height);
    trail("chat paint: main");
    tg_gui_paint_main(state, ops, sidebar, height);
    if (state.settings.shown)
        tg_gui_paint_settings(state, ops, sidebar, height);
    trail("chat paint: status");
    paint_status_strip(state, ops);
    tg_gui_paint_context_menu(state, ops);
    trail("chat paint: done");
}

// --- logging in ---

void paint_login_input(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    constexpr std::size_t most_shown = 255;
    const tg_gui_rect box = tg_gui_login_input_rect(ops);
    const std::int32_t margin = ops.sized(6);
    ops.fill_rect(tg_pen_panel, box);
    // When the input is masked, text points into this array, so it has to live until the text is
    // drawn.
    std::array<char, most_shown> stars;
    stars.fill('*');
    std::string_view text = state.composer.text;
    if (state.login.masked) {
        // One for each letter.
        const auto begins_letter = [](char byte) { return (static_cast<std::uint8_t>(byte) & 0xC0) != 0x80; };
        // In UTF-8 the bytes after a letter's first have 10 as their top bits and aren't counted:
        // a letter of one byte and one of two give 2 stars, not 3.
        const auto letters = static_cast<std::size_t>(std::ranges::count_if(text, begins_letter));
        text = {stars.data(), std::min(letters, most_shown)};
    }
    const std::int32_t text_width = text.empty() ? 0 : ops.text_width(text);
    const std::int32_t rest = box.width - text_width;
    // Centred while there is room, else from the margin on. In a box of 280, a text of 100 starts
    // 90 from the left; one of 276 would start at 2 and gets the margin instead.
    const std::int32_t x = box.x + std::max(rest / 2, margin);
    tg_gui_draw_clipped(ops, tg_pen_text, x, tg_gui_centred_baseline(ops, box.y, box.height), text,
                        box.right() - margin - x);
    const std::int32_t edge = ops.sized(3);
    // The caret stands right behind the text, and is left out where a long text would push it over
    // the box's end.
    if (state.composer.caret_shown && x + text_width < box.right() - 2)
        ops.fill_rect(tg_pen_accent, {x + text_width, box.y + edge, ops.sized(2), box.height - 2 * edge});
}

void paint_login(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    const std::int32_t width = ops.width();
    const std::int32_t middle = ops.height() / 2;
    const std::int32_t line = ops.line_height();
    const auto put = [&](std::int32_t pen, std::int32_t baseline, std::string_view text) {
        tg_gui_draw_centered(ops, pen, width, baseline, text);
    };
    trail("login paint: title+status");
    // All lines are placed from the middle of the window, as is the input box, so these three stay
    // above it.
    put(tg_pen_accent, middle - 3 * line, "Sorvane");
    put(tg_pen_dim, middle - 2 * line, tg_str(1433, "A Telegram API client, part of the Telegram ecosystem"));
    put(tg_pen_text, middle - line, state.status);
    trail("login paint: input box");
    paint_login_input(state, ops);

    trail("login paint: footer");
    std::int32_t footer = middle + 3 * line;
    // A hint in the state goes before the standing ones, which fill in only while it is empty.
    std::string_view hint = state.login.hint;
    if (hint.empty() && state.mode == tg_gui_mode::phone)
        hint = tg_str(1434, "No account yet? Create one in the official Telegram app");
    if (hint.empty() && state.mode == tg_gui_mode::code)
        hint = tg_str(2489, "Wrong number? BACKSPACE leads back to it");
    if (!hint.empty()) {
        // The hint takes the footer's place and moves it down, and the line about another way
        // moves along with it.
        put(tg_pen_dim, footer - line + ops.sized(12), hint);
        footer += ops.sized(16);
    }
    put(tg_pen_dim, footer, tg_str(1435, "ENTER confirms   ESC quits"));
    if (state.mode == tg_gui_mode::code && !state.login.next_route.empty()) {
        tg_display_text<64> other_way;
        // At most 24 bytes of the route are taken, so the English text has 27 + 24 = 51 and fits
        // into the 64.
        tg_format(other_way, tg_str(1436, "No code? Press S to get it %.24s"), state.login.next_route);
        put(tg_pen_dim, footer + line + ops.sized(2), other_way);
    }
    trail("login paint: done");
}

// --- the QR code ---

// The one that is shown, so that it isn't computed again for every paint.
struct {
    // The symbol counts only while is_ready is set; code holds one link at a time.
    tg_plain_text<256> link;
    tg_qr_symbol symbol;
    bool is_ready = false;
} code;

void encode(std::string_view link)
{
    // A link that failed is remembered as well and isn't tried again until another one comes.
    if (code.link == link)
        return;
    code.link = link;
    code.is_ready = !link.empty() && tg_qr_encode(tg_bytes_of(link), code.symbol) == tg_qr_status::ok;
}

// The code's modules, with a light border that scanners need.
struct qr_frame {
    // In modules and not in pixels, on each side; qr_frame_of halves it where space is short.
    int border = 4;
    tg_qr_module module{};
    tg_gui_rect area;
};

qr_frame qr_frame_of(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    constexpr int unless_encoded = 37;
    constexpr int least_module = 3;
    const std::int32_t line = ops.line_height();
    const std::int32_t ratio = state.login.pixel_ratio_tenths;
    // Width to height of a pixel in tenths. Values outside of 5 to 40 count as 10, a square pixel.
    const int aspect = ratio >= 5 && ratio <= 40 ? ratio : 10;
    const std::int32_t gap = ops.sized(2);
    const std::int32_t texts = 6 * line + (state.login.hint.empty() ? 0 : line + gap);
    const tg_qr_room room{ops.width() - ops.sized(8), ops.height() - texts - ops.sized(44)};
    // Before there is a code, a size is assumed, so that the empty field and the texts already
    // have their places.
    const int size = code.is_ready ? code.symbol.size : unless_encoded;
    qr_frame frame;
    frame.module = tg_qr_module_size(room, size + 2 * frame.border, aspect, 1, ops.sized(6));
    // A thinner border leaves more for the modules: at a size of 37, the side goes from 45 modules
    // to 41.
    if (frame.module.width < least_module) {
        frame.border = 2;
        frame.module = tg_qr_module_size(room, size + 2 * frame.border, aspect, 1, ops.sized(6));
    }
    const int side = size + 2 * frame.border;
    frame.area = {0, 0, side * frame.module.width, side * frame.module.height};
    const std::int32_t spare = ops.height() - (frame.area.height + texts + ops.sized(28));
    frame.area.x = (ops.width() - frame.area.width) / 2;
    // Spare height is shared above and below. With none left, the gap is the least, which keeps a
    // line free for the title above the area.
    frame.area.y = line + std::max(spare / 2, gap) + ops.sized(8);
    return frame;
}

void paint_code(tg_gui_draw_ops& ops, const qr_frame& frame)
{
    // The one white that differs from the page on every screen.
    ops.fill_rect(code.is_ready ? tg_pen_menu_hover_text : tg_pen_panel, frame.area);
    if (!code.is_ready)
        return;
    for (int y = 0; y < code.symbol.size; ++y)
        for (int x = 0; x < code.symbol.size; ++x) {
            // Dark modules side by side become one rectangle, which saves many small fills. With 0
            // to 6 dark and 7 light, one fill is 7 modules wide and the loop goes on at 8, past
            // the light one. A run ends only where tg_qr_dark says no, at the right end too.
            const int start = x;
            while (tg_qr_dark(code.symbol, x, y))
                ++x;
            if (x > start)
                ops.fill_rect(tg_pen_page, {frame.area.x + (frame.border + start) * frame.module.width,
                                            frame.area.y + (frame.border + y) * frame.module.height,
                                            (x - start) * frame.module.width, frame.module.height});
        }
}

void paint_qr(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    // Has to come before the frame, whose size depends on the encoded symbol.
    encode(state.login.qr_link);
    const std::int32_t width = ops.width();
    const std::int32_t line = ops.line_height();
    const qr_frame frame = qr_frame_of(state, ops);
    tg_gui_draw_centered(ops, tg_pen_accent, width, frame.area.y - ops.sized(8), "Sorvane");
    paint_code(ops, frame);
    std::int32_t baseline = frame.area.bottom() + line + ops.sized(6);
    const std::int32_t gap = ops.sized(2);
    for (const char* const step :
         {tg_str(30, "1. Open Telegram on your phone"), tg_str(31, "2. Settings > Devices > Link Desktop Device"),
          tg_str(32, "3. Point the phone at this code")}) {
        tg_gui_draw_centered(ops, tg_pen_text, width, baseline, step);
        baseline += line + gap;
    }
    baseline += 2 * gap;
    const std::string_view hint = state.login.hint;
    // With a hint, the status moves up in a dim colour and the hint takes the accented line;
    // otherwise the status stands there itself.
    if (!hint.empty()) {
        tg_gui_draw_centered(ops, tg_pen_dim, width, baseline, state.status);
        baseline += line + gap;
    }
    tg_gui_draw_centered(ops, tg_pen_accent, width, baseline, hint.empty() ? state.status.view() : hint);
    tg_gui_draw_centered(ops, tg_pen_dim, width, baseline + line + ops.sized(6),
                         tg_str(33, "P: log in with your phone number   ESC quits"));
}

// --- parts ---

// Whether parts of the chat view can be painted by themselves: nothing lies over them.
bool is_bare_chat(const tg_gui_state& state, tg_gui_draw_ops& ops)
{
    return state.mode == tg_gui_mode::chat && !state.menu.open && has_size(ops);
}

}  // namespace

void tg_gui_paint(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (!has_size(ops))
        return;
    if (state.mode == tg_gui_mode::chat) {
        paint_chat(state, ops);
    } else {
        trail("login paint: clear");
        // The login views fill only parts of the window, so the whole page is cleared first.
        ops.fill_rect(tg_pen_page, {0, 0, ops.width(), ops.height()});
        state.mode == tg_gui_mode::qr ? paint_qr(state, ops) : paint_login(state, ops);
    }
    // Not reached in a window without size, so the trail waits for a paint that really draws.
    tg_gui_paint_trail_off();
}

void tg_gui_paint_trail_off()
{
    leaves_trail = false;
}

std::optional<tg_gui_rect> tg_gui_paint_status_bar(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    return is_bare_chat(state, ops) ? std::optional(paint_status_strip(state, ops)) : std::nullopt;
}

std::optional<tg_gui_rect> tg_gui_paint_context_menu_area(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (state.mode != tg_gui_mode::chat || !state.menu.open || !has_size(ops))
        return std::nullopt;
    // The menu can be painted over itself, as its frame and box are filled anew; the area returned
    // includes the frame.
    tg_gui_paint_context_menu(state, ops);
    return tg_gui_context_box(state, ops).widened(1);
}

std::optional<tg_gui_rect> tg_gui_paint_header_area(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    // The header is measured only when there is a size; otherwise the 0 goes unused, since
    // is_bare_chat refuses below.
    const std::int32_t height = has_size(ops) ? tg_gui_header_height(ops) : 0;
    // These can be open without a menu, so is_bare_chat doesn't know of them, and painting the
    // header would go over them.
    const bool is_covered = state.emoji.open || state.mentions.open || state.settings.shown;
    if (!is_bare_chat(state, ops) || is_covered || ops.height() < height)
        return std::nullopt;
    const std::int32_t sidebar = tg_gui_sidebar_w(ops);
    const tg_gui_rect area{sidebar, 0, ops.width() - sidebar, height};
    const tg_gui_column column = tg_gui_transcript_column(state, ops, sidebar);
    // The page is cleared over the full width beside the sidebar, while the header itself keeps to
    // the transcript's column.
    ops.fill_rect(tg_pen_page, area);
    tg_gui_paint_header(state, ops, {column.x, 0, column.width, height});
    return area;
}

std::optional<tg_gui_rect> tg_gui_paint_sidebar_area(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (!is_bare_chat(state, ops))
        return std::nullopt;
    const tg_gui_rect area{0, 0, tg_gui_sidebar_w(ops), ops.height() - tg_gui_status_h(ops)};
    tg_gui_paint_sidebar(state, ops, area.width, area.height);
    return area;
}

void tg_gui_paint_caret(tg_gui_state& state, tg_gui_draw_ops& ops)
{
    if (!has_size(ops) || state.mode == tg_gui_mode::qr)
        return;
    // The login steps have a single input, whose box is painted whole, so the old caret goes with
    // it.
    if (state.mode != tg_gui_mode::chat) {
        paint_login_input(state, ops);
        return;
    }
    if (state.keys == tg_gui_keys::search_box)
        tg_gui_paint_search_box(state, ops);
    else
        tg_gui_paint_input_row(state, ops);
    // An open menu may lie over the row just painted and is put back on top; when closed, this
    // does nothing.
    tg_gui_paint_context_menu(state, ops);
}

tg_gui_rect tg_gui_login_input_rect(tg_gui_draw_ops& ops)
{
    const std::int32_t width = ops.width();
    const std::int32_t margins = ops.sized(40);
    // With sizes unscaled, a window of 640 gives a box of 280 at x 180. One of 70 would leave only
    // 30, less than the margins, so it takes 70 - 8 = 62 at x 4.
    std::int32_t box = std::min(width, ops.sized(320)) - margins;
    if (box < margins)
        box = width > 8 ? width - 8 : width;
    return {width / 2 - box / 2, ops.height() / 2 + ops.sized(4), box, ops.line_height() + ops.sized(8)};
}
