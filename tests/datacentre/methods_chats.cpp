// People, chats and messages.
#include <algorithm>
#include <cctype>
#include <functional>

#include "methods.hpp"
#include "objects.hpp"
#include "tl_codec.hpp"

namespace {

// A limit of 0 or less gives 1, 50 stays and 500 becomes 100. search_global() relies on a page
// having at least one entry.
std::int64_t page_size(const tl::value& call)
{
    constexpr std::int64_t largest_page = 100;
    return std::clamp<std::int64_t>(call["limit"].number(), 1, largest_page);
}

tl::value get_users(caller& who, const tl::value& call)
{
    view seen(who.all.people, who.user());
    tl::list users;
    // Ids that lead to nobody are passed over, so the answer can be shorter than the question.
    // get_full_user() refuses in that case instead.
    for (const tl::value& id : call["id"].items())
        if (const person* found = seen.person_of(id))
            users.push_back(seen.user(*found));
    return users;
}

tl::value get_full_user(caller& who, const tl::value& call)
{
    view seen(who.all.people, who.user());
    const person* const found = seen.person_of(call["id"]);
    if (found == nullptr)
        throw refusal{400, "USER_ID_INVALID"};
    tl::object full("userFull", {{"id", found->id},
                                 {"settings", tl::object("peerSettings")},
                                 {"notify_settings", tl::object("peerNotifySettings")}});
    if (!found->about.empty())
        full.set("about", found->about);
    return tl::object("users.userFull", {{"full_user", full}, {"users", tl::list{seen.user(*found)}}});
}

tl::value resolve_username(caller& who, const tl::value& call)
{
    const view seen(who.all.people, who.user());
    const std::string& name = call["username"].text();
    // Names are compared exactly, capitals included, and people come before chats. The test for an
    // empty name is needed because somebody without a username would otherwise match it.
    for (const person& one : who.all.people.people())
        if (one.username == name && !name.empty())
            return tl::object("contacts.resolvedPeer", {{"peer", tl::object("peerUser", {{"user_id", one.id}})},
                                                        {"users", tl::list{seen.user(one)}}});
    for (const chat& one : who.all.people.chats())
        if (one.username == name && !name.empty())
            return tl::object("contacts.resolvedPeer",
                              {{"peer", seen.peer(one)}, {"chats", tl::list{seen.chat_object(one)}}});
    throw refusal{400, name.empty() ? "USERNAME_INVALID" : "USERNAME_NOT_OCCUPIED"};
}

// The chats of somebody, the latest first.
std::vector<const chat*> chats_of(caller& who)
{
    // Chats without posts must stay out: the sort below and dialogs_of() take the last post of
    // each, and back() on an empty list is undefined.
    std::vector<const chat*> chats;
    for (const chat& where : who.all.people.chats())
        if (where.has(who.user().id) && !where.posts.empty())
            chats.push_back(&where);
    // Stable, so that chats whose last posts share a second keep the order that chats() has.
    std::stable_sort(chats.begin(), chats.end(),
                     [](const chat* a, const chat* b) { return a->posts.back().date > b->posts.back().date; });
    return chats;
}

// The chats with their latest messages and everybody in them.
tl::object dialogs_of(const view& seen, std::string name, const std::vector<const chat*>& chats)
{
    tl::list dialogs;
    tl::list messages;
    for (const chat* where : chats) {
        dialogs.push_back(seen.dialog(*where));
        messages.push_back(seen.message(*where, where->posts.back()));
    }
    return tl::object(std::move(name), {{"dialogs", dialogs},
                                        {"messages", messages},
                                        {"chats", seen.chats_in(chats)},
                                        {"users", seen.people_in(chats)}});
}

tl::value get_dialogs(caller& who, const tl::value& call)
{
    const view seen(who.all.people, who.user());
    // Nobody has archived anything yet.
    std::vector<const chat*> chats = call["folder_id"].number() == 0 ? chats_of(who) : std::vector<const chat*>();
    // Counted before the offset and the limit cut the list. With 250 chats and pages of 100, the
    // third page holds 50 and is still a dialogsSlice with a count of 250.
    const std::size_t count = chats.size();
    if (const std::int64_t date = call["offset_date"].number(); date != 0)
        std::erase_if(chats, [&](const chat* where) { return where->posts.back().date >= date; });
    // Taking the smaller number keeps resize() from growing the list, which would fill it with
    // null pointers that dialogs_of() follows.
    chats.resize(std::min(chats.size(), static_cast<std::size_t>(page_size(call))));

    tl::object result = dialogs_of(seen, "messages.dialogs", chats);
    if (chats.size() < count) {
        result.name = "messages.dialogsSlice";
        result.set("count", count);
    }
    return result;
}

tl::value state_of(caller& who)
{
    return tl::object("updates.state",
                      {{"pts", who.all.people.pts(who.user().id)}, {"date", who.all.now()}, {"seq", 1}});
}

tl::value get_peer_dialogs(caller& who, const tl::value& call)
{
    view seen(who.all.people, who.user());
    std::vector<const chat*> chats;
    // Chats without posts are left out here as well, for the sake of dialogs_of().
    for (const tl::value& peer : call["peers"].items())
        if (const chat& where = seen.chat_of(peer["peer"]); !where.posts.empty())
            chats.push_back(&where);
    tl::object result = dialogs_of(seen, "messages.peerDialogs", chats);
    result.set("state", state_of(who));
    return result;
}

// Nobody has pinned anything yet.
tl::value get_pinned_dialogs(caller& who, const tl::value&)
{
    return tl::object("messages.peerDialogs", {{"state", state_of(who)}});
}

// Without regard to the case of plain letters.
bool holds(std::string_view text, std::string_view words)
{
    // std::tolower is undefined for negative values other than EOF, and bytes above 127 are
    // negative where char is signed; hence unsigned char.
    const auto same = [](unsigned char one, unsigned char other) { return std::tolower(one) == std::tolower(other); };
    return std::search(text.begin(), text.end(), words.begin(), words.end(), same) != text.end();
}

// Files are found by their names too.
bool is_wanted(const post& one, const tl::value& call)
{
    // Filter and words must both fit. A filter other than the empty one and the one for documents
    // finds nothing, and a photo isn't a document though it has a file.
    const std::string& filter = call["filter"].name();
    const bool has_document = one.file != nullptr && !one.file->is_photo;
    const std::string& words = call["q"].text();
    // Nobody has pinned messages yet.
    return (filter.empty() || filter == "inputMessagesFilterEmpty" ||
            (filter == "inputMessagesFilterDocument" && has_document)) &&
           (holds(one.text, words) || (has_document && holds(one.file->name, words)));
}

// Newest first; of a search only what it finds.
std::vector<const post*> posts_of(const chat& where, const tl::value& call)
{
    // The pointers lead to the chat's own posts, not to copies, so the result is for use within
    // the call.
    std::vector<const post*> all;
    for (auto next = where.posts.rbegin(); next != where.posts.rend(); ++next)
        if (is_wanted(*next, call))
            all.push_back(&*next);
    return all;
}

// From the place that the call names.
std::vector<const post*> page_of(const std::vector<const post*>& all, const tl::value& call)
{
    // Finds where the page starts: the first post that is strictly older than the offsets, of
    // which 0 sets no bound. When there is none, first becomes size and the page begins behind the
    // last post.
    const auto is_before_offset = [&](const post* p) {
        const std::int64_t id = call["offset_id"].number();
        const std::int64_t date = call["offset_date"].number();
        return (id == 0 || p->id < id) && (date == 0 || p->date < date);
    };
    const auto size = static_cast<std::int64_t>(all.size());
    const std::int64_t first = std::find_if(all.begin(), all.end(), is_before_offset) - all.begin();
    // A negative add_offset reaches back to newer posts. With ids 10 to 1, an offset_id of 8, an
    // add_offset of -2 and a limit of 4, first is 3, begin 1 and end 5, which gives 9, 8, 7 and 6.
    const std::int64_t begin = first + call["add_offset"].number();
    const std::int64_t end = begin + page_size(call);
    // Clamped only after end was worked out, so the part of a page that lies before the newest
    // post is lost rather than moved: a begin of -3 and an end of 2 give two posts.
    std::vector<const post*> page(all.begin() + std::clamp<std::int64_t>(begin, 0, size),
                                  all.begin() + std::clamp<std::int64_t>(end, 0, size));
    const std::int64_t highest = call["max_id"].number();
    const std::int64_t lowest = call["min_id"].number();
    // Both bounds are exclusive, and they apply after the page was cut, so it may come out
    // shorter. The page of 9 to 6 with a max_id of 9 and a min_id of 6 keeps 8 and 7.
    std::erase_if(page, [&](const post* p) { return (highest != 0 && p->id >= highest) || p->id <= lowest; });
    return page;
}

tl::value get_history(caller& who, const tl::value& call)
{
    view seen(who.all.people, who.user());
    const chat& where = seen.chat_of(call["peer"]);
    // This function answers messages.search too. There the list holds just the hits, and so the
    // count further down is that of the hits.
    const std::vector<const post*> all = posts_of(where, call);
    const std::vector<const post*> page = page_of(all, call);
    tl::list messages;
    for (const post* one : page)
        messages.push_back(seen.message(where, *one));
    tl::object result(
        "messages.messages",
        {{"messages", messages}, {"chats", seen.chats_in({&where})}, {"users", seen.people_in({&where})}});
    // A channel's answer has a name of its own, and pts and a count even when it is complete.
    // Elsewhere a count comes only with a slice, when the page holds less than there is.
    if (where.is_channel()) {
        result.name = "messages.channelMessages";
        result.set("pts", who.all.people.pts(where.id));
    } else if (page.size() < all.size()) {
        result.name = "messages.messagesSlice";
    }
    if (result.name != "messages.messages")
        result.set("count", all.size());
    return result;
}

// The latest of all chats first. A page begins behind the message that the call names.
tl::value search_global(caller& who, const tl::value& call)
{
    struct hit {
        const chat* where;
        const post* what;
    };
    view seen(who.all.people, who.user());
    std::vector<hit> hits;
    for (const chat* where : chats_of(who))
        for (const post* what : posts_of(*where, call))
            hits.push_back({where, what});
    // Stable, so that posts of the same second keep the order in which the chats gave them, and
    // the next page can begin behind the right one.
    std::ranges::stable_sort(hits, std::greater(), [](const hit& each) { return each.what->date; });
    const std::size_t count = hits.size();
    if (const std::int64_t id = call["offset_id"].number(); id != 0) {
        const chat* const where = &seen.chat_of(call["offset_peer"]);
        // Chat and id are compared together, since hits in different chats may have the same id.
        const auto last =
            std::ranges::find_if(hits, [&](const hit& each) { return each.where == where && each.what->id == id; });
        // When the named message isn't among the hits, all of them go and the page is empty,
        // instead of starting over from the latest. The test also avoids stepping past end().
        hits.erase(hits.begin(), last == hits.end() ? last : last + 1);
    }
    // Settled before the cut, after which any page would look like the last one.
    const bool is_last_page = hits.size() <= static_cast<std::size_t>(page_size(call));
    if (!is_last_page)
        hits.resize(static_cast<std::size_t>(page_size(call)));

    std::vector<const chat*> chats;
    tl::list messages;
    for (const hit& each : hits) {
        messages.push_back(seen.message(*each.where, *each.what));
        // A chat with several hits is listed once.
        if (std::ranges::find(chats, each.where) == chats.end())
            chats.push_back(each.where);
    }
    tl::object result("messages.messages",
                      {{"messages", messages}, {"chats", seen.chats_in(chats)}, {"users", seen.people_in(chats)}});
    // Of 250 hits in pages of 100, the third page is still a slice, as 50 is below 250, but it
    // gets no next_rate because nothing follows.
    if (hits.size() < count) {
        result.name = "messages.messagesSlice";
        result.set("count", count);
    }
    // There is a last hit to take: more than a page were left, and a page has at least one.
    if (!is_last_page)
        result.set("next_rate", hits.back().what->date);
    return result;
}

tl::value get_contacts(caller& who, const tl::value&)
{
    const view seen(who.all.people, who.user());
    tl::list contacts;
    tl::list users;
    for (const person& one : who.all.people.people()) {
        if (&one == &who.user())
            continue;
        contacts.push_back(tl::object("contact", {{"user_id", one.id}, {"mutual", true}}));
        users.push_back(seen.user(one));
    }
    return tl::object("contacts.contacts", {{"contacts", contacts}, {"users", users}});
}

tl::value search_contacts(caller& who, const tl::value& call)
{
    const view seen(who.all.people, who.user());
    tl::list found;
    tl::list users;
    // The caller can find himself here, unlike in get_contacts(). Somebody whose first name and
    // username both match is listed once.
    for (const person& one : who.all.people.people())
        if (holds(one.first_name, call["q"].text()) || holds(one.username, call["q"].text())) {
            found.push_back(tl::object("peerUser", {{"user_id", one.id}}));
            users.push_back(seen.user(one));
        }
    return tl::object("contacts.found", {{"my_results", found}, {"users", users}});
}

std::int64_t characters_in(const std::string& text)
{
    // In UTF-8 every byte of a character after its first has the form 10xxxxxx, and those aren't
    // counted. An é is C3 A9: C3 counts, A9 doesn't, which makes one.
    return std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; });
}

tl::value send_message(caller& who, const tl::value& call)
{
    chat& where = view(who.all.people, who.user()).chat_of(call["peer"]);
    // Refused here because check_post() doesn't look for empty text.
    if (call["message"].text().empty())
        throw refusal{400, "MESSAGE_EMPTY"};
    // Refusals have to come before publish_for(), which puts the post into the chat.
    check_post(who, where, call);
    return publish_for(who, where, call);
}

constexpr method_entry entries[] = {
    {"contacts.getContacts", get_contacts},
    {"contacts.resolveUsername", resolve_username},
    {"contacts.search", search_contacts},
    {"messages.getDialogs", get_dialogs},
    {"messages.getHistory", get_history},
    {"messages.getPeerDialogs", get_peer_dialogs},
    {"messages.getPinnedDialogs", get_pinned_dialogs},
    {"messages.search", get_history},
    {"messages.searchGlobal", search_global},
    {"messages.sendMessage", send_message},
    {"users.getFullUser", get_full_user},
    {"users.getUsers", get_users},
};

}  // namespace

const method_table chat_methods = entries;

void check_post(caller& who, const chat& where, const tl::value& call)
{
    const person& user = who.user();
    // Counted in characters and not in bytes; exactly 4096 still pass.
    if (characters_in(call["message"].text()) > 4096)
        throw refusal{400, "MESSAGE_TOO_LONG"};
    // In a channel only the first member may write; in other chats every member may.
    if (!where.has(user.id) || (where.what == chat::kind::channel && where.members.front() != user.id))
        throw refusal{403, "CHAT_WRITE_FORBIDDEN"};
    const std::int64_t random_id = call["random_id"].number();
    if (random_id == 0)
        throw refusal{400, "RANDOM_ID_EMPTY"};
    // A random_id stands for one attempt at sending. The same one from the same person in this
    // chat is refused, so a repeated request doesn't post twice; other people and other chats may
    // use it again.
    for (const post& one : where.posts)
        if (one.from == user.id && one.random_id == random_id)
            throw refusal{500, "RANDOM_ID_DUPLICATE"};
}

tl::value publish_for(caller& who, chat& where, const tl::value& call, const stored_file* file)
{
    const person& user = who.user();
    const auto reply_to = static_cast<int>(call["reply_to"]["reply_to_msg_id"].number());
    const std::int64_t random_id = call["random_id"].number();
    // The fields go by position and must follow the order that post has. The answers below take id
    // and date from what comes back.
    const post& written = who.all.publish(
        where, {0, user.id, 0, call["message"].text(), reply_to, call["entities"], random_id, file}, &who.from);

    // The short answer leaves out the text, which the sender has himself. A post with a file or in
    // a channel takes the longer way through news().
    if (!where.is_channel() && file == nullptr)
        return tl::object("updateShortSentMessage", {{"out", true},
                                                     {"id", written.id},
                                                     {"pts", who.all.people.pts(user.id)},
                                                     {"pts_count", 1},
                                                     {"date", written.date},
                                                     {"entities", written.entities}});
    tl::value result = view(who.all.people, user).news(where, written);
    tl::list updates = result["updates"].items();
    // Put in front so that the client can match its random_id with the new id before it reads the
    // post itself. The list is a copy and has to be set again below.
    updates.insert(updates.begin(), tl::object("updateMessageID", {{"id", written.id}, {"random_id", random_id}}));
    result.get<tl::object>()->set("updates", updates);
    return result;
}
