// What is shown of the open place, compared with what Telegram has now. After a gap nobody tells what was deleted or
// edited meanwhile, and of an open channel the service may tell little at any time.
#pragma once

#include "tg_session.hpp"

// Reads the messages that are shown once more, when there is a reason to.
void tg_look_again(tg_session& session);
