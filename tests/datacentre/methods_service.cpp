// The service itself, and accounts: their profiles, and where they are logged in.
#include "methods.hpp"
#include "text.hpp"

namespace {

tl::value get_config(caller& who, const tl::value&)
{
    // Given out for the media addresses when nothing listens for media.
    constexpr int unused_port = 1;
    tl::list centres;
    // Each of the five centres is listed twice, once for media and once for the rest, which makes
    // ten options. They differ in address, and in port when media has no listener.
    for (int id = 1; id <= 5; ++id)
        for (const bool is_for_media : {false, true})
            centres.push_back(tl::object(
                "dcOption", {{"media_only", is_for_media},
                             {"id", id},
                             {"ip_address", centre::address_of(id, is_for_media)},
                             {"port", is_for_media && !who.all.media_listens ? unused_port : who.all.port}}));
    // Read once, so that the config expires exactly 3600 seconds, an hour, after its own date.
    const std::uint32_t now = who.all.now();
    return tl::object("config", {{"date", now},
                                 {"expires", now + 3600},
                                 {"this_dc", who.key().dc_id},
                                 {"dc_options", centres},
                                 {"dc_txt_domain_name", "localhost"},
                                 {"chat_size_max", 200},
                                 {"megagroup_size_max", 200000},
                                 {"forwarded_count_max", 100},
                                 {"online_update_period_ms", 210000},
                                 {"offline_blur_timeout_ms", 5000},
                                 {"offline_idle_timeout_ms", 30000},
                                 {"online_cloud_timeout_ms", 300000},
                                 {"edit_time_limit", 172800},
                                 {"revoke_time_limit", 2147483647},
                                 {"revoke_pm_time_limit", 2147483647},
                                 {"me_url_prefix", "https://localhost/"},
                                 {"caption_length_max", 1024},
                                 {"message_length_max", 4096}});
}

// Each key is a device.
tl::value get_authorizations(caller& who, const tl::value&)
{
    const person& user = who.user();
    tl::list devices;
    // The keys of all users are kept together, so those of others, and those nobody is logged in
    // with, are passed over.
    for (const auto& [id, key] : who.all.keys) {
        if (key.user != &user)
            continue;
        // Compared by address: the current device is the very key that this call came with. It is
        // given the hash 0, and the others the id of their key.
        const bool current = &key == &who.key();
        devices.push_back(tl::object("authorization", {{"current", current},
                                                       {"hash", current ? 0 : static_cast<std::int64_t>(id)},
                                                       {"device_model", current ? "This one" : "Another one"},
                                                       {"app_name", "Client"},
                                                       {"app_version", "1.0"},
                                                       {"date_created", who.all.now()},
                                                       {"date_active", who.all.now()},
                                                       {"country", "Loopback"}}));
    }
    return tl::object("account.authorizations", {{"authorization_ttl_days", 180}, {"authorizations", devices}});
}

tl::value reset_authorizations(caller& who, const tl::value&)
{
    const person& user = who.user();
    // Logging out only takes the user off the key, and the key itself stays. The caller's own key
    // is spared, so he remains logged in here.
    for (auto& [id, key] : who.all.keys)
        if (key.user == &user && &key != &who.key())
            key.user = nullptr;
    return true;
}

tl::value update_profile(caller& who, const tl::value& call)
{
    constexpr std::size_t longest_about = 70;
    person& user = who.user();
    // Both checks come before the first change, so a refused call leaves the whole profile as it
    // was. A first name may be left out but not emptied, while the last name and the about text
    // may be emptied.
    if (call.has("first_name") && call["first_name"].text().empty())
        throw refusal{400, "FIRSTNAME_INVALID"};
    // The limit is on what characters_in counts, and a text of exactly 70 still passes.
    if (characters_in(call["about"].text()) > longest_about)
        throw refusal{400, "ABOUT_TOO_LONG"};
    // Only fields present in the call are written; an absent one keeps its value.
    if (call.has("first_name"))
        user.first_name = call["first_name"].text();
    if (call.has("last_name"))
        user.last_name = call["last_name"].text();
    if (call.has("about"))
        user.about = call["about"].text();
    return who.sees().user(user);
}

tl::value delete_account(caller& who, const tl::value&)
{
    person& user = who.user();
    // The person is marked and not removed, so pointers to him, as in posts, votes and members,
    // still lead somewhere.
    user.is_deleted = true;
    // Unlike reset_authorizations this includes the key of the call itself, so the caller is
    // logged out as well.
    for (auto& [id, key] : who.all.keys)
        if (key.user == &user)
            key.user = nullptr;
    return true;
}

tl::value ping(caller& who, const tl::value& call)
{
    // Carries the id of the message that asked and the number it sent, so that the client can
    // match the answer to its ping.
    return tl::object("pong", {{"msg_id", who.message_id}, {"ping_id", call["ping_id"].number()}});
}

constexpr method_entry entries[] = {
    {"account.deleteAccount", delete_account},
    {"account.getAuthorizations", get_authorizations},
    {"account.updateProfile", update_profile},
    {"auth.resetAuthorizations", reset_authorizations},
    {"help.getConfig", get_config},
    {"ping", ping},
};

}  // namespace

const method_table service_methods = entries;
