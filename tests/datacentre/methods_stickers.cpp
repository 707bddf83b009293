// Stickers and GIFs, which people send from lists of their own.
#include <algorithm>

#include "methods.hpp"
#include "pictures.hpp"

namespace {

// A yellow face of 128 x 128 pixels, as WebP.
constexpr std::string_view smiling_face =
    "524946467c010000574542505650384c6f0100002f7fc01f1095486e2349922475567f3956accc9c4a0f8fb90fff5abc"
    "666668fa3f01f9c8fdff613b3cde03d7cd216a0b694314f442511f143641690794af86c55298ac83d122582d81d902d8"
    "95c3b01896a5302d846d198c8b605d02f302d8bf4683af1c5abc4293af18da7cb5d0e843b4fa2aa1d95708ed8afd63a9"
    "344b23b3d599ad1457e750650eaf2034c71a73fc7aa223de15e809194e103dc1043b6477d86085f00a1ddafe3240e3df"
    "85a4af7c9698b5d8ac4d500895888cd468e4f5c46a84668d9d9119bd5ca308b723c56a44668da5919812b9c7660466cb"
    "f5a8b199b9347bfcb09b2bb3472e0aec661e9b43045381839947e614579ccccc0be69c12d1e0ec2292a90202883e1115"
    "ae219a4a7005d967a2033c84709e56025e84743c6c878acfa544c9bc62d243ee7690574efce5bebb287a8ba6b3a8fa8a"
    "aeab287b8ab6a3a8fb89be9b54f4929a4e52d6452a7b48f17a31582b1e2bc5669558ad10bf5a71ad12eff7d2e273e9f6"
    "241fb900";

// The service's lists come with a number by which a client asks whether they have changed.
std::int64_t hash_of(const std::vector<const stored_file*>& files)
{
    // Unsigned arithmetic, so a long list wraps round instead of overflowing. Each step multiplies
    // what came before, so the order of the files counts as well as their ids: ids 5 and 7 give 5
    // * 20261 + 7 = 101312, but 7 and 5 give 141832.
    std::uint64_t hash = 0;
    for (const stored_file* one : files)
        hash = hash * 20261 + static_cast<std::uint64_t>(one->id);
    // Halving clears the top bit, so the number stays positive or zero once it's signed: 101312
    // goes out as 50656. An empty list gives 0.
    return static_cast<std::int64_t>(hash >> 1);
}

// Shared by the three handlers below. The name serves twice: as it stands for the full answer, and
// with "NotModified" behind it when the client's number still fits, so "messages.savedGifs" can
// become "messages.savedGifsNotModified".
tl::value list_of(caller& who, const tl::value& call, const std::vector<const stored_file*>& files, std::string name,
                  const char* field)
{
    // A hash of 0 doesn't count as a match, so an empty list is sent out as an empty list and not
    // as "not modified".
    const std::int64_t hash = hash_of(files);
    if (hash != 0 && call["hash"].number() == hash)
        return tl::object(name + "NotModified");
    // The view builds the whole media object around a file; the list wants just the document
    // inside it.
    tl::list documents;
    for (const stored_file* one : files)
        documents.push_back(who.sees().media(*one)["document"]);
    return tl::object(std::move(name), {{"hash", hash}, {field, documents}});
}

tl::value get_recent_stickers(caller& who, const tl::value& call)
{
    // This list belongs to the world, so everybody gets the same stickers in the same order.
    return list_of(who, call, who.all.people.stickers, "messages.recentStickers", "stickers");
}

tl::value get_faved_stickers(caller& who, const tl::value& call)
{
    const auto& all = who.all.people.stickers;
    // The two iterators build a new list with the first sticker alone. That needs at least one
    // sticker in the world, which add_stickers sees to, and it makes the order there matter.
    return list_of(who, call, {all.begin(), all.begin() + 1}, "messages.favedStickers", "stickers");
}

tl::value get_saved_gifs(caller& who, const tl::value& call)
{
    // Unlike the stickers, these are kept with each person.
    return list_of(who, call, who.user().gifs, "messages.savedGifs", "gifs");
}

constexpr method_entry entries[] = {
    {"messages.getFavedStickers", get_faved_stickers},
    {"messages.getRecentStickers", get_recent_stickers},
    {"messages.getSavedGifs", get_saved_gifs},
};

tl::value sticker_attribute(const char* emoji)
{
    return tl::object("documentAttributeSticker", {{"alt", emoji}, {"stickerset", tl::object("inputStickerSetEmpty")}});
}

}  // namespace

const method_table sticker_methods = entries;

// A picture, one that moves, and a GIF, which is a film here. Each has a small picture of itself.
void add_stickers(world& all)
{
    // Two hex digits make one byte, so the size below has to be taken from the decoded bytes and
    // not from the text above.
    const std::string face = tl::from_hex(smiling_face);
    const auto size = static_cast<std::int64_t>(face.size());
    // The still sticker's own bytes serve as its small picture too, and as that of the animated
    // one.
    const std::vector<picture> small{{"m", 128, 128, face}};
    const tl::value dimensions = tl::object("documentAttributeImageSize", {{"w", 128}, {"h", 128}});
    // The list keeps the addresses of what the file store returns, so stored files have to stay
    // where they are. The still sticker comes first and is therefore the one that
    // get_faved_stickers shows.
    all.stickers = {&all.files().add({.dc_id = 2,
                                      .name = "sticker.webp",
                                      .mime_type = "image/webp",
                                      .size = size,
                                      .pieces = {face},
                                      .pictures = small,
                                      .attributes = {dimensions, sticker_attribute("🙂")}}),
                    &all.files().add({.dc_id = 2,
                                      .name = "AnimatedSticker.tgs",
                                      .mime_type = "application/x-tgsticker",
                                      .size = 9000,
                                      .pictures = small,
                                      .attributes = {dimensions, sticker_attribute("🎉")}})};
    // The painted picture and the video attribute give the same 320 x 180. It's the animated
    // attribute that makes a client treat the film as a GIF.
    const stored_file& waves = all.files().add(
        {.dc_id = 4,
         .name = "waves.mp4",
         .mime_type = "video/mp4",
         .size = 200000,
         .pictures = photo_sizes(paint(3, 320, 180)),
         .attributes = {tl::object("documentAttributeVideo", {{"duration", 2.5}, {"w", 320}, {"h", 180}}),
                        tl::object("documentAttributeAnimated")}});
    // Reaches the people who are in the world at this moment, so they have to be added before this
    // is called. All of them point to the one stored film.
    for (person& one : all.people())
        one.gifs = {&waves};
}
