// The signed text that belongs to a release of the program. Its form is told in
// src/engine/versions/tg_version_manifest.hpp.
#pragma once

#include <string>
#include <vector>

struct released_file {
    std::string lane;  // "os4", "cat-deutsch"
    std::string path;

    std::string name() const { return path.substr(path.rfind('/') + 1); }
};

// From words such as "os4=build/Sorvane". Throws what is wrong with them.
std::vector<released_file> read_released_files(const std::vector<std::string>& words);
// Throws what the program would refuse.
std::string write_manifest(const std::string& version, const std::vector<released_file>& files,
                           const char* private_key);
std::string manifest_name(const std::string& version);
