#pragma once

#include <cstdint>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"
#include "widgets/buttons/label.h"

/// Stands beside an input, and tells in which units it is taken while it is shown in others: "in kPa".
class KeptUnitsLabel final : public qwx::Label {
  public:
    explicit KeptUnitsLabel(wxWindow* parent);

    void showInput(const quor::RCPtr<SetupItem>& reader, uint16_t number);
    /// Nothing for an input that is taken as it is shown.
    void showUnits(const Setup& setup, const quor::units::UnitID& units);
};

/// What such a label would say.
quor::String keptUnitsText(const Setup& setup, const quor::units::UnitID& units);
