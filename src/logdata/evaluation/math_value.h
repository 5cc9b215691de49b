#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>

#include "framework/base/tagged_number.h"

namespace qtr {

enum class MathValueKind : uint8_t {
    None,
    Int, ///< also truth values, as 0 and 1
    UInt,
    F64,
    // References, which the machine replaces by values when needed. Their payload is an index in the program.
    ChannelName,
    Channel,
    Variable,
    InputVariable,
};

/// A number or a reference in a script that is running.
struct MathValue {
    MathValueKind kind = MathValueKind::None;
    uint64_t payload = 0;

    constexpr MathValue() = default;
    constexpr MathValue(MathValueKind kind, uint64_t payload) : kind(kind), payload(payload) {}
    constexpr MathValue(int64_t number) : kind(MathValueKind::Int), payload(uint64_t(number)) {}
    constexpr MathValue(bool truth) : MathValue(int64_t(truth)) {}
    constexpr MathValue(uint64_t number) : kind(MathValueKind::UInt), payload(number) {}
    constexpr MathValue(double number) : kind(MathValueKind::F64), payload(std::bit_cast<uint64_t>(number)) {}

    bool isNumber() const { return kind != MathValueKind::None && !isReference(); }
    bool isReference() const { return kind > MathValueKind::F64; }
    bool isReal() const { return kind == MathValueKind::F64; }

    /// Returns the value of a number of any kind.
    double toReal() const {
        return isReal()                     ? std::bit_cast<double>(payload)
               : kind == MathValueKind::Int ? double(int64_t(payload))
                                            : double(payload);
    }
    /// True also for NaN.
    bool isNonZero() const { return isReal() ? toReal() != 0 : payload != 0; }
    /// Returns the value as a sample. References and empty values become NaN.
    quor::TaggedNumber toSample() const {
        using Tag = quor::TaggedNumber::Tag;
        if (!isNumber()) return quor::TaggedNumber::quietNaN();
        return {payload, isReal() ? Tag::Double : kind == MathValueKind::Int ? Tag::Int64 : Tag::UInt64};
    }

    /// True if kind and bits are the same.
    bool operator==(const MathValue&) const = default;
};

/// Converts a real number to an integer, without its fraction. Returns the lowest integer for NaN, and for
/// numbers beyond 64 bits.
inline int64_t truncateToInt(double number) {
    return quor::TaggedNumber(number).toInt64();
}

/// The values of consecutive samples. Each sample has a lane.
struct MathValueBlock {
    static constexpr size_t mostLanes = 64;

    size_t count = 0;
    std::array<MathValueKind, mostLanes> kinds{};
    std::array<uint64_t, mostLanes> payloads{};

    MathValue operator[](size_t lane) const { return {kinds[lane], payloads[lane]}; }
    /// `real` is only valid for lanes with real numbers, `integer` only for signed integers.
    double real(size_t lane) const { return std::bit_cast<double>(payloads[lane]); }
    int64_t integer(size_t lane) const { return int64_t(payloads[lane]); }
    uint64_t bits(size_t lane) const { return payloads[lane]; }

    void set(size_t lane, MathValue value) {
        kinds[lane] = value.kind;
        payloads[lane] = value.payload;
    }
    void fill(MathValue value, size_t lanes);
    /// Sets each lane to the function's result for it. The function may read that lane and later ones.
    template <class Function>
    void generate(Function valueOf) {
        using Result = decltype(valueOf(size_t()));
        const size_t lanes = count;
        if constexpr (std::is_same_v<Result, MathValue>) {
            for (size_t lane = 0; lane < lanes; ++lane) set(lane, valueOf(lane));
        } else {
            for (size_t lane = 0; lane < lanes; ++lane) payloads[lane] = MathValue(valueOf(lane)).payload;
            kinds.fill(MathValue(Result()).kind);
        }
    }

    /// True if all lanes in use have the same kind.
    bool isUniform() const;
    bool isAll(MathValueKind kind) const { return kinds[0] == kind && isUniform(); }

    // These convert blocks without references. They throw MathVMException for lanes that aren't numbers.

    MathValueBlock& castF64();
    /// Unsigned numbers keep their bits.
    MathValueBlock& castInt();
    MathValueBlock& castUInt();
    /// A real number is false if its magnitude is below 1.
    MathValueBlock& castBool();
    /// Integers stay as they are, real numbers become signed integers.
    MathValueBlock& castRaw();
};

} // namespace qtr
