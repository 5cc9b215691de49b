#pragma once

#include <wx/bitmap.h>

#include "widgets/tabs/tab_bar_layout.h"

class wxDC;
class wxWindow;

namespace qwx {

/// Draws a tab bar: with shaded tabs that cast a shadow, or with flat ones if the bar is framed.
class TabBarPainter {
  public:
    /// Paints the bar. The current tab may be null.
    void paint(wxDC& dc, const wxWindow& bar, const TabBarLayout& layout, const TabItem* current);

    /// The shadow of a tab on its left and on its right side.
    struct Shadow {
        wxBitmap left;
        wxBitmap right;
    };

  private:
    const Shadow& shadowFor(int barHeight, int tabHeight);

    Shadow shadow;
    int shadowHeight = 0;
};

} // namespace qwx
