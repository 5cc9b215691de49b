/*
 * Converts values by handing each call to another object. The methods ask `sourceFor` which object
 * is responsible for a position, and pass on the cell it gives instead of their own position. The
 * answer is not kept, so the next call may get another source. Without a source, a number comes
 * back unchanged, and the other results are a default type, a fallback range, an empty text or
 * nothing.
 */
#include "ecu/model/forwarding_item.h"

namespace quorcom {

// No position is given here, so the source of the default position decides the type for the whole
// item.
TaggedNumber::Tag ForwardingItem::rawType(const ICalibration* calibration) const {
    const MetaObject* const source = sourceFor(defaultPosition).object;
    return source ? source->rawType(calibration) : TaggedNumber::Float;
}

TaggedNumber ForwardingItem::toPhysical(const TaggedNumber& raw, const Dimensions& position,
                                        const ICalibration* calibration) const {
    const auto [source, cell] = sourceFor(position);
    // A number with the tag None is not passed to the source but returned as it is, so an empty
    // cell stays empty in both directions of the conversion.
    return source && raw.tag != TaggedNumber::None ? source->toPhysical(raw, cell, calibration) : raw;
}

TaggedNumber ForwardingItem::toRaw(const TaggedNumber& value, const Dimensions& position,
                                   const ICalibration* calibration) const {
    const auto [source, cell] = sourceFor(position);
    return source && value.tag != TaggedNumber::None ? source->toRaw(value, cell, calibration) : value;
}

TaggedNumber ForwardingItem::stepRaw(const TaggedNumber& raw, int steps, const Dimensions& position,
                                     const ICalibration* calibration) const {
    const auto [source, cell] = sourceFor(position);
    // Here even a number with the tag None goes to the source, which decides what a step from an
    // empty cell gives.
    return source ? source->stepRaw(raw, steps, cell, calibration) : raw;
}

ValueRange ForwardingItem::rawRange(const Dimensions& position, const ICalibration* calibration) const {
    const auto [source, cell] = sourceFor(position);
    return source ? source->rawRange(cell, calibration) : fallbackRawRange();
}

ValueRange ForwardingItem::range(const Dimensions& position, bool useLimits,
                                 const ICalibration* calibration) const {
    const auto [source, cell] = sourceFor(position);
    return source ? source->range(cell, useLimits, calibration) : fallbackRange();
}

String ForwardingItem::rawToText(const TaggedNumber& raw, const Dimensions& position, int decimals,
                                 const ICalibration* calibration) const {
    const auto [source, cell] = sourceFor(position);
    return source && raw.tag != TaggedNumber::None ? source->rawToText(raw, cell, decimals, calibration)
                                                   : String();
}

std::optional<TaggedNumber> ForwardingItem::textToRaw(const String& text, const Dimensions& position,
                                                      const ICalibration* calibration) const {
    const auto [source, cell] = sourceFor(position);
    return source ? source->textToRaw(text, cell, calibration) : std::nullopt;
}

} // namespace quorcom
