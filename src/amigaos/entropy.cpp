/*
 * Fills the buffer from getentropy, which refuses more than 256 bytes a call, so that a larger
 * buffer gives 0.
 */
#include "entropy.hpp"

#include <unistd.h>

namespace host {

std::size_t entropy(std::span<std::uint8_t> buffer)
{
    return getentropy(buffer.data(), buffer.size()) == 0 ? buffer.size() : 0;
}

}  // namespace host
