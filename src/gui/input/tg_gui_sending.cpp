/*
 * Tidies a poll's draft and names the first thing it lacks, and sets the pause after a slow
 * avatar.
 */
#include "tg_gui_sending.hpp"

#include "tg_scan.hpp"

tg_gui_poll_check tg_gui_poll_draft_tidy(tg_gui_poll_draft& draft, std::size_t& count)
{
    draft.question = tg_trimmed(draft.question);
    draft.explanation = tg_trimmed(draft.explanation);
    count = 0;
    bool has_right_answer = false;
    const std::int32_t right = draft.right_answer;
    for (std::size_t i = 0; i < draft.options.size(); ++i) {
        draft.options[i] = tg_trimmed(draft.options[i]);
        if (draft.options[i].empty())
            continue;
        // Compared with the number from before the loop, as right_answer itself changes here. With
        // "A", an empty option and "B", a right answer of 2 becomes 1, since "B" moves up. When it
        // points to an empty option, none is found, and a quiz is turned down.
        if (static_cast<std::int32_t>(i) == right) {
            has_right_answer = true;
            draft.right_answer = static_cast<std::int32_t>(count);
        }
        if (i != count) {
            draft.options[count] = draft.options[i];
            draft.options[i].clear();
        }
        ++count;
    }
    if (draft.quiz) {
        draft.several_answers = false;
    } else {
        draft.right_answer = 0;
        draft.explanation.clear();
    }
    if (draft.question.empty())
        return tg_gui_poll_check::no_question;
    if (count < 2)
        return tg_gui_poll_check::too_few_answers;
    return draft.quiz && !has_right_answer ? tg_gui_poll_check::no_right_answer : tg_gui_poll_check::ok;
}

std::int32_t tg_gui_avatar_prefetch_gap(std::int64_t milliseconds)
{
    constexpr std::int64_t slow = 500;
    return milliseconds > slow ? 4 : 0;
}
