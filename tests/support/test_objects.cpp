/*
 * Random values grow by recursion through the schema: a name leads to a constructor, its
 * parameters to types, and a boxed or bare type to a name again. The depth sinks by one with each
 * step into a parameter. Once it is used up, the constructor with the fewest needed objects is
 * taken, lists stay empty and optional objects are mostly left out, which keeps the nesting short.
 * Every choice draws from the one generator, random_.
 */
#include "test_objects.hpp"

#include <algorithm>
#include <array>
#include <cctype>
#include <vector>

#include "tl_codec.hpp"

namespace {

using constructors = std::vector<const tl::definition*>;

bool is_object(const tl::type& type)
{
    return type.what == tl::type::kind::boxed || type.what == tl::type::kind::bare;
}

// Those that end soonest come first.
const constructors& constructors_of(std::string_view type)
{
    // Built at the first call and kept. The lists hold pointers to the schema's own definitions,
    // not copies.
    static const auto all = [] {
        std::map<std::string, constructors> by_type;
        // Only what the current layer has; the first definition of a name is the published one.
        for (const auto& [id, each] : tl::telegram().all())
            if (!each.is_method && tl::telegram().find(each.name) == &each)
                by_type[each.result.name].push_back(&each);
        // Optional fields don't count, as they can be left out, nor do vectors, as they can be
        // empty.
        const auto needed_objects = [](const tl::definition* each) {
            return std::ranges::count_if(each->parameters, [](const tl::parameter& part) {
                return part.flags.empty() && is_object(part.content);
            });
        };
        // The first of each list is what make() falls back on when the depth is used up.
        for (auto& [name, list] : by_type)
            std::ranges::stable_sort(list, {}, needed_objects);
        return by_type;
    }();
    // An unknown type throws std::out_of_range.
    return all.at(std::string(type));
}

}  // namespace

// The first letter after the dot decides. Without a dot, find gives npos, and npos + 1 wraps to 0,
// the first letter of the name.
tl::value random_objects::make(std::string_view name, int depth)
{
    // "auth.Authorization" is a type, too.
    if (std::islower(static_cast<unsigned char>(name[name.find('.') + 1])) != 0)
        return make(*tl::telegram().find(name), depth);
    const constructors& list = constructors_of(name);
    return make(*list[depth > 0 ? below(static_cast<unsigned>(list.size())) : 0], depth);
}

tl::value random_objects::make(const tl::definition& definition, int depth)
{
    tl::object made(definition.name);
    // The key is the name of a flags field with a bit, as the same bit of another flags field is a
    // different flag.
    std::map<std::pair<std::string, unsigned>, bool> flags;
    for (const tl::parameter& part : definition.parameters) {
        if (part.content.what == tl::type::kind::flags)
            continue;
        if (!part.flags.empty()) {
            // Fields that share a bit are there together.
            const bool is_costly = is_object(part.content) || part.content.what == tl::type::kind::vector;
            // The first field with a bit decides for all that share it. If that one is cheap, a
            // costly field behind it can be made even at depth 0.
            const auto [flag, is_new] = flags.try_emplace({part.flags, part.bit}, false);
            if (is_new)
                flag->second = !(is_costly && depth <= 0) && below(2) == 0;
            if (!flag->second)
                continue;
        }
        // Needed fields are made at any depth, even below 0, where the choice of the first
        // constructor has to end the recursion.
        made.fields.push_back({part.name, make(part.content, depth - 1)});
    }
    return made;
}

tl::value random_objects::make(const tl::type& type, int depth)
{
    using kind = tl::type::kind;
    switch (type.what) {
        case kind::int32:
            // The shift leaves 31 bits, so the number is never negative.
            return static_cast<std::int32_t>(random_() >> 1);
        case kind::int64:
            return static_cast<std::int64_t>(std::uint64_t{random_()} << 32 | random_());
        case kind::fraction:
            return static_cast<double>(random_()) / 1000;
        case kind::int128:
            return std::string(16, 'i');
        case kind::int256:
            return std::string(32, 'i');
        case kind::text:
            return text();
        case kind::bytes:
            return bytes();
        case kind::presence:
            // A field of this kind gets here only after its flag was drawn as set.
            return true;
        case kind::truth:
            return below(2) == 0;
        case kind::boxed:
            return make(type.name, depth);
        case kind::vector:
        case kind::bare_vector: {
            tl::list items;
            // Up to three items, and none at depth 0 or less. They keep the list's depth; only
            // their own fields go deeper.
            for (unsigned left = depth > 0 ? below(4) : 0; left > 0; --left)
                items.push_back(make(type.element.front(), depth));
            return items;
        }
        default:
            throw tl::error("no random value of such a type");
    }
}

std::string random_objects::text()
{
    // Characters of several bytes, control bytes, a link, a lone bracket and a printf directive,
    // put together in any order.
    static constexpr std::array pieces{
        "a", "Grüße ", "\xF0\x9F\x98\x80", " ", "\n", "https://example.org/", "\x1C", "\x17", "%s", "\t", "€", "["};
    std::string made;
    for (unsigned left = below(12); left > 0; --left)
        made += pieces[below(pieces.size())];
    // One text in 40 or so gets a tail of up to 8999 letters.
    if (below(40) == 0)
        made += std::string(below(9000), 'x');
    return made;
}

// Each object has the number 666 in it, so it can be recognised should it turn up in a result.
const std::vector<std::string>& random_objects::usually_hidden()
{
    static const std::vector<std::string> objects{
        tl::encode(tl::parse("message(id: 1, peer_id: peerUser(user_id: 666), message: \"stranger\", date: 5)")),
        tl::encode(tl::parse("user(id: 666, first_name: \"stranger\")")),
        tl::encode(tl::parse("channel(id: 666, title: \"stranger\", photo: chatPhotoEmpty())")),
        tl::encode(tl::parse("updateReadHistoryOutbox(peer: peerUser(user_id: 666), max_id: 5)")),
    };
    return objects;
}

std::string random_objects::bytes()
{
    switch (below(3)) {
        case 0:
            // The list is public and may be replaced, but not by an empty one: below(0) would
            // divide by zero.
            return hidden[below(static_cast<unsigned>(hidden.size()))];
        case 1:
            return std::string(below(300), '\1');
        default:
            return std::string(below(9), 'b');
    }
}
