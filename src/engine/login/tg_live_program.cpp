/*
 * Marks this program as live by holding one of four turn files, and finds others by testing which
 * of those turns are taken. The text file beside a turn holds the name of its owner's port. A port
 * can be set only while a tg_live_program holds a place, since own says which file to write.
 */
#include "tg_live_program.hpp"

#include <array>

bool (*tg_show_other_program)(const tg_port_name& port) = nullptr;

namespace {

// One for each program that lives at the same time. A fifth one still sees the others.
struct place {
    const char* turn;
    const char* port;  // holds its name
};
constexpr std::array places{place{"data/telegram-live1.turn", "data/telegram-live1.txt"},
                            place{"data/telegram-live2.turn", "data/telegram-live2.txt"},
                            place{"data/telegram-live3.turn", "data/telegram-live3.txt"},
                            place{"data/telegram-live4.turn", "data/telegram-live4.txt"}};

const place* own = nullptr;

tg_port_name port_at(const place& other)
{
    tg_port_name name;
    (void)tg_file_read_text(other.port, name);
    return name;
}

}  // namespace

tg_live_program::tg_live_program()
{
    tg_file_make_data_drawer();
    for (const place& each : places) {
        if (!turn_.emplace(each.turn).is_taken()) {
            own = &each;
            // That of a program that was killed there.
            tg_file_remove(each.port);
            return;
        }
    }
    turn_.reset();
}

tg_live_program::~tg_live_program()
{
    // The port file goes while the turn is still held, as turn_ is destroyed after this body.
    // Otherwise the file removed could be the next owner's.
    tg_live_program_set_port({});
    own = nullptr;
}

void tg_live_program_set_port(std::string_view name)
{
    if (own == nullptr)
        return;
    if (name.empty())
        tg_file_remove(own->port);
    else
        (void)tg_file_write_text(own->port, name);
}

std::optional<tg_port_name> tg_other_live_program()
{
    std::optional<tg_port_name> found;
    for (const place& each : places) {
        if (&each == own || !tg_file_turn(each.turn).is_taken())
            continue;
        // A named port ends the search; a nameless one is kept in case no named one follows.
        found = port_at(each);
        if (!found->empty())
            break;
    }
    return found;
}
