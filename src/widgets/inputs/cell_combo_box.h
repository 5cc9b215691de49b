#pragma once

#include "widgets/inputs/combo_box.h"
#include "widgets/windows/typed_text.h"

namespace qwx {

/// For a table's cell. What keys and the wheel choose counts once the user leaves the cell or confirms it,
/// and Escape gives back what stood there. A letter with which no item begins changes nothing. After a
/// letter, Up and Down go on to the next row.
class CellComboBox final : public ComboBox, public TypedText {
  public:
    explicit CellComboBox(wxWindow* parent, long style = wxCB_READONLY);

    bool ProcessEvent(wxEvent& event) override;
    bool Validate() override;

    /// The first of the values may be chosen for all, too.
    void setMultiple();

    bool isUnfinished() const override {
        return GetSelection() != wxNOT_FOUND && (isToldMultiple || GetSelection() != toldIndex);
    }
    void finish() override;
    void takeBack() override;

  protected:
    void onSelectionChanged(int index) override;
    int itemForOtherLetter(wxUniChar) const override { return GetSelection(); }

  private:
    int toldIndex = -1;
    bool isToldMultiple = false; // `toldIndex` is the first one's then
    bool isHeld = false;         // while an event is processed that only begins a choice
    bool isTyped = false;
};

} // namespace qwx
