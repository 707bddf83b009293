#include "tg_lent_messages.hpp"

#include <utility>

namespace {

tg_message_text_list the_list;
bool is_lent = false;

}  // namespace

tg_lent_messages::tg_lent_messages() : list_(std::exchange(is_lent, true) ? nullptr : &the_list) {}

tg_lent_messages::~tg_lent_messages()
{
    if (list_ != nullptr)
        is_lent = false;
}
