#pragma once

#include <functional>

#include <wx/bitmap.h>

#include "framework/base/string.h"
#include "widgets/popups/transient_frame.h"

namespace qwx {

class ScrolledMenuPanel;

/// A menu that scrolls if the screen hasn't room for all items.
class ScrolledMenu final : public TransientFrame {
  public:
    explicit ScrolledMenu(wxWindow* parent);

    /// Adds an item. Without an action, choosing it does nothing. The bitmap may be invalid.
    void addItem(const quor::String& text, const wxBitmap& bitmap, std::function<void()> action);
    int itemCount() const;
    /// Opens the menu beside an area of the screen. It shows `mostRows` rows at most; the others are
    /// scrolled.
    void popup(const wxRect& anchor, int mostRows);

  private:
    int onKeyDown(wxKeyEvent& event) override;
    /// Keeps all releases of keys from other windows, as the menu has used the presses.
    int onKeyUp(wxKeyEvent&) override { return App::Event_Processed; }

    ScrolledMenuPanel* const panel;
};

} // namespace qwx
