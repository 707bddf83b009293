// What the data centre answers: a table from a method's name to the function that carries it
// out. To add a method, write its function and a line here.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "centre.hpp"
#include "objects.hpp"
#include "session.hpp"

// Answers a call with an rpc_error.
struct refusal {
    int code;
    std::string text;
};

struct caller {
    centre& all;
    session& from;
    std::uint64_t message_id = 0;

    authorization& key() const { return from.key(); }
    // Throws a refusal when nobody is logged in.
    person& user() const;
    view sees() const { return {all.people, user()}; }

    // To his other devices, whatever they have missed.
    void tell_own(const tl::value& update) const;
    // Writes into his log or that of a chat, tells everybody there, and gives him the same as an
    // answer.
    tl::value report(const telling& told) const;
    // All that a log of his has got since it had so many events.
    tl::value news_since(const logbook& log, std::size_t begin) const;
    tl::value report(chat& where, const telling& told) const;
};

using method = tl::value (*)(caller& who, const tl::value& call);
struct method_entry {
    std::string_view name;
    method run;
};
using method_table = std::span<const method_entry>;

extern const method_table login_methods;
extern const method_table people_methods;
extern const method_table dialog_methods;
extern const method_table history_methods;
extern const method_table reading_methods;
extern const method_table group_methods;
extern const method_table topic_methods;
extern const method_table file_methods;
extern const method_table service_methods;
extern const method_table update_methods;
extern const method_table writing_methods;
extern const method_table changing_methods;
extern const method_table scheduling_methods;
extern const method_table opinion_methods;
extern const method_table pin_methods;
extern const method_table contact_methods;
extern const method_table sticker_methods;
extern const method_table bot_methods;
extern const method_table thread_methods;

// Throws a refusal.
tl::value carry_out(caller& who, const tl::value& call);

// How many entries a page of a list has.
std::int64_t page_size(const tl::value& call);

// A page of these, as the call has it.
tl::value page_answer(const view& seen, const chat& where, const std::vector<const post*>& all, const tl::value& call);

// The chats of somebody, the latest first.
std::vector<chat*> chats_of(const view& seen, world& all);

// The messages below another one, or a topic. What stands below a channel's post is in a group.
struct thread {
    chat* where;
    int first;  // the id of the message that began it
    const post* of_channel = nullptr;
};
thread find_thread(const view& seen, const tl::value& call);
// By the id of a thread's or a topic's first message.
bool is_in(const chat& where, std::int64_t thread, const post& one);

// Who learns that his messages between two places of a chat were read.
std::set<person*> writers_between(const view& seen, const chat& where, std::size_t begin, std::size_t end);

// How far a call that changes an account's own log has brought it.
tl::value affected(caller& who, const char* name, int count);

// What the caller's account has gone through.
tl::object state_of(caller& who);

// Throws a refusal when this person can't write there.
void check_right(const person& writer, const chat& where, int thread = 0);
// The file, poll, place or link's preview that an InputMedia brings.
void take_media(caller& who, const tl::value& media, post& next);
std::shared_ptr<poll> take_poll(caller& who, const tl::value& media);
// Keeps them for later, in the order in which they came.
tl::value schedule(caller& who, chat& where, std::vector<post> posts, std::int32_t date);
tl::value edit_scheduled(caller& who, chat& where, const tl::value& call);
// Sends what is due by now.
void send_due(centre& all);
// Absent takes it away.
void set_draft(caller& who, chat& where, int topic, const tl::value& draft);
// Writes it, and tells the writer by which id.
tl::value write_post(caller& who, chat& where, post next);
// The same answer once more, when the caller has written this already; else absent.
tl::value sent_before(caller& who, chat& where, std::int64_t random_id);

// Bots answer what is written to them, and so do people who were told to.
void let_answer(centre& all, chat& where, const post& written);
