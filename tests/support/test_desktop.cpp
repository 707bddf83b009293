/*
 * Starts an X server without a screen, lets a test act on it through xdotool, and reads pixels
 * back from the file in which the server keeps its picture. The constructor waits until the server
 * has written its display number to a pipe, and only then sets DISPLAY. The drawer made there
 * holds the picture, which rgb loads anew on each call, and it goes away with the server in the
 * destructor.
 */
#include "test_desktop.hpp"

#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "test_program.hpp"

namespace {

// The server keeps its picture in a file, as "X Window Dump": numbers of four bytes, the highest first, then
// a table of colours, then the pixels.
class screen_dump {
public:
    explicit screen_dump(const std::string& path)
    {
        std::ostringstream all;
        all << std::ifstream(path, std::ios::binary).rdbuf();
        bytes_ = all.str();
        // number() reads without a check of its own. The last word it is asked for, 19, ends at
        // byte 79, so this covers it.
        if (bytes_.size() < 100)
            throw std::runtime_error("the X server keeps no picture");
    }

    // The upper eight bits of each colour.
    std::array<std::uint8_t, 3> at(int x, int y) const
    {
        constexpr std::size_t bytes_of_colour = 12;
        // The header tells its own length, and the table follows it: 104 bytes and 256 colours put
        // the first pixel at 104 + 256 * 12 = 3176.
        const std::size_t pixels = number(header_size) + number(colours) * bytes_of_colour;
        const std::size_t place =
            pixels + static_cast<std::size_t>(y) * number(bytes_per_line) + 4 * static_cast<std::size_t>(x);
        std::uint32_t pixel = 0;
        // Pixels are read with the lowest byte first, unlike the numbers of the header.
        for (std::size_t i = 0; i < 4; ++i)
            pixel |= std::uint32_t{static_cast<std::uint8_t>(bytes_.at(place + i))} << 8 * i;
        // Depth 24 gives 8 bits and shifts of 16, 8 and 0. Depth 30 gives 10 bits, and shifts of
        // 22, 12 and 2 drop the lower two of each. Fewer than 8 bits would take the last shift
        // below zero.
        const unsigned bits = number(depth) / 3;
        const auto colour = [&](unsigned shift) { return static_cast<std::uint8_t>(pixel >> (shift + bits - 8)); };
        return {colour(2 * bits), colour(bits), colour(0)};
    }

private:
    // Counted in words of four bytes, not in bytes: bytes_per_line starts at byte 48.
    enum word : std::size_t { header_size = 0, depth = 3, bytes_per_line = 12, colours = 19 };

    std::uint32_t number(word which) const
    {
        std::uint32_t value = 0;
        for (std::size_t i = 0; i < 4; ++i)
            value = value << 8 | static_cast<std::uint8_t>(bytes_[4 * which + i]);
        return value;
    }

    std::string bytes_;
};

// The number of the display, which the server writes when it is ready for its first guest.
std::string read_line(int descriptor)
{
    std::string line;
    // The end of the pipe stops this as well as a newline, so a server that dies early leaves an
    // empty line.
    for (char letter = 0; read(descriptor, &letter, 1) == 1 && letter != '\n';)
        line += letter;
    return line;
}

}  // namespace

test_desktop::test_desktop(int depth)
{
    std::string drawer = std::filesystem::temp_directory_path() / "sorvane-desktop-XXXXXX";
    std::array<int, 2> line{};
    // mkdtemp writes the name it has chosen over the X's, so drawer is the real path only after
    // this.
    if (mkdtemp(drawer.data()) == nullptr || pipe(line.data()) != 0)
        throw std::runtime_error("no room for a desktop");
    drawer_ = drawer;
    const std::string screen = std::to_string(width) + 'x' + std::to_string(height) + 'x' + std::to_string(depth);
    server_ = fork();
    if (server_ == 0) {
        // The setting outlasts exec, so the server goes even if the test crashes and no destructor
        // runs.
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        close(line[0]);
        // It picks a number that is free.
        execlp("Xvfb", "Xvfb", "-displayfd", std::to_string(line[1]).c_str(), "-screen", "0", screen.c_str(), "-fbdir",
               drawer_.c_str(), "-nolisten", "tcp", "-noreset", nullptr);
        _exit(127);
    }
    // With this end still open here, read_line would wait forever for a server that failed to
    // start.
    close(line[1]);
    const std::string number = read_line(line[0]);
    close(line[0]);
    if (number.empty())
        throw std::runtime_error("Xvfb doesn't start. It is a package of that name.");
    setenv("DISPLAY", (':' + number).c_str(), 1);
}

test_desktop::~test_desktop()
{
    unsetenv("DISPLAY");
    kill(server_, SIGTERM);
    // The drawer may go only once the server has ended, since its picture is in there.
    waitpid(server_, nullptr, 0);
    std::filesystem::remove_all(drawer_);
}

void test_desktop::use(const std::vector<std::string>& words)
{
    const program_result done = run_program("xdotool", words);
    if (done.status != 0)
        throw std::runtime_error("xdotool: " + done.errors);
}

std::vector<std::uint8_t> test_desktop::rgb(int left, int top, int columns, int rows) const
{
    // Loaded once for the whole area, not for each pixel. A place beyond the end of the file
    // throws, through at() of the string.
    const screen_dump screen(drawer_ + "/Xvfb_screen0");
    std::vector<std::uint8_t> bytes;
    for (int y = top; y < top + rows; ++y)
        for (int x = left; x < left + columns; ++x)
            for (const std::uint8_t colour : screen.at(x, y))
                bytes.push_back(colour);
    return bytes;
}
