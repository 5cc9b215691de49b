#pragma once

#include "widgets/layout/scrolled_window.h"

namespace qwx {

/// Contains fields that may need more room than there is.
///
/// Tab always leads into the form, but never stops at the form itself. The toolkit asks only once whether Tab
/// leads into a window, and all fields may be disabled at that time.
class ScrolledForm final : public ScrolledWindow {
  public:
    explicit ScrolledForm(wxWindow* parent, long bars = 0) : ScrolledWindow(parent, bars | wxTAB_TRAVERSAL) {}

    bool AcceptsFocusFromKeyboard() const override { return true; }
    void SetCanFocus(bool) override { ScrolledWindow::SetCanFocus(false); }
};

} // namespace qwx
