// The test data centre as a program of its own.
#include <fcntl.h>
#include <unistd.h>

#include <charconv>
#include <csignal>
#include <cstdio>
#include <span>
#include <string>
#include <string_view>

#include "centre.hpp"
#include "client.hpp"
#include "control.hpp"

namespace {

// With an owner, control_port goes unused and nothing is printed about how to log in.
struct options {
    std::uint16_t port = 4430;
    std::uint16_t control_port = 4431;
    int owner = -1;  // the descriptor of the test that started this
};

// The whole text must be a number that fits the type: "4430x" stops too early, and 70000 is too
// large for a port of 16 bits.
template <class number>
bool read_number(std::string_view text, number& value)
{
    const auto done = std::from_chars(text.begin(), text.end(), value);
    return done.ec == std::errc() && done.ptr == text.end();
}

// Takes the words in pairs of option and value. A last word without a partner, such as a lone
// "--port", makes it fail, and of a repeated option the later value stays.
bool read_options(std::span<char*> words, options& chosen)
{
    for (; words.size() >= 2; words = words.subspan(2)) {
        const std::string_view name = words[0];
        const bool is_good = name == "--port"           ? read_number(words[1], chosen.port)
                             : name == "--control-port" ? read_number(words[1], chosen.control_port)
                             : name == "--owner"        ? read_number(words[1], chosen.owner)
                                                        : false;
        if (!is_good)
            return false;
    }
    return words.empty();
}

bool complain(std::uint16_t port, const char* option)
{
    std::fprintf(stderr, "Port %d is taken. Choose another one with %s.\n", port, option);
    return false;
}

// One port for all five, and for their addresses for media.
bool open_data_centres(centre& all, std::uint16_t port)
{
    // Ten addresses share this port. If it is 0, the first listen() picks a free one, and the
    // other nine then ask for that.
    all.port = port;
    for (int id = 1; id <= 5; ++id)
        for (const bool is_for_media : {false, true}) {
            const auto greet = [&all, id, is_for_media](descriptor guest) {
                return std::make_shared<client>(std::move(guest), all, id, is_for_media);
            };
            all.port = all.events.listen(centre::address_of(id, is_for_media), all.port, greet);
            // all.port is already 0 here, so the complaint names the port that was asked for.
            if (all.port == 0)
                return complain(port, "--port");
        }
    return true;
}

bool open_control(centre& all, const options& chosen)
{
    if (chosen.owner >= 0) {
        // Without this flag a program started from here would inherit the line to the test and
        // could hold it open.
        fcntl(chosen.owner, F_SETFD, FD_CLOEXEC);
        all.events.add(std::make_shared<control_line>(descriptor(chosen.owner), all, true));
    }
    // A test doesn't mind which it is.
    const std::uint16_t wanted = chosen.owner >= 0 ? 0 : chosen.control_port;
    // A wanted port of 0 lets the system choose, and all.control_port keeps what it chose.
    const std::uint16_t port = all.control_port = all.events.listen("127.0.0.1", wanted, [&all](descriptor guest) {
        return std::make_shared<control_line>(std::move(guest), all, false);
    });
    if (port == 0)
        return complain(wanted, "--control-port");
    if (chosen.owner >= 0)
        return true;
    all.log.is_printing = true;
    // `play` takes both ports out of these sentences.
    std::printf(
        "Five data centres listen at 127.0.0.1 to 127.0.0.5, port %d. Start the rehearsal program with\n"
        "    SORVANE_DC_PORT=%d build/tests/rehearsal/Sorvane\n"
        "Lines such as \"help\" go to 127.0.0.1, port %d. In bash:\n"
        "    exec 3<>/dev/tcp/127.0.0.1/%d\n"
        "    tell() { echo \"$1\" >&3; sed -u '/^ok$/Q; /^error: /q' <&3; }\n"
        "    tell help\n"
        "People who can log in, each with the code behind the name:\n",
        all.port, all.port, port, port);
    for (const person& one : all.people.people()) {
        if (one.is_bot)
            continue;
        // The precision gives each text its length, so none of them needs a zero byte at its end.
        // Bots were left out above.
        std::printf("    +%.*s %.*s, %s%s%.*s\n", static_cast<int>(one.phone.size()), one.phone.data(),
                    static_cast<int>(one.first_name.size()), one.first_name.data(), one.login_code().c_str(),
                    one.password.empty() ? "" : " and the password ", static_cast<int>(one.password.size()),
                    one.password.data());
    }
    // run() comes next and lasts until the end, and a pipe would otherwise hold the text back
    // until then.
    std::fflush(stdout);
    return true;
}

}  // namespace

int main(int count, char** words)
{
    options chosen;
    // The first word is the program's own name. Wrong words end with status 2, a port that can't
    // be had with 1.
    if (!read_options(std::span(words, static_cast<std::size_t>(count)).subspan(1), chosen)) {
        std::fprintf(stderr, "usage: %s [--port NUMBER] [--control-port NUMBER]\n", words[0]);
        return 2;
    }
    // A client that is gone shows when it is written to.
    std::signal(SIGPIPE, SIG_IGN);
    centre all(crypto::read_rsa_key(SERVER_KEY_FILE));
    // The data centres come first, because open_control() prints the port that they settled on.
    if (!open_data_centres(all, chosen.port) || !open_control(all, chosen))
        return 1;
    // Returns only after something has called stop() on the loop.
    all.events.run();
    return 0;
}
