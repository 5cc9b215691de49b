/*
 * Reads the OBD-II request of a signal from its source, with defaults for absent values, and
 * stores a new request rate as an undo step.
 */
#include "can/receive/can_signal_obdii.h"

#include "setup/model/setup_undo_scope.h"

uint8_t CanSignalObdii::mode() const {
    return sourceValue<uint8_t>(VID_OBDII_MODE, 1);
}

uint16_t CanSignalObdii::pid() const {
    // The extended PID wins; without one, the 8-bit PID is widened, and 0 means neither exists.
    return sourceValue<uint16_t>(VID_EXTENDED_OBDII_PID, sourceValue<uint8_t>(VID_OBDII_PID, 0));
}

uint8_t CanSignalObdii::size() const {
    return sourceValue<uint8_t>(VID_EXTENDED_OBDII_SIZE, 0);
}

ObdiiRate CanSignalObdii::rate() const {
    return sourceValue<ObdiiRate>(VID_REL_RATE, ObdiiRate::Slow);
}

void CanSignalObdii::setRate(ObdiiRate newRate) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Request Rate on %0"));
    source->changeValueT<ObdiiRate>(VID_REL_RATE, newRate);
}
