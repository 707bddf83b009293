// Connections, and what has to happen later, all in one thread.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// A file descriptor that is closed with its object.
class descriptor {
public:
    explicit descriptor(int number) : number_(number) {}
    descriptor(descriptor&& other) noexcept : number_(other.number_) { other.number_ = -1; }
    descriptor& operator=(descriptor&&) = delete;
    ~descriptor();

    operator int() const { return number_; }

private:
    int number_;
};

class connection {
public:
    explicit connection(descriptor input) : descriptor_(std::move(input)) {}
    virtual ~connection() = default;

    // Takes from what has arrived so far as much as it can use.
    virtual void received(std::string& input) = 0;
    virtual void ended() {}
    // Nothing of either side gets through, and neither is told.
    virtual bool is_on_dead_link() const { return false; }

    void send(std::string_view bytes);
    // As soon as everything sent is out. What still arrives is thrown away, so that the other
    // side finds an orderly end and no reset.
    void close() { closing_ = true; }

private:
    friend class loop;

    // False when the other side is gone.
    bool read();
    bool write();
    bool wants_to_write() const { return !output_.empty() || (closing_ && !is_shut_); }

    descriptor descriptor_;
    std::string input_;
    std::string output_;
    bool closing_ = false;
    bool is_shut_ = false;
};

class loop {
public:
    using action = std::function<void()>;
    using greeter = std::function<std::shared_ptr<connection>(descriptor)>;

    // Gives the port, which is a free one when 0 is asked for, or 0 when it is taken. The
    // address must be one of this machine's loopback device.
    std::uint16_t listen(const std::string& address, std::uint16_t port, greeter greet);
    void add(std::shared_ptr<connection> next) { connections_.push_back(std::move(next)); }

    void after(std::chrono::milliseconds delay, action what);
    // Once all connections have been silent for a moment.
    void when_silent(action what) { patient_.push_back(std::move(what)); }

    void run();
    void stop() { running_ = false; }

private:
    using clock = std::chrono::steady_clock;

    struct listener {
        descriptor socket;
        greeter greet;
    };

    int patience() const;
    void run_due();
    void greet(const listener& door);
    void serve(connection& peer, short events);

    std::vector<listener> listeners_;
    std::vector<std::shared_ptr<connection>> connections_;
    std::multimap<clock::time_point, action> later_;
    std::vector<action> patient_;
    bool running_ = true;
};
