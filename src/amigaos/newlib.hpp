// The C library's calls that take a file name. On AmigaOS they understand the system's names
// ("PROGDIR:data/x", "T:x", "NIL:", "*") by themselves; here one resolver does.
#pragma once

#include <cstdio>
#include <string>

namespace newlib {

// A directory never opens as a file.
std::FILE* fopen(const char* name, const char* mode);
std::FILE* freopen(const char* name, const char* mode, std::FILE* stream);
int remove(const char* name);
int mkdir(const char* name, unsigned mode);

// Puts a file into another one's place in one step, whoever has them open. AmigaOS can't, and `can_replace` says so
// there: then nobody calls the other, and the program takes several steps.
bool can_replace();
int replace(const char* from, const char* to);

// A fresh file that several programs write, one after the other: whoever has it open has it
// alone until the stream is closed or the program has ended, however that happens. Others wait
// here, and give up when nothing has happened to the file for ten seconds. On AmigaOS that is
// `fopen` in a loop, since there a file is open for writing only once.
std::FILE* fopen_in_turn(const char* name, unsigned mode);
// The same without waiting: fails with EBUSY while somebody has it. There that is `fopen`.
std::FILE* fopen_if_free(const char* name, unsigned mode);
// Removes such a file. Fails with EBUSY while somebody has it, as any `remove` does on AmigaOS.
int remove_in_turn(const char* name);

// As `fopen_if_free`, but only a new file: where the name is there already, it fails with EEXIST.
std::FILE* fopen_fresh(const char* name, unsigned mode);
// Removes such a file that a killed program left behind. Some disks can't tell whether anybody still has
// it; there it stays. On AmigaOS that is `remove`.
int remove_left_behind(const char* name);
// Whether the name still leads to the stream's file, as on AmigaOS it does as long as the stream is open.
bool leads_to(const char* name, std::FILE* stream);

// Where a link leads in the end, whether or not there is a file. Any other name as it is.
std::string follow_links(const char* name);

// signal(SIGINT, SIG_IGN) and signal(SIGINT, SIG_DFL): on AmigaOS the C library ends a program
// after Ctrl-C unless it was told not to. Here a first Ctrl-C is only ever noted. A terminal that
// hangs up becomes one, too.
void ignore_break();
inline void heed_break() {}

// The permission bits of a file, as `stat` gives them; 0 when there is no such file.
unsigned permissions(const char* name);
int chmod(const char* name, unsigned mode);

// Waits until what was flushed from the stream is on the disk.
int fsync(std::FILE* stream);

// Whether the name means a device ("NIL:", "*") or a pipe: no other file can take its place.
bool is_device(const char* name);

}  // namespace newlib
