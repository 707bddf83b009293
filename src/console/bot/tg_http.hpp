// HTTP/1.0, plain and over TLS: one request on a connection of its own, and everything that
// comes until the peer closes it.
#pragma once

#include <cstdint>
#include <memory>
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

// An answer as it came, or the beginning of one. Its room grows with it.
class tg_http_answer {
public:
    // It has to be shorter than this.
    explicit tg_http_answer(std::uint32_t limit) : limit_(limit) {}

    std::string_view text() const { return {bytes_.get(), length_}; }

    // For whoever receives: what is free behind the text, which is nothing once that is too long.
    std::span<char> room();
    void add(std::uint32_t length) { length_ += length; }

    // Wherever it stands: some servers say in an error what they were asked.
    void blot_out(std::string_view secret);

private:
    std::unique_ptr<char[]> bytes_;
    std::uint32_t size_ = 0;
    std::uint32_t length_ = 0;
    std::uint32_t limit_;
};

struct tg_http_result {
    tg_http_status status = tg_http_status::ok;
    // What went wrong with the connection. Over TLS, the second tells more about a `net_error`
    // of the first.
    tg_tls_status tls_status = tg_tls_status::ok;
    tg_net_status net_status = tg_net_status::ok;
    tg_net_reason reason;
};

// Ends a line with what went wrong over TLS, layer by layer.
void tg_https_print_failure(const tg_http_result& result);

[[nodiscard]] tg_http_result tg_http_get(std::string_view host, std::string_view port, std::string_view path,
                                         tg_http_answer& answer);
[[nodiscard]] tg_http_result tg_http_post(std::string_view host, std::string_view port, std::string_view path,
                                          std::string_view content_type, std::string_view body, tg_http_answer& answer);
[[nodiscard]] tg_http_result tg_https_get(std::string_view host, std::string_view port, std::string_view path,
                                          tg_http_answer& answer);
[[nodiscard]] tg_http_result tg_https_post(std::string_view host, std::string_view port, std::string_view path,
                                           std::string_view content_type, std::string_view body,
                                           tg_http_answer& answer);

// The steps of the calls above.
using tg_http_get_request = tg_plain_text<512>;
using tg_http_post_request = tg_plain_text<2048>;
[[nodiscard]] tg_http_status tg_http_build_get_request(std::string_view host, std::string_view path,
                                                       tg_http_get_request& request);
[[nodiscard]] tg_http_status tg_http_build_post_request(std::string_view host, std::string_view path,
                                                        std::string_view content_type, std::string_view body,
                                                        tg_http_post_request& request);
[[nodiscard]] tg_http_result tg_http_send_request(std::string_view host, std::string_view port,
                                                  std::string_view request, tg_http_answer& answer);
[[nodiscard]] tg_http_result tg_https_send_request(std::string_view host, std::string_view port,
                                                   std::string_view request, tg_http_answer& answer);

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
