/*
 * Sends a built request, opens its answer and sorts the result into outcomes. The other functions
 * judge such an outcome afterwards, partly from globals like tg_mtproto_query_fail and
 * tg_mtproto_gzip_overflow, so they have to be called before another request changes these.
 */
#include "tg_ask.hpp"

#include "tg_mtproto_gzip.hpp"
#include "tg_mtproto_transport.hpp"
#include "tg_scan.hpp"

tg_outcome tg_ask(const tg_mtproto_request_target& target, tg_bytes_in request, tg_mtproto_rpc_result& answer,
                  const tg_mtproto_report& report, std::uint32_t packet_limit)
{
    answer = {};
    // An earlier answer's. Whoever gets none would ask for less, and wait once more.
    tg_mtproto_gzip_overflow = false;
    if (request.empty()) {
        report.line("query-build-failed");
        return tg_outcome::failed;
    }
    const tg_outcome result = tg_mtproto_send_saved_query_on_context(target, request, answer, report, packet_limit);
    if (result != tg_outcome::answered)
        return result;
    if (tg_mtproto_open_answer(answer, report))
        return tg_outcome::answered;
    // The answer came but couldn't be opened as a result: an error from the service counts as
    // refused, anything else as no answer.
    return answer.is_error() ? tg_outcome::refused : tg_outcome::no_answer;
}

tg_outcome tg_ask(const tg_mtproto_request_target& target, tg_bytes_in request, const tg_mtproto_report& report)
{
    tg_mtproto_rpc_result answer;
    return tg_ask(target, request, answer, report);
}

std::optional<std::uint32_t> tg_forced_wait(std::string_view refusal)
{
    // "FLOOD_WAIT_30" gives 30; a refusal without that beginning gives nothing.
    return tg_take_piece(refusal, "FLOOD_WAIT_") ? tg_parse_decimal_ulong(refusal) : std::nullopt;
}

tg_outcome tg_end_of_retry(tg_outcome retry)
{
    // The text is consulted only after a refusal, since it says nothing about other outcomes. A
    // refusal for another reason is passed on as it is.
    const bool has_to_wait = retry == tg_outcome::refused && tg_forced_wait(tg_mtproto_query_fail);
    return retry == tg_outcome::failed || has_to_wait ? tg_outcome::no_answer : retry;
}

bool tg_is_answer_too_large(tg_outcome outcome)
{
    return outcome == tg_outcome::no_answer && (tg_mtproto_gzip_overflow || tg_mtproto_reply_too_big != 0);
}

std::uint64_t tg_random_id()
{
    std::array<std::uint8_t, 8> bytes;
    tg_mtproto_probe_random(bytes);
    return tg_load_little<std::uint64_t>(bytes.data());
}
