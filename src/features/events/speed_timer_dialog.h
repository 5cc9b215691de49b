#pragma once

#include "maths/unit_selector.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/double_edit.h"

class Setup;

/// Asks for the two speeds between which a performance timer runs, with 0 to 60 mph as default.
class SpeedTimerDialog final : public qwx::Dialog {
  public:
    SpeedTimerDialog(wxWindow* parent, const Setup& setup);

    qtr::UnitSelector* const units;
    qwx::DoubleEdit* const from;
    qwx::DoubleEdit* const to;
};
