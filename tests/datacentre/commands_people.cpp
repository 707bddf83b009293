// What people do while somebody watches. Each action is a call of the API, made from a device that
// nobody else knows.
#include <algorithm>
#include <array>

#include "commands.hpp"
#include "methods.hpp"
#include "tl_codec.hpp"

namespace {

// The API has several ways to name a person or a chat. Here an InputPeer does for all of them.
void fit_names(tl::value& what, const tl::type& wanted)
{
    // Walks through a value together with the type that its place asks for. A list hands the type
    // of its elements on to each item.
    if (tl::list* const items = what.get<tl::list>(); items != nullptr && !wanted.element.empty())
        for (tl::value& item : *items)
            fit_names(item, wanted.element.front());
    tl::object* const object = what.get<tl::object>();
    if (object == nullptr)
        return;
    // A dialog peer is wrapped around the InputPeer, while the other two have the same fields
    // under another name, so renaming is enough. After the assignment object points to what is no
    // longer there, so nothing may use it below. Other objects are searched field by field, by
    // their definition; an unknown one stays as it is.
    if (object->name.starts_with("inputPeer") && wanted.name == "InputDialogPeer")
        what = tl::object("inputDialogPeer", {{"peer", what}});
    else if (object->name == "inputPeerChannel" && wanted.name == "InputChannel")
        object->name = "inputChannel";
    else if (object->name == "inputPeerUser" && wanted.name == "InputUser")
        object->name = "inputUser";
    else if (const tl::definition* const known = tl::telegram().find(object->name))
        for (tl::field& each : object->fields)
            if (const auto part = std::ranges::find(known->parameters, each.name, &tl::parameter::name);
                part != known->parameters.end())
                fit_names(each.content, part->content);
}

tl::value act(centre& all, person& who, tl::value call)
{
    const tl::definition* const method = tl::telegram().find(call.name());
    if (method == nullptr || !method->is_method)
        throw tl::error("no method is called " + call.name());
    // The call itself stands in no parameter, so it begins without a wanted type. Those of its
    // fields come from its definition.
    fit_names(call, {});
    // Only a test, so the result is dropped: what can't be encoded should fail before the call has
    // changed anything.
    tl::encode(call);
    // A key and a session for this one call, which aren't entered among those of the data centre
    // here. The session is made with the key, so the key has to be declared first and go last.
    authorization key;
    key.user = &who;
    key.dc_id = who.dc_id();
    session device(all, key, 0);
    caller by{all, device};
    try {
        tl::value answer = carry_out(by, call);
        // What can't be sent is a fault of the data centre.
        tl::encode(answer, method->result);
        return answer;
    } catch (const refusal& reason) {
        // Commands report their failures as a tl::error, so a refusal becomes one, with its code
        // before its text.
        throw tl::error(std::to_string(reason.code) + ' ' + reason.text);
    }
}

// Acts in a chat, which the call names as its peer, or as its channel.
tl::value act_in(centre& all, person& who, const chat& where, tl::object call)
{
    // The name must be that of a known method, since the result of find() isn't tested; the
    // callers here pass fixed names.
    const auto& fields = tl::telegram().find(call.name)->parameters;
    const bool has_peer = std::ranges::find(fields, "peer", &tl::parameter::name) != fields.end();
    // For channels.deleteMessages, which has no peer, this sets the channel to an InputPeer. act()
    // then lets fit_names() turn it into the InputChannel that the method wants.
    call.set(has_peer ? "peer" : "channel", view(all.people, who).input_peer(where));
    return act(all, who, call);
}

lines say(centre& all, std::string_view words)
{
    const auto [speaker, where] = next_speaker(all, words);
    // The random_id is a new one each time, because the API takes a repeated one for the same
    // message sent again.
    act_in(all, speaker, where,
           tl::object("messages.sendMessage", {{"message", std::string(words)}, {"random_id", crypto::random_long()}}));
    // Posts are added at the back, so the last is the one just written. Its id is the one that the
    // speaker sees, which may be another for somebody else.
    return {std::to_string(view(all.people, speaker).number_of(where, where.posts.back()).id)};
}

lines set_answer(centre& all, std::string_view words)
{
    person& who = next_person(all, words);
    who.answer = words;
    return {};
}

lines edit(centre& all, std::string_view words)
{
    const auto [writer, where] = next_speaker(all, words);
    const int id = next_number(words);
    act_in(all, writer, where, tl::object("messages.editMessage", {{"id", id}, {"message", std::string(words)}}));
    return {};
}

// For everybody.
lines delete_messages(centre& all, std::string_view words)
{
    const auto [writer, where] = next_speaker(all, words);
    tl::list ids;
    while (!words.empty())
        ids.emplace_back(next_number(words));
    // In a channel, ids count for that channel, so it has to be named. Elsewhere they are the
    // person's own and name the message alone, so the other method has no peer, and act() is
    // called directly. There it takes revoke to delete for the others too.
    if (where.is_channel())
        act_in(all, writer, where, tl::object("channels.deleteMessages", {{"id", ids}}));
    else
        act(all, writer, tl::object("messages.deleteMessages", {{"revoke", true}, {"id", ids}}));
    return {};
}

lines read(centre& all, std::string_view words)
{
    const auto [reader, where] = next_speaker(all, words);
    // Without an id, 0 stands for all that is there.
    const int max_id = words.empty() ? 0 : next_number(words);
    const char* const method = where.is_channel() ? "channels.readHistory" : "messages.readHistory";
    act_in(all, reader, where, tl::object(method, {{"max_id", max_id}}));
    return {};
}

lines type(centre& all, std::string_view words)
{
    const auto [writer, where] = next_speaker(all, words);
    act_in(all, writer, where, tl::object("messages.setTyping", {{"action", tl::object("sendMessageTypingAction")}}));
    return {};
}

lines draft(centre& all, std::string_view words)
{
    const auto [writer, where] = next_speaker(all, words);
    act_in(all, writer, where, tl::object("messages.saveDraft", {{"message", std::string(words)}}));
    return {};
}

lines set_online(centre& all, std::string_view words, bool is_online)
{
    person& who = next_person(all, words);
    act(all, who, tl::object("account.updateStatus", {{"offline", !is_online}}));
    return {};
}

// Any call, in which @NAME stands for the InputPeer of a chat or a person.
lines call_as(centre& all, std::string_view words)
{
    person& who = next_person(all, words);
    std::string call(words);
    bool is_quoted = false;
    for (std::size_t i = 0; i < call.size(); ++i) {
        // A quote turns this on or off unless a backslash stands before it. An @ within a quoted
        // text is thus left as it is.
        is_quoted ^= call[i] == '"' && (i == 0 || call[i - 1] != '\\');
        if (call[i] != '@' || is_quoted)
            continue;
        // The name ends before a comma, a bracket or a blank, or with the call. In "(@Anna, " i is
        // 1 and end is 6, so four letters are taken from 2 on.
        const std::size_t end = std::min(call.find_first_of(",)] ", i), call.size());
        // A bot has no number.
        std::string names = (who.is_bot ? who.username : who.phone) + ' ' + call.substr(i + 1, end - i - 1);
        // next_speaker() wants a person and then a place, so the caller's own phone or username
        // was put before the name. rest looks into names, which therefore has to be a variable of
        // its own.
        std::string_view rest = names;
        const std::string peer = tl::print(view(all.people, who).input_peer(next_speaker(all, rest).second));
        call.replace(i, end - i, peer);
        // Goes past what was put in, so that it isn't searched for another @. The loop then skips
        // one character more, which can only be the one that ended the name, so no quote is
        // missed.
        i += peer.size();
    }
    return {tl::print(act(all, who, tl::parse(call)))};
}

// --- what there is, as somebody sees it ---

std::string on_one_line(std::string text)
{
    // A newline in a text would look like the end of a line in the answer. The search goes on at
    // the backslash that replaced it.
    for (std::size_t end = text.find('\n'); end != text.npos; end = text.find('\n', end))
        text.replace(end, 1, "\\n");
    return text;
}

lines history(centre& all, std::string_view words)
{
    const auto [reader, where] = next_speaker(all, words);
    const view seen(all.people, reader);
    // The count has to be taken before the topic's id, as they come in this order. A negative one
    // becomes huge here and so shows everything.
    const auto count = static_cast<std::size_t>(words.empty() ? 20 : next_number(words));
    std::vector<const post*> posts = seen.posts_of(where);
    // Done before the list is cut to the count, so that "5 12" gives five messages of topic 12 and
    // not those among the newest five.
    if (const int thread = words.empty() ? 0 : next_number(words); thread != 0)
        std::erase_if(posts, [&where = where, thread](const post* each) { return !is_in(where, thread, *each); });
    posts.resize(std::min(posts.size(), count));
    lines result;
    // An action shows its name and nothing else; a file shows its name in brackets, followed by
    // its text.
    for (const post* each : posts)
        result.push_back(std::to_string(seen.number_of(where, *each).id) + ' ' + each->from->first_name + ": " +
                         on_one_line(!each->action.is_absent() ? each->action.name()
                                     : each->file != nullptr   ? '[' + each->file->name + "] " + each->text
                                                               : each->text));
    return result;
}

lines chats(centre& all, std::string_view words)
{
    person& who = next_person(all, words);
    const view seen(all.people, who);
    lines result;
    for (const chat* where : chats_of(seen, all.people)) {
        // Most of the line is read from the dialog that the API would give to this person, so it
        // shows what his clients are told. Folder 1 is the archive.
        const tl::value dialog = seen.dialog(*where);
        std::string line = where->what == chat::kind::dialogue ? where->other_than(who).first_name : where->title;
        if (const std::int64_t unread = dialog["unread_count"].number(); unread != 0)
            line += ", " + std::to_string(unread) + " unread";
        line += dialog["pinned"].truth() ? ", pinned" : "";
        line += dialog["folder_id"].number() == 1 ? ", archived" : "";
        line += dialog["unread_mark"].truth() ? ", marked" : "";
        line += all.is_muted(who, *where) ? ", muted" : "";
        if (dialog.has("draft"))
            line += ", draft: " + on_one_line(dialog["draft"]["message"].text());
        result.push_back(line);
    }
    return result;
}

// They are older than all other chats, and several are of the same second. A person, a group and a
// channel share each id.
lines crowd(centre& all, std::string_view words)
{
    person& who = next_person(all, words);
    constexpr std::int32_t first_date = 1735689600;  // 1 January 2025
    const int count = next_number(words);
    world& people = all.people;
    for (int i = 0; i < count; ++i) {
        const std::string number = std::to_string(i + 1);
        // One turn in four signs somebody up, and the next three find him at the back of the list,
        // which is how they come to share his id. The chats keep his address as a member, so the
        // list must not move people when it grows.
        person& other = i % 4 == 0 ? people.sign_up("", "Guest " + number, "") : people.people().back();
        chat* where = nullptr;
        // If the guest's id is 50, four turns make a dialogue with him, group 50, supergroup
        // 100050 and channel 50. Supergroups and channels share one range of ids in the API, hence
        // the 100000 between them.
        if (i % 4 == 0)
            where = &people.dialogue(who, other);
        else
            where = &people.chats().emplace_back(chat{.what = i % 4 == 1   ? chat::kind::group
                                                              : i % 4 == 2 ? chat::kind::supergroup
                                                                           : chat::kind::channel,
                                                      .id = other.id + (i % 4 == 2 ? 100000 : 0),
                                                      .title = "Table " + number,
                                                      .members = {&other, &who}});
        // i / 3 gives the same second to three chats in a row: 0, 1 and 2 get the first one, 3, 4
        // and 5 the next.
        people.write(*where, {.from = &other, .text = "This is number " + number + '.', .date = first_date + i / 3});
        // No method of the API is called here, so the new message is counted by hand in each log
        // that belongs to the chat.
        for (logbook* const log : where->logs())
            ++log->pts;
    }
    return {};
}

// People who join a group, the last ones to write there. Ten in a row are called Zoe, and every
// third one can be found by a username.
lines guests(centre& all, std::string_view words)
{
    constexpr std::array names{"Anna", "Bert", "Carl", "Dora", "Emil", "Frida", "Gerd", "Hanna"};
    // The person serves only to find the group, and isn't used further.
    chat& where = next_speaker(all, words).second;
    const int count = next_number(words);
    const int writers = words.empty() ? 0 : next_number(words);
    for (int i = 0; i < count; ++i) {
        const std::string number = std::to_string(i + 1);
        // Turns 70 to 79 are the ten called Zoe, so it takes a count of 80 to have them all. The
        // others go round the eight names: turn 69 is 69 % 8 = 5, Frida.
        const char* const first_name = i / 10 == 7 ? "Zoe" : names[static_cast<std::size_t>(i) % names.size()];
        // Starting from 1000 keeps the last part at four digits, up to turn 8999.
        person& guest = all.people.sign_up("999662" + std::to_string(1000 + i), first_name, "Guest" + number);
        if (i % 3 == 0)
            guest.username = "guest" + number;
        where.members.push_back(&guest);
        // With a count of 10 and 3 writers, turns 7, 8 and 9 write, as numbers 8 to 10. More
        // writers than guests let all of them write. The guest has been made a member above,
        // before he writes.
        if (i >= count - writers)
            act_in(all, guest, where,
                   tl::object("messages.sendMessage",
                              {{"message", "I am number " + number}, {"random_id", crypto::random_long()}}));
    }
    return {};
}

// run is a plain pointer to a function, so the lambdas for online and offline can't capture
// anything; they pass on the one value in which they differ.
constexpr command commands[] = {
    {"say", "PERSON WHERE TEXT", "let somebody write to a person or into a chat; gives the message's id", say},
    {"answer", "PERSON [TEXT]", "let somebody answer private messages with this text, or no more", set_answer},
    {"edit", "PERSON WHERE ID TEXT", "let somebody change a message, by the id that it has for him", edit},
    {"delete", "PERSON WHERE ID...", "let somebody delete messages for everybody", delete_messages},
    {"read", "PERSON WHERE [ID]", "let somebody read all that is there, or up to a message", read},
    {"type", "PERSON WHERE", "let somebody type", type},
    {"draft", "PERSON WHERE [TEXT]", "let somebody leave a draft, or take it away", draft},
    {"online", "PERSON", "let somebody come online",
     [](centre& all, std::string_view words) { return set_online(all, words, true); }},
    {"offline", "PERSON", "let somebody go",
     [](centre& all, std::string_view words) { return set_online(all, words, false); }},
    {"as", "PERSON CALL", "let somebody call any method; @NAME stands for a chat's InputPeer", call_as},
    {"crowd", "PERSON COUNT", "let somebody have so many more chats", crowd},
    {"guests", "PERSON GROUP COUNT [WRITERS]",
     "let so many people join somebody's group, and the last ones write there", guests},
    {"history", "PERSON WHERE [COUNT [ID]]",
     "a chat's newest messages with their ids, as somebody sees them, or those below the first one of a topic",
     history},
    {"chats", "PERSON", "somebody's chats, the latest first, and what he makes of them", chats},
};

}  // namespace

// Both the table and this span are constants for the compiler, so they are ready before any code
// runs at the start of the program.
const std::span<const command> people_commands = commands;
