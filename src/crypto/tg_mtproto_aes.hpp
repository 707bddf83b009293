// AES-256 in the chaining mode of the protocol (IGE), in place. Bytes behind the last whole
// block of 16 stay as they are.
#pragma once

#include "tg_bytes.hpp"
#include "tg_secret.hpp"

// The IV is the ciphertext block before the first one, then its plaintext.
void tg_mtproto_aes256_ige_encrypt(tg_bytes_out data, const tg_secret_bytes<32>& key, const tg_secret_bytes<32>& iv);
void tg_mtproto_aes256_ige_decrypt(tg_bytes_out data, const tg_secret_bytes<32>& key, const tg_secret_bytes<32>& iv);
