// A drawer of a test's own: it is the current one, "PROGDIR:" and, with a drawer inside it,
// "T:" as long as the object lives.
#pragma once

#include <sys/resource.h>

#include <cstdio>
#include <filesystem>
#include <string>
#include <string_view>

class test_drawer {
public:
    test_drawer();
    test_drawer(const test_drawer&) = delete;
    test_drawer& operator=(const test_drawer&) = delete;
    ~test_drawer();

    const std::filesystem::path& path() const { return path_; }

private:
    std::filesystem::path path_;
    std::filesystem::path old_current_;
    std::string old_program_drawer_;
};

// As long as it lives, files behave as on AmigaOS, or as this host's, whatever the whole run is told.
class amiga_files {
public:
    explicit amiga_files(bool wanted = true);
    amiga_files(const amiga_files&) = delete;
    amiga_files& operator=(const amiga_files&) = delete;
    ~amiga_files();

private:
    bool was_so_;
};

void write_file(const std::filesystem::path& path, std::string_view content);
// Fails the test when the file isn't there.
std::string read_file(const std::filesystem::path& path);

// A disk on which files can't grow beyond some bytes.
class small_disk {
public:
    explicit small_disk(rlim_t bytes);
    small_disk(const small_disk&) = delete;
    small_disk& operator=(const small_disk&) = delete;
    ~small_disk() { setrlimit(RLIMIT_FSIZE, &old_); }

private:
    rlimit old_{};
};

// A stream in memory, for functions that print.
class captured_stream {
public:
    captured_stream();
    captured_stream(const captured_stream&) = delete;
    captured_stream& operator=(const captured_stream&) = delete;
    ~captured_stream();

    operator std::FILE*() const { return stream_; }
    // All that was printed since the last call.
    std::string take();

private:
    std::FILE* stream_;
};
