// Sends a line to a program's port: rx SORVANE VERSION
#include <cstdio>
#include <string>

#include "public_port.hpp"

int main(int argc, char** argv)
{
    if (argc < 3) {
        std::fputs("Usage: rx PORT LINE\nSends the line to the port, prints the result and returns the code.\n",
                   stderr);
        return 10;
    }
    const host::open_file port = host::call_port(argv[1]);
    if (!port) {
        std::fprintf(stderr, "There is no port %s.\n", argv[1]);
        return host::no_such_port;
    }
    std::string line = argv[2];
    // The shell has already split the line into words; they are joined with one space each. Quotes
    // keep wider gaps.
    for (int index = 3; index < argc; ++index)
        line += std::string(" ") + argv[index];
    const std::optional<host::port_answer> answer = host::ask_port(port, line);
    // The line may have been carried out even so; only its answer is missing.
    if (!answer) {
        std::fprintf(stderr, "%s went away.\n", argv[1]);
        return host::went_away;
    }
    // The output ends with exactly the line end that the result has, or with one added.
    if (answer->result)
        std::printf("%s%s", answer->result->c_str(), answer->result->ends_with('\n') ? "" : "\n");
    return answer->code;
}
