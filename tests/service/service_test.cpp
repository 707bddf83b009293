// The values that only the shipped program uses, so that no connection ever tries them here.
#include <gtest/gtest.h>

#include "crypto.hpp"
#include "tg_mtproto_rsa.hpp"
#include "tg_mtproto_service.hpp"
#include "tl_value.hpp"

namespace {

// The key parts and the prime are containers of bytes, while the crypto functions take text.
// Copying from begin to end keeps zero bytes, too.
template <class bytes>
std::string text_of(const bytes& values)
{
    return {values.begin(), values.end()};
}

}  // namespace

TEST(service, keys_have_the_fingerprints_that_the_servers_name)
{
    ASSERT_EQ(3U, tg_mtproto_builtin_public_keys().size());
    for (const tg_mtproto_rsa_public_key& key : tg_mtproto_builtin_public_keys()) {
        // The fingerprint is worked out anew from modulus and exponent, so a wrong byte in either
        // shows as a mismatch.
        const crypto::rsa_key same{crypto::number(text_of(key.modulus)), crypto::number(text_of(key.exponent)),
                                   crypto::number(0)};
        EXPECT_EQ(key.fingerprint, same.fingerprint());
    }
}

// All other programs have a single key.
TEST(rsa_keys, are_chosen_in_the_order_of_the_server)
{
    const auto keys = tg_mtproto_builtin_public_keys();
    // No key has the fingerprint 7, and the last key is named before the first, so a search in the
    // table's own order would give the wrong one.
    const std::uint64_t fingerprints[] = {7, keys.back().fingerprint, keys.front().fingerprint};
    EXPECT_EQ(&keys.back(), tg_mtproto_select_public_key(fingerprints));
    EXPECT_EQ(nullptr, tg_mtproto_select_public_key(std::span(fingerprints).first(1)));
}

TEST(service, prime_is_the_published_one)
{
    EXPECT_EQ("02f85e7687fc6f33ba678226a963b3c8a191b47c890cf30debe17c1d623b5af1",
              tl::to_hex(crypto::sha256(text_of(tg_known_dh_prime))));
}
