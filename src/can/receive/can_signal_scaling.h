#pragma once

#include "can/receive/can_signal_items.h"
#include "framework/units/unit_id.h"
#include "setup/channels/input_modifier_chain.h"

/// Tells how a received signal's channel converts the number in the frame. Other channels with the same
/// sensor aren't changed.
class CanSignalScaling final : public CanSignalItems {
  public:
    explicit CanSignalScaling(const CanSignalItems& signal) : CanSignalItems(signal) {}

    /// Returns the sensor that converts the number; null if there is none.
    Item sensor() const;
    double multiplier() const;
    void setMultiplier(double value) const;
    double offset() const;
    void setOffset(double value) const;
    bool isSigned() const;
    void setSigned(bool isOn) const;
    bool isReciprocal() const;
    void setReciprocal(bool isOn) const;
    quor::units::UnitID units() const;
    quor::String unitsText() const;
    void setUnits(const quor::units::UnitID& newUnits) const;
    InputModifierChain filters() const;
    quor::String filterText() const;

  private:
    /// Returns the item with the number: the channel, or its companion if the channel shows texts.
    Item numberItem() const;
    template <Velmora5::StoredNumber T>
    T scalingValue(uint16_t vid, std::type_identity_t<T> fallback) const;
    template <Velmora5::StoredNumber T>
    void setScalingValue(uint16_t vid, T value, T present, const char* undoText) const;
};
