#include "tg_gui_open_question.hpp"

#include "tg_guard.hpp"
#include "tg_gui_event.hpp"

namespace {

bool edits_text(const tg_gui_event& key)
{
    return !key.is_command() && (key.is_letter() || key.is_line_break() || key.code == vanilla_backspace);
}

// Of the user, and neither typed into a text nor a click.
bool is_order(const tg_gui_event& event)
{
    switch (event.kind) {
        case IDCMP_VANILLAKEY:
            return !edits_text(event);
        case IDCMP_CLOSEWINDOW:
            // The window may be out of sight already.
            return !event.is_iconify_gadget();
        default:
            return event.kind == IDCMP_RAWKEY || event.kind == IDCMP_MENUPICK;
    }
}

}  // namespace

tg_gui_open_question::tg_gui_open_question()
{
    if (beside.window == nullptr)
        return;
    // Whatever the user did until now is in the port behind this.
    SetSignal(0, 0);
    earlier_ = beside.window->UserPort->mp_MsgList.size();
}

tg_gui_open_question::~tg_gui_open_question()
{
    if (beside.window == nullptr)
        return;
    MsgPort* const port = beside.window->UserPort;
    Forbid();
    const tg_at_scope_end permit(Permit);
    // Once round, so that all that stays keeps its order.
    const std::size_t count = port->mp_MsgList.size();
    for (std::size_t i = 0; i < count; ++i) {
        auto* const message = GetMsg<IntuiMessage>(port);
        if (i < earlier_ || !is_order(tg_gui_event(*message))) {
            PutMsg(port, message);
            continue;
        }
        ReplyMsg(message);
        // It may have led to another chat. A text behind it goes nowhere before he has seen where it stands.
        beside.state->unseen.hold_text();
        beside.state->unpainted.all = true;
    }
}
