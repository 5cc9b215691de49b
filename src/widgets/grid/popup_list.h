#pragma once

#include "widgets/grid/model_grid.h"

namespace qwx {

/// Returns by how many rows an arrow or page key moves the selection of a list; 0 for other keys.
int highlightStep(int key);

/// The list of a pop-up. The row under the pointer is selected, and a click activates it. The list never
/// takes the focus: the window that has opened it keeps the focus, and passes on the keys.
class PopupList : public ModelGridAuto {
  public:
    explicit PopupList(wxWindow* parent);

    /// Selects a row, and scrolls to it.
    void selectRow(int row);
    /// Moves the selection by a number of rows, at most to the first or last row.
    void moveHighlight(int rows);
    /// Ignores the pointer until it moves. Call when the list opens, as it may open under the pointer.
    void keepSelectionAtRest();

  protected:
    void onMouse(wxMouseEvent& event) override;

  private:
    wxPoint lastPointer;
};

} // namespace qwx
