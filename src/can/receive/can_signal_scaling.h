#pragma once

#include "can/receive/can_signal_items.h"
#include "framework/units/unit_id.h"
#include "setup/channels/input_modifier_chain.h"

/// What a received signal's channel makes of the number in the frame. A sensor that others use too is copied
/// before it is changed.
class CanSignalScaling final : public CanSignalItems {
  public:
    explicit CanSignalScaling(const CanSignalItems& signal) : CanSignalItems(signal) {}

    /// Of the number; null when there is none.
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
    /// The one that has the number: that of a text has a companion for it.
    Item numberItem() const;
    template <Velmora5::StoredNumber T>
    T scalingValue(uint16_t vid, std::type_identity_t<T> fallback) const;
    template <Velmora5::StoredNumber T>
    void setScalingValue(uint16_t vid, T value, T present, const char* undoText) const;
};
