/*
 * Each test puts one question to a lower layer, prints the outcome on standard output and returns
 * 0 or 2. Results come back through out-parameters, so a status is looked at before the value
 * beside it is used. The HTTP and HTTPS tests share one round trip, which takes what differs
 * between them as a small record of functions. The preflight is a token step, a request and an
 * answer step; the first and the last can also be run alone.
 */
#include "tg_diagnostics.hpp"

#include <algorithm>
#include <cstdio>

#include "tg_format.hpp"
#include "tg_http.hpp"
#include "tg_json.hpp"
#include "tg_net.hpp"
#include "tg_platform.hpp"
#include "tg_secret.hpp"
#include "tg_telegram.hpp"
#include "tg_terminal.hpp"
#include "tg_tls.hpp"

namespace {

constexpr int done = 0;
constexpr int failure = 2;

// Ends a failure's line.
int print_reason(const tg_net_reason& reason)
{
    // With an empty reason the brackets are left out but the line still ends. The fixed result
    // lets a caller report and return in one statement.
    if (!reason.empty())
        tg_print(stdout, " (%s)", reason);
    tg_print(stdout, "\n");
    return failure;
}

// Only a connection error has a network status to add, so that line has the form "failed: <http
// status> / <net status> (<reason>)".
int print_http_failure(const tg_http_result& result)
{
    tg_print(stdout, "failed: %s", tg_http_status_name(result.status));
    if (result.status == tg_http_status::connection_error)
        tg_print(stdout, " / %s", tg_net_status_name(result.net_status));
    return print_reason(result.reason);
}

// The caller has already printed the start of the line, such as "https test: ", and this goes on
// from there.
int print_https_failure(const tg_http_result& result)
{
    tg_print(stdout, "failed: ");
    tg_https_print_failure(result);
    return failure;
}

// The reason phrase is the server's own text, so it goes through tg_terminal_print_foreign and not
// straight to the output. Where it is empty, the line ends after the number without a trailing
// space.
void print_http_status(std::string_view label, const tg_http_response& response)
{
    tg_print(stdout, "%s status: %d", label, response.status_code);
    if (!response.reason.empty()) {
        tg_print(stdout, " ");
        tg_terminal_print_foreign(response.reason);
    }
    tg_print(stdout, "\n");
}

void print_http_text(std::string_view text)
{
    tg_terminal_print_foreign(text);
    tg_print(stdout, "\n");
}

// What differs between the two protocols. The name is also the label at the start of the printed
// lines.
struct http_scheme {
    const char* name;
    tg_http_result (*get)(std::string_view host, std::string_view port, std::string_view path, tg_http_answer& answer);
    int (*print_failure)(const tg_http_result& result);
};

// Gives 2 only when the request itself fails. An answer that can't be parsed is still a success,
// unlike in tg_diagnostics_preflight_answer.
int test_round_trip(const http_scheme& scheme, std::string_view host, std::string_view port, std::string_view path)
{
    // Lives to the end of the function, so it covers the caller's host and path as well as the
    // server's text.
    const tg_terminal_utf8 words;
    tg_http_answer received(2048);
    const tg_http_result result = scheme.get(host, port, path, received);
    tg_print(stdout, "%s test: ", scheme.name);
    if (result.status != tg_http_status::ok)
        return scheme.print_failure(result);
    tg_print(stdout, "%s:%s%s ok, received %lu bytes\n", host, port, path, received.text().size());

    // From here on nothing fails: the round trip worked, whatever it brought.
    const std::string_view answer = received.text();
    tg_http_response response;
    const tg_http_parse_status status = tg_http_parse_response(answer, response);
    if (status != tg_http_parse_status::ok) {
        tg_print(stdout, "%s parse: failed: %s\n", scheme.name, tg_http_parse_status_name(status));
        // Without a parsed response there is no body to pick out, so the whole answer is shown.
        print_http_text(answer);
        return done;
    }
    print_http_status(scheme.name, response);
    tg_print(stdout, "%s body: %lu bytes\n", scheme.name, response.body.size());
    print_http_text(response.body);
    return done;
}

}  // namespace

int tg_diagnostics_net_test(std::string_view host, std::string_view port)
{
    const tg_terminal_utf8 words;
    tg_net_reason reason;
    // The reason is only read on the failing path, where it follows the name of the status in
    // brackets.
    const tg_net_status status = tg_net_tcp_probe(host, port, reason);
    if (status == tg_net_status::ok) {
        tg_print(stdout, "net test: %s:%s ok\n", host, port);
        return done;
    }
    tg_print(stdout, "net test: %s:%s failed: %s", host, port, tg_net_status_name(status));
    return print_reason(reason);
}

int tg_diagnostics_http_test(std::string_view host, std::string_view port, std::string_view path)
{
    return test_round_trip({"http", tg_http_get, print_http_failure}, host, port, path);
}

int tg_diagnostics_https_test(std::string_view host, std::string_view port, std::string_view path)
{
    return test_round_trip({"https", tg_https_get, print_https_failure}, host, port, path);
}

int tg_diagnostics_rng_test()
{
    // Success is not taken on the generator's word alone: at least one of the 32 bytes must differ
    // from zero. A generator that reports success but leaves nothing except zeros counts as
    // unavailable. When the call fails, the bytes aren't looked at.
    tg_secret_bytes<32> bytes;
    const bool works =
        tg_platform_random_bytes(bytes) && std::ranges::any_of(bytes, [](auto byte) { return byte != 0; });
    tg_print(stdout, "secure rng: %s\n", works ? "available" : "unavailable");
    return works ? done : failure;
}

// Reports settings and makes no connection, so the exit status is 0 whatever they are.
int tg_diagnostics_tls_status()
{
    const bool validates = tg_tls_certificate_validation_enabled();
    tg_print(stdout,
             "telegram tls status:\n"
             "platform: %s\n"
             "transport encryption: platform TLS backend when available\n"
             "server name indication: enabled by supported TLS backends\n"
             "certificate validation requested: %s\n",
             tg_platform_name(), validates ? "yes" : "no");
    const tg_terminal_utf8 words;
    // Null means that no file was set, and the line is then left out. The same goes for the path
    // below.
    if (const char* const file = tg_tls_certificate_ca_file(); file != nullptr)
        tg_print(stdout, "certificate ca file: %s\n", file);
    if (const char* const path = tg_tls_certificate_ca_path(); path != nullptr)
        tg_print(stdout, "certificate ca path: %s\n", path);
    tg_print(stdout, validates ? "hostname verification: requested\n"
                                 "security note: validation support depends on the platform TLS backend\n"
                               : "certificate validation plan: use --tls-verify with a CA file or CA path\n"
                                 "security note: use only test bots and disposable tokens without validation\n");
    return done;
}

int tg_diagnostics_json_test(std::string_view json, std::string_view field)
{
    tg_json_value value;
    const tg_json_status status = tg_json_object_get(json, field, value);
    if (status != tg_json_status::ok) {
        tg_print(stdout, "json test: failed: %s\n", tg_json_status_name(status));
        return failure;
    }
    // Made only here, since the failure line above doesn't quote the field or the JSON.
    const tg_terminal_utf8 words;
    // The values that are words already show as they are.
    tg_print(stdout, "json field: %s\njson type: %s\njson value: %s\n", field, tg_json_value_type_name(value.type),
             value.text);
    return done;
}

int tg_diagnostics_telegram_json_test(std::string_view json)
{
    tg_telegram_response response;
    tg_json_status json_status = tg_json_status::ok;
    const tg_telegram_status status = tg_telegram_parse_response(json, response, json_status);
    if (status == tg_telegram_status::ok) {
        const tg_terminal_utf8 words;
        tg_print_telegram_response(response);
        return done;
    }
    tg_print(stdout, "telegram json test: failed: %s", tg_telegram_status_name(status));
    // These are the two outcomes for which the JSON status is printed. For others it may still
    // hold the ok it began with, which would be misleading in a failure's line.
    if (status == tg_telegram_status::json_error || status == tg_telegram_status::missing_ok)
        tg_print(stdout, " / %s", tg_json_status_name(json_status));
    tg_print(stdout, "\n");
    return failure;
}

int tg_diagnostics_telegram_path_test(std::string_view token, std::string_view method)
{
    tg_telegram_path path;
    const tg_telegram_status status = tg_telegram_build_bot_path(token, method, path);
    if (status != tg_telegram_status::ok) {
        tg_print(stdout, "telegram path test: failed: %s\n", tg_telegram_status_name(status));
        return failure;
    }
    // The path contains the token, so a fixed word stands in its place. The length alone shows
    // that a path was built.
    tg_print(stdout, "telegram host: %s\ntelegram path: <redacted>\ntelegram path length: %lu\n",
             tg_telegram_api_host(), path.size());
    return done;
}

// Has three outcomes: a loaded token gives 0, a file that can't be opened is called missing and
// also gives 0, and the rest gives 2. Only the token's size is printed, not its text.
int tg_diagnostics_preflight_token(const char* token_file)
{
    tg_telegram_token token;
    tg_file_status file_status = tg_file_status::ok;
    const tg_telegram_status status = tg_telegram_load_token_file(token_file, token, file_status);

    const tg_terminal_utf8 words;
    // The second line is left open here; each branch below finishes it.
    tg_print(stdout, "telegram preflight token file: %s\ntelegram preflight token file: ", token_file);
    if (status == tg_telegram_status::ok) {
        tg_print(stdout, "present, %lu bytes\n", token.size());
        return done;
    }
    // The file status is consulted only for file_error, both to tell a missing file and to add its
    // name to the failure.
    const bool no_file = status == tg_telegram_status::file_error;
    if (no_file && file_status == tg_file_status::open_failed) {
        tg_print(stdout, "missing\n");
        return done;
    }
    tg_print(stdout, "failed: %s", tg_telegram_status_name(status));
    if (no_file)
        tg_print(stdout, " / %s", tg_file_status_name(file_status));
    tg_print(stdout, "\n");
    return failure;
}

// Here an answer that can't be parsed is a failure, because without a status code nothing shows
// that the host is in order.
int tg_diagnostics_preflight_answer(std::string_view answer)
{
    tg_print(stdout, "telegram preflight https: received %lu bytes\n", answer.size());
    tg_http_response response;
    const tg_http_parse_status status = tg_http_parse_response(answer, response);
    if (status != tg_http_parse_status::ok) {
        tg_print(stdout, "telegram preflight http parse: failed: %s\n", tg_http_parse_status_name(status));
        return failure;
    }
    print_http_status("telegram preflight http", response);
    // Redirects count as reached, since they too show that the host answers: 302 gives "ok" and 0,
    // while 404 gives "failed" and 2.
    const bool reached = response.status_code >= 200 && response.status_code < 400;
    tg_print(stdout, "telegram preflight: %s\n", reached ? "ok" : "failed");
    return reached ? done : failure;
}

int tg_diagnostics_telegram_preflight(const char* token_file)
{
    // A bad token file ends the preflight before the network is used. A missing one gives 0, so
    // the request still goes out; it asks for "/" and needs no token.
    if (const int status = tg_diagnostics_preflight_token(token_file); status != done)
        return status;
    tg_http_answer answer(4096);
    const tg_http_result result = tg_https_get(tg_telegram_api_host(), "443", "/", answer);
    if (result.status != tg_http_status::ok) {
        // Begins the line that print_https_failure continues.
        tg_print(stdout, "telegram preflight https: ");
        return print_https_failure(result);
    }
    return tg_diagnostics_preflight_answer(answer.text());
}
