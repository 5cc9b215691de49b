/*
 * Stores a gauge's typed format and its units as two values on the item that refers to the gauge's
 * channel. Without such an item, nothing is read, written or deleted.
 */
#include "setup/channels/typed_format.h"

#include "setup/store/ids.h"

using quor::units::UnitID;

std::optional<TypedFormat> TypedFormat::of(const SetupItemAdaptor& gauge) {
    const SetupItemAdaptor reference = gauge.findReferenceItem(RID_CHANNEL);
    // The format value alone decides whether there is a typed format; the units are read without a
    // check.
    if (!reference || !reference.hasValue(VID_FORMAT)) return std::nullopt;
    return TypedFormat{reference.getString(VID_FORMAT),
                       UnitID::fromText(reference.getString(VID_INPUT_UNITS))};
}

void TypedFormat::keepFor(const SetupItemAdaptor& gauge) const {
    SetupItemAdaptor reference = gauge.findReferenceItem(RID_CHANNEL);
    if (!reference) return;
    reference.setString(VID_FORMAT, text);
    reference.setString(VID_INPUT_UNITS, units.toText());
}

void TypedFormat::forget(const SetupItemAdaptor& gauge) {
    SetupItemAdaptor reference = gauge.findReferenceItem(RID_CHANNEL);
    for (const uint16_t vid : {VID_FORMAT, VID_INPUT_UNITS})
        if (reference && reference.hasValue(vid)) reference.deleteValue(vid);
}
