// The list into which answers with messages are read. There is one for the whole program, since
// it takes some 700 KB: whoever needs it borrows it, and it goes back by itself.
//
//   const tg_lent_messages messages;
//   if (!messages)
//       return ...;                  // somebody else has it now: come again later
//   tg_mtproto_parse_message_text_list(answer, *messages)
//   for (const tg_message_record& message : messages->records())
#pragma once

#include "tg_message_list.hpp"

class tg_lent_messages {
public:
    tg_lent_messages();
    ~tg_lent_messages();
    tg_lent_messages(const tg_lent_messages&) = delete;
    tg_lent_messages& operator=(const tg_lent_messages&) = delete;

    explicit operator bool() const { return list_ != nullptr; }
    tg_message_text_list& operator*() const { return *list_; }
    tg_message_text_list* operator->() const { return list_; }

private:
    tg_message_text_list* list_;
};
