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

    /// Adds an item. The bitmap and the action may be missing.
    void addItem(const quor::String& text, const wxBitmap& bitmap, std::function<void()> action);
    int itemCount() const;
    /// Opens the menu beside an area of the screen, with room for at most `mostRows` items.
    void popup(const wxRect& anchor, int mostRows);

  private:
    int onKeyDown(wxKeyEvent& event) override;
    /// Keeps other windows from getting the release of a key that the menu has used.
    int onKeyUp(wxKeyEvent&) override { return App::Event_Processed; }

    ScrolledMenuPanel* const panel;
};

} // namespace qwx
