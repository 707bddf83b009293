/*
 * Reads a service message into the same record that other messages use. `tg_read_service_message`
 * takes the common head, then hands a copy of the reader to `take_action`, which picks out the few
 * values that a text needs and may stop anywhere inside the action. The original reader stays in
 * front of the action, so it can step over it as a whole to reach the reactions. The generic
 * fields `action_value`, `action_flags`, `action_user` and `text` mean something different for
 * each action, so whoever uses them has to look at `message.action` first.
 */
#include "tg_service_message.hpp"

#include <algorithm>

#include "tg_markers.hpp"
#include "tg_message_parts.hpp"
#include "tg_message_reader.hpp"

namespace {

using status = tg_mtproto_tl_status;

// Marks a value that has to be read past, because something behind it is needed, but isn't kept.
template <class value>
using unwanted = tg_tl_skip<value>;

// Actions that say all by their name.
constexpr std::array plain_actions{
    tg_id::messageActionEmpty,
    tg_id::messageActionChatDeletePhoto,
    tg_id::messageActionPinMessage,
    tg_id::messageActionHistoryClear,
    tg_id::messageActionScreenshotTaken,
    tg_id::messageActionContactSignUp,
    tg_id::messageActionChatEditPhoto,
    tg_id::messageActionChatMigrateTo,
    tg_id::messageActionWebViewDataSent,
    tg_id::messageActionGroupCallScheduled,
    tg_id::messageActionSuggestProfilePhoto,
    tg_id::messageActionWebViewDataSentMe,
    tg_id::messageActionChatJoinedByRequest,
};

// Reads a list of users, of which only the first id and the number are kept: 7, 8, 9 gives
// `action_user` 7 and a count of 3. The count has to be 0 beforehand, or the first id isn't taken.
// The result refers to `message` and must not outlive it.
auto users_of(tg_message_record& message)
{
    constexpr std::uint32_t most = 4096;
    const auto take_user = [&message](tg_mtproto_tl_reader& in) {
        std::uint64_t id = 0;
        const status read = tg_mtproto_tl_read(in, id);
        if (read == status::ok && message.action_user_count++ == 0)
            message.action_user = id;
        return read;
    };
    return tg_tl_each(take_user, most);
}

status take_topic_edit(tg_mtproto_tl_reader& in, tg_message_record& message)
{
    // A reference, so that the conditions below see the flags that this same call reads.
    const std::uint32_t& flags = message.action_flags;
    bool is_closed = false;
    bool is_hidden = false;
    const status read = tg_mtproto_tl_read(in, message.action_flags, tg_tl_if(flags, 0, message.text),
                                           tg_tl_if(flags, 1, unwanted<std::uint64_t>()), tg_tl_if(flags, 2, is_closed),
                                           tg_tl_if(flags, 3, is_hidden));
    // The flag says that the state was told, the value which one it is, so "not told" and
    // "reopened" stay apart. With flags 12, closed false and hidden true, `action_value` becomes 2
    // | 4 = 6.
    if (tg_tl_has(flags, 2))
        message.action_value |= is_closed ? tg_topic_was_closed : tg_topic_was_reopened;
    if (tg_tl_has(flags, 3))
        message.action_value |= is_hidden ? tg_topic_was_hidden : tg_topic_was_shown;
    return read;
}

status take_call(tg_mtproto_tl_reader& in, tg_message_record& message)
{
    tg_api_object reason;
    const std::uint32_t& flags = message.action_flags;
    // Bit 0 brings the reason and bit 1 the duration in seconds. The flags are kept in the record
    // because the text also asks for bit 2, the mark of a video call.
    const status read = tg_mtproto_tl_read(in, message.action_flags, unwanted<std::uint64_t>(),
                                           tg_tl_if(flags, 0, reason), tg_tl_if(flags, 1, message.action_value));
    message.action_reason = reason.constructor;
    return read;
}

// `is_known` becomes false for an action behind which nothing is read.
status take_action(std::uint32_t action, tg_mtproto_tl_reader in, tg_message_record& message, bool& is_known)
{
    // For actions whose flags nobody needs later; the others read into `message.action_flags`.
    std::uint32_t flags = 0;
    switch (action) {
        case tg_id::messageActionChannelCreate:
        case tg_id::messageActionChatEditTitle:
        case tg_id::messageActionCustomAction:
        case tg_id::messageActionChannelMigrateFrom:
            return tg_mtproto_tl_read(in, message.text);
        case tg_id::messageActionChatCreate:
            return tg_mtproto_tl_read(in, message.text, users_of(message));
        case tg_id::messageActionTopicCreate:
            // Done after the reply header was applied, so this value is the one that stays.
            message.topic_id = message.id;  // all others in the topic answer this one
            return tg_mtproto_tl_read(in, flags, message.text);
        case tg_id::messageActionTopicEdit:
            return take_topic_edit(in, message);
        case tg_id::messageActionChatAddUser:
            return tg_mtproto_tl_read(in, users_of(message));
        case tg_id::messageActionInviteToGroupCall:
            return tg_mtproto_tl_read(in, unwanted<tg_api_object>(), users_of(message));
        case tg_id::messageActionChatDeleteUser:
        case tg_id::messageActionChatJoinedByLink:
            // These two name one user without a list, so the count is set by hand to look like a
            // list of one.
            message.action_user_count = 1;
            return tg_mtproto_tl_read(in, message.action_user);
        case tg_id::messageActionGameScore:
            return tg_mtproto_tl_read(in, unwanted<std::uint64_t>(), message.action_value);
        case tg_id::messageActionPhoneCall:
            return take_call(in, message);
        case tg_id::messageActionGroupCall:
            // Bit 0 is there only once the call has ended, and brings its duration.
            return tg_mtproto_tl_read(in, message.action_flags, unwanted<tg_api_object>(),
                                      tg_tl_if(message.action_flags, 0, message.action_value));
        case tg_id::messageActionSetMessagesTTL:
            return tg_mtproto_tl_read(in, flags, message.action_value);
        case tg_id::messageActionBoostApply:
            return tg_mtproto_tl_read(in, message.action_value);
        case tg_id::messageActionBotAllowed: {
            constexpr unsigned is_by_app = 2;
            const status read = tg_mtproto_tl_read(in, flags);
            // With this bit the action counts as unknown: the message is still told, but its
            // reactions aren't read.
            is_known = !tg_tl_has(flags, is_by_app);
            return read;
        }
        default:
            // An action that isn't listed is no error either. It keeps its constructor in the
            // record and gets a text later, and only the reactions behind it are given up.
            is_known = std::ranges::find(plain_actions, action) != plain_actions.end();
            return status::ok;
    }
}

}  // namespace

tg_mtproto_tl_status tg_read_service_message(tg_mtproto_tl_reader& in, tg_message_record& message, tg_peer& chat)
{
    constexpr unsigned has_reply = 3;
    constexpr unsigned has_reactions = 20;
    const std::uint32_t& flags = message.flags;
    tg_reply_header reply;
    status read =
        tg_mtproto_tl_read(in, message.flags, message.id, tg_tl_if(flags, 8, message.from), chat,
                           tg_tl_if(flags, 28, unwanted<tg_peer>()), tg_tl_if(flags, has_reply, reply), message.date);
    // From here on there are two readers: `inside` goes into the action, while `in` waits in front
    // of it.
    tg_mtproto_tl_reader inside = in;
    if (read == status::ok)
        read = tg_mtproto_tl_read(inside, message.action);
    if (read != status::ok)
        return read;
    // Where nobody is named, it is the chat itself: the other one of two, a channel or a group.
    if (!message.from)
        message.from = chat;
    message.outgoing = tg_tl_has(flags, tg_message_is_outgoing);
    if (tg_tl_has(flags, has_reply))
        tg_set_message_reply(message, reply);

    bool is_known = true;
    read = take_action(message.action, inside, message, is_known);
    // Text from the service could contain the characters that the program uses as its own marks,
    // so they become spaces before anybody sees them.
    message.text.replace_if(tg_is_marker, ' ');
    if (read != status::ok)
        return read;
    // It has one as soon as somebody wants to read it.
    message.has_text = true;
    // A failure from here on doesn't fail the message, as all that its text needs is already
    // there. Without the reactions' flag nothing is read and `reactions_read` still becomes true:
    // it is then known that there are none.
    if (is_known && tg_mtproto_tl_read(in, unwanted<tg_api_object>()) == status::ok)
        message.reactions_read =
            tg_mtproto_tl_read(in, tg_tl_if(flags, has_reactions, message.reactions)) == status::ok;
    return status::ok;
}
