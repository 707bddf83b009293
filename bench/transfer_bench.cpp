// A file of 100 MB in both directions, to and from the test data centre, beside the time that its
// encryption alone takes. Memory doesn't grow with the file.
#include <sys/resource.h>

#include <cstdlib>
#include <memory>
#include <string>

#include "comparison.hpp"
#include "file_transfers.hpp"
#include "message.hpp"
#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "tg_mtproto_message.hpp"

namespace {

constexpr std::size_t part = 65536;
// 1,600 parts of 65,536 bytes are 104,857,600 bytes, the length of the large file.
constexpr int parts = 1600;
constexpr const char* path = "file";

// Both directions of the messages that carry the parts.
class encryption {
public:
    // sealed_ is made from body_, which therefore has to stay declared before it: members are
    // initialised in the order of their declaration, whatever stands here.
    explicit encryption(const test_authorization& login)
        : sealed_(seal({login.auth_key.begin(), login.auth_key.end()}, sender::server, {0, 0, 0, 0, body_}))
    {
        std::copy(login.auth_key.begin(), login.auth_key.end(), key_.begin());
        key_id_ = tg_mtproto_auth_key_id(key_);
    }

    void seal_parts()
    {
        const std::array<std::uint8_t, tg_mtproto_longest_padding> padding{};
        for (int i = 0; i < parts; ++i) {
            // A new writer starts at the front of the same buffer, so 1,600 messages need no more
            // room than one.
            tg_mtproto_tl_writer out{buffer_};
            is_fine = is_fine && tg_mtproto_write_encrypted_message(
                                     out, key_, key_id_, {}, tg_bytes_of(body_),
                                     tg_bytes_in(padding).first(tg_mtproto_padding_length(body_.size()))) ==
                                     tg_mtproto_tl_status::ok;
        }
    }
    void open_parts()
    {
        // The same sealed message is opened each time, into the same object. After a failure &&
        // skips the rest, and main then fails by is_fine, whatever time was measured.
        for (int i = 0; i < parts; ++i)
            is_fine = is_fine && tg_mtproto_decrypt_encrypted_message(tg_bytes_of(sealed_), key_, key_id_, *opened_) ==
                                     tg_mtproto_tl_status::ok;
    }

    bool is_fine = true;

private:
    const std::string body_ = std::string(part + 40, 'x');
    const std::string sealed_;
    tg_mtproto_auth_key key_;
    std::uint64_t key_id_ = 0;
    // Beside the body's 65,576 bytes, 984 are left for what encryption adds.
    std::array<std::uint8_t, part + 1024> buffer_{};
    std::unique_ptr<tg_mtproto_decrypted_message> opened_ = std::make_unique<tg_mtproto_decrypted_message>();
};

long largest_memory_kb()
{
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    // A peak, which never falls: it tells how much was needed at the worst moment, not what is in
    // use now.
    return used.ru_maxrss;
}

}  // namespace

int main()
{
    constexpr double limit = 2;
    constexpr int turns = 3;
    constexpr long tolerance_kb = 1024;
    const test_drawer drawer;
    test_datacentre datacentre;
    const test_authorization login = datacentre.authorize(2);
    write_file("auth.bin", login.file_text);
    tg_mtproto_auth_context context;
    const std::string host = test_datacentre::host(2);
    const tg_mtproto_op_context chat{{host, datacentre.port(), "1", "auth.bin", "2", &context}, {{tg_peer_kind::self}}};
    encryption alone(login);

    // The small file of 655,360 bytes goes both ways first, so that the peak already holds what a
    // transfer needs at any length, and growth counts only what the large one adds.
    write_file(path, std::string(10 * part, 'x'));
    bool is_fine = upload(chat, path) && download(chat, path);
    const long memory = largest_memory_kb();
    // Lengthens the file with zeros without building them in memory, which would raise the peak.
    std::filesystem::resize_file(path, parts * part);
    // A transfer that fails inside the lambda counts too: the right side of &= is finished before
    // is_fine is read.
    is_fine &= compare(
        "upload, encryption", limit, turns, [&] { is_fine &= upload(chat, path); }, [&] { alone.seal_parts(); });
    is_fine &= compare(
        "download, decryption", limit, turns, [&] { is_fine &= download(chat, path); }, [&] { alone.open_parts(); });
    const long growth = largest_memory_kb() - memory;
    std::printf("%ld KB more than for a small file\n", growth);
    return is_fine && alone.is_fine && growth < tolerance_kb ? EXIT_SUCCESS : EXIT_FAILURE;
}
