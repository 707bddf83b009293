// What somebody can name, and what he can read.
#include <algorithm>

#include "methods.hpp"
#include "objects.hpp"

// --- whom a call names ---

chat& view::chat_of(const tl::value& input) const
{
    const std::string& kind = input.name();
    // A user as a peer means this person's dialogue with him, provided that person_of lets him be
    // named.
    if (kind == "inputPeerSelf" || kind == "inputPeerUser" || kind == "inputPeerUserFromMessage")
        return all_.dialogue(who_, person_of(input));
    const bool is_channel = kind != "inputPeerChat";
    const std::int64_t id = input[is_channel ? "channel_id" : "chat_id"].number();
    chat* const found = all_.find_chat(is_channel, id);
    // A message that this person can find replaces the access hash. The chat it is in goes through
    // chat_of as well, so a refusal there ends this call too.
    const bool is_shown = input.has("msg_id") && find_post(chat_of(input["peer"]), input["msg_id"].number()) != nullptr;
    // Only channels need a hash; a basic group is named by its id alone, and membership is checked
    // below.
    if (found == nullptr || (is_channel && !is_shown && input["access_hash"].number() != access_hash_of(id)))
        throw refusal{400, is_channel ? "CHANNEL_INVALID" : "PEER_ID_INVALID"};
    // A channel's readers can read its comments, and who has left a basic group what he read there.
    const bool is_open = !found->banned.contains(&who_) &&
                         (!found->username.empty() || (found->linked != nullptr && found->linked->has(who_)) ||
                          (!is_channel && newest_of(*found) != nullptr));
    // Somebody who is banned never gets in by the open ways, whatever the chat's username or
    // linked chat.
    if (!found->has(who_) && !is_open)
        throw refusal{is_channel ? 406 : 400, is_channel ? "CHANNEL_PRIVATE" : "PEER_ID_INVALID"};
    return *found;
}

person& view::person_of(const tl::value& input) const
{
    if (input.name() == "inputUserSelf" || input.name() == "inputPeerSelf")
        return who_;
    const std::int64_t id = input["user_id"].number();
    person* const found = all_.find_person(id);
    // He himself needs no hash.
    bool is_known = found == &who_ || input["access_hash"].number() == access_hash_of(id);
    // Whose hash isn't known can be named by a message that has to do with him.
    if (input.has("msg_id")) {
        const chat& where = chat_of(input["peer"]);
        names found_there;
        find_names(message(where, post_of(where, input["msg_id"].number())), found_there);
        // Replaces the answer from above: once a message is given, the hash no longer counts, and
        // the user has to be among the names that the message brings along.
        is_known = found_there.users.contains(id);
    }
    if (found == nullptr || !is_known)
        throw refusal{400, input.name().starts_with("inputPeer") ? "PEER_ID_INVALID" : "USER_ID_INVALID"};
    return *found;
}

const stored_file* view::photo_of(const tl::value& input) const
{
    const std::int64_t id = input["user_id"].number();
    if (id == 0)
        return input.name() == "inputPeerSelf" ? who_.photo : chat_of(input).photo;
    // This hash opens the photo and nothing else. Without it the usual rules of person_of apply,
    // with their refusals.
    if (const person* const one = all_.find_person(id);
        one != nullptr && input["access_hash"].number() == picture_hash_of(id))
        return one->photo;
    return person_of(input).photo;
}

post& view::post_of(const chat& where, std::int64_t id, const char* refused) const
{
    post* const found = find_post(where, id);
    if (found == nullptr)
        throw refusal{400, refused};
    return *found;
}

// --- what this person can read ---

post* view::find_post(const chat& where, std::int64_t id) const
{
    const auto& messages = log_of(where).messages;
    // One log can hold messages of several chats, so an id that is found there must also belong to
    // this chat.
    const auto found = messages.find(static_cast<int>(id));
    return found == messages.end() || found->second.where != &where ? nullptr : found->second.what;
}

message_number view::number_of(const chat& where, const post& what) const
{
    // A post has a number for each log it is in, so the same post can have different ids for
    // different readers. One that isn't in this log gets an empty number.
    const auto found = what.numbers.find(&log_of(where));
    return found == what.numbers.end() ? message_number{} : found->second;
}

bool view::can_read(const chat& where, const post& what) const
{
    // Relies on no log having a message under the id of an empty message_number.
    return log_of(where).messages.contains(number_of(where, what).id);
}

std::vector<const post*> view::posts_of(const chat& where) const
{
    std::vector<const post*> posts;
    // Goes from the back, so the newest come first. The pointers lead to the chat's own posts.
    for (auto next = where.posts.rbegin(); next != where.posts.rend(); ++next)
        if (can_read(where, *next))
            posts.push_back(&*next);
    return posts;
}

const post* view::newest_of(const chat& where) const
{
    const auto found =
        std::find_if(where.posts.rbegin(), where.posts.rend(), [&](const post& p) { return can_read(where, p); });
    return found == where.posts.rend() ? nullptr : &*found;
}

bool view::is_unread(const chat& where, const post& what) const
{
    const membership& own = where.of(who_);
    // The further of two marks counts, the chat's and the topic's: with 5 and 8, a post at place 7
    // is read and one at 9 is not. His own posts are never unread.
    return what.place > std::max(own.read, own.in(where.topic_of(what)).read) && what.from != &who_ &&
           can_read(where, what);
}

int view::unread_in(const chat& where) const
{
    return static_cast<int>(std::ranges::count_if(where.posts, [&](const post& p) { return is_unread(where, p); }));
}

bool view::is_called_by(const post& what) const
{
    return what.mentioned.contains(&who_) && !what.heard_by.contains(&who_);
}

std::size_t view::place_of(const chat& where, std::int64_t id) const
{
    // Finds the newest readable post that isn't above the id, so the id itself needn't exist. With
    // readable ids 3, 5 and 9, asking for 7 gives the place of 5, 0 gives that of 9, and 2 gives 0
    // for none.
    const auto found = std::find_if(where.posts.rbegin(), where.posts.rend(), [&](const post& p) {
        return can_read(where, p) && (id == 0 || number_of(where, p).id <= id);
    });
    return found == where.posts.rend() ? 0 : found->place;
}

int view::id_at(const chat& where, std::size_t place) const
{
    // Places count from one, so the post at a place has the index below it, and the place must not
    // exceed the number of posts. If the posts at 4 and 3 can't be read, place 4 gives the id of
    // the one at 2; 0 means that nothing readable is left.
    while (place > 0 && !can_read(where, where.posts[place - 1]))
        --place;
    return place == 0 ? 0 : number_of(where, where.posts[place - 1]).id;
}
