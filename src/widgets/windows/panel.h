#pragma once

#include <wx/panel.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/windows/themed_colour.h"

namespace qwx {

/// Says whether a panel itself can have the focus.
enum class FocusRule {
    ChildrenDecide, ///< only if none of its children can
    Accepts,
    Refuses
};

/// A part of a window, with colours that follow the theme. To paint on it, bind `wxEVT_PAINT`.
class Panel : public wxPanel, public quor::GuardedObject {
  public:
    explicit Panel(wxWindow* parent, long style = wxTAB_TRAVERSAL, const quor::String& name = "panel");

    /// Makes the panel's colour follow the given one.
    void setBackgroundSmartColour(const SmartColour& colour);
    void setForegroundSmartColour(const SmartColour& colour);
    /// Sets a fixed colour. An invalid colour restores the colour of the theme.
    bool SetBackgroundColour(const wxColour& colour) override;
    bool SetForegroundColour(const wxColour& colour) override;

    void setFocusRule(FocusRule rule);
    bool AcceptsFocus() const override;
    bool AcceptsFocusFromKeyboard() const override;
    void SetFocus() override;
    /// Applies the focus rule. The toolkit calls it when children are added or removed.
    void SetCanFocus(bool canFocus) override;

    /// Repaints the panel whenever `isFocused` changes. Needed if the panel draws a border for the focus.
    void setFocusBorder(bool shown);
    /// Decides whether the panel counts as focused while a window inside it has the focus.
    void setFocusInside(bool counts);
    bool isFocused() const;
    /// Draws a frame around the panel while a window inside it has the focus. The content must leave one
    /// pixel free at each edge.
    void showFocusFrame();

  protected:
    /// Paints the frame that shows the focus. For panels that paint themselves.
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

/// Lays out the window and all its parents, after something in it has changed its size.
void layoutFromTop(wxWindow* window);

} // namespace qwx
