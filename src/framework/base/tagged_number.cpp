#include "framework/base/tagged_number.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <limits>
#include <utility>

namespace quor {

namespace {

using Tag = TaggedNumber::Tag;
// A type for every signed and unsigned payload, and for their sums.
__extension__ using Wide = __int128;

// Converts a number as processors do: if it doesn't fit, the result is the lowest integer.
template <typename Integer>
Integer truncateTo(double value) {
    constexpr double limit = -static_cast<double>(std::numeric_limits<Integer>::min());
    const double whole = std::trunc(value);
    return whole >= -limit && whole < limit ? static_cast<Integer>(whole)
                                            : std::numeric_limits<Integer>::min();
}

uint64_t truncateToUnsigned(double value) {
    constexpr double half = 0x1p63;
    if (value >= half && value < 2 * half) return static_cast<uint64_t>(value);
    return static_cast<uint64_t>(truncateTo<int64_t>(value));
}

// True for the types that are read as floating numbers. Half is read as an integer.
bool isDecoded(Tag tag) {
    return tag == Tag::Float || tag == Tag::Double;
}

float toFloat(const TaggedNumber& number) {
    if (number.tag == Tag::Float) return std::bit_cast<float>(static_cast<uint32_t>(number.payload));
    if (number.tag == Tag::Double) return static_cast<float>(number.toDouble());
    return number.isSigned() ? static_cast<float>(static_cast<int64_t>(number.payload))
                             : static_cast<float>(number.payload);
}

Wide toWide(const TaggedNumber& number) {
    return number.isSigned() ? Wide(static_cast<int64_t>(number.payload)) : Wide(number.payload);
}

TaggedNumber fromWide(Wide value, Tag tag) {
    return {static_cast<uint64_t>(value), tag};
}

uint64_t signExtend(uint32_t value) {
    return static_cast<uint64_t>(static_cast<int64_t>(static_cast<int32_t>(value)));
}

uint64_t unsignedPayload(const TaggedNumber& number, uint32_t mask) {
    return (isDecoded(number.tag) ? static_cast<uint64_t>(number.toInt64()) : number.payload) & mask;
}

// Returns a number as an integer of 32 bits.
uint32_t signedBits(const TaggedNumber& number) {
    if (!isDecoded(number.tag)) return static_cast<uint32_t>(number.payload);
    return static_cast<uint32_t>(truncateTo<int32_t>(number.toDouble()));
}

// Keeps a positive number positive, even if its bit 23 is set.
uint64_t int24Payload(uint32_t bits) {
    return signExtend(bits & 0x80000000 ? bits | 0xFF000000 : bits & 0x00FFFFFF);
}

uint64_t payloadAs(const TaggedNumber& number, Tag target) {
    switch (target) {
        case Tag::UInt8:
            return unsignedPayload(number, 0xFF);
        case Tag::UInt16:
            return unsignedPayload(number, 0xFFFF);
        case Tag::UInt24:
            return unsignedPayload(number, 0xFFFFFF);
        case Tag::UInt32:
            return unsignedPayload(number, 0xFFFFFFFF);
        case Tag::UInt64:
            return isDecoded(number.tag) ? truncateToUnsigned(number.toDouble()) : number.payload;
        case Tag::Int8:
            return signExtend(static_cast<uint32_t>(static_cast<int8_t>(signedBits(number))));
        case Tag::Int16:
            return signExtend(static_cast<uint32_t>(static_cast<int16_t>(signedBits(number))));
        case Tag::Int24:
            return int24Payload(signedBits(number));
        case Tag::Int32:
            return signExtend(signedBits(number));
        case Tag::Int64:
            return static_cast<uint64_t>(number.toInt64());
        case Tag::Bool:
            return number.payload != 0;
        case Tag::Float:
            return TaggedNumber(toFloat(number)).payload;
        case Tag::Double:
            return TaggedNumber(number.toDouble()).payload;
        case Tag::ComCode16:
            return number.toComCode().to16();
        case Tag::ComCode24:
            return number.toComCode().to24();
        case Tag::ComCode32:
            return number.toComCode().to32();
        default:
            return number.payload;
    }
}

bool isConvertible(Tag tag) {
    constexpr Tag tags[] = {Tag::None,      Tag::UInt8,    Tag::UInt16, Tag::UInt24, Tag::UInt32,
                            Tag::UInt64,    Tag::Int8,     Tag::Int16,  Tag::Int24,  Tag::Int32,
                            Tag::Int64,     Tag::Bool,     Tag::Float,  Tag::Double, Tag::ComCode16,
                            Tag::ComCode24, Tag::ComCode32};
    return std::ranges::find(tags, tag) != std::end(tags);
}

std::partial_ordering compare(const TaggedNumber& left, const TaggedNumber& right) {
    if (left.isFloating() || right.isFloating()) return left.toDouble() <=> right.toDouble();
    return toWide(left) <=> toWide(right);
}

// True for integers that would lose digits as doubles.
bool needsIntegers(const TaggedNumber& from, const TaggedNumber& to) {
    return !from.isFloating() && !to.isFloating() && (from.byteSize() > 4 || to.byteSize() > 4);
}

// Numbers beyond this limit are divided by 1000 for computations, so that their difference stays finite.
constexpr double hugeNumber = 1e24;

uint64_t divideIntegers(const TaggedNumber& left, const TaggedNumber& right) {
    if (right.payload == 0) return 0;
    if (left.isSigned() && right.isSigned()) return static_cast<uint64_t>(toWide(left) / toWide(right));
    return left.payload / right.payload;
}

template <typename Floating, typename Integers>
TaggedNumber combine(const TaggedNumber& left, const TaggedNumber& right, Floating floating,
                     Integers integers) {
    if (left.tag == Tag::Double || right.tag == Tag::Double)
        return floating(left.toDouble(), right.toDouble());
    if (left.tag == Tag::Float || right.tag == Tag::Float) return floating(toFloat(left), toFloat(right));
    const uint32_t tag = left.isComCode() ? left.tag & ~TaggedNumber::comCodeFlag : left.tag;
    return {integers(), static_cast<Tag>(tag)};
}

} // namespace

TaggedNumber TaggedNumber::lowest(Tag tag) {
    switch (tag) {
        case Int8:
        case Int16:
        case Int24:
        case Int32:
        case Int64:
            return fromWide(-(Wide(1) << (8 * (tag & sizeMask) - 1)), tag);
        case Float:
            return std::numeric_limits<float>::lowest();
        case Double:
            return std::numeric_limits<double>::lowest();
        default:
            return {0, tag};
    }
}

TaggedNumber TaggedNumber::highest(Tag tag) {
    const unsigned bits = 8 * (tag & sizeMask);
    switch (tag) {
        case UInt8:
        case UInt16:
        case UInt24:
        case UInt32:
        case UInt64:
        case ComCode16:
        case ComCode24:
        case ComCode32:
            return fromWide((Wide(1) << bits) - 1, tag);
        case Int8:
        case Int16:
        case Int24:
        case Int32:
        case Int64:
            return fromWide((Wide(1) << (bits - 1)) - 1, tag);
        case Bool:
            return {1, tag};
        case Float:
            return std::numeric_limits<float>::max();
        case Double:
            return std::numeric_limits<double>::max();
        default:
            return {0, tag};
    }
}

TaggedNumber TaggedNumber::quietNaN() {
    return std::numeric_limits<double>::quiet_NaN();
}

bool TaggedNumber::isInvalid() const {
    return isDecoded(tag) ? std::isnan(toDouble()) : tag == None;
}

double TaggedNumber::toDouble() const {
    if (tag == Double) return std::bit_cast<double>(payload);
    if (tag == Float) return toFloat(*this);
    return isSigned() ? static_cast<double>(static_cast<int64_t>(payload)) : static_cast<double>(payload);
}

int64_t TaggedNumber::toInt64() const {
    return isDecoded(tag) ? truncateTo<int64_t>(toDouble()) : static_cast<int64_t>(payload);
}

EcuComCode TaggedNumber::toComCode() const {
    const uint32_t packed = signedBits(*this);
    if (byteSize() == 2) return EcuComCode::from16(static_cast<uint16_t>(packed));
    return byteSize() == 3 ? EcuComCode::from24(packed) : EcuComCode::from32(packed);
}

void TaggedNumber::convertTo(Tag target) {
    if (target == tag || !isConvertible(target)) return;
    payload = payloadAs(*this, target);
    tag = target;
}

TaggedNumber TaggedNumber::convertedTo(Tag target) const {
    TaggedNumber converted = *this;
    converted.convertTo(target);
    return converted;
}

void TaggedNumber::makeSigned() {
    if (!isComCode() && !isFloating()) tag = static_cast<Tag>(tag | signedFlag);
}

bool TaggedNumber::fitIntegerTag() {
    for (const Tag candidate : {Int32, UInt32, Int64, UInt64}) {
        const TaggedNumber converted = convertedTo(candidate);
        if (!(converted == *this)) continue;
        *this = converted;
        return true;
    }
    return false;
}

TaggedNumber TaggedNumber::stepped(int64_t steps) const {
    if (steps == 0 || isComCode()) return *this;
    if (tag == Float) return toFloat(*this) + toFloat(*this) / 100 * static_cast<float>(steps);
    if (tag == Double) return toDouble() / 100 * static_cast<double>(steps) + toDouble();
    return fromWide(std::clamp(toWide(*this) + steps, toWide(lowest(tag)), toWide(highest(tag))), tag);
}

bool operator==(const TaggedNumber& left, const TaggedNumber& right) {
    if (left.tag != right.tag && left.isComCode()) return left.toComCode() == right.toComCode();
    if (isDecoded(left.tag) || isDecoded(right.tag)) return left.toDouble() == right.toDouble();
    return left.payload == right.payload;
}

bool operator<(const TaggedNumber& left, const TaggedNumber& right) {
    return compare(left, right) < 0;
}

bool operator>(const TaggedNumber& left, const TaggedNumber& right) {
    return compare(left, right) > 0;
}

bool operator<=(const TaggedNumber& left, const TaggedNumber& right) {
    return left == right || left < right;
}

bool operator>=(const TaggedNumber& left, const TaggedNumber& right) {
    return left == right || left > right;
}

TaggedNumber operator+(const TaggedNumber& left, const TaggedNumber& right) {
    return combine(left, right, std::plus(), [&] { return left.payload + right.payload; });
}

TaggedNumber operator-(const TaggedNumber& left, const TaggedNumber& right) {
    return combine(left, right, std::minus(), [&] { return left.payload - right.payload; });
}

TaggedNumber operator*(const TaggedNumber& left, const TaggedNumber& right) {
    return combine(left, right, std::multiplies(), [&] { return left.payload * right.payload; });
}

TaggedNumber operator/(const TaggedNumber& left, const TaggedNumber& right) {
    return combine(left, right, std::divides(), [&] { return divideIntegers(left, right); });
}

TaggedNumber operator-(const TaggedNumber& number) {
    if (number.tag == Tag::Double) return -number.toDouble();
    if (number.tag == Tag::Float) return -toFloat(number);
    TaggedNumber negated(0 - number.payload, number.tag);
    negated.makeSigned();
    return negated;
}

TaggedNumber absolute(const TaggedNumber& number) {
    if (number.tag == Tag::Double) return std::abs(number.toDouble());
    if (number.tag == Tag::Float) return std::abs(toFloat(number));
    return number.isSigned() && toWide(number) < 0 ? -number : number;
}

TaggedNumber operator<<(const TaggedNumber& number, unsigned count) {
    return {number.payload << (count & 63), number.tag};
}

TaggedNumber operator>>(const TaggedNumber& number, unsigned count) {
    return fromWide(toWide(number) >> (count & 63), number.tag);
}

TaggedNumber lerp(const TaggedNumber& from, const TaggedNumber& to, double fraction) {
    if (needsIntegers(from, to)) {
        const Wide low = std::min(toWide(from), toWide(to));
        const Wide high = std::max(toWide(from), toWide(to));
        const double upwards = toWide(from) > low ? 1 - fraction : fraction;
        // Fixed point with 32 binary places.
        const auto steps = truncateTo<int64_t>(upwards * 0x1p32);
        const Tag tag = from.isSigned() || to.isSigned() ? Tag::Int64 : Tag::UInt64;
        return fromWide(low + ((high - low) * steps >> 32), tag);
    }
    const double scale = to.toDouble() > hugeNumber ? 1000 : 1;
    const double first = from.toDouble() / scale;
    return ((to.toDouble() / scale - first) * fraction + first) * scale;
}

double inverseLerp(const TaggedNumber& value, const TaggedNumber& from, const TaggedNumber& to) {
    if (from == to) return 0;
    if (needsIntegers(from, to)) {
        const Wide wanted = isDecoded(value.tag) ? Wide(value.toInt64()) : toWide(value);
        return static_cast<double>(wanted - toWide(from)) / static_cast<double>(toWide(to) - toWide(from));
    }
    const double scale = to.toDouble() > hugeNumber ? 1000 : 1;
    const double first = from.toDouble() / scale;
    return (value.toDouble() / scale - first) / (to.toDouble() / scale - first);
}

} // namespace quor
