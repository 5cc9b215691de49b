/*
 * Converts single numbers between the raw form in which an object stores them and physical values,
 * and finds the range that those values can take. choose() reduces the object's settings to a
 * conversion kind and a set of variant bits, which select one function for each direction from a
 * table of template instances. The forward function adds the adjustment, scales, applies the user
 * scalar and rounds; the backward one works through the steps in reverse and clamps the result.
 * The range functions convert raw limits with the object's own toPhysical instead. A number with
 * the tag None means that there is no result.
 */
#include "ecu/model/value_conversion.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "ecu/model/com_type.h"
#include "ecu/model/enumeration.h"
#include "ecu/model/qin.h"
#include "ecu/model/user_scalar.h"
#include "setup/sensors/function_table.h"

namespace quorcom {

namespace {

using enum ConversionKind;

/// Converts an integer to another size. Its highest byte stays the highest one.
TaggedNumber alignToByteSize(const TaggedNumber& raw, uint32_t from, uint32_t to) {
    if (raw.isFloating()) return raw;
    // From 1 byte to 2, 0x12 becomes 0x1200. The other way, 0x1234 becomes 0x12, so the low byte
    // is lost.
    return from < to ? raw << 8 * (to - from) : raw >> 8 * (from - to);
}

uint32_t elementSizeOf(const MetaObject& object, const ICalibration* calibration) {
    return object.dataReference(defaultPosition, calibration).size;
}

/// Returns the empty number if an integer would be divided by 0.
TaggedNumber checkedQuotient(const TaggedNumber& dividend, const TaggedNumber& divisor) {
    return divisor.payload == 0 && !divisor.isFloating() ? TaggedNumber() : dividend / divisor;
}

/// Subtracts two numbers. The result can be negative even if they are unsigned.
TaggedNumber differenceOfRaws(const TaggedNumber& left, const TaggedNumber& right) {
    // Unsigned 3 - 5 wraps around. Marked as signed, the result reads as -2.
    TaggedNumber difference = left - right;
    if (left < right) difference.makeSigned();
    return difference;
}

template <ConversionKind kind>
TaggedNumber scaleRaw(const ComType& object, const TaggedNumber& raw, const ICalibration* calibration) {
    const Scaling& scaling = object.scaling();
    if constexpr (kind == ThroughDependency) {
        const MetaObject* const source = object.dimensionInput(0, calibration);
        if (!source) return {};
        // The source converts this number as if it were its own, so it must have the source's
        // element size.
        const TaggedNumber aligned =
            alignToByteSize(raw, elementSizeOf(object, calibration), elementSizeOf(*source, calibration));
        return source->toPhysical(aligned, defaultPosition, calibration);
    } else if constexpr (kind == ThroughFunctionTable) {
        return scaling.functionTable->lookup(raw);
    } else if constexpr (kind == ReciprocalDouble) {
        // With scale 100 and offset 2, raw 3 gives 100 / 5 = 20. Raw -2 has no physical value, so
        // the result is empty.
        const double divisor = raw.toDouble() + object.offsetValue();
        return divisor == 0 ? TaggedNumber() : object.scaleValue() / divisor;
    } else if constexpr (kind == ReciprocalTagged) {
        const TaggedNumber divisor = raw + scaling.offset;
        return divisor.payload == 0 ? TaggedNumber() : scaling.scale / divisor;
    } else if constexpr (kind == IdentityDenominator) {
        return raw / scaling.denominator;
    } else if constexpr (kind == Identity) {
        return raw;
    } else if constexpr (kind == LinearDenominator) {
        // Multiplying first keeps the precision of integers: scale 3, raw 5 and denominator 2 give
        // 15 / 2 = 7, while 3 / 2 * 5 would give 5.
        return scaling.scale * raw / scaling.denominator + scaling.offset;
    } else if constexpr (kind == LinearDouble) {
        return raw.toDouble() * object.scaleValue() + object.offsetValue();
    } else {
        return scaling.scale * raw + scaling.offset;
    }
}

template <ConversionKind kind>
TaggedNumber unscalePhysical(const ComType& object, const TaggedNumber& value,
                             const ICalibration* calibration) {
    const Scaling& scaling = object.scaling();
    if constexpr (kind == ThroughDependency) {
        const MetaObject* const source = object.dimensionInput(0, calibration);
        if (!source) return {};
        return alignToByteSize(source->toRaw(value, defaultPosition, calibration),
                               elementSizeOf(*source, calibration), elementSizeOf(object, calibration));
    } else if constexpr (kind == ThroughFunctionTable) {
        return scaling.functionTable->reverseLookup(value);
    } else if constexpr (kind == ReciprocalDouble) {
        const double divisor = value.toDouble();
        // Solves value = scale / (raw + offset) for raw: with scale 100 and offset 2, value 20
        // gives 100 / 20 - 2 = 3.
        return divisor == 0 ? TaggedNumber() : object.scaleValue() / divisor - object.offsetValue();
    } else if constexpr (kind == ReciprocalTagged) {
        return value.toDouble() == 0 ? TaggedNumber() : scaling.scale / value - scaling.offset;
    } else if constexpr (kind == IdentityDenominator) {
        return value * scaling.denominator;
    } else if constexpr (kind == Identity) {
        return value;
    } else if constexpr (kind == LinearDenominator) {
        // With scale 3, denominator 2 and offset 1, raw 4 is converted to 7. Here (7 - 1) * 2 / 3
        // gives 4 again.
        return checkedQuotient((value - scaling.offset) * scaling.denominator, scaling.scale);
    } else if constexpr (kind == LinearDouble) {
        return (value.toDouble() - object.offsetValue()) / object.scaleValue();
    } else {
        return checkedQuotient(value - scaling.offset, scaling.scale);
    }
}

// The bits of an operation's variant: what it does in addition to the arithmetic.
constexpr size_t withUserScalar = 1, withRounding = 2, withMasking = 4;

// This is a struct and not a function template because operationOf takes the direction as a
// template template parameter. The variant is tested at compile time, so an instance contains just
// the steps it needs.
template <ConversionKind kind, size_t variant>
struct RawToPhysical {
    static TaggedNumber run(const ComType& object, const TaggedNumber& stored, const TaggedNumber& adjustment,
                            const Dimensions& position, const ICalibration* calibration) {
        const TaggedNumber::Tag type = object.layout().type();
        TaggedNumber raw = stored.tag == type ? stored : stored.convertedTo(type);
        if (adjustment.tag != TaggedNumber::None) raw = raw + adjustment;
        // Clears the payload bits above the size of the number's type. With 1 byte, the low 8 bits
        // stay.
        if constexpr ((variant & withMasking) != 0) raw.payload &= maskOfBytes(raw.byteSize());
        TaggedNumber value = scaleRaw<kind>(object, raw, calibration);
        if constexpr ((variant & withUserScalar) != 0)
            if (const UserScalar* const scalar = object.getUserScalar(calibration))
                value = scalar->convertForward(value, position, calibration);
        // Rounding comes last. If scaling gives 0.6 and the user scalar multiplies by 10, the
        // result is 6; rounding before the user scalar would give 10.
        if constexpr ((variant & withRounding) != 0) value = roundTaggedNumber(value);
        return value;
    }
};

template <ConversionKind kind, size_t variant>
struct PhysicalToRaw {
    static TaggedNumber run(const ComType& object, const TaggedNumber& physical,
                            const TaggedNumber& adjustment, const Dimensions& position,
                            const ICalibration* calibration) {
        TaggedNumber value = physical;
        if constexpr ((variant & withUserScalar) != 0)
            if (const UserScalar* const scalar = object.getUserScalar(calibration))
                value = scalar->convertInverse(value, position, calibration);
        if (value.tag == TaggedNumber::None) return {};
        TaggedNumber raw = unscalePhysical<kind>(object, value, calibration);
        // Stops here so that a failed conversion stays empty and isn't clamped to a raw number.
        if (raw.tag == TaggedNumber::None) return {};
        if constexpr ((variant & withRounding) != 0) raw = roundTaggedNumber(raw);
        // The number that is stored has to fit the type, so clamping comes after the subtraction.
        // For an unsigned byte, 260 with adjustment 10 is stored as 250; clamping first would give
        // 245.
        if (adjustment.tag != TaggedNumber::None) raw = differenceOfRaws(raw, adjustment);
        return object.layout().signExtendToField(object.layout().clampToRawType(raw));
    }
};

template <template <ConversionKind, size_t> class Direction, size_t variants>
ValueConversion::Operation operationOf(ConversionKind kind, size_t variant) {
    // The kinds are counted by the last enumerator, so LinearTagged has to stay the last one.
    constexpr size_t kinds = size_t(LinearTagged) + 1;
    static constexpr auto operations = []<size_t... index>(std::index_sequence<index...>) {
        // With 8 variants, entry 43 is kind 43 / 8 = 5, Identity, with variant 43 % 8 = 3. The
        // lookup below relies on the same order.
        return std::array{&Direction<ConversionKind(index / variants), index % variants>::run...};
    }(std::make_index_sequence<kinds * variants>());
    return operations[size_t(kind) * variants + variant];
}

/// Returns the raw numbers next to the one that a reciprocal can't convert.
std::array<TaggedNumber, 2> besidePole(const ComType& object) {
    const RawLayout& layout = object.layout();
    const double unit = layout.isFloating() ? 1 : double(layout.unit());
    // The divisor is 0 where raw equals -offset. The pole is counted in units of the layout, so
    // that its neighbours are whole multiples of the unit.
    const double pole = -object.offsetValue() / unit;
    const ValueRange limits = layout.limits();
    const auto held = [&](double raw) {
        // A neighbour outside the limits is replaced by the maximum, which typeRange includes
        // already, so it doesn't change the range.
        return raw >= limits.minimum && raw <= limits.maximum ? layout.clampToRawType(raw) : limits.maximum;
    };
    // Both differ from the pole even if it is whole: pole 10 gives 9 and 11, pole 10.5 gives 10
    // and 11.
    return {held((std::ceil(pole) - 1) * unit), held((std::floor(pole) + 1) * unit)};
}

ValueRange enumeratedRange(const ComType& object, const Enumeration& enumeration, const Dimensions& position,
                           const ICalibration* calibration) {
    ValueRange range;
    const auto add = [&](const TaggedNumber& raw) {
        range.widen(object.toPhysical(raw, position, calibration));
    };
    // Without entries, raw 0 still gives the range a value.
    if (enumeration.entries.empty()) add(0);
    for (const Enumeration::Entry& entry : enumeration.entries) {
        add(object.rawOfEnumerationValue(entry.value, calibration));
        // An empty end means that the entry is a single value. Otherwise the end is taken as a raw
        // number in definitions from A2L, and as a physical value in others.
        if (entry.rangeEnd.tag == TaggedNumber::None) continue;
        // The end of a range may be one more than the type holds.
        add(object.definition()->fromA2l ? object.layout().clampToRawType(entry.rangeEnd)
                                         : object.toRaw(entry.rangeEnd, position, calibration));
    }
    return range;
}

template <class Visit>
void forEachCell(const ComType& object, const ICalibration* calibration, Visit visit) {
    Dimensions shape;
    // An axis of length 0 counts as 1, so that it doesn't make the product 0 and leave no cell to
    // visit.
    for (const uint32_t length : object.shape(calibration)) shape.append(std::max(length, 1U));
    for (uint32_t cell = 0; cell < shape.product(); ++cell)
        visit(shape.offsetToAxes(cell, IndexMode::LastVariesFastest));
}

} // namespace

TaggedNumber Scaling::effectiveScale() const {
    // Divides as doubles, so that 1 / 2 is 0.5 and not the integer 0.
    return hasDenominator() ? scale.toDouble() / denominator.toDouble() : scale;
}

TaggedNumber roundTaggedNumber(const TaggedNumber& number) {
    if (!number.isFloating()) return number;
    // Rounding -0.3 gives -0.0, and adding 0.0 turns this into 0.0.
    const double whole = std::round(number.toDouble()) + 0.0;
    return number.tag == TaggedNumber::Double ? TaggedNumber(whole) : TaggedNumber(float(whole));
}

ConversionKind ValueConversion::kindOf(const ComType& object, const ICalibration* calibration) {
    const Scaling& scaling = object.scaling();
    const bool isFloating = scaling.scale.isFloating() && scaling.offset.isFloating();
    // The order of the tests matters: a dependency or a function table replaces the object's own
    // numbers, so both come before the tests of those numbers.
    if (object.convertsThroughDependency(calibration)) return ThroughDependency;
    if (scaling.functionTable) return ThroughFunctionTable;
    if (scaling.reciprocal) return isFloating ? ReciprocalDouble : ReciprocalTagged;
    if (object.scaleValue() == 1 && scaling.offset.payload == 0)
        return scaling.hasDenominator() ? IdentityDenominator : Identity;
    if (scaling.hasDenominator()) return LinearDenominator;
    return isFloating ? LinearDouble : LinearTagged;
}

ValueConversion ValueConversion::choose(const ComType& object, const ICalibration* calibration) {
    const ConversionKind kind = kindOf(object, calibration);
    const UserScalar* const scalar = object.activeUserScalar(calibration);
    const size_t both = scalar ? withUserScalar : 0;
    const size_t forward =
        (object.keepsFraction(calibration) ? 0 : withRounding) |
        (object.getEnumeration(calibration) && !object.isSigned(calibration) ? withMasking : 0);
    // This depends on the layout and not on keepsFraction: an integer field needs a whole raw
    // number even if its physical values have fractions.
    const size_t backward = object.layout().isFloating() ? 0 : withRounding;
    // The variant counts are twice the highest bit that each direction uses, 8 and 4, so that
    // every combination of bits has an entry.
    return {operationOf<RawToPhysical, 2 * withMasking>(kind, both | forward),
            operationOf<PhysicalToRaw, 2 * withRounding>(kind, both | backward), scalar};
}

ValueRange typeRange(const ComType& object, const Dimensions& position, const ICalibration* calibration) {
    if (const Enumeration* const enumeration = object.getEnumeration(calibration))
        return enumeratedRange(object, *enumeration, position, calibration);
    ValueRange range;
    if (const FunctionTable* const table = object.getFunctionTable()) {
        const UserScalar* const scalar = object.activeUserScalar(calibration);
        for (const TaggedNumber& real : {table->lowestReal(), table->highestReal()})
            range.widen(scalar ? scalar->convertForward(real, position, calibration) : real);
        return range;
    }
    const ValueRange limits = object.layout().limits();
    if (object.layout().isFloating() && !object.isReciprocal()) return limits;
    // A linear conversion has its extremes at the raw limits. With a negative scale the larger
    // value comes first, so both are passed to widen() instead of being taken as minimum and
    // maximum.
    range.widen(object.toPhysical(limits.minimum, position, calibration));
    range.widen(object.toPhysical(limits.maximum, position, calibration));
    // A reciprocal jumps at its pole. With scale 100, offset -10 and raw 0 to 255, the limits give
    // -10 and about 0.4, but the neighbours 9 and 11 give -100 and 100.
    if (object.isReciprocal())
        for (const TaggedNumber& raw : besidePole(object))
            range.widen(object.toPhysical(raw, position, calibration));
    return range;
}

ValueRange typeRangeOverCells(const ComType& object, const ICalibration* calibration) {
    ValueRange range;
    forEachCell(object, calibration, [&](const Dimensions& cell) {
        const ValueRange ofCell = typeRange(object, cell, calibration);
        range.widen(ofCell.minimum);
        range.widen(ofCell.maximum);
    });
    return range;
}

ValueRange physicalRangeOverCells(const ComType& object, const ValueRange& raw,
                                  const ICalibration* calibration) {
    ValueRange range;
    forEachCell(object, calibration, [&](const Dimensions& cell) {
        range.widen(object.toPhysical(raw.minimum, cell, calibration));
        range.widen(object.toPhysical(raw.maximum, cell, calibration));
    });
    return range;
}

} // namespace quorcom
