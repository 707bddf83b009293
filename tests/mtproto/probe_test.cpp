#include <gtest/gtest.h>

#include <regex>

#include "test_drawer.hpp"
#include "tg_mtproto_probe.hpp"

TEST(benches, tell_how_long_each_step_takes)
{
    captured_stream out;
    EXPECT_EQ(0, tg_mtproto_crypto_bench(out));
    const std::string crypto = out.take();
    EXPECT_TRUE(std::regex_match(crypto, std::regex("crypto bench: 32 parts of 32 KB\n"
                                                    "crypto bench: encrypt \\d+\\.\\d ms per 32 KB part\n"
                                                    "crypto bench: decrypt \\d+\\.\\d ms per 32 KB part\n"
                                                    "crypto bench: sha256 \\d+\\.\\d ms per 32 KB part\n"
                                                    "crypto bench: pq split \\d+ ms on average\n")))
        << crypto;

    EXPECT_EQ(0, tg_mtproto_2fa_bench(out));
    const std::string password = out.take();
    EXPECT_TRUE(std::regex_match(password, std::regex("2fa bench: PBKDF2-HMAC-SHA512 100000 iters\\.\\.\\.\n"
                                                      "2fa bench: PBKDF2 100000 = \\d+s\n"
                                                      "2fa bench: modexp 2048-bit exponent \\(2 ops\\)\\.\\.\\.\n"
                                                      "2fa bench: modexp 2048-bit exp = \\d+s / 2 ops\n"
                                                      "2fa bench: modexp 256-bit exponent \\(2 ops\\)\\.\\.\\.\n"
                                                      "2fa bench: modexp 256-bit exp = \\d+s / 2 ops\n"
                                                      "2fa bench: done\n")))
        << password;
}
