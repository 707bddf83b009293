// From `main` to the run of one mode: tells a start with a command line from one with an
// icon, and cleans up behind the mode.
#pragma once

// With argc 0, argv is the Workbench's start-up message. Gives the exit status.
int tg_main_body(int argc, char** argv);

// The same, with something else to run than the program itself.
int tg_main_start(int argc, char** argv, int (*run)(int argc, char** argv));
