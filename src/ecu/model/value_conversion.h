#pragma once

#include <cstdint>
#include <memory>

#include "ecu/model/dimensions.h"
#include "ecu/model/raw_layout.h"
#include "framework/base/tagged_number.h"

struct FunctionTable;

namespace quorcom {

class ComType;
class ICalibration;
class UserScalar;

/// The formula that converts an object's raw numbers to physical values, before any user scalar. Integers are
/// divided as integers.
struct Scaling {
    quor::TaggedNumber scale = 1.0;
    quor::TaggedNumber offset = 0.0;
    quor::TaggedNumber denominator{}; ///< divides the scale, unless it is empty or 0
    bool reciprocal = false;          ///< scale / (raw + offset), not scale * raw + offset
    bool fraction = false;            ///< if false, physical values are rounded
    std::shared_ptr<const FunctionTable> functionTable{}; ///< if set, replaces the numbers above

    bool hasDenominator() const { return denominator.payload != 0; }
    /// Returns the scale divided by its denominator.
    quor::TaggedNumber effectiveScale() const;
};

/// The ways to convert between raw and physical numbers. The first one that applies is used.
enum class ConversionKind {
    ThroughDependency,
    ThroughFunctionTable,
    ReciprocalDouble,
    ReciprocalTagged,
    IdentityDenominator,
    Identity,
    LinearDenominator,
    LinearDouble,
    LinearTagged,
};

/// The functions that convert an object's values in both directions. They are chosen once, so that its
/// settings needn't be checked for every value. An adjustment is added to the stored raw number before it is
/// converted.
struct ValueConversion {
    using Operation = quor::TaggedNumber (*)(const ComType& object, const quor::TaggedNumber& number,
                                             const quor::TaggedNumber& adjustment, const Dimensions& position,
                                             const ICalibration* calibration);

    static ConversionKind kindOf(const ComType& object, const ICalibration* calibration);
    static ValueConversion choose(const ComType& object, const ICalibration* calibration);

    Operation toPhysical = nullptr;
    Operation toRaw = nullptr;
    /// The user scalar for which the functions were chosen. The pointer may only be compared.
    const UserScalar* userScalar = nullptr;
};

/// Rounds to a whole number of the same type. Halves are rounded away from zero. The result is never a
/// negative zero.
quor::TaggedNumber roundTaggedNumber(const quor::TaggedNumber& number);

// The limits of conversions. Their minimum is never above their maximum.

/// Returns the range of all physical values that a cell can have.
ValueRange typeRange(const ComType& object, const Dimensions& position, const ICalibration* calibration);
/// Returns the range of all physical values that any of the cells can have.
ValueRange typeRangeOverCells(const ComType& object, const ICalibration* calibration);
/// Returns the range of the physical values that two raw numbers have in all cells.
ValueRange physicalRangeOverCells(const ComType& object, const ValueRange& raw,
                                  const ICalibration* calibration);

} // namespace quorcom
