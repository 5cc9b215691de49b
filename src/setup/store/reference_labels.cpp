/*
 * Reads the labels of a reference into a struct and writes them back, so that a caller can rebuild
 * the reference in between.
 */
#include "setup/store/reference_labels.h"

#include "setup/store/ids.h"

quor::String ReferenceLabels::signalOnPort(uint32_t port, quor::CanId id, const quor::String& identity) {
    return quor::toString(port) + ":" + formatCanIdText(id) + ":" + identity;
}

ReferenceLabels ReferenceLabels::of(const SetupItemAdaptor& reference) {
    // The order must be that of the struct's fields.
    return {reference.getString(VID_UNITS), reference.getString(VID_INPUT_UNITS),
            reference.getValueTP<bool>(VID_LIMITS_WAIT), reference.getString(VID_IDENTIFIER)};
}

bool ReferenceLabels::isLabel(uint16_t vid) {
    // These must be the same values that of and writeTo handle.
    return vid == VID_UNITS || vid == VID_INPUT_UNITS || vid == VID_LIMITS_WAIT || vid == VID_IDENTIFIER;
}

void ReferenceLabels::writeTo(SetupItemAdaptor reference) const {
    const auto write = [&](uint16_t vid, const quor::String& text) {
        // An empty text deletes the value, so labels that aren't set leave no empty values behind.
        text.empty() ? reference.deleteValue(vid) : reference.changeString(vid, text);
    };
    write(VID_UNITS, limitUnits);
    write(VID_INPUT_UNITS, inputUnits);
    write(VID_IDENTIFIER, lostSignal);
    // A stored false differs from a missing value, so only an unset optional deletes it.
    if (areWaiting)
        reference.changeValueT<bool>(VID_LIMITS_WAIT, *areWaiting);
    else
        reference.deleteValue(VID_LIMITS_WAIT);
}

void ReferenceLabels::forgetChannel() {
    *this = {limitUnits, {}, {}, {}};
}
