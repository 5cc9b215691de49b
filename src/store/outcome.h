#pragma once

#include <cstdint>

namespace Velmora5 {

/// What an operation gives, and the error code that its caller is to record: 0 for success.
template <typename Answer>
struct Outcome {
    uint32_t error = 0;
    Answer answer{};
};

} // namespace Velmora5
