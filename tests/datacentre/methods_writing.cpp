// Writing into chats.
#include <algorithm>

#include "methods.hpp"
#include "text.hpp"

namespace {

void check_text(const tl::value& call, bool has_file)
{
    const std::size_t length = characters_in(call["message"].text());
    if (length == 0 && !has_file)
        throw refusal{400, "MESSAGE_EMPTY"};
    if (length > (has_file ? longest_caption : longest_text))
        throw refusal{400, has_file ? "MEDIA_CAPTION_TOO_LONG" : "MESSAGE_TOO_LONG"};
}

void check_right(const person& writer, const chat& where)
{
    if (!where.has(writer) || (where.what == chat::kind::channel && where.members.front() != &writer))
        throw refusal{403, "CHAT_WRITE_FORBIDDEN"};
}

void take_reply(const view& seen, const chat& where, const tl::value& reply, post& next)
{
    if (reply.is_absent())
        return;
    next.reply_to = &seen.post_of(where, reply["reply_to_msg_id"].number(), "REPLY_MESSAGE_ID_INVALID");
    next.quote = reply["quote_text"].text();
    if (next.reply_to->text.find(next.quote) == std::string::npos)
        throw refusal{400, "QUOTE_TEXT_INVALID"};
}

// What the writer hears of his message. The short form has neither its text nor its chat.
tl::value receipt(caller& who, chat& where, const post& written)
{
    const view seen = who.sees();
    const message_number number = seen.number_of(where, written);
    if (!where.is_channel() && written.file == nullptr)
        return tl::object("updateShortSentMessage", {{"out", true},
                                                     {"id", number.id},
                                                     {"pts", number.pts},
                                                     {"pts_count", 1},
                                                     {"date", written.date},
                                                     {"entities", written.entities}});
    tl::list updates{tl::object("updateMessageID", {{"id", number.id}, {"random_id", written.random_id}})};
    updates.push_back(seen.update({new_message(where, written), 1, number.pts}));
    return seen.news(updates, who.all.log_date());
}

tl::value send_message(caller& who, const tl::value& call)
{
    return write_message(who, call);
}

constexpr method_entry entries[] = {
    {"messages.sendMessage", send_message},
};

}  // namespace

const method_table writing_methods = entries;

tl::value write_message(caller& who, const tl::value& call, const std::function<const stored_file*()>& file)
{
    const view seen = who.sees();
    chat& where = seen.chat_of(call["peer"]);
    post next{.from = &who.user(), .text = call["message"].text(), .random_id = call["random_id"].number()};
    if (next.random_id == 0)
        throw refusal{400, "RANDOM_ID_EMPTY"};
    const auto first = std::ranges::find_if(
        where.posts, [&](const post& p) { return p.from == next.from && p.random_id == next.random_id; });
    if (first != where.posts.end())
        return receipt(who, where, *first);

    check_text(call, file != nullptr);
    check_right(who.user(), where);
    take_reply(seen, where, call["reply_to"], next);
    next.entities = entities_of(seen, next.text, call["entities"]);
    if (file != nullptr)
        next.file = file();
    return receipt(who, where, who.all.publish(where, std::move(next), &who.from));
}
