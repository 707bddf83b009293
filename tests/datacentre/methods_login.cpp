// Logging in with a code and, for some, a password.
#include "methods.hpp"

namespace {

// The record of a password stays the same as long as the password does.
const password_record& password_of(const person& account)
{
    // The challenge and its later check must work on the same record, so it is kept for as long as
    // the program runs. A changed password makes a new key and thus a new record. References into
    // a map stay valid when others are added.
    static std::map<std::pair<std::int64_t, std::string>, password_record> records;
    const std::pair owner(account.id, account.password);
    const auto known = records.find(owner);
    return known != records.end() ? known->second : records.emplace(owner, record_of(account.password)).first->second;
}

// With it the same computer needs no code the next time.
std::string token_for(caller& who, const person& account)
{
    // Each call makes a further token; earlier ones for the same account keep working.
    std::string token = crypto::random_bytes(32);
    who.all.known_computers[token] = account.id;
    return token;
}

tl::value log_in(caller& who, person& account)
{
    who.key().user = &account;
    // From here on owner_of_password means the logged-in user again, not the account that was
    // waiting for its password.
    who.key().before_password = nullptr;
    return tl::object("auth.authorization", {{"future_auth_token", token_for(who, account)},
                                             {"user", view(who.all.people, account).user(account)}});
}

// For those who have proved who they are, but for the password.
tl::value let_in(caller& who, person& account)
{
    if (account.password.empty())
        return log_in(who, account);
    // The account is remembered on the key before the refusal, so that get_password and
    // check_password know whose password is meant although nobody is logged in. The throw also
    // ends the calling handler, which then sends no answer of its own.
    who.key().before_password = &account;
    throw refusal{401, "SESSION_PASSWORD_NEEDED"};
}

// --- with a code ---

// The ways that a code takes, one after the other.
struct route {
    const char* type;
    const char* next;
};
// Each row's next is the type of the row below it, and nullptr ends the chain. Keep both in step
// when adding a way.
constexpr route routes[] = {
    {"auth.sentCodeTypeApp", "auth.codeTypeSms"},
    {"auth.sentCodeTypeSms", "auth.codeTypeCall"},
    {"auth.sentCodeTypeCall", nullptr},
};

tl::value sent_code(caller& who)
{
    authorization& key = who.key();
    // The counter picks the way and then moves on: 0 is the app, 1 the SMS, 2 the call. At 3 there
    // is no row left, so resend_code has to refuse before it gets here.
    const route& way = routes[key.code_sends++];
    // Every sending makes a new hash, and with it the earlier one stops being accepted.
    key.code_hash = tl::to_hex(crypto::random_bytes(9));
    who.all.log.note(key.dc_id, "the login code is " + login_code_of(key.code_phone));
    tl::object result("auth.sentCode",
                      {{"type", tl::object(way.type, {{"length", 5}})}, {"phone_code_hash", key.code_hash}});
    if (way.next != nullptr) {
        constexpr int patience = 2;  // the service wants a minute or more
        result.set("next_type", tl::object(way.next));
        result.set("timeout", patience);
    }
    return result;
}

// People write it with or without the plus.
std::string phone_of(const tl::value& call)
{
    const std::string& phone = call["phone_number"].text();
    return phone.substr(phone.starts_with('+') ? 1 : 0);
}

void check_program(const tl::value& call)
{
    if (call["api_id"].number() == 0 || call["api_hash"].text().empty())
        throw refusal{400, "API_ID_INVALID"};
}

tl::value send_code(caller& who, const tl::value& call)
{
    check_program(call);
    const std::string phone = phone_of(call);
    if (!is_phone_number(phone))
        throw refusal{406, "PHONE_NUMBER_INVALID"};
    person* const account = who.all.people.find_person(phone);
    // The home follows from the number, whether or not it has an account; the account only decides
    // the wording. A known number at home in 4 but asked for elsewhere gives PHONE_MIGRATE_4, an
    // unknown one NETWORK_MIGRATE_4.
    if (home_of(phone) != who.key().dc_id)
        throw refusal{303,
                      (account != nullptr ? "PHONE_MIGRATE_" : "NETWORK_MIGRATE_") + std::to_string(home_of(phone))};
    // A token from an earlier login or logout replaces the code, but only for the account it was
    // made for. A password is still asked for by let_in.
    for (const tl::value& token : call["settings"]["logout_tokens"].items()) {
        const auto known = who.all.known_computers.find(token.text());
        if (account != nullptr && known != who.all.known_computers.end() && known->second == account->id)
            return tl::object("auth.sentCodeSuccess", {{"authorization", let_in(who, *account)}});
    }
    // Both must be set before sent_code, which reads the number for its note and the counter for
    // the way.
    who.key().code_phone = phone;
    who.key().code_sends = 0;
    return sent_code(who);
}

void check_code_hash(const caller& who, const tl::value& call)
{
    if (phone_of(call) != who.key().code_phone)
        throw refusal{400, "PHONE_NUMBER_INVALID"};
    // An empty hash means that no code is pending. Without the first test, a call with an empty
    // hash would match one that has been cleared.
    if (who.key().code_hash.empty() || call["phone_code_hash"].text() != who.key().code_hash)
        throw refusal{400, "PHONE_CODE_EXPIRED"};
}

tl::value resend_code(caller& who, const tl::value& call)
{
    check_code_hash(who, call);
    if (who.key().code_sends == std::size(routes))
        throw refusal{406, "SEND_CODE_UNAVAILABLE"};
    return sent_code(who);
}

tl::value sign_in(caller& who, const tl::value& call)
{
    const std::string& code = call["phone_code"].text();
    if (code.empty())
        throw refusal{400, "PHONE_CODE_EMPTY"};
    check_code_hash(who, call);
    if (code != login_code_of(who.key().code_phone))
        throw refusal{400, "PHONE_CODE_INVALID"};
    person* const account = who.all.people.find_person(who.key().code_phone);
    // Who signs up does so with the same hash.
    if (account == nullptr)
        return tl::object("auth.authorizationSignUpRequired");
    // Cleared before let_in, which may throw for a password; the code is used up in that case too.
    who.key().code_hash.clear();
    return let_in(who, *account);
}

tl::value sign_up(caller& who, const tl::value& call)
{
    check_code_hash(who, call);
    if (call["first_name"].text().empty())
        throw refusal{400, "FIRSTNAME_INVALID"};
    if (who.all.people.find_person(who.key().code_phone) != nullptr)
        throw refusal{400, "PHONE_NUMBER_OCCUPIED"};
    who.key().code_hash.clear();
    // Goes straight to log_in, since the new account was given a number and names but no password.
    return log_in(who,
                  who.all.people.sign_up(who.key().code_phone, call["first_name"].text(), call["last_name"].text()));
}

// --- with a QR code ---

// The token's owner, once somebody has scanned it. It's good for one login.
person* take_scan(caller& who, const std::string& token)
{
    const auto scan = who.all.scanned.find(token);
    if (scan == who.all.scanned.end())
        return nullptr;
    // Taken out before the erase, which makes the iterator invalid.
    person* const scanner = scan->second;
    who.all.scanned.erase(scan);
    return scanner;
}

tl::value success(caller& who, person& account)
{
    return tl::object("auth.loginTokenSuccess", {{"authorization", let_in(who, account)}});
}

tl::value export_login_token(caller& who, const tl::value& call)
{
    check_program(call);
    authorization& key = who.key();
    // Asked before the token's age is looked at, so a scan still counts if the time has run out
    // since.
    if (person* const scanner = take_scan(who, key.login_token)) {
        if (scanner->dc_id() == key.dc_id)
            return success(who, *scanner);
        // An account at home elsewhere gets a new token, entered as already scanned, which
        // import_login_token then accepts at that datacentre.
        const std::string token = crypto::random_bytes(32);
        who.all.scanned[token] = scanner;
        return tl::object("auth.loginTokenMigrateTo", {{"dc_id", scanner->dc_id()}, {"token", token}});
    }
    constexpr std::uint32_t lifetime = 30;
    // Repeated calls show the same token until its time is up. One made at 1000 ends at 1030, and
    // a call at 1030 gets a new one.
    if (key.login_token.empty() || who.all.now() >= key.login_token_end) {
        key.login_token = crypto::random_bytes(32);
        key.login_token_end = who.all.now() + lifetime;
    }
    who.all.shown_token = key.login_token;
    return tl::object("auth.loginToken", {{"expires", key.login_token_end}, {"token", key.login_token}});
}

tl::value import_login_token(caller& who, const tl::value& call)
{
    // The token is used up by this, even if the scanner turns out to belong to another datacentre.
    person* const scanner = take_scan(who, call["token"].text());
    if (scanner == nullptr || scanner->dc_id() != who.key().dc_id)
        throw refusal{400, "AUTH_TOKEN_INVALID"};
    return success(who, *scanner);
}

// --- the password ---

person& owner_of_password(const caller& who)
{
    // During a login the waiting account comes first; afterwards it is the user himself. The
    // handlers below thus serve both cases.
    return who.key().before_password != nullptr ? *who.key().before_password : who.user();
}

tl::value get_password(caller& who, const tl::value&)
{
    const person& account = owner_of_password(who);
    tl::object result("account.password", {{"new_algo", tl::object("passwordKdfAlgoUnknown")},
                                           {"new_secure_algo", tl::object("securePasswordKdfAlgoUnknown")},
                                           {"secure_random", crypto::random_bytes(256)}});
    // Only an account with a password gets the fields of a challenge, which the key keeps for
    // verify in check_password.
    if (!account.password.empty())
        for (tl::field& next : who.key().password.challenge(password_of(account)))
            result.fields.push_back(std::move(next));
    if (!account.email.empty())
        result.set("has_recovery", true);
    return result;
}

tl::value check_password(caller& who, const tl::value& call)
{
    person& account = owner_of_password(who);
    if (account.password.empty() || call["password"].name() == "inputCheckPasswordEmpty")
        throw refusal{400, "PASSWORD_HASH_INVALID"};
    switch (who.key().password.verify(password_of(account), call["password"])) {
        case password_check::result::right:
            return log_in(who, account);
        case password_check::result::wrong:
            throw refusal{400, "PASSWORD_HASH_INVALID"};
        case password_check::result::outdated:
            // An outdated challenge isn't called a wrong password; it leaves the switch and gets
            // its own refusal.
            break;
    }
    throw refusal{400, "SRP_ID_INVALID"};
}

tl::value request_recovery(caller& who, const tl::value&)
{
    const person& account = owner_of_password(who);
    if (account.password.empty())
        throw refusal{400, "PASSWORD_EMPTY"};
    if (account.email.empty())
        throw refusal{400, "PASSWORD_RECOVERY_NA"};
    who.key().recovery_code = "123456";
    who.all.log.note(who.key().dc_id, "the recovery code is " + who.key().recovery_code);
    // Shows the first letter, three stars and everything from the @ on. The address must contain
    // an @, since substr throws when find has found nothing.
    return tl::object("auth.passwordRecovery", {{"email_pattern", account.email.substr(0, 1) + "***" +
                                                                      account.email.substr(account.email.find('@'))}});
}

tl::value recover(caller& who, const tl::value& call)
{
    person& account = owner_of_password(who);
    // An empty code means that none was asked for, and it must not match an empty one in the call.
    if (who.key().recovery_code.empty())
        throw refusal{400, "PASSWORD_RECOVERY_EXPIRED"};
    if (call["code"].text() != who.key().recovery_code)
        throw refusal{400, "CODE_INVALID"};
    who.key().recovery_code.clear();
    // Recovery removes the password instead of replacing it, so the next login needs none.
    account.password.clear();
    return log_in(who, account);
}

tl::value log_out(caller& who, const tl::value&)
{
    // Made while the key still has its user, because the token is tied to his account. send_code
    // accepts it later among the logout tokens.
    const std::string token = token_for(who, who.user());
    who.key().user = nullptr;
    return tl::object("auth.loggedOut", {{"future_auth_token", token}});
}

constexpr method_entry entries[] = {
    {"account.getPassword", get_password},
    {"auth.checkPassword", check_password},
    {"auth.exportLoginToken", export_login_token},
    {"auth.importLoginToken", import_login_token},
    {"auth.logOut", log_out},
    {"auth.recoverPassword", recover},
    {"auth.requestPasswordRecovery", request_recovery},
    {"auth.resendCode", resend_code},
    {"auth.sendCode", send_code},
    {"auth.signIn", sign_in},
    {"auth.signUp", sign_up},
};

}  // namespace

const method_table login_methods = entries;
