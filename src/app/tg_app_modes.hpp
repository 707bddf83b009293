// What each mode runs.
#pragma once

#include "tg_config.hpp"

// Runs the first mode that the command line asks for and gives its exit status; 0 without
// one. A connection test that went well leaves the turn to the next mode.
int tg_app_run_mode(const tg_config& config);
