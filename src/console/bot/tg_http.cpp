#include "tg_http.hpp"

#include <algorithm>
#include <array>
#include <initializer_list>
#include <new>
#include <utility>

#include "tg_format.hpp"
#include "tg_guard.hpp"
#include "tg_scan.hpp"
#include "tg_secret.hpp"
#include "tg_status_word.hpp"

namespace {

template <std::size_t room>
tg_http_status join(tg_plain_text<room>& request, std::initializer_list<std::string_view> pieces)
{
    request.clear();
    const bool fits = std::ranges::all_of(pieces, [&](std::string_view piece) { return request.append(piece); });
    return fits ? tg_http_status::ok : tg_http_status::request_too_large;
}

// The two kinds of connection under the same names.
struct plain {
    using connection = tg_net_connection;
    using status = tg_net_status;
    static constexpr auto send = tg_net_send;
    static constexpr auto recv = tg_net_recv;
    static constexpr bool may_end_in_an_error = false;

    static status connect(connection& peer, std::string_view host, std::string_view port, tg_http_result& result)
    {
        return tg_net_connect(peer, host, port, result.reason);
    }
    static status& failure(tg_http_result& result) { return result.net_status; }
};

struct over_tls {
    using connection = tg_tls_connection;
    using status = tg_tls_status;
    static constexpr auto send = tg_tls_send;
    static constexpr auto recv = tg_tls_recv;
    // Many peers just hang up after their last byte.
    static constexpr bool may_end_in_an_error = true;

    static status connect(connection& peer, std::string_view host, std::string_view port, tg_http_result& result)
    {
        return tg_tls_connect(peer, host, port, result.net_status, result.reason);
    }
    static status& failure(tg_http_result& result) { return result.tls_status; }
};

template <class channel>
void note_failure(typename channel::status status, tg_http_result& result)
{
    channel::failure(result) = status;
    result.status = tg_http_status::connection_error;
}

template <class channel>
typename channel::status send_all(typename channel::connection& peer, std::string_view request, tg_net_reason& reason)
{
    while (!request.empty()) {
        std::uint32_t sent = 0;
        const auto status = channel::send(peer, tg_bytes_of(request), sent, reason);
        if (status != channel::status::ok)
            return status;
        if (sent == 0)
            return channel::status::send_failed;
        request.remove_prefix(sent);
    }
    return channel::status::ok;
}

// An answer is whole when the peer closes before the room is full.
template <class channel>
void receive_all(typename channel::connection& peer, tg_http_answer& answer, tg_http_result& result)
{
    for (std::span<char> room = answer.room(); !room.empty(); room = answer.room()) {
        std::uint32_t received = 0;
        const auto status =
            channel::recv(peer, {reinterpret_cast<std::uint8_t*>(room.data()), room.size()}, received, result.reason);
        const bool failed = status != channel::status::ok && status != channel::status::closed;
        if (failed && !(channel::may_end_in_an_error && !answer.text().empty()))
            return note_failure<channel>(status, result);
        if (received == 0)
            return;
        answer.add(received);
    }
    result.status = tg_http_status::response_too_large;
}

template <class channel>
tg_http_result exchange(std::string_view host, std::string_view port, std::string_view request, tg_http_answer& answer)
{
    tg_http_result result;
    typename channel::connection peer;
    auto status = channel::connect(peer, host, port, result);
    if (status == channel::status::ok)
        status = send_all<channel>(peer, request, result.reason);
    if (status == channel::status::ok)
        receive_all<channel>(peer, answer, result);
    else
        note_failure<channel>(status, result);
    return result;
}

using sender = tg_http_result (*)(std::string_view host, std::string_view port, std::string_view request,
                                  tg_http_answer& answer);

// A path can hold a bot's token, so the request doesn't outlive its sending.
template <class text, class function>
tg_http_result build_and_send(function build, sender send, std::string_view host, std::string_view port,
                              tg_http_answer& answer)
{
    text request;
    const tg_at_scope_end forget([&] { tg_wipe(&request, sizeof request); });
    tg_http_result result;
    result.status = build(request);
    return result.status == tg_http_status::ok ? send(host, port, request, answer) : result;
}

tg_http_result get(sender send, std::string_view host, std::string_view port, std::string_view path,
                   tg_http_answer& answer)
{
    const auto build = [&](tg_http_get_request& request) { return tg_http_build_get_request(host, path, request); };
    return build_and_send<tg_http_get_request>(build, send, host, port, answer);
}

tg_http_result post(sender send, std::string_view host, std::string_view port, std::string_view path,
                    std::string_view content_type, std::string_view body, tg_http_answer& answer)
{
    const auto build = [&](tg_http_post_request& request) {
        return tg_http_build_post_request(host, path, content_type, body, request);
    };
    return build_and_send<tg_http_post_request>(build, send, host, port, answer);
}

}  // namespace

const char* tg_http_status_name(tg_http_status status)
{
    static constexpr std::array words{"ok", "invalid-argument", "request-too-large", "response-too-large", "net-error"};
    return tg_status_word(std::span(words), status);
}

const char* tg_https_status_name(tg_http_status status)
{
    return status == tg_http_status::connection_error ? "tls-error" : tg_http_status_name(status);
}

const char* tg_http_parse_status_name(tg_http_parse_status status)
{
    static constexpr std::array words{"ok", "invalid-argument", "incomplete", "invalid-response"};
    return tg_status_word(std::span(words), status);
}

std::span<char> tg_http_answer::room()
{
    constexpr std::uint32_t first_size = 8192;
    if (length_ == size_ && size_ + 1 < limit_) {
        const std::uint32_t size = std::min(std::max(2 * size_, first_size), limit_ - 1);
        std::unique_ptr<char[]> larger(new (std::nothrow) char[size]);
        if (larger == nullptr)
            return {};
        std::copy_n(bytes_.get(), length_, larger.get());
        bytes_ = std::move(larger);
        size_ = size;
    }
    return {bytes_.get() + length_, size_ - length_};
}

void tg_http_answer::blot_out(std::string_view secret)
{
    char* const end = bytes_.get() + length_;
    char* place = bytes_.get();
    while (!secret.empty() && (place = std::search(place, end, secret.begin(), secret.end())) != end)
        place = std::fill_n(place, secret.size(), '*');
}

void tg_https_print_failure(const tg_http_result& result)
{
    tg_print(stdout, "%s", tg_https_status_name(result.status));
    if (result.status == tg_http_status::connection_error) {
        tg_print(stdout, " / %s", tg_tls_status_name(result.tls_status));
        if (result.tls_status == tg_tls_status::net_error)
            tg_print(stdout, " / %s", tg_net_status_name(result.net_status));
    }
    if (!result.reason.empty())
        tg_print(stdout, " (%s)", result.reason);
    tg_print(stdout, "\n");
    if (result.status == tg_http_status::connection_error && result.tls_status == tg_tls_status::unsupported)
        tg_print(stderr, "This needs a connection with TLS, which this system doesn't offer to programs.\n");
}

tg_http_result tg_http_get(std::string_view host, std::string_view port, std::string_view path, tg_http_answer& answer)
{
    return get(tg_http_send_request, host, port, path, answer);
}

tg_http_result tg_http_post(std::string_view host, std::string_view port, std::string_view path,
                            std::string_view content_type, std::string_view body, tg_http_answer& answer)
{
    return post(tg_http_send_request, host, port, path, content_type, body, answer);
}

tg_http_result tg_https_get(std::string_view host, std::string_view port, std::string_view path, tg_http_answer& answer)
{
    return get(tg_https_send_request, host, port, path, answer);
}

tg_http_result tg_https_post(std::string_view host, std::string_view port, std::string_view path,
                             std::string_view content_type, std::string_view body, tg_http_answer& answer)
{
    return post(tg_https_send_request, host, port, path, content_type, body, answer);
}

tg_http_status tg_http_build_get_request(std::string_view host, std::string_view path, tg_http_get_request& request)
{
    return join(request, {"GET ", path, " HTTP/1.0\r\nHost: ", host, "\r\nConnection: close\r\n\r\n"});
}

tg_http_status tg_http_build_post_request(std::string_view host, std::string_view path, std::string_view content_type,
                                          std::string_view body, tg_http_post_request& request)
{
    tg_plain_text<12> length;
    tg_format(length, "%lu", body.size());
    return join(request, {"POST ", path, " HTTP/1.0\r\nHost: ", host, "\r\nContent-Type: ", content_type,
                          "\r\nContent-Length: ", length, "\r\nConnection: close\r\n\r\n", body});
}

tg_http_result tg_http_send_request(std::string_view host, std::string_view port, std::string_view request,
                                    tg_http_answer& answer)
{
    return exchange<plain>(host, port, request, answer);
}

tg_http_result tg_https_send_request(std::string_view host, std::string_view port, std::string_view request,
                                     tg_http_answer& answer)
{
    return exchange<over_tls>(host, port, request, answer);
}

tg_http_parse_status tg_http_parse_response(std::string_view answer, tg_http_response& response)
{
    response = {};
    std::size_t headers_end = answer.find("\r\n\r\n");
    const std::size_t gap = headers_end != std::string_view::npos ? 4 : 2;
    if (headers_end == std::string_view::npos)
        headers_end = answer.find("\n\n");
    if (headers_end == std::string_view::npos)
        return tg_http_parse_status::incomplete;

    // "HTTP/1.0 200" is the shortest line there is.
    constexpr std::size_t shortest = 12;
    std::string_view rest = answer;
    std::string_view line;
    if (!tg_take_line(rest, line) || line.size() < shortest || !line.starts_with("HTTP/"))
        return tg_http_parse_status::invalid_response;
    line.remove_prefix(std::min(line.find(' '), line.size()));
    tg_skip_blanks(line);
    const std::string_view digits = line.substr(0, 3);
    const std::optional<std::uint32_t> code = tg_parse_decimal_ulong(digits);
    if (digits.size() < 3 || !code)
        return tg_http_parse_status::invalid_response;
    line.remove_prefix(digits.size());
    tg_skip_blanks(line);

    response.status_code = static_cast<int>(*code);
    response.reason = line;
    const std::size_t headers_begin = answer.size() - rest.size();
    if (headers_end > headers_begin)
        response.headers = answer.substr(headers_begin, headers_end - headers_begin);
    response.body = answer.substr(headers_end + gap);
    return tg_http_parse_status::ok;
}
