/*
 * Checks the numbers of a client's messages and gives numbers to those that go back. check tells
 * the code of a notice, and logs most breaches as violations, some of which it still lets pass.
 * send numbers, packs, seals and frames messages, and remembers their ids, against which
 * acknowledge and unacknowledged compare what the client confirms.
 */
#include "session.hpp"

#include <algorithm>
#include <iterator>

#include "tl_codec.hpp"
#include "transport.hpp"

namespace {

// How far a client's clock may be off, in seconds.
constexpr std::int64_t oldest = -300;
constexpr std::int64_t newest = 30;

// TL writes the lowest byte first, so the bytes are turned round to read as a number.
std::string hex(std::uint64_t id)
{
    std::string bytes = tl::encode_long(id);
    std::reverse(bytes.begin(), bytes.end());
    return "0x" + tl::to_hex(bytes);
}

std::string name_of(const std::string& body)
{
    const tl::definition* found = tl::telegram().find(constructor_of(body));
    return found != nullptr ? found->name : "container";
}

}  // namespace

int session::check_seqno(const message& received, bool needs_ack)
{
    if (needs_ack != (received.seqno % 2 == 1)) {
        fault("seqno " + std::to_string(received.seqno) + " of a message that needs " + (needs_ack ? "an" : "no") +
              " acknowledgement");
        return needs_ack ? seqno_not_odd : seqno_not_even;
    }
    // With three counted messages before it, one that needs an acknowledgement must have 7,
    // another one 6.
    const std::uint32_t expected = 2 * received_ + (needs_ack ? 1 : 0);
    if (received.seqno != expected && !seqno_is_open_)
        fault("seqno " + std::to_string(received.seqno) + " in place of " + std::to_string(expected));
    if (!needs_ack)
        return 0;
    // Only a number that is too low is refused; one that is too high is logged and accepted. After
    // a refusal the next such message may have any odd number.
    const bool is_too_low = received.seqno < expected && !seqno_is_open_;
    seqno_is_open_ = is_too_low;
    // Follows the client's number, not a count: after 9 this is 5, and 11 is expected next.
    received_ = received.seqno / 2 + 1;
    return is_too_low ? seqno_too_low : 0;
}

int session::check(const message& received, bool needs_ack)
{
    // Runs first because it must count the message even if it is refused for another reason. Its
    // code is returned last, behind those for id, time and salt.
    const int wrong_seqno = check_seqno(received, needs_ack);
    if (received.id % 4 != 0) {
        fault("message id " + hex(received.id) + ", which isn't a multiple of 4");
        return wrong_low_bits;
    }
    // The upper half of a message id is the time in seconds.
    const std::int64_t ahead = static_cast<std::int64_t>(received.id >> 32) - all_.now();
    if (ahead < oldest || ahead > newest + all_.put_back) {
        if (all_.clock_is_true)
            fault("message id " + hex(received.id) + ", " + std::to_string(ahead) + " seconds off");
        return ahead < 0 ? time_too_low : time_too_high;
    }
    if (received.id <= last_received_)
        fault("message id " + hex(received.id) + " after " + hex(last_received_));
    last_received_ = received.id;
    if (received.salt != key_.salt)
        return wrong_salt;
    return wrong_seqno;
}

message session::number(const outgoing& next)
{
    // Rises even when the clock stands still: after 1003 comes 1007 / 4 * 4 = 1004, plus 1 for an
    // answer or 3 for anything else.
    last_sent_ = std::max(last_sent_ + 4, all_.time()) / 4 * 4 + (next.is_answer ? 1 : 3);
    const std::uint32_t seqno = 2 * sent_count_ + (next.needs_ack ? 1 : 0);
    sent_count_ += next.needs_ack ? 1 : 0;
    return {key_.salt, id_, last_sent_, seqno, next.body};
}

bool session::send(std::vector<outgoing> messages, disguise how)
{
    // Asked before anything is numbered, so a missing client uses up no ids.
    const std::shared_ptr<connection> client = line.lock();
    if (!client || messages.empty())
        return false;
    std::vector<message> numbered;
    numbered.reserve(messages.size());
    for (const outgoing& next : messages)
        numbered.push_back(number(next));
    message packet = numbered.front();
    // Numbered after its contents, so the container's id is higher than theirs.
    if (messages.size() > 1)
        packet = number({pack_container(numbered), messages.front().is_answer, false});
    if (how.is_late)
        packet.id -= std::uint64_t{120} << 32;
    if (how.is_packed)
        packet.body = pack_gzip(packet.body);

    // Not recorded, so an acknowledgement of a foreign packet is a violation.
    if (how.is_foreign) {
        packet.session_id = ~id_;
    } else {
        // A lone message that isn't late has the packet's id, and the loop replaces this entry.
        sent_[packet.id] = {"container", false};
        for (std::size_t i = 0; i < messages.size(); ++i)
            sent_[numbered[i].id] = {name_of(numbered[i].body), messages[i].needs_ack};
    }
    std::string sealed = seal(key_.auth_key, sender::server, packet);
    // Byte 8 is the first of msg_key, behind the eight of the key's id.
    if (how.is_garbled)
        sealed[8] = static_cast<char>(~sealed[8]);
    last_packet_ = frame(sealed);
    client->send(last_packet_);
    return true;
}

void session::repeat()
{
    if (const std::shared_ptr<connection> client = line.lock())
        client->send(last_packet_);
}

// They get no ids before they are sent.
void session::hold(std::vector<outgoing> messages)
{
    std::move(messages.begin(), messages.end(), std::back_inserter(held_));
}

// The entry stays, so a second acknowledgement is no violation.
void session::acknowledge(std::uint64_t message_id)
{
    const auto found = sent_.find(message_id);
    if (found == sent_.end())
        fault("msgs_ack for " + hex(message_id) + ", which this session never got");
    else
        found->second.needs_ack = false;
}

std::vector<std::string> session::unacknowledged() const
{
    std::vector<std::string> names;
    for (const auto& [id, one] : sent_)
        if (one.needs_ack)
            names.push_back(one.name);
    return names;
}
