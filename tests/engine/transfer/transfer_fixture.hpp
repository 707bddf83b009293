// Nora at her own data centre, who sends files to herself and fetches them.
#pragma once

#include <chrono>
#include <functional>
#include <utility>

#include "test_connection.hpp"
#include "tg_ask.hpp"
#include "tg_download.hpp"
#include "tg_upload.hpp"

class transfer_test : public connected_test {
protected:
    transfer_test() { chat.port = port_; }

    // No two places in it are alike.
    static std::string content(std::size_t size)
    {
        std::string bytes(size, '\0');
        std::uint32_t state = 1;
        for (char& byte : bytes)
            byte = static_cast<char>((state = state * 1664525 + 1013904223) >> 24);
        return bytes;
    }

    // The first calls of a method are answered as ever, and then something happens.
    void disturb(std::string_view method, int after, std::string_view steps)
    {
        for (int i = 0; i < after; ++i)
            datacentre.script(method, "answer");
        datacentre.script(method, steps);
    }

    // Fetches the newest file, or that of a message.
    tg_downloaded fetch(std::uint32_t message_id = 0) { return tg_mtproto_file_download(chat, message_id, log, {}); }

    // The calls of a method since the last look.
    std::vector<std::string> calls_of(std::string_view method)
    {
        std::vector<std::string> calls = datacentre.calls();
        std::erase_if(calls, [&](const std::string& call) { return !call.starts_with(method); });
        return calls;
    }

    // Ends the connection, and for a moment a new one finds nobody.
    void step_without_network(const std::function<tg_transfer_step()>& step)
    {
        tg_mtproto_close_auth_context(context);
        const std::string port = std::exchange(port_, std::string(port_.size() - 1, '0') + '1');
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(200);
        while (std::chrono::steady_clock::now() < end && step() == tg_transfer_step::more) {
        }
        port_ = port;
    }

    tg_mtproto_op_context chat{target, {{tg_peer_kind::self}}};

private:
    std::string port_ = datacentre.port();
};
