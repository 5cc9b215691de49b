#pragma once

#include <vector>

#include "widgets/layout/scrolled_window.h"
#include "widgets/popups/scrolled_menu.h"
#include "widgets/windows/themed_colour.h"

namespace qwx {

struct ScrolledMenuItem {
    quor::String text;
    wxBitmap bitmap;
    std::function<void()> action;
};

/// Shows the items of a ScrolledMenu.
class ScrolledMenuPanel final : public ScrolledWindow {
  public:
    explicit ScrolledMenuPanel(ScrolledMenu* menu);

    void addItem(ScrolledMenuItem item);
    int itemCount() const { return static_cast<int>(items.size()); }
    int itemHeight() const { return rowHeight; }
    int measureWidth() const;

    void onKey(int key);

  private:
    void onMouse(wxMouseEvent& event);
    void onPaint();
    void paintRow(wxDC& dc, int row) const;

    int rowAt(wxPoint position) const;
    void setMouseRow(int row);
    void selectClamped(int row);
    void highlight(int row);
    void scrollTo(int row);
    void activate(int row);
    void updateVirtualSize();

    ScrolledMenu* const menu;
    ThemedColour background;
    const int rowHeight;
    std::vector<ScrolledMenuItem> items;
    int current = -1; // the row from which the arrow keys move on, or -1
    int highlighted = -1;
    int pressed = -1; // the row on which the mouse button went down, or -1
};

} // namespace qwx
