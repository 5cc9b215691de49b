#pragma once

#include "can/ports/can_activity.h"
#include "widgets/grid/abstract_grid.h"

/// The table of what runs on a bus.
class CanPortsActivityList final : public qwx::AbstractGrid {
  public:
    explicit CanPortsActivityList(wxWindow* parent);

    /// Whoever changes it calls `commitRows`.
    CanActivity activity;

    void commitRows();
    /// The last row then stays in view whatever becomes of the size, until the user scrolls away.
    void scrollToEnd();
    /// Resets the activity.
    void clear();

    quor::String cellText(int row, int column) const override;

  private:
    bool showsEnd = false;
};
