// A page of a chat's history, as the service sends it.
#pragma once

#include <string>

#include "tl_codec.hpp"

// What people write: text with a link or a name in it, photos, files and answers.
inline std::string test_history(int count)
{
    // The entities count from 0: offset 20 with length 9 covers "harbour" and the space on either
    // side.
    const std::string words =
        "message: \"Shall we meet at the harbour tomorrow, or is it too cold?\", entities: "
        "[messageEntityBold(offset: 5, length: 7), messageEntityUrl(offset: 20, length: 9)]";
    // No kind closes its parenthesis, so that further fields can follow; the loop adds the last
    // one.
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
    // The count is that of the whole history, not of this page, and stays 5000 however many
    // messages follow.
    std::string text = "messages.messagesSlice(count: 5000, messages: [";
    // The numbers fall from 9000, so the newest comes first, and the kinds take turns: i = 5 gives
    // message 8995 with kind 1, the answer with a reaction.
    for (int i = 0; i < count; ++i)
        text += (i > 0 ? ", " : "") + std::string("message(id: ") + std::to_string(9000 - i) +
                ", from_id: peerUser(user_id: 7), peer_id: peerChannel(channel_id: 9), date: 1700000000, " +
                kinds[i % 4] + ")";
    // User 7 is the sender of every message above.
    return tl::encode(tl::parse(text + "], users: [user(id: 7, access_hash: 5, first_name: \"Ann\")])"));
}
