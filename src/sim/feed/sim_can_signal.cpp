/*
 * Writes the current value of a channel into its bits of a CAN frame. `encode` fetches the value,
 * `rawBits` converts it to the signal's data type, and `field` knows the position and byte order.
 */
#include "sim/feed/sim_can_signal.h"

#include <bit>

#include "setup/channels/channel_values.h"
#include "setup/channels/setup_channel.h"

namespace {

// Floating-point values keep their IEEE 754 pattern, so 1.0 as a Float gives 0x3F800000.
uint64_t rawBits(const quor::Variant& value, CanDataType type) {
    switch (type) {
        case CanDataType::Signed:
            return uint64_t(value.toInt64());
        case CanDataType::Unsigned:
            return value.toUInt64();
        case CanDataType::Float:
            return std::bit_cast<uint32_t>(value.toFloat());
        case CanDataType::Double:
            return std::bit_cast<uint64_t>(value.toDouble());
    }
    return 0;
}

} // namespace

SimCanSignal::SimCanSignal(SetupChannel* input, const CanDbcData& layout)
    : input(input),
      field{layout.startBit, layout.length,
            layout.isLittleEndian ? quor::CanEndian::Little : quor::CanEndian::Big},
      dataType(layout.dataType) {}

bool SimCanSignal::encode(std::span<uint8_t> frame) const {
    // Without an input the variant is empty and thus no number, so the frame stays unchanged.
    const quor::Variant value = input ? getCurrentValue(*input) : quor::Variant();
    if (value.isNumber()) field.write(frame, rawBits(value, dataType));
    return value.isNumber();
}
