#include "setup/store/reference_labels.h"

#include "setup/store/ids.h"

ReferenceLabels ReferenceLabels::of(const SetupItemAdaptor& reference) {
    return {reference.getString(VID_UNITS), reference.getString(VID_INPUT_UNITS),
            reference.getValueTP<bool>(VID_LIMITS_WAIT)};
}

bool ReferenceLabels::isLabel(uint16_t vid) {
    return vid == VID_UNITS || vid == VID_INPUT_UNITS || vid == VID_LIMITS_WAIT;
}

void ReferenceLabels::writeTo(SetupItemAdaptor reference) const {
    const auto write = [&](uint16_t vid, const quor::String& text) {
        text.empty() ? reference.deleteValue(vid) : reference.changeString(vid, text);
    };
    write(VID_UNITS, limitUnits);
    write(VID_INPUT_UNITS, inputUnits);
    if (areWaiting)
        reference.changeValueT<bool>(VID_LIMITS_WAIT, *areWaiting);
    else
        reference.deleteValue(VID_LIMITS_WAIT);
}

void ReferenceLabels::forgetChannel() {
    *this = {limitUnits, {}, {}};
}
