#pragma once

#include "widgets/inputs/combo_box.h"
#include "widgets/windows/typed_text.h"

namespace qwx {

/// For a table's cell. What keys and the wheel choose counts once the user leaves the cell or confirms it,
/// and Escape drops it. After a letter, Up and Down go on to the next row.
class CellComboBox final : public ComboBox, public TypedText {
  public:
    explicit CellComboBox(wxWindow* parent, long style = wxCB_READONLY);

    bool Validate() override;

    bool isUnfinished() const override { return !isCommitted(); }
    void finish() override { commit(); }
    void takeBack() override { takeChoiceBack(); }

  protected:
    void chooseByKey(int index) override { Select(index); }

  private:
    bool isTyped = false;
};

} // namespace qwx
