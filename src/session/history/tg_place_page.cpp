#include "tg_place_page.hpp"

#include <algorithm>

#include "tg_log.hpp"
#include "tg_message_view.hpp"
#include "tg_mtproto_gzip.hpp"

namespace {

// --- chats whose messages are so long that a usual page is too large ---

struct short_pages {
    tg_peer chat;
    std::uint32_t limit = 0;
};
std::array<short_pages, 4> known_short;
std::size_t next_short = 0;

std::uint32_t longest_page(const tg_peer& chat)
{
    const auto* const known = std::ranges::find(known_short, chat, &short_pages::chat);
    return known != known_short.end() && known->limit != 0 ? known->limit : UINT32_MAX;
}

void remember_short(const tg_peer& chat, std::uint32_t limit)
{
    auto* known = std::ranges::find(known_short, chat, &short_pages::chat);
    if (known == known_short.end()) {
        known = &known_short[next_short];
        next_short = (next_short + 1) % known_short.size();
    }
    *known = {chat, limit};
}

// Down to a single message.
std::uint32_t shorter(std::uint32_t limit)
{
    return limit < 4 ? 1 : limit * 2 / 3;
}

}  // namespace

tg_outcome tg_place_page::ask(tg_session& session)
{
    const tg_open_place& open = session.open;
    // Only channels have topics and comments.
    const std::uint32_t topic = open.chat.kind == tg_peer_kind::channel ? open.topic : 0;
    tg_history_page page = wish_;
    // A page around a message holds it also when it is short.
    page.add_offset = std::max(page.add_offset, -static_cast<std::int32_t>((page.limit + 1) / 2));

    tg_mtproto_rpc_result answer;
    tg_outcome outcome;
    if (!text_.empty())
        outcome = session.ask(
            answer, "messages.search", tg_mtproto_build_messages_search, open.chat,
            tg_message_search{.text = text_, .limit = page.limit, .offset_id = page.offset_id, .topic = topic});
    else if (topic != 0)
        outcome =
            session.ask(answer, "messages.getReplies", tg_mtproto_build_messages_get_replies, open.chat, topic, page);
    else
        outcome = session.ask(answer, "messages.getHistory", tg_mtproto_build_messages_get_history, open.chat, page);
    if (outcome != tg_outcome::answered)
        return outcome;
    if (tg_mtproto_parse_message_text_list(answer, *list_) != tg_mtproto_tl_status::ok)
        return tg_outcome::no_answer;
    tg_mtproto_parse_message_peers(answer, *list_, session.people);
    return outcome;
}

tg_outcome tg_place_page::fetch(tg_session& session, const tg_history_page& wish, std::string_view text)
{
    if (!list_)
        return tg_outcome::refused;
    wish_ = wish;
    text_ = text;
    const tg_peer chat = session.open.chat;
    wish_.limit = std::min(wish.limit, longest_page(chat));
    tg_outcome outcome = ask(session);
    while (outcome == tg_outcome::no_answer && tg_mtproto_gzip_overflow && wish_.limit > 1) {
        wish_.limit = shorter(wish_.limit);
        tg_gui_log("hist: page over the unpack buffer, asking %lu", wish_.limit);
        remember_short(chat, wish_.limit);
        outcome = ask(session);
    }
    if (outcome != tg_outcome::answered) {
        tg_gui_log("hist: query fail rc=%d", static_cast<int>(outcome));
        list_->count = 0;
    }
    return outcome;
}

std::span<const tg_message_record> tg_place_page::messages() const
{
    return list_ ? list_->records() : std::span<const tg_message_record>();
}

std::uint32_t tg_place_page::newest_id() const
{
    const std::span page = messages();
    return page.empty() ? 0 : std::ranges::max_element(page, {}, &tg_message_record::id)->id;
}

std::uint32_t tg_place_page::oldest_id() const
{
    const std::span page = messages();
    return page.empty() ? 0 : std::ranges::min_element(page, {}, &tg_message_record::id)->id;
}

std::uint32_t tg_place_page::show(tg_session& session, tg_chat_engine_ops& to, std::uint32_t above) const
{
    std::uint32_t shown = 0;
    std::uint64_t album = 0;
    const std::span page = messages();
    for (auto message = page.rbegin(); message != page.rend(); ++message) {
        if (message->id <= above)
            continue;
        // Only the first piece of an album says where it comes from.
        const bool continues_album = message->extras.album_id != 0 && message->extras.album_id == album;
        album = message->extras.album_id;
        const tg_message_view view(
            session, *message, !text_.empty() || continues_album ? tg_forward_line::hidden : tg_forward_line::shown);
        to.on_message(view);
        ++shown;
    }
    return shown;
}
