// The system's calls for files, as the tests of this folder want them.
#pragma once

// A disk that knows neither locks nor links, nor how to rename a file without replacing another one.
extern bool disk_is_plain;

// After so many calls this program is killed; never, when negative.
extern int calls_to_live;
