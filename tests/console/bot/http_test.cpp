/*
 * Checks the HTTP client with and without TLS, then its request builder and its response parser by
 * themselves. A server thread takes one request, sends a fixed answer and closes or resets the
 * connection. The client reads up to the end of the connection, so how that end comes and how much
 * room there is decide the status. An empty answer is fine at this level, and the parser is what
 * refuses it.
 */
#include <gtest/gtest.h>

#include <array>
#include <string>
#include <thread>

#include "test_peer.hpp"
#include "tg_http.hpp"

namespace {

enum class ending { orderly, reset };

// Takes one request and answers it.
class server {
public:
    // The answer isn't copied, so its text has to live until the thread has sent it.
    server(std::string_view answer, ending end)
        : thread_([this, answer, end] {
              test_peer peer = port_.accept();
              request_ = peer.receive_to("\r\n\r\n");
              peer.send(answer);
              // The reset comes after the answer, so the client may have the text and still see
              // the connection break.
              if (end == ending::reset)
                  peer.reset();
          })
    {
    }
    // This waits for a request, so a server to which nobody connects would block here.
    ~server() { thread_.join(); }

    std::string port() const { return port_.number(); }
    // Complete when the exchange is.
    const std::string& request() const { return request_; }

private:
    test_port port_;
    std::string request_;
    // The thread has to be the last member. It uses the port and the request as soon as it starts,
    // and members are made in the order they are declared.
    std::thread thread_;
};

struct exchange {
    tg_http_result result;
    std::string answer;
    std::string request;
};

using getter = tg_http_result (*)(std::string_view host, std::string_view port, std::string_view path,
                                  tg_http_answer& answer);

exchange get(getter call, std::string_view answer, ending end = ending::orderly, std::uint32_t limit = 32)
{
    tg_http_answer received(limit);
    const server peer(answer, end);
    exchange done;
    done.result = call("127.0.0.1", peer.port(), "/a", received);
    done.answer = received.text();
    // The request is read after the call has come back, as the server stores it before it answers.
    done.request = peer.request();
    return done;
}

// Both have the same signature, so one check can run for either of them.
constexpr std::array getters{tg_http_get, tg_https_get};

}  // namespace

TEST(http_get, gets_all_until_the_peer_closes)
{
    for (const getter call : getters) {
        const exchange done = get(call, "HTTP/1.0 200 OK\r\n\r\nbody");
        EXPECT_EQ("GET /a HTTP/1.0\r\nHost: 127.0.0.1\r\nConnection: close\r\n\r\n", done.request);
        EXPECT_EQ(tg_http_status::ok, done.result.status);
        EXPECT_EQ("HTTP/1.0 200 OK\r\n\r\nbody", done.answer);
        EXPECT_EQ(tg_http_status::ok, get(call, "").result.status);
    }
}

TEST(http_get, never_takes_a_full_room_for_the_end)
{
    for (const getter call : getters) {
        // A limit of 32 leaves 31 characters. With 30 there is still room when the end comes. With
        // 31 the room is full and more might follow, so it counts as too large, though what was
        // received is kept.
        EXPECT_EQ(tg_http_status::ok, get(call, std::string(30, 'x')).result.status);
        for (const std::size_t length : {31U, 1000U}) {
            const exchange done = get(call, std::string(length, 'x'));
            EXPECT_EQ(tg_http_status::response_too_large, done.result.status);
            EXPECT_EQ(std::string(31, 'x'), done.answer);
        }
        // This can't come in one piece, so the parts have to be put together in order.
        const std::string long_answer(100000, 'x');
        EXPECT_EQ(long_answer, get(call, long_answer, ending::orderly, 1 << 20).answer);
    }
}

// Many peers end a TLS connection so.
TEST(http_get, takes_a_broken_connection_for_the_end_over_tls_only)
{
    const exchange plain = get(tg_http_get, "half", ending::reset);
    // Without TLS a reset may have cut the answer off, so it is an error. The part that came is
    // kept all the same.
    EXPECT_EQ(tg_http_status::connection_error, plain.result.status);
    EXPECT_EQ(tg_net_status::recv_failed, plain.result.net_status);
    EXPECT_EQ("socket receive failed", plain.result.reason);
    EXPECT_EQ("half", plain.answer);

    const exchange over_tls = get(tg_https_get, "half", ending::reset);
    EXPECT_EQ(tg_http_status::ok, over_tls.result.status);
    EXPECT_EQ("half", over_tls.answer);

    const exchange nothing = get(tg_https_get, "", ending::reset);
    // A reset before the first byte can't pass for the end of an answer, not even over TLS.
    EXPECT_EQ(tg_http_status::connection_error, nothing.result.status);
    EXPECT_EQ(tg_tls_status::recv_failed, nothing.result.tls_status);
    EXPECT_EQ("", nothing.answer);
}

TEST(http_get, tells_why_it_has_no_connection)
{
    tg_http_answer answer(32);
    // The port is closed again at the end of this line, so nobody listens at its number.
    const std::string free_port = test_port().number();
    const tg_http_result plain = tg_http_get("127.0.0.1", free_port, "/", answer);
    EXPECT_EQ(tg_http_status::connection_error, plain.status);
    EXPECT_EQ(tg_net_status::connect_failed, plain.net_status);
    const tg_http_result over_tls = tg_https_post("127.0.0.1", free_port, "/", "text/plain", "", answer);
    // The outer layer says that the network failed and the inner one says how. Both have to come
    // through, as the reason alone is only text.
    EXPECT_EQ(tg_tls_status::net_error, over_tls.tls_status);
    EXPECT_EQ(tg_net_status::connect_failed, over_tls.net_status);
    EXPECT_EQ("socket connect failed", over_tls.reason);
}

TEST(http_request, is_built_or_refused_whole)
{
    tg_http_post_request post;
    EXPECT_EQ(tg_http_status::ok, tg_http_build_post_request("host", "/a", "text/plain", "body", post));
    EXPECT_EQ(
        "POST /a HTTP/1.0\r\nHost: host\r\nContent-Type: text/plain\r\nContent-Length: 4\r\n"
        "Connection: close\r\n\r\nbody",
        post.view());
    EXPECT_EQ(tg_http_status::ok, tg_http_build_post_request("host", "/a", "text/plain", "", post));
    EXPECT_NE(std::string_view::npos, post.view().find("Content-Length: 0\r\n"));
    // A request that doesn't fit is refused, because a cut body wouldn't match its Content-Length.
    EXPECT_EQ(tg_http_status::request_too_large,
              tg_http_build_post_request("host", "/a", "text/plain", std::string(2000, 'x'), post));

    tg_http_get_request get;
    ASSERT_EQ(tg_http_status::ok, tg_http_build_get_request("host", "", get));
    // The longest request has 511 characters. Without a path this one takes 48, so a path of 463
    // just fits and one of 464 doesn't.
    const std::size_t rest = 511 - get.size();
    EXPECT_EQ(tg_http_status::ok, tg_http_build_get_request("host", std::string(rest, 'x'), get));
    EXPECT_EQ(tg_http_status::request_too_large, tg_http_build_get_request("host", std::string(rest + 1, 'x'), get));
}

TEST(http_response, is_split)
{
    tg_http_response found;
    const auto parse = [&](std::string_view answer) {
        const tg_http_parse_status status = tg_http_parse_response(answer, found);
        // The four parts are joined with bars, so that an empty reason or header block can be
        // seen. A failed parse gives its name instead.
        return status == tg_http_parse_status::ok
                   ? std::to_string(found.status_code) + "|" + std::string(found.reason) + "|" +
                         std::string(found.headers) + "|" + std::string(found.body)
                   : std::string(tg_http_parse_status_name(status));
    };
    EXPECT_EQ("200|OK||body", parse("HTTP/1.1 200 OK\r\n\r\nbody"));
    EXPECT_EQ("404|||", parse("HTTP/1.0 404\n\n"));
    // Blanks before the code and the reason are skipped, but those inside and behind the reason
    // stay. The first empty line ends the headers, and later ones belong to the body.
    EXPECT_EQ("301|Moved  on |A: b\r\nC: d|\n\nx", parse("HTTP/1.0  301   Moved  on \r\nA: b\r\nC: d\r\n\r\n\n\nx"));
    // The code needs three digits but may start with zeros. That is why the two digits of "20" are
    // refused below.
    EXPECT_EQ("7||A: b|", parse("HTTP/1.0 007\nA: b\n\n"));
    EXPECT_EQ("incomplete", parse(""));
    // The headers have no empty line behind them, so more may be to come, which is different from
    // an answer that is wrong.
    EXPECT_EQ("incomplete", parse("HTTP/1.0 200 OK\r\nA: b\r\n"));
    for (const char* const other : {"\n\n", "\r\n\r\n", "HTTP/1.0 20\n\n", "HTTP/1.0 2x0 OK\n\n", "HTTP/1.0 20 OK\n\n",
                                    "HTTP/1.0-200-OK\n\n", "FTTP/1.0 200 OK\n\n", "HTTP/1.0000 20\n\n"})
        EXPECT_EQ("invalid-response", parse(other)) << other;
}
