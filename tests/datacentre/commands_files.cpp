// What people send beside texts.
#include <fstream>
#include <iterator>
#include <utility>

#include "commands.hpp"
#include "manifest.hpp"
#include "objects.hpp"
#include "pictures.hpp"
#include "tl_codec.hpp"

namespace {

// A post with nothing but a file. Gives the id that it has for its sender.
lines publish_file(centre& all, person& sender, chat& where, const stored_file& file)
{
    // The post keeps a pointer, so the file has to be one that lies in the store, as add() and
    // add_copy() return it.
    const post& written = all.publish(where, {.from = &sender, .file = &file});
    return {std::to_string(view(all.people, sender).number_of(where, written).id)};
}

lines send_file(centre& all, std::string_view words)
{
    const auto [sender, where] = next_speaker(all, words);
    const int dc_id = next_number(words);
    // What is left of the words is the path, so it may hold blanks.
    return publish_file(all, sender, where, all.people.files().add_copy(dc_id, std::string(words)));
}

lines send_long_file(centre& all, std::string_view words)
{
    const auto [sender, where] = next_speaker(all, words);
    const int dc_id = next_number(words);
    const int size = next_number(words);
    // The name comes last for the same reason as a path. The file has a length but is given no
    // contents here.
    return publish_file(all, sender, where,
                        all.people.files().add({dc_id, std::string(words), "application/octet-stream", size}));
}

lines send_picture(centre& all, std::string_view words)
{
    const auto [sender, where] = next_speaker(all, words);
    const int dc_id = next_number(words);
    const int width = next_number(words);
    const int height = next_number(words);
    stored_file photo{.dc_id = dc_id, .is_photo = true};
    // The number of files so far goes into paint(), so that it changes from one picture to the
    // next as the store grows. Any last word but "progressive" counts as none.
    photo.pictures = photo_sizes(paint(all.people.files().count(), width, height), words == "progressive");
    // To be read before the next line moves the photo into the store. The size is that of the last
    // picture in the list, so there must be at least one.
    photo.size = static_cast<std::int64_t>(photo.pictures.back().bytes.size());
    return publish_file(all, sender, where, all.people.files().add(std::move(photo)));
}

lines change_portrait(centre& all, std::string_view words)
{
    person& user = next_person(all, words);
    file_store& files = all.people.files();
    // With B as the photo and A as the one before, the swap alone brings A back, and a second call
    // brings B. With a data centre, C then takes the place of A, which leaves C as the photo and B
    // as the one before.
    std::swap(user.photo, user.photo_before);
    if (!words.empty())
        user.photo = &files.add(
            {.dc_id = next_number(words), .is_photo = true, .pictures = profile_sizes(paint(files.count(), 640, 640))});
    return {};
}

// Announces a version of the program in the release channel, with all that belongs to it. Gives
// the manifest.
lines publish_release(centre& all, std::string_view words)
{
    const int dc_id = next_number(words);
    const std::string version(next_word(words));
    std::vector<std::string> named;
    // Puts paths with blanks together again: "x=/My Disk/a" arrives as "x=/My" and "Disk/a", and
    // the second has no '=', so it is joined to the first. Two blanks in a row give an empty word
    // between them and are both kept. Behind a blank, a path can't have a '=', since that begins
    // the next file.
    while (!words.empty()) {
        const std::string word(next_word(words));
        // Without a lane it is more of a path with blanks.
        if (named.empty() || word.find('=') != word.npos)
            named.push_back(word);
        else
            named.back() += ' ' + word;
    }
    const std::vector<released_file> files = read_released_files(named);
    // Files are read and the manifest is written before the first post, so what throws in these
    // two steps leaves the channel as it was.
    const std::string text = write_manifest(version, files, RELEASE_KEY_FILE);

    // The world has to have this channel, with at least one member, who then is the author of all
    // these posts.
    chat& channel = *all.people.find_chat("sorvanereleases");
    person& author = *channel.members.front();
    all.publish(channel, {.from = &author, .text = "Sorvane " + version + " is here."});
    publish_file(all, author, channel,
                 all.people.files().add(
                     {dc_id, manifest_name(version), "text/plain", static_cast<std::int64_t>(text.size()), {text}}));
    for (const released_file& file : files)
        publish_file(all, author, channel, all.people.files().add_copy(dc_id, file.path));
    // The published manifest is whole; only the answer goes without its last character.
    return {text.substr(0, text.size() - 1)};
}

std::string content_of(const std::string& path)
{
    // A path that can't be opened gives an empty string and no error.
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Whether a chat's newest messages hold these files, byte for byte. Says how many came in each album.
lines compare_files(centre& all, std::string_view words)
{
    const auto [reader, where] = next_speaker(all, words);
    std::vector<std::string> paths;
    while (!words.empty())
        paths.emplace_back(next_word(words));
    std::vector<const post*> posts = view(all.people, reader).posts_of(where);
    if (posts.size() < paths.size())
        throw tl::error("there are fewer messages");
    std::string albums;
    int together = 0;
    for (std::size_t i = 0; i < paths.size(); ++i) {
        // The posts begin with the newest, the paths with the oldest. Of three paths, the first is
        // compared with posts[2] and the last with posts[0]. The check of the sizes above keeps
        // the index in range.
        const post& each = *posts[paths.size() - 1 - i];
        if (each.file == nullptr || each.file->read(0, each.file->size) != content_of(paths[i]))
            throw tl::error("another file than " + paths[i]);
        ++together;
        // An album ends where the next newer post has another number, or where the paths end; 0
        // means no album. Posts with the albums 7, 7 and 0 give "2 1", as exchange() reads the
        // count and starts it again from 0.
        const bool goes_on =
            i + 1 < paths.size() && each.album != 0 && posts[paths.size() - 2 - i]->album == each.album;
        if (!goes_on)
            albums += (albums.empty() ? "" : " ") + std::to_string(std::exchange(together, 0));
    }
    return {albums};
}

// The rehearsal program knows these two by their digests.
lines publish_datatype(centre& all, std::string_view words)
{
    const int dc_id = next_number(words);
    chat& channel = *all.people.find_chat("sorvanereleases");
    // A changed letter in these texts would change their digests. A name that is neither of the
    // two publishes nothing, without an error.
    for (const auto& [name, text] :
         {std::pair{"webp-45.4-os4.datatype", "A class that reads WebP pictures, for tests\n"},
          std::pair{"WebP-45.4.descriptor", "A descriptor for tests\n"}})
        if (words.empty() || words == name)
            publish_file(all, *channel.members.front(), channel,
                         all.people.files().add({dc_id,
                                                 name,
                                                 "application/octet-stream",
                                                 static_cast<std::int64_t>(std::string_view(text).size()),
                                                 {std::string(text)}}));
    return {};
}

lines expire_references(centre& all, std::string_view)
{
    all.people.files().expire_references();
    return {};
}

// The functions take the words in the order that the second column shows; what stands in brackets
// may be left out.
constexpr command commands[] = {
    {"send", "PERSON WHERE DC PATH", "let somebody send a file, which then lies at this data centre", send_file},
    {"send_long", "PERSON WHERE DC BYTES NAME", "the same with a file that is made up, of this length", send_long_file},
    {"picture", "PERSON WHERE DC WIDTH HEIGHT [progressive]", "let somebody send a photo, which has several sizes",
     send_picture},
    {"portrait", "PERSON [DC]", "let somebody have another picture of himself, or the one before", change_portrait},
    {"holds", "PERSON WHERE PATH...", "whether a chat's newest messages are these files; says how many in each album",
     compare_files},
    {"release", "DC VERSION LANE=PATH...", "release a version of the program, signed for the rehearsal",
     publish_release},
    {"datatype", "DC [NAME]", "publish the datatype that stickers need, or one of its two files", publish_datatype},
    {"expire", "", "let what clients know of the files so far be too old to fetch them", expire_references},
};

}  // namespace

// A const at this level would be seen in this file alone if commands.hpp didn't declare it extern.
// The span only points to the table, which lasts as long as the program.
const std::span<const command> file_commands = commands;
