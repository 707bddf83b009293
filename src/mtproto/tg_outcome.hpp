// How a request ended, told so that nobody does twice what is done already.
#pragma once

// The debug log shows the numbers.
enum class tg_outcome {
    answered = 0,
    refused = 1,   // an error came in place of the answer
    failed = 2,    // it never went out whole
    no_answer = 3  // it went out, and may be done: the answer didn't come, or can't be read
};
