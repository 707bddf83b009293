/*
 * Takes a command's arguments from the front of its line. Each function shortens the caller's view
 * by what it has read, so they must be called in the order of the arguments.
 */
#include "commands.hpp"

#include <charconv>

#include "tl_codec.hpp"

std::string_view next_word(std::string_view& text)
{
    const std::string_view word = text.substr(0, text.find(' '));
    // "a b" leaves "b". Behind the last word there is no blank to skip, and min() stops at the
    // end.
    text.remove_prefix(std::min(text.size(), word.size() + 1));
    return word;
}

int next_number(std::string_view& text)
{
    const std::string_view word = next_word(text);
    int number = 0;
    // The whole word has to be a number: "12x" stops at the x and is refused, as is an empty word.
    if (const auto done = std::from_chars(word.begin(), word.end(), number);
        done.ec != std::errc() || done.ptr != word.end())
        throw tl::error("not a number: \"" + std::string(word) + '"');
    return number;
}

person& next_person(centre& all, std::string_view& text)
{
    const std::string_view name = next_word(text);
    person* const found = all.people.find_person(name);
    if (found == nullptr)
        throw tl::error("nobody is called \"" + std::string(name) + '"');
    return *found;
}

std::pair<person&, chat&> next_speaker(centre& all, std::string_view& words)
{
    person& speaker = next_person(all, words);
    // Looks without taking the word, so that next_person() can still take it when no chat has that
    // name.
    chat* const where = all.people.find_chat(words.substr(0, words.find(' ')));
    if (where == nullptr)
        return {speaker, all.people.dialogue(speaker, next_person(all, words))};
    next_word(words);
    return {speaker, *where};
}
