/*
 * Ends a cell's edit only after the current event, so the picker's handler can return first.
 */
#include "setup/pickers/leave_cell.h"

#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/next_row.h"

void leaveCellSoon(wxWindow& picker) {
    picker.CallAfter([&picker] {
        qwx::AbstractGrid* const table = qwx::tableAround(picker);
        if (table && table->openEditor() == &picker) table->endEdit(true);
    });
}
