/*
 * Obtains pens from the screen's colour map and remembers which colour each stands for. The
 * painter's colours get theirs in the constructor, while blends and picture colours get theirs
 * when first asked for, up to a limit for each kind. Whatever is obtained passes through hold(),
 * and the destructor gives it back, so the colour map has to live longer than this object.
 */
#include "tg_gui_pens.hpp"

#include <algorithm>

#include "tg_avatar_tint.hpp"
#include "tg_gui_amiga_colours.hpp"

namespace {

// Towards the ground where a component doesn't divide evenly.
std::uint32_t mixed(std::uint32_t colour, std::uint32_t ground, int quarters)
{
    std::uint32_t mix = 0;
    for (const int shift : {0, 8, 16}) {
        const auto to = static_cast<std::int32_t>(colour >> shift & 0xFF);
        const auto from = static_cast<std::int32_t>(ground >> shift & 0xFF);
        // A quarter of the way from 100 to 200 is 125. From 255 to 0 it is 255 - 63 = 192, as the
        // division cuts off towards zero.
        mix |= static_cast<std::uint32_t>(from + (to - from) * quarters / 4) << shift;
    }
    return mix;
}

// What a screen of this kind can spare for pictures, and how far colours may be apart that share a pen.
struct pool_limits {
    std::size_t most_pens;
    std::uint32_t near_enough;
};
constexpr pool_limits limits(bool is_deep)
{
    return is_deep ? pool_limits{160, 48} : pool_limits{48, 192};
}

}  // namespace

tg_gui_pens::tg_gui_pens(ColorMap* colours, std::uint32_t depth) : colours_(colours), depth_(depth)
{
    obtain_roles();
}

tg_gui_pens::~tg_gui_pens()
{
    // One pen can be in the list several times, since different colours may be given the same one.
    // Each entry is a use of its own and needs its own release.
    for (const std::int32_t pen : held_)
        ReleasePen(colours_, pen);
}

std::int32_t tg_gui_pens::hold(std::int32_t pen)
{
    // A negative number means that no pen was obtained, and it must not reach ReleasePen.
    if (pen >= 0)
        held_.push_back(pen);
    return pen;
}

void tg_gui_pens::obtain_roles()
{
    // Every screen has these two, which can be told apart.
    constexpr std::int32_t any_ground = 0;
    constexpr std::int32_t any_ink = 1;
    // The three lists below fill the roles one after another, so their order has to agree with the
    // numbers of the roles. Pens 0 and 1, which stand in for missing ones, aren't held and so
    // aren't released.
    auto role = roles_.begin();
    const BestPenTags tags{.OBP_Precision = is_deep() ? PRECISION_EXACT : PRECISION_IMAGE};
    const auto obtain = [&](std::uint32_t rgb) {
        const std::int32_t pen = hold(tg_gui_amiga_obtain_rgb(colours_, rgb, tags));
        const bool is_ground = role - roles_.begin() <= tg_pen_panel;
        *role++ = pen >= 0 ? pen : is_ground ? any_ground : any_ink;
    };
    std::ranges::for_each(tg_gui_dark_pens, obtain);
    std::ranges::for_each(tg_gui_avatar_rgb, obtain);
    std::ranges::for_each(tg_gui_name_rgb, obtain);
    keep_texts_readable();
}

// With few colours, some texts and marks have that of their ground.
void tg_gui_pens::keep_texts_readable()
{
    const auto keep_visible = [this](std::size_t role) {
        if (roles_[role] == roles_[tg_pen_page] || roles_[role] == roles_[tg_pen_panel])
            roles_[role] = roles_[tg_pen_text];
    };
    // These come before the pairs below, which have to compare the final pens. With page 0 and
    // text 1, an accent that got 0 becomes 1; if the text on it has 1 as well, that then becomes
    // 0.
    for (const std::size_t role : {tg_pen_dim, tg_pen_accent, tg_pen_badge, tg_pen_heading})
        keep_visible(role);
    for (std::size_t i = 0; i < tg_gui_name_rgb.size(); ++i)
        keep_visible(tg_pen_first_sender + i);

    // One of the two takes the page's colour then: the text, unless it stands on other grounds, too.
    const auto keep_apart = [this](std::size_t changed, std::size_t other) {
        if (roles_[changed] == roles_[other])
            roles_[changed] = roles_[tg_pen_page];
    };
    keep_apart(tg_pen_on_accent, tg_pen_accent);
    keep_apart(tg_pen_read, tg_pen_accent);
    keep_apart(tg_pen_on_badge, tg_pen_badge);
    keep_apart(tg_pen_menu_text, tg_pen_menu);
    keep_apart(tg_pen_menu_hover, tg_pen_menu_hover_text);
    keep_apart(tg_pen_selected, tg_pen_text);
    for (std::size_t i = 0; i < tg_gui_avatar_rgb.size(); ++i)
        keep_apart(tg_pen_first_avatar + i, tg_pen_text);
}

std::int32_t tg_gui_pens::of(std::int32_t colour) const
{
    if (colour < 0)
        return roles_[tg_pen_text];
    const auto number = static_cast<std::size_t>(colour);
    // Numbers past the end get the first sender's pen, so every number leads to a valid role.
    return number < roles_.size() ? roles_[number] : roles_[tg_pen_first_sender];
}

std::optional<std::int32_t> tg_gui_pens::blended(std::uint32_t colour, std::uint32_t ground, int quarters)
{
    constexpr std::size_t most_blends = 64;
    if (!is_deep())
        return std::nullopt;
    const std::uint32_t rgb = mixed(colour, ground, quarters);
    const std::optional<tg_avatar_match> nearest = tg_avatar_nearest(tg_gui_rgb(rgb), blends_);
    // An exact match is always used again. Once 64 blends are kept, the nearest has to do, however
    // far off it is.
    if (nearest && (nearest->distance == 0 || blends_.size() == most_blends))
        return blend_pens_[nearest->index];
    const std::int32_t pen = hold(tg_gui_amiga_obtain_rgb(colours_, rgb, {.OBP_Precision = PRECISION_EXACT}));
    if (pen < 0)
        return std::nullopt;
    blends_.push_back(tg_gui_rgb(rgb));
    blend_pens_.push_back(pen);
    return pen;
}

std::optional<std::int32_t> tg_gui_pens::add_to_pool(tg_rgb colour)
{
    // Gives none when the pool is full or the screen has no pen, and the pool is unchanged then.
    // Otherwise both lists grow together, as an index in one is used for the other.
    if (pool_.size() == limits(is_deep()).most_pens)
        return std::nullopt;
    const std::int32_t pen = hold(tg_gui_amiga_obtain_rgb(colours_, tg_gui_rgb(colour)));
    if (pen < 0)
        return std::nullopt;
    pool_.push_back(colour);
    pool_pens_.push_back(pen);
    return pen;
}

// Colours that any picture can use, so that the first one doesn't take all.
void tg_gui_pens::seed_pool()
{
    const auto add_grey = [this](int level) {
        const auto component = static_cast<std::uint8_t>(level);
        add_to_pool({component, component, component});
    };
    const auto add_mixes = [this](std::span<const std::uint8_t> steps) {
        for (const std::uint8_t red : steps)
            for (const std::uint8_t green : steps)
                for (const std::uint8_t blue : steps)
                    add_to_pool({red, green, blue});
    };
    if (!is_deep()) {
        // Six greys and 27 mixes take at most 33 of the 48 places, which leaves 15 for the
        // pictures' own colours.
        for (int level = 0; level <= 255; level += 51)
            add_grey(level);
        // A single sky would take all other pens, and leave none for the sun.
        add_mixes(std::array<std::uint8_t, 3>{32, 128, 224});
        return;
    }
    add_mixes(std::array<std::uint8_t, 4>{0, 85, 170, 255});
    for (int level = 17; level < 255; level += 17)
        if (level % 85 != 0)
            add_grey(level);
}

std::optional<std::int32_t> tg_gui_pens::of_picture(tg_rgb colour)
{
    if (pool_.empty())
        seed_pool();
    const std::optional<tg_avatar_match> nearest = tg_avatar_nearest(colour, pool_);
    // On a deep screen a distance of 48 still shares a pen, while 49 asks for a new one. If that
    // can't be had, the nearest is used after all, so there is no pen only while the pool is
    // empty.
    if (!nearest || nearest->distance > limits(is_deep()).near_enough)
        if (const std::optional<std::int32_t> own = add_to_pool(colour))
            return own;
    return nearest ? std::optional(pool_pens_[nearest->index]) : std::nullopt;
}
