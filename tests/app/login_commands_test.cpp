// The login as a script does it: one command for each step.
#include <gtest/gtest.h>

#include <sstream>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_program.hpp"

namespace {

constexpr int wrong_code = 5;
constexpr int wrong_password = 6;
// send-code ends with this too, when no code is needed but the account has a password.
constexpr int password_needed = 4;

class login_commands : public testing::Test {
protected:
    // "DC" stands for the address of data centre 2.
    program_result run(const std::string& command) const
    {
        // Splits at blanks, so no argument can hold one. "status DC 1 auth 2" becomes
        // --mtproto-auth-status, host, port, 1, auth, 2.
        std::istringstream text(command);
        std::vector<std::string> words;
        for (std::string word; text >> word;)
            if (word == "DC")
                words.insert(words.end(), {test_datacentre::host(2), datacentre.port()});
            else
                words.push_back(word);
        words[0].insert(0, "--mtproto-auth-");
        return run_program(SORVANE_REHEARSAL, words);
    }

    struct step {
        std::string command;
        int status;
        std::string said;  // at the end
    };
    // Runs the steps in order, as later ones use the files that earlier ones leave in the drawer.
    // A mismatch does not stop the rest, so one early failure can bring others after it. Standard
    // error must stay empty even where a step fails: the complaints are expected on standard
    // output.
    void expect(const std::vector<step>& steps) const
    {
        for (const step& next : steps) {
            const program_result result = run(next.command);
            EXPECT_EQ(next.status, result.status) << next.command;
            EXPECT_TRUE(result.output.ends_with(next.said)) << next.command << '\n' << result.output;
            EXPECT_EQ("", result.errors) << next.command;
        }
    }

    const test_drawer drawer;
    test_datacentre datacentre;
};

}  // namespace

TEST_F(login_commands, take_a_user_through_all_steps)
{
    // The line end is no part of a password: "right" is accepted with its CR and LF, and "empty",
    // with nothing but a line end, is refused as empty.
    write_file("right", "open sesame\r\n");
    write_file("wrong", "open barley\n");
    write_file("empty", "\n");
    // 9996620002 has a password: a wrong code leaves the code hash usable, the right one ends in
    // 4, and the key stays unregistered until the password is checked. Then status is ok for data
    // centre 2 and a mismatch for 3. 9996629999 has no account yet: the right code asks for a
    // sign-up, which uses the same hash file. Once signed up, send-code alone logs it in.
    expect({
        {"send-code-file DC 2 api 9996640004 auth hash", 44, "."},
        {"send-code-file DC 2 api 9996620002 auth hash", 0,
         "Login code sent.\nCheck your other Telegram apps (mobile/desktop/web) for the code.\n"},
        {"sign-in DC 1 auth 9996620002 hash 11111 2", wrong_code,
         "...mtproto auth.signIn: rpc-error 400 PHONE_CODE_INVALID\n"},
        {"sign-in-file DC api auth 9996620002 hash 22222 2", password_needed, "..."},
        {"status DC 1 auth 2", 2, "mtproto auth.status: auth-key-unregistered\n"},
        {"get-password DC 1 auth 2", 0, "mtproto account.getPassword: srp_check pending\n"},
        {"check-password DC 1 auth 2 empty", 2, "mtproto auth.checkPassword: password-file-empty\n"},
        {"check-password DC 1 auth 2 wrong", wrong_password, "mtproto auth.checkPassword: password-invalid\n"},
        {"check-password-file DC api auth 2 right", 0, "Key ready. Asking Telegram to check it.\n"},
        {"status-file DC api auth 2", 0, "mtproto auth.status: ok\n"},
        {"status-file DC api auth 3", 2, "mtproto auth.status: auth-dc-mismatch auth-file-dc 2 requested-dc 3\n"},
        {"send-code DC 2 1 h 9996620002 other hash", password_needed,
         "Telegram knows this computer: no code needed.\n"},

        {"send-code DC 2 1 h 9996629999 new hash", 0, "for the code.\n"},
        {"sign-in DC 1 new 9996629999 hash 22222 2", 2,
         "mtproto auth.signIn: signup-required; run --mtproto-auth-sign-up\n"},
        {"sign-up DC 1 new 9996629999 hash Ada Berg 2", 0,
         "mtproto auth.signUp: signed up\nmtproto auth.signUp: auth state updated\n"},
        {"get-password-file DC api new 2", 0,
         "mtproto account.getPassword: ok\n"
         "mtproto account.getPassword: has_password no\n"
         "mtproto account.getPassword: srp_check pending\n"},
        // Signed in by itself.
        {"send-code DC 2 1 h 9996629999 new hash", 0, "signed in without a code.\n"},
        {"status DC 1 new 2", 0, "ok\n"},
    });
}

TEST_F(login_commands, look_after_the_files_of_a_login)
{
    const std::string good = datacentre.authorize(2).file_text;
    write_file("auth", good);
    std::string mismatch = good;
    // "auth_key_id_lo=" has 15 characters, so this is the first digit after it. It becomes 1 if it
    // was 0, and 0 otherwise: the file can still be parsed, but its key id no longer belongs to
    // its key.
    char& digit = mismatch[mismatch.find("auth_key_id_lo=") + 15];
    digit = digit == '0' ? '1' : '0';
    write_file("mismatch", mismatch);
    write_file("password", "open sesame\n");
    write_file("hash", "abc\n");
    write_file("api", "1\nhash\n");
    write_file("empty", " \n");
    // A directory that is not empty, given in place of a code-hash file: forget has to leave it
    // alone.
    std::filesystem::create_directory("drawer");
    write_file("drawer/file", "");
    // "mismatch" is not among them and keeps the permissions it was written with, which brings the
    // warning about broad permissions below.
    for (const char* file : {"auth", "password", "hash", "empty"})
        std::filesystem::permissions(file, std::filesystem::perms(0600));

    const std::string inspect = "mtproto auth.inspect: ";
    const std::string files = "mtproto local-files: ";
    const std::string good_files = files + "api-file ok\n" + files + "auth-file ok\n" + files + "auth-file dc_id=2\n";
    // check-local-files goes on after a bad file and tells of the next one before "failed". forget
    // removes neither file if it refuses one: after three refusals the good pair is still whole,
    // and 2 files go. Run again, it finds nothing and still ends with 0.
    expect({
        {"inspect auth", 0,
         inspect + "file valid\n" + inspect + "dc_id=2\n" + inspect + "auth_key=present\n" + inspect +
             "auth_key_id=matches\n" + inspect + "server_salt=present\n" + inspect + "session_id=present\n" + inspect +
             "seq_no=1\n" + inspect + "last_msg_id=none\n"},
        {"inspect mismatch", 2, inspect + "auth_key=present\n" + inspect + "auth_key_id=mismatch\n"},
        {"inspect hash", 2, inspect + "auth-file-invalid (parse-error)\n"},

        {"check-local-files api auth", 0,
         good_files + files + "password-file skipped\n" + files + "code-hash-file skipped\n" + files + "ok\n"},
        {"check-local-files api auth password hash", 0,
         good_files + files + "password-file ok\n" + files + "code-hash-file ok\n" + files + "ok\n"},
        {"check-local-files api auth password empty", 2,
         files + "code-hash-file-empty\n" + files + "code-hash-file invalid\n" + files + "failed\n"},
        {"check-local-files api mismatch nowhere hash", 2,
         files + "warning auth-file permissions are broad\n" + files + "auth-file ok\n" + files +
             "auth-file dc_id=2\n" + files + "password-file invalid\n" + files + "code-hash-file ok\n" + files +
             "failed\n"},

        {"forget api hash", 2, "mtproto auth.forget: kept api, which is no authorization file\n"},
        {"forget auth api", 2, "mtproto auth.forget: kept api, which is no code-hash file\n"},
        {"forget auth drawer", 2, "mtproto auth.forget: kept drawer, which is no code-hash file\n"},
        {"forget auth hash", 0, "mtproto auth.forget: removed 2 file(s)\n"},
        {"forget auth hash", 0, "mtproto auth.forget: removed 0 file(s)\n"},
    });
    EXPECT_FALSE(std::filesystem::exists("auth"));
}
