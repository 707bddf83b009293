/*
 * Puts a service message into one sentence in the user's language. `tg_mtproto_service_text`
 * settles the actor's name and lets a `teller` choose: actions whose wording depends on counts,
 * flags or durations have a method of their own, all others are looked up in `plain_actions`, and
 * what is found in neither gets a general text. Nearly every sentence exists twice, for the user
 * and for somebody else, and `by_actor` decides between the two. The values come from the record
 * as `tg_read_service_message` filled it, so the meaning of `action_value` and the flag bits has
 * to agree with that reader.
 */
#include <algorithm>

#include "tg_locale.hpp"
#include "tg_service_message.hpp"

namespace {

using line_text = tg_utf8_text<256>;

// Which part of the record a text is about.
enum class detail : std::uint8_t { none, title };

// An action that is told in the same way every time: by the user ("You ..."), by somebody else
// ("%s ..."), or in a channel, where nobody is named. A text without somebody to name has no
// `you`.
struct plain_action {
    // The key of the table; the first row with it is used. Actions that `teller::tell` handles
    // itself never get as far as the table.
    std::uint32_t action;
    // An id of 0 in `you` or `channel` means that there is no such wording. In `other`, the first
    // %s is the actor if `you` exists, and otherwise the detail.
    tg_wording you;
    tg_wording other;
    detail about = detail::none;
    // Used for channel posts only. Without it a post is told like a message in a group.
    tg_wording channel = {};
};

// A translation has to keep the order of the %s, since the arguments are passed by position: the
// actor, then the title. Rows may share their wording, as the gifts do. An action that should also
// show its title needs `detail::title` here and a reader that puts the title into `message.text`.
constexpr std::array plain_actions{
    plain_action{tg_id::messageActionChatCreate,
                 {1633, "You created the group \"%s\""},
                 {1632, "%s created the group \"%s\""},
                 detail::title},
    plain_action{tg_id::messageActionChatEditTitle,
                 {1636, "You changed the group name to \"%s\""},
                 {1635, "%s changed the group name to \"%s\""},
                 detail::title,
                 {1634, "Channel renamed to \"%s\""}},
    plain_action{tg_id::messageActionChatEditPhoto,
                 {1639, "You changed the group photo"},
                 {1638, "%s changed the group photo"},
                 detail::none,
                 {1637, "Channel photo updated"}},
    plain_action{tg_id::messageActionChatDeletePhoto,
                 {1642, "You removed the group photo"},
                 {1641, "%s removed the group photo"},
                 detail::none,
                 {1640, "Channel photo removed"}},
    plain_action{tg_id::messageActionChatJoinedByLink,
                 {1662, "You joined the group via invite link"},
                 {1661, "%s joined the group via invite link"}},
    plain_action{
        tg_id::messageActionChatJoinedByRequest, {1644, "You joined the group"}, {1643, "%s joined the group"}},
    plain_action{tg_id::messageActionScreenshotTaken, {1681, "You took a screenshot"}, {1680, "%s took a screenshot"}},
    plain_action{tg_id::messageActionContactSignUp, {1684, "You joined Telegram"}, {1683, "%s joined Telegram"}},
    plain_action{tg_id::messageActionGroupCallScheduled,
                 {1709, "You scheduled a video chat"},
                 {1708, "%s scheduled a video chat"}},
    plain_action{
        tg_id::messageActionSetChatTheme, {1711, "You changed the chat theme"}, {1710, "%s changed the chat theme"}},
    plain_action{tg_id::messageActionSetChatWallPaper,
                 {1713, "You changed the chat wallpaper"},
                 {1712, "%s changed the chat wallpaper"}},
    plain_action{tg_id::messageActionTopicCreate,
                 {1715, "You created the topic \"%s\""},
                 {1714, "%s created the topic \"%s\""},
                 detail::title},
    plain_action{tg_id::messageActionSuggestProfilePhoto,
                 {1729, "You suggested a profile photo"},
                 {1728, "%s suggested a profile photo"}},
    plain_action{tg_id::messageActionGiveawayLaunch, {1738, "You started a giveaway"}, {1737, "%s started a giveaway"}},
    plain_action{tg_id::messageActionGiftPremium, {1736, "You sent a gift"}, {1735, "%s sent a gift"}},
    plain_action{tg_id::messageActionGiftCode, {1736, "You sent a gift"}, {1735, "%s sent a gift"}},
    plain_action{tg_id::messageActionGiftStars, {1736, "You sent a gift"}, {1735, "%s sent a gift"}},
    plain_action{tg_id::messageActionPrizeStars, {1736, "You sent a gift"}, {1735, "%s sent a gift"}},
    plain_action{tg_id::messageActionGiftTon, {1736, "You sent a gift"}, {1735, "%s sent a gift"}},
    plain_action{tg_id::messageActionStarGift, {1736, "You sent a gift"}, {1735, "%s sent a gift"}},
    plain_action{tg_id::messageActionStarGiftUnique, {1736, "You sent a gift"}, {1735, "%s sent a gift"}},
    plain_action{
        tg_id::messageActionTodoCompletions, {1745, "You updated a checklist"}, {1744, "%s updated a checklist"}},
    plain_action{
        tg_id::messageActionTodoAppendTasks, {1745, "You updated a checklist"}, {1744, "%s updated a checklist"}},
    plain_action{tg_id::messageActionChannelCreate, {}, {1663, "Channel \"%s\" created"}, detail::title},
    plain_action{tg_id::messageActionChatMigrateTo, {}, {1664, "The group was upgraded to a supergroup"}},
    plain_action{tg_id::messageActionChannelMigrateFrom, {}, {1664, "The group was upgraded to a supergroup"}},
    plain_action{tg_id::messageActionHistoryClear, {}, {1669, "History was cleared"}},
    plain_action{tg_id::messageActionBotAllowed, {}, {1682, "You allowed this bot to message you"}},
    plain_action{tg_id::messageActionWebViewDataSentMe, {}, {1734, "Data sent to the bot"}},
    plain_action{tg_id::messageActionWebViewDataSent, {}, {1734, "Data sent to the bot"}},
    plain_action{tg_id::messageActionGiveawayResults, {}, {1739, "Giveaway results"}},
    plain_action{tg_id::messageActionPaymentSent, {}, {1740, "Payment sent"}},
    plain_action{tg_id::messageActionPaymentSentMe, {}, {1741, "Payment received"}},
    plain_action{tg_id::messageActionPaymentRefunded, {}, {1742, "Payment refunded"}},
    plain_action{tg_id::messageActionConferenceCall, {}, {1743, "Group call"}},
};

// The wording is translated first and filled in afterwards, so the translation has to take the
// same arguments as the English text.
template <class... values>
line_text say(const tg_wording& text, const values&... arguments)
{
    line_text line;
    tg_format(line, tg_locale_utf8(tg_str(text)), arguments...);
    return line;
}

// "30 days" is a month; any other period is told in the largest unit in which it is whole.
line_text period(std::uint32_t seconds)
{
    struct unit {
        std::uint32_t seconds;
        tg_wording one;
        tg_wording many;
    };
    static constexpr std::uint32_t day = 86400;
    // From the largest to the smallest, because the first that divides the period wins. The last
    // one, a second, divides everything, so the search below always finds a unit.
    static constexpr std::array units{
        unit{7 * day, {1698, "1 week"}, {1699, "%lu weeks"}}, unit{day, {1700, "1 day"}, {1701, "%lu days"}},
        unit{3600, {1702, "1 hour"}, {1703, "%lu hours"}},    unit{60, {1704, "1 minute"}, {1705, "%lu minutes"}},
        unit{1, {1706, "1 second"}, {1707, "%lu seconds"}},
    };
    // Neither is a whole number of weeks, so without this they would be told as 30 or 31 days.
    if (seconds == 30 * day || seconds == 31 * day)
        return say({1697, "1 month"});
    // 1209600 seconds are 2 weeks. 90000 are more than a day but not whole days, so they become 25
    // hours, and 5400 become 90 minutes. Zero would be divided by the week already, so callers
    // have to deal with it themselves.
    const auto* const whole =
        std::ranges::find_if(units, [seconds](const unit& each) { return seconds % each.seconds == 0; });
    const std::uint32_t count = seconds / whole->seconds;
    // The remainder leaves at most five digits.
    return count == 1 ? say(whole->one) : say(whole->many, count % 100000);
}

// The actions whose text depends on more than who did it.
struct teller {
    // The message and the names are only referred to, so a teller must not outlive them. The actor
    // is a copy, as it may be a translated word made just for this call.
    const tg_message_record& message;
    const tg_service_names& names;
    const line_text actor;

    // Takes the arguments that both wordings have in common. Only `other` gets the actor in front
    // of them, so its first %s is always the name, and the rest line up with those of `you`.
    template <class... values>
    line_text by_actor(const tg_wording& you, const tg_wording& other, const values&... arguments) const
    {
        return names.is_you ? say(you, arguments...) : say(other, actor, arguments...);
    }

    bool is_post() const { return tg_tl_has(message.flags, tg_message_is_post); }
    bool has_target() const { return !names.target.empty(); }
    bool acted_on_itself() const
    {
        // Somebody who joins or leaves by himself is sent as the one who adds or removes himself.
        // This is asked only for a single user, since just the first id of a list is known.
        return message.action_user_count == 1 && message.from && message.from.id == message.action_user;
    }

    line_text added() const
    {
        const std::uint32_t count = message.action_user_count;
        // Comes first, so that a count of 0 can't reach the subtraction at the end.
        if (count == 0 || acted_on_itself())
            return by_actor({1644, "You joined the group"}, {1643, "%s joined the group"});
        // Without a name only the number can be told, and here it counts everybody: 5 gives "5
        // members".
        if (!has_target())
            return count == 1
                       ? by_actor({1654, "You added a member"}, {1653, "%s added a member"})
                       : by_actor({1652, "You added %lu members"}, {1651, "%s added %lu members"}, count % 10000);
        if (count == 1)
            return by_actor({1646, "You added %s"}, {1645, "%s added %s"}, names.target);
        // One and two have texts of their own, because the general one with its number wouldn't
        // suit them in every language.
        if (count == 2)
            return by_actor({1648, "You added %s and 1 more"}, {1647, "%s added %s and 1 more"}, names.target);
        // The named user isn't counted again: with 5 added it is the name "and 4 more".
        return by_actor({1650, "You added %s and %lu more"}, {1649, "%s added %s and %lu more"}, names.target,
                        (count - 1) % 10000);
    }

    line_text removed() const
    {
        // The reader sets the user count to 1 for this action, so the comparison comes down to the
        // two ids.
        if (acted_on_itself())
            return by_actor({1656, "You left the group"}, {1655, "%s left the group"});
        return has_target() ? by_actor({1658, "You removed %s"}, {1657, "%s removed %s"}, names.target)
                            : by_actor({1660, "You removed a member"}, {1659, "%s removed a member"});
    }

    line_text pinned() const
    {
        // The quoted message is shown when the record has some of its text. Otherwise, as for a
        // photo without a caption, the sentence goes without it.
        return message.reply_quote.empty()
                   ? by_actor({1668, "You pinned a message"}, {1667, "%s pinned a message"})
                   : by_actor({1666, "You pinned \"%s\""}, {1665, "%s pinned \"%s\""}, message.reply_quote);
    }

    line_text phone_call() const
    {
        struct call {
            tg_wording outgoing;
            tg_wording incoming;
        };
        // Both arrays have the same shape, so one index serves either: 0 for a voice call, 1 for a
        // video call.
        static constexpr std::array lasting{
            call{{1672, "Outgoing call (%s)"}, {1673, "Incoming call (%s)"}},
            call{{1674, "Outgoing video call (%s)"}, {1675, "Incoming video call (%s)"}},
        };
        static constexpr std::array failed{
            call{{1676, "Cancelled call"}, {1678, "Missed call"}},
            call{{1677, "Cancelled video call"}, {1679, "Missed video call"}},
        };
        // A call that was never answered has no duration, or one of 0. Flags 6 with 125 seconds,
        // outgoing, gives "Outgoing video call (2:05)"; flags 4 without a duration gives
        // "Cancelled video call".
        const bool has_duration = tg_tl_has(message.action_flags, 1) && message.action_value != 0;
        const call& texts = (has_duration ? lasting : failed).at(tg_tl_has(message.action_flags, 2) ? 1 : 0);
        // The direction is enough here, so nobody is named. The duration is passed to the failed
        // calls as well, whose texts have no place for it.
        return say(message.outgoing ? texts.outgoing : texts.incoming, tg_service_duration(message.action_value));
    }

    line_text group_call() const
    {
        // The flag decides and not the value, unlike in `phone_call`: a chat that ended at once is
        // still told as ended, with "0:00".
        if (tg_tl_has(message.action_flags, 0))
            return say({1685, "Video chat ended (%s)"}, tg_service_duration(message.action_value));
        // In a channel nobody is named as the one who started it.
        return is_post() ? say({1686, "Live stream started"})
                         : by_actor({1688, "You started a video chat"}, {1687, "%s started a video chat"});
    }

    line_text invited() const
    {
        // Tells the first user only, and no number of others as `added` does.
        return has_target() ? by_actor({1690, "You invited %s to the video chat"},
                                       {1689, "%s invited %s to the video chat"}, names.target)
                            : by_actor({1692, "You invited members to the video chat"},
                                       {1691, "%s invited members to the video chat"});
    }

    line_text auto_delete() const
    {
        // 0 is how the service says "off". It has to be caught before `period`, which would call
        // it 0 weeks.
        if (message.action_value == 0)
            return by_actor({1694, "You turned off auto-delete"}, {1693, "%s turned off auto-delete"});
        return by_actor({1696, "You set messages to auto-delete after %s"},
                        {1695, "%s set messages to auto-delete after %s"}, period(message.action_value));
    }

    line_text topic_edited() const
    {
        // One edit can change several things, but the line tells one, in this order. The reader
        // leaves the text empty when the title didn't change. An `action_value` of 6, reopened and
        // hidden, is told as reopened.
        if (!message.text.empty())
            return by_actor({1717, "You renamed the topic to \"%s\""}, {1716, "%s renamed the topic to \"%s\""},
                            message.text);
        if ((message.action_value & tg_topic_was_closed) != 0)
            return by_actor({1719, "You closed the topic"}, {1718, "%s closed the topic"});
        if ((message.action_value & tg_topic_was_reopened) != 0)
            return by_actor({1721, "You reopened the topic"}, {1720, "%s reopened the topic"});
        if ((message.action_value & tg_topic_was_hidden) != 0)
            return by_actor({1723, "You hid the topic"}, {1722, "%s hid the topic"});
        if ((message.action_value & tg_topic_was_shown) != 0)
            return by_actor({1725, "You showed the topic again"}, {1724, "%s showed the topic again"});
        // Reached when only something else changed, such as the icon, which the reader passes
        // over.
        return by_actor({1727, "You edited the topic"}, {1726, "%s edited the topic"});
    }

    line_text boosted() const
    {
        const std::uint32_t boosts = message.action_value;
        // 0 and 1 share the text without a number.
        return boosts < 2 ? by_actor({1731, "You boosted the group"}, {1730, "%s boosted the group"})
                          : by_actor({1733, "You boosted the group %lu times"},
                                     {1732, "%s boosted the group %lu times"}, boosts % 100000);
    }

    line_text plain(const plain_action& action) const
    {
        // An empty view for rows without a title. It is passed on all the same, to wordings that
        // have no %s for it.
        const std::string_view about = action.about == detail::title ? message.text.view() : std::string_view();
        // Asked before the user and the others, so a post by the user himself is told in the
        // channel's words: "Channel renamed to" and the new title.
        if (is_post() && action.channel.id != 0)
            return say(action.channel, about);
        // Without a `you`, the actor must not be passed: in "Channel "%s" created" the name would
        // take the title's place.
        return action.you.id != 0 ? by_actor(action.you, action.other, about) : say(action.other, about);
    }

    line_text tell() const
    {
        switch (message.action) {
            case tg_id::messageActionChatAddUser:
                return added();
            case tg_id::messageActionChatDeleteUser:
                return removed();
            case tg_id::messageActionPinMessage:
                return pinned();
            case tg_id::messageActionGameScore:
                // The remainder leaves at most nine digits.
                return by_actor({1671, "You scored %lu"}, {1670, "%s scored %lu"}, message.action_value % 1000000000);
            case tg_id::messageActionPhoneCall:
                return phone_call();
            case tg_id::messageActionGroupCall:
                return group_call();
            case tg_id::messageActionInviteToGroupCall:
                return invited();
            case tg_id::messageActionSetMessagesTTL:
                return auto_delete();
            case tg_id::messageActionTopicEdit:
                return topic_edited();
            case tg_id::messageActionBoostApply:
                return boosted();
            case tg_id::messageActionCustomAction:
                // The service wrote this sentence itself, so it is neither translated nor given an
                // actor.
                return line_text(message.text);
            default:
                break;
        }
        const auto* const found = std::ranges::find(plain_actions, message.action, &plain_action::action);
        // New kinds of actions end up here, so that the message still shows a line instead of
        // nothing.
        return found != plain_actions.end() ? plain(*found) : say({1746, "Service message"});
    }
};

}  // namespace

tg_utf8_text<256> tg_mtproto_service_text(const tg_message_record& message, const tg_service_names& names)
{
    // An unknown sender becomes "Someone", which takes the place of the name in every `other`
    // text. It makes no difference when `is_you` is set, as those texts don't use the name.
    return teller{message, names, names.actor.empty() ? say({1631, "Someone"}) : line_text(names.actor)}.tell();
}

tg_plain_text<12> tg_service_duration(std::uint32_t seconds)
{
    // 3725 seconds are 1 hour, 62 % 60 = 2 minutes and 5 seconds, so "1:02:05". Below an hour the
    // first part isn't padded: 59 gives "0:59".
    const std::uint32_t hours = seconds / 3600;
    const std::uint32_t minutes = seconds / 60 % 60;
    tg_plain_text<12> text;
    if (hours == 0)
        tg_format(text, "%lu:%02lu", minutes, seconds % 60);
    else
        tg_format(text, "%lu:%02lu:%02lu", hours % 1000, minutes, seconds % 60);
    return text;
}
