#pragma once

#include "widgets/layout/scrolled_window.h"

namespace qwx {

/// Fields that may need more room than there is. The toolkit asks only once whether Tab leads into a window,
/// and fields that were disabled then would stay out of reach. So it always does, and never ends at the form
/// itself.
class ScrolledForm final : public ScrolledWindow {
  public:
    explicit ScrolledForm(wxWindow* parent, long bars = 0) : ScrolledWindow(parent, bars | wxTAB_TRAVERSAL) {}

    bool AcceptsFocusFromKeyboard() const override { return true; }
    void SetCanFocus(bool) override { ScrolledWindow::SetCanFocus(false); }
};

} // namespace qwx
