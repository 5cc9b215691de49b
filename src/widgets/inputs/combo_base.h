#pragma once

#include <wx/odcombo.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/inputs/wheel_steps.h"

namespace qwx {

/// The base of the program's combo boxes, on top of a box of the toolkit.
///
/// In a closed box with the focus, Up, Down and the wheel choose the next row. Without the focus, the wheel
/// scrolls the form.
template <class Toolkit>
class ComboBase : public Toolkit, public quor::GuardedObject {
  public:
    /// Emitted when Enter is pressed while the list is closed.
    const quor::Signal<> enterSignal;

    /// Moves the choice by a number of rows, at most to the first or last row.
    virtual void moveSelection(int distance) = 0;

    bool ProcessEvent(wxEvent& event) override;
    /// Lets a box without a text field keep the focus. The toolkit would give the focus to the list.
    void SetCanFocus(bool canFocus) override { Toolkit::SetCanFocus(canFocus || !this->GetTextCtrl()); }
    /// Always true. Otherwise Tab would never reach a box that was created in a disabled form.
    bool AcceptsFocusFromKeyboard() const override { return true; }

  protected:
    ComboBase(wxWindow* parent, long style);

    /// Shows "{Multiple}" in grey until `endMultiple`, in place of the hint and the chosen row.
    void beginMultiple(int chosenRow);
    void endMultiple();
    bool showsMultiple() const { return multiple; }
    /// Returns the row from which a step starts, also while "{Multiple}" is shown.
    int startingRow(int chosenRow) const { return multiple && chosenRow < 0 ? hiddenRow : chosenRow; }
    /// Paints the background of a closed box like a text field, and the hint if there is no value. Returns
    /// false if the value has yet to be painted.
    bool paintFieldAndHint(wxDC& dc, const wxRect& area);
    /// Paints the value of a box without a text field. A text that is too long ends in "…".
    void paintValue(wxDC& dc, const wxRect& area) const;

    /// Makes the box as high as a text field.
    wxSize DoGetSizeFromTextSize(int width, int height) const override;

  private:
    bool onWheel(const wxMouseEvent& event);
    void onKeyDown(wxKeyEvent& event);
    void onCharHook(wxKeyEvent& event);
    void onTextEnter();
    quor::String shownValue(int width, const wxDC& dc) const;

    const bool isFramed; // kept here, as the toolkit removes the border from the style
    WheelSteps wheel;
    bool multiple = false;
    int hiddenRow = -1;
    quor::String hint; // the box's own hint while "{Multiple}" is shown
};

extern template class ComboBase<wxComboCtrl>;
extern template class ComboBase<wxOwnerDrawnComboBox>;

} // namespace qwx
