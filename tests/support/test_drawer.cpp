/*
 * Objects here change state that belongs to the whole process (current drawer, environment, limit
 * on file sizes) when they are made and undo it when they end, beside helpers for whole files and
 * captured output. Since each saves what it found, nested ones must end in the reverse order.
 */
#include "test_drawer.hpp"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <fstream>
#include <sstream>

#include "amiga_files.hpp"
#include "names.hpp"

namespace fs = std::filesystem;

test_drawer::test_drawer() : old_current_(fs::current_path()), old_program_drawer_(host::program_drawer())
{
    std::string name = fs::temp_directory_path() / "sorvane-test-XXXXXX";
    // mkdtemp writes the real name over the six X in place, so name is the finished path
    // afterwards.
    path_ = mkdtemp(name.data()) != nullptr ? name : throw std::runtime_error("no temporary drawer");
    fs::create_directory(path_ / "runtime");
    setenv("XDG_RUNTIME_DIR", (path_ / "runtime").c_str(), 1);
    fs::current_path(path_);
    host::set_program_drawer(path_);
}

test_drawer::~test_drawer()
{
    std::error_code ignored;
    // The drawer is left before it is removed. With an error code, neither call throws out of the
    // destructor.
    fs::current_path(old_current_, ignored);
    host::set_program_drawer(old_program_drawer_);
    unsetenv("XDG_RUNTIME_DIR");
    fs::remove_all(path_, ignored);
}

static void use_amiga_files(bool wanted)
{
    if (wanted)
        setenv("SORVANE_AMIGA_FILES", "yes", 1);
    else
        unsetenv("SORVANE_AMIGA_FILES");
}

amiga_files::amiga_files(bool wanted) : was_so_(host::has_amiga_files())
{
    use_amiga_files(wanted);
}

amiga_files::~amiga_files()
{
    use_amiga_files(was_so_);
}

void write_file(const fs::path& path, std::string_view content)
{
    std::ofstream(path, std::ios::binary) << content;
}

std::string read_file(const fs::path& path)
{
    std::ifstream file(path, std::ios::binary);
    EXPECT_TRUE(file) << path << " can't be read";
    std::ostringstream content;
    content << file.rdbuf();
    return content.str();
}

small_disk::small_disk(rlim_t bytes)
{
    // Otherwise the signal would end the process at the first write beyond the limit; ignored,
    // that write just fails.
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &old_);
    // Only the soft limit sinks. A lowered hard limit couldn't be raised again without privileges.
    const rlimit small{bytes, old_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
}

captured_stream::captured_stream() : stream_(std::tmpfile()) {}

captured_stream::~captured_stream()
{
    std::fclose(stream_);
}

std::string captured_stream::take()
{
    // The position is the length of the new text, since each call ends with a rewind. Longer text
    // from before may still lie behind it.
    std::string text(static_cast<std::size_t>(std::ftell(stream_)), '\0');
    std::rewind(stream_);
    text.resize(std::fread(text.data(), 1, text.size(), stream_));
    std::rewind(stream_);
    return text;
}
