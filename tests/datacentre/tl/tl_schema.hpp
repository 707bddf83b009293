// The definitions that say what can be written in TL, read from lines as they are published:
//
//   name#id field:type other:flags.3?type = Type;
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace tl {

struct type {
    enum class kind {
        int32,
        int64,
        int128,
        int256,
        fraction,
        text,
        bytes,
        flags,        // a word whose bits say which of the later fields are there
        presence,     // nothing but its bit in the flags
        truth,        // boolTrue or boolFalse
        boxed,        // a constructor of the named type
        bare,         // the named constructor's fields alone
        any,          // any constructor
        query,        // any method
        vector,       // with its own constructor
        bare_vector,  // without it
    };
    kind what = kind::any;
    std::string name;
    std::vector<type> element;  // of a vector
};

struct parameter {
    std::string name;
    type content;
    std::string flags;  // the word that says whether it is there; empty when it always is
    unsigned bit = 0;
};

struct definition {
    std::string name;
    std::uint32_t id = 0;
    std::vector<parameter> parameters;
    type result;
    bool is_method = false;
};

class schema {
public:
    // Methods stand behind a line "---functions---". Of two that have the same name, the
    // first can be found by it.
    void add(std::string_view table);

    const definition* find(std::uint32_t id) const;
    const definition* find(std::string_view name) const;
    const std::map<std::uint32_t, definition>& all() const { return by_id_; }

private:
    std::map<std::uint32_t, definition> by_id_;
    std::map<std::string, std::uint32_t, std::less<>> ids_;
};

// The definitions of the wire protocol, of the API as it is published (api.tl), and a few of
// older layers (api_older.tl); and all of them as one schema.
extern const std::string_view wire_table;
extern const std::string_view api_table;
extern const std::string_view older_table;
const schema& telegram();

}  // namespace tl
