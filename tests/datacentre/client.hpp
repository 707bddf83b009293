// A client's connection to one of the data centres.
#pragma once

#include <memory>
#include <string>

#include "centre.hpp"
#include "key_exchange.hpp"
#include "message.hpp"
#include "session.hpp"

class client : public connection, public std::enable_shared_from_this<client> {
public:
    // At a media address, a login may have as many connections as it likes.
    client(descriptor socket, centre& all, int dc_id, bool is_for_media = false)
        : connection(std::move(socket)),
          all_(all),
          dc_id_(dc_id),
          is_for_media_(is_for_media),
          link_changes_(all.link_changes),
          exchange_(all.server_key, dc_id)
    {
    }

    void received(std::string& input) override;
    bool is_on_dead_link() const override { return all_.link == link_state::dead; }

private:
    void packet(const std::string& payload);
    void plain(const std::string& payload);
    void send_plain(const tl::value& answer);
    void encrypted(const std::string& payload);
    void check_alone(authorization& key);
    void in_session(const std::shared_ptr<session>& where, const message& next);
    void refuse(session& where, const message& request, const std::string& fault);

    centre& all_;
    int dc_id_;
    bool is_for_media_;
    int link_changes_;  // before this connection
    key_exchange exchange_;
    std::uint64_t last_plain_id_ = 0;
    bool has_begun_ = false;
};
