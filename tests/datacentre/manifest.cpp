/*
 * Writes the signed text that announces a release. read_released_files() turns words into lanes
 * and paths, and write_manifest() adds a line for each file, signs the text and appends the
 * signature. What is wrong is thrown with the offending text in quotes.
 */
#include "manifest.hpp"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <set>
#include <stdexcept>

#include "crypto.hpp"
#include "tl_codec.hpp"

namespace {

void must(bool is_good, const std::string& text, const char* what)
{
    if (!is_good)
        throw std::runtime_error('"' + text + "\" " + what);
}

void must_match(const std::string& text, const char* form, const char* what)
{
    must(std::regex_match(text, std::regex(form)), text, what);
}

// Lane, name, size and hash stand between single spaces, which works because neither a lane nor a
// name may contain one.
std::string entry(const released_file& file)
{
    constexpr std::size_t largest_file = 16777216;
    std::ifstream stream(file.path, std::ios::binary);
    // Opening a directory for reading can succeed, so that is asked separately.
    must(stream.good() && !std::filesystem::is_directory(file.path), file.path, "is no file that can be read");
    const std::string content(std::istreambuf_iterator<char>(stream), {});
    must(!content.empty() && content.size() <= largest_file, file.path, "has no bytes, or more than 16 MB");
    return file.lane + ' ' + file.name() + ' ' + std::to_string(content.size()) + ' ' +
           tl::to_hex(crypto::sha256(content)) + '\n';
}

}  // namespace

std::vector<released_file> read_released_files(const std::vector<std::string>& words)
{
    std::vector<released_file> files;
    // Lanes go in as they are and names behind "./": a lane os4 and a file os4 become "os4" and
    // "./os4".
    std::set<std::string> taken;
    for (const std::string& word : words) {
        // Only the first "=" divides, so a path may contain others.
        const std::size_t middle = word.find('=');
        must(middle != word.npos, word, "isn't LANE=FILE");
        const released_file& file = files.emplace_back(released_file{word.substr(0, middle), word.substr(middle + 1)});
        must_match(file.lane, "[0-9a-z_-]{1,15}", "is no lane: up to 15 small letters, digits, \"-\" and \"_\"");
        must_match(file.name(), "[0-9A-Za-z._-]{1,63}", "is no file name: up to 63 plain letters, digits, \".-_\"");
        // A lane has no dot, which keeps the two apart.
        must(taken.insert(file.lane).second && taken.insert("./" + file.name()).second, word,
             "has a lane or a file name that is taken");
    }
    return files;
}

std::string write_manifest(const std::string& version, const std::vector<released_file>& files, const char* private_key)
{
    constexpr std::size_t most_files = 32;
    constexpr std::size_t longest_text = 4095;
    // Parts have up to four digits and no leading zero. A third part can't be 0, so 0.9.0 must be
    // written as 0.9.
    must_match(version, "(0|[1-9][0-9]{0,3})\\.(0|[1-9][0-9]{0,3})(\\.[1-9][0-9]{0,3})?",
               "is no version such as 0.9 or 0.9.1");
    must(!files.empty() && files.size() <= most_files, std::to_string(files.size()), "files are none, or too many");
    std::string text = "Sorvane update 1\nversion " + version + '\n';
    for (const released_file& file : files)
        text += entry(file);
    // Covers everything up to here, the last line break included.
    const std::string signature = crypto::rsa_signature(text, private_key);
    must(signature.size() == 256 && crypto::read_rsa_key(private_key).exponent == crypto::number(65537), private_key,
         "is no key of 2048 bits with the exponent 65537");
    text += "signature " + tl::to_hex(signature) + '\n';
    // Counts the signature line too, which takes 10 + 512 + 1 = 523 bytes.
    must(text.size() <= longest_text, std::to_string(text.size()), "bytes are too many: name fewer files");
    return text;
}

std::string manifest_name(const std::string& version)
{
    return "Sorvane-update-" + version + ".txt";
}
