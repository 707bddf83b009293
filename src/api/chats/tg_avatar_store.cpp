/*
 * Keeps small pictures by peer id in a fixed table of 256 places and writes the table to a file as
 * it stands. Storing goes through place_for, which picks the peer's own place, a free one or one
 * to give up, and raises the generation. Drawing code names the peers on show with keep_clear and
 * then keep, which protects their places in that choice. Everything shares the one static store.
 */
#include "tg_avatar_store.hpp"

#include <algorithm>
#include <array>
#include <cstdio>

#include "tg_bytes.hpp"
#include "tg_file.hpp"

namespace {

constexpr const char* path = "data/telegram-thumbs.bin";

struct avatar {
    std::uint64_t peer_id = 0;
    tg_profile_photo photo;  // without a picture where the place is free

    bool is_free() const { return photo.stripped.empty(); }
};

struct {
    std::array<avatar, 256> avatars{};
    std::size_t next = 0;  // where the search for one to give up begins
    std::uint32_t generation = 0;
    std::array<std::uint64_t, 128> kept{};
    std::size_t kept_count = 0;
} store;

avatar* find(std::uint64_t peer_id)
{
    auto* const found = std::ranges::find_if(
        store.avatars, [peer_id](const avatar& each) { return !each.is_free() && each.peer_id == peer_id; });
    // The check for free places matters: they have the id 0, or whatever id a file gave them, and
    // must not be found as somebody's picture.
    return found != store.avatars.end() ? found : nullptr;
}

bool is_kept(std::uint64_t peer_id)
{
    const std::span kept = std::span(store.kept).first(store.kept_count);
    return std::ranges::find(kept, peer_id) != kept.end();
}

// The peer's own place comes first, so storing again replaces its picture and doesn't make a
// second entry.
avatar& place_for(std::uint64_t peer_id)
{
    if (avatar* const known = find(peer_id))
        return *known;
    if (auto* const free = std::ranges::find_if(store.avatars, &avatar::is_free); free != store.avatars.end())
        return *free;
    // In turn; when all are shown, one of them has to go.
    std::size_t place = 0;
    // The search goes on from where the last one ended, so the places are given up in rotation. No
    // more than 128 ids are kept for 256 places, so with distinct ids a place turns up by the
    // 129th try.
    for (std::size_t tried = 0; tried < store.avatars.size(); ++tried) {
        place = store.next++ % store.avatars.size();
        if (!is_kept(store.avatars[place].peer_id))
            break;
    }
    return store.avatars[place];
}

// --- the file: two words, then each place as six words and a picture's room, big-endian ---

constexpr std::size_t head_size = 24;
constexpr std::size_t record_size = head_size + decltype(tg_profile_photo::stripped)::capacity();
using record = std::array<std::uint8_t, record_size>;
using head = std::array<std::uint8_t, 8>;
// The second word is the size of a record, so a file made with another room for pictures doesn't
// match. The size has to fit in its one byte: a larger one is a narrowing that the compiler
// rejects.
constexpr head file_head{0, 0, 0, 1, 0, 0, 0, record_size};

// Bytes 0 to 7 are the peer, 8 to 15 the photo, 16 to 19 its data centre and 20 to 23 the
// picture's length. Whatever the picture leaves of its room stays zero.
record pack(const avatar& from)
{
    record packed{};
    const tg_bytes_in picture = from.photo.stripped;
    tg_store_big(packed.data(), from.peer_id);
    tg_store_big(packed.data() + 8, from.photo.id);
    tg_store_big(packed.data() + 16, from.photo.dc);
    tg_store_big(packed.data() + 20, static_cast<std::uint32_t>(picture.size()));
    std::ranges::copy(picture, packed.begin() + head_size);
    return packed;
}

bool unpack(const record& packed, avatar& to)
{
    // The length comes from the file, so it is checked against the room before anything is copied.
    const auto length = tg_load_big<std::uint32_t>(packed.data() + 20);
    if (length > to.photo.stripped.capacity())
        return false;
    to.peer_id = tg_load_big<std::uint64_t>(packed.data());
    to.photo.id = tg_load_big<std::uint64_t>(packed.data() + 8);
    to.photo.dc = tg_load_big<std::uint32_t>(packed.data() + 16);
    return to.photo.stripped.assign(tg_bytes_in(packed).subspan(head_size, length));
}

bool read_avatars(std::FILE* file)
{
    record packed;
    // Stops at the first place that can't be read, with those before it already overwritten. The
    // caller therefore has to empty the whole table on false.
    return std::ranges::all_of(store.avatars, [&](avatar& each) {
        return std::fread(packed.data(), packed.size(), 1, file) == 1 && unpack(packed, each);
    });
}

}  // namespace

void tg_avatar_store_put(std::uint64_t peer_id, const tg_profile_photo& photo)
{
    if (photo.stripped.empty())
        return;
    place_for(peer_id) = {peer_id, photo};
    ++store.generation;
}

void tg_mtproto_avatar_offer(std::uint64_t peer_id, const tg_profile_photo& photo)
{
    const avatar* const known = find(peer_id);
    // Only the picture's bytes are compared: the same bytes with another photo id change neither
    // the entry nor the generation.
    if (known == nullptr || known->photo.stripped != tg_bytes_in(photo.stripped))
        tg_avatar_store_put(peer_id, photo);
}

const tg_profile_photo* tg_mtproto_avatar_lookup(std::uint64_t peer_id)
{
    const avatar* const found = find(peer_id);
    return found != nullptr ? &found->photo : nullptr;
}

std::uint32_t tg_mtproto_avatar_store_generation()
{
    return store.generation;
}

void tg_mtproto_avatar_keep_clear()
{
    store.kept_count = 0;
}

void tg_mtproto_avatar_keep(std::uint64_t peer_id)
{
    // Ids beyond the 128th are dropped, and those peers can lose their places. An id given twice
    // takes up two entries.
    if (peer_id != 0 && store.kept_count < store.kept.size())
        store.kept[store.kept_count++] = peer_id;
}

void tg_mtproto_avatar_store_save()
{
    tg_file_make_data_drawer();
    tg_file_replacement file = tg_file_fopen_replace(path);
    if (!file)
        return;
    std::fwrite(file_head.data(), file_head.size(), 1, file.stream());
    // Free places are written too, because loading expects all 256 records.
    for (const avatar& each : store.avatars) {
        const record packed = pack(each);
        std::fwrite(packed.data(), packed.size(), 1, file.stream());
    }
    // The pictures come again by themselves.
    (void)file.commit();
}

void tg_mtproto_avatar_store_load()
{
    const tg_open_file file = tg_file_fopen_read(path);
    if (file == nullptr) {
        std::ranges::fill(store.avatars, avatar());
        return;
    }
    head begin{};
    const bool is_ours = std::fread(begin.data(), begin.size(), 1, file.get()) == 1 && begin == file_head;
    if (is_ours && !read_avatars(file.get()))
        std::ranges::fill(store.avatars, avatar());
}
