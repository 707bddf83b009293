// The port "REXX": each message that arrives there runs a script, which has a process of its own.
#pragma once

#include "exec.hpp"

namespace host {

// Null when the interpreter isn't there.
MsgPort* script_port();

}  // namespace host
