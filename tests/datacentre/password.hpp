// The two-step verification: the server's side of its SRP exchange.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "crypto.hpp"
#include "tl_value.hpp"

// What an account keeps of its password.
struct password_record {
    std::string salt1;
    std::string salt2;
    crypto::number verifier;
};
password_record record_of(std::string_view password);

class password_check {
public:
    // A new challenge, as fields of account.password. The one before it isn't good any more.
    std::vector<tl::field> challenge(const password_record& account);
    enum class result { right, wrong, outdated };
    // One challenge is good for one proof.
    result verify(const password_record& account, const tl::value& proof);

private:
    std::uint64_t srp_id_ = 0;
    crypto::number secret_{0};
    crypto::number b_{0};
};

// x of the formulas, which both sides can compute.
crypto::number password_hash(std::string_view password, const std::string& salt1, const std::string& salt2);
// k, and the numbers as every hash takes them.
crypto::number srp_multiplier();
std::string srp_evidence(const password_record& account, const crypto::number& a, const crypto::number& b,
                         const crypto::number& shared);
