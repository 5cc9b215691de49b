#pragma once

#include <bit>

#include "can/transmit/can_transmit_signal.h"

/// How a channel starts in a message, so that all its values have room: a received one as it comes, others as
/// floats, and logic ones in a byte.
struct SentChannelShape {
    uint16_t bitLength = 32;
    CanDataType dataType = CanDataType::Float;
    CanScaling scaling{}; ///< as DBC files tell it, of the value that the channel has

    static SentChannelShape of(const quor::RCPtr<SetupItem>& channel);

    /// The bytes of the smallest byte-aligned type that has room.
    int typeLength() const { return int(std::bit_ceil(unsigned(bitLength + 7) / 8)); }
    /// Writes all but the place. A byte-aligned signal gets the smallest type that has room.
    void writeTo(const CanTransmitSignal& signal, quor::CanEndian order) const;
};
