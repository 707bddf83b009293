// Objects that the service could send by its published schema, made at random: any constructor,
// any flags, nested. Bytes from strangers hold whole messages and users at times.
#pragma once

#include <map>
#include <random>
#include <string>
#include <string_view>
#include <vector>

#include "tl_schema.hpp"
#include "tl_value.hpp"

class random_objects {
public:
    explicit random_objects(unsigned seed) : random_(seed) {}

    // Of a type ("Message") or, with a small first letter, of one constructor ("message").
    tl::value make(std::string_view name, int depth = 3);
    unsigned below(unsigned limit) { return static_cast<unsigned>(random_() % limit); }

    // What strangers put into their bytes.
    std::vector<std::string> hidden = usually_hidden();

private:
    tl::value make(const tl::definition& definition, int depth);
    tl::value make(const tl::type& type, int depth);
    std::string text();
    std::string bytes();
    static const std::vector<std::string>& usually_hidden();

    std::mt19937 random_;
};
