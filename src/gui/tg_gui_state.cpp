#include "tg_gui_state.hpp"

#include "tg_chat_engine_ops.hpp"

namespace {

// Null while the sidebar shows no chats.
const tg_gui_chat_row* selected_chat(const tg_gui_state& state)
{
    const std::span rows = state.chats.rows();
    const auto selected = static_cast<std::size_t>(state.chats.selected);
    const bool is_chat = state.chats.selected >= 0 && selected < rows.size() && !tg_gui_topics_listed(state);
    return is_chat ? &rows[selected] : nullptr;
}

}  // namespace

bool tg_gui_topics_listed(const tg_gui_state& state)
{
    const std::span rows = state.chats.rows();
    return state.sidebar.topics && !rows.empty() && rows.front().kind == tg_more_archived_row;
}

const tg_gui_chat_row* tg_gui_open_chat_row(const tg_gui_state& state)
{
    const tg_gui_chat_row* const selected = state.sidebar.shows_found() ? nullptr : selected_chat(state);
    if (selected != nullptr)
        return selected;
    return state.open_chat.valid ? &state.open_chat.row : nullptr;
}

void tg_gui_note_open_chat(tg_gui_state& state)
{
    if (const tg_gui_chat_row* const selected = selected_chat(state))
        state.open_chat = {true, *selected};
}
