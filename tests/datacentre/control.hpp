// The lines by which a test or a person tells the data centre what to do, and asks what it
// saw. Each is answered with any number of lines, and then with "ok" or "error: ...".
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "centre.hpp"

class control_line : public connection, public std::enable_shared_from_this<control_line> {
public:
    // The data centre ends with its owner's line.
    control_line(descriptor socket, centre& all, bool is_owner)
        : connection(std::move(socket)), all_(all), is_owner_(is_owner)
    {
    }

    void received(std::string& input) override;
    void ended() override;

private:
    void obey(std::string_view line);

    centre& all_;
    bool is_owner_;
};
