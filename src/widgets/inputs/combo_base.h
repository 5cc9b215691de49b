#pragma once

#include <wx/odcombo.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/inputs/wheel_steps.h"

namespace qwx {

/// How the program's combo boxes answer to keys and the wheel, and show hints, over a box of the toolkit.
///
/// A closed box that has the focus goes on by a row with Up, Down and each notch of the wheel. Any other lets
/// its form scroll.
template <class Toolkit>
class ComboBase : public Toolkit, public quor::GuardedObject {
  public:
    /// Enter is pressed while the list is closed. Without a slot it has no effect of the box's own.
    const quor::Signal<> enterSignal;

    /// Chooses what stands so many rows further down, at most the last or the first.
    virtual void moveSelection(int distance) = 0;

    bool ProcessEvent(wxEvent& event) override;
    /// A box in which nobody types keeps the keyboard itself. The toolkit counts its list, once that was
    /// open, as something in it that has it instead.
    void SetCanFocus(bool canFocus) override { Toolkit::SetCanFocus(canFocus || !this->GetTextCtrl()); }
    /// Tab would go past a box for good that was made in a disabled form.
    bool AcceptsFocusFromKeyboard() const override { return true; }

  protected:
    ComboBase(wxWindow* parent, long style);

    /// Shows "{Multiple}" in grey, in place of the hint and of the row that was chosen, until the end.
    void beginMultiple(int chosenRow);
    void endMultiple();
    bool showsMultiple() const { return multiple; }
    /// Where a step starts from: the chosen row, or the one whose place "{Multiple}" has taken.
    int startingRow(int chosenRow) const { return multiple && chosenRow < 0 ? hiddenRow : chosenRow; }
    /// Begins to paint a closed box: it looks like a text field, and shows its hint where it has nothing
    /// else, which the toolkit does only where the user can type. False when the value is still to be
    /// painted.
    bool paintFieldAndHint(wxDC& dc, const wxRect& area);
    /// In a box where nobody types: with "…" in place of what has no room, which its tool tip tells then.
    void paintValue(wxDC& dc, const wxRect& area) const;

    /// A box is as high as a text field.
    wxSize DoGetSizeFromTextSize(int width, int height) const override;

  private:
    bool onWheel(const wxMouseEvent& event);
    void onKeyDown(wxKeyEvent& event);
    void onCharHook(wxKeyEvent& event);
    void onTextEnter();
    quor::String shownValue(int width, const wxDC& dc) const;

    const bool isFramed; // the toolkit takes the border out of the style
    WheelSteps wheel;
    bool multiple = false;
    int hiddenRow = -1;
    quor::String hint; // the box's own, meanwhile
};

extern template class ComboBase<wxComboCtrl>;
extern template class ComboBase<wxOwnerDrawnComboBox>;

} // namespace qwx
