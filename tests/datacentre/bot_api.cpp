/*
 * Answers HTTP requests of bots from the same people and chats that the rest of the service works
 * on. A request is cut out of the input, its path gives the bot and the method, and the method's
 * result is wrapped into JSON and an HTTP response. Posts reach a bot by being queued when it asks
 * for updates, and they stay queued until it confirms them with a higher offset. What a correct
 * client could cause is answered with an error code, while a malformed request throws a violation.
 */
#include "bot_api.hpp"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <span>

#include "centre.hpp"
#include "message.hpp"
#include "objects.hpp"
#include "text.hpp"

namespace {

// --- JSON ---

std::string json_string(std::string_view text)
{
    std::string json = "\"";
    for (const char letter : text) {
        // The two strings run in parallel: a newline is at place 3 in the first, and place 3 of
        // the second is its letter n.
        constexpr std::string_view with_names = "\"\\/\n\r\t";
        constexpr std::string_view names = "\"\\/nrt";
        const std::size_t place = with_names.find(letter);
        char control[8];
        // The casts to unsigned char keep bytes from 0x80 on positive. As negative numbers they
        // would print as eight digits and count as control characters below; so the bytes of UTF-8
        // pass through unchanged.
        std::snprintf(control, sizeof control, "\\u%04x", static_cast<unsigned char>(letter));
        if (place != with_names.npos)
            json += std::string("\\") + names[place];
        else if (static_cast<unsigned char>(letter) < 0x20)
            json += control;
        else
            json += letter;
    }
    return json + '"';
}

// Takes a string off the front.
std::string next_string(std::string_view& json)
{
    std::string text;
    if (!json.starts_with('"'))
        throw violation("no string in a bot's JSON: " + std::string(json));
    json.remove_prefix(1);
    for (; !json.empty() && json.front() != '"'; json.remove_prefix(1)) {
        char letter = json.front();
        if (static_cast<unsigned char>(letter) < 0x20)
            throw violation("a control character in a bot's JSON");
        if (letter == '\\' && json.size() > 1) {
            constexpr std::string_view names = "\"\\/nrt";
            json.remove_prefix(1);
            const std::size_t place = names.find(json.front());
            letter = place == names.npos ? '\0' : "\"\\/\n\r\t"[place];
            if (json.front() == 'u' && json.size() > 4) {
                std::from_chars(json.data() + 1, json.data() + 5, letter, 16);
                json.remove_prefix(4);
            }
        }
        text += letter;
    }
    // A string without a closing quote has used up the input. That isn't reported here, but
    // read_strings then misses its colon or closing brace and throws.
    json.remove_prefix(json.empty() ? 0 : 1);
    return text;
}

// An object that holds nothing but strings.
std::map<std::string, std::string> read_strings(std::string_view json)
{
    std::map<std::string, std::string> members;
    // The first member has to follow a brace and the others a comma. Spaces between the parts
    // aren't accepted, nor is an empty object, as a string must follow the brace. Of two members
    // with the same key the later one stays.
    for (char before = '{'; json.starts_with(before); before = ',') {
        json.remove_prefix(1);
        const std::string key = next_string(json);
        if (!json.starts_with(':'))
            throw violation("a bot's JSON without a colon");
        json.remove_prefix(1);
        members[key] = next_string(json);
    }
    if (json != "}")
        throw violation("a bot's JSON that ends with " + std::string(json));
    return members;
}

// --- what bots see ---

std::int64_t id_for_bots(const chat& where, const person& bot)
{
    // The ranges keep the kinds of chat apart in one number: person 5 is 5, group 5 is -5 and
    // channel 5 is -1000000000005. In a dialogue the bot sees the other person's id. send_message
    // finds a chat by comparing with this same result.
    constexpr std::int64_t first_channel = -1000000000000;
    return where.what == chat::kind::dialogue ? where.other_than(bot).id
           : where.is_channel()               ? first_channel - where.id
                                              : -where.id;
}

std::string user_json(const person& user, bool is_bot)
{
    return "{\"id\":" + std::to_string(user.id) + ",\"is_bot\":" + (is_bot ? "true" : "false") +
           ",\"first_name\":" + json_string(user.first_name) +
           (user.username.empty() ? "" : ",\"username\":" + json_string(user.username)) + "}";
}

std::string message_json(const view& bot, const chat& where, const post& what)
{
    // Indexed by the value of chat::kind, so the order here has to follow the order of that
    // enumeration.
    constexpr const char* types[] = {"private", "group", "supergroup", "channel"};
    const bool is_private = where.what == chat::kind::dialogue;
    // The message's number is the one that this bot's view gives it, so the same post can be
    // numbered differently for someone else.
    std::string json = "{\"message_id\":" + std::to_string(bot.number_of(where, what).id);
    // A channel speaks for itself.
    if (where.what != chat::kind::channel)
        json += ",\"from\":" + user_json(*what.from, what.from == &bot.who());
    json += ",\"chat\":{\"id\":" + std::to_string(id_for_bots(where, bot.who())) +
            (is_private ? ",\"first_name\":" + json_string(where.other_than(bot.who()).first_name)
                        : ",\"title\":" + json_string(where.title)) +
            ",\"type\":\"" + types[static_cast<int>(where.what)] + "\"},\"date\":" + std::to_string(what.date);
    // A post with a file gives just the file: a text that belongs to it isn't passed on.
    if (what.file == nullptr)
        json += ",\"text\":" + json_string(what.text);
    else if (what.file->is_photo)
        json += ",\"photo\":[{\"file_id\":\"" + std::to_string(what.file->id) + "\"}]";
    else
        json += ",\"document\":{\"file_name\":" + json_string(what.file->name) + "}";
    return json + "}";
}

// Brings the queue up to date with what was posted since the last call. The entries point into the
// chats and their posts and are kept between calls, so neither may move in memory while they wait.
void queue_news(centre& all, const person& bot, bot_queue& queue)
{
    std::vector<bot_queue::entry> news;
    for (const chat& where : all.people.chats()) {
        // The count goes on past posts that aren't for the bot: its own, service actions, and
        // those in chats it isn't in. Each post is thus judged once, by the membership at that
        // moment, and a bot that joins later doesn't get those already counted.
        std::size_t& queued = queue.queued[&where];
        for (; queued < where.posts.size(); ++queued)
            if (where.has(bot) && where.posts[queued].from != &bot && where.posts[queued].action.is_absent())
                news.push_back({0, &where, &where.posts[queued]});
    }
    // The chats were gone through one after another, so the posts have to be sorted by date before
    // they get their numbers. The stable sort keeps posts of one chat with the same date in their
    // order.
    std::ranges::stable_sort(news, {}, [](const bot_queue::entry& each) { return each.what->date; });
    for (bot_queue::entry& each : news) {
        each.update_id = ++queue.last_update;
        queue.waiting.push_back(each);
    }
}

// --- methods ---

struct answer {
    // Serves both as the HTTP status and as error_code in the JSON. Just with 200 is the text
    // beside it JSON; otherwise it is plain and gets quoted in answer_bot.
    int code;
    std::string json;  // the result, or what is wrong
};

answer get_updates(centre& all, person& bot, std::string_view query)
{
    constexpr std::string_view name = "offset=";
    constexpr std::size_t most = 100;
    std::int64_t offset = 0;
    if (!query.empty() && !query.starts_with(name))
        throw violation("a bot asks for " + std::string(query));
    if (!query.empty())
        std::from_chars(query.begin() + name.size(), query.end(), offset);

    bot_queue& queue = all.bots[bot.id];
    queue_news(all, bot, queue);
    // An offset confirms all updates below it: of 1, 2 and 3, offset 3 leaves the third, which is
    // then sent again. Without an offset nothing goes, as the numbers start at 1. New posts are
    // queued first, so they too are dropped if their numbers are below the offset.
    std::erase_if(queue.waiting, [&](const bot_queue::entry& each) { return each.update_id < offset; });
    std::string list;
    const view seen(all.people, bot);
    // The limit is applied before the posts are checked, so one that the bot can't read takes up a
    // place. It is left out of the answer but stays in the queue until an offset passes it.
    for (const auto& [update_id, where, what] : std::span(queue.waiting).first(std::min(most, queue.waiting.size()))) {
        if (!seen.can_read(*where, *what))
            continue;
        const char* const kind = where->what == chat::kind::channel ? "channel_post" : "message";
        list += std::string(list.empty() ? "" : ",") + "{\"update_id\":" + std::to_string(update_id) + ",\"" + kind +
                "\":" + message_json(seen, *where, *what) + "}";
    }
    return {200, "[" + list + "]"};
}

answer send_message(centre& all, person& bot, std::string_view body)
{
    std::map<std::string, std::string> members = read_strings(body);
    constexpr std::size_t longest = 4096;
    // Looking up a missing member creates an empty one, so no text and an empty text get the same
    // answer. The reference stays valid when chat_id is looked up, as a map doesn't move its
    // elements.
    const std::string& text = members["text"];
    if (text.empty())
        return {400, "Bad Request: message text is empty"};
    if (characters_in(text) > longest)
        return {400, "Bad Request: message is too long"};
    std::int64_t id = 0;
    const std::string& chat_id = members["chat_id"];
    std::from_chars(chat_id.data(), chat_id.data() + chat_id.size(), id);
    chat* where = nullptr;
    // A person's number leads to the dialogue with that person. Other chats are found by the ids
    // that bots see, and just among those the bot is in. A chat_id that can't be read leaves 0.
    if (person* const other = all.people.find_person(id); other != nullptr)
        where = &all.people.dialogue(bot, *other);
    for (chat& each : all.people.chats())
        if (each.what != chat::kind::dialogue && each.has(bot) && id_for_bots(each, bot) == id)
            where = &each;
    if (where == nullptr)
        return {400, "Bad Request: chat not found"};
    const post& written = all.publish(*where, {.from = &bot, .text = text});
    return {200, message_json(view(all.people, bot), *where, written)};
}

answer carry_out(centre& all, std::string_view path, std::string_view body)
{
    if (!path.starts_with("/bot"))
        return {302, "Found"};
    path.remove_prefix(4);
    std::int64_t id = 0;
    const auto read = std::from_chars(path.begin(), path.end(), id);
    person* const bot = all.people.find_person(id);
    // The path was cut out of the request line right before a space, so there is a character to
    // read even if the digits go up to its end. Of the token, the number and the colon are looked
    // at, not the rest.
    if (bot == nullptr || *read.ptr != ':')
        return {401, "Unauthorized"};
    // Removes the token with its slash. Without a slash, npos + 1 is 0 and nothing is removed, so
    // the token is taken for a method and ends in 404.
    path.remove_prefix(std::min(path.find('/') + 1, path.size()));
    const std::string_view method = path.substr(0, path.find('?'));
    // From "getUpdates?offset=5" this takes "offset=5". The minimum keeps substr from throwing
    // when there is no question mark.
    const std::string_view query = path.substr(std::min(method.size() + 1, path.size()));
    all.log.note(1, bot->first_name + "'s bot: " + std::string(path) + ' ' + std::string(body));
    if (method == "getMe")
        return {200, user_json(*bot, true)};
    if (method == "getUpdates")
        return get_updates(all, *bot, query);
    if (method == "sendMessage")
        return send_message(all, *bot, body);
    return {404, "Not Found"};
}

}  // namespace

// The input must not be empty, since front has nothing to return then.
bool is_http(const std::string& input)
{
    return input.front() == 'G' || input.front() == 'P';
}

std::optional<std::string> answer_bot(centre& all, const std::string& input)
{
    constexpr std::string_view gap = "\r\n\r\n";
    constexpr std::string_view length_name = "\r\nContent-Length: ";
    const std::size_t head_end = input.find(gap);
    if (head_end == input.npos)
        return std::nullopt;
    const std::string_view head(input.data(), head_end);
    const std::string_view body = std::string_view(input).substr(head_end + gap.size());
    std::size_t length = 0;
    // The name begins with the line break before it, so it matches at the start of a header line
    // and not within another header's value.
    if (const std::size_t place = head.find(length_name); place != head.npos)
        std::from_chars(head.data() + place + length_name.size(), head.end(), length);
    if (body.size() < length)
        return std::nullopt;

    const std::string_view line = head.substr(0, head.find("\r\n"));
    const std::size_t path = line.find(' ') + 1;
    // A POST must have a body and a GET none, and nothing may follow the request, as the
    // connection is closed after one answer.
    const bool is_post = line.starts_with("POST ");
    if (!line.ends_with(" HTTP/1.0") || head.find("\r\nHost: api.telegram.org") == head.npos ||
        is_post != (length > 0) || body.size() > length || (!is_post && !line.starts_with("GET ")))
        throw violation("a wrong HTTP request: " + std::string(line));
    const auto [code, json] = carry_out(all, line.substr(path, line.rfind(' ') - path), body);
    const std::string content = code == 200 ? "{\"ok\":true,\"result\":" + json + "}"
                                            : "{\"ok\":false,\"error_code\":" + std::to_string(code) +
                                                  ",\"description\":" + json_string(json) + "}";
    return "HTTP/1.1 " + std::to_string(code) +
           (code == 200   ? " OK"
            : code == 302 ? " Found"
                          : " Error") +
           "\r\nContent-Type: application/json\r\nContent-Length: " + std::to_string(content.size()) +
           "\r\nConnection: close\r\n\r\n" + content;
}
