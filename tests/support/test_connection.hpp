// A connection to the test data centre, with Nora's authorization in "auth.bin".
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_tl.hpp"
#include "tg_mtproto_receive.hpp"
#include "tg_mtproto_saved_query.hpp"
#include "tg_mtproto_wrapper.hpp"
#include "tg_net.hpp"

class connected_test : public testing::Test {
protected:
    connected_test()
    {
        // On a busy machine, answers take their time. A test of silence sets less.
        tg_net_set_connect_timeout_seconds(60);
        write_file("auth.bin", datacentre.authorize(2).file_text);
    }

    // Anew, whether or not there was a connection.
    void connect()
    {
        ASSERT_EQ(tg_mtproto_open_status::open,
                  tg_mtproto_load_auth_context({host, datacentre.port(), "", "auth.bin", "", &context}, {log, "test"}));
    }

    static inline const std::vector<std::uint8_t> get_config = tl_bytes(0xc4f9186b);

    const test_drawer drawer;
    test_datacentre datacentre;
    captured_stream log;
    tg_mtproto_auth_context context;
    const std::string host = test_datacentre::host(2);
    const tg_mtproto_request_target target{host, datacentre.port(), "12345", "auth.bin", "2", &context};
    tg_mtproto_rpc_result answer;
};
