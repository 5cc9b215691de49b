#pragma once

#include <functional>

#include <wx/bitmap.h>

#include "framework/base/string.h"
#include "widgets/popups/transient_frame.h"

namespace qwx {

class ScrolledMenuPanel;

/// A menu that scrolls, for more items than the screen has room for.
class ScrolledMenu final : public TransientFrame {
  public:
    explicit ScrolledMenu(wxWindow* parent);

    /// Without an action, choosing the item does nothing. The bitmap may be invalid.
    void addItem(const quor::String& text, const wxBitmap& bitmap, std::function<void()> action);
    int itemCount() const;
    /// Opens the menu beside an area of the screen. What has no room in the rows is scrolled.
    void popup(const wxRect& anchor, int mostRows);

  private:
    int onKeyDown(wxKeyEvent& event) override;
    /// The key whose press the menu used belongs to nobody else.
    int onKeyUp(wxKeyEvent&) override { return App::Event_Processed; }

    ScrolledMenuPanel* const panel;
};

} // namespace qwx
