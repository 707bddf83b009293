// How long the pictures and the messages of a chat take on this machine.
#pragma once

#include <cstdio>

// Decodes and reads "avatar.jpg", "photo.jpg" and "history.gz" from a drawer. Each line has a
// checksum of the result, so that two machines or builds can be compared. Gives the exit status: 1
// when anything is missing or fails.
int tg_app_media_bench(const char* directory, std::FILE* out);
