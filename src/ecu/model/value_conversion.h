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

/// How an object's raw numbers become physical ones, before any user scalar. The numbers compute in their own
/// types: integers are divided as integers.
struct Scaling {
    quor::TaggedNumber scale = 1.0;
    quor::TaggedNumber offset = 0.0;
    quor::TaggedNumber denominator{}; ///< of the scale; none when it is empty or 0
    bool reciprocal = false;          ///< scale / (raw + offset), not scale * raw + offset
    bool fraction = false;            ///< otherwise physical values are rounded to whole numbers
    std::shared_ptr<const FunctionTable> functionTable{}; ///< takes the place of all numbers above

    bool hasDenominator() const { return denominator.payload != 0; }
    /// The scale divided by its denominator.
    quor::TaggedNumber effectiveScale() const;
};

/// The arithmetic between raw and physical numbers, in the order in which it is chosen.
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

/// Both directions of an object's conversion, chosen once for its present settings, so that no value has to
/// ask for them. An adjustment, unless it is empty, is what the stored raw number lacks of the one that
/// counts.
struct ValueConversion {
    using Operation = quor::TaggedNumber (*)(const ComType& object, const quor::TaggedNumber& number,
                                             const quor::TaggedNumber& adjustment, const Dimensions& position,
                                             const ICalibration* calibration);

    static ConversionKind kindOf(const ComType& object, const ICalibration* calibration);
    static ValueConversion choose(const ComType& object, const ICalibration* calibration);

    Operation toPhysical = nullptr;
    Operation toRaw = nullptr;
    /// For which they were chosen; only to be compared.
    const UserScalar* userScalar = nullptr;
};

/// The nearest whole number, in the same floating type; halves are rounded away from zero, and zero has no
/// sign. Integers stay as they are.
quor::TaggedNumber roundTaggedNumber(const quor::TaggedNumber& number);

// The limits of conversions. Their minimum is never above their maximum.

/// All physical values that a cell can have.
ValueRange typeRange(const ComType& object, const Dimensions& position, const ICalibration* calibration);
/// The same for all cells together.
ValueRange typeRangeOverCells(const ComType& object, const ICalibration* calibration);
/// What two raw numbers become in all cells.
ValueRange physicalRangeOverCells(const ComType& object, const ValueRange& raw,
                                  const ICalibration* calibration);

} // namespace quorcom
