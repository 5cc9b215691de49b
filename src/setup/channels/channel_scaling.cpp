/*
 * Converts raw numbers to values and back in two steps: the gain code picks the bits and their
 * sign, then a function table or a linear or reciprocal formula gives the value. The way back runs
 * the steps in reverse order and ends with `codeFromRaw`. The constructor reads the settings that
 * both directions share.
 */
#include "setup/channels/channel_scaling.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "framework/models/variant.h"
#include "framework/units/unit_scaling.h"
#include "setup/sensors/sensor_items.h"

namespace {

constexpr uint8_t lowWord = 0;
constexpr uint8_t firstCodeOfAllBits = 10;

double reciprocal(double number) {
    return number == 0 ? 0 : 1 / number;
}

/// Rounds, as conversions may cause small errors.
uint64_t nearestBits(double number) {
    return quor::Variant(std::round(number)).toUInt64();
}

} // namespace

ChannelScaling::ChannelScaling(const SetupItemAdaptor& sensor)
    : gainCode(getSensorGain(sensor)),
      isSigned(isSensorSigned(sensor)),
      multiplier(getSensorMultiplier(sensor)),
      offset(getSensorOffset(sensor)),
      isReciprocal(isSensorReciprocal(sensor)) {
    if (sensor.getTid() == TID_FUNCTION) functionTable.emplace().load(sensor);
    if (sensor.getTid() == TID_BIT_STRING) bitStrings.emplace().load(sensor);
}

bool ChannelScaling::isIdentity() const {
    // The unsigned low 16 bits count as unchanged too. Texts for numbers play no part.
    const bool areBitsKept = gainCode >= firstCodeOfAllBits || (gainCode == lowWord && !isSigned);
    return areBitsKept && !isReciprocal && multiplier == 1 && offset == 0 && !functionTable;
}

double ChannelScaling::rawFromCode(double raw) const {
    if (gainCode >= firstCodeOfAllBits) return raw;
    const uint64_t bits = nearestBits(raw);
    if (gainCode == lowWord) {
        const auto word = static_cast<uint16_t>(bits);
        return isSigned ? static_cast<int16_t>(word) : word;
    }
    // Gain code 5 shifts by 4, so 0x1234 gives 0x23, which is 35. If signed, 0x0F00 gives 0xF0,
    // which is -16.
    const auto byte = static_cast<uint8_t>(static_cast<uint16_t>(bits) >> (gainCode - 1));
    return isSigned ? static_cast<int8_t>(byte) : byte;
}

double ChannelScaling::codeFromRaw(double number) const {
    if (gainCode >= firstCodeOfAllBits) return number;
    // Clamping keeps a number that is too large from wrapping: for signed 8 bits, 200 becomes 127,
    // and gain code 5 then returns 0x7F0.
    const int count = 1 << (gainCode == lowWord ? 16 : 8), lowest = isSigned ? -count / 2 : 0;
    const uint64_t bits = nearestBits(std::clamp<double>(number, lowest, lowest + count - 1));
    return static_cast<uint16_t>(gainCode == lowWord ? bits : (bits & 0xFF) << (gainCode - 1));
}

double ChannelScaling::rawToValueLinear(double raw) const {
    const double number = rawFromCode(raw);
    // The offset isn't added in this case.
    if (isReciprocal && number == 0) return 0;
    return (isReciprocal ? 1 / number : number) * multiplier + offset;
}

double ChannelScaling::rawToValue(double raw) const {
    if (!functionTable) return rawToValueLinear(raw);
    const quor::TaggedNumber value = functionTable->lookup(rawFromCode(raw));
    return value.tag == quor::TaggedNumber::None ? std::numeric_limits<double>::quiet_NaN()
                                                 : value.toDouble();
}

double ChannelScaling::valueToRaw(double value) const {
    if (functionTable) return codeFromRaw(functionTable->reverseLookup(value).toDouble());
    // With multiplier 100 and no offset, a reciprocal raw number 4 gives 25. Here 25 becomes 0.25,
    // and then 4 again.
    const double number = quor::units::UnitScaling{multiplier, offset}.inverse().apply(value);
    return codeFromRaw(isReciprocal ? reciprocal(number) : number);
}
