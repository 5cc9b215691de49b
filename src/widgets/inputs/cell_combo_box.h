#pragma once

#include "widgets/inputs/combo_box.h"
#include "widgets/windows/typed_text.h"

namespace qwx {

/// A combo box for the cell of a table. A choice by keys or the wheel is committed when the user leaves the
/// cell, and Escape takes it back. After typing, Up and Down go to another row of the table.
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
