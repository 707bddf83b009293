// Stickers and GIFs, which people send from lists of their own.
#include <algorithm>

#include "methods.hpp"
#include "pictures.hpp"

namespace {

// A yellow face of 128 x 128 pixels, as WebP.
constexpr std::string_view smiling_face =
    "5249464686010000574542505650384c7a0100002f7fc01f1017201048021d7940814092cefe800fcafc07bc15e4d6b6"
    "1b871110b004f6c31218103ac7ca3d8bfa51095e84364d7c7c72d630a2ff13207fd866a64b6cbac042da882aa91b5828"
    "cd60650cac129a2535d7332567e954cf95ccc8d54433a2629d51b0c1a89851a1c651a4730a3238153132d0581a755689"
    "06ab46460f1a4f77e9bc321bbcba8b2ddca4add02f7d45d963aca87bd852e8b990e762b823ee489bddee4774bb1f3305"
    "dedccfe8cdfddca8af29bf83b1a602b7fb11ddee47cedc0d7437c27321cf85d8e27f80b64aff7fc82af907186bea46af"
    "99978dfaec2d73ceca4e0776232d38b1b74077bab00791c0310f043a909b73226fd898dc7e218f1f938a98fb11ddee86"
    "f4d9e367f4e6d7ac406fee91fb09b5d9ed7ecededc8f997e9119573619bcba4be79559e3e92ec29370b06ad459256a2c"
    "8d8425e0e054a4730ad2388a0847e0c1a8586714ac31149391ab92ecb992919ca47ba6e45a467332b02ac48629433a52"
    "843ba22aec48f83359d9cc54feb0";

// The service's lists come with a number by which a client asks whether they have changed.
std::int64_t hash_of(const std::vector<const stored_file*>& files)
{
    std::uint64_t hash = 0;
    for (const stored_file* one : files)
        hash = hash * 20261 + static_cast<std::uint64_t>(one->id);
    return static_cast<std::int64_t>(hash >> 1);
}

tl::value list_of(caller& who, const tl::value& call, const std::vector<const stored_file*>& files, std::string name,
                  const char* field)
{
    const std::int64_t hash = hash_of(files);
    if (hash != 0 && call["hash"].number() == hash)
        return tl::object(name + "NotModified");
    tl::list documents;
    for (const stored_file* one : files)
        documents.push_back(who.sees().media(*one)["document"]);
    return tl::object(std::move(name), {{"hash", hash}, {field, documents}});
}

tl::value get_recent_stickers(caller& who, const tl::value& call)
{
    return list_of(who, call, who.all.people.stickers, "messages.recentStickers", "stickers");
}

tl::value get_faved_stickers(caller& who, const tl::value& call)
{
    const auto& all = who.all.people.stickers;
    return list_of(who, call, {all.begin(), all.begin() + 1}, "messages.favedStickers", "stickers");
}

tl::value get_saved_gifs(caller& who, const tl::value& call)
{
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

// A picture, one that moves and has a small picture of itself, and a GIF, which is a film here.
void add_stickers(world& all)
{
    const std::string face = tl::from_hex(smiling_face);
    const auto size = static_cast<std::int64_t>(face.size());
    const tl::value dimensions = tl::object("documentAttributeImageSize", {{"w", 128}, {"h", 128}});
    all.stickers = {&all.files().add({.dc_id = 2,
                                      .name = "sticker.webp",
                                      .mime_type = "image/webp",
                                      .size = size,
                                      .pieces = {face},
                                      .attributes = {dimensions, sticker_attribute("🙂")}}),
                    &all.files().add({.dc_id = 2,
                                      .name = "AnimatedSticker.tgs",
                                      .mime_type = "application/x-tgsticker",
                                      .size = 9000,
                                      .pictures = {{"m", 128, 128, face}},
                                      .attributes = {dimensions, sticker_attribute("🎉")}})};
    const stored_file& waves = all.files().add(
        {.dc_id = 4,
         .name = "waves.mp4",
         .mime_type = "video/mp4",
         .size = 200000,
         .pictures = photo_sizes(paint(3, 320, 180)),
         .attributes = {tl::object("documentAttributeVideo", {{"duration", 2.5}, {"w", 320}, {"h", 180}}),
                        tl::object("documentAttributeAnimated")}});
    for (person& one : all.people())
        one.gifs = {&waves};
}
