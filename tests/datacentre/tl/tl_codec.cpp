#include "tl_codec.hpp"

#include <bit>
#include <cstdio>
#include <limits>
#include <map>

namespace tl {
namespace {

using kind = type::kind;

constexpr std::uint32_t true_id = 0x997275b5;
constexpr std::uint32_t false_id = 0xbc799737;

template <class number>
std::string little_endian(number value)
{
    std::string bytes;
    for (std::size_t i = 0; i < sizeof value; ++i)
        bytes += static_cast<char>(value >> (8 * i) & 0xFF);
    return bytes;
}

template <class number>
number from_little_endian(std::string_view bytes)
{
    number value = 0;
    for (std::size_t i = 0; i < sizeof value && i < bytes.size(); ++i)
        value |= static_cast<number>(static_cast<unsigned char>(bytes[i])) << (8 * i);
    return value;
}

const definition& definition_of(std::uint32_t id)
{
    if (const definition* found = telegram().find(id))
        return *found;
    char text[40];
    std::snprintf(text, sizeof text, "unknown constructor 0x%08lx", static_cast<unsigned long>(id));
    throw error(text);
}

const definition& definition_of(const std::string& name)
{
    if (const definition* found = telegram().find(name))
        return *found;
    throw error("unknown constructor " + name);
}

// Runs a piece of work on one field, and says where it was when it fails.
template <class action>
void at_field(const definition& whole, const parameter& part, const action& work)
{
    try {
        work();
    } catch (const error& failure) {
        throw error(whole.name + '.' + part.name + ": " + failure.what());
    }
}

// --- reading ---

class decoder {
public:
    explicit decoder(std::string_view& bytes) : bytes_(bytes) {}

    value read(const type& wanted)
    {
        switch (wanted.what) {
            case kind::int32:
                return static_cast<std::int32_t>(word());
            case kind::int64:
                return from_little_endian<std::uint64_t>(take(8));
            case kind::int128:
                return std::string(take(16));
            case kind::int256:
                return std::string(take(32));
            case kind::fraction:
                return fraction();
            case kind::text:
                return text();
            case kind::bytes:
                return byte_string();
            case kind::presence:
                return true;
            case kind::truth:
                return truth();
            case kind::bare:
                return fields(definition_of(wanted.name));
            case kind::vector:
                if (word() != vector_id)
                    throw error("not a vector");
                return items(wanted.element.front());
            case kind::bare_vector:
                return items(wanted.element.front());
            case kind::flags:
            case kind::boxed:
            case kind::any:
            case kind::query:
                break;
        }
        return boxed(wanted);
    }

private:
    std::string_view take(std::size_t length)
    {
        if (length > bytes_.size())
            throw error("the bytes end too early");
        const std::string_view taken = bytes_.substr(0, length);
        bytes_.remove_prefix(length);
        return taken;
    }

    std::uint32_t word() { return from_little_endian<std::uint32_t>(take(4)); }

    value fraction()
    {
        const auto bits = from_little_endian<std::uint64_t>(take(8));
        return std::bit_cast<double>(bits);
    }

    std::string byte_string()
    {
        std::size_t length = static_cast<unsigned char>(take(1).front());
        std::size_t header = 1;
        if (length >= 254) {
            if (length == 255)
                throw error("a string can't begin with 0xff");
            length = from_little_endian<std::uint32_t>(take(3));
            header = 4;
            if (length < 254)
                throw error("a short string in the long form");
        }
        std::string content(take(length));
        const std::string_view padding = take((4 - (header + length) % 4) % 4);
        if (padding.find_first_not_of('\0') != padding.npos)
            throw error("padding that isn't zero");
        return content;
    }

    std::string text()
    {
        std::string content = byte_string();
        if (!is_utf8(content))
            throw error("not UTF-8: x\"" + to_hex(content) + '"');
        return content;
    }

    bool truth()
    {
        const std::uint32_t id = word();
        if (id != true_id && id != false_id)
            throw error("neither boolTrue nor boolFalse");
        return id == true_id;
    }

    list items(const type& element)
    {
        list result;
        for (std::uint32_t count = word(); count > 0; --count)
            result.push_back(read(element));
        return result;
    }

    value boxed(const type& wanted)
    {
        const std::uint32_t id = word();
        const definition& found = definition_of(id);
        if (wanted.what == kind::boxed && (found.is_method || found.result.name != wanted.name))
            throw error(found.name + " isn't of the type " + wanted.name);
        if (wanted.what == kind::query && !found.is_method)
            throw error(found.name + " isn't a method");
        return fields(found);
    }

    object fields(const definition& whole)
    {
        object result(whole.name);
        std::map<std::string_view, std::uint32_t> flags;
        for (const parameter& part : whole.parameters) {
            at_field(whole, part, [&] {
                if (part.content.what == kind::flags) {
                    flags[part.name] = word();
                    check_flags(whole, part.name, flags[part.name]);
                } else if (part.flags.empty()) {
                    if (value content = read(part.content); !content.is_default())
                        result.fields.push_back({part.name, std::move(content)});
                } else if ((flags[part.flags] >> part.bit & 1) != 0) {
                    result.fields.push_back({part.name, read(part.content)});
                }
            });
        }
        return result;
    }

    static void check_flags(const definition& whole, std::string_view name, std::uint32_t flags)
    {
        for (const parameter& part : whole.parameters)
            if (part.flags == name)
                flags &= ~(1u << part.bit);
        if (flags != 0)
            throw error("flags without a meaning: " + std::to_string(flags));
    }

    std::string_view& bytes_;
};

// --- writing ---

template <class wanted>
wanted given(const value& what)
{
    if (what.is_absent())
        return wanted();
    if (const auto* found = what.get<wanted>())
        return *found;
    throw error("of another type: " + print(what));
}

class encoder {
public:
    std::string bytes;

    void write(const value& what, const type& wanted)
    {
        switch (wanted.what) {
            case kind::int32:
                return write_int(given<std::int64_t>(what));
            case kind::int64:
                bytes += encode_long(static_cast<std::uint64_t>(given<std::int64_t>(what)));
                return;
            case kind::int128:
                return write_raw(given<std::string>(what), 16);
            case kind::int256:
                return write_raw(given<std::string>(what), 32);
            case kind::fraction:
                return write_fraction(what);
            case kind::text:
            case kind::bytes:
                return write_bytes(given<std::string>(what));
            case kind::flags:
            case kind::presence:
                return;
            case kind::truth:
                bytes += encode_int(given<bool>(what) ? true_id : false_id);
                return;
            case kind::vector:
                bytes += encode_int(vector_id);
                [[fallthrough]];
            case kind::bare_vector:
                return write_items(given<list>(what), wanted.element.front());
            case kind::bare:
                return write_fields(what, definition_of(wanted.name));
            case kind::boxed:
            case kind::any:
            case kind::query:
                return write_boxed(what, wanted);
        }
    }

private:
    void write_int(std::int64_t number)
    {
        if (number < std::numeric_limits<std::int32_t>::min() || number > std::numeric_limits<std::uint32_t>::max())
            throw error("too large for an int: " + std::to_string(number));
        bytes += encode_int(static_cast<std::uint32_t>(number));
    }

    void write_fraction(const value& what)
    {
        const double number = what.holds<std::int64_t>() ? static_cast<double>(what.number()) : given<double>(what);
        bytes += little_endian(std::bit_cast<std::uint64_t>(number));
    }

    void write_raw(std::string content, std::size_t length)
    {
        if (content.size() > length)
            throw error("longer than " + std::to_string(length) + " bytes");
        content.resize(length);
        bytes += content;
    }

    void write_bytes(const std::string& content)
    {
        if (content.size() >= 1u << 24)
            throw error("longer than a string can be");
        const auto length = static_cast<std::uint32_t>(content.size());
        const std::size_t before = bytes.size();
        bytes += length < 254 ? std::string(1, static_cast<char>(length)) : encode_int(length << 8 | 254);
        bytes += content;
        bytes.append((4 - (bytes.size() - before) % 4) % 4, '\0');
    }

    void write_items(const list& items, const type& element)
    {
        bytes += encode_int(static_cast<std::uint32_t>(items.size()));
        for (const value& item : items)
            write(item, element);
    }

    void write_boxed(const value& what, const type& wanted)
    {
        if (what.holds<bool>())
            return write(what, {kind::truth, {}, {}});
        if (!what.holds<object>())
            throw error("an object of the type " + wanted.name + " is needed");
        const definition& whole = definition_of(what.name());
        if (wanted.what == kind::boxed && whole.result.name != wanted.name)
            throw error(whole.name + " isn't of the type " + wanted.name);
        bytes += encode_int(whole.id);
        write_fields(what, whole);
    }

    void write_fields(const value& what, const definition& whole)
    {
        check_names(what, whole);
        for (const parameter& part : whole.parameters) {
            at_field(whole, part, [&] {
                if (part.content.what == kind::flags)
                    bytes += encode_int(flags_of(what, whole, part.name));
                else if (part.flags.empty() || (flags_of(what, whole, part.flags) >> part.bit & 1) != 0)
                    write(what[part.name], part.content);
            });
        }
    }

    static void check_names(const value& what, const definition& whole)
    {
        if (what.is_absent())
            return;
        for (const field& f : what.get<object>()->fields) {
            bool known = false;
            for (const parameter& part : whole.parameters)
                known = known || (part.name == f.name && part.content.what != kind::flags);
            if (!known)
                throw error(whole.name + " has no field " + f.name);
        }
    }

    static bool is_there(const value& what, const parameter& part)
    {
        return part.content.what == kind::presence ? what[part.name].truth() : what.has(part.name);
    }

    // Fields can share a bit: when one is there, all of them are.
    static std::uint32_t flags_of(const value& what, const definition& whole, std::string_view name)
    {
        std::uint32_t flags = 0;
        for (const parameter& part : whole.parameters)
            if (part.flags == name && is_there(what, part))
                flags |= 1u << part.bit;
        return flags;
    }
};

const type& anything()
{
    static const type any{kind::any, "any type", {}};
    return any;
}

}  // namespace

value decode_next(std::string_view& bytes)
{
    return decoder(bytes).read(anything());
}

value decode(std::string_view bytes, const type& wanted)
{
    value result = decoder(bytes).read(wanted);
    if (!bytes.empty())
        throw error(std::to_string(bytes.size()) + " bytes are left over behind " + print(result));
    return result;
}

value decode(std::string_view bytes)
{
    return decode(bytes, anything());
}

std::string encode(const value& what, const type& wanted)
{
    encoder out;
    out.write(what, wanted);
    return std::move(out.bytes);
}

std::string encode(const value& what)
{
    return encode(what, anything());
}

std::string encode_int(std::uint32_t number)
{
    return little_endian(number);
}

std::string encode_long(std::uint64_t number)
{
    return little_endian(number);
}

std::uint32_t decode_int(std::string_view bytes)
{
    return from_little_endian<std::uint32_t>(bytes);
}

std::uint64_t decode_long(std::string_view bytes)
{
    return from_little_endian<std::uint64_t>(bytes);
}

}  // namespace tl
