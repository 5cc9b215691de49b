#pragma once

#include <functional>

#include <wx/bitmap.h>

#include "framework/base/string.h"
#include "widgets/popups/transient_frame.h"

namespace qwx {

class ScrolledMenuPanel;

/// A menu that scrolls if it can't show all items at once.
class ScrolledMenu final : public TransientFrame {
  public:
    explicit ScrolledMenu(wxWindow* parent);

    /// Adds an item. Without an action, choosing it does nothing. The bitmap may be invalid.
    void addItem(const quor::String& text, const wxBitmap& bitmap, std::function<void()> action);
    int itemCount() const;
    /// Opens the menu beside an area of the screen, with room for at most `mostRows` items.
    void popup(const wxRect& anchor, int mostRows);

  private:
    int onKeyDown(wxKeyEvent& event) override;
    /// Lets no other window get the release of a key, as the menu has used the press.
    int onKeyUp(wxKeyEvent&) override { return App::Event_Processed; }

    ScrolledMenuPanel* const panel;
};

} // namespace qwx
