#pragma once

#include "widgets/grid/model_grid.h"

namespace qwx {

/// How many rows an arrow or page key moves the selection of a list; 0 for other keys.
int highlightStep(int key);

/// The list of a pop-up. The row under the pointer is selected, and a click activates it. It never takes the
/// focus: whoever opened it has that, and passes on the keys.
class PopupList : public ModelGridAuto {
  public:
    explicit PopupList(wxWindow* parent);

    /// Selects a row and scrolls to it.
    void selectRow(int row);
    /// Selects another row, at most the first or the last. Without a selection it begins there.
    void moveHighlight(int rows);
    /// A list that opens below the pointer stays as it is until the pointer moves.
    void keepSelectionAtRest();

  protected:
    void onMouse(wxMouseEvent& event) override;

  private:
    wxPoint lastPointer;
};

} // namespace qwx
