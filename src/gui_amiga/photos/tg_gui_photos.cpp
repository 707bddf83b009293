/*
 * Shares a fixed number of places among the photos of the transcript and decodes them in small
 * portions. begin_paint() empties the lists; each draw() then notes its photo as visible, draws
 * what its place holds, and puts into wanted_ what could be decoded. Between paints, prepare()
 * frees places and shows previews, and decode() works: first for the viewer, then on slots with a
 * pass, and then on the wishes. What draw() noted decides in all of this which photos count as on
 * the screen.
 */
#include "tg_gui_photos.hpp"

#include <algorithm>

#include "tg_photos.hpp"
#include "tg_platform.hpp"

namespace {

// The places beyond these are only for what is on a large screen all at once.
constexpr std::size_t usual_places = 6;

}  // namespace

// The backend gets the address of this object, which stays good because the class can't be copied.
tg_gui_photos::tg_gui_photos(tg_session& session, tg_gui_amiga_backend& backend)
    : decoding(session), session_(session), backend_(backend)
{
    backend.photos = this;
}

// --- places ---

bool tg_gui_photos::is_visible(std::uint64_t photo_id) const
{
    return std::ranges::find(visible_, photo_id) != visible_.end();
}

bool tg_gui_photos::is_shown(std::uint64_t photo_id) const
{
    return is_visible(photo_id) || (viewer.slot != nullptr && viewer.slot->photo_id == photo_id);
}

// A count of uses, not a clock. After 4294967295 the addition wraps to 0, and max() makes 1 of it.
void tg_gui_photos::use(tg_gui_photo_slot& slot)
{
    // 0 stands for never.
    last_use_ = std::max<std::uint32_t>(last_use_ + 1, 1U);
    slot.last_use = last_use_;
}

tg_gui_photo_slot* tg_gui_photos::find(std::uint64_t photo_id)
{
    auto* const slot = std::ranges::find_if(slots_, [=](const auto& each) { return each.holds(photo_id); });
    return slot != slots_.end() ? slot : nullptr;
}

// Null when others on the screen have them all.
const tg_gui_photo_slot* tg_gui_photos::place_for(std::uint64_t photo_id) const
{
    // A photo that has a place keeps it, whatever its state, so it never takes up two.
    const auto* const own = std::ranges::find_if(slots_, [=](const auto& each) { return each.holds(photo_id); });
    if (own != slots_.end())
        return own;
    // A snapshot for the choice, which knows nothing of slots. The index it gives counts from the
    // start of its span, so 2 in the second part means slots_[8].
    std::array<tg_gui_photo_slot_use, std::tuple_size_v<decltype(slots_)>> uses;
    std::ranges::transform(slots_, uses.begin(), [this](const tg_gui_photo_slot& slot) {
        return tg_gui_photo_slot_use{slot.state, is_visible(slot.photo_id), slot.last_use};
    });
    const std::span all(uses);
    // Places from 6 on are looked at only when the first six have none to give, which keeps the
    // number of decoded pictures low on a small screen.
    if (const std::optional<std::size_t> usual = tg_gui_photo_cache_choose_slot(all.first(usual_places)))
        return &slots_[*usual];
    const std::optional<std::size_t> other = tg_gui_photo_cache_choose_slot(all.subspan(usual_places));
    return other ? &slots_[usual_places + *other] : nullptr;
}

tg_gui_photo_slot* tg_gui_photos::claim(std::uint64_t photo_id)
{
    const tg_gui_photo_slot* const place = place_for(photo_id);
    if (place == nullptr)
        return nullptr;
    // place_for() is const for the sake of is_pending(), so its pointer is turned back into an
    // index to get at the slot for writing.
    tg_gui_photo_slot& slot = slots_[static_cast<std::size_t>(place - slots_.data())];
    // What another photo left there goes first. A photo's own place keeps its picture and its
    // pass.
    if (!slot.holds(photo_id))
        decoding.clear(slot);
    use(slot);
    return &slot;
}

void tg_gui_photos::clear()
{
    for (tg_gui_photo_slot& slot : slots_)
        decoding.clear(slot);
    wanted_.clear();
}

void tg_gui_photos::stop()
{
    // For what is on the screen only the unfinished pass ends, and its picture stays. All else
    // gives up its picture, too. With wanted_ empty, nothing new can begin until a paint asks
    // again.
    for (tg_gui_photo_slot& slot : slots_)
        is_visible(slot.photo_id) ? decoding.cancel(slot) : decoding.clear(slot);
    wanted_.clear();
    if (viewer.slot != nullptr)
        decoding.cancel(*viewer.slot);
}

// --- the painter's ---

void tg_gui_photos::begin_paint()
{
    // Filled again by the draws that follow, so photos that have left the screen drop out by
    // themselves.
    visible_.clear();
    wanted_.clear();
}

void tg_gui_photos::offer(const tg_gui_photo& photo)
{
    if (photo.size.is_empty())
        return;
    const auto known = std::ranges::find(wanted_, photo.id, &tg_gui_photo::id);
    // A known wish keeps its turn but takes the new size and box, for the window may have changed
    // since.
    if (known != wanted_.end()) {
        *known = photo;
        return;
    }
    // The list is full at 24 then, and the oldest wish makes room for the newest.
    if (wanted_.size() == most_photos)
        wanted_.erase(wanted_.begin());
    wanted_.push_back(photo);
}

bool tg_gui_photos::draw(std::uint64_t photo_id, tg_image_size size, const tg_gui_rect& box, const tg_gui_rect& clip)
{
    if (!is_visible(photo_id) && visible_.size() < most_photos)
        visible_.push_back(photo_id);
    tg_gui_photo_slot* const slot = find(photo_id);
    // Asking takes a look at files, and a whole paint has many photos.
    const bool has_all = slot != nullptr && (!slot->is_preview || slot->pass != nullptr);
    // Only a missing slot, or a preview without a pass, makes the session look. A failed slot
    // isn't asked about here; prepare() does that.
    const tg_photo_there there =
        has_all ? tg_photo_there::nothing : tg_gui_session_request_inline_photo(session_, photo_id);
    // A thumbnail helps only where there is nothing yet, while the photo itself is wanted over a
    // preview, too.
    if (there == tg_photo_there::photo || (there == tg_photo_there::thumbnail && slot == nullptr))
        offer({photo_id, size, {box.width, box.height}});
    if (slot == nullptr)
        return false;
    use(*slot);
    return tg_gui_photo_draw_slot(*slot, backend_, box, clip);
}

// --- the loop's ---

bool tg_gui_photos::prepare()
{
    bool has_changed = false;
    // The extra places are given up as soon as their photos leave the screen. The first six keep
    // theirs, for scrolling back.
    for (tg_gui_photo_slot& slot : std::span(slots_).subspan(usual_places))
        if (slot.state != tg_gui_photo_slot_state::free && !is_visible(slot.photo_id))
            decoding.clear(slot);
    for (const std::uint64_t id : visible_) {
        tg_gui_photo_slot* const slot = find(id);
        if (slot != nullptr && slot->state != tg_gui_photo_slot_state::failed && !slot->is_preview)
            continue;
        const tg_photo_there there = tg_gui_session_request_inline_photo(session_, id);
        // A smaller size has come of one that couldn't be decoded.
        if (slot != nullptr && slot->state == tg_gui_photo_slot_state::failed && there == tg_photo_there::photo) {
            // With the failed slot emptied, draw() no longer takes the photo for settled and can
            // offer it again. That needs a paint, hence the change.
            decoding.clear(*slot);
            has_changed = true;
        }
    }
    // Wishes are neither given a place nor previewed during a resize, but stay in the list.
    if (backend_.resizing)
        return has_changed;
    // Nothing is taken off the list here: the wish stays for begin_next(), which decodes the photo
    // itself.
    for (const tg_gui_photo& photo : wanted_) {
        tg_gui_photo_slot* const slot = claim(photo.id);
        if (slot != nullptr && decoding.preview(*slot, photo, tg_photo_use::transcript, backend_))
            has_changed = true;
    }
    return has_changed;
}

// A wish counts only when there is a place for it, or else the loop would be told of work that
// begin_next() can't begin.
bool tg_gui_photos::is_pending() const
{
    return (viewer.slot != nullptr && decoding.has_work(*viewer.slot, *viewer.backend)) ||
           std::ranges::any_of(slots_, [this](const auto& slot) { return decoding.has_work(slot, backend_); }) ||
           std::ranges::any_of(wanted_, [this](const auto& photo) { return place_for(photo.id) != nullptr; });
}

// The one that was begun; then what comes first on the screen, and then what wasn't used for the longest time.
tg_gui_photo_slot* tg_gui_photos::next_slot()
{
    // Lower is sooner, and false comes before true, so the slot whose turn it is wins. With three
    // visible photos the next part is 0, 1 or 2, and 3 for all others, among which the lowest
    // last_use decides.
    const auto rank = [this](const tg_gui_photo_slot& slot) {
        return std::tuple(&slot != decoding.whose_turn(), std::ranges::find(visible_, slot.photo_id) - visible_.begin(),
                          slot.last_use);
    };
    tg_gui_photo_slot* next = nullptr;
    for (tg_gui_photo_slot& slot : slots_)
        if (decoding.has_work(slot, backend_) && (next == nullptr || rank(slot) < rank(*next)))
            next = &slot;
    return next;
}

bool tg_gui_photos::begin_next()
{
    const auto next = std::ranges::find_if(wanted_, [this](const auto& each) { return place_for(each.id) != nullptr; });
    if (next == wanted_.end())
        return false;
    // A copy, since erasing destroys the element. claim() can't give null below, because a place
    // for this photo was found just before.
    const tg_gui_photo photo = *next;
    wanted_.erase(next);
    const bool has_begun =
        decoding.begin(*claim(photo.id), photo, tg_photo_use::transcript, backend_) != tg_gui_photo_begun::not_now;
    // What can't begin now goes to the end of the list, and false ends this round. One that can
    // never begin counts as begun and isn't offered again.
    if (!has_begun)
        offer(photo);
    return has_begun;
}

// False when nothing is left to do.
bool tg_gui_photos::decode_once(bool& has_changed)
{
    if (viewer.slot != nullptr && decoding.has_work(*viewer.slot, *viewer.backend) &&
        decoding.take_turn(*viewer.slot)) {
        // The step stands before the ||, so it is done even when the flag is already set. The
        // result is kept for the viewer's own step() and doesn't make the transcript paint.
        viewer.has_changed = decoding.step(*viewer.slot, *viewer.backend) || viewer.has_changed;
        return true;
    }
    // A resize of the chat window holds up only the transcript; the viewer has had its turn above.
    if (backend_.resizing)
        return false;
    tg_gui_photo_slot* const slot = next_slot();
    if (slot == nullptr)
        return begin_next();
    has_changed = decoding.step(*slot, backend_) || has_changed;
    return true;
}

// Ends after 32 steps, after 120 milliseconds, on input, or when nothing is left. Input and time
// are looked at between steps only, so a long step can go beyond the limit.
bool tg_gui_photos::decode(const std::function<bool()>& has_input)
{
    constexpr int most_steps = 32;
    constexpr std::int64_t moment = 120;
    const std::int64_t start = tg_platform_milliseconds();
    bool has_changed = false;
    for (int i = 0; i < most_steps && !has_input() && tg_platform_milliseconds() - start < moment; ++i)
        if (!decode_once(has_changed))
            break;
    return has_changed;
}
