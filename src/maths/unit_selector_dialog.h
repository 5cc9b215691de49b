#pragma once

#include "framework/units/units_model.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class AbstractModelGrid;
}

namespace qtr {

/// A dialog in which the user selects a quantity and one of its units. If only one quantity is offered, the
/// dialog shows only units.
class UnitSelectorDialog final : public qwx::Dialog {
  public:
    /// Offers the given quantity, or all if it is empty.
    UnitSelectorDialog(wxWindow* parent, const quor::String& title, const quor::units::UnitsModel& units,
                       const quor::String& quantity = {});
    ~UnitSelectorDialog() override;

    /// Selects the unit if it is offered, otherwise the first unit of the shown quantity.
    void setSelection(const quor::units::UnitID& unit);
    void clearSelection();
    const quor::units::UnitID& unitId() const { return chosen; }
    /// If no unit is selected, OK has the effect of Cancel.
    void accept() override;

  private:
    void layOut();
    void showQuantity(int row);
    void chooseUnit(int row);

    quor::units::UnitsModel units; // shown by the lists
    const quor::String onlyQuantity;
    const quor::units::UnitQuantity* quantity = nullptr;
    quor::units::UnitID chosen;
    qwx::AbstractModelGrid* quantityList = nullptr; // null if only one quantity is offered
    qwx::AbstractModelGrid* unitList = nullptr;
};

} // namespace qtr
