// Files in both directions, and logins at the other data centres, where some of them lie.
#include <algorithm>
#include <cmath>

#include "methods.hpp"
#include "pictures.hpp"
#include "text.hpp"

namespace {

// Collects uploaded parts, makes stored files of them, hands these out in stretches and carries
// logins over to another data centre. Parts wait under their file id until a media names it; then
// file_of has them checked, joins them and adds the file to the store, and take_media hangs it on
// a post. get_file goes the other way, from a location to bytes, and only at the data centre where
// the file lies. An exported login waits on the key that asked for it until import_authorization
// finds and clears it.
constexpr std::size_t largest_part = 524288;
// In bytes. It only binds uploads whose total is 0, which are those that came through save_part.
constexpr std::int64_t largest_small_file = 10485760;
constexpr int most_parts = 4000;

// --- to the service ---

tl::value keep_part(caller& who, const tl::value& call, int total)
{
    who.user();
    const std::string& bytes = call["bytes"].text();
    const std::int64_t part = call["file_part"].number();
    if (bytes.empty())
        throw refusal{400, "FILE_PART_EMPTY"};
    if (bytes.size() > largest_part)
        throw refusal{400, "FILE_PART_TOO_BIG"};
    // Numbers start at 0, so the last one allowed is 3999.
    if (part < 0 || part >= most_parts)
        throw refusal{400, "FILE_PART_INVALID"};
    // This creates the upload when its first part comes. The checks stand above it so that a
    // refused part leaves no empty upload behind.
    upload& file = who.all.people.files().uploads[call["file_id"].number()];
    // A total of 0 marks a small file; check_parts and take_upload tell the two kinds apart by it.
    file.total = total;
    // Parts may come in any order, and one that is sent again replaces the earlier one.
    file.parts[static_cast<int>(part)] = bytes;
    return true;
}

tl::value save_part(caller& who, const tl::value& call)
{
    return keep_part(who, call, 0);
}

tl::value save_big_part(caller& who, const tl::value& call)
{
    const std::int64_t total = call["file_total_parts"].number();
    // Part 3 is the fourth, so it needs a total of at least 4. As keep_part refuses negative
    // numbers, no big upload is kept with a total of 0, which would make it look small.
    if (total <= call["file_part"].number() || total > most_parts)
        throw refusal{400, "FILE_PARTS_INVALID"};
    return keep_part(who, call, static_cast<int>(total));
}

void check_parts(const upload& file, const tl::value& input_file)
{
    const std::int64_t count = input_file["parts"].number();
    const bool is_big = input_file.name() == "inputFileBig";
    // The input must name the same kind of upload as the one that was kept, and for a big file
    // also the total that came with its parts.
    if (count < 1 || count > most_parts || is_big != (file.total != 0) || (is_big && file.total != count))
        throw refusal{400, "FILE_PARTS_INVALID"};
    // Names the first gap, so that the sender knows which part to send again.
    for (int i = 0; i < count; ++i)
        if (!file.parts.contains(i))
            throw refusal{400, "FILE_PART_" + std::to_string(i) + "_MISSING"};
    // The first part sets the length for the others. It is there, since count is at least 1 and
    // the loop above found every number below it.
    const std::size_t length = file.parts.at(0)->size();
    for (const auto& [number, bytes] : file.parts) {
        // Only the last part may be shorter. The others must be equally long, in whole kilobytes,
        // and divide 524288: 65536 will do, but 3072 won't. A single part is also the last one, so
        // it may have any length up to the largest.
        const bool is_last = number == count - 1;
        if (is_last ? bytes->size() > length
                    : bytes->size() != length || length % 1024 != 0 || largest_part % length != 0)
            throw refusal{400, "FILE_PART_SIZE_INVALID"};
    }
}

void take_upload(caller& who, const tl::value& input_file, stored_file& file)
{
    auto& uploads = who.all.people.files().uploads;
    const auto found = uploads.find(input_file["id"].number());
    if (found == uploads.end())
        throw refusal{400, "FILE_PARTS_INVALID"};
    check_parts(found->second, input_file);
    // They stay for whoever didn't hear the answer.
    for (const auto& [number, bytes] : found->second.parts) {
        // Adds to the size the file already has, so the caller must bring one without pieces.
        file.size += static_cast<std::int64_t>(bytes->size());
        file.pieces.push_back(bytes);
    }
    const bool is_big = found->second.total != 0;
    // Can only be judged once the parts are summed up. Exactly 10485760 bytes still pass.
    if (!is_big && file.size > largest_small_file)
        throw refusal{400, "FILE_PARTS_INVALID"};
}

void check_picture(const stored_file& file)
{
    // This is the name from the input file; file_of runs this check before an attribute can
    // replace it.
    const std::string_view name = file.name;
    // Cameras write it in capitals.
    const auto is_called = [name](std::string_view ending) {
        // The tail is cut to the length of the ending, so a match covers all of it and a name like
        // a.jpg.txt is refused. The size is compared first because substr would throw for a name
        // shorter than the ending.
        return name.size() >= ending.size() && holds(name.substr(name.size() - ending.size()), ending);
    };
    if (!is_called(".jpg") && !is_called(".jpeg") && !is_called(".png"))
        throw refusal{400, "PHOTO_EXT_INVALID"};
    // The name alone doesn't do: the content must also begin like a JPEG or a PNG. Looking at the
    // first piece is enough for that.
    const std::string& start = *file.pieces.front();
    if (!start.starts_with("\xFF\xD8") && !start.starts_with("\x89PNG"))
        throw refusal{400, "IMAGE_PROCESS_FAILED"};
}

// The file that an InputMedia brings. It lies where it was sent to.
const stored_file& file_of(caller& who, const tl::value& media)
{
    const tl::value& input = media["file"];
    const bool is_photo = media.name() == "inputMediaUploadedPhoto";
    if (!is_photo && media.name() != "inputMediaUploadedDocument")
        throw refusal{400, "MEDIA_INVALID"};
    stored_file file{who.key().dc_id, input["name"].text(), media["mime_type"].text()};
    take_upload(who, input, file);
    file.is_photo = is_photo;
    if (is_photo) {
        check_picture(file);
        const std::string bytes = file.read(0, file.size);
        // PNG is tried first, then JPEG. If neither can read it, the photo is still kept, but
        // without sizes, and find_file then gives out the file itself.
        std::optional<image> original = read_png(bytes);
        if (!original)
            original = read_jpeg(bytes);
        if (original)
            file.pictures = photo_sizes(*original);
    }
    // A file name among the attributes replaces the one from the input and isn't kept as an
    // attribute; the others stay in their order.
    for (const tl::value& each : media["attributes"].items())
        if (each.name() == "documentAttributeFilename")
            file.name = each["file_name"].text();
        else
            file.attributes.push_back(each);
    return who.all.people.files().add(std::move(file));
}

// One that is there already. Whoever knows of it too long must look at its message again.
const stored_file& known_file(caller& who, const tl::value& input)
{
    file_store& files = who.all.people.files();
    const stored_file* const found = files.find(input["id"].number());
    // The null check must come first, as the hash is worked out from the file that was found.
    if (found == nullptr || input["access_hash"].number() != access_hash_of(found->id))
        throw refusal{400, "MEDIA_INVALID"};
    if (input["file_reference"].text() != files.reference_of(*found))
        throw refusal{400, "FILE_REFERENCE_EXPIRED"};
    return *found;
}

tl::value place_of(const tl::value& input)
{
    // A coordinate that is missing or isn't a double counts as 0.
    const auto degrees = [&](const char* name) {
        const double* const number = input[name].get<double>();
        return number == nullptr ? 0.0 : *number;
    };
    // The borders themselves are valid: a latitude of 90 passes, 90.5 doesn't.
    if (std::abs(degrees("lat")) > 90 || std::abs(degrees("long")) > 180)
        throw refusal{400, "MEDIA_INVALID"};
    return tl::object("messageMediaGeo", {{"geo", tl::object("geoPoint", {{"long", degrees("long")},
                                                                          {"lat", degrees("lat")},
                                                                          {"access_hash", access_hash_of(1)}})}});
}

// Every page is called by its address.
tl::value preview_of(const std::string& url)
{
    return tl::object(
        "messageMediaWebPage",
        {{"webpage",
          tl::object("webPage",
                     {{"id", 7001}, {"url", url}, {"display_url", url}, {"type", "article"}, {"title", url}})}});
}

// A GIF that somebody sends is among his saved ones from then on.
void save_gif(person& owner, const stored_file& file)
{
    constexpr std::size_t most_gifs = 200;
    const auto is_animated = [](const tl::value& one) { return one.name() == "documentAttributeAnimated"; };
    if (std::ranges::none_of(file.attributes, is_animated))
        return;
    // Erased before it is inserted, so that a GIF sent again moves to the front and stands there
    // once.
    std::erase(owner.gifs, &file);
    owner.gifs.insert(owner.gifs.begin(), &file);
    // Drops the oldest beyond 200. Without the min, a shorter list would be filled up with null
    // pointers.
    owner.gifs.resize(std::min(owner.gifs.size(), most_gifs));
}

tl::value upload_media(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    seen.chat_of(call["peer"]);
    // Only media with a new upload get through, as file_of refuses other kinds. The file is stored
    // but belongs to no post yet.
    return seen.media(file_of(who, call["media"]));
}

// --- from the service ---

struct wanted_file {
    // Null only by default: both functions that fill this throw when they find no file, so
    // get_file follows it unchecked.
    const stored_file* file = nullptr;
    const picture* size = nullptr;  // of a picture that has several
};

// Of a person or a chat. It needs no reference.
wanted_file find_profile_photo(const view& seen, const tl::value& place)
{
    const stored_file* const photo = seen.photo_of(place["peer"]);
    // Only the photo that is shown now can be fetched; the id of an earlier one is refused.
    if (photo == nullptr || photo->id != place["photo_id"].number())
        throw refusal{400, "LOCATION_INVALID"};
    return {photo, photo->find_picture(place["big"].truth() ? "c" : "a")};
}

wanted_file find_file(caller& who, const tl::value& place)
{
    if (place.name() == "inputPeerPhotoFileLocation")
        return find_profile_photo(who.sees(), place);
    const file_store& files = who.all.people.files();
    const stored_file* const file = files.find(place["id"].number());
    // The kind of location must fit too: a photo can't be fetched as a document, nor the reverse.
    if (file == nullptr || place["access_hash"].number() != access_hash_of(file->id) ||
        place.name() != (file->is_photo ? "inputPhotoFileLocation" : "inputDocumentFileLocation"))
        throw refusal{400, "LOCATION_INVALID"};
    if (place["file_reference"].text() != files.reference_of(*file))
        throw refusal{400, "FILE_REFERENCE_EXPIRED"};
    const std::string& type = place["thumb_size"].text();
    const picture* const size = file->find_picture(type);
    // A photo with sizes must be asked for by one of them. A document may leave the size empty and
    // is then meant itself, but a size it doesn't have is refused. Files without any pictures pass
    // whatever size is named.
    if (size == nullptr && !file->pictures.empty() && (file->is_photo || !type.empty()))
        throw refusal{400, "LOCATION_INVALID"};
    return {file, size};
}

tl::value get_file(caller& who, const tl::value& call)
{
    constexpr std::int64_t step = 4096;
    constexpr std::int64_t block = 1048576;  // no part may reach across its border
    who.user();
    const std::int64_t offset = call["offset"].number();
    const std::int64_t limit = call["limit"].number();
    // The limit must be a multiple of 4096 that also divides 1048576: 65536 is fine, 12288 isn't.
    if (limit <= 0 || limit % step != 0 || block % limit != 0)
        throw refusal{400, "LIMIT_INVALID"};
    // The first and last byte wanted must lie in the same block. From offset 1044480, a limit of
    // 4096 ends at byte 1048575 and passes, while 8192 reaches into the next block and is refused.
    if (offset < 0 || offset % step != 0 || offset / block != (offset + limit - 1) / block)
        throw refusal{400, "OFFSET_INVALID"};

    const auto [file, size] = find_file(who, call["location"]);
    // The refusal carries the number of the right data centre, so the caller knows where to ask
    // again.
    if (file->dc_id != who.key().dc_id)
        throw refusal{303, "FILE_MIGRATE_" + std::to_string(file->dc_id)};
    // Stays empty when the offset lies at or behind the end of a picture; substr would throw for
    // one behind it. Near the end, fewer bytes than the limit come back.
    std::string bytes;
    if (size == nullptr)
        bytes = file->read(offset, limit);
    else if (static_cast<std::size_t>(offset) < size->bytes.size())
        bytes = size->bytes.substr(static_cast<std::size_t>(offset), static_cast<std::size_t>(limit));
    return tl::object("upload.file",
                      {{"type", tl::object("storage.fileUnknown")}, {"mtime", who.all.now()}, {"bytes", bytes}});
}

// --- at another data centre ---

tl::value export_authorization(caller& who, const tl::value& call)
{
    const std::int64_t dc_id = call["dc_id"].number();
    if (dc_id < 1 || dc_id > 5 || dc_id == who.key().dc_id)
        throw refusal{400, "DC_ID_INVALID"};
    // A key holds one export at a time, so a new one makes the bytes of the former useless. The
    // data centre kept here is the one where it may be imported.
    who.key().exported = {static_cast<int>(dc_id), crypto::random_bytes(96), &who.user()};
    return tl::object("auth.exportedAuthorization", {{"id", who.user().id}, {"bytes", who.key().exported.bytes}});
}

// Each can be imported once.
tl::value import_authorization(caller& who, const tl::value& call)
{
    // The caller brings only an id and the bytes, so the exports of all keys are searched. One
    // fits only if it was made for this data centre and both bytes and user id agree.
    for (auto& [id, key] : who.all.keys) {
        // A copy, because the export on the key is cleared below while its user is still needed.
        const exported_login from = key.exported;
        if (from.user == nullptr || from.dc_id != who.key().dc_id || from.bytes != call["bytes"].text() ||
            from.user->id != call["id"].number())
            continue;
        key.exported = {};
        who.key().user = from.user;
        return tl::object("auth.authorization", {{"user", view(who.all.people, *from.user).user(*from.user)}});
    }
    throw refusal{400, "AUTH_BYTES_INVALID"};
}

constexpr method_entry entries[] = {
    {"auth.exportAuthorization", export_authorization},
    {"auth.importAuthorization", import_authorization},
    {"messages.uploadMedia", upload_media},
    {"upload.getFile", get_file},
    {"upload.saveBigFilePart", save_big_part},
    {"upload.saveFilePart", save_part},
};

}  // namespace

const method_table file_methods = entries;

// Fills one of three fields of the post: media for a place or a web page, votes for a poll, file
// for the rest.
void take_media(caller& who, const tl::value& media, post& next)
{
    const std::string& kind = media.name();
    if (kind == "inputMediaGeoPoint") {
        next.media = place_of(media["geo_point"]);
    } else if (kind == "inputMediaWebPage") {
        next.media = preview_of(media["url"].text());
    } else if (kind == "inputMediaPoll") {
        next.votes = take_poll(who, media);
    } else {
        const bool is_known = kind == "inputMediaPhoto" || kind == "inputMediaDocument";
        // Kinds that nobody knows also end up in file_of, which refuses them. The post keeps a
        // pointer, so the stored file must stay where it is.
        next.file = is_known ? &known_file(who, media["id"]) : &file_of(who, media);
        save_gif(who.user(), *next.file);
    }
}
