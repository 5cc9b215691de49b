#pragma once

#include <cstdint>

#include "framework/models/random_access_model.h"
#include "framework/units/unit_system.h"
#include "setup/model/tid_model.h"

/// The columns "Quantity" and "Unit". The unit can be edited.
class UnitPreferenceTraits : public quor::FieldTraitsColumns<quor::RCPtr<SetupItem>> {
  public:
    explicit UnitPreferenceTraits(quor::units::UnitSystemImmutable units);
};

/// The units in which the user wants to see values, one for each quantity. Every setup that is open for
/// editing has this list.
class UnitPreferences final : public quor::ModelAddTraits<TidModel, UnitPreferenceTraits> {
  public:
    enum class Preset : uint8_t { SI, US };

    /// Adds the units of Preset::SI for quantities that have no preferred unit yet.
    explicit UnitPreferences(Setup& setup);
    ~UnitPreferences() override;

    /// Returns the row of a quantity, or null if there is none.
    Row findPreference(const quor::String& quantity) const;
    /// Returns the unit in which a value in `units` is shown. It is `units` itself if the user prefers none
    /// that suits, or if channels don't follow the preferences.
    quor::units::UnitID preferredUnit(const quor::units::UnitID& units) const;

    /// Makes this unit the preferred one of its quantity.
    void setUnits(const quor::units::UnitID& units);
    /// Makes all units of a preset the preferred ones, as one undo step.
    void applyPreset(Preset preset);

    /// True if channels change their units automatically when the preferences change.
    bool isAutoApplied() const;
    void setAutoApply(bool isOn);

    /// True if `isAutoApplied`, except during a batch of changes.
    bool isActive() const;
    /// Gives all channels the preferred units, as one undo step. Does nothing if `isActive` is false.
    void apply() const;

  private:
    void writeUnits(const quor::units::UnitID& units);

    Setup& setup;
    const quor::RCPtr<SetupItem> list;
};
