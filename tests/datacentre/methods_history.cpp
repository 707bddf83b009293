// What was written, page by page.
#include <algorithm>
#include <functional>

#include "methods.hpp"
#include "text.hpp"

namespace {

// Files are found by their names too.
bool is_wanted(const view& seen, const chat& where, const post& one, const tl::value& call)
{
    // The filter is recognised by its constructor's name. A call without one takes everything,
    // while a filter not listed below finds nothing.
    const std::string& filter = call["filter"].name();
    const bool has_document = one.file != nullptr && !one.file->is_photo;
    const std::string& words = call["q"].text();
    const bool is_pinned = one.pinned_in.contains(&seen.log_of(where));
    // Filter, topic and words must all agree. Searching for "report" among documents finds a file
    // named report.pdf without any text, but not a photo with that caption, since photos don't
    // count as documents.
    return (filter.empty() || filter == "inputMessagesFilterEmpty" ||
            (filter == "inputMessagesFilterPinned" && is_pinned) ||
            (filter == "inputMessagesFilterDocument" && has_document)) &&
           (!call.has("top_msg_id") || is_in(where, call["top_msg_id"].number(), one)) &&
           (holds(one.text, words) || (has_document && holds(one.file->name, words)));
}

// Newest first; of a search only what it finds.
std::vector<const post*> posts_of(const view& seen, const chat& where, const tl::value& call)
{
    std::vector<const post*> all = seen.posts_of(where);
    std::erase_if(all, [&](const post* p) { return !is_wanted(seen, where, *p, call); });
    return all;
}

// From the place that the call names.
std::vector<const post*> page_of(const view& seen, const chat& where, const std::vector<const post*>& all,
                                 const tl::value& call)
{
    // The id of a post depends on who looks, so it is asked from the view and not read from the
    // post.
    const auto id_of = [&](const post* p) { return seen.number_of(where, *p).id; };
    // Zero means that the offset isn't set. Both comparisons are strict, so the message named by
    // the offset isn't part of what follows it.
    const auto is_before_offset = [&](const post* p) {
        const std::int64_t id = call["offset_id"].number();
        const std::int64_t date = call["offset_date"].number();
        return (id == 0 || id_of(p) < id) && (date == 0 || p->date < date);
    };
    const auto size = static_cast<std::int64_t>(all.size());
    const std::int64_t first = std::find_if(all.begin(), all.end(), is_before_offset) - all.begin();
    // A negative add_offset reaches back to newer posts. With ids 10 down to 1, offset_id 6,
    // add_offset -3 and a page of 4, first is 5, begin is 2 and end is 6, which gives 8, 7, 6 and
    // 5.
    const std::int64_t begin = first + call["add_offset"].number();
    const std::int64_t end = begin + page_size(call);
    // Each end is clamped by itself, so a page that sticks out becomes shorter instead of moving:
    // from -2 to 2 leaves the two newest posts. The numbers are signed to allow this.
    std::vector<const post*> page(all.begin() + std::clamp<std::int64_t>(begin, 0, size),
                                  all.begin() + std::clamp<std::int64_t>(end, 0, size));
    const std::int64_t highest = call["max_id"].number();
    const std::int64_t lowest = call["min_id"].number();
    // Both bounds are exclusive and are applied after the page is cut, so they can only shorten
    // it. From 8, 7, 6, 5 with max_id 8 and min_id 5, 7 and 6 remain.
    std::erase_if(page, [&](const post* p) { return (highest != 0 && id_of(p) >= highest) || id_of(p) <= lowest; });
    return page;
}

// Also of a search.
tl::value get_history(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const chat& where = seen.chat_of(call["peer"]);
    return page_answer(seen, where, posts_of(seen, where, call), call);
}

tl::value get_unread_mentions(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const chat& where = seen.chat_of(call["peer"]);
    std::vector<const post*> all = posts_of(seen, where, call);
    // Done before the paging, so that offsets and the total speak of mentions alone.
    std::erase_if(all, [&](const post* p) { return !seen.is_called_by(*p); });
    return page_answer(seen, where, all, call);
}

// Those that are gone leave an empty place.
tl::value get_messages(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const chat* const channel = call.has("channel") ? &seen.chat_of(call["channel"]) : nullptr;
    // A channel numbers its messages in a log of its own; all other ids belong to the caller's
    // log, which spans his chats. That is why each entry there also says where its message stands.
    const auto& known = channel != nullptr ? channel->log.messages : who.user().log.messages;
    tl::list messages;
    for (const tl::value& each : call["id"].items())
        if (const auto found = known.find(static_cast<int>(each["id"].number())); found != known.end())
            messages.push_back(seen.message(*found->second.where, *found->second.what));
        else
            messages.push_back(tl::object("messageEmpty", {{"id", each["id"]}}));
    tl::object result("messages.messages", {{"messages", messages}});
    if (channel != nullptr) {
        result.name = "messages.channelMessages";
        result.set("pts", channel->log.pts);
        result.set("count", messages.size());
    }
    return seen.with_names(result);
}

tl::value get_messages_views(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const chat& where = seen.chat_of(call["peer"]);
    tl::list views;
    for (const tl::value& id : call["id"].items()) {
        // A missing post gets 0 views instead of being skipped, so the answers stay in step with
        // the ids. The increment comes first and is already part of the number returned.
        post* const found = seen.find_post(where, id.number());
        if (found != nullptr && call["increment"].truth())
            ++found->views;
        views.push_back(tl::object("messageViews", {{"views", found == nullptr ? 0 : found->views}}));
    }
    return tl::object("messages.messageViews", {{"views", views}});
}

// The latest of all chats first. A page begins behind the message that the call names, with its rate.
tl::value search_global(caller& who, const tl::value& call)
{
    struct hit {
        const chat* where;
        const post* what;
    };
    const view seen = who.sees();
    std::vector<hit> hits;
    for (chat* const where : chats_of(seen, who.all.people))
        for (const post* what : posts_of(seen, *where, call))
            hits.push_back({where, what});
    // The sort is stable, so posts of the same date keep their order from one call to the next and
    // a page can go on where the last one ended.
    std::ranges::stable_sort(hits, std::greater(), [](const hit& each) { return each.what->date; });
    const std::size_t count = hits.size();
    if (const std::int64_t id = call["offset_id"].number(); id != 0) {
        const post* const last = seen.find_post(seen.chat_of(call["offset_peer"]), id);
        // Both the message and its date must match what the call names. If they don't, everything
        // is erased and the page is empty; if B matches in A, B, C, D, then C and D remain.
        const auto found = std::ranges::find_if(hits, [&](const hit& each) {
            return each.what == last && each.what->date == call["offset_rate"].number();
        });
        hits.erase(hits.begin(), found == hits.end() ? found : found + 1);
    }
    // Decided before the cut, from what is left behind the offset. Exactly one full page left is
    // already the last.
    const bool is_last_page = hits.size() <= static_cast<std::size_t>(page_size(call));
    if (!is_last_page)
        hits.resize(static_cast<std::size_t>(page_size(call)));

    tl::list messages;
    for (const hit& each : hits)
        messages.push_back(seen.message(*each.where, *each.what));
    tl::object result("messages.messages", {{"messages", messages}});
    // Any part of the whole is a slice, the last page too. Of 5 hits in pages of 2, the third page
    // has one message, a count of 5 and no next_rate.
    if (hits.size() < count) {
        result.name = "messages.messagesSlice";
        result.set("count", count);
    }
    // The caller sends this date back as offset_rate, along with the last message's id and peer.
    // It is left out when withheld names it.
    if (!is_last_page && !who.all.people.withheld.contains("next_rate"))
        result.set("next_rate", hits.back().what->date);
    return seen.with_names(result);
}

// A translator who only says for whom he would work.
tl::value translate(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const std::string& language = call["to_lang"].text();
    if (language.size() < 2)
        throw refusal{400, "TO_LANG_INVALID"};
    // Texts in the call come first, then those of the messages it names; the ids are looked at
    // only if there is a peer.
    std::vector<std::string> texts;
    for (const tl::value& text : call["text"].items())
        texts.push_back(text["text"].text());
    if (call.has("peer"))
        for (const tl::value& id : call["id"].items())
            texts.push_back(seen.post_of(seen.chat_of(call["peer"]), id.number()).text);
    tl::list translated;
    // The result can be foretold: "hello" for "de" becomes "[de] hello".
    for (const std::string& text : texts)
        translated.push_back(tl::object("textWithEntities", {{"text", '[' + language + "] " + text}}));
    return tl::object("messages.translateResult", {{"result", translated}});
}

// History and search share a handler; page_answer tells them apart by the name of the call.
constexpr method_entry entries[] = {
    {"channels.getMessages", get_messages},
    {"messages.getHistory", get_history},
    {"messages.getMessages", get_messages},
    {"messages.getMessagesViews", get_messages_views},
    {"messages.getUnreadMentions", get_unread_mentions},
    {"messages.search", get_history},
    {"messages.searchGlobal", search_global},
    {"messages.translateText", translate},
};

}  // namespace

const method_table history_methods = entries;

// Expects the full list, newest first, because its size is reported as the total and page_of
// relies on the order.
tl::value page_answer(const view& seen, const chat& where, const std::vector<const post*>& all, const tl::value& call)
{
    std::vector<const post*> page = page_of(seen, where, all, call);
    // Who searches for nothing wants to know how many there are.
    if (call.name() == "messages.search" && call["limit"].number() == 0)
        page.clear();
    tl::list messages;
    for (const post* one : page)
        messages.push_back(seen.message(where, *one));
    tl::object result("messages.messages", {{"messages", messages}});
    // A channel always answers with pts and count. Elsewhere a count is given only if the page
    // holds less than everything: 3 of 3 posts come as plain messages, 2 of 3 as a slice.
    if (where.is_channel()) {
        result.name = "messages.channelMessages";
        result.set("pts", where.log.pts);
    } else if (page.size() < all.size()) {
        result.name = "messages.messagesSlice";
    }
    if (result.name != "messages.messages")
        result.set("count", all.size());
    return seen.with_names(result);
}
