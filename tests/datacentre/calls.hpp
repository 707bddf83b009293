// A call on its way through the steps that answer it.
#pragma once

#include <memory>

#include "script.hpp"
#include "session.hpp"

// Takes the wrappers off and answers, as the script or the world has it, or by the steps that each call meets there.
void answer_call(centre& all, const std::shared_ptr<session>& from, const message& request, const tl::value& wrapped,
                 const script& usual = {});

// The service's notice that a message can't be accepted.
outgoing notice(session& to, const message& about, int code);

// A step that concerns the connection and no message.
void treat_line(connection& line, const script_step& step);
