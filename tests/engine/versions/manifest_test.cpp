/*
 * Checks how the text of an update's manifest is read and when its signature counts. parse looks
 * at the form alone, so its cases carry a signature of zeros, while read also wants the text
 * signed by the key of the releases. For blocks that no honest signer would make, the tests raise
 * them to the private exponent themselves and hand the result to the signature check. The last
 * test takes the language from the bytes of a catalog.
 */
#include "tg_version_manifest.hpp"

#include <gtest/gtest.h>

#include <string>

#include "tg_hex.hpp"
#include "tg_mtproto_bigint.hpp"
#include "tg_mtproto_crypto.hpp"
#include "tg_release.hpp"

using namespace std::string_literals;
using status = tg_update_manifest_status;

namespace {

// These texts are built in the order in which they stand here, so digest has to come before entry,
// which contains it.
const std::string digest(64, 'a');
const std::string head = "Sorvane update 1\n";
const std::string version = "version 0.9\n";
const std::string entry = "os4 Sorvane 123456 " + digest + '\n';
// 512 digits are the 256 bytes of a signature.
const std::string signature = "signature " + std::string(512, '0');

status parse(const std::string& text)
{
    tg_update_manifest manifest;
    return tg_update_manifest_parse(text, manifest);
}

// Every line gets a lane of its own, from lane0 on, since a lane that comes twice is refused and
// would hide what the number of files does.
std::string entries(int count)
{
    std::string text;
    for (int i = 0; i < count; ++i)
        text += "lane" + std::to_string(i) + " f 1 " + digest + '\n';
    return text;
}

// As openssl signs it with tests/datacentre/release-key.pem.
const std::string signed_text =
    head + version + "os4 Sorvane 1234567 0a1b0a1b0a1b0a1b0a1b0a1b0a1b0a1b0a1b0a1b0a1b0a1b0a1b0a1b0a1b0a1b\n";
// The signature covers everything before its own line, including the last line end, so a change of
// signed_text needs new digits here.
const std::string signed_manifest = signed_text +
                                    "signature "
                                    "587a75a9dd0dd2875c08e005c9dda912647f35afec3c268860efd5906614f137"
                                    "12cc35dd0b13291f0ac437e7c9a321743e7c00f77efa29c9dec29618097f037e"
                                    "da3356ca32dcce0aee1e970d7b5bb4ef503b17c5af724c0010ae273a90a2229d"
                                    "c788a55996782ba2a17c7569f60a21e32e0dfbb46fee4dc4a1355ac9a6cceed4"
                                    "06efe17e067c5f89a207cd79625ba97326f201c33aeb355806d7f27b9861b8e0"
                                    "36516fb248d7ad36b641e58732e9f8b912fd30b2027c962a2063e7667c706112"
                                    "9c71ef806f46a66fac876c4456d21401ad2c065e571f3afd2599b58c2ac664b6"
                                    "76f66595e8b7c9c244dd5db2b6687923b85a563751b05e317e084c1cc7ae25ef\n";

status read(const std::string& text)
{
    tg_update_manifest manifest;
    return tg_update_manifest_read(text, manifest);
}

// The private exponent of the same key, to sign what no honest signer would.
constexpr std::array<std::uint8_t, 256> secret = tg_from_hex<256>(
    "3aaa22bb2e1727d76961adfaff165ad429a6534d912934c04553d9ee42a28671"
    "69c81eeb1f13f5d71d99e7172c1520ed99022a51fdb447af42c6f768836d01c9"
    "8a7265991e89626358773ea87dd62bae7276b584481c8624dd349038658f8c1a"
    "188eab471b254af738698a4a9481e46029165b2df17b7db62080dce2dd4a811b"
    "16a6fc0560f28ab610078927c455abd00e8366b59c0340c39634f63288afbde5"
    "4fc8d8452d90bd7be74fdf4ebf8f43effd183cdc3c846ee008da86da2ac42669"
    "701e19011daf19fa239e99e6cc3dc68a1fe6f945e74871f2c05f60408f7ae4a8"
    "40c33debaae9b5832a9fd875fa60e90e196184a3dce467e1a2d93c0e77bfaf65");

tg_bigint sign(const std::string& block)
{
    // The block is taken as one number, with no hash or padding added. It must be below the
    // modulus, which the zero byte at the start of each block sees to, or the check would get back
    // another number.
    const tg_bigint value = tg_mtproto_bigint_from_bytes(tg_bytes_of(block));
    return tg_mtproto_bigint_mod_exp(value, secret, tg_mtproto_bigint_from_bytes(tg_update_release_modulus));
}

}  // namespace

TEST(update_manifest, is_read_strictly)
{
    // Limits are tried from both sides: 15 and 16 letters for a lane, 63 and 64 for a file name,
    // 16777216 and 16777217 bytes for a file, 32 and 33 files, and 512 digits of signature against
    // 511 and 513. The size 0000000001 is refused for its ten digits, although its value is in
    // range.
    const struct {
        const char* what;
        std::string text;
        status expected;
    } cases[] = {
        {"as it should be", head + version + entry + signature, status::ok},
        {"a line end behind the signature", head + version + entry + signature + '\n', status::ok},
        {"the version behind the files", head + entry + version + signature, status::ok},
        {"the longest names and the largest file",
         head + "version 0.9.0.0.0.0.0.a\n" + std::string(15, 'l') + ' ' + std::string(63, 'F') + " 16777216 " +
             digest + '\n' + signature,
         status::ok},
        {"32 files", head + version + entries(32) + signature, status::ok},

        {"nothing", "", status::malformed},
        {"only the head", head, status::malformed},
        {"another format", "Sorvane update 2\n" + version + entry + signature, status::malformed},
        {"a carriage return", head + "version 0.9\r\n" + entry + signature, status::malformed},
        {"an empty line", head + version + '\n' + entry + signature, status::malformed},
        {"no version", head + entry + signature, status::malformed},
        {"two versions", head + version + version + entry + signature, status::malformed},
        {"a version with a v", head + "version v0.9\n" + entry + signature, status::malformed},
        {"a version without its start", head + "version .9\n" + entry + signature, status::malformed},
        {"an empty version", head + "version \n" + entry + signature, status::malformed},
        {"a blank behind the version", head + "version 0.9 \n" + entry + signature, status::malformed},
        {"a version too long", head + "version 0.99999999999999\n" + entry + signature, status::malformed},
        {"no file", head + version + signature, status::malformed},
        {"33 files", head + version + entries(33) + signature, status::malformed},
        {"a lane twice", head + version + entry + entry + signature, status::malformed},
        {"a lane in capitals", head + version + "OS4 Sorvane 1 " + digest + '\n' + signature, status::malformed},
        {"a lane too long", head + version + std::string(16, 'l') + " f 1 " + digest + '\n' + signature,
         status::malformed},
        {"a path for a name", head + version + "os4 ../Sorvane 1 " + digest + '\n' + signature, status::malformed},
        {"a name too long", head + version + "os4 " + std::string(64, 'f') + " 1 " + digest + '\n' + signature,
         status::malformed},
        {"two blanks", head + version + "os4  Sorvane 1 " + digest + '\n' + signature, status::malformed},
        {"an empty file", head + version + "os4 Sorvane 0 " + digest + '\n' + signature, status::malformed},
        {"a file too large", head + version + "os4 Sorvane 16777217 " + digest + '\n' + signature, status::malformed},
        {"ten digits", head + version + "os4 Sorvane 0000000001 " + digest + '\n' + signature, status::malformed},
        {"a size below 0", head + version + "os4 Sorvane -1 " + digest + '\n' + signature, status::malformed},
        {"a digest in capitals", head + version + "os4 Sorvane 1 " + std::string(64, 'A') + '\n' + signature,
         status::malformed},
        {"a short digest", head + version + "os4 Sorvane 1 " + digest.substr(1) + '\n' + signature, status::malformed},
        {"a blank behind the digest", head + version + "os4 Sorvane 1 " + digest + " \n" + signature,
         status::malformed},
        {"no signature", head + version + entry, status::malformed},
        {"511 digits", head + version + entry + signature.substr(0, signature.size() - 1), status::malformed},
        {"513 digits", head + version + entry + signature + '0', status::malformed},
        {"a signature in capitals", head + version + entry + "signature " + std::string(512, 'A'), status::malformed},
        {"a line behind the signature", head + version + entry + signature + '\n' + entry, status::malformed},
        {"an empty line behind the signature", head + version + entry + signature + "\n\n", status::malformed},
    };
    for (const auto& each : cases)
        EXPECT_EQ(each.expected, parse(each.text)) << each.what;
}

TEST(update_manifest, tells_what_belongs_to_a_release)
{
    tg_update_manifest manifest;
    const std::string catalogs = "cat-deutsch de.catalog 7 " + digest + "\ncatt-deutsch old.catalog 8 " + digest + '\n';
    ASSERT_EQ(status::ok, tg_update_manifest_parse(head + entry + catalogs + version + signature, manifest));
    EXPECT_EQ("0.9", manifest.version);
    // os is the beginning of os4 but no lane itself: only the whole name counts.
    EXPECT_EQ(nullptr, tg_update_manifest_lane(manifest, "os"));

    const tg_update_manifest_entry* const program = tg_update_manifest_lane(manifest, "os4");
    ASSERT_NE(nullptr, program);
    EXPECT_EQ("Sorvane", program->file_name);
    EXPECT_EQ(123456U, program->size);
    EXPECT_EQ(digest, program->sha256.view());
    EXPECT_FALSE(tg_update_entry_is_catalog(*program, "os4"));
    EXPECT_EQ("", tg_update_catalog_tag(*program));

    const tg_update_manifest_entry& catalog = manifest.entries()[1];
    const tg_update_manifest_entry& old_catalog = manifest.entries()[2];
    // The catalog in the cat lane belongs to os4 and the one in the catt lane to os3-68000. The
    // tag behind the dash is the same for both.
    EXPECT_TRUE(tg_update_entry_is_catalog(catalog, "os4"));
    EXPECT_FALSE(tg_update_entry_is_catalog(catalog, "os3-68000"));
    EXPECT_FALSE(tg_update_entry_is_catalog(old_catalog, "os4"));
    EXPECT_TRUE(tg_update_entry_is_catalog(old_catalog, "os3-68000"));
    EXPECT_EQ("deutsch", tg_update_catalog_tag(catalog));
    EXPECT_EQ("deutsch", tg_update_catalog_tag(old_catalog));

    EXPECT_EQ("Sorvane-update-0.9.txt", tg_update_manifest_name("0.9"));
    // A version too long for the name gives no name at all, rather than one cut short that might
    // mean another version.
    EXPECT_EQ("", tg_update_manifest_name("0.9000000000000000000000"));
}

TEST(update_manifest, is_worth_nothing_with_one_bit_changed)
{
    // The unchanged text must be good, or the changed ones would be refused for another reason and
    // the loop would prove nothing.
    ASSERT_EQ(status::ok, read(signed_manifest));
    for (std::size_t i = 0; i < signed_manifest.size(); ++i) {
        std::string changed = signed_manifest;
        // The bit is chosen by i % 8, so byte 0 has its lowest bit changed, byte 8 again, and byte
        // 5 the bit that turns a into A. A capital digit in the signature would mean the same
        // number, so this holds only because the reader refuses capitals.
        changed[i] = static_cast<char>(changed[i] ^ (1 << i % 8));
        EXPECT_NE(status::ok, read(changed)) << i;
    }
    std::string newer = signed_manifest;
    // 1.0 is as long as 0.9 and well formed, so here the signature alone refuses the text.
    newer.replace(newer.find("0.9"), 3, "1.0");
    EXPECT_EQ(status::not_signed, read(newer));
}

TEST(update_manifest, needs_a_signature_of_the_right_form)
{
    const std::string text = "Sorvane 1";
    const std::string hash(tg_text_of(tg_mtproto_sha256(tg_bytes_of(text))));
    // The 19 bytes that PKCS #1 puts before a SHA-256 digest. They name the algorithm, with a NULL
    // for its parameters, and the 0x20 at the end is the digest's length of 32. The suffix s keeps
    // the zero inside the text.
    const std::string is_sha256 = "\x30\x31\x30\x0D\x06\x09\x60\x86\x48\x01\x65\x03\x04\x02\x01\x05\x00\x04\x20"s;
    // Two bytes fewer, so both lengths around the NULL go down by 2: 0x31 to 0x2F and 0x0D to
    // 0x0B.
    const std::string without_null = "\x30\x2F\x30\x0B\x06\x09\x60\x86\x48\x01\x65\x03\x04\x02\x01\x04\x20"s;
    const auto filled = [](std::size_t count) { return std::string(count, '\xFF'); };
    // The good block has 2 + 202 + 1 + 19 + 32 = 256 bytes. Where a bad one leaves something out,
    // more padding makes up for it, so its form and not its length is refused. The one with short
    // padding has all parts in order and 194 bytes behind them, which a check that stops at the
    // digest would not see.
    const struct {
        const char* what;
        std::string block;
        bool is_good;
    } cases[] = {
        {"as it should be", "\0\1"s + filled(202) + '\0' + is_sha256 + hash, true},
        {"a block for encryption", "\0\2"s + filled(202) + '\0' + is_sha256 + hash, false},
        {"zeros for padding", "\0\1"s + std::string(203, '\0') + is_sha256 + hash, false},
        {"short padding, and bytes behind the digest",
         "\0\1"s + filled(8) + '\0' + is_sha256 + hash + std::string(194, 'x'), false},
        {"an algorithm without its NULL", "\0\1"s + filled(204) + '\0' + without_null + hash, false},
        {"no algorithm", "\0\1"s + filled(221) + '\0' + hash, false},
        {"another digest", "\0\1"s + filled(202) + '\0' + is_sha256 + std::string(32, 'x'), false},
    };
    for (const auto& each : cases) {
        ASSERT_EQ(256U, each.block.size()) << each.what;
        EXPECT_EQ(each.is_good, tg_update_signature_ok(text, sign(each.block), tg_update_release_modulus)) << each.what;
    }

    // The same number modulo the key, but not the signature.
    const tg_bigint good = sign(cases[0].block);
    tg_bigint larger = good;
    // The sum leaves the same remainder as good, so only a comparison with the modulus itself
    // tells the two apart.
    tg_mtproto_bigint_add_bytes(larger, tg_update_release_modulus);
    // Were the carry of the sum lost, larger would not be the number meant here and its refusal
    // would prove nothing.
    ASSERT_GT(larger, good);
    EXPECT_FALSE(tg_update_signature_ok(text, larger, tg_update_release_modulus));
    // A program that nobody releases.
    EXPECT_FALSE(tg_update_signature_ok(text, good, {}));
    EXPECT_FALSE(tg_update_signature_ok(text, {}, {}));
}

TEST(update_manifest, takes_the_language_from_a_catalog)
{
    // The FVER chunk of 1 byte has a filling zero behind it, as chunks in IFF files begin at even
    // places, and a reader has to step over both to find LANG. The length is that of the text
    // given, so each case brings its own zeros at the end.
    const auto catalog = [](const std::string& language) {
        return "FORM\0\0\0\x40"s + "CTLGFVER\0\0\0\1v\0LANG"s + "\0\0\0"s + static_cast<char>(language.size()) +
               language;
    };
    // 31 letters fit and 32 don't. Slashes, colons, backslashes, control characters and a dot at
    // the start are refused, because the name becomes that of a drawer. The file cut after 30
    // bytes ends with the head of LANG, which promises 8 bytes that don't follow.
    const struct {
        std::string file;
        const char* language;
    } cases[] = {
        {catalog("deutsch\0"s), "deutsch"},
        {catalog("fran\347ais\0\0"s), "fran\347ais"},
        {catalog(std::string(31, 'l') + '\0'), "lllllllllllllllllllllllllllllll"},
        {catalog(std::string(32, 'l') + '\0'), ""},
        {catalog("deutsch"), ""},  // its end isn't in the chunk
        {catalog("\0"s), ""},
        {catalog("../deutsch\0"s), ""},
        {catalog("C\0"s), "C"},
        {catalog("a/b\0"s), ""},
        {catalog("a:b\0"s), ""},
        {catalog("a\\b\0"s), ""},
        {catalog(".a\0"s), ""},
        {catalog("a\nb\0"s), ""},
        {catalog("a\177\0"s), ""},
        {catalog("deutsch\0"s).substr(0, 30), ""},
        {"FORM\0\0\0\x40"s + "CTLGFVER\0\0\0\1v\0"s, ""},
        {"FORM", ""},
        {"", ""},
    };
    for (const auto& each : cases)
        EXPECT_EQ(each.language, tg_update_catalog_language(tg_bytes_of(each.file))) << each.file;
}
