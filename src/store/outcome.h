#pragma once

#include <cstdint>

namespace Velmora5 {

/// An operation's result, and the error code that its caller records: 0 for success.
template <typename Answer>
struct Outcome {
    uint32_t error = 0;
    Answer answer{};
};

} // namespace Velmora5
