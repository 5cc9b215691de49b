#pragma once

#include <wx/bitmap.h>

#include "widgets/tabs/tab_bar_layout.h"

class wxDC;
class wxWindow;

namespace qwx {

/// Draws a tab bar: with shaded tabs that throw a shadow, or flat ones for a framed bar.
class TabBarPainter {
  public:
    /// The current tab may be null. Colours are those of the bar and of the theme at that moment.
    void paint(wxDC& dc, const wxWindow& bar, const TabBarLayout& layout, const TabItem* current);

    /// What a tab's shadow paints beside it, as high as the bar.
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
