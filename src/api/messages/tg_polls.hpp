// Polls live outside of the messages that show them: a message only names its poll.
#pragma once

#include <list>

#include "tg_api_objects.hpp"
#include "tg_peer.hpp"
#include "tg_text.hpp"

// Telegram allows 255 letters for a question, 100 for an answer and 200 for an explanation. One takes up to four bytes.
struct tg_poll_answer {
    tg_utf8_text<401> text;
    tg_bounded_bytes<8> option;  // by which the service knows it
    std::uint32_t voters = 0;
    bool chosen = false;   // by the user
    bool correct = false;  // in a quiz, as far as that is told
};

struct tg_poll_entry {
    std::uint64_t id = 0;
    bool closed = false;
    bool multiple_choice = false;
    bool quiz = false;
    bool public_voters = false;
    bool has_results = false;
    bool results_min = false;  // told to everybody, so without the user's own choice
    std::uint32_t total_voters = 0;
    tg_utf8_text<1021> question;
    tg_utf8_text<801> solution;
    std::array<tg_poll_answer, 12> answer_list{};
    std::uint32_t answer_count = 0;

    std::span<tg_poll_answer> answers() { return std::span(answer_list).first(answer_count); }
    std::span<const tg_poll_answer> answers() const { return std::span(answer_list).first(answer_count); }
    bool has_chosen() const;
    // The place of the answer with this option; nothing when it isn't kept.
    std::optional<std::size_t> find(tg_bytes_in option) const;
};

// What is known of the last hundred, since the service often tells a part only. The latest one is at the end.
using tg_known_polls = std::list<tg_poll_entry>;
// Null for a poll that wasn't seen lately.
const tg_poll_entry* tg_mtproto_poll_find(const tg_known_polls& known, std::uint64_t id);
// False when it isn't known, or was closed already.
bool tg_mtproto_poll_mark_closed(tg_known_polls& known, std::uint64_t id);
// The user took his vote back. Only who has voted is told the results.
void tg_mtproto_poll_forget_vote(tg_known_polls& known, std::uint64_t id);
// Whether somebody can be asked for who has voted.
bool tg_mtproto_poll_has_names(const tg_poll_entry& poll);

// A poll and its results, as a message has them.
[[nodiscard]] bool tg_read_message_poll(tg_mtproto_tl_reader& in, tg_poll_entry& poll);
// From behind an update's constructor. Only polls that are known change; null for all others.
const tg_poll_entry* tg_mtproto_read_update_message_poll(tg_known_polls& known, tg_mtproto_tl_reader& in);

// The poll as a message's text, in UTF-8 and in the user's language.
tg_utf8_text<8192> tg_mtproto_poll_text(const tg_poll_entry& poll);
// Keeps what a message told of its poll. What that left out is as it was, also in the message's text.
void tg_keep_message_poll(tg_known_polls& known, const tg_poll_entry& told, tg_utf8_text<8192>& text);

// Who has voted for what. Names that don't fit into the width, when there is one, go on a line of
// their own.
struct tg_poll_voters {
    std::uint32_t listed = 0;
    std::uint32_t total = 0;
    tg_utf8_text<8192> text;
};
std::optional<tg_poll_voters> tg_mtproto_poll_voters_text(const tg_poll_entry& poll, const tg_mtproto_rpc_result& votes,
                                                          std::uint32_t wrap_width);
