#pragma once

#include <span>

#include "framework/base/can_bit_field.h"
#include "framework/base/guarded_object.h"
#include "setup/channels/can_signal_layout.h"

class SetupChannel;

/// The bits of a frame that carry the simulated value of an input.
struct SimCanSignal {
    SimCanSignal(SetupChannel* input, const CanDbcData& layout);

    quor::GuardedPtr<SetupChannel> input;
    quor::CanBitField field;
    CanDataType dataType;

    /// Writes the input's value into a frame. Returns false if there is no value.
    bool encode(std::span<uint8_t> frame) const;
};
