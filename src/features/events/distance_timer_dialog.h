#pragma once

#include "framework/units/unit_id.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/double_edit.h"

/// Asks for the distance over which a performance timer runs, with a quarter mile as default.
class DistanceTimerDialog final : public qwx::Dialog {
  public:
    explicit DistanceTimerDialog(wxWindow* parent);

    /// Returns the chosen unit per second, such as "mi/s".
    quor::units::UnitID speedUnit() const;

    qwx::DoubleEdit* const distance;
    qwx::DataBoundComboBox<quor::String>* const units; ///< the values are the units' symbols
};
