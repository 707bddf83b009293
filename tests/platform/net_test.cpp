/*
 * Drives the network functions against real sockets on the loopback address, with the test playing
 * the peer. The fixture holds the connection, the reason and the byte count that the calls fill
 * in. The time-out and the break check are set apart from any connection, so the tests set those
 * they depend on before they wait. Several tests measure real time and therefore take seconds. TLS
 * at the end is only expected to decline.
 */
#include <gtest/gtest.h>

#include <array>
#include <chrono>
#include <csignal>
#include <string>
#include <thread>
#include <vector>

#include "signals.hpp"
#include "test_peer.hpp"
#include "tg_net.hpp"
#include "tg_tls.hpp"

namespace {

// Kept outside the fixture because the break checks capture nothing and have no other place for
// their state.
int breaks_asked = 0;
int break_wanted = 0;

// Counts each question, and stops the wait if break_wanted isn't 0.
int count_and_answer()
{
    ++breaks_asked;
    return break_wanted;
}

class net : public testing::Test {
protected:
    tg_net_status connect(std::string_view host, std::string_view port)
    {
        return tg_net_connect(connection, host, port, reason);
    }
    test_peer connect_to(const test_port& port)
    {
        // The system completes the connection before anybody accepts it, so one thread can play
        // both sides. EXPECT_EQ is used since the ASSERT macros can't leave a function that
        // returns a value.
        EXPECT_EQ(tg_net_status::ok, connect("127.0.0.1", port.number())) << reason.view();
        return port.accept();
    }

    tg_net_connection connection;
    tg_net_reason reason;
    std::uint32_t count = 0;
    std::array<std::uint8_t, 16> buffer{};
};

}  // namespace

TEST_F(net, connects_to_an_address_or_a_name)
{
    const test_port port;
    tg_net_set_connect_timeout_seconds(5);
    // The third is no address with four parts, but the name lookup knows it.
    for (const char* const host : {"127.0.0.1", "localhost", "127.1"}) {
        // Digits followed by something else still make a port, hence the x.
        EXPECT_EQ(tg_net_status::ok, connect(host, port.number() + "x")) << host << ": " << reason.view();
        EXPECT_TRUE(connection.connected);
        tg_net_close(connection);
        EXPECT_EQ(-1, connection.socket);
    }
    EXPECT_EQ(tg_net_status::ok, tg_net_tcp_probe("127.0.0.1", port.number(), reason));
}

TEST_F(net, refuses_what_is_no_host_or_port)
{
    // 65536 is one past the highest port. The long number doesn't fit into 64 bits, so a parser
    // that wraps around could take it for a valid port.
    for (const char* const port : {"", "0", "65536", "99999999999999999999", "http", "-1"}) {
        EXPECT_EQ(tg_net_status::invalid_argument, connect("127.0.0.1", port)) << port;
        EXPECT_EQ("", reason);
    }
    EXPECT_EQ(tg_net_status::invalid_argument, connect("", "80"));
    // No host name may be this long, so the lookup fails whatever the network is like.
    EXPECT_EQ(tg_net_status::resolve_failed, connect(std::string(300, 'a'), "80"));
    EXPECT_EQ("host lookup failed", reason);
}

// Nobody listens at the first port, and nothing leads to the second address.
TEST_F(net, takes_no_failure_for_a_connection)
{
    // The temporary test_port is gone at the end of this statement, which leaves its number
    // without a listener.
    const std::string free_port = test_port().number();
    for (const std::uint32_t seconds : {0U, 1U}) {
        tg_net_set_connect_timeout_seconds(seconds);
        for (const char* const host : {"127.0.0.1", "127.255.255.255"}) {
            EXPECT_EQ(tg_net_status::connect_failed, connect(host, free_port)) << host;
            EXPECT_EQ("socket connect failed", reason);
            EXPECT_FALSE(connection.connected);
        }
    }
}

TEST_F(net, connecting_outlasts_its_time_out_but_not_the_user)
{
    // A queue of length 0 that the four connections below fill up. Further attempts then get
    // neither an answer nor a refusal, which is what a time-out needs.
    const test_port full(0);
    std::vector<test_peer> waiting;
    for (int i = 0; i < 4; ++i) {
        // Non-blocking, or connect would hang here as soon as the queue is full.
        waiting.emplace_back(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0));
        ::connect(waiting.back().socket(), full.address(), sizeof(sockaddr_in));
    }
    tg_net_set_connect_timeout_seconds(1);
    // Says no to the first question and yes from the second on. The first connect therefore goes
    // on past its one second and is stopped later. The next one meets a yes at its first question
    // and gives the other reason.
    tg_net_set_break_check([] { return ++breaks_asked > 1 ? 1 : 0; });
    EXPECT_EQ(tg_net_status::connect_failed, connect("127.0.0.1", full.number()));
    EXPECT_EQ("socket connect stopped", reason);

    EXPECT_EQ(tg_net_status::connect_failed, connect("127.0.0.1", full.number()));
    EXPECT_EQ("stopped by the user", reason);
}

TEST_F(net, tells_silence_from_the_end)
{
    const test_port port;
    test_peer peer = connect_to(port);
    EXPECT_EQ(tg_net_readable::no, tg_net_poll_readable(connection, reason));
    peer.send("hello");
    EXPECT_EQ(tg_net_status::ok, tg_net_recv(connection, buffer, count, reason));
    EXPECT_EQ("hello", tg_text_of(buffer).substr(0, count));
    EXPECT_EQ(tg_net_readable::no, tg_net_poll_readable(connection, reason, 1));
    tg_net_set_connect_timeout_seconds(2);
    EXPECT_EQ(tg_net_status::timeout, tg_net_recv(connection, buffer, count, reason));
    // Silence adds up over calls: one second in the poll and two in the receive. The first poll
    // didn't wait and adds nothing, and arriving data sets it back to 0.
    EXPECT_EQ(3U, connection.silence);
    peer.send("again");
    EXPECT_EQ(tg_net_status::ok, tg_net_recv(connection, buffer, count, reason));
    EXPECT_EQ(0U, connection.silence);

    // The reason of the first, silent second doesn't outlive it.
    tg_net_set_connect_timeout_seconds(60);
    // Nobody waits so long.
    tg_net_set_break_check([] { return ++breaks_asked > 30 ? 1 : 0; });
    // 1.2 seconds lie beyond the first wait of one second, so the end comes during a later one.
    // The thread uses peer by reference and has to be joined before peer goes away.
    std::thread late([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(1200));
        peer.close();
    });
    EXPECT_EQ(tg_net_status::closed, tg_net_recv(connection, buffer, count, reason));
    late.join();
    EXPECT_EQ("", reason);
    EXPECT_EQ(0U, count);
    EXPECT_TRUE(connection.connected);
    // The end of the stream counts as readable, because a receive would return at once. The
    // connection stays marked as connected until tg_net_close.
    EXPECT_EQ(tg_net_readable::yes, tg_net_poll_readable(connection, reason));

    tg_net_close(connection);
    EXPECT_EQ(tg_net_status::closed, tg_net_recv(connection, buffer, count, reason));
    EXPECT_EQ(tg_net_readable::failed, tg_net_poll_readable(connection, reason));
    EXPECT_EQ("socket is not open", reason);
}

struct silence {
    std::uint32_t time_out;
    // What the break check answers each time it is asked.
    int user_breaks;
    // The least time that the receive may take. The test allows 30 more for a busy machine.
    int seconds;
    int breaks_asked;
};

// GoogleTest finds this by its name and the argument's type. Without it, a failure would show the
// raw bytes of the struct.
void PrintTo(const silence& one, std::ostream* out)
{
    *out << one.time_out;
}

class net_silence : public net, public testing::WithParamInterface<silence> {};

TEST_P(net_silence, ends_a_receive)
{
    const test_port port;
    const test_peer peer = connect_to(port);
    tg_net_set_connect_timeout_seconds(GetParam().time_out);
    tg_net_set_break_check(count_and_answer);
    break_wanted = GetParam().user_breaks;
    // Reset after connecting, so that questions during the receive are the ones counted. With
    // silence{3, 0, 3, 1} that is one, after the second second. With silence{0, 1, 2, 1} the same
    // question ends the wait, which is still reported as a time-out.
    breaks_asked = 0;

    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(tg_net_status::timeout, tg_net_recv(connection, buffer, count, reason));
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
    EXPECT_EQ("socket receive timed out", reason);
    EXPECT_GE(time.count(), GetParam().seconds);
    EXPECT_LT(time.count(), GetParam().seconds + 30);
    EXPECT_EQ(GetParam().breaks_asked, breaks_asked);
    EXPECT_EQ(GetParam().time_out, tg_net_connect_timeout_seconds());
}

// Short time-outs are one wait; all others are waits of a second, and the user is asked after
// each but the first and the last.
INSTANTIATE_TEST_SUITE_P(time_out, net_silence,
                         testing::Values(silence{2, 1, 2, 0}, silence{3, 0, 3, 1}, silence{0, 1, 2, 1}));

// A resized terminal sends dozens of signals.
TEST_F(net, only_ctrl_c_cuts_a_wait_short)
{
    host::watch_signals();
    // SIGWINCH is ignored by default and wouldn't disturb a wait. A handler, even an empty one,
    // makes the system call return early with EINTR.
    struct sigaction nothing {};
    nothing.sa_handler = [](int) {};
    sigaction(SIGWINCH, &nothing, nullptr);
    const test_port port;
    const test_peer peer = connect_to(port);
    const auto seconds_under = [&](int signal, int times, std::uint32_t limit) {
        const auto start = std::chrono::steady_clock::now();
        // pthread_self is evaluated here, in the waiting thread, so the signals hit that thread
        // and no other. The jthread joins when the lambda ends, after the time has been taken.
        const std::jthread sender([=, receiver = pthread_self()] {
            for (int i = 0; i < times; ++i) {
                std::this_thread::sleep_for(std::chrono::milliseconds(50));
                pthread_kill(receiver, signal);
            }
        });
        EXPECT_EQ(tg_net_readable::no, tg_net_poll_readable(connection, reason, limit));
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    // Fifteen signals 50 ms apart take 750 ms, all within the wait, which must still last its full
    // second.
    EXPECT_GE(seconds_under(SIGWINCH, 15, 1), 1);
    EXPECT_LT(seconds_under(SIGINT, 1, 60), 50);
}

TEST_F(net, a_send_waits_no_longer_than_asked)
{
    const test_port port;
    test_peer peer = connect_to(port);
    tg_net_set_connect_timeout_seconds(1);
    // 64 MiB, more than the socket buffers take while the peer reads nothing. The first send
    // reports success with a part of it, and the loop then goes on until nothing more fits.
    const std::vector<std::uint8_t> much(64 << 20);
    EXPECT_EQ(tg_net_status::ok, tg_net_send(connection, much, count, reason));
    EXPECT_GT(count, 0U);
    EXPECT_LT(count, much.size());
    tg_net_status status = tg_net_status::ok;
    while (status == tg_net_status::ok)
        status = tg_net_send(connection, much, count, reason);
    EXPECT_EQ(tg_net_status::timeout, status);
    EXPECT_EQ("socket send timed out", reason);
    EXPECT_EQ(0U, count);

    peer.reset();
    EXPECT_EQ(tg_net_status::send_failed, tg_net_send(connection, much, count, reason));
    // Once a reset has been reported, writing again raises SIGPIPE by default, which would end the
    // process. A plain failure is expected instead.
    EXPECT_EQ(tg_net_status::send_failed, tg_net_send(connection, much, count, reason));
    EXPECT_EQ("socket send failed", reason);
    EXPECT_TRUE(connection.connected);
}

TEST(net_time_out, has_a_limit)
{
    EXPECT_EQ(3600U, tg_net_set_connect_timeout_seconds(5000));
    EXPECT_EQ(3600U, tg_net_connect_timeout_seconds());
}

// Not even a name lookup happens before the answer.
TEST(tls, is_unsupported)
{
    // Looking this name up would fail, so a net_status of ok shows that it wasn't tried. The old
    // values of net_status, reason and sent show that the calls overwrite them.
    const std::string no_name(300, 'a');
    tg_tls_connection connection;
    tg_net_status net_status = tg_net_status::timeout;
    tg_net_reason reason("old");
    EXPECT_EQ(tg_tls_status::unsupported, tg_tls_connect(connection, no_name, "443", net_status, reason));
    EXPECT_EQ(tg_net_status::ok, net_status);
    EXPECT_EQ("", reason);
    std::uint32_t sent = 1;
    EXPECT_EQ(tg_tls_status::closed, tg_tls_send(connection, tg_bytes_of("x"), sent, reason));
    EXPECT_EQ(0U, sent);
}
