#include "tg_http.hpp"

#include <algorithm>
#include <array>
#include <initializer_list>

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

// An answer is whole when the peer closes before the buffer is full.
template <class channel>
void receive_all(typename channel::connection& peer, std::span<char> buffer, tg_http_result& result)
{
    const std::size_t room = buffer.size() - 1;
    while (result.length < room) {
        const std::span<char> rest = buffer.subspan(result.length, room - result.length);
        std::uint32_t received = 0;
        const auto status =
            channel::recv(peer, {reinterpret_cast<std::uint8_t*>(rest.data()), rest.size()}, received, result.reason);
        const bool failed = status != channel::status::ok && status != channel::status::closed;
        if (failed && !(channel::may_end_in_an_error && result.length > 0))
            return note_failure<channel>(status, result);
        if (received == 0)
            return;
        result.length += received;
        buffer[result.length] = '\0';
    }
    result.status = tg_http_status::response_too_large;
}

template <class channel>
tg_http_result exchange(std::string_view host, std::string_view port, std::string_view request, std::span<char> buffer)
{
    tg_http_result result;
    if (buffer.size() < 2) {
        result.status = tg_http_status::invalid_argument;
        return result;
    }
    buffer[0] = '\0';
    typename channel::connection peer;
    auto status = channel::connect(peer, host, port, result);
    if (status == channel::status::ok)
        status = send_all<channel>(peer, request, result.reason);
    if (status == channel::status::ok)
        receive_all<channel>(peer, buffer, result);
    else
        note_failure<channel>(status, result);
    return result;
}

using sender = tg_http_result (*)(std::string_view host, std::string_view port, std::string_view request,
                                  std::span<char> buffer);

// A path can hold a bot's token, so the request doesn't outlive its sending.
template <class text, class function>
tg_http_result build_and_send(function build, sender send, std::string_view host, std::string_view port,
                              std::span<char> buffer)
{
    text request;
    const tg_at_scope_end forget([&] { tg_wipe(&request, sizeof request); });
    tg_http_result result;
    result.status = build(request);
    return result.status == tg_http_status::ok ? send(host, port, request, buffer) : result;
}

tg_http_result get(sender send, std::string_view host, std::string_view port, std::string_view path,
                   std::span<char> buffer)
{
    const auto build = [&](tg_http_get_request& request) { return tg_http_build_get_request(host, path, request); };
    return build_and_send<tg_http_get_request>(build, send, host, port, buffer);
}

tg_http_result post(sender send, std::string_view host, std::string_view port, std::string_view path,
                    std::string_view content_type, std::string_view body, std::span<char> buffer)
{
    const auto build = [&](tg_http_post_request& request) {
        return tg_http_build_post_request(host, path, content_type, body, request);
    };
    return build_and_send<tg_http_post_request>(build, send, host, port, buffer);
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

tg_http_result tg_http_get(std::string_view host, std::string_view port, std::string_view path, std::span<char> buffer)
{
    return get(tg_http_send_request, host, port, path, buffer);
}

tg_http_result tg_http_post(std::string_view host, std::string_view port, std::string_view path,
                            std::string_view content_type, std::string_view body, std::span<char> buffer)
{
    return post(tg_http_send_request, host, port, path, content_type, body, buffer);
}

tg_http_result tg_https_get(std::string_view host, std::string_view port, std::string_view path, std::span<char> buffer)
{
    return get(tg_https_send_request, host, port, path, buffer);
}

tg_http_result tg_https_post(std::string_view host, std::string_view port, std::string_view path,
                             std::string_view content_type, std::string_view body, std::span<char> buffer)
{
    return post(tg_https_send_request, host, port, path, content_type, body, buffer);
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
                                    std::span<char> buffer)
{
    return exchange<plain>(host, port, request, buffer);
}

tg_http_result tg_https_send_request(std::string_view host, std::string_view port, std::string_view request,
                                     std::span<char> buffer)
{
    return exchange<over_tls>(host, port, request, buffer);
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
