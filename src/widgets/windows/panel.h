#pragma once

#include <wx/panel.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/windows/themed_colour.h"

namespace qwx {

/// Whether a panel takes the keyboard's focus itself.
enum class FocusRule {
    ChildrenDecide, ///< only while it has no child that takes it
    Accepts,
    Refuses
};

/// A part of a window whose colours follow the theme. Whoever paints on it binds `wxEVT_PAINT`.
class Panel : public wxPanel, public quor::GuardedObject {
  public:
    explicit Panel(wxWindow* parent, long style = wxTAB_TRAVERSAL, const quor::String& name = "panel");

    /// From now on the panel has the colour that the given one follows.
    void setBackgroundSmartColour(const SmartColour& colour);
    void setForegroundSmartColour(const SmartColour& colour);
    /// A fixed colour; an invalid one gives that of the theme back.
    bool SetBackgroundColour(const wxColour& colour) override;
    bool SetForegroundColour(const wxColour& colour) override;

    void setFocusRule(FocusRule rule);
    bool AcceptsFocus() const override;
    bool AcceptsFocusFromKeyboard() const override;
    void SetFocus() override;
    /// The toolkit calls it when children come and go. The rule stays what it is.
    void SetCanFocus(bool canFocus) override;

    /// The panel is painted again whenever `isFocused` changes: for those that draw a focused border.
    void setFocusBorder(bool shown);
    /// The panel counts as focused while any window in it has the focus.
    void setFocusInside(bool counts);
    bool isFocused() const;
    /// While any window in the panel has the focus, a line in the colour of selections goes around it. The
    /// content leaves one unit for it at each edge.
    void showFocusFrame();

  protected:
    /// For panels that paint themselves.
    void paintFocusFrame(wxDC& dc) const;

  private:
    void onFocusChanged();

    ThemedColour background;
    ThemedColour foreground;
    FocusRule focusRule = FocusRule::ChildrenDecide;
    quor::SignalConnection focusBorder;
    bool focusInside = false;
    bool wasFocused = false;
};

/// Lays out the window and all that it stands in, after something in it has got another size.
void layoutFromTop(wxWindow* window);

} // namespace qwx
