// Where programs of one user find each other's public ports: a port is a socket in the user's
// private drawer, which nobody else can enter. Who calls sends a line and gets an answer, as
// often as it likes.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace host {

// Texts are UTF-8 on their way.
struct port_answer {
    std::int32_t code = 0;
    std::optional<std::string> result = {};
};

inline constexpr std::int32_t no_such_port = 20;
inline constexpr std::int32_t went_away = 15;  // behind a line, which may have been done

// A file that is closed when it goes.
class open_file {
public:
    explicit open_file(int descriptor = -1) : descriptor_(descriptor) {}
    open_file(open_file&& other) noexcept : descriptor_(other.descriptor_) { other.descriptor_ = -1; }
    open_file& operator=(open_file&&) = delete;
    ~open_file();

    int descriptor() const { return descriptor_; }
    explicit operator bool() const { return descriptor_ >= 0; }

private:
    int descriptor_;
};

// The caller's side. Empty when nobody has such a port; one left behind by a dead program is none.
open_file call_port(std::string_view name);
// Waits for the answer. Nothing when the program went away meanwhile.
std::optional<port_answer> ask_port(const open_file& port, std::string_view line);
// The two halves of it.
[[nodiscard]] bool send_question(const open_file& port, std::string_view line);
std::optional<port_answer> take_answer(const open_file& port);

// The program's side. Empty when the name is taken.
open_file listen_as(std::string_view name);
void forget_port(std::string_view name);
open_file accept_caller(const open_file& port);

enum class call_state { waits, asks, gone };
// Doesn't wait.
call_state take_question(const open_file& caller, std::string& line);
void answer(const open_file& caller, const port_answer& text);

}  // namespace host
