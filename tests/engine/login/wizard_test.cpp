#include "tg_login_wizard.hpp"

#include <gtest/gtest.h>

#include <filesystem>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_terminal.hpp"
#include "tg_mtproto_session.hpp"

namespace fs = std::filesystem;

namespace {

constexpr int failed = 2;

// What the user waits for, and then types.
struct talk {
    const char* shown;
    const char* typed;
};

class wizard : public testing::Test {
protected:
    wizard()
    {
        fs::create_directory("data");
        write_file("api", "1\nhash\n");
    }

    // From data centre 4, where nobody but Jonas lives. The whole dialogue is in `said`.
    int log_in(bool can_show_codes, const std::vector<talk>& dialogue)
    {
        on_terminal user([=, this] {
            if (can_show_codes)
                tg_mtproto_login_qr_view = {[](const tg_qr_symbol&) { return true; },
                                            [] { std::puts("(the code is gone)"); }};
            return tg_mtproto_auth_login_wizard_file("127.0.0.4", datacentre.port(), "4", "api", "auth", "hash",
                                                     stdout);
        });
        said.clear();
        for (const talk& next : dialogue) {
            said += user.read_until(next.shown);
            const bool is_hidden = std::string_view(next.shown) == "abort: ";
            EXPECT_EQ(is_hidden, is_hidden && user.stops_echoing());
            // A name in place of keys is who scans the code.
            if (std::string_view(next.typed).starts_with("scan "))
                datacentre.command(next.typed);
            user.type(std::string_view(next.typed).starts_with("scan ") ? "\n" : next.typed);
        }
        std::string rest;
        const int status = user.wait(&rest);
        said += rest;
        return status;
    }

    static std::uint32_t home()
    {
        tg_mtproto_session session;
        tg_mtproto_auth_key key;
        EXPECT_EQ(tg_mtproto_session_status::ok, tg_mtproto_session_load_authorization("auth", session, key));
        return session.dc_id;
    }

    static constexpr talk type_number{"Phone number: ", "+999 662-0002\n"};
    static constexpr talk type_code{"Telegram code (empty to abort): ", "22222\n"};

    const test_drawer drawer;
    test_datacentre datacentre;
    std::string said;
};

}  // namespace

TEST_F(wizard, takes_a_number_a_code_and_a_password)
{
    EXPECT_EQ(0, log_in(false, {{"shown here.", ""},
                                {"Phone number: ", "12\n"},
                                {"That number is not valid", ""},
                                type_number,
                                {"Using Telegram DC 2.", ""},
                                {"Type S and press Return to get it by SMS.", ""},
                                {"abort): ", "s\n"},
                                {"Telegram allows that in ", ""},
                                {"abort): ", "12345\n"},
                                {"was not accepted.", ""},
                                type_code,
                                {"abort: ", "open barley\n"},
                                {"was not accepted.", ""},
                                {"abort: ", "open sesame\n"}}));
    EXPECT_TRUE(said.ends_with("Login complete.\r\n")) << said;
    EXPECT_EQ(std::string::npos, said.find("sesame"));
    EXPECT_EQ(2U, home());
}
