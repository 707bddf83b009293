/*
 * Turns a request into the messages that answer it. answer_call strips the wrappers, then follows
 * the script set for that method, else the usual script it was given, else it carries out the
 * method and sends the result. A script runs step by step, and a wait hands the remaining steps to
 * the event queue, so the call is kept in shared ownership until the last one is done. Errors of
 * methods become rpc_error results, while complaints about the message itself are made by notice.
 */
#include "calls.hpp"

#include "methods.hpp"
#include "tl_codec.hpp"
#include "transport.hpp"

namespace {

constexpr int layer = 214;
// The service packs longer answers.
constexpr std::size_t unpacked_length = 1024;

// Has all that later steps need. The session and the request are held here because a step after a
// wait runs when answer_call has long returned; the centre is a reference and has to outlive the
// waits.
struct call {
    centre& all;
    std::shared_ptr<session> from;
    message request;
    tl::value what;
};

bool is_api_method(const tl::value& what)
{
    // Names such as upload.getFile have a dot, while ping and the wrappers have none.
    return what.name().find('.') != std::string::npos;
}

// Looks at the wrappers and returns the method that they are around.
tl::value unwrapped(centre& all, session& from, const tl::value& wrapped)
{
    const tl::value* inner = &wrapped;
    bool wants_updates = true;
    // Goes inwards as long as there is a query, so wrappers may come in any order and depth. A
    // wrong layer is logged, but the call goes on.
    for (; inner->has("query"); inner = &(*inner)["query"]) {
        if (inner->name() == "invokeWithoutUpdates")
            wants_updates = false;
        if (inner->name() == "invokeWithLayer" && (*inner)["layer"].number() != layer)
            all.log.violation(from.key().dc_id, "layer " + std::to_string((*inner)["layer"].number()));
        if (inner->name() == "initConnection")
            from.key().knows_the_layer = true;
    }
    if (is_api_method(*inner)) {
        // Once set, this stays: a later call in invokeWithoutUpdates doesn't take it back.
        // Messages of the wire protocol change neither this nor the last use.
        from.wants_updates |= wants_updates;
        from.last_use = ++all.calls;
    }
    return *inner;
}

tl::value result_of(call& one)
{
    caller who{one.all, *one.from, one.request.id};
    try {
        // The check is inside the try block, so this refusal also reaches the client as an
        // rpc_error. The layer is remembered with the key, so one initConnection serves later
        // calls with it too.
        if (is_api_method(one.what) && !one.from->key().knows_the_layer)
            throw refusal{400, "CONNECTION_NOT_INITED"};
        return carry_out(who, one.what);
    } catch (const refusal& reason) {
        return tl::object("rpc_error", {{"error_code", reason.code}, {"error_message", reason.text}});
    }
}

std::string result_bytes(const call& one, const tl::value& result)
{
    // An object names its own type, but a bare list doesn't, so its encoding needs the result type
    // that the schema declares for the method.
    return result.holds<tl::list>() ? tl::encode(result, tl::telegram().find(one.what.name())->result)
                                    : tl::encode(result);
}

enum class packing { never, always, when_it_helps };

outgoing answer(call& one, const tl::value& instead, packing how)
{
    // The method is carried out just when no other content is given, so a script that supplies its
    // own result also prevents the method's effects.
    const tl::value result = instead.is_absent() ? result_of(one) : instead;
    one.all.log.answer(one.from->key().dc_id, result);
    std::string bytes = result_bytes(one, result);
    // Files come as they are.
    if (how == packing::when_it_helps && result.holds<tl::object>() && result.name() == "upload.file")
        how = packing::never;
    // A few methods of the wire protocol are answered without an rpc_result.
    if (!is_api_method(one.what))
        return {bytes, true};
    // Above 1024 bytes the packed form is taken if it is really shorter. A script that asks for
    // packing gets it at any size, even if the result grows.
    if (how == packing::always || (how == packing::when_it_helps && bytes.size() > unpacked_length)) {
        std::string packed = pack_gzip(bytes);
        if (how == packing::always || packed.size() < bytes.size())
            bytes = std::move(packed);
    }
    return {tl::encode_int(rpc_result_id) + tl::encode_long(one.request.id) + bytes, true};
}

outgoing message_of(call& one, const script_part& part)
{
    using kind = script_part::kind;
    switch (part.what) {
        case kind::answer:
            return answer(one, part.content, part.is_packed ? packing::always : packing::never);
        case kind::object:
            return {tl::encode(part.content)};
        case kind::body:
            return {part.bytes};
        case kind::ack:
            return {tl::encode(tl::object("msgs_ack", {{"msg_ids", tl::list{one.request.id}}})), false, false};
        case kind::bad_salt:
            // The new salt has to be set first, as notice reads it from the key to tell the
            // client.
            one.from->key().salt = crypto::random_long();
            return notice(*one.from, one.request, wrong_salt);
        case kind::bad_msg:
            break;
    }
    if (part.code == seqno_too_low || part.code == seqno_too_high)
        one.from->expect_another_seqno();
    return notice(*one.from, one.request, part.code);
}

void run(const std::shared_ptr<call>& one, script steps)
{
    // Each step is removed before it is carried out, so the copy that a wait captures has just the
    // steps after it. The parts of a step are built when its turn comes, so a method scripted
    // after a wait is carried out after it.
    while (!steps.empty()) {
        const script_step step = std::move(steps.front());
        steps.pop_front();
        if (step.what == script_step::kind::wait) {
            one->all.events.after(std::chrono::milliseconds(step.number), [one, steps] { run(one, steps); });
            return;
        }
        std::vector<outgoing> messages;
        for (const script_part& part : step.parts)
            messages.push_back(message_of(*one, part));
        if (step.what == script_step::kind::send)
            one->from->send(std::move(messages), step.how);
        else if (step.what == script_step::kind::repeat)
            one->from->repeat();
        else if (step.what == script_step::kind::hold)
            one->from->hold(std::move(messages));
        else if (const auto line = one->from->line.lock())
            treat_line(*line, step);
    }
}

}  // namespace

void answer_call(centre& all, const std::shared_ptr<session>& from, const message& request, const tl::value& wrapped,
                 const script& usual)
{
    all.check_due();
    const auto one = std::make_shared<call>(call{all, from, request, unwrapped(all, *from, wrapped)});
    const person* const user = from->key().user;
    all.log.call(from->key().dc_id, user == nullptr ? "" : std::string(user->first_name), one->what, wrapped);
    // Looked up by the name of the inner method, so a script applies no matter which wrappers the
    // client puts around it.
    if (std::optional<script> steps = all.scripts.take(one->what.name())) {
        run(one, std::move(*steps));
        return;
    }
    if (!usual.empty()) {
        run(one, usual);
        return;
    }
    // The method runs before the held messages are fetched, and those then go out ahead of its
    // result in the same sending.
    outgoing result = answer(*one, {}, packing::when_it_helps);
    std::vector<outgoing> messages = from->take_held();
    messages.push_back(std::move(result));
    from->send(std::move(messages));
}

outgoing notice(session& to, const message& about, int code)
{
    // The next id may be lower then, also than those that were a little ahead and taken.
    if (code == time_too_high)
        to.forget_time();
    tl::object result("bad_msg_notification",
                      {{"bad_msg_id", about.id}, {"bad_msg_seqno", about.seqno}, {"error_code", code}});
    // Both notices share the first three fields; the one for a salt has another name and adds the
    // salt to use from now on.
    if (code == wrong_salt) {
        result.name = "bad_server_salt";
        result.set("new_server_salt", to.key().salt);
    }
    return {tl::encode(result), true, false};
}

void treat_line(connection& line, const script_step& step)
{
    // Announces a frame by its header alone, with no contents after it.
    if (step.what == script_step::kind::announce)
        line.send(frame_header(step.number));
    // Here the frame holds a bare number in place of a message, which is how the transport reports
    // its errors.
    if (step.what == script_step::kind::transport)
        line.send(frame(tl::encode_int(step.number)));
    if (step.what == script_step::kind::close)
        line.close();
}
