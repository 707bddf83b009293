/*
 * Turns the text of a manifest into a record and checks that the release key signed it. The parser
 * goes line by line and notes where the signature line begins; the text before that place is then
 * hashed, padded and compared with what RSA makes of the signature. The remaining functions answer
 * questions about lanes, catalogs and names for the code that installs.
 */
#include "tg_version_manifest.hpp"

#include <algorithm>

#include "tg_catalog.hpp"
#include "tg_format.hpp"
#include "tg_hex.hpp"
#include "tg_mtproto_bigint.hpp"
#include "tg_mtproto_crypto.hpp"
#include "tg_release.hpp"
#include "tg_scan.hpp"

namespace {

// The line end is part of it, so a text with carriage returns is malformed from its first line.
constexpr std::string_view head = "Sorvane update 1\n";
constexpr std::string_view old_system = "os3-68000";

constexpr std::string_view in_number = "0123456789";
constexpr std::string_view in_hex = "0123456789abcdef";
constexpr std::string_view in_version = "0123456789abcdefghijklmnopqrstuvwxyz.";
constexpr std::string_view in_lane = "0123456789abcdefghijklmnopqrstuvwxyz-_";
// No blank, which would end the word, and neither ':' nor '/', so that a name can't contain a
// path.
constexpr std::string_view in_file_name = "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ.-_";

// An empty text fails, so two blanks in a row spoil a line.
bool consists_of(std::string_view text, std::string_view letters)
{
    return !text.empty() && text.find_first_not_of(letters) == text.npos;
}

// One word of a line: what stands before its first blank, which is taken too.
template <std::size_t room>
bool take_word(std::string_view& line, std::string_view letters, tg_plain_text<room>& word)
{
    // A word needs a blank behind it, so the last one of a line can't be taken this way:
    // `read_entry` finds the digest in what is left.
    const std::size_t blank = line.find(' ');
    if (blank == line.npos)
        return false;
    word.clear();
    const std::string_view text = line.substr(0, blank);
    line.remove_prefix(blank + 1);
    return consists_of(text, letters) && word.append(text);
}

// A second version line is refused, since the first has filled the field. The version starts with
// a digit and must fit into the field whole.
bool read_version(std::string_view text, tg_update_manifest& manifest)
{
    return manifest.version.empty() && consists_of(text, in_version) && consists_of(text.substr(0, 1), in_number) &&
           manifest.version.append(text);
}

bool read_entry(std::string_view line, tg_update_manifest& manifest)
{
    constexpr std::uint32_t largest_file = 16777216;
    // One entry too many spoils the manifest instead of being dropped silently.
    if (manifest.count == manifest.entry_list.size())
        return false;
    tg_update_manifest_entry entry;
    tg_plain_text<10> size;
    // The size has at most nine digits, which 32 bits hold, before it is measured against the
    // limit. What remains of the line must be exactly the 64 digits of the digest, with nothing
    // behind them. A lane that is there already is refused, so a lookup by lane has one answer at
    // most.
    if (!take_word(line, in_lane, entry.lane) || !take_word(line, in_file_name, entry.file_name) ||
        !take_word(line, in_number, size) || !tg_read_field(size, entry.size) || entry.size == 0 ||
        entry.size > largest_file || line.size() != entry.sha256.capacity() || !consists_of(line, in_hex) ||
        tg_update_manifest_lane(manifest, entry.lane) != nullptr)
        return false;
    entry.sha256 = line;
    manifest.entry_list[manifest.count++] = entry;
    return true;
}

bool read_signature(std::string_view digits, tg_update_manifest& manifest)
{
    return consists_of(digits, in_hex) && tg_read_hex(digits, manifest.signature);
}

// The block that a signature hides (RFC 8017, EMSA-PKCS1-v1_5).
tg_bigint block_for(std::string_view text)
{
    // The fixed bytes that name SHA-256 in front of the digest.
    constexpr std::array<std::uint8_t, 19> is_sha256{0x30, 0x31, 0x30, 0x0D, 0x06, 0x09, 0x60, 0x86, 0x48, 0x01,
                                                     0x65, 0x03, 0x04, 0x02, 0x01, 0x05, 0x00, 0x04, 0x20};
    const tg_sha256_digest digest = tg_mtproto_sha256(tg_bytes_of(text));
    tg_bigint block;
    block.fill(0xFF);
    block[0] = 0;
    block[1] = 1;
    // Filled from the back: the digest, the 19 bytes before it, then a zero. In a block of 256
    // bytes, 202 of 0xFF remain between that zero and the leading 0 and 1.
    const auto end = std::copy_backward(digest.begin(), digest.end(), block.end());
    *(std::copy_backward(is_sha256.begin(), is_sha256.end(), end) - 1) = 0;
    return block;
}

}  // namespace

tg_update_manifest_status tg_update_manifest_parse(std::string_view text, tg_update_manifest& manifest)
{
    using status = tg_update_manifest_status;
    manifest = {};
    if (!text.starts_with(head))
        return status::malformed;
    for (std::size_t begin = head.size(); begin < text.size();) {
        // When the last line has no line end, `substr` cuts at the end of the text, and `next`
        // lies one behind it.
        std::string_view line = text.substr(begin, text.find('\n', begin) - begin);
        const std::size_t next = begin + line.size() + 1;
        if (tg_take_piece(line, "signature ")) {
            // The signature is for everything before its own line, the line end in front of it
            // included.
            manifest.signed_length = static_cast<std::uint32_t>(begin);
            // Nothing may follow the signature, as it wouldn't be signed, and a version and at
            // least one entry must have come before.
            const bool is_whole = next >= text.size() && !manifest.version.empty() && manifest.count > 0;
            return is_whole && read_signature(line, manifest) ? status::ok : status::malformed;
        }
        const bool is_version = tg_take_piece(line, "version ");
        // A line that isn't a version has to be an entry, so a blank or unknown line makes the
        // text malformed.
        if (!(is_version ? read_version(line, manifest) : read_entry(line, manifest)))
            return status::malformed;
        begin = next;
    }
    // The text ended without a signature line.
    return status::malformed;
}

tg_update_manifest_status tg_update_manifest_read(std::string_view text, tg_update_manifest& manifest)
{
    // `signed_length` and the signature are valid only after a complete parse, so this has to come
    // first.
    const tg_update_manifest_status status = tg_update_manifest_parse(text, manifest);
    if (status != tg_update_manifest_status::ok)
        return status;
    const std::string_view signed_text = text.substr(0, manifest.signed_length);
    return tg_update_signature_ok(signed_text, manifest.signature, tg_update_release_modulus)
               ? status
               : tg_update_manifest_status::not_signed;
}

bool tg_update_signature_ok(std::string_view text, const std::array<std::uint8_t, 256>& signature,
                            const std::array<std::uint8_t, 256>& modulus)
{
    constexpr std::array<std::uint8_t, 3> exponent{1, 0, 1};
    const tg_bigint value = tg_mtproto_bigint_from_bytes(signature);
    const tg_bigint limit = tg_mtproto_bigint_from_bytes(modulus);
    // RSA works modulo the key, so a signature with the modulus added would give the same block;
    // the range check lets one form through. The whole block is compared, padding included, and
    // not just the digest in it.
    return tg_mtproto_bigint_cmp(value, limit) < 0 &&
           tg_mtproto_bigint_mod_exp(value, exponent, limit) == block_for(text);
}

const tg_update_manifest_entry* tg_update_manifest_lane(const tg_update_manifest& manifest, std::string_view lane)
{
    for (const tg_update_manifest_entry& entry : manifest.entries())
        if (entry.lane == lane)
            return &entry;
    return nullptr;
}

bool tg_update_entry_is_catalog(const tg_update_manifest_entry& entry, std::string_view lane)
{
    // The hyphen keeps the two apart: "catt-deutsch" doesn't start with "cat-".
    return entry.lane.view().starts_with(lane == old_system ? "catt-" : "cat-");
}

std::string_view tg_update_catalog_tag(const tg_update_manifest_entry& entry)
{
    std::string_view tag = entry.lane;
    return tg_take_piece(tag, "catt-") || tg_take_piece(tag, "cat-") ? tag : std::string_view();
}

tg_plain_text<32> tg_update_catalog_language(tg_bytes_in file)
{
    // The cast matters where `char` is signed: the letters above 127, as in "français", would be
    // negative there and count as control characters.
    const auto is_unfit = [](char letter) {
        return static_cast<unsigned char>(letter) < 32 ||
               std::string_view("/:\\\x7F").find(letter) != std::string_view::npos;
    };
    std::optional<tg_bytes_in> chunks = tg_catalog_chunks(file);
    while (chunks) {
        const std::optional<tg_catalog_chunk> chunk = tg_catalog_take_chunk(*chunks);
        if (!chunk)
            break;
        if (chunk->id != "LANG")
            continue;
        const std::string_view data = tg_text_of(chunk->data);
        const std::string_view name = data.substr(0, data.find('\0'));
        tg_plain_text<32> language;
        // The name needs its closing zero within the chunk; without one, it is as long as the data
        // and is refused. The first LANG chunk decides, good or not.
        const bool is_good = name.size() < data.size() && !name.starts_with('.') &&
                             std::ranges::none_of(name, is_unfit) && language.append(name);
        return is_good ? language : tg_plain_text<32>();
    }
    return {};
}

tg_plain_text<48> tg_update_manifest_name(std::string_view version)
{
    // "0.9" gives "Sorvane-update-0.9.txt". At 23 characters the name has 42, which still fits.
    constexpr std::size_t longest_version = 23;
    tg_plain_text<48> name;
    if (version.size() <= longest_version)
        tg_format(name, "Sorvane-update-%s.txt", version);
    return name;
}
