// Signs a release of the program.
#include <cstdio>
#include <exception>
#include <fstream>

#include "manifest.hpp"

// Returns 2 for a wrong call, 1 when the signing or writing fails, and 0 when the manifest is
// there. The files start at the fourth word, behind the program, the key and the version.
int main(int count, char** words)
{
    if (count < 4) {
        std::fprintf(stderr,
                     "usage: %s KEY.pem VERSION LANE=FILE...\n"
                     "for example: %s key.pem 0.9 os4=PROGRAM-FOR-AMIGAOS cat-deutsch=deutsch.catalog\n",
                     words[0], words[0]);
        return 2;
    }
    try {
        const std::string text = write_manifest(words[2], read_released_files({words + 3, words + count}), words[1]);
        const std::string name = manifest_name(words[2]);
        // Flushed here, since an error in the stream's destructor would go unnoticed.
        if (!(std::ofstream(name, std::ios::binary) << text).flush())
            throw std::runtime_error(name + " can't be written");
        std::printf("%s is written. Publish it in the release channel, with the files that it names.\n", name.c_str());
        return 0;
    } catch (const std::exception& reason) {
        std::fprintf(stderr, "%s\n", reason.what());
        return 1;
    }
}
