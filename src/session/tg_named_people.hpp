// Who is who in the open place, as answers and updates tell it beside its messages.
#pragma once

#include <functional>

#include "tg_session.hpp"

// What the user calls people comes only with their full records, and an answer may have less. Only those say what kind
// of chat it is.
void tg_keep_given_names(tg_session& session, const std::function<void()>& read_people);

// Whom a message names that was pushed.
void tg_learn_people(tg_session& session, const tg_message_record& message, const tg_update_walk& among);
