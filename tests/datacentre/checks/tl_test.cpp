/*
 * Holds the schema tables to their own ids and the codec to bytes written out by hand. One test
 * reduces every definition to its canonical text and compares the CRC32 with the id in the line.
 * The others take values from text to bytes and back, or feed in wrong bytes and wrong text and
 * compare the exact error message.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include <algorithm>
#include <sstream>

#include "tl_codec.hpp"

namespace {

// The line as its id was computed from it.
std::string plain(const std::string& line)
{
    // From "ping#7abe77ec ping_id:long = Pong;" this makes "ping ping_id:long = Pong". The first
    // word must hold a '#', or the erase below throws.
    std::istringstream words(line.substr(0, line.find(';')));
    std::string text;
    words >> text;
    text.erase(text.find('#'));
    for (std::string word; words >> word;) {
        // A field like flags.1?true is only a bit of the flags, and the text behind the id leaves
        // it out.
        if (word.ends_with("?true"))
            continue;
        // A type is renamed only right behind ':' or '?', so bytes:bytes becomes bytes:string. The
        // delimiter itself stays, hence the + 1.
        for (const char* before : {":", "?"})
            if (const std::size_t found = word.find(before + std::string("bytes")); found != word.npos)
                word.replace(found + 1, 5, "string");
        // Type arguments stand bare in that text: id:Vector<InputUser> becomes id:Vector
        // InputUser.
        std::replace(word.begin(), word.end(), '<', ' ');
        std::erase_if(word, [](char c) { return c == '>' || c == '{' || c == '}'; });
        text += ' ' + word;
    }
    return text;
}

std::string from_spaced_hex(std::string digits)
{
    std::erase(digits, ' ');
    return tl::from_hex(digits);
}

// Bytes that are wrongly accepted come back as printed text, so a failed comparison shows what
// they were read as.
std::string failure_of(const std::string& hex)
{
    try {
        return "read as " + tl::print(tl::decode(from_spaced_hex(hex)));
    } catch (const tl::error& failure) {
        return failure.what();
    }
}

}  // namespace

// A slip in a definition changes the id that its own text gives.
TEST(tl_tables, every_id_is_the_checksum_of_its_line)
{
    int definitions = 0;
    for (const std::string_view table : {tl::wire_table, tl::api_table, tl::older_table}) {
        std::istringstream lines{std::string(table)};
        for (std::string line; std::getline(lines, line);) {
            const std::size_t hash = line.find('#');
            if (hash == line.npos || line.starts_with("//"))
                continue;
            const std::string text = plain(line);
            // stoul stops at the blank behind the hex digits.
            EXPECT_EQ(std::stoul(line.substr(hash + 1), nullptr, 16),
                      crc32(0, reinterpret_cast<const Bytef*>(text.data()), static_cast<uInt>(text.size())))
                << line;
            ++definitions;
        }
    }
    // Without a lower bound, empty tables would pass with nothing compared.
    EXPECT_GT(definitions, 2000);
}

TEST(tl_codec, knows_each_kind_of_field)
{
    // The text must be just what print gives, as it is compared in both directions. Fields at zero
    // are left out, as in pong(), but an optional one that is present is shown: views: 5 sets bit
    // 10 (0x400, bytes 00040000), which brings forwards: 0 along.
    struct {
        const char* text;
        const char* bytes;
    } const cases[] = {
        {"ping(ping_id: 72623859790382856)", "ec77be7a 0807060504030201"},
        {"rpc_error(error_code: -2, error_message: \"abcd\")", "19ca4421 feffffff 0461626364000000"},
        {"pong()", "c5737734 0000000000000000 0000000000000000"},
        // Bit 2 of the flags; the field of bit 1 is absent.
        {"auth.sentCode(type: auth.sentCodeTypeSms(length: 5), phone_code_hash: \"h\", timeout: 60)",
         "0225005e 04000000 a2bb00c005000000 01680000 3c000000"},
        // Two fields share bit 10.
        {"message(id: 1, peer_id: peerUser(), views: 5, forwards: 0)",
         "c8ce1598 00040000 00000000 01000000 22175159 0000000000000000 00000000 00000000 05000000 00000000"},
        {"users.getUsers(id: [inputUserSelf(), inputUser(user_id: 1)])",
         "48a5910d 15c4b51c 02000000 3fb1c1f7 c65811f2 0100000000000000 0000000000000000"},
        {"invokeWithLayer(layer: 214, query: help.getConfig())", "0d0d9bda d6000000 6b18f9c4"},
        {"resPQ(nonce: x\"00112233445566778899aabbccddeeff\", server_nonce: \"sixteen letters!\", pq: x\"ff00\")",
         "63241605 00112233445566778899aabbccddeeff 7369787465656e206c65747465727321 02ff0000 15c4b51c 00000000"},
    };
    for (const auto& c : cases) {
        const std::string bytes = from_spaced_hex(c.bytes);
        EXPECT_EQ(tl::to_hex(bytes), tl::to_hex(tl::encode(tl::parse(c.text)))) << c.text;
        EXPECT_EQ(c.text, tl::print(tl::decode(bytes)));
    }
}

TEST(tl_codec, takes_long_strings_back)
{
    // 253 is the longest length that fits the single length byte; from 254 on, the byte fe and
    // three length bytes lead. 70000 is above 65535 and so needs the third of these.
    for (const std::size_t length : {253U, 254U, 70000U}) {
        const tl::value said = tl::object("rpc_error", {{"error_message", std::string(length, 'x')}});
        const std::string bytes = tl::encode(said);
        EXPECT_EQ(0U, bytes.size() % 4);
        EXPECT_EQ(length, tl::decode(bytes)["error_message"].text().size());
    }
}

TEST(tl_codec, refuses_what_the_schema_does_not_allow)
{
    // 02ff4100 is a string of length 2, ff 41, and one byte of padding. In 02414101 that padding
    // is 01, and fe010000 gives the length 1 in the form meant for 254 and more.
    struct {
        const char* bytes;
        const char* reason;
    } const cases[] = {
        {"78563412", "unknown constructor 0x12345678"},
        {"6b18f9c4 00000000", "4 bytes are left over behind help.getConfig()"},
        {"ec77be7a 08070605", "ping.ping_id: the bytes end too early"},
        {"48a5910d 15c4b51c 01000000 c9a07dda7f", "users.getUsers.id: unknown constructor 0xda7da0c9"},
        {"48a5910d 15c4b51c 01000000 c97ea07d", "users.getUsers.id: inputPeerSelf isn't of the type InputUser"},
        {"48a5910d 00000000", "users.getUsers.id: not a vector"},
        {"0d0d9bda d6000000 c573773400000000", "invokeWithLayer.query: pong isn't a method"},
        {"19ca4421 00000000 02ff4100", "rpc_error.error_message: not UTF-8: x\"ff41\""},
        {"19ca4421 00000000 02414101", "rpc_error.error_message: padding that isn't zero"},
        {"19ca4421 00000000 fe010000 41000000", "rpc_error.error_message: a short string in the long form"},
        {"bcfb5a72 02000000", "contacts.resolveUsername.flags: flags without a meaning: 2"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.reason, failure_of(c.bytes));
}

TEST(tl_codec, writes_no_wrong_object)
{
    struct {
        const char* text;
        const char* reason;
    } const cases[] = {
        {"ping(pong: 1)", "ping has no field pong"},
        {"ping(ping_id: \"1\")", "ping.ping_id: of another type: \"1\""},
        {"messages.getHistory(limit: 1)", "messages.getHistory.peer: an object of the type InputPeer is needed"},
        {"messages.getHistory(peer: peerUser())", "messages.getHistory.peer: peerUser isn't of the type InputPeer"},
        {"ping(ping_id: 1", "',' is missing before: "},
    };
    for (const auto& c : cases) {
        try {
            tl::encode(tl::parse(c.text));
            ADD_FAILURE() << c.text << " was written";
        } catch (const tl::error& failure) {
            // Both sides are char pointers, which EXPECT_EQ would compare by address.
            EXPECT_STREQ(c.reason, failure.what());
        }
    }
}
