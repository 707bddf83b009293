/*
 * Runs both benches once and compares their whole output with a pattern, as the times differ from
 * machine to machine. A step that is left out, renamed or moved makes the comparison fail, but a
 * slow one doesn't.
 */
#include <gtest/gtest.h>

#include "test_drawer.hpp"
#include "test_pattern.hpp"
#include "tg_mtproto_probe.hpp"

TEST(benches, tell_how_long_each_step_takes)
{
    captured_stream out;
    EXPECT_EQ(0, tg_mtproto_crypto_bench(out));
    EXPECT_PRED2(fits, out.take(),
                 "crypto bench: 32 parts of 32 KB\n"
                 "crypto bench: encrypt [0-9]+\\.[0-9] ms per 32 KB part\n"
                 "crypto bench: decrypt [0-9]+\\.[0-9] ms per 32 KB part\n"
                 "crypto bench: sha256 [0-9]+\\.[0-9] ms per 32 KB part\n"
                 "crypto bench: pq split [0-9]+ ms on average\n");

    EXPECT_EQ(0, tg_mtproto_2fa_bench(out));
    // Dots and brackets that are meant literally are escaped, because the text is a regular
    // expression. The times are whole seconds, so a fast machine may well print 0.
    EXPECT_PRED2(fits, out.take(),
                 "2fa bench: PBKDF2-HMAC-SHA512 100000 iters\\.\\.\\.\n"
                 "2fa bench: PBKDF2 100000 = [0-9]+s\n"
                 "2fa bench: modexp 2048-bit exponent \\(2 ops\\)\\.\\.\\.\n"
                 "2fa bench: modexp 2048-bit exp = [0-9]+s / 2 ops\n"
                 "2fa bench: modexp 256-bit exponent \\(2 ops\\)\\.\\.\\.\n"
                 "2fa bench: modexp 256-bit exp = [0-9]+s / 2 ops\n"
                 "2fa bench: done\n");
}
