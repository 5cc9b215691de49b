#pragma once

#include <memory>

#include <wx/sizer.h>

#include "widgets/graphics/display_scale.h"
#include "widgets/layout/box_sizer.h"

namespace qwx {

/// Builds a layout in one expression:
///
///     auto buttons = SizerChain::horizontal();
///     buttons.addSpacer(0, 1).add(okButton).add(cancelButton);
///     SetSizer(SizerChain::vertical().add(list, 1, wxEXPAND).add(buttons, 0, wxEXPAND).build());
///
/// Items stand in the order in which they are added. A null window or sizer adds nothing.
class SizerChain {
  public:
    /// A column or a row with gaps between its items.
    static SizerChain vertical(int gap = defaultBorder());
    static SizerChain horizontal(int gap = defaultBorder());
    /// A table whose rows and columns are as large as their items need. With 0 rows, there are as many as
    /// needed.
    static SizerChain flex(int rows, int columns, int verticalGap = defaultBorder(),
                           int horizontalGap = defaultBorder());

    /// Adds an item. `flags` and `border` are those of `wxSizer::Add`. A column ignores flags that centre an
    /// item vertically.
    SizerChain& add(wxWindow* window, int proportion = 0, int flags = 0, int border = 0);
    SizerChain& add(wxSizer* sizer, int proportion = 0, int flags = 0, int border = 0);
    SizerChain& add(SizerChain& inner, int proportion = 0, int flags = 0, int border = 0);
    SizerChain& add(SizerChain&& inner, int proportion = 0, int flags = 0, int border = 0);
    /// Adds a gap, which grows if `proportion` isn't 0.
    SizerChain& addSpacer(int size, int proportion = 0) { return addSpacer({size, size}, proportion); }
    SizerChain& addSpacer(wxSize size, int proportion = 0);

    /// Makes a column or a row of a table take the remaining room.
    SizerChain& growColumn(int column, int proportion = 0);
    SizerChain& growRow(int row, int proportion = 0);

    /// Returns the finished sizer. The caller has to give it to a window or to another sizer.
    wxSizer* build() { return sizer.release(); }

  private:
    explicit SizerChain(wxSizer* sizer) : sizer(sizer) {}

    SizerChain& append(wxSizerItem* item);
    wxFlexGridSizer& table();

    std::unique_ptr<wxSizer> sizer;
};

} // namespace qwx
