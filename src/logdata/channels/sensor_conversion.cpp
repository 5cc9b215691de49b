/*
 * Turns raw samples into physical numbers and back. Integers pass through byte order, gain and
 * mask in SampleBits, then through the sensor's scaling and last its function table. convertBlock
 * does this for samples of up to eight bytes; record formats and other floating bits are first
 * decoded generically, then masked and scaled as cells in scaleBlock. rawFromValue takes the steps
 * back in reverse.
 */
#include "logdata/channels/sensor_conversion.h"

#include "logdata/channels/log_sensor_info.h"
#include "logdata/channels/sample_block.h"

namespace qtr {

using quor::TaggedNumber;

namespace {

/// Applies a sensor's byte order, gain and mask to raw samples of one width.
class SampleBits {
  public:
    SampleBits(const LogSensorInfo& sensor, unsigned width, bool isSigned)
        : sensor(sensor),
          width(width),
          isSigned(isSigned),
          isReversed(sensor.hasByteOrder && sensor.isLittleEndian && (width <= 4 || width == 8)),
          hasGain(width == 2 && sensor.hasGain()),
          widthMask(lowBits(8 * width)),
          signBit(isSigned ? std::bit_floor(widthMask) : 0),
          mask(sensor.bitmask != 0 ? sensor.bitmask & widthMask : widthMask) {}

    uint64_t reduce(uint64_t raw) const {
        // Swapping all eight bytes leaves the sample in the top ones, so it is shifted down: with
        // a width of 2, 0x1234 becomes 0x3412.
        if (isReversed) raw = __builtin_bswap64(raw) >> (64 - 8 * width);
        // The gain picks eight bits of a 16-bit sample, starting at bit gain - 1: gain 5 makes
        // 0x23 of 0x1234.
        if (hasGain) raw = extendSign(raw >> (sensor.gain - 1) & 0xFF, isSigned ? 0x80 : 0);
        return extendSign(raw & mask, signBit);
    }

    TaggedNumber::Tag tag() const {
        // Rounds the size up to a power of two, so a 3-byte sample gets the tag of a 4-byte one.
        return TaggedNumber::Tag(std::bit_ceil(width) | (isSigned ? TaggedNumber::signedFlag : 0));
    }

  private:
    const LogSensorInfo& sensor;
    const unsigned width;
    const bool isSigned, isReversed, hasGain;
    // Members are initialised in the order of their declaration, and signBit and mask are computed
    // from widthMask, so it has to stay first.
    const uint64_t widthMask, signBit, mask;
};

bool isLineInDoubles(const quorcom::RationalFunction& scaling) {
    return scaling.isLinear() && scaling.numeratorGain.tag == TaggedNumber::Double;
}

void applyScaling(const quorcom::RationalFunction& scaling, std::vector<TaggedNumber>& cells) {
    const bool isLine = isLineInDoubles(scaling);
    const double gain = scaling.numeratorGain.toDouble(), offset = scaling.numeratorOffset.toDouble();
    for (TaggedNumber& cell : cells) {
        if (cell.tag == TaggedNumber::None) continue;
        if (!isLine)
            cell = scaling.evaluate(cell);
        else if (cell.isSigned() || cell.tag <= TaggedNumber::UInt32) // nearly all cells
            cell = gain * double(int64_t(cell.payload)) + offset;
        else
            cell = gain * cell.toDouble() + offset;
    }
}

void applyTable(const LogSensorInfo& sensor, std::vector<TaggedNumber>& cells) {
    if (sensor.kind() != LogSensorInfo::Kind::FunctionTable) return;
    for (TaggedNumber& cell : cells)
        if (cell.tag != TaggedNumber::None) cell = sensor.functionTable.lookup(cell);
}

TaggedNumber maskedCell(const LogSensorInfo& sensor, TaggedNumber cell, uint32_t bitsPerSample) {
    if (cell.tag == TaggedNumber::None) return cell;
    // Has to be decided before the next line, because a floating cell becomes a signed integer
    // there.
    const bool keepsOwnSign = !sensor.isSigned && cell.isSigned() && !cell.isFloating();
    if (cell.isFloating()) cell = cell.toInt64();
    cell.payload &= sensor.bitmask;
    // The mask may have cleared the upper bits, so the sign is taken anew from the top bit of the
    // storage.
    if (keepsOwnSign) cell.payload = extendSign(cell.payload, std::bit_floor(lowBits(bitsPerSample)));
    if (sensor.isSigned) {
        cell.makeSigned();
        // With the mask 0xFFF the sign bit is 0x800, so 0xFFF becomes -1.
        cell.payload = extendSign(cell.payload, std::bit_floor(sensor.bitmask));
    }
    return cell;
}

TaggedNumber::Tag rawTagOf(const LogSensorInfo& sensor, unsigned width) {
    if (!sensor.isSigned) return width == 1 ? TaggedNumber::UInt8 : TaggedNumber::UInt64;
    return width == 1 ? TaggedNumber::Int8 : sensor.gain != 0 ? TaggedNumber::Int64 : TaggedNumber::Int16;
}

} // namespace

void convertBlock(const LogSensorInfo& sensor, SampleBlock& block) {
    const RawType storage = block.layout.decodeType;
    const bool isFloating = storage == TaggedNumber::Float || storage == TaggedNumber::Double;
    const bool holdsFloatingBits = !isFloating && block.layout.arithmetic == Arithmetic::Floating;
    if ((storage >= recordRawType && storage <= packedRawType(8)) || holdsFloatingBits) {
        block.convertGeneric();
        return scaleBlock(sensor, block);
    }
    const unsigned width = isFloating ? storage & TaggedNumber::sizeMask : block.layout.stride;
    // The shifts and masks of SampleBits need 1 to 8 bytes. Blocks of other widths are left as
    // they are.
    if (width < 1 || width > 8) return;

    // Floating samples are reduced as plain bits: extending the sign of a 4-byte one would fill
    // payload bits above it.
    const SampleBits bits(sensor, width, sensor.isSigned && !isFloating);
    const TaggedNumber::Tag tag = isFloating ? TaggedNumber::Tag(storage) : bits.tag();
    block.fetchAll();
    for (TaggedNumber& cell : block.cells) cell = {bits.reduce(cell.payload), tag};
    applyScaling(sensor.scaling, block.cells);
    applyTable(sensor, block.cells);
}

void scaleBlock(const LogSensorInfo& sensor, SampleBlock& block) {
    if (sensor.bitmask != 0)
        for (TaggedNumber& cell : block.cells) cell = maskedCell(sensor, cell, block.layout.bitsPerSample());
    if (!sensor.scaling.isIdentity()) applyScaling(sensor.scaling, block.cells);
    applyTable(sensor, block.cells);
}

int64_t valueFromRaw(const LogSensorInfo& sensor, uint64_t raw, unsigned width) {
    if (width < 1 || width > 8) return 0;
    const uint64_t value = SampleBits(sensor, width, sensor.isSigned).reduce(raw);
    // reduce takes the sign from the storage, so it is extended again from the mask: 0x0FFF in two
    // bytes with the mask 0xFFF first gives 4095, then -1.
    return int64_t(sensor.isSigned ? extendSign(value, std::bit_floor(sensor.bitmask)) : value);
}

// The result isn't put into the sensor's byte order.
TaggedNumber rawFromValue(const LogSensorInfo& sensor, TaggedNumber value, unsigned width) {
    if (sensor.kind() == LogSensorInfo::Kind::FunctionTable)
        value = sensor.functionTable.reverseLookup(value);
    if (!sensor.scaling.isIdentity()) value = sensor.scaling.evaluateInverse(value);
    // Mask and shift work on the payload's bits, so the value must be an integer by then.
    if (sensor.bitmask != 0 || sensor.gain != LogSensorInfo::noGain) value.convertTo(rawTagOf(sensor, width));
    if (sensor.bitmask != 0) value.payload &= sensor.bitmask;
    return sensor.hasGain() && width != 1 ? value << unsigned(sensor.gain - 1) : value;
}

} // namespace qtr
