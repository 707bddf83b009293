#include "test_program.hpp"

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <sstream>

namespace {

// A nameless file that the program writes to, so that no amount of output blocks it.
class gathered_file {
public:
    gathered_file() : stream_(std::tmpfile()) {}
    gathered_file(const gathered_file&) = delete;
    gathered_file& operator=(const gathered_file&) = delete;
    ~gathered_file() { std::fclose(stream_); }

    int descriptor() const { return fileno(stream_); }
    void fill(const std::string& text)
    {
        std::fwrite(text.data(), 1, text.size(), stream_);
        std::rewind(stream_);
    }
    std::string content()
    {
        std::string text;
        char piece[4096];
        std::rewind(stream_);
        while (const std::size_t count = std::fread(piece, 1, sizeof piece, stream_))
            text.append(piece, count);
        return text;
    }

private:
    std::FILE* stream_;
};

std::vector<char*> pointers_to(std::vector<std::string>& words)
{
    std::vector<char*> pointers;
    for (std::string& word : words)
        pointers.push_back(word.data());
    pointers.push_back(nullptr);
    return pointers;
}

}  // namespace

std::vector<std::string> emulator_words()
{
    std::istringstream text(SORVANE_EMULATOR);
    std::vector<std::string> words;
    for (std::string word; std::getline(text, word, ';');)
        words.push_back(word);
    return words;
}

program_result run_program(const std::string& path, const program_input& input)
{
    std::vector<std::string> words = emulator_words();
    words.push_back(path);
    words.insert(words.end(), input.arguments.begin(), input.arguments.end());
    const std::vector<char*> command = pointers_to(words);

    gathered_file in;
    gathered_file out;
    gathered_file errors;
    in.fill(input.standard_input);

    const pid_t child = fork();
    if (child == 0) {
        dup2(in.descriptor(), 0);
        dup2(out.descriptor(), 1);
        dup2(errors.descriptor(), 2);
        for (const std::string& setting : input.environment)
            putenv(const_cast<char*>(setting.c_str()));
        execvp(command[0], command.data());
        _exit(127);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return {WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status), out.content(), errors.content()};
}
