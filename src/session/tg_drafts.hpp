// What the user has typed and not sent, on any device: one record for each place where he writes, be it a chat, a
// forum's topic or the comments on a post. The composer shows the open place's. Each stays in the drawer until
// Telegram has it whole.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "tg_countdown.hpp"
#include "tg_kept_list.hpp"
#include "tg_original_text.hpp"
#include "tg_session_mentions.hpp"
#include "tg_session_news.hpp"

struct tg_draft {
    tg_peer chat;             // Saved Messages is `self`
    std::uint32_t topic = 0;  // of a forum; 0 also for its general one. Under a post its thread's first message
    // A window lets it be typed as it can be shown there, a console and the drawer have its UTF-8.
    tg_original_text text = {};
    std::uint32_t reply_to = 0;
    std::int64_t time = 0;      // by the service's clock
    bool is_unsaved = false;    // Telegram hasn't taken it
    bool is_unwritten = false;  // nor the drawer
    bool is_there = false;      // Telegram has a text there, as far as is known, and a message typed here clears it
    bool is_comment = false;    // Telegram isn't told: it would take it for the group's
    // Didn't go out while the user typed on, and waits beside the draft until it can stand before that. What may have
    // arrived is a record of its own: joined with others, nobody would find it among the messages.
    bool is_aside = false;
    bool is_blind = false;  // typed before anybody knew what Telegram has there
    // Typed in another program of this drawer, which lives and gives it to Telegram itself.
    bool is_anothers = false;
    // Of the numbers by which Telegram knows the messages that it becomes; 0 before the first try.
    std::uint64_t seed = 0;
    std::string tried = {};  // what went out last as one of them
    // The newest message that was known there before the first try: whatever was tried is a later one.
    std::uint32_t newest_before = 0;
    std::vector<tg_named_person> named = {};
    // Telegram doesn't take it, and is asked less and less often.
    std::uint32_t refusals = 0;
    tg_countdown next_try = {};

    bool says_the_same(const tg_draft& other) const
    {
        return text.utf8() == other.text.utf8() && reply_to == other.reply_to;
    }
    bool is_beside(const tg_draft& other) const
    {
        return chat == other.chat && topic == other.topic && is_comment == other.is_comment;
    }
    bool is_in_place_of(const tg_draft& other) const
    {
        return is_beside(other) && is_aside == other.is_aside && (!is_aside || seed == other.seed);
    }
    tg_draft without_text() const
    {
        return {
            .chat = chat, .topic = topic, .is_comment = is_comment, .is_aside = is_aside, .seed = is_aside ? seed : 0};
    }
    // It has begun to go out, and no answer tells what became of it.
    bool may_have_arrived() const { return seed != 0; }
    // It is the same message as this one.
    void take_try(const tg_draft& other)
    {
        seed = other.seed;
        tried = other.tried;
        newest_before = other.newest_before;
    }
    bool is_for_telegram() const { return !is_comment && !is_aside; }
    // Telegram has to take it, or to delete what is there.
    void note_change() { is_unsaved = is_for_telegram() && (is_there || !text.empty()); }
};
bool tg_read_entry(std::string_view line, tg_draft& draft);
void tg_write_entry(std::FILE* file, const tg_draft& draft);

// The general topic, whose first message has the id 1, is no topic of its own there.
constexpr std::uint32_t tg_draft_topic(std::uint32_t topic)
{
    return topic < 2 ? 0 : topic;
}

class tg_drafts {
public:
    tg_drafts();

    // One without a text where nothing was typed, or it was emptied or sent.
    tg_draft in_place_of(const tg_draft& place) const;
    // For a window's rows.
    std::string_view text_in(const tg_peer& chat, std::uint32_t topic = 0) const;
    void set(tg_draft draft);
    // The latest change last.
    const std::vector<tg_draft>& all() const { return drafts_; }

    // What goes out below files, of the place where it was written: no draft any more, but the drawer has it until they
    // have gone. Half a console's line is there, too, while Telegram is asked what it joins. Nothing without a text.
    const tg_draft& caption() const { return caption_; }
    void set_caption(tg_draft caption);

    tg_kept_list<tg_draft> kept;
    // Those that changed since they were written there.
    std::vector<tg_draft> take_unwritten();

    // The open place has another text now, and the composer still shows this one.
    std::optional<std::string> shown;
    // The latest line to recall that had to give way to another text.
    std::string kept_line;
    // The user has come from elsewhere, and nobody has read the messages there yet.
    bool has_come = true;
    // The user has typed on behind a message that had no answer. Until the next tick the two aren't joined, even where
    // he has been elsewhere meanwhile and is back.
    bool has_typed_ahead = false;
    // Of what goes out and is no draft: an old line, or an edited text as a new message.
    std::uint64_t other_seed = 0;
    // What has become a message before anybody knew what Telegram has there, until all drafts are read.
    std::vector<tg_draft> arrived_blindly;
    // The random id of the last message that had no answer.
    std::uint64_t unconfirmed = 0;

private:
    const tg_draft* find(const tg_draft& place) const;

    std::vector<tg_draft> drafts_;
    tg_draft caption_;
};
