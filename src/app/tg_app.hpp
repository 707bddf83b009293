// Every run of the program after its start: the command line is read, the settings take
// effect, and one mode runs.
#pragma once

// Gives the exit status: 0 done, 1 a command line that makes no sense, 2 a failure, or what
// the mode gives.
int tg_app_run(int argc, char** argv);
