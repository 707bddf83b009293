/*
 * Turns tables of TL lines into definitions and finds them by id or by name. A table passes line
 * by line through read_definition, which leaves its fields to read_parameter and its types to
 * read_type. schema::add puts each definition into by_id_, while ids_ only leads from a name to an
 * id, so that finding by name takes two lookups. telegram() builds the one schema that its callers
 * share.
 */
#include "tl_schema.hpp"

#include <charconv>
#include <sstream>
#include <utility>

#include "tl_value.hpp"

namespace tl {
namespace {

using kind = type::kind;

constexpr std::pair<std::string_view, kind> plain_types[] = {
    {"int", kind::int32},       {"long", kind::int64},  {"int128", kind::int128}, {"int256", kind::int256},
    {"double", kind::fraction}, {"string", kind::text}, {"bytes", kind::bytes},   {"#", kind::flags},
    {"true", kind::presence},   {"Bool", kind::truth},  {"Object", kind::any},    {"X", kind::any},
    {"!X", kind::query},
};

type read_type(std::string_view text)
{
    for (const auto& [name, what] : plain_types)
        if (name == text)
            return {what, std::string(text), {}};
    // Takes "Vector<long>" apart: the bracket is at 6 and the size is 12, so the element is the 4
    // characters from 7 on, "long". A capital V means that the vector's own constructor is written
    // too.
    if (text.ends_with('>')) {
        const std::size_t open = text.find('<');
        const std::string_view element = text.substr(open + 1, text.size() - open - 2);
        return {text.starts_with('V') ? kind::vector : kind::bare_vector, std::string(text), {read_type(element)}};
    }
    // A type's name begins with a capital letter, a constructor's doesn't.
    const std::size_t last_word = text.rfind('.') + 1;
    // Without a dot rfind gives npos, and one more makes it 0, so the name is judged from its
    // start; in "messages.Dialogs" it is the D that counts.
    const bool is_type = text[last_word] >= 'A' && text[last_word] <= 'Z';
    return {is_type ? kind::boxed : kind::bare, std::string(text), {}};
}

parameter read_parameter(std::string_view text)
{
    const std::size_t colon = text.find(':');
    parameter result;
    result.name = text.substr(0, colon);
    text.remove_prefix(colon + 1);
    // From "title:flags.3?string" the name is gone by now: "flags" is the word to look at, 3 the
    // bit, and "string" is left for read_type.
    if (const std::size_t question = text.find('?'); question != text.npos) {
        const std::size_t dot = text.find('.');
        result.flags = text.substr(0, dot);
        std::from_chars(text.data() + dot + 1, text.data() + question, result.bit);
        text.remove_prefix(question + 1);
    }
    result.content = read_type(text);
    return result;
}

definition read_definition(const std::string& line)
{
    std::istringstream words(line.substr(0, line.find(';')));
    std::string word;
    words >> word;
    const std::size_t hash = word.find('#');
    if (hash == word.npos)
        throw error("a definition without an id: " + line);
    definition result;
    result.name = word.substr(0, hash);
    std::from_chars(word.data() + hash + 1, word.data() + word.size(), result.id, 16);
    // A word such as {X:Type} declares a type variable and is no field, so it is passed over.
    while (words >> word && word != "=")
        if (!word.starts_with('{'))
            result.parameters.push_back(read_parameter(word));
    words >> word;
    result.result = read_type(word);
    return result;
}

}  // namespace

void schema::add(std::string_view table)
{
    std::istringstream lines{std::string(table)};
    bool is_method = false;
    for (std::string line; std::getline(lines, line);) {
        if (line == "---functions---")
            is_method = true;
        // This also skips the "---functions---" line itself, after it has switched is_method for
        // the rest of this table.
        if (line.empty() || line.starts_with("//") || line.starts_with('-'))
            continue;
        definition next = read_definition(line);
        next.is_method = is_method;
        // For a name that is there already emplace changes nothing, so the first id stays; an id
        // that comes twice is an error instead.
        ids_.emplace(next.name, next.id);
        if (!by_id_.emplace(next.id, next).second)
            throw error("an id that is there already: " + line);
    }
}

// The pointer leads into the map, whose elements stay where they are when more tables are added.
const definition* schema::find(std::uint32_t id) const
{
    const auto found = by_id_.find(id);
    return found == by_id_.end() ? nullptr : &found->second;
}

const definition* schema::find(std::string_view name) const
{
    const auto found = ids_.find(name);
    return found == ids_.end() ? nullptr : find(found->second);
}

const schema& telegram()
{
    // The order matters: where an older layer has a name that the published API has too, the name
    // leads to the published one, and the older one is found by its id alone.
    static const schema all = [] {
        schema tables;
        tables.add(wire_table);
        tables.add(api_table);
        tables.add(older_table);
        return tables;
    }();
    return all;
}

}  // namespace tl
