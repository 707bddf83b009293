// HTTP/1.0, plain and over TLS: one request on a connection of its own, and everything that
// comes until the peer closes it.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "tg_net.hpp"
#include "tg_text.hpp"
#include "tg_tls.hpp"

enum class tg_http_status {
    ok,
    invalid_argument,
    request_too_large,
    response_too_large,
    connection_error  // "net-error"; over TLS "tls-error"
};

const char* tg_http_status_name(tg_http_status status);
const char* tg_https_status_name(tg_http_status status);

struct tg_http_result {
    tg_http_status status = tg_http_status::ok;
    std::uint32_t length = 0;  // of what came, also when it is only the beginning of the answer
    // What went wrong with the connection. Over TLS, the second tells more about a `net_error`
    // of the first.
    tg_tls_status tls_status = tg_tls_status::ok;
    tg_net_status net_status = tg_net_status::ok;
    tg_net_reason reason;
};

// The answer goes into the buffer as it comes, with a NUL behind it.
[[nodiscard]] tg_http_result tg_http_get(std::string_view host, std::string_view port, std::string_view path,
                                         std::span<char> buffer);
[[nodiscard]] tg_http_result tg_http_post(std::string_view host, std::string_view port, std::string_view path,
                                          std::string_view content_type, std::string_view body, std::span<char> buffer);
[[nodiscard]] tg_http_result tg_https_get(std::string_view host, std::string_view port, std::string_view path,
                                          std::span<char> buffer);
[[nodiscard]] tg_http_result tg_https_post(std::string_view host, std::string_view port, std::string_view path,
                                           std::string_view content_type, std::string_view body,
                                           std::span<char> buffer);

// The steps of the calls above.
using tg_http_get_request = tg_plain_text<512>;
using tg_http_post_request = tg_plain_text<2048>;
[[nodiscard]] tg_http_status tg_http_build_get_request(std::string_view host, std::string_view path,
                                                       tg_http_get_request& request);
[[nodiscard]] tg_http_status tg_http_build_post_request(std::string_view host, std::string_view path,
                                                        std::string_view content_type, std::string_view body,
                                                        tg_http_post_request& request);
[[nodiscard]] tg_http_result tg_http_send_request(std::string_view host, std::string_view port,
                                                  std::string_view request, std::span<char> buffer);
[[nodiscard]] tg_http_result tg_https_send_request(std::string_view host, std::string_view port,
                                                   std::string_view request, std::span<char> buffer);

enum class tg_http_parse_status { ok, invalid_argument, incomplete, invalid_response };

const char* tg_http_parse_status_name(tg_http_parse_status status);

// Pieces of the answer itself.
struct tg_http_response {
    int status_code = 0;
    std::string_view reason;
    std::string_view headers;
    std::string_view body;
};

[[nodiscard]] tg_http_parse_status tg_http_parse_response(std::string_view answer, tg_http_response& response);
