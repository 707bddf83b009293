// Logging in with a code and, for some, a password.
#include "methods.hpp"
#include "objects.hpp"

namespace {

// Those who have a password keep the same record of it as long as the data centre runs.
const password_record& password_of(const person& account)
{
    static std::map<std::int64_t, password_record> records;
    const auto known = records.find(account.id);
    return known != records.end() ? known->second
                                  : records.emplace(account.id, record_of(account.password)).first->second;
}

tl::value log_in(caller& who, const person& account)
{
    who.key().user = &account;
    who.key().before_password = nullptr;
    return tl::object("auth.authorization", {{"user", view(who.all.people, account).user(account)}});
}

tl::value send_code(caller& who, const tl::value& call)
{
    if (call["api_id"].number() == 0 || call["api_hash"].text().empty())
        throw refusal{400, "API_ID_INVALID"};
    const person* account = who.all.people.find_person(call["phone_number"].text());
    if (account == nullptr)
        throw refusal{400, "PHONE_NUMBER_INVALID"};
    if (account->dc_id() != who.key().dc_id)
        throw refusal{303, "PHONE_MIGRATE_" + std::to_string(account->dc_id())};
    who.key().code_hash = tl::to_hex(crypto::random_bytes(9));
    who.all.log.note(who.key().dc_id, "the login code is " + account->login_code());
    return tl::object("auth.sentCode", {{"type", tl::object("auth.sentCodeTypeApp", {{"length", 5}})},
                                        {"phone_code_hash", who.key().code_hash},
                                        {"next_type", tl::object("auth.codeTypeSms")},
                                        {"timeout", 60}});
}

tl::value sign_in(caller& who, const tl::value& call)
{
    const person* account = who.all.people.find_person(call["phone_number"].text());
    if (account == nullptr)
        throw refusal{400, "PHONE_NUMBER_INVALID"};
    if (call["phone_code"].text().empty())
        throw refusal{400, "PHONE_CODE_EMPTY"};
    if (who.key().code_hash.empty() || call["phone_code_hash"].text() != who.key().code_hash)
        throw refusal{400, "PHONE_CODE_EXPIRED"};
    if (call["phone_code"].text() != account->login_code())
        throw refusal{400, "PHONE_CODE_INVALID"};
    who.key().code_hash.clear();
    if (account->password.empty())
        return log_in(who, *account);
    who.key().before_password = account;
    throw refusal{401, "SESSION_PASSWORD_NEEDED"};
}

const person& owner_of_password(const caller& who)
{
    return who.key().before_password != nullptr ? *who.key().before_password : who.user();
}

tl::value get_password(caller& who, const tl::value&)
{
    const person& account = owner_of_password(who);
    tl::object result("account.password", {{"new_algo", tl::object("passwordKdfAlgoUnknown")},
                                           {"new_secure_algo", tl::object("securePasswordKdfAlgoUnknown")},
                                           {"secure_random", crypto::random_bytes(256)}});
    if (!account.password.empty())
        for (tl::field& next : who.key().password.challenge(password_of(account)))
            result.fields.push_back(std::move(next));
    return result;
}

tl::value check_password(caller& who, const tl::value& call)
{
    const person& account = owner_of_password(who);
    if (account.password.empty() || call["password"].name() == "inputCheckPasswordEmpty")
        throw refusal{400, "PASSWORD_HASH_INVALID"};
    switch (who.key().password.verify(password_of(account), call["password"])) {
        case password_check::result::right:
            return log_in(who, account);
        case password_check::result::wrong:
            throw refusal{400, "PASSWORD_HASH_INVALID"};
        case password_check::result::outdated:
            break;
    }
    throw refusal{400, "SRP_ID_INVALID"};
}

tl::value log_out(caller& who, const tl::value&)
{
    who.user();
    who.key().user = nullptr;
    return tl::object("auth.loggedOut");
}

constexpr method_entry entries[] = {
    {"account.getPassword", get_password},
    {"auth.checkPassword", check_password},
    {"auth.logOut", log_out},
    {"auth.sendCode", send_code},
    {"auth.signIn", sign_in},
};

}  // namespace

const method_table login_methods = entries;
