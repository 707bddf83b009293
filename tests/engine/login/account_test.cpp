#include "tg_account.hpp"

#include "test_connection.hpp"

namespace {

using account = connected_test;

constexpr std::int64_t noon = 1766836800;  // 27 December 2025

tg_device_entry device(std::string_view app, std::string_view country, std::int64_t active, bool current = false)
{
    tg_device_entry entry;
    entry.current = current;
    entry.app = app;
    entry.country = country;
    entry.date_active = static_cast<std::uint32_t>(active);
    return entry;
}

}  // namespace

TEST_F(account, tells_its_profile_and_changes_it)
{
    tg_user_profile profile;
    EXPECT_EQ(tg_outcome::answered, tg_mtproto_profile_fetch_on_context(target, profile, log));
    EXPECT_EQ("Nora", profile.user.first_name.view());
    EXPECT_EQ("Falk", profile.user.last_name.view());

    EXPECT_EQ(tg_outcome::answered, tg_mtproto_profile_set_on_context(target, {"Eleonora", "", "Grows tomatoes"}, log));
    EXPECT_EQ(tg_outcome::answered, tg_mtproto_profile_set_on_context(target, {"Nora", {}, {}}, log));
    EXPECT_EQ(tg_outcome::answered, tg_mtproto_profile_fetch_on_context(target, profile, log));
    EXPECT_EQ("Nora", tg_user_name(profile.user).view());
    EXPECT_EQ("Grows tomatoes", profile.about.view());
    datacentre.script("account.updateProfile", "error 400 ABOUT_TOO_LONG");
    EXPECT_EQ(tg_outcome::refused, tg_mtproto_profile_set_on_context(target, {{}, {}, "x"}, log));
    EXPECT_EQ("ABOUT_TOO_LONG", tg_mtproto_query_fail.view());
    EXPECT_EQ(tg_outcome::failed, tg_mtproto_profile_set_on_context(target, {}, log));
}

TEST_F(account, is_logged_out_on_other_devices_and_not_here)
{
    for (int i = 0; i < 14; ++i)
        datacentre.authorize(2);
    tg_device_list devices;
    EXPECT_EQ(tg_outcome::answered, tg_mtproto_devices_fetch_on_context(target, devices, log));
    EXPECT_EQ(12U, devices.count);
    EXPECT_EQ("Client 1.0", devices.entries[0].app.view());
    EXPECT_EQ(tg_outcome::answered, tg_mtproto_devices_end_others_on_context(target, log));
    EXPECT_EQ(tg_outcome::answered, tg_mtproto_devices_fetch_on_context(target, devices, log));
    ASSERT_EQ(1U, devices.count);
    EXPECT_TRUE(devices.entries[0].current);

    datacentre.script("auth.resetAuthorizations", "answer boolFalse()");
    EXPECT_EQ(tg_outcome::refused, tg_mtproto_devices_end_others_on_context(target, log));
    datacentre.script("account.getAuthorizations", "error 500 INTERNAL");
    EXPECT_EQ(tg_outcome::refused, tg_mtproto_devices_fetch_on_context(target, devices, log));
    EXPECT_EQ(0U, devices.count);
}

TEST(devices_text, says_where_and_when_the_account_was_used)
{
    std::vector<tg_device_entry> devices{device("Client 1.0", "Norway", noon, true), device("", "", 0),
                                         device("App", "Spain", noon - 7200), device("Old", "", noon - 86400)};
    devices[0].device = "Amiga";
    devices[0].system = "OS 4";
    // One hour ahead of UTC.
    tg_devices_style style{-3600, noon + 3600, "this device", false};
    EXPECT_EQ(
        "* Client 1.0, Amiga (OS 4), Norway: this device\n"
        "  ?\n"
        "  App, Spain: 11:00\n"
        "  Old: 26/12",
        tg_devices_text(devices, style).view());
    style.two_lines = true;
    EXPECT_EQ(
        "* Client 1.0, Amiga (OS 4)\n    Norway: this device\n"
        "  ?\n"
        "  App\n    Spain: 11:00\n"
        "  Old\n    26/12",
        tg_devices_text(devices, style).view());

    const tg_device_entry longest = device(std::string(39, 'a'), std::string(31, 'c'), 0);
    const std::string text(tg_devices_text(std::vector(40, longest), {}));
    EXPECT_EQ(32U * (2 + 39 + 2 + 31 + 1) - 1, text.size());
}
