/*
 * Cuts the bytes of one connection into packets and sees that they are answered. received() takes
 * off the opening marker and cuts, packet() sorts by the first eight bytes: zero goes to plain()
 * and the key exchange, anything else is a key's id and goes to encrypted(). A key that the
 * exchange makes is handed to all_, whose keys encrypted() searches. With a key, a message goes on
 * to its session through in_session(). What is thrown on the way ends in received(), which logs it
 * and closes; a content that can't be used gets an error from refuse() instead.
 */
#include "client.hpp"

#include <exception>

#include "calls.hpp"
#include "session.hpp"
#include "tl_codec.hpp"
#include "transport.hpp"

namespace {

// Eight bytes of zero, eight of message id and four of length: send_plain() writes them so, and
// plain() reads them at 0, 8 and 16.
constexpr std::size_t plain_header = 20;
// What the service answers to a key that it doesn't know.
constexpr std::int32_t unknown_key = -404;

}  // namespace

void client::received(std::string& input)
{
    // No connection outlasts a link that was away. What was on its way never came.
    if (all_.link != link_state::works || link_changes_ != all_.link_changes) {
        close();
        return;
    }
    try {
        // Asked before the marker has come, and not later, when the bytes of a packet could look
        // like anything. Without an answer has_begun_ stays false, and the next bytes are asked
        // about again.
        if (!has_begun_ && is_http(input)) {
            if (const std::optional<std::string> answer = answer_bot(all_, input)) {
                send(*answer);
                close();
            }
            return;
        }
        if (!has_begun_) {
            if (input.front() != transport_marker)
                throw violation("a connection that begins with " + tl::to_hex(input.substr(0, 1)) + " and not with ef");
            input.erase(0, 1);
            has_begun_ = true;
        }
        // One read may bring several packets or a part of one, so input belongs to the caller and
        // keeps its rest for the next time.
        while (const std::optional<std::string> payload = next_packet(input))
            packet(*payload);
    } catch (const std::exception& fault) {
        all_.log.violation(dc_id_, fault.what());
        close();
    }
}

void client::packet(const std::string& payload)
{
    if (payload.size() < plain_header)
        throw violation("a packet of " + std::to_string(payload.size()) + " bytes");
    if (tl::decode_long(payload) == 0)
        plain(payload);
    else
        encrypted(payload);
}

// --- before there is a key ---

void client::plain(const std::string& payload)
{
    const std::uint64_t id = tl::decode_long(std::string_view(payload).substr(8));
    // A client's ids are multiples of 4 and must rise. As last_plain_id_ starts at 0, an id of 0
    // is refused too.
    if (id % 4 != 0 || id <= last_plain_id_)
        throw violation("a wrong message id in a key exchange");
    last_plain_id_ = id;
    const std::string_view body = std::string_view(payload).substr(plain_header);
    if (tl::decode_int(std::string_view(payload).substr(16)) != body.size())
        throw violation("a plain message with another length than it says");

    const tl::value request = tl::decode(body);
    all_.log.call(dc_id_, "", request, request);
    // Without a script for this request, one step with one part at its defaults takes its place,
    // so the loop serves both cases.
    script steps = all_.scripts.take(request.name()).value_or(script{{script_step::kind::send, {{}}}});
    for (const script_step& step : steps) {
        treat_line(*this, step);
        for (const script_part& part : step.parts) {
            if (part.what != script_part::kind::answer)
                throw violation("no violation, but a script that a key exchange can't follow");
            send_plain(exchange_.answer(request, all_.now(), part.content));
        }
    }
    if (const auto made = exchange_.take_key())
        all_.add_key(dc_id_, made->auth_key, made->salt);
}

void client::send_plain(const tl::value& answer)
{
    all_.log.answer(dc_id_, answer);
    const std::string body = tl::encode(answer);
    // An answer's id leaves 1 when divided by 4, which tells it from a client's: a time of 1003
    // gives 1000 + 1.
    send(frame(tl::encode_long(0) + tl::encode_long(all_.time() / 4 * 4 + 1) +
               tl::encode_int(static_cast<std::uint32_t>(body.size())) + body));
}

// --- with a key ---

void client::encrypted(const std::string& payload)
{
    const auto key = all_.keys.find(tl::decode_long(payload));
    if (key == all_.keys.end() || key->second.dc_id != dc_id_) {
        all_.log.note(dc_id_, "a key that isn't known here");
        send(frame(tl::encode_int(static_cast<std::uint32_t>(unknown_key))));
        close();
        return;
    }
    const message next = unseal(key->second.auth_key, sender::client, payload);
    // A reference to the place in the map, so what is made below is stored there. The session
    // isn't owned by this connection: with the same key and session id, another connection finds
    // it again and becomes its line.
    std::shared_ptr<session>& where = all_.sessions[{key->first, next.session_id}];
    if (!where) {
        where = std::make_shared<session>(all_, key->second, next.session_id);
        where->hold({{tl::encode(tl::object(
            "new_session_created",
            {{"first_msg_id", next.id}, {"unique_id", crypto::random_long()}, {"server_salt", key->second.salt}}))}});
    }
    where->line = weak_from_this();
    check_alone(key->second);
    in_session(where, next);
}

// A login that asks over two connections at once may be ended. One of them may be about to close.
void client::check_alone(authorization& key)
{
    constexpr std::chrono::milliseconds a_moment(200);
    const std::shared_ptr<connection> other = key.line.lock();
    if (is_for_media_ || other.get() == this)
        return;
    // Both connections are held weakly, so the timer keeps neither of them open. If one is gone
    // after 200 ms, the client has only changed from one to the other.
    if (other != nullptr)
        all_.events.after(a_moment, [this, one = weak_from_this(), other = key.line, &all = all_] {
            // dc_id_ is read through this, which is there only as long as one hasn't expired. That
            // test has to come first.
            if (!one.expired() && !other.expired())
                all.log.violation(dc_id_, "one login over two connections");
        });
    key.line = weak_from_this();
}

void client::in_session(const std::shared_ptr<session>& where, const message& next)
{
    // The messages inside go through here one by one, with the salt of the container, before its
    // own numbers are checked.
    if (constructor_of(next.body) == container_id) {
        for (message& inner : unpack_container(next.body)) {
            inner.salt = next.salt;
            in_session(where, inner);
        }
        if (const int code = where->check(next, false); code != 0)
            where->send({notice(*where, next, code)});
        return;
    }
    tl::value content;
    std::string fault;
    const auto is_note = [&content] { return content.name() == "msgs_ack" || content.name() == "pong"; };
    try {
        content = tl::decode(constructor_of(next.body) == gzip_id ? unpack_gzip(next.body) : next.body);
        if (!is_note() && !tl::telegram().find(content.name())->is_method)
            throw tl::error(content.name() + " isn't a method");
    } catch (const tl::error& reason) {
        // Kept and not thrown, because check() has to see the message's numbers first. A notice
        // about them takes the place of a refusal.
        fault = reason.what();
    }
    // The order counts: msgs_ack has to be asked for before is_note(), which is true of it as
    // well.
    if (const int code = where->check(next, !is_note()); code != 0)
        where->send({notice(*where, next, code)});
    else if (!fault.empty())
        refuse(*where, next, fault);
    else if (content.name() == "msgs_ack")
        for (const tl::value& id : content["msg_ids"].items())
            where->acknowledge(static_cast<std::uint64_t>(id.number()));
    else if (is_note())
        all_.log.call(dc_id_, "", content, content);
    else
        answer_call(all_, where, next, content, is_for_media_ ? all_.media_steps : script());
}

// The test fails, but the client goes on: a person who tries something that the data centre
// can't do yet shouldn't lose the connection.
void client::refuse(session& where, const message& request, const std::string& fault)
{
    all_.log.violation(dc_id_, fault);
    const tl::value error = tl::object("rpc_error", {{"error_code", 400}, {"error_message", "INPUT_METHOD_INVALID"}});
    where.send({{tl::encode(tl::object("rpc_result", {{"req_msg_id", request.id}, {"result", error}})), true}});
}
