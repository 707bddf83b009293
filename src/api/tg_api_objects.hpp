// Telegram's objects where they stand in answers and updates. Where each one ends is known from
// its published definition, so that what strangers write, into the data of a button for
// instance, is never taken for an object.
//
//   tg_api_visitor objects(answer, {tg_id::user, tg_id::channel});
//   for (tg_api_found found; objects.next(found);)
//       ...                                      // `found.in` stands at the constructor
#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <vector>

#include "tg_api_ids.hpp"
#include "tg_mtproto_answer.hpp"
#include "tg_mtproto_tl.hpp"

// The fields of an answer that has to be of one kind; any other is `invalid_data`.
//
//   return tg_read_answer(answer, tg_id::updates_state, state.pts, state.qts, state.date, state.seq);
template <class... values>
[[nodiscard]] tg_mtproto_tl_status tg_read_answer(const tg_mtproto_rpc_result& answer, std::uint32_t constructor,
                                                  values&&... value)
{
    tg_mtproto_tl_reader in{answer.body};
    return answer.result_constructor == constructor ? tg_mtproto_tl_read(in, value...)
                                                    : tg_mtproto_tl_status::invalid_data;
}

// Any object, whole; also a vector of objects. `invalid_data` for one that isn't known.
//
//   tg_mtproto_tl_read(in, flags, tg_tl_if(flags, 3, tg_tl_skip<tg_api_object>()), id)
struct tg_api_object {
    std::uint32_t constructor = 0;
    tg_bytes_in body;  // behind the constructor

    bool is(std::uint32_t wanted) const { return constructor == wanted; }
};
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_api_object& object);

// Whether the definitions know all that an answer holds. What is missing in any other one may be
// there at the service all the same.
[[nodiscard]] bool tg_is_whole(const tg_mtproto_rpc_result& answer);

struct tg_api_found {
    std::uint32_t constructor = 0;
    // At the constructor; ends with the object, or with the answer when the object's end isn't
    // known.
    tg_mtproto_tl_reader in;
};

// The way through an object and those inside of it.
class tg_api_path {
public:
    enum class step {
        object,     // one more, and the reader stands behind its constructor
        end,        // the reader stands behind the whole
        unknown,    // nobody knows what comes behind the last constructor
        cut_short,  // the data ends too soon
    };

    explicit tg_api_path(const tg_mtproto_tl_reader& from) : in(from) {}
    // Begins with an object whose constructor was read before; also with a vector of objects.
    [[nodiscard]] step begin(std::uint32_t constructor);
    [[nodiscard]] step next(std::uint32_t& constructor);
    // All the way. Never gives `object`.
    [[nodiscard]] step pass(std::uint32_t constructor);

    tg_mtproto_tl_reader in;

private:
    // What is begun: an object with its next field, or a vector with the items that are left.
    struct level {
        std::span<const std::uint16_t> fields;
        std::array<std::uint32_t, 2> flags{};
        std::uint32_t items = 0;
        bool has_text_items = false;
    };

    void go_down(const level& at);
    void go_up();
    [[nodiscard]] bool take_field(level& at, std::uint16_t field, bool& is_object);
    [[nodiscard]] step enter(std::uint32_t& constructor);

    // Nearly always there is room for all, and nothing is allocated. Strangers go deeper.
    std::array<level, 48> levels_;
    std::vector<level> deeper_;
    std::size_t depth_ = 0;
};

// Gives the wanted ones among the objects of an answer, those inside of others included, in
// their order, as far as the definitions go. The answer's own object isn't among them.
class tg_api_visitor {
public:
    tg_api_visitor(const tg_mtproto_rpc_result& answer, std::initializer_list<std::uint32_t> wanted);
    // An object that begins with its constructor, such as an update.
    tg_api_visitor(tg_bytes_in object, std::initializer_list<std::uint32_t> wanted);

    [[nodiscard]] bool next(tg_api_found& found);

private:
    void begin(std::uint32_t constructor, std::initializer_list<std::uint32_t> wanted);
    [[nodiscard]] bool is_wanted(std::uint32_t constructor) const;

    tg_api_path path_;
    tg_api_path::step state_ = tg_api_path::step::end;
    std::array<std::uint32_t, 12> wanted_{};
    std::size_t wanted_count_ = 0;
};
