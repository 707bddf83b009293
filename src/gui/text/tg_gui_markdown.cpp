/*
 * Turns typed markdown into plain text with style runs, writes such runs back as markdown, and
 * cuts long texts into messages. The reader goes from left to right: at each place it first closes
 * a run that ends there, then tries a link or a mark, and otherwise copies one byte. A run opens
 * only once its closing mark has been found ahead, so a mark without a partner stays in the text
 * as typed. The way back is checked by parsing its result with the same reader, so a change to the
 * reader's rules also decides which formatting can be edited. The cutting shares no state with
 * either.
 */
#include "tg_gui_markdown.hpp"

#include <algorithm>

namespace {

using kind = tg_gui_style_run::kind;

constexpr std::size_t nowhere = std::string_view::npos;

struct mark {
    kind style;
    std::string_view sign;
};
// In the order in which they are tried.
constexpr std::array marks{mark{kind::pre, "```"},     mark{kind::code, "`"},    mark{kind::bold, "**"},
                           mark{kind::italic, "__"},   mark{kind::strike, "~~"}, mark{kind::spoiler, "||"},
                           mark{kind::underline, "++"}};

constexpr bool is_one_of(char letter, std::string_view letters)
{
    return letters.find(letter) != letters.npos;
}

bool is_white(char letter)
{
    return is_one_of(letter, "\t\n\r ");
}

// Bytes from 0x80 on count as letters, so a letter beyond ASCII in UTF-8 is part of a word,
// whichever of its bytes is looked at.
bool is_word(char letter)
{
    return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9') ||
           letter == '_' || static_cast<unsigned char>(letter) >= 0x80;
}

// --- from markdown ---

class markdown_reader {
public:
    markdown_reader(std::string_view typed, tg_gui_styled_text& out) : text_(typed), out_(out)
    {
        out_.text.clear();
        out_.run_count = 0;
    }

    // False when the text doesn't fit.
    bool read();

private:
    // A run whose closing mark is still ahead: run is its index in run_list, and closing is the
    // place of that mark in text_.
    struct open_run {
        const mark* sign = nullptr;
        std::size_t run = 0;
        std::size_t closing = nowhere;
    };

    bool may_open_at(std::size_t place) const;
    bool may_close_before(std::size_t place) const;
    // Where the innermost open run ends.
    std::size_t limit() const;
    bool is_open(kind style) const;

    bool close_here();
    bool take_link();
    bool take_mark();
    std::size_t closing_of(const mark& sign, std::size_t content) const;
    std::size_t closing_of_block(std::size_t content) const;
    std::string_view language_at(std::size_t place, std::size_t closing) const;
    void begin_run(const mark& sign, std::size_t closing, std::string_view detail);

    std::string_view text_;
    tg_gui_styled_text& out_;
    std::size_t place_ = 0;
    // One slot for each mark is enough, since take_mark passes over a style that is already open.
    std::array<open_run, marks.size()> open_{};
    std::size_t open_count_ = 0;
};

// The marks' own letters are in the list so that marks can nest, as in "**__a__**". After a letter
// or digit nothing opens, which leaves "a__b__c" as it is.
bool markdown_reader::may_open_at(std::size_t place) const
{
    return place == 0 || is_white(text_[place - 1]) || is_one_of(text_[place - 1], "\"'(*+[_{|~");
}

bool markdown_reader::may_close_before(std::size_t place) const
{
    if (place >= text_.size() || is_white(text_[place]) || is_one_of(text_[place], "!\"')*+,:;?]_}|~"))
        return true;
    // A full stop ends a run only where no word follows: "**a**." closes, "**a**.b" doesn't.
    return text_[place] == '.' && (place + 1 >= text_.size() || !is_word(text_[place + 1]));
}

// With nothing open this is the text's end. A new run or link has to fit before it, which keeps
// runs properly nested.
std::size_t markdown_reader::limit() const
{
    std::size_t nearest = text_.size();
    for (const open_run& each : std::span(open_).first(open_count_))
        nearest = std::min(nearest, each.closing);
    return nearest;
}

bool markdown_reader::is_open(kind style) const
{
    const std::span open = std::span(open_).first(open_count_);
    return std::ranges::any_of(open, [style](const open_run& each) { return each.sign->style == style; });
}

bool markdown_reader::close_here()
{
    for (std::size_t i = open_count_; i-- > 0;) {
        if (open_[i].closing != place_)
            continue;
        // The run's end is a place in the text without markdown, while place_ counts typed bytes
        // and moves past the mark.
        out_.run_list[open_[i].run].end = out_.text.size();
        place_ += open_[i].sign->sign.size();
        std::copy(open_.begin() + static_cast<std::ptrdiff_t>(i) + 1,
                  open_.begin() + static_cast<std::ptrdiff_t>(open_count_--),
                  open_.begin() + static_cast<std::ptrdiff_t>(i));
        return true;
    }
    return false;
}

// Takes a whole link at once or changes nothing, so that take_mark can still try the same place.
// The words are copied as they stand: marks within them aren't read.
bool markdown_reader::take_link()
{
    constexpr std::size_t longest = 2048;
    if (text_[place_] != '[' || !may_open_at(place_) || place_ + 1 >= text_.size() || is_white(text_[place_ + 1]))
        return false;
    const std::size_t words = place_ + 1;
    std::size_t end = words;
    while (end < text_.size() && text_[end] != ']') {
        if (text_[end] == '[' || static_cast<unsigned char>(text_[end]) < 0x20)
            return false;
        ++end;
    }
    const std::string_view rest = text_.substr(std::min(end, text_.size()));
    if (end == words || is_white(text_[end - 1]) || !(rest.starts_with("](http://") || rest.starts_with("](https://")))
        return false;
    const std::size_t address = end + 2;
    std::size_t behind = address;
    while (behind < text_.size() && text_[behind] != ')') {
        // Blanks and control characters can't be part of an address; with one of them the bracket
        // stays ordinary text.
        if (static_cast<unsigned char>(text_[behind]) <= 0x20 || text_[behind] == '\x7F')
            return false;
        ++behind;
    }
    // Without a ")" behind is the text's size, which is never below the limit, so this also
    // refuses a link that isn't finished, besides one that reaches past the end of an open run.
    if (behind >= limit() || behind - address > longest)
        return false;
    const std::size_t start = out_.text.size();
    out_.text.append(text_.substr(words, end - words));
    // The address is a view into the typed text, which has to outlive the result.
    out_.run_list[out_.run_count++] = {kind::link, start, out_.text.size(), text_.substr(address, behind - address)};
    place_ = behind + 1;
    return true;
}

std::size_t markdown_reader::closing_of_block(std::size_t content) const
{
    const std::size_t end = limit();
    for (std::size_t place = content + 1; place + 3 <= end; ++place) {
        // A block that holds nothing but one line feed isn't taken. The search begins one byte
        // behind content, so an empty one isn't either.
        const bool has_content = text_[place - 1] != '\n' || place - 1 > content;
        if (text_.substr(place, 3) == "```" && has_content && may_close_before(place + 3))
            return place;
    }
    return nowhere;
}

// On the same line.
std::size_t markdown_reader::closing_of(const mark& sign, std::size_t content) const
{
    const std::size_t end = limit();
    for (std::size_t place = content; place + sign.sign.size() <= end && text_[place] != '\n'; ++place) {
        if (text_.substr(place, sign.sign.size()) != sign.sign)
            continue;
        if (!is_white(text_[place - 1]) && may_close_before(place + sign.sign.size()))
            return place;
        // The first backtick decides for code: "`a`b`" opens nothing. Other marks go on searching,
        // so "**a**b**" is bold with "a**b" as its text.
        if (sign.style == kind::code)
            return nowhere;
    }
    return nowhere;
}

// A first line counts as a language only when code follows it. In "```cpp\nint x;\n```" it is
// "cpp"; in "```cpp\n\n```" nothing but a line feed is left, so "cpp" is the code itself.
std::string_view markdown_reader::language_at(std::size_t place, std::size_t closing) const
{
    constexpr std::size_t longest = 20;
    std::size_t end = place;
    while (end < closing && static_cast<unsigned char>(text_[end]) < 0x80 &&
           (is_word(text_[end]) || is_one_of(text_[end], "#+-.")))
        ++end;
    const std::string_view code = text_.substr(std::min(end + 1, closing), closing - std::min(end + 1, closing));
    const bool is_one =
        end > place && end - place <= longest && end < closing && text_[end] == '\n' && !code.empty() && code != "\n";
    return is_one ? text_.substr(place, end - place) : std::string_view();
}

void markdown_reader::begin_run(const mark& sign, std::size_t closing, std::string_view detail)
{
    open_[open_count_++] = {&sign, out_.run_count, closing};
    // The end stays 0 until close_here fills it in.
    out_.run_list[out_.run_count++] = {sign.style, out_.text.size(), 0, detail};
}

bool markdown_reader::take_mark()
{
    if (!may_open_at(place_))
        return false;
    for (const mark& sign : marks) {
        const std::size_t content = place_ + sign.sign.size();
        // A mark followed by its own letter again is refused, and the next byte gets its turn:
        // "***a**" gives a plain "*" and then a bold "a".
        if (text_.substr(place_, sign.sign.size()) != sign.sign || content >= text_.size() ||
            text_[content] == sign.sign.front() || is_open(sign.style))
            continue;
        const bool is_block = sign.style == kind::pre;
        const bool begins_line = text_[content] == '\n';
        if (!is_block && is_white(text_[content]))
            continue;
        const std::size_t closing =
            is_block ? closing_of_block(content + (begins_line ? 1 : 0)) : closing_of(sign, content);
        if (closing == nowhere)
            continue;
        const std::string_view language = is_block ? language_at(content, closing) : std::string_view();
        begin_run(sign, closing, language);
        place_ = content;
        // The language and its line feed are skipped, as is the line feed right behind the opening
        // backticks; neither belongs to the code.
        if (!language.empty())
            place_ += language.size() + 1;
        else if (is_block && begins_line)
            ++place_;
        return true;
    }
    return false;
}

bool markdown_reader::read()
{
    while (place_ < text_.size() && is_white(text_[place_]))
        ++place_;
    // Places are counted from the first letter that isn't blank, so a mark there stands at 0 and
    // may open.
    text_.remove_prefix(place_);
    place_ = 0;
    while (place_ < text_.size()) {
        if (close_here())
            continue;
        const bool is_verbatim = is_open(kind::code) || is_open(kind::pre);
        // Inside code nothing else is read. When run_list is full, further marks and links stay in
        // the text as typed.
        if (!is_verbatim && out_.run_count < out_.run_list.size() && (take_link() || take_mark()))
            continue;
        // The line feed before the end of a block belongs to its marker.
        if (is_open(kind::pre) && text_[place_] == '\n' && place_ + 1 == limit()) {
            ++place_;
            continue;
        }
        if (!out_.text.append(text_.substr(place_++, 1)))
            return false;
    }
    // One that ends with the text.
    while (close_here()) {
    }
    return true;
}

// --- from formatting ---

struct formatted_run {
    tg_gui_style_run run;
    std::string opening;
    std::string closing;
};

kind style_of(const tg_message_entity& entity)
{
    switch (entity.kind) {
        case tg_entity_kind::bold:
            return kind::bold;
        case tg_entity_kind::italic:
            return kind::italic;
        case tg_entity_kind::strike:
            return kind::strike;
        case tg_entity_kind::spoiler:
            return kind::spoiler;
        case tg_entity_kind::underline:
            return kind::underline;
        case tg_entity_kind::link:
            return kind::link;
        default:
            return entity.is_block ? kind::pre : kind::code;
    }
}

formatted_run run_of(std::string_view words, const tg_message_entity& entity)
{
    const kind style = style_of(entity);
    const std::size_t start = tg_byte_of_utf16(words, entity.offset);
    // The sum is made in 64 bits, so that offset and length together can't wrap around.
    const std::size_t end = tg_byte_of_utf16(words, std::uint64_t{entity.offset} + entity.length);
    const std::string detail(entity.detail);
    formatted_run found{{style, start, end, entity.detail}, "[", "](" + detail + ")"};
    if (style == kind::link)
        return found;
    found.opening = found.closing = std::ranges::find(marks, style, &mark::style)->sign;
    const bool begins_line = start == 0 || words[start - 1] == '\n';
    const bool ends_line = end >= words.size() || words[end] == '\n';
    const bool has_lines = words.substr(start, end - start).find('\n') != words.npos;
    if (style != kind::pre)
        return found;
    // A language needs a line of its own, and code with several lines, or alone on its line, is
    // written as a block. A short one amid a line stays there: "a ```x``` b".
    if (!detail.empty() || has_lines || (begins_line && ends_line))
        found.opening += detail + '\n';
    // The reader drops this line feed again, so "int x;" in "cpp" becomes "```cpp\nint x;\n```"
    // and comes back unchanged.
    if (found.opening.ends_with('\n') && ends_line)
        found.closing = '\n' + found.closing;
    return found;
}

// Whether what is typed says exactly this.
bool says(std::string_view typed, std::string_view words, std::span<const formatted_run> runs)
{
    // Kept between calls, with details that point into typed: nothing in it may be used after the
    // return, nor by two threads at once.
    static tg_gui_styled_text styled;
    tg_gui_markdown_parse(typed, styled);
    const auto is_there = [](const formatted_run& wanted) {
        return std::ranges::any_of(styled.runs(), [&wanted](const tg_gui_style_run& run) { return run == wanted.run; });
    };
    // The order isn't compared, because the reader lists runs by where they open, and the wanted
    // ones are sorted by their end.
    return styled.text == words && styled.run_count == runs.size() && std::ranges::all_of(runs, is_there);
}

}  // namespace

// Puts the marks around the words and keeps the result only if it reads back the same. An address
// with a ")" in it fails that, and so do plain words like "**a**", which would turn bold; then the
// bare words are returned, and keeps_formatting is false.
tg_gui_typed_form tg_gui_edit_text(std::string_view words, const tg_message_entities& entities, bool markdown_is_on)
{
    std::vector<formatted_run> runs;
    for (const tg_message_entity& entity : entities.items())
        if (entity.length > 0)
            runs.push_back(run_of(words, entity));
    if (!markdown_is_on)
        return {std::string(words), runs.empty() && !entities.has_foreign};

    // The outer ones open first, and close last.
    std::ranges::stable_sort(runs, std::greater<>(), [](const formatted_run& each) { return each.run.end; });
    std::string typed;
    // Goes one step past the last byte, where runs that end with the text are closed. At one place
    // closing marks come before opening ones, so neighbours don't overlap.
    for (std::size_t place = 0; place <= words.size(); ++place) {
        for (auto each = runs.rbegin(); each != runs.rend(); ++each)
            if (each->run.end == place)
                typed += each->closing;
        for (const formatted_run& each : runs)
            if (each.run.start == place)
                typed += each.opening;
        typed += words.substr(place, 1);
    }
    const bool is_whole = says(typed, words, runs);
    return {is_whole ? typed : std::string(words), is_whole && !entities.has_foreign};
}

bool tg_gui_markdown_parse(std::string_view typed, tg_gui_styled_text& styled)
{
    // When the text doesn't fit, its runs are dropped, and the result counts as not formatted.
    if (!markdown_reader(typed, styled).read())
        styled.run_count = 0;
    return styled.run_count > 0;
}

// A limit of 0 means none. With "one two three" and 8, the blank at 7 lies behind half, which is
// 4: the length is 7, and the next message begins at 8.
tg_gui_message_piece tg_gui_message_part(std::string_view text, std::size_t limit)
{
    constexpr std::string_view blanks = " \n";
    if (limit == 0 || text.size() <= limit)
        return {text.size(), text.size()};
    const std::size_t half = limit / 2;
    // At the end of a line, or of a word where the message would be much shorter otherwise.
    std::size_t end = text.rfind('\n', limit);
    if (end == text.npos || end <= half)
        end = text.rfind(' ', limit);
    // No break in the second half, so the last blank or line feed of the first half has to do,
    // though the message gets short.
    if (end == text.npos || end <= half)
        end = text.find_last_of(blanks, half);
    // Without a usable break the cut goes through a word, and nothing is skipped: both numbers are
    // the same.
    if (end == text.npos || end == 0) {
        const std::size_t cut = tg_cut_display::length(text, limit);
        return {cut, cut};
    }
    // Blanks around the break belong to neither message. If there is nothing else before it, the
    // length is 0, but next still moves on.
    const std::size_t last = text.substr(0, end).find_last_not_of(blanks);
    const std::size_t next = text.find_first_not_of(blanks, end);
    return {last == text.npos ? 0 : last + 1, next == text.npos ? text.size() : next};
}

bool tg_gui_message_part_blank(std::string_view text)
{
    return text.find_first_not_of(" \n") == text.npos;
}

std::size_t tg_gui_message_parts(std::string_view text, std::size_t limit)
{
    std::size_t count = 0;
    while (!text.empty()) {
        const tg_gui_message_piece part = tg_gui_message_part(text, limit);
        if (!tg_gui_message_part_blank(text.substr(0, part.length)))
            ++count;
        // The loop ends because next is above 0 for a text that isn't empty; a change to
        // tg_gui_message_part has to keep that.
        text.remove_prefix(part.next);
    }
    return count;
}
