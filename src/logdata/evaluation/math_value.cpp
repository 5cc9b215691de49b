/*
 * Converts blocks of values, in which each lane has a kind and a payload, to the kinds that
 * operations ask for. Each cast first checks that all lanes hold numbers, and throws before it
 * changes a lane. It then rewrites the lanes in place and returns the block, so that calls can be
 * chained.
 */
#include "logdata/evaluation/math_value.h"

#include <cmath>
#include <cstring>

#include "maths/math_errors.h"

namespace qtr {

namespace {

void requireNumbers(const MathValueBlock& block, const char* message) {
    for (size_t lane = 0; lane < block.count; ++lane)
        if (!block[lane].isNumber()) throw MathVMException(message);
}

constexpr const char* invalidForInt = "castInt: invalid argument type.";

} // namespace

void MathValueBlock::fill(MathValue value, size_t lanes) {
    count = lanes;
    // Sets the kind of all lanes, even those beyond the count, whose payloads stay as they were.
    kinds.fill(value.kind);
    std::fill_n(payloads.begin(), lanes, value.payload);
}

bool MathValueBlock::isUniform() const {
    // Compares the kinds with themselves, shifted by one lane, so they match only if all
    // neighbours are equal. This relies on kinds of one byte. The first test also keeps `count -
    // 1` from wrapping in an empty block.
    return count < 2 || std::memcmp(kinds.data(), kinds.data() + 1, count - 1) == 0;
}

MathValueBlock& MathValueBlock::castF64() {
    if (isAll(MathValueKind::F64)) return *this;
    requireNumbers(*this,
                   isUniform() ? "castF64: invalid argument type (a)." : "castF64: invalid argument type.");
    generate([this](size_t lane) { return (*this)[lane].toReal(); });
    return *this;
}

MathValueBlock& MathValueBlock::castInt() {
    if (isAll(MathValueKind::Int)) return *this;
    requireNumbers(*this, invalidForInt);
    // Unsigned lanes are accepted only if the whole block is unsigned; next to lanes of another
    // kind they are an error.
    if (!isUniform() && std::count(kinds.begin(), kinds.begin() + count, MathValueKind::UInt) != 0)
        throw MathVMException(invalidForInt);
    generate(
        [this](size_t lane) { return (*this)[lane].isReal() ? truncateToInt(real(lane)) : integer(lane); });
    return *this;
}

MathValueBlock& MathValueBlock::castUInt() {
    requireNumbers(*this, invalidForInt);
    generate([this](size_t lane) {
        return (*this)[lane].toSample().convertedTo(quor::TaggedNumber::UInt64).payload;
    });
    return *this;
}

MathValueBlock& MathValueBlock::castBool() {
    requireNumbers(*this, "castBool: invalid argument type.");
    generate([this](size_t lane) {
        // Reals between -1 and 1 are false, so 0.9 is false and -1.5 is true. The negated
        // comparison makes NaN true.
        return (*this)[lane].isReal() ? !(std::abs(real(lane)) < 1) : bits(lane) != 0;
    });
    return *this;
}

MathValueBlock& MathValueBlock::castRaw() {
    requireNumbers(*this, "castRaw: invalid argument type.");
    generate([this](size_t lane) {
        // Only reals change; integers keep their kind, so the block may still be mixed afterwards.
        return (*this)[lane].isReal() ? MathValue(truncateToInt(real(lane))) : (*this)[lane];
    });
    return *this;
}

} // namespace qtr
