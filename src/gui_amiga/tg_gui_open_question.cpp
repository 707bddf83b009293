#include "tg_gui_open_question.hpp"

#include "tg_guard.hpp"

namespace {

bool is_typing(const IntuiMessage& key)
{
    const bool breaks_line = key.Code == vanilla_return && (key.Qualifier & IEQUALIFIER_SHIFT) != 0;
    return (key.Qualifier & IEQUALIFIER_AMIGA) == 0 &&
           (key.Code == vanilla_backspace || breaks_line || (key.Code >= ' ' && key.Code != vanilla_delete));
}

// Of the user, and neither typed into a text nor a click.
bool is_order(const IntuiMessage& message)
{
    switch (message.Class) {
        case IDCMP_VANILLAKEY:
            return !is_typing(message);
        case IDCMP_RAWKEY:
            return message.Code != raw_wheel_up && message.Code != raw_wheel_down;
        case IDCMP_CLOSEWINDOW:
            // The iconify gadget has this code. The window may be out of sight already.
            return message.Code != 1;
        default:
            return message.Class == IDCMP_MENUPICK;
    }
}

}  // namespace

tg_gui_open_question::tg_gui_open_question()
{
    if (beside == nullptr)
        return;
    // Whatever the user did until now is in the port behind this.
    SetSignal(0, 0);
    earlier_ = beside->UserPort->mp_MsgList.size();
}

tg_gui_open_question::~tg_gui_open_question()
{
    if (beside == nullptr)
        return;
    MsgPort* const port = beside->UserPort;
    Forbid();
    const tg_at_scope_end permit(Permit);
    // Once round, so that all that stays keeps its order.
    const std::size_t count = port->mp_MsgList.size();
    for (std::size_t i = 0; i < count; ++i) {
        auto* const message = GetMsg<IntuiMessage>(port);
        if (i >= earlier_ && is_order(*message))
            ReplyMsg(message);
        else
            PutMsg(port, message);
    }
}
