// AmigaOS minds more about files than this host. Where the variable SORVANE_AMIGA_FILES is set, they behave here
// as there, so that tests see whether the program gets along with it:
// - whoever writes a file has it alone, and nobody removes or renames one that is open
// - no file takes another one's place
// - names are in the display charset, and have up to 107 bytes
#pragma once

#include <string>

namespace host {

bool has_amiga_files();
inline constexpr std::size_t longest_amiga_name = 107;

// Takes an open file for as long as it is open, as its writer or as one of its readers. False, with EBUSY, when
// somebody else is in the way; always true where files are this host's.
bool take_file(int file, bool is_writer);
// A lock on a file or a drawer, which makes it one of the readers. Negative when there is none.
int open_to_lock(const std::string& path);
// Whether a file can be removed or renamed.
bool is_file_free(const std::string& path);

}  // namespace host
