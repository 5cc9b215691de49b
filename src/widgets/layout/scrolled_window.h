#pragma once

#include <wx/scrolwin.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace qwx {

/// A window that shows a part of a larger content, with scroll bars if needed.
class ScrolledWindow : public wxScrolled<wxPanel>, public quor::GuardedObject {
  public:
    /// The style may allow one scroll bar by `wxHSCROLL` or `wxVSCROLL`. Without either, both are allowed.
    explicit ScrolledWindow(wxWindow* parent, long style = 0, const quor::String& name = "scrolledWindow");

    void setScrollBarsShown(bool shown);
    /// Returns the point of the content that is shown in the upper left corner.
    wxPoint viewOriginPixels() const;
    /// Scrolls as little as needed to show a descendant of this window.
    void reveal(const wxWindow& part);

    void ScrollWindow(int dx, int dy, const wxRect* area = nullptr) override;

  protected:
    /// False while the left mouse button is pressed, as a control that is clicked must stay under the mouse.
    bool ShouldScrollToChildOnFocus(wxWindow* child) override;
    void DoSetToolTip(wxToolTip* tip) override;
};

} // namespace qwx
