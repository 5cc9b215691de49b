#pragma once

#include <cstdint>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"
#include "widgets/buttons/label.h"

/// Shows the units in which an input is read, such as "in kPa", if its channel has other units.
class KeptUnitsLabel final : public qwx::Label {
  public:
    explicit KeptUnitsLabel(wxWindow* parent);

    void showInput(const quor::RCPtr<SetupItem>& reader, uint16_t number);
    /// Hides the label if `units` is empty.
    void showUnits(const Setup& setup, const quor::units::UnitID& units);
};

/// Returns the text that the label shows for these units.
quor::String keptUnitsText(const Setup& setup, const quor::units::UnitID& units);
