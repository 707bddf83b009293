// How the world looks on the wire, to the person who looks.
#pragma once

#include "tl_value.hpp"
#include "world.hpp"

// The users and chats that stand anywhere in an object.
struct names {
    std::set<std::int64_t> users = {};
    std::set<std::int64_t> groups = {};
    std::set<std::int64_t> channels = {};
};
void find_names(const tl::value& what, names& found);

tl::object peer_user(const person& who);

// A stranger's hash, which is good for his picture alone.
std::int64_t picture_hash_of(std::int64_t id);

class view {
public:
    view(world& all, person& who) : all_(all), who_(who) {}

    person& who() const { return who_; }

    // --- whom a call names; each throws a refusal when it isn't there for this person ---

    // By an InputPeer or an InputChannel.
    chat& chat_of(const tl::value& input) const;
    // By an InputUser or an InputPeer.
    person& person_of(const tl::value& input) const;
    // The profile photo of an InputPeer, or null. It's there for strangers, too.
    const stored_file* photo_of(const tl::value& input) const;
    // A message that this person can read.
    post& post_of(const chat& where, std::int64_t id, const char* refused = "MESSAGE_ID_INVALID") const;

    // --- what this person can read ---

    const logbook& log_of(const chat& where) const { return where.is_channel() ? where.log : who_.log; }
    // Null when there is none, or none any more.
    post* find_post(const chat& where, std::int64_t id) const;
    // 0 where it never was.
    message_number number_of(const chat& where, const post& what) const;
    bool can_read(const chat& where, const post& what) const;
    // Newest first.
    std::vector<const post*> posts_of(const chat& where) const;
    const post* newest_of(const chat& where) const;
    bool is_unread(const chat& where, const post& what) const;
    int unread_in(const chat& where) const;
    // Mentioned there, and hasn't heard of it.
    bool is_called_by(const post& what) const;
    // The newest post up to an id, by its place; 0 for the id stands for the newest of all.
    std::size_t place_of(const chat& where, std::int64_t id) const;
    // The id of the newest post up to this place.
    int id_at(const chat& where, std::size_t place) const;

    // --- objects ---

    tl::value user(const person& other) const;
    tl::value peer(const chat& where) const;
    // By which this person names it in a call.
    tl::value input_peer(const chat& where) const;
    tl::value chat_object(const chat& where) const;
    // A message's photo or document.
    tl::value media(const stored_file& file) const;
    tl::value message(const chat& where, const post& what) const;
    // Absent when there are none.
    tl::value reactions(const chat& where, const post& what) const;
    tl::value poll_results(const poll& what) const;
    tl::value dialog(const chat& where) const;

    // --- whole answers ---

    // With all users and chats that it mentions.
    tl::object with_names(tl::object answer) const;
    // With the numbers of its event; absent when there is nothing left to tell.
    tl::value update(const event& what) const;
    // What a client gets without having asked. A plain message has a form of its own.
    tl::value news(tl::list updates, std::int32_t date, int seq = 0) const;

    // Not a stranger.
    bool knows(const person& other) const;

private:
    tl::value stranger(const person& other) const;
    tl::value reply_header(const chat& where, const post& what) const;
    tl::value forward_header(const chat& where, const post& what) const;
    tl::value replies(const chat& where, const post& what) const;
    tl::value content(const post& what) const;

    world& all_;
    person& who_;
};

// What those hear who read a chat's log.
telling new_message(chat& where, const post& what);
telling edited_message(chat& where, const post& what);
// Somebody's own: into which folder his chats went.
telling moved_to_folders(std::vector<chat*> chats);
