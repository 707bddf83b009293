// The Bot API as a test wants it: a port where each request gets the next answer.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>
#include <thread>
#include <vector>

#include "test_drawer.hpp"
#include "test_peer.hpp"

// An answer to getUpdates.
inline std::string updates(const std::string& list)
{
    return "HTTP/1.1 200 OK\r\n\r\n{\"ok\":true,\"result\":[" + list + "]}";
}

class bot_server {
public:
    explicit bot_server(std::vector<std::string> answers)
        : thread_([this, answers = std::move(answers)] {
              for (const std::string& answer : answers) {
                  test_peer peer = port_.accept();
                  std::string request = peer.receive_to("\r\n\r\n");
                  if (request.starts_with("POST"))
                      request += peer.receive_to("\"}");
                  requests_.push_back(std::move(request));
                  peer.send(answer);
              }
          })
    {
        setenv("SORVANE_DC_PORT", port_.number().c_str(), 1);
        write_file("token", "1004:secret\r\n");
    }
    ~bot_server()
    {
        if (thread_.joinable())
            thread_.join();
    }

    // Once all answers are given.
    const std::vector<std::string>& requests()
    {
        thread_.join();
        return requests_;
    }

private:
    test_port port_;
    std::vector<std::string> requests_;
    std::thread thread_;
};

// What a function prints, with its exit status in front.
template <class function>
std::string printed(function run)
{
    testing::internal::CaptureStdout();
    const int status = run();
    return std::to_string(status) + "|" + testing::internal::GetCapturedStdout();
}
