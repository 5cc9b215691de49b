#pragma once

#include <span>

#include "ecu/model/ecu_raw.h"

namespace quorcom {

// The parts of a byte's state.
constexpr ByteState stateCodeBits = 0x1F;
constexpr ByteState staleState = 0x20;
constexpr ByteState missingState = 0x40;
constexpr ByteState lockedState = 0x80;

/// The states that a write gives its bytes: one for all, or one for each.
struct GivenStates {
    ByteState all = keepState;
    std::span<const ByteState> each{};

    ByteState operator[](size_t place) const { return each.empty() ? all : each[place]; }
};

} // namespace quorcom
