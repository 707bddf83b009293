// The program as its user has it before him, now as a window and now as an icon: what goes on in both, and what is said
// of it.
#pragma once

#include <string_view>

#include "tg_format.hpp"
#include "tg_gui_transfer_notes.hpp"
#include "tg_locale.hpp"
#include "tg_send_failure.hpp"
#include "tg_session.hpp"

// What is said of a request, by its end.
struct tg_gui_end_texts {
    tg_wording done;
    tg_wording failed;
    tg_wording refused;  // with Telegram's own word for why not
};

struct tg_gui_program {
    tg_gui_program(tg_gui_state& its_state, tg_session& its_session, tg_gui_transfer_notes& its_transfer)
        : state(its_state), session(its_session), transfer(its_transfer)
    {
    }
    virtual ~tg_gui_program() = default;

    tg_gui_state& state;
    tg_session& session;
    tg_gui_transfer_notes& transfer;

    // The status line's next text. All of the window is painted with it in the same pass, and behind an icon it waits
    // for the next window.
    void say_text(std::string_view text)
    {
        state.status = text;
        state.unpainted.all = true;
    }
    void say(const tg_wording& text) { say_text(tg_str(text)); }
    void say(std::uint32_t text, const char* english) { say({text, english}); }
    template <class... values>
    void say_with(const tg_wording& text, const values&... arguments)
    {
        say_text(filled(text, arguments...));
    }
    // In the window, one that is too long for the line loses its beginning, and not its name.
    virtual void say_with_path(const tg_wording& text, std::string_view path);
    // With Telegram's own word for why not.
    void say_refusal(const tg_wording& text) { say_refusal(text, session.refusal()); }
    void say_refusal(const tg_wording& text, std::string_view reason)
    {
        say_with(text, reason.empty() ? tg_str(395, "no reason given") : reason);
    }
    void say_end(tg_outcome outcome, const tg_gui_end_texts& texts)
    {
        if (outcome == tg_outcome::refused)
            say_refusal(texts.refused);
        else if (outcome == tg_outcome::no_answer)
            say(tg_not_confirmed);
        else
            say(outcome == tg_outcome::answered ? texts.done : texts.failed);
    }
    // Of one that brings a message into a chat. Without an answer it may be there, and mustn't be called missing:
    // it would be sent twice.
    void say_sending_end(tg_outcome outcome, const tg_gui_end_texts& texts)
    {
        if (outcome == tg_outcome::no_answer)
            say_text(tg_gui_send_failure_line(tg_gui_send_end::unconfirmed, {}));
        else if (const auto refusal = tg_refusal_line(session.refusal());
                 outcome == tg_outcome::refused && !refusal.empty())
            say_text(refusal);
        else
            say_end(outcome, texts);
    }
    // There is nothing to tell any more.
    void say_ready() { say_text({}); }

    bool shows_chats() const { return state.mode == tg_gui_mode::chat; }

protected:
    template <class... values>
    static tg_plain_text<256> filled(const tg_wording& text, const values&... arguments)
    {
        tg_plain_text<256> line;
        tg_format(line, tg_str(text), arguments...);
        return line;
    }
};
