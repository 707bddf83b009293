/*
 * Keeps small RGB pictures of peers and draws them as round avatars, either blended in true
 * colours or as runs of pens. A request finds or frees a place, decodes the picture if that hasn't
 * been done, and gives a pointer that the two drawing functions take. Decoding shares a time
 * budget that begin_paint has to renew, so a paint with many new avatars leaves some for later.
 * Pens are looked up at most once for each kept picture and stay with it.
 */
#include "tg_gui_avatar_drawing.hpp"

#include <algorithm>

#include "tg_avatar.hpp"
#include "tg_avatar_file.hpp"
#include "tg_avatar_store.hpp"
#include "tg_log.hpp"
#include "tg_platform.hpp"

namespace {

using step = tg_gui_avatar::step;

bool find_pens(tg_gui_avatar& avatar, tg_gui_pens& pens)
{
    // Either all pens are there or none, since a failure clears them; so one that isn't empty is
    // complete.
    if (!avatar.pens.empty())
        return true;
    avatar.pens.reserve(avatar.rgb.size() / 3);
    for (auto pixel = avatar.rgb.begin(); pixel != avatar.rgb.end(); pixel += 3) {
        const std::optional<std::int32_t> pen = pens.of_picture({pixel[0], pixel[1], pixel[2]});
        // One colour without a pen gives up the whole picture, as pen_at needs an entry for each
        // pixel.
        if (!pen) {
            avatar.pens.clear();
            return false;
        }
        avatar.pens.push_back(*pen);
    }
    return true;
}

// The tiny one that came with the name.
bool load_thumbnail(std::uint64_t peer_id, tg_image_out target)
{
    // Asked only after tg_avatar_load has found nothing, so it never replaces a better picture.
    const tg_profile_photo* const photo = tg_mtproto_avatar_lookup(peer_id);
    return photo != nullptr && tg_avatar_decode_stripped(photo->stripped, target);
}

}  // namespace

void tg_gui_avatars::begin_paint()
{
    // Without this the time would stay spent, and after the first 300 ms no further avatar would
    // ever be made.
    time_spent_ = 0;
    asked_ = 0;
    are_waiting_ = false;
}

void tg_gui_avatars::forget(std::uint64_t peer_id)
{
    // The emptied place has the id 0 again, by which place_for knows a free one.
    if (const auto found = std::ranges::find(avatars_, peer_id, &tg_gui_avatar::peer_id); found != avatars_.end())
        *found = {};
}

tg_gui_avatar& tg_gui_avatars::place_for(std::uint64_t peer_id)
{
    // First the peer's own place, then a free one, then the next in turn, however lately that was
    // used. A pointer from `get` therefore holds only until its place is given to another peer.
    auto* place = std::ranges::find(avatars_, peer_id, &tg_gui_avatar::peer_id);
    if (place != avatars_.end())
        return *place;
    place = std::ranges::find(avatars_, std::uint64_t{0}, &tg_gui_avatar::peer_id);
    if (place == avatars_.end())
        place = &avatars_[next_++ % avatars_.size()];
    *place = {};
    place->peer_id = peer_id;
    return *place;
}

void tg_gui_avatars::make(tg_gui_avatar& avatar, tg_gui_pens& pens)
{
    constexpr int most_lines = 32;
    // Noted for failures: `get` tries again only when the store's number has changed since.
    avatar.generation = tg_mtproto_avatar_store_generation();
    avatar.rgb.resize(static_cast<std::size_t>(tg_gui_avatar_size.bytes()));
    const tg_image_out target{avatar.rgb, tg_gui_avatar_size};
    const std::int64_t start = tg_platform_milliseconds();
    const tg_bytes_in jpeg = tg_avatar_read(avatar.peer_id);
    const std::int64_t read = tg_platform_milliseconds();
    const tg_avatar_source source = tg_avatar_load(avatar.peer_id, jpeg, target);
    const bool is_there = source != tg_avatar_source::none || load_thumbnail(avatar.peer_id, target);
    const std::int64_t decoded = tg_platform_milliseconds();
    // Where colours are few, nothing but pens will do.
    avatar.state = is_there && (pens.is_deep() || find_pens(avatar, pens)) ? step::made : step::failed;
    const std::int64_t end = tg_platform_milliseconds();
    time_spent_ += end - start;
    // The log gets at most 32 of these lines; begin_paint doesn't start their count anew.
    if (!is_there || !tg_gui_log_is_enabled() || lines_ == most_lines)
        return;
    ++lines_;
    // The source is the index, so the order has to follow tg_avatar_source. `none` with a picture
    // present means that load_thumbnail made it.
    constexpr std::array<std::string_view, 3> names{"thumb", "disk", "jpeg"};
    tg_gui_log("avatar: %s read %lu ms, decode %lu ms, pens %lu ms", names[static_cast<std::size_t>(source)],
               read - start, decoded - read, end - decoded);
}

tg_gui_avatar* tg_gui_avatars::get(std::uint64_t peer_id, tg_gui_pens& pens)
{
    constexpr std::int64_t longest = 300;
    if (peer_id == 0)
        return nullptr;
    ++asked_;
    tg_gui_avatar& avatar = place_for(peer_id);
    // A failed avatar otherwise stays failed, which saves decoding it in vain at each paint.
    if (avatar.state == step::failed && avatar.generation != tg_mtproto_avatar_store_generation())
        avatar.state = step::unmade;
    if (avatar.state == step::unmade) {
        // Looked at before the work, not during it: with 290 ms spent another avatar is still
        // begun, and if that takes 50 ms, the next one waits. It stays unmade, so a later paint
        // takes it up.
        if (time_spent_ >= longest) {
            are_waiting_ = true;
            return nullptr;
        }
        make(avatar, pens);
    }
    return avatar.state == step::made ? &avatar : nullptr;
}

bool tg_gui_avatar_draw_rgb(tg_gui_true_colour& true_colour, tg_gui_target& target, bool is_window,
                            const tg_gui_avatar& avatar, const tg_gui_rect& box)
{
    constexpr std::int32_t most_columns = 256;
    constexpr std::int32_t most_rows = 16;
    // Static, so its 12288 bytes don't burden the stack; two calls must not run at once.
    static std::array<std::uint8_t, std::size_t{3} * most_columns * most_rows> room;
    const tg_gui_rect seen = target.whole().meeting(box);
    // Nothing to be seen counts as done, or the caller would go on to draw it by pens.
    if (seen.is_empty())
        return true;
    if (seen.width > most_columns || !true_colour.works(target, is_window, seen.x, seen.y))
        return false;
    for (std::int32_t top = seen.y; top < seen.bottom(); top += most_rows) {
        // The last band is cut to what is left: 40 rows go as 16, 16 and 8.
        const tg_gui_rect band = seen.meeting({seen.x, top, seen.width, most_rows});
        const tg_bytes_out pixels =
            std::span(room).first(static_cast<std::size_t>(tg_image_size{band.width, band.height}.bytes()));
        // The ground is read first because each pixel is worked out from what lies there already.
        // After a failure the bands above stay drawn, and the caller draws the whole by pens.
        if (!tg_gui_true_colour::read_pixels(target, band, pixels))
            return false;
        std::uint8_t* at = pixels.data();
        for (std::int32_t y = band.y; y < band.bottom(); ++y)
            for (std::int32_t x = band.x; x < band.right(); ++x, at += 3) {
                tg_rgb pixel{at[0], at[1], at[2]};
                // Counted from the box, not from its visible part, so an avatar cut off by the
                // edge keeps its scale and shape.
                tg_gui_rgb_avatar_pixel(avatar.picture(), {box.width, box.height}, x - box.x, y - box.y, pixel);
                at[0] = pixel.red;
                at[1] = pixel.green;
                at[2] = pixel.blue;
            }
        if (!tg_gui_true_colour::write_pixels(target, band, pixels))
            return false;
    }
    return true;
}

bool tg_gui_avatar_draw_pens(tg_gui_pens& pens, const tg_gui_target& target, tg_gui_avatar& avatar,
                             const tg_gui_rect& box)
{
    // On deep screens the pens are found only here, at the first drawing that needs them.
    if (!find_pens(avatar, pens))
        return false;
    // Takes the nearest pixel without mixing: in a box half as wide as the picture, column 5 shows
    // the picture's column 10. The offset counts three bytes a pixel, the pens one entry.
    const auto pen_at = [&](std::int32_t column, std::int32_t row) {
        const tg_image_size size = tg_gui_avatar_size;
        return avatar.pens[size.offset_of(column * size.width / box.width, row * size.height / box.height) / 3];
    };
    for (std::int32_t row = 0; row < box.height; ++row) {
        // The same inset on both sides of each row makes the shape round; the ground outside it
        // isn't touched.
        const std::int32_t inset = tg_gui_round_inset(box.height, row);
        const std::int32_t end = box.width - inset;
        for (std::int32_t from = inset, to = from; from < end; from = to) {
            const std::int32_t pen = pen_at(from, row);
            // Neighbours with the same pen become one fill: the pens 4 4 4 7 7 take two calls
            // instead of five. The first pixel always matches itself, so each run moves on.
            while (to < end && pen_at(to, row) == pen)
                ++to;
            SetAPen(target.port, pen);
            RectFill(target.port, target.x + box.x + from, target.y + box.y + row, target.x + box.x + to - 1,
                     target.y + box.y + row);
        }
    }
    return true;
}
