// What a transfer does without a connection.
#pragma once

#include <cstdint>
#include <optional>

#include "tg_op_context.hpp"
#include "tg_transfer.hpp"

// A lost connection ends no transfer. It is looked for after a second, two, four and so on, up to half a minute: for
// ever where somebody sees that and can end it, elsewhere for ten minutes.
class tg_transfer_outage {
public:
    // Whoever tells it before each step is somebody who sees it.
    void note_link(bool has_link) { has_link_ = has_link; }

    // After a try that found no connection. False when nobody waits for one any more.
    [[nodiscard]] bool goes_on(tg_transfer_pause& pause);
    // Waits for a moment where it's known that there is no link: each try would keep the user waiting. A connection
    // that is still there is used.
    [[nodiscard]] bool awaits_link(const tg_mtproto_auth_context& channel) const;
    bool lasts() const { return tries_ != 0; }
    void end() { tries_ = 0; }

    // After so many seconds without a byte a connection is opened anew. The next one has twice the time, since on a
    // slow line a part may just take longer.
    std::uint32_t longest_silence() const { return longest_silence_; }
    void note_silence(const tg_mtproto_auth_context& ended);

private:
    std::optional<bool> has_link_;
    std::uint32_t tries_ = 0;
    std::int64_t began_ = 0;  // in milliseconds
    std::uint32_t longest_silence_ = 30;
};

// Whether a request found no connection, or one that ended at once. Who is silent for long is there.
bool tg_found_no_link(tg_outcome outcome, const tg_mtproto_request_target& asked);

// The connection for parts of files after a try that found none: an address for files that takes none has an
// understudy, as long as there is one.
const tg_mtproto_request_target& tg_files_after(const tg_mtproto_request_target& failed,
                                                const tg_mtproto_op_context& home);

// Before each step of a transfer whose user sees it wait, and can end it.
struct tg_upload;
struct tg_download;
void tg_transfer_note_link(tg_upload& upload, bool has_link);
void tg_transfer_note_link(tg_download& download, bool has_link);
