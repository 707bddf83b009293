/*
 * Builds the texts of questions and shows them as system requesters. The fixed confirmations are
 * tables of wordings, which text_of joins with a name; the link and the two-sided question build
 * their own texts. They all go through tg_gui_amiga_easyreq_args to ask, which makes percent signs
 * harmless, marks a question as open and switches MENUVERIFY off meanwhile. Callers therefore pass
 * finished texts, with any placeholder filled in before. Buttons count from 1 at the left and the
 * rightmost is 0, so the order within a wording decides what an answer means.
 */
#include "tg_gui_requesters.hpp"

#include <algorithm>

#include "tg_format.hpp"
#include "tg_guard.hpp"
#include "tg_gui_links.hpp"
#include "tg_gui_menu.hpp"
#include "tg_gui_open_question.hpp"
#include "tg_gui_text.hpp"
#include "tg_gui_typing.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"

namespace {

// The system reads the texts as formats.
template <std::size_t room>
tg_plain_text<room> literal(const char* text)
{
    tg_plain_text<room> safe;
    for (const char letter : std::string_view(text)) {
        // A doubled sign prints as one: "50%" goes in as "50%%" and is shown as "50%". The pair is
        // added whole or not at all, since a single "%" at the cut would begin a placeholder
        // without an argument.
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
    // Has to live until the answer is there: its destructor then sorts out what the user did in
    // the chat window meanwhile. It is declared before put_back, so the window has its message
    // classes back by then.
    const tg_gui_open_question is_open;

    const std::uint32_t classes = window != nullptr ? window->IDCMPFlags : 0;
    if ((classes & IDCMP_MENUVERIFY) == 0)
        return show(safe);
    ModifyIDCMP(window, classes & ~IDCMP_MENUVERIFY);
    // Runs after the requester has closed, however `show` returns, and puts back exactly the
    // classes that were read above.
    const tg_at_scope_end put_back([=] { ModifyIDCMP(window, classes); });
    return show(safe);
}

// The name of whom it is about stands between the question and what follows from it.
struct confirmation {
    tg_wording title;
    tg_wording question;
    tg_wording consequence;
    tg_wording buttons;
    std::size_t longest = 383;  // text
};
constexpr confirmation remove_chat{
    .title = {604, "Remove chat"},
    .question = {915, "Remove this chat from the list?\n\n"},
    .consequence = {916, "\n\n(re-add it later via Search)"},
    .buttons = {605, "Remove|Cancel"},
    .longest = 223,
};
constexpr confirmation block{
    .title = {652, "Block"},
    .question = {954, "Block this person on Telegram?\n\n"},
    .consequence = {955,
                    "\n\nThey can no longer write to you and do not\n"
                    "see when you are here, on all your devices.\n"
                    "The chat stays in your list."},
    .buttons = {653, "Block|Cancel"},
};
constexpr confirmation unblock{
    .title = {652, "Block"},
    .question = {956, "You have already blocked this person:\n\n"},
    .consequence = {957, "\n\nUnblock them?"},
    .buttons = {654, "Unblock|Cancel"},
};
// The %s in the buttons is filled by tg_gui_amiga_ask_both_sides before `ask` doubles the percent
// signs that are left. Passed to `confirm`, this one would show it as it stands. The order of the
// three buttons is what that function reads its answer from.
constexpr confirmation delete_chat{
    .title = {606, "Delete chat"},
    .question = {917, "Delete this chat on Telegram?\n\n"},
    .consequence = {918,
                    "\n\nIts messages are deleted on all your devices,\n"
                    "and for the other person too if you choose so.\n"
                    "This cannot be undone."},
    .buttons = {370, "For me and %s|For me only|Cancel"},
};
constexpr confirmation leave_basic_group{
    .title = {607, "Leave"},
    .question = {919, "Leave this group?\n\n"},
    .consequence = {920,
                    "\n\nYou leave it on Telegram and its messages are\n"
                    "deleted for you. To come back, someone has to\n"
                    "add you again."},
    .buttons = {608, "Leave|Cancel"},
};
constexpr confirmation leave_group_or_channel{
    .title = {607, "Leave"},
    .question = {921, "Leave this group or channel?\n\n"},
    .consequence = {922,
                    "\n\nYou leave it on Telegram, on all your devices.\n"
                    "A private one needs a new invitation to come\n"
                    "back."},
    .buttons = {608, "Leave|Cancel"},
};

tg_plain_text<384> text_of(const confirmation& what, std::string_view name)
{
    tg_plain_text<144> plain_name;
    tg_gui_emoji_expand_pairs(plain_name, name);
    // Its owner has no say in what the rest of the question looks like.
    plain_name.replace_if(tg_is_tab_or_line_end, ' ');
    tg_plain_text<384> text(tg_str(what.question));
    // The name is appended and not formatted in, so a "%" in it is plain text here, and `literal`
    // doubles it later.
    text.append(plain_name);
    text.append(tg_str(what.consequence));
    // The cut is at the end, so the consequence is shortened before the name or the question.
    return tg_plain_text<384>(text.view().substr(0, what.longest));
}

bool confirm(Window* window, const confirmation& what, std::string_view name)
{
    // Only the leftmost button is a yes, so a requester that gives 0 confirms nothing. The text's
    // temporary lives until the call is over, which keeps its c_str() valid while the user thinks.
    return tg_gui_amiga_easyreq_args(window, {tg_str(what.title), text_of(what, name).c_str(), tg_str(what.buttons)}) ==
           1;
}

}  // namespace

std::int32_t tg_gui_requester_lines(const Screen& screen)
{
    constexpr std::int32_t around_the_text = 8;
    constexpr std::int32_t least = 6;
    constexpr std::int32_t usual = 12;
    constexpr std::int32_t between_lines = 2;
    if (screen.Height <= 0 || screen.Font == nullptr || screen.Font->ta_YSize == 0)
        return usual;
    // With 256 rows and a font of 8, 256 / (8 + 2) - 8 gives 17 lines. With 100 rows it would be
    // 2, and the lower limit makes that 6.
    return std::max(screen.Height / (screen.Font->ta_YSize + between_lines) - around_the_text, least);
}

std::size_t tg_gui_requester_columns(Screen& screen)
{
    // Counted in letters, for the frame and the margins. On a screen of 640 with an "M" of 8 that
    // leaves 640 / 8 - 6 = 74.
    constexpr std::int32_t beside_the_text = 6;
    // A wide one, so that a text in capitals fits, too.
    const std::int32_t letter = std::max(TextLength(&screen.RastPort, "M"), 1);
    // Held at 0 before the cast, as a negative number would become a huge size.
    return static_cast<std::size_t>(std::max(screen.Width / letter - beside_the_text, 0));
}

std::int32_t tg_gui_amiga_easyreq_args(Window* window, const EasyStruct& question)
{
    return ask(window, question, [window](const EasyStruct& safe) { return EasyRequestArgs(window, &safe); });
}

std::int32_t tg_gui_amiga_easyreq_cancel_args(Window* window, const EasyStruct& question)
{
    return ask(window, question, [window](const EasyStruct& safe) -> std::int32_t {
        // IDCMP_RAWKEY is the extra class that ends the requester. When a message of it comes,
        // SysReqHandler gives requester_told instead of a button.
        SysRequest* const requester = BuildEasyRequestArgs(window, &safe, IDCMP_RAWKEY);
        if (requester == nullptr)
            return 0;
        std::int32_t answer = requester_waits;
        // Other negative answers mean that nothing is decided yet. The handler is told to wait, so
        // this loop sleeps between messages.
        while (answer < 0 && answer != requester_told)
            answer = SysReqHandler(requester, true);
        FreeSysRequest(requester);
        // A key ends the loop with a negative answer, which becomes 0 and so the same as
        // cancelling.
        answer = std::max<std::int32_t>(answer, 0);
        tg_gui_log("req: result %ld", answer);
        return answer;
    });
}

bool tg_gui_amiga_confirm_remove(Window* window, std::string_view chat)
{
    return confirm(window, remove_chat, chat);
}

bool tg_gui_amiga_confirm_block(Window* window, std::string_view person, bool is_blocked)
{
    return confirm(window, is_blocked ? unblock : block, person);
}

bool tg_gui_amiga_confirm_leave(Window* window, std::string_view chat, tg_gui_leaving what)
{
    return confirm(window, what == tg_gui_leaving::basic_group ? leave_basic_group : leave_group_or_channel, chat);
}

bool tg_gui_amiga_confirm_link(Window* window, const tg_wording& question, std::string_view utf8)
{
    constexpr std::size_t width = 60;
    constexpr std::size_t longest = 4 * width;
    constexpr std::int32_t most_lines = 8;
    constexpr std::string_view gap = "...";
    // Encoded before anything is measured or cut, so the lengths below are those of what is shown.
    std::string address = tg_gui_percent_encoded(utf8);
    std::string text = tg_str(question);
    // What else stands in a link of the program's own could hide the chat.
    if (const auto chat = tg_gui_tme_link(address); chat && tg_gui_link_app_only(address))
        address = "https://t.me/" + std::string(chat->name);
    if (tg_ascii_same(address.substr(0, 4), "http")) {
        // Whose it is stands at its end.
        std::string host(tg_gui_host_of(address));
        // Cut in front, because the end of a host name tells who owns it. Of 100 letters the first
        // 43 go, and "..." with the last 57 makes 60 again.
        if (host.size() > width)
            host.replace(0, host.size() - width + gap.size(), gap);
        text.append(host).append("\n\n");
    }
    // Cut in the middle, so that both ends stay visible. Of 300 letters 63 go: 120, "..." and the
    // last 117 make 240, which is four full lines.
    if (address.size() > longest)
        address.replace(longest / 2, address.size() - longest + gap.size(), gap);
    // Broken by hand at the width, since an address has no spaces to wrap at.
    for (std::size_t start = 0; start < address.size(); start += width)
        text.append(address, start, width).append("\n");
    return tg_gui_amiga_easyreq_args(window, {tg_str(656, "Open link"), tg_gui_requester_text(text, most_lines).c_str(),
                                              tg_str(657, "Open|Cancel")}) == 1;
}

tg_gui_sides tg_gui_amiga_confirm_delete(Window* window, std::string_view person)
{
    return tg_gui_amiga_ask_both_sides(window, tg_str(delete_chat.title), text_of(delete_chat, person).c_str(), person);
}

tg_gui_sides tg_gui_amiga_ask_both_sides(Window* window, const char* title, const char* text, std::string_view person)
{
    // Also for wordy translations: without its last button, the one before it would cancel.
    tg_plain_text<256> buttons;
    // The person's name is shortened for the button; the text above it has its own copy.
    tg_format(buttons, tg_str(delete_chat.buttons), tg_gui_requester_name(person, 24));
    const std::int32_t button = tg_gui_amiga_easyreq_args(window, {title, text, buttons.c_str()});
    // Whatever is neither the first nor the second button cancels, so a requester that didn't open
    // deletes nothing.
    return button == 1 ? tg_gui_sides::both : button == 2 ? tg_gui_sides::mine : tg_gui_sides::cancelled;
}

tg_plain_text<700> tg_gui_window_format3(std::string_view translation, std::string_view english, std::string_view first,
                                         std::string_view second, std::string_view third)
{
    tg_plain_text<700> text;
    const std::size_t words = first.size() + second.size() + third.size();
    // The placeholders count along with the words, which errs on the long side when each is used
    // once. With 500 letters to insert, a translation of 199 still fits and one of 200 doesn't.
    // When the English text is too long as well, the result stays empty.
    for (const std::string_view format : {translation, english})
        if (words + format.size() < 700) {
            tg_format(text, format, first, second, third);
            break;
        }
    return text;
}
