#include "tg_api_objects.hpp"

#include <algorithm>

#include "tg_api_definitions.hpp"

namespace {

using status = tg_mtproto_tl_status;

// --- the table, made of the published definitions ---

// What a field takes of the data. `flags` and `flags2` are words that later fields look at.
enum class kind : std::uint8_t { word, long_word, text, object, flags, flags2, nothing };

// A field in 16 bits, since there are some three thousand.
struct field {
    kind what = kind::word;
    bool is_vector = false;
    // Only there when a bit of the flags, or of the second ones, is set.
    bool is_optional = false;
    bool in_flags2 = false;
    std::uint8_t bit = 0;

    constexpr field() = default;
    constexpr explicit field(std::uint16_t packed)
        : what(static_cast<kind>(packed & 7)),
          is_vector((packed & 8) != 0),
          is_optional((packed & 16) != 0),
          in_flags2((packed & 32) != 0),
          bit(static_cast<std::uint8_t>(packed >> 6))
    {
    }
    constexpr std::uint16_t packed() const
    {
        return static_cast<std::uint16_t>(static_cast<unsigned>(what) | (is_vector ? 8U : 0U) |
                                          (is_optional ? 16U : 0U) | (in_flags2 ? 32U : 0U) | unsigned{bit} << 6);
    }
};

struct definition {
    std::uint32_t constructor = 0;
    std::uint16_t first = 0;
    std::uint16_t count = 0;
};

// In the order of the constructors.
template <std::size_t definitions, std::size_t fields>
struct schema {
    std::array<definition, definitions> known{};
    std::array<std::uint16_t, fields> field_list{};
    std::size_t known_count = 0;
    std::size_t field_count = 0;
};

// Words are compared by a hash, and the text is read once: the compiler is slow at both.
constexpr std::uint32_t extended(std::uint32_t hash, char letter)
{
    return (hash ^ static_cast<std::uint8_t>(letter)) * 16777619U;
}
consteval std::uint32_t hash_of(std::string_view text)
{
    std::uint32_t hash = 0;
    for (const char letter : text)
        hash = extended(hash, letter);
    return hash;
}

// Of "flags2.14?Vector<long>" the first one is "flags2.14".
struct word {
    std::uint32_t hash = 0;
    std::uint32_t stem = 0;  // the hash before the dot
    std::uint8_t number = 0;
    char end = '\0';
};

constexpr word take_word(const char*& at)
{
    word result;
    for (;; ++at) {
        const char letter = *at;
        if (letter == ' ' || letter == ':' || letter == '#' || letter == '?' || letter == '<' || letter == '>') {
            result.end = *at++;
            return result;
        }
        if (letter == '.') {
            result.stem = result.hash;
            result.number = 0;
        } else {
            result.number = static_cast<std::uint8_t>(result.number * 10 + (letter - '0'));
        }
        result.hash = extended(result.hash, letter);
    }
}

constexpr kind kind_of(std::uint32_t type)
{
    switch (type) {
        case hash_of("int"):
        case hash_of("Bool"):
            return kind::word;
        case hash_of("long"):
        case hash_of("double"):
            return kind::long_word;
        case hash_of("string"):
        case hash_of("bytes"):
            return kind::text;
        case hash_of("true"):
            return kind::nothing;
        case hash_of("int128"):
        case hash_of("int256"):
            throw "a type that no answer had until now";
        default:
            return kind::object;
    }
}

constexpr std::uint32_t take_constructor(const char*& at)
{
    std::uint32_t value = 0;
    for (; *at != ' '; ++at)
        value = value << 4 | static_cast<std::uint32_t>(*at <= '9' ? *at - '0' : *at - 'a' + 10);
    ++at;
    return value;
}

// "name:type", with the blank behind it.
constexpr field take_field(const char*& at)
{
    field result;
    const word name = take_word(at);
    if (*at == '#') {
        at += 2;
        result.what = name.hash == hash_of("flags") ? kind::flags : kind::flags2;
        return result;
    }
    word type = take_word(at);
    if (type.end == '?') {
        result.is_optional = true;
        result.in_flags2 = type.stem == hash_of("flags2");
        result.bit = type.number;
        type = take_word(at);
    }
    if (type.end == '<') {
        result.is_vector = true;
        type = take_word(at);
        ++at;
    }
    result.what = kind_of(type.hash);
    return result;
}

// Reads "name#id field:type ... = Type;" line by line.
consteval auto read_schema(std::string_view text)
{
    schema<1200, 4000> result;
    const char* at = text.data() + 1;
    while (at != text.data() + text.size()) {
        take_word(at);
        definition& one = result.known[result.known_count++];
        one.constructor = take_constructor(at);
        one.first = static_cast<std::uint16_t>(result.field_count);
        while (*at != '=')
            if (const field each = take_field(at); each.what != kind::nothing)
                result.field_list[result.field_count++] = each.packed();
        one.count = static_cast<std::uint16_t>(result.field_count - one.first);
        while (*at++ != '\n') {
        }
    }
    std::sort(result.known.begin(), result.known.begin() + result.known_count,
              [](const definition& x, const definition& y) { return x.constructor < y.constructor; });
    return result;
}

constexpr auto read = read_schema(tg_api_definitions);

// The same without the room that was left.
constexpr auto table = [] {
    schema<read.known_count, read.field_count> result;
    std::copy_n(read.known.begin(), read.known_count, result.known.begin());
    std::copy_n(read.field_list.begin(), read.field_count, result.field_list.begin());
    return result;
}();

const definition* find(std::uint32_t constructor)
{
    const auto* const found =
        std::lower_bound(table.known.begin(), table.known.end(), constructor,
                         [](const definition& each, std::uint32_t wanted) { return each.constructor < wanted; });
    return found != table.known.end() && found->constructor == constructor ? found : nullptr;
}

[[nodiscard]] bool skip_words(tg_mtproto_tl_reader& in, std::uint32_t count, std::uint32_t size)
{
    tg_bytes_in unwanted;
    return count <= in.rest().size() / size && tg_mtproto_tl_read_raw(in, count * size, unwanted) == status::ok;
}

}  // namespace

tg_api_path::step tg_api_path::begin(std::uint32_t constructor)
{
    if (constructor == tg_tl_vector) {
        level at;
        if (tg_mtproto_tl_read(in, at.items) != status::ok)
            return step::cut_short;
        go_down(at);
        return step::object;
    }
    const definition* const known = find(constructor);
    if (known == nullptr)
        return step::unknown;
    go_down({std::span(table.field_list).subspan(known->first, known->count)});
    return step::object;
}

void tg_api_path::go_down(const level& at)
{
    if (depth_ < levels_.size())
        levels_[depth_] = at;
    else
        deeper_.push_back(at);
    ++depth_;
}

void tg_api_path::go_up()
{
    if (!deeper_.empty())
        deeper_.pop_back();
    --depth_;
}

tg_api_path::step tg_api_path::next(std::uint32_t& constructor)
{
    while (depth_ > 0) {
        level& at = deeper_.empty() ? levels_[depth_ - 1] : deeper_.back();
        if (at.items > 0) {
            --at.items;
            if (!at.has_text_items)
                return enter(constructor);
            if (tg_mtproto_tl_read(in, tg_tl_skip<tg_bytes_in>()) != status::ok)
                return step::cut_short;
        } else if (at.fields.empty()) {
            go_up();
        } else {
            const std::uint16_t packed = at.fields.front();
            at.fields = at.fields.subspan(1);
            bool is_object = false;
            if (!take_field(at, packed, is_object))
                return step::cut_short;
            if (is_object)
                return enter(constructor);
        }
    }
    return step::end;
}

tg_api_path::step tg_api_path::pass(std::uint32_t constructor)
{
    step at = begin(constructor);
    while (at == step::object)
        at = next(constructor);
    return at;
}

tg_api_path::step tg_api_path::enter(std::uint32_t& constructor)
{
    return tg_mtproto_tl_read(in, constructor) == status::ok ? begin(constructor) : step::cut_short;
}

// Reads a field, or the head of a vector whose items come next. An object is left to be entered.
bool tg_api_path::take_field(level& at, std::uint16_t packed, bool& is_object)
{
    const field each(packed);
    if (each.is_optional && !tg_tl_has(at.flags[each.in_flags2 ? 1 : 0], each.bit))
        return true;
    std::uint32_t count = 1;
    if (each.is_vector && tg_mtproto_tl_read_count(in, count) != status::ok)
        return false;
    switch (each.what) {
        case kind::word:
            return skip_words(in, count, 4);
        case kind::long_word:
            return skip_words(in, count, 8);
        case kind::flags:
        case kind::flags2:
            return tg_mtproto_tl_read(in, at.flags[each.what == kind::flags ? 0 : 1]) == status::ok;
        case kind::text:
            at.items = count;
            at.has_text_items = true;
            return true;
        case kind::object:
            at.items = each.is_vector ? count : 0;
            at.has_text_items = false;
            is_object = !each.is_vector;
            return true;
        case kind::nothing:
            break;
    }
    return false;
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_api_object& object)
{
    tg_api_path path(in);
    std::uint32_t constructor = 0;
    if (tg_mtproto_tl_read(path.in, constructor) != status::ok)
        return status::truncated;
    const std::uint32_t begin = path.in.position;
    const tg_api_path::step step = path.pass(constructor);
    if (step != tg_api_path::step::end)
        return step == tg_api_path::step::cut_short ? status::truncated : status::invalid_data;
    object = {constructor, in.data.subspan(begin, path.in.position - begin)};
    in.position = path.in.position;
    return status::ok;
}

bool tg_is_whole(const tg_mtproto_rpc_result& answer)
{
    return tg_api_path({answer.body}).pass(answer.result_constructor) == tg_api_path::step::end;
}

tg_api_visitor::tg_api_visitor(const tg_mtproto_rpc_result& answer, std::initializer_list<std::uint32_t> wanted)
    : path_({answer.body})
{
    begin(answer.result_constructor, wanted);
}

tg_api_visitor::tg_api_visitor(tg_bytes_in object, std::initializer_list<std::uint32_t> wanted) : path_({object})
{
    std::uint32_t constructor = 0;
    if (tg_mtproto_tl_read(path_.in, constructor) == status::ok)
        begin(constructor, wanted);
}

void tg_api_visitor::begin(std::uint32_t constructor, std::initializer_list<std::uint32_t> wanted)
{
    for (const std::uint32_t each : wanted)
        wanted_.at(wanted_count_++) = each;
    state_ = path_.begin(constructor);
}

bool tg_api_visitor::is_wanted(std::uint32_t constructor) const
{
    const auto end = wanted_.begin() + static_cast<std::ptrdiff_t>(wanted_count_);
    return std::find(wanted_.begin(), end, constructor) != end;
}

bool tg_api_visitor::next(tg_api_found& found)
{
    while (state_ == tg_api_path::step::object) {
        state_ = path_.next(found.constructor);
        if (state_ != tg_api_path::step::object || !is_wanted(found.constructor))
            continue;
        found.in = {path_.in.data, path_.in.position - 4};
        tg_mtproto_tl_reader behind = found.in;
        if (tg_mtproto_tl_read(behind, tg_tl_skip<tg_api_object>()) == status::ok)
            found.in.data = found.in.data.first(behind.position);
        return true;
    }
    return false;
}
