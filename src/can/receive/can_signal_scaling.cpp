/*
 * Reads and edits how a received signal's channel turns the frame's number into a value, along
 * with the channel's units and input filters. The getters go through scalingValue, which looks up
 * the sensor and uses a fallback if there is none. The setters go through setScalingValue, which
 * opens an undo step and writes to an unshared sensor. Units are read and written through the
 * channel itself, not through the item that numberItem finds.
 */
#include "can/receive/can_signal_scaling.h"

#include "framework/units/unit_system.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"

using quor::String;

CanSignalItems::Item CanSignalScaling::numberItem() const {
    // Without a companion the channel holds the number itself, so the result is null only if the
    // channel is null.
    const Item number = channel ? getXref(*channel, RID_RAW_COMPANION) : nullptr;
    return number ? number : channel;
}

CanSignalItems::Item CanSignalScaling::sensor() const {
    const Item number = numberItem();
    return number ? number->getReference(RID_SENSOR) : nullptr;
}

template <Velmora5::StoredNumber T>
T CanSignalScaling::scalingValue(uint16_t vid, std::type_identity_t<T> fallback) const {
    const Item scalar = sensor();
    return scalar ? scalar->getValueOr<T>(vid, fallback) : fallback;
}

template <Velmora5::StoredNumber T>
void CanSignalScaling::setScalingValue(uint16_t vid, T value, T present, const char* undoText) const {
    // These tests come before the undo scope, so a signal without a sensor or an unchanged value
    // leaves no undo step.
    if (!*this || !sensor() || value == present) return;
    const SetupUndoScope scope(*source, stepName(undoText));
    // Unsharing comes before the write, because other channels that refer to the same sensor would
    // change with it.
    unshareSensor(*numberItem())->insertValueT<T>(vid, value);
}

double CanSignalScaling::multiplier() const {
    // With 1 here and 0 for the offset, a signal without a sensor reads as leaving its number
    // unchanged.
    return scalingValue<double>(VID_MULTIPLIER, 1);
}

void CanSignalScaling::setMultiplier(double value) const {
    setScalingValue(VID_MULTIPLIER, value, multiplier(), "Set Multipler on %0");
}

double CanSignalScaling::offset() const {
    return scalingValue<double>(VID_OFFSET, 0);
}

void CanSignalScaling::setOffset(double value) const {
    setScalingValue(VID_OFFSET, value, offset(), "Set Offset on %0");
}

bool CanSignalScaling::isSigned() const {
    return scalingValue<bool>(VID_SIGNED, false);
}

void CanSignalScaling::setSigned(bool isOn) const {
    setScalingValue(VID_SIGNED, isOn, isSigned(), "Set Signed Scaling on %0");
}

bool CanSignalScaling::isReciprocal() const {
    return scalingValue<bool>(VID_RECIPROCAL, false);
}

void CanSignalScaling::setReciprocal(bool isOn) const {
    setScalingValue(VID_RECIPROCAL, isOn, isReciprocal(), "Set Reciprocal Scaling on %0");
}

quor::units::UnitID CanSignalScaling::units() const {
    return *this ? getSensorUnits(*channel) : quor::units::UnitID();
}

String CanSignalScaling::unitsText() const {
    return *this ? source->getSetup().getUnitSystem()->abbreviationOf(units()) : String();
}

void CanSignalScaling::setUnits(const quor::units::UnitID& newUnits) const {
    if (!*this || !scalingItem() || newUnits == units()) return;
    const SetupUndoScope scope(*source, stepName("Set Units on %0"));
    setSensorUnits(*channel, newUnits);
}

InputModifierChain CanSignalScaling::filters() const {
    return *this ? InputModifierChain(channel, RID_INPUT) : InputModifierChain();
}

String CanSignalScaling::filterText() const {
    const InputModifierChain chain = filters();
    return chain.filters().empty() ? String() : ChannelFilter::summarize(chain).text;
}
