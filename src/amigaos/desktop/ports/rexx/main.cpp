// Runs a script for a program: rexx SCRIPT PORT ARGUMENT
//
// What the script says goes to the program's port, or to the one that it names with ADDRESS. So
// no line, whatever it holds, reaches a shell by itself. The interpreter keeps a few names back:
// with ADDRESS COMMAND a script can start programs.
#define INCL_REXXSAA
#include <fcntl.h>
#include <rexxsaa.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <string>
#include <string_view>

#include "public_port.hpp"

namespace {

// Where the program reads how the script has ended.
constexpr int result_stream = 3;

RXSTRING rexx_text(std::string& text)
{
    return {text.size(), text.data()};
}

void set_variable(std::string name, std::optional<std::string> value)
{
    SHVBLOCK request{};
    request.shvcode = value ? RXSHV_SYSET : RXSHV_SYDRO;
    request.shvname = rexx_text(name);
    if (value)
        request.shvvalue = rexx_text(*value);
    RexxVariablePool(&request);
}

host::port_answer ask(std::string_view name, std::string_view line)
{
    const host::open_file port = host::call_port(name);
    if (!port) {
        std::fprintf(stderr, "There is no port %s.\n", std::string(name).c_str());
        return {host::no_such_port};
    }
    return host::ask_port(port, line).value_or(host::port_answer{host::went_away});
}

LONG on_command(LONG /*kind*/, LONG /*part*/, PEXIT parameters)
{
    auto& command = *reinterpret_cast<RXCMDHST_PARM*>(parameters);
    const std::string_view address(reinterpret_cast<const char*>(command.rxcmd_address), command.rxcmd_addressl);
    const host::port_answer answer = ask(address, {command.rxcmd_command.strptr, command.rxcmd_command.strlength});
    set_variable("RESULT", answer.result);

    const std::string code = std::to_string(answer.code);
    std::copy_n(code.data(), code.size(), command.rxcmd_retc.strptr);
    command.rxcmd_retc.strlength = code.size();
    constexpr std::int32_t failure = 20;
    command.rxcmd_flags.rxfcfail = answer.code >= failure;
    command.rxcmd_flags.rxfcerr = answer.code > 0 && answer.code < failure;
    return RXEXIT_HANDLED;
}

}  // namespace

int main(int argc, char** argv)
{
    constexpr int failed = 10;
    if (argc != 4) {
        std::fputs(
            "Usage: rexx SCRIPT PORT ARGUMENT\nRuns a script whose lines go to the port, and returns its code.\n",
            stderr);
        return failed;
    }
    // Programs that the script starts may live on.
    fcntl(result_stream, F_SETFD, FD_CLOEXEC);
    std::string exit_name = "PORT";
    RexxRegisterExitExe(exit_name.c_str(), on_command, nullptr);
    std::array<RXSYSEXIT, 2> exits{{{exit_name.data(), RXCMD}, {nullptr, RXENDLST}}};

    // The interpreter would look for a bare name elsewhere.
    const std::string script = std::filesystem::absolute(argv[1]);
    std::string argument = argv[3];
    RXSTRING arguments = rexx_text(argument);
    SHORT code = 0;
    RXSTRING result{};
    const auto error = static_cast<LONG>(
        RexxStart(1, &arguments, script.c_str(), nullptr, argv[2], RXCOMMAND, exits.data(), &code, &result));
    constexpr LONG no_script = -3;
    if (error == no_script)
        std::fprintf(stderr, "There is no script %s.\n", argv[1]);
    if (error != 0)
        code = failed;
    // An error of the script itself is told below 0.
    dprintf(result_stream, "%d %ld", code, error < 0 ? -error : error);
    return code;
}
