#include "tg_gui_requesters.hpp"

#include <array>

#include "tg_format.hpp"
#include "tg_guard.hpp"
#include "tg_gui_menu.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"

namespace {

// The system reads the texts as formats.
template <std::size_t room>
tg_plain_text<room> literal(const char* text)
{
    tg_plain_text<room> safe;
    for (const char letter : std::string_view(text)) {
        const std::string_view piece = letter == '%' ? "%%" : std::string_view(&letter, 1);
        if (safe.size() + piece.size() > safe.capacity())
            break;
        safe.append(piece);
    }
    return safe;
}

// Shows a question in one way or the other. Meanwhile nobody could answer the window's own MENUVERIFY.
template <class way>
std::int32_t ask(Window* window, const EasyStruct& question, way show)
{
    const auto text = literal<4095>(question.es_TextFormat);
    const auto buttons = literal<511>(question.es_GadgetFormat);
    const EasyStruct safe{question.es_Title, text.c_str(), buttons.c_str()};

    const std::uint32_t classes = window != nullptr ? window->IDCMPFlags : 0;
    if ((classes & IDCMP_MENUVERIFY) == 0)
        return show(safe);
    ModifyIDCMP(window, classes & ~IDCMP_MENUVERIFY);
    const tg_at_scope_end put_back([=] { ModifyIDCMP(window, classes); });
    return show(safe);
}

// "Remove this chat from the list?", whom it is about, and what follows from it.
template <std::size_t room>
tg_plain_text<room> about(std::string_view intro, std::string_view name, std::string_view detail)
{
    tg_plain_text<144> plain_name;
    tg_gui_emoji_expand_pairs(plain_name, name);
    tg_plain_text<room> text(intro);
    text.append(plain_name);
    text.append(detail);
    return text;
}

tg_plain_text<64> buttons_for_sides(std::string_view person)
{
    tg_plain_text<64> buttons;
    tg_format(buttons, tg_str(370, "For me and %s|For me only|Cancel"), tg_gui_requester_name(person, 24));
    return buttons;
}

tg_gui_sides sides_of(std::int32_t button)
{
    return button == 1 ? tg_gui_sides::both : button == 2 ? tg_gui_sides::mine : tg_gui_sides::cancelled;
}

}  // namespace

std::int32_t tg_gui_amiga_easyreq_args(Window* window, const EasyStruct& question)
{
    return ask(window, question, [window](const EasyStruct& safe) { return EasyRequestArgs(window, &safe); });
}

std::int32_t tg_gui_amiga_easyreq_cancel_args(Window* window, const EasyStruct& question)
{
    return ask(window, question, [window](const EasyStruct& safe) {
        SysRequest* const requester = BuildEasyRequestArgs(window, &safe, IDCMP_RAWKEY);
        if (requester == nullptr)
            return 0;
        std::int32_t answer = requester_waits;
        while (answer < 0 && answer != requester_told)
            answer = SysReqHandler(requester, true);
        FreeSysRequest(requester);
        answer = std::max(answer, 0);
        tg_plain_text<32> line;
        tg_format(line, "req: result %ld", answer);
        tg_gui_log(line);
        return answer;
    });
}

bool tg_gui_amiga_confirm_remove(Window* window, std::string_view chat)
{
    const auto text = about<224>(tg_str(915, "Remove this chat from the list?\n\n"), chat,
                                 tg_str(916, "\n\n(re-add it later via Search)"));
    return tg_gui_amiga_easyreq_args(window,
                                     {tg_str(604, "Remove chat"), text.c_str(), tg_str(605, "Remove|Cancel")}) == 1;
}

bool tg_gui_amiga_confirm_block(Window* window, std::string_view person, bool is_blocked)
{
    const auto text = is_blocked
                          ? about<384>(tg_str(956, "You have already blocked this person:\n\n"), person,
                                       tg_str(957, "\n\nUnblock them?"))
                          : about<384>(tg_str(954, "Block this person on Telegram?\n\n"), person,
                                       tg_str(955,
                                              "\n\nThey can no longer write to you and do not\nsee when you are here, "
                                              "on all your devices.\nThe chat stays in your list."));
    const char* const buttons = is_blocked ? tg_str(654, "Unblock|Cancel") : tg_str(653, "Block|Cancel");
    return tg_gui_amiga_easyreq_args(window, {tg_str(652, "Block"), text.c_str(), buttons}) == 1;
}

tg_gui_sides tg_gui_amiga_ask_both_sides(Window* window, const char* title, const char* text, std::string_view person)
{
    return sides_of(tg_gui_amiga_easyreq_args(window, {title, text, buttons_for_sides(person).c_str()}));
}

tg_gui_sides tg_gui_amiga_confirm_delete(Window* window, std::string_view person)
{
    const auto text = about<384>(tg_str(917, "Delete this chat on Telegram?\n\n"), person,
                                 tg_str(918,
                                        "\n\nIts messages are deleted on all your devices,\nand for the other "
                                        "person too if you choose so.\nThis cannot be undone."));
    return tg_gui_amiga_ask_both_sides(window, tg_str(606, "Delete chat"), text.c_str(), person);
}

bool tg_gui_amiga_confirm_leave(Window* window, std::string_view chat, tg_gui_leaving what)
{
    const auto text =
        what == tg_gui_leaving::basic_group
            ? about<384>(tg_str(919, "Leave this group?\n\n"), chat,
                         tg_str(920,
                                "\n\nYou leave it on Telegram and its messages are\ndeleted for you. To come "
                                "back, someone has to\nadd you again."))
            : about<384>(tg_str(921, "Leave this group or channel?\n\n"), chat,
                         tg_str(922,
                                "\n\nYou leave it on Telegram, on all your devices.\nA private one needs a new "
                                "invitation to come\nback."));
    return tg_gui_amiga_easyreq_args(window, {tg_str(607, "Leave"), text.c_str(), tg_str(608, "Leave|Cancel")}) == 1;
}

tg_plain_text<700> tg_gui_window_format3(std::string_view translation, std::string_view english, std::string_view first,
                                         std::string_view second, std::string_view third)
{
    tg_plain_text<700> text;
    const std::size_t words = first.size() + second.size() + third.size();
    for (const std::string_view format : {translation, english})
        if (words + format.size() < 700) {
            tg_format(text, format, first, second, third);
            break;
        }
    return text;
}
