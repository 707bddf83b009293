// What the user is told while logging in.
#pragma once

#include "tg_login_answers.hpp"

// The other way in which the code can come when it is asked for again, as the end of a sentence:
// "by SMS". Empty when there is none.
const char* tg_mtproto_sent_code_next_route(const tg_sent_code& code);
