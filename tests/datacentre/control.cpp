#include "control.hpp"

#include <charconv>
#include <cstdio>
#include <exception>

#include "manifest.hpp"
#include "message.hpp"
#include "objects.hpp"
#include "session.hpp"
#include "tl_codec.hpp"

namespace {

using lines = std::vector<std::string>;

std::string_view next_word(std::string_view& text)
{
    const std::string_view word = text.substr(0, text.find(' '));
    text.remove_prefix(std::min(text.size(), word.size() + 1));
    return word;
}

int next_number(std::string_view& text)
{
    const std::string_view word = next_word(text);
    int number = 0;
    if (const auto done = std::from_chars(word.begin(), word.end(), number);
        done.ec != std::errc() || done.ptr != word.end())
        throw tl::error("not a number: \"" + std::string(word) + '"');
    return number;
}

person* next_person(centre& all, std::string_view& text)
{
    const std::string_view name = next_word(text);
    person* const found = all.people.find_person(name);
    if (found == nullptr && !name.empty())
        throw tl::error("nobody is called " + std::string(name));
    return found;
}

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
    person* const user = next_person(all, words);
    authorization& key = all.add_key(dc_id, crypto::random_bytes(256), crypto::random_long());
    key.user = user;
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
    const std::string method(next_word(words));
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
    return {};
}

lines set_time(centre& all, std::string_view words)
{
    if (!words.empty())
        all.set_time(next_number(words));
    return {std::to_string(all.now())};
}

// Takes PERSON WHERE, and there must be more behind them.
std::pair<person&, chat&> next_speaker(centre& all, std::string_view& words)
{
    person* const speaker = next_person(all, words);
    chat* where = all.people.find_chat(words.substr(0, words.find(' ')));
    if (where != nullptr)
        next_word(words);
    person* const listener = where == nullptr ? next_person(all, words) : nullptr;
    if (speaker == nullptr || (where == nullptr && listener == nullptr) || words.empty())
        throw tl::error("who says what to whom?");
    return {*speaker, where != nullptr ? *where : all.people.dialogue(*speaker, *listener)};
}

lines say(centre& all, std::string_view words)
{
    const auto [speaker, where] = next_speaker(all, words);
    all.publish(where, {.from = &speaker, .text = std::string(words)});
    return {};
}

// A post with nothing but a file. Gives the id that it has for its sender.
lines publish_file(centre& all, person& sender, chat& where, const stored_file& file)
{
    const post& written = all.publish(where, {.from = &sender, .file = &file});
    return {std::to_string(view(all.people, sender).number_of(where, written).id)};
}

lines send_file(centre& all, std::string_view words)
{
    const auto [sender, where] = next_speaker(all, words);
    const int dc_id = next_number(words);
    return publish_file(all, sender, where, all.people.files().add_copy(dc_id, std::string(words)));
}

lines send_long_file(centre& all, std::string_view words)
{
    const auto [sender, where] = next_speaker(all, words);
    const int dc_id = next_number(words);
    const int size = next_number(words);
    return publish_file(all, sender, where,
                        all.people.files().add({dc_id, std::string(words), "application/octet-stream", size}));
}

// Announces a version of the program in the release channel, with all that belongs to it. Gives
// the manifest.
lines publish_release(centre& all, std::string_view words)
{
    const int dc_id = next_number(words);
    const std::string version(next_word(words));
    std::vector<std::string> named;
    while (!words.empty()) {
        const std::string word(next_word(words));
        // Without a lane it is more of a path with blanks.
        if (named.empty() || word.find('=') != word.npos)
            named.push_back(word);
        else
            named.back() += ' ' + word;
    }
    const std::vector<released_file> files = read_released_files(named);
    const std::string text = write_manifest(version, files, RELEASE_KEY_FILE);

    chat& channel = *all.people.find_chat("sorvanereleases");
    person& author = *channel.members.front();
    all.publish(channel, {.from = &author, .text = "Sorvane " + version + " is here."});
    publish_file(all, author, channel,
                 all.people.files().add(
                     {dc_id, manifest_name(version), "text/plain", static_cast<std::int64_t>(text.size()), {text}}));
    for (const released_file& file : files)
        publish_file(all, author, channel, all.people.files().add_copy(dc_id, file.path));
    return {text.substr(0, text.size() - 1)};
}

lines expire_references(centre& all, std::string_view)
{
    all.people.files().expire_references();
    return {};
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
    person* const scanner = next_person(all, words);
    if (scanner == nullptr || all.shown_token.empty())
        throw tl::error(scanner == nullptr ? "who scans it?" : "no QR code is shown");
    all.scanned[all.shown_token] = scanner;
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
    person* const owner = next_person(all, words);
    if (owner == nullptr)
        throw tl::error("whose password?");
    owner->password = words;
    return {};
}

struct command {
    const char* name;
    const char* arguments;
    const char* purpose;
    lines (*run)(centre&, std::string_view);
};

lines help(centre&, std::string_view);

constexpr command commands[] = {
    {"help", "", "these lines", help},
    {"port", "", "where the data centres listen, and where they take these lines",
     [](centre& all, std::string_view) {
         return lines{std::to_string(all.port), std::to_string(all.control_port)};
     }},
    {"authorize", "DC [PERSON]", "a key for a data centre, as an authorization file", authorize},
    {"script", "METHOD STEPS", "what to do with the next call of a method, such as: ack; wait 500; answer",
     write_script},
    {"push", "OBJECT", "send an object, such as updatesTooLong(), to everybody", push},
    {"say", "PERSON WHERE TEXT", "let somebody write to a person or into a chat", say},
    {"send", "PERSON WHERE DC PATH", "let somebody send a file, which then lies at this data centre", send_file},
    {"send_long", "PERSON WHERE DC BYTES NAME", "the same with a file that is made up, of this length", send_long_file},
    {"release", "DC VERSION LANE=PATH...", "release a version of the program, signed for the rehearsal",
     publish_release},
    {"expire", "", "let what clients know of the files so far be too old to fetch them", expire_references},
    {"scan", "PERSON", "let somebody scan the QR code for a login that was shown last", scan},
    {"expire_codes", "", "let all login codes expire that were sent", expire_codes},
    {"password", "PERSON [TEXT]", "change somebody's cloud password, or take it away", set_password},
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

lines help(centre&, std::string_view)
{
    lines result;
    for (const command& one : commands)
        result.push_back(formatted("%-14s %-26s ", one.name, one.arguments) + one.purpose);
    return result;
}

}  // namespace

void control_line::received(std::string& input)
{
    for (std::size_t end = input.find('\n'); end != input.npos; end = input.find('\n')) {
        // What the test did before it asked may still be on its way.
        all_.events.when_silent([self = shared_from_this(), line = input.substr(0, end)] { self->obey(line); });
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
        for (const command& one : commands) {
            if (one.name != name)
                continue;
            for (const std::string& result : one.run(all_, line))
                send(result + '\n');
            send("ok\n");
            return;
        }
        send("error: no such command; try \"help\"\n");
    } catch (const std::exception& reason) {
        send(std::string("error: ") + reason.what() + '\n');
    }
}
