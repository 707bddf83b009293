// Reading pages of a history: no allocation, less than a millisecond for 100 messages, and no
// more time for each message of a longer page.
#include <cstdlib>
#include <memory>
#include <new>
#include <string>

#include "comparison.hpp"
#include "tg_message_list.hpp"
#include "tl_codec.hpp"

namespace {

std::size_t allocations = 0;

// What people write: text with a link or a name in it, photos, files and answers.
std::string page(int count)
{
    const std::string words =
        "message: \"Shall we meet at the harbour tomorrow, or is it too cold?\", entities: "
        "[messageEntityBold(offset: 5, length: 7), messageEntityUrl(offset: 20, length: 9)]";
    const std::string kinds[]{
        words,
        words +
            ", reply_to: messageReplyHeader(reply_to_msg_id: 3, quote_text: \"harbour\"), reactions: "
            "messageReactions(results: [reactionCount(reaction: reactionEmoji(emoticon: \"\xF0\x9F\x91\x8D\"), count: "
            "2)])",
        words +
            ", media: messageMediaPhoto(photo: photo(id: 3, file_reference: x\"010203040506\", sizes: "
            "[photoStrippedSize(type: \"i\", bytes: x\"01282801020304\"), photoSize(type: \"m\", w: 320, h: 200, size: "
            "9000), photoSize(type: \"x\", w: 800, h: 500, size: 90000)]))",
        words +
            ", media: messageMediaDocument(document: document(id: 5, file_reference: x\"0102\", mime_type: "
            "\"text/plain\", "
            "size: 5000, attributes: [documentAttributeFilename(file_name: \"notes.txt\")]))",
    };
    std::string text = "messages.messagesSlice(count: 5000, messages: [";
    for (int i = 0; i < count; ++i)
        text += (i > 0 ? ", " : "") + std::string("message(id: ") + std::to_string(9000 - i) +
                ", from_id: peerUser(user_id: 7), peer_id: peerChannel(channel_id: 9), date: 1700000000, " +
                kinds[i % 4] + ")";
    return tl::encode(tl::parse(text + "], users: [user(id: 7, access_hash: 5, first_name: \"Ann\")])"));
}

}  // namespace

void* operator new(std::size_t size)
{
    ++allocations;
    if (void* const memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}

int main()
{
    constexpr microseconds limit = 1000;
    // A message's share of the shortest page; times differ by some tenths anyway.
    microseconds share = 0;
    constexpr double tolerance = 1.5;
    const auto list = std::make_unique<tg_message_text_list>();
    bool is_fine = true;
    for (const int count : {10, 50, 100}) {
        const std::string bytes = page(count);
        const tg_mtproto_rpc_result answer{0, tl::decode_int(bytes), tg_bytes_of(bytes).subspan(4)};
        const std::size_t before = allocations;
        microseconds best = std::numeric_limits<double>::max();
        for (int turn = 0; turn < 200; ++turn)
            best = std::min(best, time_of([&] {
                                is_fine &=
                                    tg_mtproto_parse_message_text_list(answer, *list) == tg_mtproto_tl_status::ok;
                            }));
        share = share > 0 ? share : best / count;
        is_fine &= best < limit && best / count < share * tolerance && allocations == before;
        std::printf("%3d messages %8.0f us %6.2f us each, %zu allocations\n", count, best, best / count,
                    allocations - before);
    }
    return is_fine ? EXIT_SUCCESS : EXIT_FAILURE;
}
