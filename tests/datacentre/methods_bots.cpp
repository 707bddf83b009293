// A bot with buttons, and people who answer by themselves.
#include "methods.hpp"

namespace {

// What a button sends. It's no text.
const std::string next_ferry("\0next", 5);
// The lengths count the leading zero byte, here 1 + 5. Without them the constructor would stop at
// that byte, and all three strings would be empty and equal.
const std::string storm("\0storm", 6);
const std::string nobody("\0nobody", 7);

tl::value callback_button(const char* text, const std::string& data)
{
    return tl::object("keyboardButtonCallback", {{"text", text}, {"data", data}});
}

tl::value row(tl::list buttons)
{
    return tl::object("keyboardButtonRow", {{"buttons", std::move(buttons)}});
}

// The words must match exactly: a /start with a space behind it gets the last answer.
post answer_of(person& bot, const std::string& words)
{
    if (words == "/start")
        return {
            .from = &bot,
            .text = "Where do you want to go?",
            .buttons = tl::object(
                "replyInlineMarkup",
                {{"rows", tl::list{row({callback_button("Next ferry", next_ferry), callback_button("Storm?", storm)}),
                                   row({tl::object("keyboardButtonUrl",
                                                   {{"text", "Timetable"}, {"url", "https://localhost/ferries"}}),
                                        callback_button("Ask the captain", nobody)})}}})};
    if (words == "/places")
        return {.from = &bot,
                .text = "From where?",
                .buttons = tl::object("replyKeyboardMarkup",
                                      {{"resize", true},
                                       {"rows", tl::list{row({tl::object("keyboardButton", {{"text", "Harbour"}}),
                                                              tl::object("keyboardButton", {{"text", "Island"}})})}}})};
    // These are the labels on the keyboard of /places, which arrive as ordinary text. A label
    // changed there must be changed here too, or it falls through to the last answer.
    if (words == "Harbour" || words == "Island")
        return {.from = &bot, .text = words + ", then.", .buttons = tl::object("replyKeyboardHide")};
    return {.from = &bot, .text = "I know /start and /places."};
}

// The service gives up on a bot that says nothing.
tl::value get_callback_answer(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const chat& where = seen.chat_of(call["peer"]);
    const std::string& data = call["data"].text();
    // Only a message with inline buttons can be asked about; the keyboard of /places is refused
    // here, whatever the data says.
    if (const post& asked = seen.post_of(where, call["msg_id"].number()); asked.buttons.name() != "replyInlineMarkup")
        throw refusal{400, "MESSAGE_ID_INVALID"};
    tl::object answer("messages.botCallbackAnswer", {{"message", "At half past ten."}});
    if (data == next_ferry)
        return answer;
    // The next ferry is dealt with by now, so what isn't the storm is either the button that plays
    // a silent bot or data that no button sends.
    if (data != storm)
        throw refusal{400, data == nobody ? "BOT_RESPONSE_TIMEOUT" : "DATA_INVALID"};
    answer.set("alert", true);
    answer.set("message", "No ferries today!");
    return answer;
}

constexpr method_entry entries[] = {
    {"messages.getBotCallbackAnswer", get_callback_answer},
};

}  // namespace

const method_table bot_methods = entries;

void let_answer(centre& all, chat& where, const post& written)
{
    constexpr std::chrono::milliseconds typing_time(1500);
    // Only a dialogue between two gets answers: somebody's chat with himself has one member, so
    // there is no other person to take below.
    if (where.what != chat::kind::dialogue || where.members.size() == 1 || !written.action.is_absent())
        return;
    person& reader = where.other_than(*written.from);
    // Not before the writer knows that his message was sent.
    if (reader.is_bot)
        all.events.after(std::chrono::milliseconds(0), [&all, &where, &reader, words = written.text] {
            // Runs later, from the event queue. The words were copied because the post may have
            // changed by then, while chat, person and centre are held by reference and must live
            // until this runs.
            all.publish(where, answer_of(reader, words));
        });
    else if (!reader.answer.empty())
        all.events.after(typing_time,
                         [&all, &where, &reader] { all.publish(where, {.from = &reader, .text = reader.answer}); });
}
