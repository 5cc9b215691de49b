#pragma once

#include <wx/gdicmn.h>

#include "widgets/grid/grid_header.h"

namespace qwx {

class AbstractGrid;
class GridAxis;

/// Holds the headers of a grid's columns and rows. They scroll with the cells, and have the same widths and
/// heights.
class GridTitles {
  public:
    using Header = quor::RefCountedGuardedPtr<GridHeader>;

    explicit GridTitles(AbstractGrid& grid) : grid(grid) {}
    ~GridTitles();

    GridHeader* ofColumns() const { return columns.get(); }
    GridHeader* ofRows() const { return rows.get(); }
    void setOfColumns(Header header);
    void setOfRows(Header header);

    /// Returns the width that the rows' header needs, and the height that the columns' header needs.
    wxSize room() const;
    /// Places the headers, and scrolls them like the grid.
    void layOut();
    /// Gives the headers the present sizes of columns and rows.
    void updateSizes();
    /// Updates the columns' header after the current event, as a drag in the header may have gone below the
    /// minimum width.
    void updateSizesLater();

  private:
    AbstractGrid& grid;
    Header columns;
    Header rows;
    bool isUpdatePosted = false;
};

} // namespace qwx
