// What the user is told while logging in: on the console and in the window in the same words.
// All of it is display text.
#pragma once

#include <cstdio>

#include "tg_login_answers.hpp"

// Why the last step failed, by `tg_mtproto_query_fail`, and what can be done about it.
struct tg_login_failure {
    const char* text;
    tg_display_text<96> hint;
};
tg_login_failure tg_mtproto_login_failure_text();
void tg_mtproto_print_login_failure(std::FILE* out);
// Whether the same step may succeed later: the network failed, or Telegram asks to wait.
bool tg_login_failure_passes();
// Whether the login that had begun is over, at whatever step it was: the next one begins with the number.
bool tg_login_is_over();

// Where the code went: a few words, and a sentence.
const char* tg_mtproto_sent_code_hint(const tg_sent_code& code);
void tg_mtproto_print_login_code_hint(std::FILE* out, const tg_sent_code& code);
// The other way in which the code can come when it is asked for again, as the end of a sentence:
// "by SMS". Empty when there is none.
const char* tg_mtproto_sent_code_next_route(const tg_sent_code& code);
