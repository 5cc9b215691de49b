#pragma once

#include "widgets/grid/model_grid.h"

namespace qwx {

/// A list whose rows run a command when they are selected. A click below the last row does nothing.
class CommandList : public ModelGridAuto {
  public:
    using ModelGridAuto::ModelGridAuto;

  protected:
    void onCellMouseDown(const GridCellHit& hit) override {
        isRowPressed = !hit.isBelowRows;
        if (isRowPressed) ModelGridAuto::onCellMouseDown(hit);
    }
    void onCellDrag(const GridCellHit& hit) override {
        if (isRowPressed && !hit.isBelowRows) ModelGridAuto::onCellDrag(hit);
    }

  private:
    bool isRowPressed = false;
};

} // namespace qwx
