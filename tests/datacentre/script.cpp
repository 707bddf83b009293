/*
 * Turns the text of a script into steps, and keeps scripts until a call asks for them. The reader
 * goes down from steps, which ";" separates, to parts, which "+" joins; all its methods eat from
 * the front of the same remaining text, so the order in which they try words matters. A
 * script_book then gives each script out once.
 */
#include "script.hpp"

#include <algorithm>

#include "tl_codec.hpp"

namespace {

// For blanks only, begin is the size and the length wraps around to a huge number, which substr
// cuts to nothing.
std::string_view trimmed(std::string_view text)
{
    const std::size_t begin = std::min(text.find_first_not_of(' '), text.size());
    return text.substr(begin, text.find_last_not_of(' ') + 1 - begin);
}

class script_reader {
public:
    explicit script_reader(std::string_view text) : text_(text) {}

    // "wait 500; answer" gives two steps. "silence" adds none, so alone it makes an empty script,
    // which still counts as one when script_book hands it out. A ";" at the end is allowed.
    script read()
    {
        script steps;
        while (!rest().empty()) {
            if (!take("silence"))
                steps.push_back(step());
            if (!rest().empty() && !take(";"))
                throw tl::error("';' is missing before: " + std::string(rest()));
        }
        return steps;
    }

private:
    std::string_view rest() { return text_ = trimmed(text_); }

    bool is_at_end() { return rest().empty() || rest().front() == ';' || rest().front() == '+'; }

    // A word, when it is the next one.
    bool take(std::string_view word)
    {
        if (!rest().starts_with(word))
            return false;
        const std::string_view behind = text_.substr(word.size());
        // A word must end at a blank, a sign or the end of the text, so "ack" isn't taken out of
        // "acknowledge". Signs like ";" need nothing behind them.
        const bool is_sign = word.size() == 1;
        if (!is_sign && !behind.empty() && std::string_view(" ;+").find(behind.front()) == behind.npos)
            return false;
        text_ = behind;
        return true;
    }

    std::uint32_t number() { return static_cast<std::uint32_t>(tl::parse_next(text_).number()); }

    script_step step()
    {
        if (take("wait"))
            return {script_step::kind::wait, {}, {}, number()};
        if (take("announce"))
            return {script_step::kind::announce, {}, {}, number()};
        if (take("transport"))
            return {script_step::kind::transport, {}, {}, number()};
        if (take("close"))
            return {script_step::kind::close};
        if (take("repeat"))
            return {script_step::kind::repeat};
        script_step packet;
        if (take("hold"))
            packet.what = script_step::kind::hold;
        while (take_disguise(packet.how)) {
        }
        // Runs at least once: a step without words, or with a disguise alone, becomes a plain
        // answer.
        do
            packet.parts.push_back(part());
        while (take("+"));
        return packet;
    }

    bool take_disguise(disguise& how)
    {
        if (take("whole"))
            return how.is_packed = true;
        if (take("foreign"))
            return how.is_foreign = true;
        if (take("garbled"))
            return how.is_garbled = true;
        if (take("late"))
            return how.is_late = true;
        return false;
    }

    script_part part()
    {
        using kind = script_part::kind;
        if (take("ack"))
            return {kind::ack, {}};
        if (take("bad_salt"))
            return {kind::bad_salt, {}};
        if (take("bad_msg"))
            return {kind::bad_msg, {}, {}, static_cast<int>(number())};
        if (take("body"))
            return {kind::body, {}, tl::parse_next(text_).text()};
        if (take("error"))
            return error();
        script_part result{kind::object, {}};
        result.is_packed = take("packed");
        // take("answer") has to come first, so that in "packed answer" the second word is eaten
        // too and not parsed as an object. A bare object stays kind::object; behind "answer" or
        // "packed" it takes the answer's place.
        if (take("answer") || result.is_packed || is_at_end())
            result.what = kind::answer;
        if (!is_at_end())
            result.content = tl::parse_next(text_);
        // A slip in an object is told now and not when the call comes.
        if (result.content.holds<tl::object>())
            tl::encode(result.content);
        return result;
    }

    // "error 420 FLOOD_WAIT_5" becomes an rpc_error with code 420 and that message, in the
    // answer's place.
    script_part error()
    {
        const auto code = static_cast<int>(number());
        // rest() trims text_ before the search runs, else the blank behind the code would end the
        // message at once.
        const std::string_view text = rest().substr(0, text_.find_first_of(" ;+"));
        text_.remove_prefix(text.size());
        return {script_part::kind::answer,
                tl::object("rpc_error", {{"error_code", code}, {"error_message", std::string(text)}})};
    }

    // What isn't read yet. It only views the caller's text, which must outlive the reader.
    std::string_view text_;
};

}  // namespace

script read_script(std::string_view text)
{
    return script_reader(text).read();
}

// The method's own scripts go first, in the order they were added; when they are used up, those
// under "*" serve.
std::optional<script> script_book::take(const std::string& method)
{
    for (const std::string& name : {method, std::string("*")}) {
        if (auto& pages = pages_[name]; !pages.empty()) {
            script steps = std::move(pages.front());
            pages.pop_front();
            return steps;
        }
    }
    return std::nullopt;
}
