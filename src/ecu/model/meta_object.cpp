/*
 * Implements what objects share on top of the virtual functions of their classes: shape, memory
 * layout, conversion and the number of decimals. The raw number is the hub. Reading calls
 * `readRaw` and then converts to a physical value or text, while writing converts to a raw number
 * first and ends in `writeRaw`. The number of decimals is cached in the object, even by const
 * calls, and renewed when the stamp of the definition changes.
 */
#include "ecu/model/meta_object.h"

#include <algorithm>
#include <cmath>
#include <typeinfo>

#include "ecu/model/qin.h"
#include "framework/base/numbers.h"

namespace quorcom {

namespace {

constexpr uint32_t mostDimensions = 3;
constexpr int mostGuessedDecimals = 3;

/// Returns the decimals for about three significant digits of the largest value, but no more than are needed
/// to show one raw step.
int decimalsOfRange(const MetaObject& object, const ValueRange& range, const ICalibration* calibration) {
    const double largest = std::max(std::abs(range.minimum.toDouble()), std::abs(range.maximum.toDouble()));
    const double exponent = std::trunc(std::log10(largest));
    // A largest value of 500 has the exponent 2 and gets 1 decimal, 5 gets 2, and 0.05 gets 3. For
    // 0 the logarithm is minus infinity, which fails all comparisons and also gives 3.
    const int guess = exponent >= mostGuessedDecimals ? 0
                      : exponent > 0                  ? mostGuessedDecimals - int(exponent)
                      : exponent == 0                 ? 2
                                                      : mostGuessedDecimals;
    const Dimensions cell{0, 0};
    const TaggedNumber zero(0, object.rawType(calibration));
    const TaggedNumber first = object.toPhysical(zero, cell, calibration);
    const TaggedNumber second =
        object.toPhysical(object.stepRaw(zero, 1, cell, calibration), cell, calibration);
    const double step = std::abs(second.toDouble() - first.toDouble());
    if (first.isInvalid() || second.isInvalid() || step == 0) return guess;
    // The step can only lower the guess: with a guess of 3, a step of 0.03 gives 2 decimals, and a
    // step of 4 gives none.
    return std::clamp(-stepExponent(step), 0, guess);
}

int neededDecimals(const MetaObject& object, const ICalibration* calibration) {
    if (!object.keepsFraction(calibration)) return 0;
    const RationalFunction whole =
        object.userScalarFunction(calibration).compose(object.ownFunction(calibration));
    const int ofGain = whole.isLinear() ? quor::countDecimalPlaces(whole.numeratorGain.toDouble()) : 0;
    // A linear conversion with 1 to 3 decimals in its gain settles the number. A gain with none or
    // more leaves it to the range.
    if (ofGain >= 1 && ofGain <= mostGuessedDecimals) return ofGain;
    const ValueRange range = object.defaultViewRange(calibration);
    if (!range.minimum.isFloating() && !range.maximum.isFloating()) return 0;
    const int count = decimalsOfRange(object, range, calibration);
    // Floating raw numbers can have fractions even where the range is large, so they get 2
    // decimals instead of none.
    return count == 0 && (object.rawType(calibration) & TaggedNumber::floatingFlag) != 0 ? 2 : count;
}

} // namespace

int stepExponent(double step) {
    // Zero, negative, subnormal, infinite and NaN steps have no usable logarithm.
    if (!std::isnormal(step) || step < 0) return 0;
    const double magnitude = std::pow(10.0, std::floor(std::log10(step)) + 1);
    // Rounds to three significant digits, so that noise from subtraction doesn't tip the
    // comparisons below: 0.0500001 becomes 0.05 and gives -2 instead of -1. Near the largest
    // double the magnitude overflows, and the step stays as it is.
    if (std::isfinite(magnitude)) step = std::round(step / magnitude * 1000) / 1000 * magnitude;
    // True for a fraction above 0 and up to 0.5: 2.5 doubles to 5, which is odd, so one decimal is
    // needed. The logarithm alone would give 0.
    if (step > 1 && std::fmod(std::ceil(2 * step), 2) == 1) return -1;
    const int exponent = int(std::floor(std::log10(step)));
    // A leading digit above 5 is shown well enough by the next coarser place: 0.07 gives -1, but
    // 0.03 gives -2.
    return exponent < 0 && step * std::pow(10.0, -exponent) > 5 ? exponent + 1 : exponent;
}

void MetaObject::accept(quor::Visitor& visitor) {
    // The `accept` functions of `ModelClass` try each class from the most derived one down to its
    // base and end here.
    if (!quor::tryVisit(visitor, *this)) throw std::bad_cast();
}

bool MetaObject::answersTo(const String& name) const {
    // An empty name matches nothing, not even an object whose own name is empty.
    if (name.empty()) return false;
    const String wanted = name.lower();
    for (uint32_t index = 0; index < oldNameCount(); ++index)
        if (oldName(index).lower() == wanted) return true;
    return displayName(nullptr).lower() == wanted;
}

ICalibration* MetaObject::currentCalibration() const {
    const Qin* const qin = definition();
    return qin ? qin->calibration() : nullptr;
}

const MetaObject* MetaObject::dimensionInput(uint32_t index, const ICalibration* calibration) const {
    const MetaObject* const axis = dimension(index, calibration);
    return axis ? axis->dimensionInput(0, calibration) : nullptr;
}

bool MetaObject::hasVariableSize(const ICalibration* calibration) const {
    for (uint32_t index = 0; index < dimensionCount(calibration); ++index) {
        const MetaObject* const axis = dimension(index, calibration);
        if (axis && axis->hasVariableSize(calibration)) return true;
    }
    return false;
}

Dimensions MetaObject::shape(const ICalibration* calibration) const {
    Dimensions sizes;
    for (uint32_t index = 0; index < std::min(dimensionCount(calibration), mostDimensions); ++index) {
        const MetaObject* const axis = dimension(index, calibration);
        // A missing axis counts as size 0 instead of being left out, so that the later sizes keep
        // their index.
        sizes.append(axis ? axis->elementCount(calibration) : 0);
    }
    return sizes;
}

// With a static layout, rows keep their allocated length: if 4 of 6 points are used, the next row
// still starts 6 elements later. An axis that doesn't know its allocation counts with its used
// size.
Dimensions MetaObject::memoryShape(const ICalibration* calibration) const {
    const Dimensions used = shape(calibration);
    if (!hasStaticLayout()) return used;
    Dimensions sizes;
    for (uint32_t index = 0; index < used.size(); ++index) {
        const MetaObject* const axis = dimension(index, calibration);
        sizes.append(axis && axis->allocatedSize() != 0 ? axis->allocatedSize() : used[index]);
    }
    return sizes;
}

uint32_t MetaObject::dataSize(const ICalibration* calibration) const {
    const uint64_t stride = uint64_t(dataReference(defaultPosition, calibration).size) + elementPadding();
    uint64_t count = elementCount(calibration);
    // Without elements, subtracting the padding at the end would wrap around.
    if (count == 0) return 0;
    if (hasStaticLayout()) {
        // The unused ends of the rows count, too, as they lie between the first element and the last.
        Dimensions last;
        for (const uint32_t length : shape(calibration)) last.append(length - 1);
        // For 3 by 4 used cells in rows of 6, with the last index varying fastest, the last cell
        // {2, 3} has the offset 15. The count is thus 16, not 12.
        if (const auto offset = memoryShape(calibration).toOffset(last, indexMode()))
            count = std::min<uint64_t>(*offset, UINT32_MAX) + 1;
    }
    // No padding follows the last element, so it is taken off once. Limiting both factors keeps
    // the product within 64 bits, and a size that is too large becomes UINT32_MAX.
    return uint32_t(
        std::min<uint64_t>(std::min<uint64_t>(stride, UINT32_MAX) * count - elementPadding(), UINT32_MAX));
}

Dimensions MetaObject::addressToPosition(uint32_t address, const ICalibration* calibration) const {
    const DataRef first = dataReference(defaultPosition, calibration);
    const uint64_t stride = uint64_t(first.size) + elementPadding();
    if (address < first.address || stride == 0) return {};
    // The division rounds down, so an address inside an element or in the padding behind it gives
    // that element: with a stride of 4, byte 10 belongs to element 2.
    return offsetToPosition((address - first.address) / stride, calibration);
}

Dimensions MetaObject::offsetToPosition(uint64_t elements, const ICalibration* calibration) const {
    return memoryShape(calibration).offsetToAxes(elements, indexMode());
}

bool MetaObject::isInRegion(const ICalibration* calibration) const {
    return definition() && definition()->regionFor(dataReference(defaultPosition, calibration));
}

TaggedNumber MetaObject::decodeRaw(const EcuRaw& raw) const {
    // The size alone becomes the type tag.
    return {raw.bytes, TaggedNumber::Tag(raw.size)};
}

EcuRaw MetaObject::encodeRaw(const TaggedNumber& raw) const {
    return {raw.payload, raw.byteSize()};
}

Reading<TaggedNumber> MetaObject::readPhysical(const Dimensions& position,
                                               const ICalibration* calibration) const {
    const auto [raw, state] = readRaw(position, calibration);
    return {toPhysical(raw, position, calibration), state};
}

Reading<String> MetaObject::readText(const Dimensions& position, const ICalibration* calibration) const {
    const auto [raw, state] = readRaw(position, calibration);
    return {rawToText(raw, position, automaticDecimals, calibration), state};
}

bool MetaObject::writePhysical(const TaggedNumber& value, const Dimensions& position, ByteState state,
                               ICalibration* calibration) const {
    return writeRaw(toRaw(value, position, calibration), position, state, calibration);
}

bool MetaObject::writeText(const String& text, const Dimensions& position, ByteState state,
                           ICalibration* calibration) const {
    const auto raw = textToRaw(text, position, calibration);
    // Unreadable text ends here with false, before anything is written.
    return raw && writeRaw(*raw, position, state, calibration);
}

TaggedNumber MetaObject::step(const TaggedNumber& value, int steps, const Dimensions&,
                              const ICalibration*) const {
    return value.stepped(steps);
}

ValueRange MetaObject::defaultViewRange(const ICalibration* calibration) const {
    return range(defaultPosition, true, calibration);
}

String MetaObject::physicalToText(const TaggedNumber& value, const Dimensions& position, int decimals,
                                  const ICalibration* calibration) const {
    // Going through the raw number leaves all formatting to `rawToText`.
    return rawToText(toRaw(value, position, calibration), position, decimals, calibration);
}

int MetaObject::decimals(const ICalibration* calibration) const {
    // Without a definition there is no stamp that could show a change, so the number is computed
    // on each call.
    if (!definition()) return neededDecimals(*this, calibration);
    const CacheStamp stamp = definition()->cacheStamp(calibration);
    if (!knownDecimals.value || knownDecimals.value->stamp != stamp)
        knownDecimals.value = KnownDecimals{stamp, neededDecimals(*this, calibration)};
    return knownDecimals.value->count;
}

String MetaObject::widestText(int decimals, const ICalibration* calibration) const {
    const auto [minimum, maximum] = range(defaultPosition, false, calibration);
    // If both limits are equally large, the minimum wins, as its sign makes it wider: -100 to 100
    // gives the text of -100.
    const bool isMaximumWider = std::abs(minimum.toDouble()) < std::abs(maximum.toDouble());
    const TaggedNumber raw = toRaw(isMaximumWider ? maximum : minimum, defaultPosition, calibration);
    return rawToText(raw, defaultPosition, decimals, calibration);
}

} // namespace quorcom
