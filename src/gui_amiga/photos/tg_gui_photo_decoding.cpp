/*
 * Turns one photo at a time into an RGB picture, slice by slice. `begin` takes the turn and opens
 * the decoded picture that was kept, or else the photo's own file; `step` then reads or decodes a
 * slice until `end_pass` marks the picture as whole. After that `map_more` finds pens, unless the
 * screen has true colours, and `finish_pass` shows the picture and starts a finer pass or ends the
 * work. The slot holds all of this between the steps, while the gate knows whose turn it is;
 * `cancel` and `clear` destroy the pass and give the turn back.
 */
#include "tg_gui_photo_decoding.hpp"

#include <algorithm>
#include <new>
#include <utility>

#include "tg_file.hpp"
#include "tg_file_length.hpp"
#include "tg_gui_amiga_colours.hpp"
#include "tg_image_canonical.hpp"
#include "tg_image_dt.hpp"
#include "tg_log.hpp"
#include "tg_photos.hpp"
#include "tg_platform.hpp"

namespace {

// What each use of a photo needs, and what it may cost.
struct use_row {
    std::string_view name;  // in the log
    int longest_side;       // of its picture
    // Taken as it stands, while the other two sides go through `sized` and grow with the letters.
    int longest_preview;
    int longest_decoded;  // of what the JPEG is reduced to
    std::size_t largest_file;
};
// The number of the use is the index, so the rows must stay in the order of `tg_photo_use`.
constexpr std::array use_rows{
    use_row{"", 448, 192, 768, 1048576},
    use_row{"viewer ", 768, 768, 1024, 2097152},
    use_row{"viewer ", 2048, 768, 4096, 16777216},
};

const use_row& row_of(const tg_gui_photo_slot& slot)
{
    // A number beyond the table gets the last row.
    return use_rows[std::min(static_cast<std::size_t>(slot.use), use_rows.size() - 1)];
}

// Photos grow with the window's letters.
int sized(int side, tg_gui_amiga_backend& backend)
{
    // The same bound as in `fit` and `size_in_pens`. A side that would grow from 2048 to 5000 ends
    // at 4096.
    constexpr int most = 4096;
    return std::min(backend.sized(side), most);
}

// Nothing when it ends too early.
std::vector<std::uint8_t> read(std::FILE* file, std::size_t size)
{
    // An empty result means failure, so callers rule out a size of 0 first. Lack of memory is
    // thrown instead.
    std::vector<std::uint8_t> bytes(size);
    if (std::fread(bytes.data(), 1, size, file) != size)
        bytes.clear();
    return bytes;
}

bool is_webp(tg_bytes_in file)
{
    // Bytes 0 to 3 and 8 to 11 are compared; the four between them hold a length and may be
    // anything. A file of fewer than 12 bytes fails the size test.
    const std::string_view begin(reinterpret_cast<const char*>(file.data()), std::min<std::size_t>(file.size(), 12));
    return begin.size() == 12 && begin.starts_with("RIFF") && begin.ends_with("WEBP");
}

std::shared_ptr<tg_gui_picture> make_picture(tg_image_size size)
{
    return std::make_shared<tg_gui_picture>(std::vector<std::uint8_t>(static_cast<std::size_t>(size.bytes())), size);
}

// The picture in the size in which it is shown, smaller or larger. That is done once, and not in each paint.
const tg_gui_shared_picture& fit(tg_gui_photo_slot& slot, const tg_gui_shared_picture& picture, tg_image_size size)
try {
    // One scaled picture is remembered, by its source and its size. The result refers to the
    // argument or into the slot, so it must be used before the next call or a `clear`.
    constexpr int longest = 4096;
    tg_gui_fitted_picture& fitted = slot.fitted;
    if (fitted.from == picture && fitted.picture->size == size)
        return fitted.picture;
    // The old one goes before the new one is made, so that memory needn't hold both.
    fitted = {};
    if (size == picture->size || size.is_empty() || !size.fits(longest))
        return picture;
    const std::shared_ptr<tg_gui_picture> made = make_picture(size);
    if (!tg_image_scale_rgb({picture->rgb, picture->size}, {made->rgb, size}))
        return picture;
    fitted = {picture, made};
    return fitted.picture;
} catch (const std::bad_alloc&) {
    return picture;
}

// Without a scale the decoder chooses one itself, and `pass.scale` takes over what it chose. Later
// steps hand it no more than a budget, so the JPEG and the picture stay in the pass while it
// works.
bool begin_decoder(tg_gui_photo_pass& pass, std::optional<int> scale, bool is_smooth, tg_jpeg_status& status)
{
    const tg_image_jpeg_choice choice{pass.longest_decoded, scale, is_smooth};
    tg_gui_picture& picture = *pass.picture;
    pass.decoder = tg_image_jpeg_decoder_begin(pass.jpeg, {picture.rgb, picture.size}, choice, status);
    if (pass.decoder == nullptr)
        return false;
    pass.scale = pass.decoder->scale;
    return true;
}

// The first pass shows an eighth of the photo, unless that would be nothing at all.
bool begin_first_pass(tg_gui_photo_pass& pass, tg_jpeg_status& status)
{
    // This decoder is begun to learn the finest scale that is worth while. It is used as it is
    // when no coarser pass comes first, and replaced otherwise.
    if (!begin_decoder(pass, {}, true, status))
        return false;
    pass.finest_scale = pass.scale;
    return pass.scale == tg_jpeg_largest_scale || pass.decoder->jpeg.size_at(tg_jpeg_largest_scale).is_empty() ||
           begin_decoder(pass, tg_jpeg_largest_scale, false, status);
}

// Then a quarter, and then all that the picture can show.
std::optional<int> next_scale(const tg_gui_photo_pass& pass)
{
    constexpr int second = 2;
    // A scale counts halvings, so 3 is an eighth. With a finest scale of 0 the passes are 3, 2, 0;
    // with 1 they are 3, 2, 1; with 2 they are 3, 2. A photo that began at its finest scale has no
    // further pass.
    if (pass.finest_scale >= pass.scale)
        return std::nullopt;
    return pass.scale == tg_jpeg_largest_scale ? std::max(pass.finest_scale, second) : pass.finest_scale;
}

// As large as it is shown, unless nobody knows or that is beyond reason.
tg_image_size size_in_pens(const tg_gui_photo_slot& slot, const tg_gui_picture& picture)
{
    // `needs_pens` and `map_more` must both get their size from here. If they differed, finished
    // pens would still count as wrong and the work would not end.
    constexpr int longest = 4096;
    return slot.box.is_empty() || !slot.box.fits(longest) ? picture.size : slot.box;
}

// The window may have been resized, or have lost its true colours.
bool needs_pens(const tg_gui_photo_slot& slot, const tg_gui_amiga_backend& backend)
{
    // This is about the picture that is shown. The one in the pass gets its pens once it is whole.
    return slot.picture != nullptr && !backend.has_true_colours() &&
           (slot.pens == nullptr || slot.pens->size() != size_in_pens(slot, *slot.picture));
}

// All of its picture is there, and what was begun of pens is for another one.
void end_pass(tg_gui_photo_slot& slot)
{
    // From now on `next_effort` chooses mapping. The begun pens must go even if their size is
    // right, because `map_more` compares nothing but the size and would add rows of this picture
    // to rows of the last.
    slot.pass->is_whole = true;
    slot.next_pens.reset();
}

}  // namespace

// --- whose turn it is ---

bool tg_gui_photo_decoding::take_turn(const tg_gui_photo_slot& slot)
{
    // The gate knows the slot by its address, so a slot must not move while it has the turn.
    return tg_gui_photo_decode_gate_acquire(
        gate_, {&slot, slot.photo_id, slot.use == tg_photo_use::transcript ? std::uint32_t{0} : std::uint32_t{1}});
}

void tg_gui_photo_decoding::cancel(tg_gui_photo_slot& slot)
{
    // With nothing to show, the slot becomes blank again, its photo and use included. Callers that
    // need those afterwards take them out first.
    if (slot.picture == nullptr) {
        clear(slot);
        return;
    }
    slot.pass.reset();
    slot.next_pens.reset();
    slot.state = tg_gui_photo_slot_state::ready;
    end_turn(slot);
}

void tg_gui_photo_decoding::clear(tg_gui_photo_slot& slot)
{
    end_turn(slot);
    slot = {};
}

// --- its file ---

void tg_gui_photo_decoding::remove_file(const char* path)
{
    // The front hears of files that go here and of those that come in `keep`.
    tg_file_remove(path);
    session_.front.on_photo_file(path);
}

tg_gui_photo_begun tg_gui_photo_decoding::begin(tg_gui_photo_slot& slot, const tg_gui_photo& photo, tg_photo_use use,
                                                tg_gui_amiga_backend& backend)
{
    using enum tg_gui_photo_begun;
    // Checked before anything is written to the slot. One that has the turn just for its pens may
    // begin.
    if (slot.pass != nullptr || (gate_.owner.slot != nullptr && gate_.owner.slot != &slot))
        return not_now;
    slot.photo_id = photo.id;
    slot.use = use;
    slot.box = photo.box;
    const tg_image_size size = tg_image_canonical_size(photo.size, sized(row_of(slot).longest_side, backend));
    // The turn is asked for last, so a photo without a usable size leaves the gate as it was.
    if (size.is_empty() || !take_turn(slot)) {
        tg_gui_log("photo: %sdecode fail geometry", row_of(slot).name);
        return never;
    }
    // Stays like this when memory runs out, so that the photo is tried again and not given up.
    tg_gui_photo_begun begun = not_now;
    try {
        begun = open_decoded(slot, size) ? yes : open_photo(slot, size, backend);
    } catch (const std::bad_alloc&) {
        tg_gui_log("photo: %sdecode wait (no memory)", row_of(slot).name);
    }
    if (begun == yes) {
        slot.state = tg_gui_photo_slot_state::working;
        return yes;
    }
    // The state is left alone here, since `reject` may have set it to failed.
    slot.pass.reset();
    end_turn(slot);
    return begun;
}

// What an earlier decoding left.
bool tg_gui_photo_decoding::open_decoded(tg_gui_photo_slot& slot, tg_image_size size)
{
    const tg_picture_path path = tg_gui_session_photo_canonical_cache_path(slot.photo_id, slot.use);
    tg_open_file file = tg_file_fopen_read(path.c_str());
    if (file == nullptr)
        return false;
    // A file that doesn't pass for this size is removed, and `begin` goes on with the photo
    // itself.
    if (!tg_image_canonical_cache_prepare(file.get(), size)) {
        file.reset();
        remove_file(path.c_str());
        tg_gui_log("photo: stale canonical cache removed");
        return false;
    }
    // A pass with a file has no decoder. By the file `next_effort` knows that it has to read, and
    // `finish_pass` that the picture needn't be kept again. Reading goes on where the check above
    // left the file, so nothing may seek in between.
    slot.pass = std::make_unique<tg_gui_photo_pass>();
    slot.pass->picture = make_picture(size);
    slot.pass->file = std::move(file);
    tg_gui_log("photo: %scanonical cache load begin", row_of(slot).name);
    return true;
}

tg_gui_photo_begun tg_gui_photo_decoding::open_photo(tg_gui_photo_slot& slot, tg_image_size size,
                                                     tg_gui_amiga_backend& backend)
{
    using enum tg_gui_photo_begun;
    const use_row& row = row_of(slot);
    const tg_picture_path path = tg_gui_session_photo_cache_path(slot.photo_id, slot.use);
    tg_open_file file = tg_file_fopen_read(path.c_str());
    if (file == nullptr) {
        tg_gui_log("photo: %sdecode wait cache missing", row.name);
        return not_there;
    }
    // An unknown length counts as 0 and is refused like an empty file. With a limit of 1048576, a
    // file of just that many bytes is still read.
    const std::size_t length = tg_file_length(file.get()).value_or(0);
    const bool is_usable = length != 0 && length <= row.largest_file;
    slot.pass = std::make_unique<tg_gui_photo_pass>();
    if (is_usable)
        slot.pass->jpeg = read(file.get(), length);
    // An open one can't be removed.
    file.reset();
    if (!is_usable) {
        // Whatever broke it, the photo itself is still to be had.
        tg_gui_log("photo: %sdecode fail cache size", row.name);
        // -1 stands for failures outside the JPEG decoder, whose own status is the code further
        // down.
        reject(slot, -1);
        return never;
    }
    // The length was fine but the bytes didn't come, so the file stays and another try is allowed.
    if (slot.pass->jpeg.empty()) {
        tg_gui_log("photo: %sdecode wait cache read", row.name);
        return not_now;
    }
    if (slot.use == tg_photo_use::transcript && is_webp(slot.pass->jpeg)) {
        // The converted sticker is read back from its new file in steps, like any kept picture.
        // `open_decoded` puts a new pass in place of this one, which frees the bytes of the WebP.
        if (convert_sticker(slot, path.c_str(), size) && open_decoded(slot, size))
            return yes;
        reject(slot, -1);
        return never;
    }
    slot.pass->picture = make_picture(size);
    // Must be set before the first pass begins, because `begin_decoder` hands it to the decoder.
    slot.pass->longest_decoded = sized(row.longest_decoded, backend);
    tg_jpeg_status status = tg_jpeg_status::ok;
    if (begin_first_pass(*slot.pass, status)) {
        tg_gui_log("photo: %sdecode begin %dx%d at 1/%d", row.name, size.width, size.height, 1 << slot.pass->scale);
        return yes;
    }
    // Thrown so that `begin` answers `not_now`. `reject` would blame the photo and might mark it
    // as failed.
    if (status == tg_jpeg_status::no_memory)
        throw std::bad_alloc();
    reject(slot, static_cast<int>(status));
    return never;
}

// The session may know a smaller size of it.
void tg_gui_photo_decoding::reject(tg_gui_photo_slot& slot, int code)
{
    tg_gui_log("photo: %sdecode fail rc=%d", row_of(slot).name, code);
    // Copied because `clear` wipes the slot. They are put back, so that a failed slot still tells
    // which photo it was for.
    const std::uint64_t id = slot.photo_id;
    const tg_photo_use use = slot.use;
    // A preview stays on the screen when its photo fails. Otherwise the slot is emptied and marked
    // as failed.
    if (slot.is_preview) {
        cancel(slot);
    } else {
        clear(slot);
        slot.photo_id = id;
        slot.use = use;
        slot.state = tg_gui_photo_slot_state::failed;
    }
    tg_gui_session_photo_decode_failed(session_, id, use);
}

// --- its next picture ---

bool tg_gui_photo_decoding::has_work(const tg_gui_photo_slot& slot, const tg_gui_amiga_backend& backend) const
{
    // Pens that were begun for another size have the turn, and give it back at their end.
    return slot.pass != nullptr || slot.next_pens != nullptr || needs_pens(slot, backend);
}

tg_gui_photo_decoding::effort tg_gui_photo_decoding::next_effort(const tg_gui_photo_slot& slot,
                                                                 const tg_gui_amiga_backend& backend) const
{
    // Pens for what is shown come before more decoding, so after a resize the window gets its
    // picture back first. Without a pass, pens are all that `has_work` can have meant.
    if (slot.pass == nullptr || slot.pass->is_whole || needs_pens(slot, backend))
        return mapping;
    return slot.pass->file != nullptr ? reading : decoding;
}

bool tg_gui_photo_decoding::step(tg_gui_photo_slot& slot, tg_gui_amiga_backend& backend)
{
    // In the order of `effort`, like `paces_`.
    constexpr std::array<std::string_view, 3> names{"decode", "cache", "replay"};
    // `begin` has taken the turn for a pass, but a slot that merely needs new pens takes it here.
    if (!has_work(slot, backend) || !take_turn(slot))
        return false;
    slot.state = tg_gui_photo_slot_state::working;
    const std::int64_t start = tg_platform_milliseconds();
    const effort what = next_effort(slot, backend);
    bool has_changed = false;
    try {
        has_changed = what == mapping ? map_more(slot, backend) : what == reading ? read_more(slot) : decode_more(slot);
    } catch (const std::bad_alloc&) {
        // The pass and the turn stay with the slot, so the next step tries the same again.
        tg_gui_log("photo: pen map wait (no memory)");
    }
    const auto taken = static_cast<std::uint32_t>(tg_platform_milliseconds() - start);
    // Blocks, bytes and rows cost different times, so each effort has a budget of its own that
    // follows how long its slices took.
    if (tg_gui_photo_pace_observe(paces_[what], taken))
        tg_gui_log("photo: pace %s budget %lu (slice %lums)", names[what], paces_[what].budget, taken);
    return has_changed;
}

bool tg_gui_photo_decoding::read_more(tg_gui_photo_slot& slot)
{
    tg_gui_photo_pass& pass = *slot.pass;
    const tg_bytes_out rest = tg_bytes_out(pass.picture->rgb).subspan(pass.bytes_read);
    // With a budget of 393216 bytes, a picture of 448 x 336 has 451584 bytes and takes two steps,
    // the second with 58368.
    const std::size_t wanted = std::min(rest.size(), static_cast<std::size_t>(budget(reading)));
    if (std::fread(rest.data(), 1, wanted, pass.file.get()) != wanted) {
        // The path is made before `cancel`, which may wipe the photo's id. `cancel` also closes
        // the file, and that has to happen before it is removed.
        const tg_picture_path path = tg_gui_session_photo_canonical_cache_path(slot.photo_id, slot.use);
        cancel(slot);
        remove_file(path.c_str());
        tg_gui_log("photo: canonical cache rejected");
        // The next paint asks for the photo itself.
        return true;
    }
    pass.bytes_read += wanted;
    // `rest` was measured before this read, so equal sizes mean that this was the last slice.
    // Nothing looks different yet: the picture is shown by a later mapping step.
    if (wanted == rest.size())
        end_pass(slot);
    return false;
}

bool tg_gui_photo_decoding::decode_more(tg_gui_photo_slot& slot)
{
    tg_gui_photo_pass& pass = *slot.pass;
    const tg_image_jpeg_progress progress = tg_image_jpeg_decoder_step(*pass.decoder, budget(decoding));
    if (progress == tg_image_jpeg_progress::failed) {
        // `reject` destroys the pass and its decoder, so neither may be touched after it.
        reject(slot, static_cast<int>(pass.decoder->status));
        return true;
    }
    if (progress == tg_image_jpeg_progress::complete)
        end_pass(slot);
    return false;
}

// Finds pens where they are needed, for the next picture or for the one that is shown.
bool tg_gui_photo_decoding::map_more(tg_gui_photo_slot& slot, tg_gui_amiga_backend& backend)
{
    const bool is_next = slot.pass != nullptr && slot.pass->is_whole;
    // No pens are needed. A whole picture is shown at once; without a pass, pens were begun before
    // the colours came, and `cancel` drops them and gives the turn back.
    if (backend.has_true_colours()) {
        if (slot.pass == nullptr)
            cancel(slot);
        return is_next && finish_pass(slot);
    }
    const tg_gui_shared_picture picture = is_next ? slot.pass->picture : slot.picture;
    const tg_image_size size = size_in_pens(slot, *picture);
    // Rows already mapped are good for one size. When the box has changed between two steps, the
    // mapping starts again at the top.
    if (slot.next_pens == nullptr || slot.next_pens->size() != size)
        slot.next_pens = std::make_unique<tg_gui_pen_picture>(size);
    // `preview` calls this once and outside of `step`, so a preview gets all its rows in one go.
    const bool is_quick = slot.is_preview && !is_next;
    // Scaled first, so that there is a pen for each pixel of the box. Later slices get the same
    // scaled picture from the slot.
    if (!slot.next_pens->map_rows(*fit(slot, picture, size), backend.pens(), backend.dithering(),
                                  is_quick ? size.height : budget(mapping))) {
        tg_gui_log("photo: pen map fail");
        clear(slot);
        return false;
    }
    if (!slot.next_pens->is_complete())
        return false;
    // The old pens stay in use up to here, so a paint between two steps doesn't find half a
    // picture.
    slot.pens = std::move(slot.next_pens);
    slot.fitted = {};
    if (is_next)
        return finish_pass(slot);
    // A pass that is still at work keeps the turn.
    if (slot.pass == nullptr)
        cancel(slot);
    return true;
}

// The picture is shown, and the next one begins.
bool tg_gui_photo_decoding::finish_pass(tg_gui_photo_slot& slot)
{
    const use_row& row = row_of(slot);
    tg_gui_photo_pass& pass = *slot.pass;
    const std::optional<int> next = next_scale(pass);
    const tg_image_size size = pass.picture->size;
    // Just the last pass of a JPEG is kept, not the coarse ones. It must happen before the picture
    // moves to the slot.
    if (!next && pass.file == nullptr)
        keep(slot, {pass.picture->rgb, size});
    slot.picture = std::move(pass.picture);
    slot.is_preview = false;
    tg_gui_log("photo: %squality pass 1/%d", row.name, 1 << pass.scale);
    if (next) {
        // Otherwise the next step would map a picture that has yet to be decoded.
        pass.is_whole = false;
        tg_jpeg_status status = tg_jpeg_status::no_memory;
        try {
            // The slot shows the old bytes now, so the finer pass needs its own. Just the finest
            // pass is smooth.
            pass.picture = make_picture(size);
            if (begin_decoder(pass, next, *next == pass.finest_scale, status))
                return true;
        } catch (const std::bad_alloc&) {
        }
        // The coarser picture stays on the screen but isn't kept in a file, so a later `begin`
        // decodes the photo again.
        tg_gui_log("photo: %sdetail pass skipped", row.name);
    }
    tg_gui_log("photo: %sdecode done", row.name);
    cancel(slot);
    return true;
}

bool tg_gui_photo_decoding::keep(const tg_gui_photo_slot& slot, tg_image_in picture)
{
    const tg_picture_path path = tg_gui_session_photo_canonical_cache_path(slot.photo_id, slot.use);
    // `finish_pass` goes on without the file, but a sticker can't: it is shown from there.
    if (!tg_image_canonical_cache_write(path.c_str(), picture)) {
        tg_gui_log("photo: canonical cache write failed");
        return false;
    }
    session_.front.on_photo_file(path.c_str());
    tg_gui_log("photo: %scanonical cache saved", row_of(slot).name);
    return true;
}

// Only the system reads stickers, and all at once. So it does that a single time, into the file of a decoded picture.
bool tg_gui_photo_decoding::convert_sticker(const tg_gui_photo_slot& slot, const char* path, tg_image_size size)
{
    tg_gui_picture sticker;
    const tg_image_dt_status status = tg_image_dt_decode_rgb(path, tg_gui_dark_pens[tg_pen_page], sticker);
    // That isn't the sticker's fault.
    if (status == tg_image_dt_status::no_memory)
        throw std::bad_alloc();
    if (status != tg_image_dt_status::ok) {
        tg_gui_log("photo: sticker not read by a datatype rc=%d", static_cast<int>(status));
        return false;
    }
    // Brought to the size that `open_decoded` will ask for, and kept only when the scaling worked.
    const std::shared_ptr<tg_gui_picture> shown = make_picture(size);
    const bool is_kept =
        tg_image_scale_rgb({sticker.rgb, sticker.size}, {shown->rgb, size}) && keep(slot, {shown->rgb, size});
    tg_gui_log(is_kept ? "photo: sticker read by a datatype" : "photo: sticker could not be kept");
    return is_kept;
}

// --- before the photo is there ---

bool tg_gui_photo_decoding::preview(tg_gui_photo_slot& slot, const tg_gui_photo& photo, tg_photo_use use,
                                    tg_gui_amiga_backend& backend)
try {
    constexpr std::size_t largest = 900;
    const tg_picture_path path = tg_gui_session_photo_thumb_cache_path(photo.id);
    tg_open_file file = tg_file_fopen_read(path.c_str());
    // A slot that shows something, works or has failed is left as it is.
    if (slot.state != tg_gui_photo_slot_state::free || file == nullptr)
        return false;
    slot.photo_id = photo.id;
    slot.use = use;
    slot.box = photo.box;
    const use_row& row = row_of(slot);
    const std::size_t length = tg_file_length(file.get()).value_or(0);
    const tg_image_size size = tg_image_canonical_size(photo.size, row.longest_preview);
    if (size.is_empty())
        return false;
    const std::shared_ptr<tg_gui_picture> picture = make_picture(size);
    if (length == 0 || length > largest ||
        !tg_avatar_decode_jpeg(read(file.get(), length), {picture->rgb, picture->size})) {
        file.reset();
        remove_file(path.c_str());
        tg_gui_log("photo: stripped preview decode failed");
        return false;
    }
    slot.picture = picture;
    // Set before `map_more`, which maps all rows at once because of it.
    slot.is_preview = true;
    slot.state = tg_gui_photo_slot_state::ready;
    tg_gui_log("photo: %sstripped preview ready", row.name);
    return backend.has_true_colours() || map_more(slot, backend);
} catch (const std::bad_alloc&) {
    // If memory ran out while pens were sought, the slot has its picture already, and `step` finds
    // the pens later.
    tg_gui_log("photo: preview wait (no memory)");
    return false;
}

bool tg_gui_photo_draw_slot(tg_gui_photo_slot& slot, tg_gui_amiga_backend& backend, const tg_gui_rect& box,
                            const tg_gui_rect& clip)
{
    // Noted at each paint. This is how `needs_pens` learns that the window has a new size.
    slot.box = {box.width, box.height};
    if (slot.picture == nullptr)
        return false;
    if (!std::exchange(slot.has_told_way, true))
        tg_gui_log(backend.has_true_colours() ? "photo: cgx path" : "photo: pen path");
    // After a resize the earlier pens are handed over until the new ones are complete.
    return backend.has_true_colours() ? backend.draw_true_colours(fit(slot, slot.picture, slot.box), box, clip)
                                      : slot.pens != nullptr && backend.draw_pens(*slot.pens, box, clip);
}
