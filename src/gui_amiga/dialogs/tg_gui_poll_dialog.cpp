/*
 * Lets the user fill in a poll: question, answers, kind, and for a quiz an explanation. Input goes
 * straight into the caller's draft, so a cancel leaves there what was typed. run() first settles
 * how many answers the screen has room for, and the places of everything below them follow from
 * that number. `focus_` says which part gets the keys; keys and presses move it, change the draft
 * and repaint. Create has the draft checked, and either ends the dialog or shows a message and
 * moves the focus to what is missing.
 */
#include "tg_gui_poll_dialog.hpp"

#include <algorithm>

#include "tg_gui_dialog_window.hpp"
#include "tg_gui_primitives.hpp"

namespace {

class poll_dialog final : tg_gui_dialog_window {
public:
    poll_dialog(tg_gui_chat_window& parent, tg_gui_poll_draft& draft) : tg_gui_dialog_window(parent), draft_(draft)
    {
        // Measured with a number of two digits and for both words, so that the fields begin at one
        // place and don't shift when another answer becomes the right one.
        const std::int32_t widest_answer = std::max(parent.backend.text_width(numbered({948, "Answer %d"}, 10)),
                                                    parent.backend.text_width(numbered({949, "Right %d"}, 10)));
        const std::int32_t widest_other =
            std::max(parent.backend.text_width(question_label()), parent.backend.text_width(why_label()));
        label_width_ = std::max(widest_answer, widest_other) + 2 * margin_;
    }

    // False when the user thinks better of it, or the screen has no room for two answers.
    bool run()
    {
        const std::int32_t usual_width = sized(440);
        const std::int32_t sides = sized(40);
        constexpr std::int32_t lines_for_why = 7;
        const Screen& screen = *parent_.WScreen;
        const std::int32_t borders = parent_.BorderTop + parent_.BorderBottom;
        // The height asked for below, solved for the rows that can vary. The three steps are the
        // question and two rows of switches, and line_ is the buttons' text. The 30 are the margin
        // of 8, 4 above the buttons, 2 * 4 inside them and 10 below. A change to the layout needs
        // one here too.
        std::int32_t lines = (screen.Height - borders - sized(30) - 3 * line_step() - line_) / line_step();
        // With room for 7 rows one goes to the explanation and six are left for answers; with 6
        // all are for answers.
        has_why_ = lines >= lines_for_why;
        lines -= has_why_ ? 1 : 0;
        answers_ = std::min(lines, static_cast<std::int32_t>(draft_.options.size()));
        if (answers_ < 2)
            return false;
        keep_right_answer();
        const std::int32_t width = std::min(usual_width, screen.Width - sides);
        // When the window couldn't open there is no answer, which isn't equal to 1 either.
        return ask(tg_str(927, "Create poll"), width, buttons_top() + button_height() + sized(10)) == 1;
    }

private:
    // Behind the question, which is the first one, and the answers.
    enum place : std::int32_t { several_answers = 1, public_votes, quiz, why, create };

    // The focus counts the question as 0, then the answers from 1, then these places. With four
    // answers, several_answers is 5, quiz 7, why 8 and create 9.
    std::int32_t at(place which) const { return answers_ + which; }
    bool is_at(place which) const { return focus_ == at(which); }
    bool is_at_text() const { return focus_ <= answers_ || is_at(why); }
    bool shows_why() const { return has_why_ && draft_.quiz; }

    // Hands a line's text to `run`, which has to accept the type of each. Whatever lies behind the
    // answers counts as the explanation, so a switch or a button must not be passed.
    template <class function>
    void with_text(std::int32_t line, const function& run)
    {
        if (line == 0)
            run(draft_.question);
        else if (line <= answers_)
            run(draft_.options[static_cast<std::size_t>(line - 1)]);
        else
            run(draft_.explanation);
    }

    // --- where everything is ---

    std::int32_t line_step() const { return line_ + sized(10); }
    std::int32_t switches_top() const { return (answers_ + 1) * line_step() + margin_; }
    std::int32_t quiz_top() const { return switches_top() + line_step(); }
    std::int32_t why_top() const { return quiz_top() + line_step(); }
    // Depends on has_why_ and not on shows_why(): the row stays reserved without a quiz, so the
    // buttons don't move when the quiz is switched.
    std::int32_t buttons_top() const { return why_top() + (has_why_ ? line_step() : 0) + sized(4); }
    // The explanation goes by its focus number, which isn't its row: with four answers it is 8,
    // but stands in row 7.
    std::int32_t top_of(std::int32_t line) const { return line <= answers_ ? line * line_step() + margin_ : why_top(); }

    // --- how it looks ---

    static std::string_view question_label() { return tg_str(351, "Question"); }
    static std::string_view why_label() { return tg_str(352, "Why"); }
    static tg_plain_text<24> numbered(const tg_wording& label, std::int32_t number)
    {
        tg_plain_text<24> text;
        tg_format(text, tg_str(label), number);
        return text;
    }

    void draw() override
    {
        for (std::int32_t line = 0; line <= answers_; ++line)
            draw_line(line);
        draw_switches();
        if (shows_why())
            draw_line(at(why));
        // Comes before the mark and the hint, which take their places from buttons_.
        draw_buttons(buttons_top(), std::array{tg_str(905, "Create"), tg_str(943, "Cancel")}, buttons_);
        if (is_at(create))
            backend_.fill_rect(tg_pen_text, {buttons_[0].x, buttons_[0].bottom(), buttons_[0].width, sized(2)});
        const char* const hint = is_at(quiz) && draft_.quiz ? tg_str(939, "Type the right answer's number") : "";
        tg_gui_draw_clipped(backend_, tg_pen_text, margin_, buttons_top() + sized(4) + baseline(),
                            message_ != nullptr ? message_ : hint, buttons_[0].x - 2 * margin_);
    }

    void draw_typed_line() override
    {
        if (is_at_text())
            draw_line(focus_);
    }

    void draw_line(std::int32_t line)
    {
        const std::int32_t y = top_of(line);
        const bool is_answer = line > 0 && line <= answers_;
        // Lines count the answers from 1, the draft from 0.
        const bool is_right = is_answer && draft_.quiz && line == draft_.right_answer + 1;
        const tg_plain_text<24> label = is_right    ? numbered({949, "Right %d"}, line)
                                        : is_answer ? numbered({948, "Answer %d"}, line)
                                                    : tg_plain_text<24>(line == 0 ? question_label() : why_label());
        // While the user types, this line is painted alone and not on a cleared page, so the old
        // label has to go first.
        backend_.fill_rect(tg_pen_page, {0, y, label_width_, field_height()});
        backend_.draw_text(is_right ? tg_pen_text : tg_pen_dim, margin_, y + sized(3) + baseline(), label);
        const std::int32_t width = width_ - margin_ - label_width_;
        with_text(line, [&](const auto& text) { draw_field(label_width_, y, width, text, line == focus_); });
        // The mark lies on the field's lowest pixels, so it comes after the field.
        if (line == focus_)
            backend_.fill_rect(tg_pen_accent, {label_width_, y + field_height() - sized(2), width, sized(2)});
    }

    // Gives its right edge.
    std::int32_t draw_switch(place which, std::int32_t x, std::int32_t y, bool is_on, std::string_view label)
    {
        const std::int32_t rim = sized(2);
        tg_gui_rect box{x, y + sized(3), line_ - 2, line_ - 2};
        // Each call fills the box and then makes it smaller. The first colour is left as the rim,
        // the second as the inside, and a third as the mark of a switch that is on.
        const auto fill = [&](std::int32_t pen) {
            backend_.fill_rect(pen, box);
            box = box.widened(-rim);
        };
        fill(is_at(which) ? tg_pen_accent : tg_pen_dim);
        fill(tg_pen_panel);
        if (is_on)
            fill(tg_pen_text);
        const std::int32_t text_x = x + line_ + sized(6);
        backend_.draw_text(is_at(which) ? tg_pen_text : tg_pen_dim, text_x, y + sized(3) + baseline(), label);
        return text_x + backend_.text_width(label);
    }

    void draw_switches()
    {
        const std::string_view several = tg_str(944, "Several answers");
        const std::string_view open = tg_str(945, "Public votes");
        const std::int32_t width =
            2 * (line_ + sized(6)) + 2 * margin_ + backend_.text_width(several) + backend_.text_width(open);
        // When the two switches don't fit beside the labels' column, they begin at the left
        // margin.
        const std::int32_t x = label_width_ + width < width_ - 7 ? label_width_ : margin_;
        // Kept for press_button(), which tells the two switches of this row apart by it.
        public_votes_x_ =
            draw_switch(several_answers, x, switches_top(), draft_.several_answers, several) + 2 * margin_;
        draw_switch(public_votes, public_votes_x_, switches_top(), draft_.public_votes, open);
        const std::int32_t behind = draw_switch(quiz, x, quiz_top(), draft_.quiz, tg_str(946, "Quiz"));
        // Emptied first, so that without a quiz no old place of an arrow is left to be pressed.
        arrows_ = {};
        if (draft_.quiz)
            draw_right_answer(behind + 2 * margin_);
    }

    // "<", its number and ">".
    void draw_right_answer(std::int32_t x)
    {
        const std::string_view label = tg_str(947, "Right answer:");
        const std::int32_t text_y = quiz_top() + sized(3) + baseline();
        const std::int32_t edge = sized(2);
        const std::int32_t arrow = backend_.text_width("<");
        // Draws at `x`, notes the area for presses and moves `x` on, so the calls have to come in
        // the order from left to right.
        const auto draw_arrow = [&](tg_gui_rect& area, std::string_view sign) {
            area = {x, quiz_top() + sized(3) - edge, arrow + 2 * sized(5), line_ + 2 * edge};
            backend_.fill_rect(tg_pen_panel, area);
            backend_.draw_text(tg_pen_text, x + sized(5), text_y, sign);
            x = area.right() + sized(6);
        };
        backend_.draw_text(tg_pen_dim, x, text_y, label);
        x += backend_.text_width(label) + margin_;
        draw_arrow(arrows_[0], "<");
        backend_.draw_text(tg_pen_text, x, text_y, numbered({0, "%d"}, draft_.right_answer + 1));
        // The width of "10" whatever the number is, so that the second arrow stays where it is
        // while the number changes.
        x += backend_.text_width("10") + sized(6);
        draw_arrow(arrows_[1], ">");
    }

    // --- what the user does ---

    void go_to(std::int32_t focus)
    {
        focus_ = focus;
        paint_anew();
    }

    void move(std::int32_t step)
    {
        const std::int32_t count = at(create) + 1;
        // Adding the count keeps a step back from 0 positive: with four answers, (0 - 1 + 10) % 10
        // is 9, the Create button. A hidden explanation is the one place passed over, so the loop
        // ends.
        do
            focus_ = (focus_ + step + count) % count;
        while (is_at(why) && !shows_why());
        paint_anew();
    }

    void keep_right_answer()
    {
        // The draft may come with a right answer that has no line on this screen.
        if (draft_.right_answer < 0 || draft_.right_answer >= answers_)
            draft_.right_answer = 0;
    }

    void choose_right_answer(std::int32_t answer)
    {
        // Takes one step beyond either end: of four answers, -1 becomes 3 and 4 becomes 0.
        draft_.right_answer = (answer + answers_) % answers_;
        message_ = nullptr;
        paint_anew();
    }

    // A quiz has one right answer.
    void flip(place which)
    {
        // What is neither of the first two counts as several_answers, so only the three switches
        // may be passed.
        bool& is_on = which == quiz           ? draft_.quiz
                      : which == public_votes ? draft_.public_votes
                                              : draft_.several_answers;
        is_on = !is_on;
        // Switching one on switches the other off; switching one off leaves the other alone.
        if (is_on && which == quiz)
            draft_.several_answers = false;
        else if (is_on && which == several_answers)
            draft_.quiz = false;
        message_ = nullptr;
        go_to(at(which));
    }

    void finish()
    {
        std::size_t count = 0;
        switch (tg_gui_poll_draft_tidy(draft_, count)) {
            case tg_gui_poll_check::ok:
                answer_ = 1;
                return;
            case tg_gui_poll_check::no_question:
                message_ = tg_str(940, "A poll needs a question");
                focus_ = 0;
                break;
            case tg_gui_poll_check::too_few_answers:
                message_ = tg_str(941, "A poll needs two answers");
                // To the second answer when the check counted at least one, otherwise to the
                // first.
                focus_ = count > 0 ? 2 : 1;
                break;
            case tg_gui_poll_check::no_right_answer:
                message_ = tg_str(942, "Pick the quiz's right answer");
                focus_ = at(quiz);
                break;
        }
        keep_right_answer();
        paint_anew();
    }

    void press_key(const tg_gui_event& event) override
    {
        // The order of the tests matters. Create comes before the general return, which would only
        // move on from it, and text comes before the blank, which would otherwise flip a switch
        // instead of being typed.
        const bool is_return = event.code == vanilla_return;
        if (event.code == vanilla_tab)
            move(event.has(IEQUALIFIER_SHIFT) ? -1 : 1);
        else if (is_at(create) && (is_return || event.code == ' '))
            finish();
        else if (is_at(create))
            return;
        else if (is_return)
            move(1);
        else if (is_at_text())
            type(event.code);
        else if (event.code == ' ')
            flip(static_cast<place>(focus_ - answers_));
        else if (is_at(quiz) && draft_.quiz && event.code >= '0' && event.code <= '9')
            press_digit(event.code - '0');
    }

    // 0 stands for the tenth answer.
    void press_digit(std::int32_t digit)
    {
        const std::int32_t answer = digit == 0 ? 10 : digit;
        // A number without a line does nothing: with four answers, neither 5 nor 0.
        if (answer <= answers_)
            choose_right_answer(answer - 1);
    }

    void type(std::uint16_t code)
    {
        bool has_changed = false;
        // edit() works on a std::string, so the text is copied out and back; the capacity passed
        // along keeps it from outgrowing its place in the draft.
        with_text(focus_, [&](auto& text) {
            std::string typed(text.view());
            has_changed = edit(typed, text.capacity(), code);
            text = typed;
        });
        // A message that disappears needs the whole page painted, otherwise the line is enough. A
        // key that changes nothing leaves the message standing.
        if (has_changed && std::exchange(message_, nullptr) != nullptr)
            paint_anew();
        else if (has_changed)
            paint_typed_line();
    }

    void press_raw_key(const tg_gui_event& event) override
    {
        if (event.code == raw_up || event.code == raw_down)
            move(event.code == raw_up ? -1 : 1);
        else if (is_at(quiz) && draft_.quiz && (event.code == raw_left || event.code == raw_right))
            choose_right_answer(draft_.right_answer + (event.code == raw_left ? -1 : 1));
    }

    void press_button(const tg_gui_event& event) override
    {
        // Division rounds towards zero, so a press just above the first line would give 0 as well;
        // the test against margin_ below sorts that out before `line` is used.
        const std::int32_t line = (event.y - margin_) / line_step();
        if (buttons_[0].contains(event.x, event.y))
            finish();
        else if (buttons_[1].contains(event.x, event.y))
            answer_ = 0;
        else if (event.y < margin_ || event.y >= buttons_top())
            return;
        else if (line <= answers_)
            press_line(line, event.x < label_width_);
        else if (event.y < quiz_top())
            flip(event.x < public_votes_x_ - margin_ ? several_answers : public_votes);
        else if (event.y < why_top())
            press_quiz(event);
        else if (shows_why())
            go_to(at(why));
    }

    void press_line(std::int32_t line, bool is_label)
    {
        if (is_label && line > 0 && draft_.quiz)
            draft_.right_answer = line - 1;
        go_to(line);
    }

    void press_quiz(const tg_gui_event& event)
    {
        const bool is_back = arrows_[0].contains(event.x, event.y);
        // The whole row except the arrows flips the quiz.
        if (!is_back && !arrows_[1].contains(event.x, event.y)) {
            flip(quiz);
            return;
        }
        // Set without go_to(), since choosing the answer paints anyway.
        focus_ = at(quiz);
        choose_right_answer(draft_.right_answer + (is_back ? -1 : 1));
    }

    tg_gui_poll_draft& draft_;
    std::int32_t answers_ = 0;  // that have a line
    bool has_why_ = false;      // the screen has room for it
    // As counted by at(). It doesn't stay on a hidden explanation: move() passes over that, and
    // flip() takes the focus to the switch that hides it.
    std::int32_t focus_ = 0;
    // Shown in place of the hint; null when there is none.
    const char* message_ = nullptr;

    std::int32_t label_width_ = 0;
    std::int32_t public_votes_x_ = 0;
    std::array<tg_gui_rect, 2> arrows_{};
    std::array<tg_gui_rect, 2> buttons_{};
};

}  // namespace

bool tg_gui_window_poll_dialog(tg_gui_chat_window& window, tg_gui_poll_draft& draft)
{
    return std::make_unique<poll_dialog>(window, draft)->run();
}
