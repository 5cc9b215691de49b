#pragma once

#include "widgets/grid/model_grid.h"

/// A list whose rows do something when they are selected. In other lists the room below the last row stands
/// for that row; here a click there does nothing.
class CommandList : public qwx::ModelGridAuto {
  public:
    using ModelGridAuto::ModelGridAuto;

  protected:
    void onCellMouseDown(const qwx::GridCellHit& hit) override {
        isRowPressed = !hit.isBelowRows;
        if (isRowPressed) ModelGridAuto::onCellMouseDown(hit);
    }
    void onCellDrag(const qwx::GridCellHit& hit) override {
        if (isRowPressed && !hit.isBelowRows) ModelGridAuto::onCellDrag(hit);
    }

  private:
    bool isRowPressed = false;
};
