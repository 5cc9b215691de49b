#pragma once

#include <cstdint>

#include "framework/models/random_access_model.h"
#include "framework/units/unit_system.h"
#include "setup/model/tid_model.h"

/// The columns "Quantity" and "Unit". The second can be edited.
class UnitPreferenceTraits : public quor::FieldTraitsColumns<quor::RCPtr<SetupItem>> {
  public:
    explicit UnitPreferenceTraits(quor::units::UnitSystemImmutable units);
};

/// The units in which the user of a setup wants to see values: one for each quantity, as a list of the items
/// that hold them. Every open setup has one as a part, unless it is only looked at.
class UnitPreferences final : public quor::ModelAddTraits<TidModel, UnitPreferenceTraits> {
  public:
    enum class Preset : uint8_t { SI, US };

    /// Adds the units of SI for quantities that have none yet.
    explicit UnitPreferences(Setup& setup);
    ~UnitPreferences() override;

    /// The row of a quantity; null when there is none.
    Row findPreference(const quor::String& quantity) const;
    /// The preferred unit for the quantity of a unit; the unit itself when there is none.
    quor::units::UnitID preferredUnit(const quor::units::UnitID& units) const;

    /// Makes the unit the preferred one of its quantity.
    void setUnits(const quor::units::UnitID& units);
    /// The same for all units of a preset, as one undo step.
    void applyPreset(Preset preset);

    /// Whether channels follow the preferences by themselves.
    bool isAutoApplied() const;
    void setAutoApply(bool isOn);

    /// Whether channels are to follow now. They don't during a batch of changes.
    bool isActive() const;
    /// Gives all channels the preferred units, as one undo step. Does nothing while that isn't active.
    void apply() const;

  private:
    void writeUnits(const quor::units::UnitID& units);

    Setup& setup;
    const quor::RCPtr<SetupItem> list;
};
