#pragma once

#include <wx/gdicmn.h>

#include "widgets/grid/grid_header.h"

namespace qwx {

class AbstractGrid;
class GridAxis;

/// The windows with the titles of a grid's columns and rows. They stand around the cells, scroll with them
/// and are as wide and as high. The grid owns them.
class GridTitles {
  public:
    using Header = quor::RefCountedGuardedPtr<GridHeader>;

    explicit GridTitles(AbstractGrid& grid) : grid(grid) {}
    ~GridTitles();

    GridHeader* ofColumns() const { return columns.get(); }
    GridHeader* ofRows() const { return rows.get(); }
    void setOfColumns(Header header);
    void setOfRows(Header header);

    /// What they take on the left and at the top of the grid.
    wxSize room() const;
    /// Puts them into their places, as far as the grid has scrolled.
    void layOut();
    /// The sizes of columns and rows have changed.
    void updateSizes();
    /// The same when a header may be in the middle of a drag that asked for less than a column can have.
    void updateSizesLater();

  private:
    AbstractGrid& grid;
    Header columns;
    Header rows;
    bool isUpdatePosted = false;
};

} // namespace qwx
