/*
 * Brings a signed release from the channel onto the disk: its manifest first, then the program,
 * then the catalogs in the user's languages. What is fetched lands under a temporary name and
 * reaches its place through `tg_install_over`, with the digest that the manifest gives. A catalog
 * for the running version takes the same path without the program. Both ways hold the turn file
 * while they work, because the temporary names are fixed. Refusals leave their wording in the
 * caller's `source.reason`.
 */
#include "tg_version_install.hpp"

#include <array>
#include <string>

#include "tg_file.hpp"
#include "tg_guard.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_release.hpp"
#include "tg_version.hpp"

namespace {

using result = tg_update_result;

// PROGDIR: is AmigaOS's name for the drawer that the program was loaded from, so these four don't
// depend on the current directory, as the manifest's relative path does.
constexpr const char* program = "PROGDIR:Sorvane";
constexpr const char* new_program = "PROGDIR:Sorvane.new";
constexpr const char* old_program = "PROGDIR:Sorvane.old";
constexpr const char* turn_file = "PROGDIR:Sorvane.turn";
constexpr const char* manifest_file = "data/telegram-update-manifest.txt";

result refuse(tg_update_source& source, result how, const tg_wording& reason)
{
    source.reason = tg_str(reason);
    return how;
}

// Two programs would take each other's files away.
result refuse_second(tg_update_source& source)
{
    source.reason = "Another Sorvane is updating here just now";
    return result::failed;
}

// Size and digest go along with the name, so that a file can be told from another one of that
// name. They come from a manifest whose signature was checked before.
result fetch(tg_update_source& source, const tg_update_manifest_entry& entry, const char* destination)
{
    return tg_mtproto_fetch_channel_file_on(source, tg_release_channels(), {entry.file_name, entry.size, entry.sha256},
                                            destination);
}

// The offered version must be strictly higher: with 0.9 running, neither 0.9 nor 0.8 is installed.
// A version that can't be parsed, on either side, is refused as well, which `replace_program`
// relies on when it compares with the running one.
bool can_install(std::string_view version)
{
    const std::optional<tg_update_version> offered = tg_update_parse(version);
    const std::optional<tg_update_version> running = tg_update_parse(tg_version);
    return std::string_view(tg_update_lane()) != "host" && offered && running && *offered > *running;
}

// --- what belongs to a version ---

result read_manifest(tg_update_source& source, std::string_view version, tg_update_manifest& manifest)
{
    tg_plain_text<4096> text;
    const tg_file_status read = tg_file_read_text(manifest_file, text);
    // The text is in memory by now, so the file goes before its content is judged, and no way out
    // of here leaves it behind.
    tg_file_remove(manifest_file);
    // A file that couldn't be read counts as malformed and ends in the same refusal.
    const tg_update_manifest_status status =
        read == tg_file_status::ok ? tg_update_manifest_read(text, manifest) : tg_update_manifest_status::malformed;
    if (status == tg_update_manifest_status::not_signed) {
        tg_gui_log("update: the manifest is not signed by the author");
        return refuse(source, result::no_update, {1807, "The update is not signed by its author"});
    }
    // A good signature isn't enough: a manifest signed for 0.8 that came under the name of 0.9 is
    // refused. The two are compared as text, so "0.9" and "0.9.0" differ here although they parse
    // to equal versions.
    if (status != tg_update_manifest_status::ok || manifest.version != version) {
        tg_gui_log("update: the manifest is not one for this version");
        return refuse(source, result::no_update, {1808, "The update's manifest is not right"});
    }
    return result::done;
}

// Nothing but the name is asked for, since the manifest's size and digest aren't known beforehand.
// `read_manifest` vouches for the content through the signature.
result fetch_manifest(tg_update_source& source, std::string_view version, tg_update_manifest& manifest)
{
    tg_gui_log("update: fetching the manifest");
    tg_file_make_data_drawer();
    const result fetched = tg_mtproto_fetch_channel_file_on(source, tg_release_channels(),
                                                            {tg_update_manifest_name(version)}, manifest_file);
    return fetched == result::done ? read_manifest(source, version, manifest) : fetched;
}

// --- the program ---

result fetch_program(tg_update_source& source, const tg_update_manifest_entry& entry)
{
    // What an interrupted try may have left under this name must not be taken for the new program.
    tg_file_remove(new_program);
    tg_gui_log("update: fetching the program");
    const result fetched = fetch(source, entry, new_program);
    if (fetched == result::not_there)
        return refuse(source, fetched, {1810, "The program is not in the channel yet"});
    if (fetched == result::wrong_file)
        return refuse(source, fetched, {1811, "The program that came is not the signed one"});
    return fetched;
}

// By the line that the system reads, too; nothing for a file without one. The words to look for are in the program once
// more, without a number.
std::optional<tg_update_version> version_in(const char* file)
{
    // Reads the file in blocks and carries the last 30 bytes over to the next one: 14 for the
    // cookie and 16 for the version, of which the parser reads 14 at most ("9999.9999.9999").
    // After a first full block of 4096 bytes, places up to 4065 are judged and the rest waits. A
    // short block is the last one and is judged to its end.
    constexpr std::string_view cookie = "$VER: Sorvane ";
    constexpr std::size_t longest = cookie.size() + 16;
    const tg_open_file stream = tg_file_fopen_read(file);
    if (stream == nullptr)
        return std::nullopt;
    std::array<char, 4096> block;
    std::string text;
    for (std::size_t count = block.size(); count == block.size();) {
        count = std::fread(block.data(), 1, block.size(), stream.get());
        text.append(block.data(), count);
        // The line may go on in the next block.
        const std::size_t end = count < block.size() ? text.size() : text.size() - longest;
        // A cookie without a number behind it doesn't end the search; the next one is tried.
        for (std::size_t at = text.find(cookie); at < end; at = text.find(cookie, at + 1))
            if (const auto version = tg_update_parse(std::string_view(text).substr(at + cookie.size())))
                return version;
        text.erase(0, end);
    }
    return std::nullopt;
}

// The program's name leads to the old program until the last step, and from then on to the new one.
result replace_program(tg_update_source& source, const tg_update_manifest_entry& entry)
{
    // Removes the fetched file on each way out, whether the installation worked or not.
    const tg_at_scope_end tidy([] { tg_file_remove(new_program); });
    // The digest does double duty: an empty one tells that there is no readable program under this
    // name, and otherwise it is what the kept copy has to match.
    const tg_plain_text<65> old_digest = tg_gui_file_sha256_hex(program);
    if (old_digest.empty())
        return refuse(source, result::not_written, {1812, "The program is not called Sorvane here: update it by hand"});
    // An update that is installed once more before the next start doesn't push the old program out, nor does the next
    // update: nobody knows yet whether the program between them starts.
    const bool has_working_one = tg_file_exists(old_program) && version_in(program) > tg_update_parse(tg_version);
    // The old program is copied unless the one in place is the offered one already, or is newer
    // than the one that runs. Say 0.8 runs, 0.9 was installed and 1.0 comes before a restart:
    // Sorvane.old stays 0.8, which is known to start, and 0.9 is overwritten. If the version in
    // place can't be read, it compares as lower than the running one, and the copy is made.
    if (old_digest != entry.sha256.view() && !has_working_one &&
        !tg_install_over(program, old_program, old_digest, tg_file_access::program))
        return refuse(source, result::not_written, {1813, "Could not keep the old program as Sorvane.old"});
    // What is checked is the copy that takes the program's place, whatever becomes of the other file.
    if (!tg_install_over(new_program, program, entry.sha256, tg_file_access::program)) {
        tg_gui_log("update: the new program could not be written, old back");
        return refuse(source, result::not_written, {1814, "Could not write the new program: the old one is back"});
    }
    tg_gui_log("update: installed");
    return result::done;
}

// --- translations ---

// The first of the user's languages that will do; empty when none does.
template <class predicate>
tg_language_name find_wanted(predicate will_do)
{
    // The list of languages ends with an empty name, so one return serves both a match and the
    // end. `will_do` isn't asked about the empty name.
    for (int n = 0;; ++n)
        if (const tg_language_name language = tg_locale_wanted(n); language.empty() || will_do(language))
            return language;
}

bool is_wanted(std::string_view language)
{
    return !find_wanted([&](std::string_view wanted) { return wanted == language; }).empty();
}

// The lane is tested as well as the tag, since "cat-deutsch" and "catt-deutsch" may stand in one
// manifest with the same tag.
const tg_update_manifest_entry* find_catalog(const tg_update_manifest& manifest, std::string_view language)
{
    for (const tg_update_manifest_entry& entry : manifest.entries())
        if (tg_update_entry_is_catalog(entry, tg_update_lane()) && tg_update_catalog_tag(entry) == language)
            return &entry;
    return nullptr;
}

const char* word_for_catalog(result how)
{
    switch (how) {
        case result::done:
            return "update: a catalog installed";
        case result::not_written:
            return "update: a catalog could not be written";
        case result::wrong_file:
            return "update: a catalog is not its language, left out";
        default:
            return "update: a catalog did not come, the old one stays";
    }
}

// Installs the catalogs of all the user's languages that the release has, where
// `tg_mtproto_language_fetch_on` stops at the first. A failure is logged and the next one is
// tried. Each has a source of its own, so that its reason doesn't reach a caller who is told that
// the update is done.
void install_catalogs(const tg_update_source& source, const tg_update_manifest& manifest)
{
    for (const tg_update_manifest_entry& entry : manifest.entries()) {
        if (!tg_update_entry_is_catalog(entry, tg_update_lane()) || !is_wanted(tg_update_catalog_tag(entry)))
            continue;
        // The program is installed, whatever becomes of them.
        tg_update_source own{source.home, source.files, source.log};
        tg_catalog_name language;
        tg_gui_log(word_for_catalog(tg_mtproto_update_catalog_one(own, entry, language)));
    }
}

// A LANG chunk that begins behind the first 256 bytes isn't found, and the language is then empty.
tg_catalog_name language_of(const char* catalog)
{
    std::array<std::uint8_t, 256> start;
    return tg_update_catalog_language(tg_file_read_beginning(catalog, start));
}

// "deutsch" gives "PROGDIR:Catalogs/deutsch/sorvane.catalog". With the name cut at 31 characters,
// the drawer takes at most 48 and the file 64, so both fit.
struct catalog_place {
    explicit catalog_place(std::string_view language)
    {
        tg_format(drawer, "PROGDIR:Catalogs/%.31s", language);
        tg_format(file, "%s/sorvane.catalog", drawer);
    }

    tg_plain_text<64> drawer;
    tg_plain_text<96> file;
};

}  // namespace

tg_update_result tg_mtproto_update_install_on(tg_update_source& source, std::string_view version)
{
    source.reason.clear();
    if (!can_install(version))
        return refuse(source, result::no_update, {1805, "No update to install"});
    // Held until the function returns, through the fetching and the exchange of the programs.
    const tg_file_turn turn(turn_file);
    if (turn.is_taken())
        return refuse_second(source);
    tg_update_manifest manifest;
    const result announced = fetch_manifest(source, version, manifest);
    if (announced == result::not_there)
        return refuse(source, announced, {1806, "The update is not in the channel yet"});
    // `read_manifest` has worded its refusals already, so the reason is left as it is.
    if (announced != result::done)
        return announced;
    const tg_update_manifest_entry* const entry = tg_update_manifest_lane(manifest, tg_update_lane());
    if (entry == nullptr)
        return refuse(source, result::not_there, {1809, "No update for this system in that version"});
    if (const result fetched = fetch_program(source, *entry); fetched != result::done)
        return fetched;
    if (const result replaced = replace_program(source, *entry); replaced != result::done)
        return replaced;
    // Comes last, so that a failure further up leaves the old program with the catalogs that
    // belong to it.
    install_catalogs(source, manifest);
    return result::done;
}

tg_update_result tg_mtproto_language_fetch_on(tg_update_source& source, tg_catalog_name& language)
{
    language.clear();
    source.reason.clear();
    // Without a language to look for, nothing is fetched and the turn isn't taken.
    if (tg_locale_wanted(0).empty())
        return result::no_language;
    const tg_file_turn turn(turn_file);
    if (turn.is_taken())
        return refuse_second(source);
    tg_update_manifest manifest;
    // Asks for the manifest of the version that runs, not of the newest one, since a catalog has
    // to fit the texts of its program.
    if (const result fetched = fetch_manifest(source, tg_version, manifest); fetched != result::done)
        return fetched;
    const tg_update_manifest_entry* entry = nullptr;
    // The user's order decides, not the manifest's: with "italiano" before "deutsch" and a release
    // that has just the latter, "deutsch" is taken. The search is run for what it leaves in
    // `entry`, which is null when no language matched.
    find_wanted([&](std::string_view wanted) {
        entry = find_catalog(manifest, wanted);
        return entry != nullptr;
    });
    if (entry == nullptr)
        return result::not_there;
    const result installed = tg_mtproto_update_catalog_one(source, *entry, language);
    tg_gui_log(installed == result::done ? "language: a catalog installed" : "language: the catalog was not installed");
    return installed;
}

// `language` is filled as soon as the file has come, so it may name one even when the result is
// `wrong_file` or `not_written`. The temporary file has a single name, hence the callers here hold
// the turn.
tg_update_result tg_mtproto_update_catalog_one(tg_update_source& source, const tg_update_manifest_entry& entry,
                                               tg_catalog_name& language)
{
    constexpr const char* fetched_file = "data/telegram-update-catalog.tmp";
    language.clear();
    tg_file_make_data_drawer();
    tg_file_remove(fetched_file);
    const tg_at_scope_end tidy([] { tg_file_remove(fetched_file); });
    if (const result fetched = fetch(source, entry, fetched_file); fetched != result::done)
        return fetched;
    language = language_of(fetched_file);
    const tg_language_name folded = tg_locale_fold(language);
    // The catalog's own name, folded, must be the tag in its lane. A file that says "italiano"
    // under "cat-deutsch" is refused before anything in Catalogs is touched.
    if (folded.empty() || folded != tg_update_catalog_tag(entry))
        return result::wrong_file;

    const catalog_place place(folded);
    tg_file_make_drawer("PROGDIR:Catalogs");
    tg_file_make_drawer(place.drawer.c_str());
    if (!tg_install_over(fetched_file, place.file.c_str(), entry.sha256, tg_file_access::everyone))
        return result::not_written;
    // Earlier versions used the name as it is, and their catalog would be found first. On a disk
    // that ignores letter case it may be the same drawer.
    const catalog_place before(language);
    // Without this test, the catalog that was just written would be deleted again where "Deutsch"
    // and "deutsch" are one drawer.
    if (!tg_file_is_same(before.drawer.c_str(), place.drawer.c_str())) {
        // The file goes first, since a drawer has to be empty before it can be deleted.
        tg_file_remove(before.file.c_str());
        tg_file_remove(before.drawer.c_str());
    }
    return result::done;
}
