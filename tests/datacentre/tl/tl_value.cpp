/*
 * Lets a tree of values be read without asking first what is there. Each reader looks for the one
 * alternative it stands for and otherwise gives zero, false or a shared empty constant, so a chain
 * of operator[] can go through missing fields. Objects drop absent fields when they are built or
 * set.
 */
#include "tl_value.hpp"

#include <algorithm>

namespace tl {
namespace {

// Returned by reference when nothing is found, so they have to outlast every caller.
const value absent;
const std::string no_text;
const list no_items;

}  // namespace

object::object(std::string constructor) : name(std::move(constructor)) {}

object::object(std::string constructor, std::vector<field> its_fields)
    : name(std::move(constructor)), fields(std::move(its_fields))
{
    std::erase_if(fields, [](const auto& f) { return f.content.is_absent(); });
}

const value* object::find(std::string_view field) const
{
    const auto found = std::find_if(fields.begin(), fields.end(), [&](const auto& f) { return f.name == field; });
    // `fields` is public and can be given an absent value directly; that counts as not found too.
    return found == fields.end() || found->content.is_absent() ? nullptr : &found->content;
}

void object::set(std::string_view field, value content)
{
    // Setting an absent value therefore removes the field, and a replaced one moves to the end.
    std::erase_if(fields, [&](const auto& f) { return f.name == field; });
    if (!content.is_absent())
        fields.push_back({std::string(field), std::move(content)});
}

std::int64_t value::number() const
{
    const auto* found = get<std::int64_t>();
    return found != nullptr ? *found : 0;
}

bool value::truth() const
{
    const auto* found = get<bool>();
    return found != nullptr && *found;
}

const std::string& value::text() const
{
    const auto* found = get<std::string>();
    return found != nullptr ? *found : no_text;
}

const list& value::items() const
{
    const auto* found = get<list>();
    return found != nullptr ? *found : no_items;
}

const std::string& value::name() const
{
    const auto* found = get<object>();
    return found != nullptr ? found->name : no_text;
}

const value& value::operator[](std::string_view field) const
{
    const auto* whole = get<object>();
    const value* found = whole != nullptr ? whole->find(field) : nullptr;
    return found != nullptr ? *found : absent;
}

bool value::has(std::string_view field) const
{
    return !(*this)[field].is_absent();
}

bool value::is_default() const
{
    // Readers of alternatives that aren't held give their defaults, so only the held one can
    // decide. A fraction has no such reader and is checked by itself; an object never counts as
    // default, even without fields.
    return !holds<object>() && number() == 0 && !truth() && text().empty() && items().empty() &&
           (!holds<double>() || *get<double>() == 0.0);
}

}  // namespace tl
