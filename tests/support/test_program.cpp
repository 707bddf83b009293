#include "test_program.hpp"

#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <sstream>

#include "test_drawer.hpp"

namespace {

// The emulator that the program needs, if any, then the program itself.
std::vector<std::string> command_for(const std::string& path)
{
    std::istringstream text(SORVANE_EMULATOR);
    std::vector<std::string> words;
    for (std::string word; std::getline(text, word, ';');)
        words.push_back(word);
    words.push_back(path);
    return words;
}

// What the program wrote, which this process' stream doesn't know of yet.
std::string content(captured_stream& file)
{
    std::fseek(file, 0, SEEK_END);
    return file.take();
}

}  // namespace

program_result run_program(const std::string& path, const std::vector<std::string>& arguments)
{
    std::vector<std::string> words = command_for(path);
    words.insert(words.end(), arguments.begin(), arguments.end());
    std::vector<char*> pointers;
    for (std::string& word : words)
        pointers.push_back(word.data());
    pointers.push_back(nullptr);

    captured_stream out;
    captured_stream errors;
    const pid_t child = fork();
    if (child == 0) {
        // One that hangs ends itself before the test does, which then tells what it said.
        constexpr unsigned patience_in_seconds = 240;
        alarm(patience_in_seconds);
        dup2(fileno(out), 1);
        dup2(fileno(errors), 2);
        execvp(pointers[0], pointers.data());
        _exit(127);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return {WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status), content(out), content(errors)};
}
