#pragma once

#include <wx/scrolwin.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace qwx {

/// A window that shows a part of something larger, with scroll bars while they are needed.
class ScrolledWindow : public wxScrolled<wxPanel>, public quor::GuardedObject {
  public:
    /// A style without `wxHSCROLL` and `wxVSCROLL` allows both bars.
    explicit ScrolledWindow(wxWindow* parent, long style = 0, const quor::String& name = "scrolledWindow");

    void setScrollBarsShown(bool shown);
    /// The point of the content that the window shows in its corner.
    wxPoint viewOriginPixels() const;
    /// Scrolls no further than it takes to show the whole window, which stands anywhere within this one.
    void reveal(const wxWindow& part);

    void ScrollWindow(int dx, int dy, const wxRect* area = nullptr) override;

  protected:
    /// What is clicked stays under the mouse, also when only a part of it can be seen.
    bool ShouldScrollToChildOnFocus(wxWindow* child) override;
    void DoSetToolTip(wxToolTip* tip) override;
};

} // namespace qwx
