#pragma once

#include "framework/units/units_model.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class AbstractModelGrid;
}

namespace qtr {

/// Lets the user choose a unit: first its quantity, unless there is only one to choose from.
class UnitSelectorDialog final : public qwx::Dialog {
  public:
    /// All quantities are offered, or the given one.
    UnitSelectorDialog(wxWindow* parent, const quor::String& title, const quor::units::UnitsModel& units,
                       const quor::String& quantity = {});
    ~UnitSelectorDialog() override;

    /// What isn't offered selects the first unit that is, if possible of the same quantity.
    void setSelection(const quor::units::UnitID& unit);
    void clearSelection();
    const quor::units::UnitID& unitId() const { return chosen; }
    /// Without a selected unit, OK chooses nothing.
    void accept() override;

  private:
    void layOut();
    void showQuantity(int row);
    void chooseUnit(int row);

    quor::units::UnitsModel units; // the lists show them
    const quor::String onlyQuantity;
    const quor::units::UnitQuantity* quantity = nullptr;
    quor::units::UnitID chosen;
    qwx::AbstractModelGrid* quantityList = nullptr; // null when there is one quantity
    qwx::AbstractModelGrid* unitList = nullptr;
};

} // namespace qtr
