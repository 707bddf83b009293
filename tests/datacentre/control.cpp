/*
 * Answers the lines of a control connection by running commands against the shared centre. Input
 * is cut into lines, and each waits until the events are silent; then its first word picks a
 * command from the tables and the rest goes to the handler. A handler reads or changes the centre
 * and returns the lines of the answer, or throws, which becomes the error line. Words are taken
 * from the front of the view, so the order in which a handler reads them is the syntax of its
 * command.
 */
#include "control.hpp"

#include <algorithm>
#include <cstdio>
#include <exception>

#include "commands.hpp"
#include "session.hpp"
#include "tl_codec.hpp"

namespace {

// The buffer holds 63 characters and snprintf cuts off the rest silently, so only short fields may
// go through here; help() and authorize() append their long texts afterwards.
template <class... values>
std::string formatted(const char* format, values... value)
{
    char line[64];
    std::snprintf(line, sizeof line, format, value...);
    return line;
}

// A new key, as the lines of an authorization file.
lines authorize(centre& all, std::string_view words)
{
    const int dc_id = next_number(words);
    person* const user = words.empty() ? nullptr : &next_person(all, words);
    authorization& key = all.add_key(dc_id, crypto::random_bytes(256), crypto::random_long());
    key.user = user;
    // Two lines in one string, with eight hex digits each: 0x0123456789ABCDEF becomes _hi=01234567
    // and _lo=89abcdef. The line break inside is sent as it is, so whoever reads the answer sees
    // two lines.
    const auto halves = [](const char* name, std::uint64_t value) {
        return formatted("%s_hi=%08lx", name, static_cast<unsigned long>(value >> 32)) + '\n' +
               formatted("%s_lo=%08lx", name, static_cast<unsigned long>(value & 0xFFFFFFFF));
    };
    return {"mtproto-authorization-v1",
            formatted("dc_id=%d", dc_id),
            halves("auth_key_id", key.id),
            halves("server_salt", key.salt),
            "seq_no=1",
            halves("last_msg_id", 0),
            "session_id=0000000000000000",
            "auth_key=" + tl::to_hex(key.auth_key)};
}

lines write_script(centre& all, std::string_view words)
{
    if (words.empty()) {
        all.scripts = {};
        return {};
    }
    const std::string method(next_word(words));
    // Checked before the steps are read, so a misspelt method is an error and leaves the scripts
    // as they were. "*" isn't looked up in the schema.
    if (method != "*" && tl::telegram().find(method) == nullptr)
        throw tl::error("no method is called " + method);
    all.scripts.add(method, read_script(words));
    return {};
}

lines push(centre& all, std::string_view words)
{
    return {formatted("%d", all.push(tl::parse(words)))};
}

lines set_clock(centre& all, std::string_view words)
{
    all.set_clock(next_number(words));
    all.check_due();
    return {};
}

lines set_time(centre& all, std::string_view words)
{
    // Without a number the time stays, but what is due is still checked; the answer is the time
    // after any change.
    if (!words.empty())
        all.set_time(next_number(words));
    all.check_due();
    return {std::to_string(all.now())};
}

lines unacknowledged(centre& all, std::string_view)
{
    lines names;
    for (const auto& [ids, one] : all.sessions)
        for (std::string& name : one->unacknowledged())
            names.push_back(std::move(name));
    return names;
}

lines scan(centre& all, std::string_view words)
{
    person& scanner = next_person(all, words);
    if (all.shown_token.empty())
        throw tl::error("no QR code is shown");
    // Only a pointer is kept, so the person must stay at the same place in memory. A second scan
    // of the same token replaces the first.
    all.scanned[all.shown_token] = &scanner;
    return {};
}

lines expire_codes(centre& all, std::string_view)
{
    for (auto& [id, key] : all.keys)
        key.code_hash.clear();
    return {};
}

lines set_password(centre& all, std::string_view words)
{
    person& owner = next_person(all, words);
    owner.password = words;
    return {};
}

lines withhold(centre& all, std::string_view words)
{
    constexpr std::string_view known[] = {"channel_news", "topics", "next_rate", "own_choice", "full_people"};
    std::set<std::string> withheld;
    while (!words.empty()) {
        const std::string word(next_word(words));
        if (std::ranges::find(known, word) == std::end(known))
            throw tl::error("the service never leaves out \"" + word + '"');
        withheld.insert(word);
    }
    // Set only after all words were found to be known, so an error leaves the old choice in force.
    // Each command replaces the whole set, and one without words leaves nothing out.
    all.people.withheld = withheld;
    return {};
}

lines hang_up(centre& all, std::string_view)
{
    // A session holds its connection weakly: one that is gone already gives null and is passed
    // over, and the lock keeps a living one until close() returns. The sessions themselves stay.
    for (const auto& [ids, one] : all.sessions)
        if (const std::shared_ptr<connection> line = one->line.lock())
            line->close();
    return {};
}

lines set_link(centre& all, std::string_view words)
{
    const std::string_view state = next_word(words);
    if (state != "works" && state != "lost" && state != "dead")
        throw tl::error("a link works, is lost or dead");
    all.link = state == "works" ? link_state::works : state == "lost" ? link_state::lost : link_state::dead;
    ++all.link_changes;
    // A dead link keeps its connections open, while a change back to "works" ends them just as
    // "lost" does. The new state is set first, so it's in place when they close.
    return all.link == link_state::dead ? lines{} : hang_up(all, {});
}

lines set_media(centre& all, std::string_view words)
{
    all.media_listens = words != "gone";
    all.media_steps = all.media_listens ? read_script(words) : script();
    return {};
}

lines set_slice(centre& all, std::string_view words)
{
    all.longest_slice = std::max(1, next_number(words));
    return {};
}

// Declared ahead because the table names help() and help() reads the tables.
lines help(centre&, std::string_view);

constexpr command commands[] = {
    {"help", "", "these lines", help},
    {"port", "", "where the data centres listen, and where they take these lines",
     [](centre& all, std::string_view) {
         return lines{std::to_string(all.port), std::to_string(all.control_port)};
     }},
    {"authorize", "DC [PERSON]", "a key for a data centre, as an authorization file", authorize},
    {"script", "[METHOD STEPS]",
     "what to do with the next call of a method, such as: ack; wait 500; answer. Alone, all is as usual again",
     write_script},
    {"push", "OBJECT", "send an object, such as updatesTooLong(), to everybody", push},
    {"hang_up", "", "end all connections of clients", hang_up},
    {"link", "works|lost|dead", "end all connections from now on, or let them wait for ever", set_link},
    {"media", "[gone|STEPS]", "what each call meets at the addresses for media; gone: nobody listens there", set_media},
    {"scan", "PERSON", "let somebody scan the QR code for a login that was shown last", scan},
    {"expire_codes", "", "let all login codes expire that were sent", expire_codes},
    {"password", "PERSON [TEXT]", "change somebody's cloud password, or take it away", set_password},
    {"withhold", "[WHAT...]",
     "leave out what the service may: channel_news, topics, next_rate, own_choice, full_people", withhold},
    {"slice", "EVENTS", "the most that one answer tells of what was missed", set_slice},
    {"clock", "SECONDS", "set the clock ahead of the machine's", set_clock},
    {"time", "[SECONDS]", "what time it is, since 1970, or from now on for all, also the clients", set_time},
    {"calls", "", "what was called since the last look",
     [](centre& all, std::string_view) { return all.log.take_calls(); }},
    {"wrapped_calls", "", "the same with the wrappers around it",
     [](centre& all, std::string_view) { return all.log.take_wrapped_calls(); }},
    {"violations", "", "what was not allowed since the last look",
     [](centre& all, std::string_view) { return all.log.take_violations(); }},
    {"unacknowledged", "", "what was sent and not acknowledged", unacknowledged},
};

const std::span<const command> tables[] = {commands, people_commands, file_commands};

lines help(centre&, std::string_view)
{
    lines result;
    for (const auto table : tables)
        for (const command& one : table)
            result.push_back(formatted("%-14s %-26s ", one.name.data(), one.arguments) + one.purpose);
    return result;
}

const command* find_command(std::string_view name)
{
    for (const auto table : tables)
        for (const command& one : table)
            if (one.name == name)
                return &one;
    return nullptr;
}

}  // namespace

// Queues whole lines only: of "help", a line break and "sc", it queues "help" and leaves "sc" in
// the input until the rest arrives.
void control_line::received(std::string& input)
{
    for (std::size_t end = input.find('\n'); end != input.npos; end = input.find('\n')) {
        // What the test did before it asked may still be on its way.
        all_.events.when_silent([self = shared_from_this(), line = input.substr(0, end)] { self->obey(line); });
        // The queued call has its own copy of the line, so the input can be cut here. It also owns
        // a share of this object, which thus lives until the call has run.
        input.erase(0, end + 1);
    }
}

void control_line::ended()
{
    if (is_owner_)
        all_.events.stop();
}

void control_line::obey(std::string_view line)
{
    const std::string_view name = next_word(line);
    try {
        const command* const found = find_command(name);
        if (found == nullptr)
            throw tl::error("no such command; try \"help\"");
        // The handler has finished before the first line is sent, so when it throws, the answer is
        // the error alone.
        for (const std::string& result : found->run(all_, line))
            send(result + '\n');
        send("ok\n");
    } catch (const std::exception& reason) {
        send(std::string("error: ") + reason.what() + '\n');
    }
}
