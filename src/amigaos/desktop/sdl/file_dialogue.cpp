#include "file_dialogue.hpp"

#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cmath>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <iterator>
#include <sstream>
#include <string_view>
#include <utility>
#include <vector>

#include "processes.hpp"
#include "signals.hpp"
#include "x11_window.hpp"

namespace host {
namespace {

struct pipe_ends {
    pipe_ends() { is_open = pipe2(ends.data(), O_CLOEXEC) == 0; }
    pipe_ends(const pipe_ends&) = delete;
    pipe_ends& operator=(const pipe_ends&) = delete;
    ~pipe_ends()
    {
        stop_writing();
        close(ends[0]);
    }
    void stop_writing() { close(std::exchange(ends[1], -1)); }

    std::array<int, 2> ends{-1, -1};
    bool is_open;
};

enum class reading { one_piece, all };

// Nothing after a Ctrl-C.
std::optional<std::string> read_text(int descriptor, reading how_much)
{
    std::string all;
    std::array<char, 4096> bytes;
    while (wait_for(descriptor, POLLIN, std::nullopt) == wait_end::ready) {
        const ssize_t count = read(descriptor, bytes.data(), bytes.size());
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            return all;
        all.append(bytes.data(), static_cast<std::size_t>(count));
        if (how_much == reading::one_piece)
            return all;
    }
    return {};
}

// Small letters stand for large ones, too.
std::string in_both_cases(const std::string& pattern)
{
    std::string both;
    for (const char letter : pattern)
        if (letter >= 'a' && letter <= 'z')
            both += {'[', letter, static_cast<char>(letter - 'a' + 'A'), ']'};
        else
            both += letter;
    return both;
}

void add_patterns(std::vector<std::string>& words, const std::vector<std::string>& patterns)
{
    std::string name;
    std::string meaning;
    for (const std::string& pattern : patterns) {
        name += pattern + ' ';
        meaning += ' ' + in_both_cases(pattern);
    }
    words.push_back("--file-filter=" + name + '|' + meaning);
    if (meaning != " *")
        words.emplace_back("--file-filter=* | *");
}

// They are absolute, and "//" stands between them.
std::vector<std::string> paths_in(std::string_view answer)
{
    std::vector<std::string> paths;
    for (std::size_t end = answer.find("//"); end != answer.npos; end = answer.find("//")) {
        paths.emplace_back(answer.substr(0, end));
        answer.remove_prefix(end + 2);
    }
    paths.emplace_back(answer);
    return paths;
}

// By itself it is as low as it can be, and shows some five files between large letters.
std::vector<std::string> comfortable_size()
{
    constexpr double usual_dots = 96;
    const double times = std::max(x11_window::dots_per_inch().value_or(usual_dots) / usual_dots, 1.0);
    const auto sized = [times](int pixels) { return std::to_string(std::lround(pixels * times)); };
    return {"--width=" + sized(640), "--height=" + sized(400)};
}

pid_t start_dialogue(const file_question& question, const pipe_ends& answer, const pipe_ends& window)
{
    // In any other locale than a UTF-8 one, letters would be lost from the answer. A window of Wayland's own can't
    // belong to ours, which would hide it. And on a fine monitor, GTK would double what `comfortable_size` has made
    // large enough already.
    std::vector<std::string> words{"env",
                                   "LC_ALL=",
                                   "LC_CTYPE=C.UTF-8",
                                   "GDK_BACKEND=x11",
                                   "GDK_SCALE=1",
                                   "GDK_DPI_SCALE=1",
                                   "yad",
                                   "--file",
                                   "--center",
                                   "--separator=//",
                                   "--title=" + question.title,
                                   "--print-xid=/dev/fd/" + std::to_string(window.ends[1])};
    std::ranges::move(comfortable_size(), std::back_inserter(words));
    if (question.wish == file_wish::drawer)
        words.emplace_back("--directory");
    if (question.wish == file_wish::several_files)
        words.emplace_back("--multiple");
    if (question.wish == file_wish::new_file)
        words.emplace_back("--save");
    if (!question.patterns.empty())
        add_patterns(words, question.patterns);
    if (!question.drawer.empty())
        words.push_back("--filename=" + question.drawer + (question.drawer.ends_with('/') ? "" : "/") + question.name);

    const std::vector<char*> arguments = pointers_to(words);
    const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);

    const pid_t program = getpid();
    const pid_t dialogue = fork();
    if (dialogue == 0) {
        // It ends with the program, however that ends: nobody would read its answer.
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        if (getppid() == program && dup2(answer.ends[1], STDOUT_FILENO) >= 0 &&
            fcntl(window.ends[1], F_SETFD, 0) == 0) {
            dup2(nowhere, STDERR_FILENO);
            execvp(arguments[0], arguments.data());
        }
        _exit(127);
    }
    close(nowhere);
    return dialogue;
}

}  // namespace

bool has_file_dialogue()
{
    const char* const path = std::getenv("PATH");
    std::istringstream places(path != nullptr ? path : "");
    for (std::string place; std::getline(places, place, ':');)
        if (access((place + "/yad").c_str(), X_OK) == 0)
            return true;
    return false;
}

std::vector<std::string> ask_with_dialogue(const file_question& question,
                                           const std::function<void(unsigned long)>& on_window)
{
    pipe_ends answer;
    pipe_ends window;
    const pid_t dialogue = answer.is_open && window.is_open ? start_dialogue(question, answer, window) : -1;
    if (dialogue < 0)
        return {};
    answer.stop_writing();
    window.stop_writing();
    // The dialogue keeps this pipe open, but writes its number in one go.
    if (const std::optional<std::string> number = read_text(window.ends[0], reading::one_piece))
        on_window(std::strtoul(number->c_str(), nullptr, 0));
    std::optional<std::string> path = read_text(answer.ends[0], reading::all);
    if (!path)
        kill(dialogue, SIGTERM);
    const int status = wait_for_end(dialogue);
    if (!path || !WIFEXITED(status) || WEXITSTATUS(status) != 0)
        return {};
    if (path->ends_with('\n'))
        path->pop_back();
    // That is how it says that nothing was chosen.
    if (path->empty() || *path == "(null)")
        return {};
    std::vector<std::string> paths = paths_in(*path);
    // Whoever chooses a drawer where a file is wanted means one inside it.
    std::error_code error;
    if (question.wish == file_wish::drawer || paths.size() > 1 || !std::filesystem::is_directory(*path, error))
        return paths;
    file_question inside = question;
    inside.drawer = *path;
    // By itself the dialogue chooses the first file there, and another "OK" would send it. With a name that no file
    // has, it chooses none.
    if (question.wish != file_wish::new_file)
        inside.name = "*";
    return ask_with_dialogue(inside, on_window);
}

}  // namespace host
