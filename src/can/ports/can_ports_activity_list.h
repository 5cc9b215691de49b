#pragma once

#include "can/ports/can_activity.h"
#include "widgets/grid/abstract_grid.h"

/// The table of the records of a port or a saved capture.
class CanPortsActivityList final : public qwx::AbstractGrid {
  public:
    explicit CanPortsActivityList(wxWindow* parent);

    /// The table's rows. Call `commitRows` after changing them.
    CanActivity activity;

    void commitRows();
    /// Scrolls to the last row, and keeps it in view until the user scrolls away.
    void scrollToEnd();
    /// Removes all rows.
    void clear();

    quor::String cellText(int row, int column) const override;

  private:
    bool showsEnd = false;
};
