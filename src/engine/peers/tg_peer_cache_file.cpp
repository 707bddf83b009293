/*
 * Keeps the known chats as lines of text and finds them again, one by one or as a whole list. A
 * line has the chat's number, named fields in a fixed order, and the username and title at the
 * end; the account's own entry is a "self" line without a number. Lookups of one chat parse line
 * by line and stop at the first match. A change loads the list into changed_cache, alters it there
 * and writes the file anew. Entries don't keep their numbers: these follow from the order whenever
 * the list is written or printed.
 */
#include "tg_peer_cache_file.hpp"

#include <algorithm>
#include <array>
#include <tuple>

#include "tg_console_ui.hpp"
#include "tg_locale.hpp"
#include "tg_markers.hpp"
#include "tg_print_text.hpp"
#include "tg_scan.hpp"

namespace {

constexpr const char* unlisted = "-";
// Somebody who calls himself that. Older versions don't see the blank, and take it for no name.
constexpr const char* dash = "- ";

// The list while it is changed.
tg_peer_cache changed_cache;

// --- fields of a line ---

struct peer_type {
    tg_peer_kind& kind;
};
// Any word that isn't empty counts as read, so the fields behind it are still reached. Whoever
// needs a usable peer tests entry.peer afterwards.
bool tg_read_field(std::string_view word, peer_type field)
{
    field.kind = tg_mtproto_peer_constructor_from_name(word);
    return !word.empty();
}

struct hex_id {
    std::uint64_t& id;
};
bool tg_read_field(std::string_view word, hex_id field)
{
    return tg_take_piece(word, "0x") && tg_read_field(word, tg_hex(field.id));
}

// Anything but a number stands for none.
struct hash_or_none {
    std::optional<std::uint64_t>& hash;
};
// A missing hash must not stop the fields behind it from being read: "-" leaves no hash,
// 0x00000000000000ff gives 255, and both count as read.
bool tg_read_field(std::string_view word, hash_or_none field)
{
    std::uint64_t hash = 0;
    field.hash = tg_read_field(word, hex_id{hash}) ? std::optional(hash) : std::nullopt;
    return !word.empty();
}

struct yes_or_no {
    bool& truth;
};
bool tg_read_field(std::string_view word, yes_or_no field)
{
    field.truth = word == "yes";
    return !word.empty();
}

// Indexed by the value of tg_chat_kind, for reading and for writing, so the order must be that of
// the enumeration. write_peer doesn't check the range: a new kind needs its word here.
constexpr std::array<std::string_view, 5> kind_words{"", "contact", "person", "channel", "group"};

tg_chat_kind kind_from(std::string_view word)
{
    const auto* const found = std::ranges::find(kind_words, word);
    return found != kind_words.end() ? static_cast<tg_chat_kind>(found - kind_words.begin()) : tg_chat_kind::unknown;
}

// --- lines ---

// How far a line could be read, in its order.
enum class readable { nothing, number, type, id, all };

struct peer_line {
    readable up_to = readable::nothing;
    std::uint32_t number = 0;
    tg_peer_cache_entry entry;
};

// Undoes what write_texts does: "-" is no text, and "- " is the text "-". The untrimmed text has
// to be compared, because trimming makes the two alike.
std::string_view field_text(std::string_view text)
{
    const std::string_view trimmed = tg_trimmed(text);
    return trimmed == unlisted && text != dash ? std::string_view() : trimmed;
}

// The title is the last field, since it may hold anything.
void read_texts(std::string_view line, tg_peer_cache_entry& entry)
{
    constexpr std::string_view before_title = " title ";
    constexpr std::string_view before_username = " username ";
    const std::size_t title = line.find(before_title);
    if (title != line.npos)
        entry.title = field_text(line.substr(title + before_title.size()));
    // Without this cut the username would run on through the title. When there is no title, npos
    // leaves the line whole.
    line = line.substr(0, title);
    const std::size_t username = line.find(before_username);
    if (username != line.npos)
        entry.username = field_text(line.substr(username + before_username.size()));
}

// Names and values are counted alike, so a pair that is half read doesn't count: a line whose id
// is no hex number stops after 5 fields and is readable up to its type. From 6 to 15, the id is
// known but something behind it is missing.
readable read_up_to(int fields)
{
    // Each has its name before it.
    constexpr int all = 2 * 8;
    return fields == all ? readable::all
           : fields >= 6 ? readable::id
           : fields >= 4 ? readable::type
           : fields >= 2 ? readable::number
                         : readable::nothing;
}

// The username and title are found by their names and not by counting, so a line with a broken
// field still gives them. The other fields must come in just the order that write_peer keeps.
peer_line read_peer_line(std::string_view line)
{
    peer_line read;
    tg_peer_cache_entry& entry = read.entry;
    read_texts(line, entry);
    read.up_to = read_up_to(tg_take_fields(line, tg_word{"peer"}, read.number, tg_word{"type"},
                                           peer_type{entry.peer.kind}, tg_word{"id"}, hex_id{entry.peer.id},
                                           tg_word{"access_hash"}, hash_or_none{entry.access_hash}, tg_word{"top"},
                                           entry.top_message, tg_word{"unread"}, entry.unread, tg_word{"self"},
                                           yes_or_no{entry.self}, tg_word{"bot"}, yes_or_no{entry.bot}));
    // write_peer leaves out an unknown kind. The next word is then "username", and the entry keeps
    // the kind it began with.
    if (tg_take_word(line) == "kind")
        entry.kind = kind_from(tg_take_word(line));
    return read;
}

// The account itself has no number. Older versions wrote no id, and pass over it.
std::optional<tg_peer_cache_entry> read_self_line(std::string_view line)
{
    if (!line.starts_with("self "))
        return std::nullopt;
    tg_peer_cache_entry entry;
    entry.peer.kind = tg_peer_kind::user;
    entry.self = true;
    read_texts(line, entry);
    (void)tg_take_fields(line, tg_word{"self"}, tg_word{"id"}, hex_id{entry.peer.id});
    return entry;
}

// Longer lines were never written.
using line_room = std::array<char, 512>;

// The first line that the condition holds for.
template <class condition>
std::optional<peer_line> find_line(const char* path, condition is_wanted)
{
    line_room room;
    tg_file_lines lines(path, room);
    // The header and the "self" line don't begin with "peer", so they never reach a number and
    // is_wanted isn't asked about them.
    for (std::string_view line; lines.next(line);)
        if (const peer_line read = read_peer_line(line); read.up_to >= readable::number && is_wanted(read))
            return read;
    return std::nullopt;
}

// A chat's number as it is typed; 0 for anything else.
std::uint32_t number_from(std::string_view key)
{
    return tg_parse_decimal_ulong(key).value_or(0);
}

void write_texts(std::FILE* file, const tg_peer_cache_entry& entry)
{
    const auto write = [file](std::string_view text) {
        tg_mtproto_write_cache_text(file, text.empty() ? unlisted : text == unlisted ? dash : text);
    };
    tg_print(file, "username ");
    write(entry.username);
    tg_print(file, " title ");
    write(entry.title);
    tg_print(file, "\n");
}

// Not for the account's own entry, which is why "self no" is fixed text. An id of 42 becomes
// 0x000000000000002a.
void write_peer(std::FILE* file, std::uint32_t number, const tg_peer_cache_entry& entry)
{
    const auto yes_no = [](bool truth) { return truth ? "yes" : "no"; };
    tg_print(file, "peer %lu type %s id 0x%016lx access_hash ", number,
             tg_mtproto_peer_constructor_name(entry.peer.kind), entry.peer.id);
    if (const std::optional<std::uint64_t> hash = entry.input_peer().access_hash)
        tg_print(file, "0x%016lx", *hash);
    else
        tg_print(file, unlisted);
    tg_print(file, " top %lu unread %lu self no bot %s ", entry.top_message, entry.unread, yes_no(entry.bot));
    if (entry.kind != tg_chat_kind::unknown)
        tg_print(file, "kind %s ", kind_words[static_cast<std::size_t>(entry.kind)]);
    write_texts(file, entry);
}

void write_cache(std::FILE* file, const tg_peer_cache& cache)
{
    const std::span entries = cache.entries();
    const auto is_listed = [](const tg_peer_cache_entry& each) { return !each.self; };
    const auto is_user = [](const tg_peer_cache_entry& each) {
        return !each.self && each.peer.kind == tg_peer_kind::user;
    };
    tg_print(file, "mtproto-peer-cache-v1\ncount %lu total_dialogs %lu users %lu chats %lu\n",
             std::ranges::count_if(entries, is_listed), cache.total_dialogs, std::ranges::count_if(entries, is_user),
             cache.chats);
    // Searches from the end: if several entries are marked self, the last one is written.
    const auto self = std::find_if_not(entries.rbegin(), entries.rend(), is_listed);
    if (self != entries.rend()) {
        tg_print(file, "self ");
        if (self->peer.id != 0)
            tg_print(file, "id 0x%016lx ", self->peer.id);
        write_texts(file, *self);
    }
    // Numbers are given anew in the order of the list, without gaps and without the account
    // itself. Whatever moves a chat changes the number that commands call it by.
    std::uint32_t number = 0;
    for (const tg_peer_cache_entry& each : entries)
        if (is_listed(each))
            write_peer(file, ++number, each);
    if (cache.full)
        tg_print(file, "truncated yes\n");
}

// Always false. Nobody has to listen.
bool fail(const tg_mtproto_report& report, std::string_view reason)
{
    if (report.log != nullptr)
        report.line("%s", reason);
    return false;
}

bool write_file(tg_file_replacement& file, const tg_peer_cache& cache, const tg_mtproto_report& report)
{
    if (!file)
        return fail(report, "peer-cache-open-failed");
    write_cache(file.stream(), cache);
    return file.commit() == tg_file_status::ok || fail(report, "peer-cache-close-failed");
}

// As far as the file tells of them.
bool is_same_line(const tg_peer_cache_entry& one, const tg_peer_cache_entry& other)
{
    // Has to cover what write_peer and write_texts print: a field missing here would let save()
    // take a changed list for an unchanged one.
    const auto line = [](const tg_peer_cache_entry& each) {
        return std::tuple(each.peer, each.input_peer().access_hash, each.top_message, each.unread, each.self, each.bot,
                          each.kind, each.username.view(), each.title.view());
    };
    return line(one) == line(other);
}

void add_loaded(tg_peer_cache& cache, const tg_peer_cache_entry& entry)
{
    if (cache.count < cache.entry_list.size())
        cache.entry_list[cache.count++] = entry;
    else
        cache.full = true;
}

tg_peer_cache_entry* owner_of(tg_peer_cache& stored)
{
    const std::span entries = stored.entries();
    const auto self = std::ranges::find(entries, true, &tg_peer_cache_entry::self);
    return self != entries.end() ? &*self : nullptr;
}

// A list has one owner, also when somebody else's command adds chats to it.
bool is_other_owner(const tg_peer_cache_entry& news, tg_peer_cache& stored)
{
    // Only news about an account can be turned away. With an owner of id 42, self news of id 7 are
    // somebody else's. An owner with id 0 came from a line without one, and the news may take its
    // place.
    const tg_peer_cache_entry* const owner = news.self ? owner_of(stored) : nullptr;
    return owner != nullptr && owner->peer.id != 0 && owner->peer != news.peer;
}

tg_peer_cache_entry* place_for(const tg_peer_cache_entry& news, tg_peer_cache& stored)
{
    // Older versions kept the account's own entry without its id.
    tg_peer_cache_entry* const owner = news.self ? owner_of(stored) : nullptr;
    return owner != nullptr ? owner : tg_peer_cache_add(stored, news.peer);
}

// Keeps what the news don't tell. False when there is no room.
bool merge_entry(const tg_peer_cache_entry& news, tg_peer_cache& stored)
{
    tg_peer_cache_entry* const known = place_for(news, stored);
    if (known == nullptr)
        return false;
    const tg_peer_cache_entry old = *known;
    *known = news;
    // A min hash doesn't displace one that is already stored, but it is taken when the old entry
    // has none. The flag moves together with its hash, so the two still belong to each other.
    if ((!news.access_hash || news.hash_is_min) && old.access_hash) {
        known->access_hash = old.access_hash;
        known->hash_is_min = old.hash_is_min;
    }
    // An empty title counts as not told, not as removed, so merging never clears one. The username
    // and the kind are treated alike.
    if (news.title.empty())
        known->title = old.title;
    if (news.username.empty())
        known->username = old.username;
    if (news.kind == tg_chat_kind::unknown)
        known->kind = old.kind;
    // Only an answer about the chat's messages knows these: a name that was looked up reads none.
    if (news.top_message == 0) {
        // The two go together: news with a top message bring their unread count even when it is 0,
        // so a chat that was read drops to 0.
        known->top_message = old.top_message;
        known->unread = old.unread;
    }
    return true;
}

}  // namespace

void tg_mtproto_write_cache_text(std::FILE* file, std::string_view text)
{
    // A line end inside a title would split the entry, and its rest would be read as a line of its
    // own. A marker whose sign is '\0' is left out.
    for (const char letter : text) {
        const char written = tg_is_tab_or_line_end(letter) ? ' '
                             : tg_is_marker(letter)        ? tg_marker_sign(letter)
                                                           : letter;
        if (written != '\0')
            std::putc(written, file);
    }
}

bool tg_mtproto_save_peer_cache_file(const char* path, const tg_peer_cache& cache, std::FILE* log,
                                     std::string_view label)
{
    tg_file_replacement file = tg_file_fopen_replace(path);
    return write_file(file, cache, {log, label});
}

bool tg_mtproto_load_peer_cache_file(const char* path, tg_peer_cache& cache)
{
    cache.clear();
    line_room room;
    tg_file_lines lines(path, room);
    for (std::string_view line; lines.next(line);) {
        // A chat's line needs all its fields here, while find_line is content with fewer. A
        // damaged line can therefore be found by its number and still be missing from the loaded
        // list.
        if (const std::optional<tg_peer_cache_entry> self = read_self_line(line))
            add_loaded(cache, *self);
        else if (const peer_line read = read_peer_line(line); read.up_to == readable::all && read.entry.peer)
            add_loaded(cache, read.entry);
    }
    cache.recount();
    return cache.count > 0;
}

bool tg_mtproto_merge_peer_cache(tg_peer_cache& stored, const tg_peer_cache& fresh)
{
    stored.total_dialogs = std::max(stored.total_dialogs, fresh.total_dialogs);
    // No room for one entry doesn't end the merging: merge_entry stands before &&, so later news
    // of chats already listed are still taken over.
    bool has_room = true;
    // The owner is checked first, since place_for hands self news the owner's place without
    // comparing ids.
    for (const tg_peer_cache_entry& news : fresh.entries())
        if (!is_other_owner(news, stored))
            has_room = merge_entry(news, stored) && has_room;
    stored.full = stored.full || fresh.full;
    stored.recount();
    return has_room;
}

void tg_mtproto_print_peers(const tg_peer_cache& cache, const tg_mtproto_report& report, bool with_unread)
{
    const auto print_name = [&report](const char* what, std::string_view name) {
        if (name.empty())
            return;
        tg_print(report.log, what);
        tg_mtproto_print_cache_text(report.log, name);
    };
    // Counts as write_cache does, without the account itself, so the numbers shown are those in
    // the file once this list is saved.
    std::uint32_t number = 0;
    for (const tg_peer_cache_entry& each : cache.entries()) {
        if (each.self)
            continue;
        tg_print(report.log, "%s: peer %lu type %s id 0x%016lx", report.label, ++number,
                 tg_mtproto_peer_constructor_name(each.peer.kind), each.peer.id);
        print_name(" title ", each.title);
        print_name(" username ", each.username);
        if (with_unread)
            tg_print(report.log, " unread %lu", each.unread);
        tg_print(report.log, "\n");
    }
}

bool tg_mtproto_load_peer_cache_peer(const char* path, std::string_view key, tg_input_peer& peer, std::FILE* log,
                                     std::string_view label)
{
    const tg_mtproto_report report{log, label};
    peer = {};
    if (key == "self") {
        peer.kind = tg_peer_kind::self;
        return true;
    }
    const std::uint32_t number = number_from(key);
    if (number == 0 || path == nullptr)
        return fail(report, "invalid-peer-cache-arguments");
    if (!tg_file_is_readable(path))
        return fail(report, "peer-cache-open-failed");
    // Matches the number alone, so a line with the right number and broken fields is reported as a
    // parse failure and not as missing.
    const std::optional<peer_line> line =
        find_line(path, [number](const peer_line& each) { return each.number == number; });
    if (!line)
        return fail(report, "peer-cache-index-not-found");
    if (line->up_to < readable::id)
        return fail(report, "peer-cache-parse-failed");
    if (!line->entry.peer)
        return fail(report, "peer-cache-type-unsupported");
    const tg_input_peer found{line->entry.peer, line->entry.access_hash};
    if (!found.is_reachable())
        return fail(report, "peer-cache-access-hash-missing");
    peer = found;
    return true;
}

bool tg_mtproto_load_peer_cache_label(const char* path, std::string_view key, tg_peer_label& label)
{
    label.clear();
    if (key == "self") {
        label = tg_locale_utf8(tg_str(1786, "Saved Messages"));
        return true;
    }
    const std::uint32_t number = number_from(key);
    if (number == 0)
        return false;
    const std::optional<peer_line> line = find_line(
        path, [number](const peer_line& each) { return each.number == number && each.up_to >= readable::type; });
    if (line)
        label = line->entry.label();
    return !label.empty();
}

bool tg_mtproto_load_self_cache_label(const char* path, tg_peer_label& label)
{
    label.clear();
    line_room room;
    tg_file_lines lines(path, room);
    for (std::string_view line; lines.next(line);)
        if (const std::optional<tg_peer_cache_entry> self = read_self_line(line)) {
            label = self->label();
            break;
        }
    return !label.empty();
}

bool tg_mtproto_peer_cache_find_by_id(const char* path, const tg_peer& peer, tg_numbered_peer& found)
{
    found = {};
    const std::optional<peer_line> line = find_line(
        path, [&peer](const peer_line& each) { return each.up_to >= readable::id && each.entry.peer == peer; });
    if (!line)
        return false;
    found.number = line->number;
    found.label = line->entry.label();
    return true;
}

// The file is opened before its list is loaded, so the list is read while the change already holds
// the file. stored_ keeps the list as it was loaded, for save() to compare with.
tg_peer_cache_change::tg_peer_cache_change(const char* path, const tg_mtproto_report& report)
    : cache(changed_cache), report_(report), file_(tg_file_fopen_change(path))
{
    (void)tg_mtproto_load_peer_cache_file(path, cache);
    stored_.assign(cache.entries().begin(), cache.entries().end());
}

// Order counts in the comparison, so two chats that changed places are a change. When the file
// couldn't be opened, write_file is reached and reports it.
bool tg_peer_cache_change::save()
{
    // Also an empty list gets a file.
    if (file_ && !stored_.empty() && std::ranges::equal(stored_, cache.entries(), is_same_line))
        return true;
    return write_file(file_, cache, report_);
}

bool tg_mtproto_peer_cache_add_selected(const char* path, const tg_peer_cache_entry& entry, tg_numbered_peer& added,
                                        std::FILE* log)
{
    added = {};
    if (!entry.can_be_opened())
        return false;
    tg_peer_cache_change change(path, {log, "chat cache"});
    if (!merge_entry(entry, change.cache))
        return false;
    change.cache.recount();
    if (!change.save())
        return false;
    const std::span entries = change.cache.entries();
    const auto place = std::ranges::find(entries, entry.peer, &tg_peer_cache_entry::peer);
    const auto is_listed = [](const tg_peer_cache_entry& each) { return !each.self; };
    // Counts the chats up to and including this one, as write_cache numbers them. In the list
    // self, A, B, the chat B is the third entry and has number 2.
    added.number = static_cast<std::uint32_t>(std::count_if(entries.begin(), place + 1, is_listed));
    added.label = place->label();
    return true;
}

bool tg_mtproto_peer_cache_reorder_public_index(const char* path, std::uint32_t from, std::uint32_t to, std::FILE* out)
{
    const auto say = [out](const char* text) {
        if (out != nullptr)
            tg_print(out, "%s", tg_console_ui_text(text));
        return false;
    };
    tg_peer_cache_change change(path, {nullptr, ""});
    tg_peer_cache& cache = change.cache;
    if (cache.count == 0)
        return say(tg_str(2114, "No cached chats to reorder.\n"));
    // The account itself is no chat, wherever it stands.
    std::array<std::uint32_t, std::tuple_size_v<decltype(cache.entry_list)>> places;
    // Maps numbers to positions: with the account at position 1, the chats 1, 2 and 3 stand at 0,
    // 2 and 3.
    std::uint32_t count = 0;
    for (std::uint32_t i = 0; i < cache.count; ++i)
        if (!cache.entry_list[i].self)
            places[count++] = i;
    if (from == 0 || to == 0 || from > count || to > count)
        return false;
    // Swaps the chat with one neighbour after another, so those in between keep their order and
    // shift by one: from 1 to 3, A B C D becomes B A C D and then B C A D. The account's entry
    // isn't in places and stays put.
    for (; from < to; ++from)
        std::swap(cache.entry_list[places[from - 1]], cache.entry_list[places[from]]);
    // Towards the front, from 4 to 2, A B C D becomes A B D C and then A D B C. With equal numbers
    // neither loop runs.
    for (; from > to; --from)
        std::swap(cache.entry_list[places[from - 1]], cache.entry_list[places[from - 2]]);
    return change.save() || say(tg_str(2115, "Could not save chat order.\n"));
}
