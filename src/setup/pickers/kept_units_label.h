#pragma once

#include <cstdint>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"
#include "widgets/buttons/label.h"

/// A label next to an input that is read in other units than those of its channel. The label shows the units
/// in which the input is read, such as "in kPa".
class KeptUnitsLabel final : public qwx::Label {
  public:
    explicit KeptUnitsLabel(wxWindow* parent);

    void showInput(const quor::RCPtr<SetupItem>& reader, uint16_t number);
    /// Hides the label if `units` is empty, as the input is then read as it is shown.
    void showUnits(const Setup& setup, const quor::units::UnitID& units);
};

/// Returns the text that the label shows for these units.
quor::String keptUnitsText(const Setup& setup, const quor::units::UnitID& units);
