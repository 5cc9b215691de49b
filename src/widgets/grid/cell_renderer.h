#pragma once

#include <functional>

#include <wx/colour.h>
#include <wx/gdicmn.h>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"
#include "framework/models/alignment.h"
#include "framework/models/model_index.h"
#include "widgets/grid/cell_state.h"

class wxDC;
class wxWindow;

namespace qwx {

class AbstractGrid;

/// A cell that is drawn or measured.
struct GridCellRenderInfo {
    GridCellRenderInfo(AbstractGrid& grid, wxDC& dc, int row, int column, const wxRect& area,
                       CellStates state = {})
        : grid(&grid),
          dc(&dc),
          bounds(area),
          cell(area),
          content(area),
          row(row),
          column(column),
          state(state) {}

    AbstractGrid* grid;
    wxDC* dc;
    /// The area that the background fills. In the first column of a tree, it begins after the row's button.
    wxRect bounds;
    /// The area that the grid has passed to the renderer.
    wxRect cell;
    /// The part that is still free. Everything that is drawn reduces it, and the text gets the rest.
    wxRect content;
    int row;
    int column;
    CellStates state;
    // `IGridCellRenderer::prepare` sets the colours and the text.
    wxColour textColour;
    wxColour backgroundColour;
    quor::String text;
    bool bold = false;

    quor::ModelIndex index() const;
};

/// Draws the cells of a grid, and measures them. A renderer may be shared by several grids and columns.
class IGridCellRenderer : public quor::RCObject {
  public:
    /// The parts that `drawParts` can draw.
    enum Part { Paddings = 1, Background = 2, Text = 4 };
    using Parts = quor::Flags<Part>;
    friend constexpr Parts operator|(Part left, Part right) { return Parts(left) | right; }

    virtual void draw(GridCellRenderInfo& info) = 0;
    /// Draws a cell in the usual way, even if its column has a function for drawing cells.
    virtual void drawDefault(GridCellRenderInfo& info) = 0;
    /// Draws the given parts of a prepared cell. Check box and picture are drawn with the background.
    virtual void drawParts(GridCellRenderInfo& info, Parts parts) = 0;
    /// Returns the height of a row with one line of text.
    virtual int preferredHeight(const wxWindow& window) const = 0;
    /// Return the size that the cell needs for `info.text`.
    virtual int preferredWidth(GridCellRenderInfo& info) const = 0;
    virtual wxSize preferredSize(GridCellRenderInfo& info) const = 0;
    /// Returns the area for the cell's editor.
    virtual wxRect editorRect(const GridCellRenderInfo& info) const = 0;
    /// Returns the area of the cell's check box. `info.text` must be set.
    virtual wxRect checkBoxRect(const GridCellRenderInfo& info) const = 0;
    /// Gets the cell's text and colours from the grid.
    virtual void prepare(GridCellRenderInfo& info) const = 0;
};

/// A picture between a cell's check box and its text. Without the function `draw`, there is no picture.
struct GridCellPicture {
    wxSize size;
    /// Draws the picture. The area is as wide as the picture, and as high as the cell.
    std::function<void(wxDC& dc, const wxRect& area)> draw;
};

/// Draws a check box, a picture and a text on the cell's background. Derived classes provide the picture.
class DefaultGridCellRenderer : public IGridCellRenderer {
  public:
    void draw(GridCellRenderInfo& info) override { drawDefault(info); }
    void drawDefault(GridCellRenderInfo& info) override;
    void drawParts(GridCellRenderInfo& info, Parts parts) override;
    void drawAlignedText(GridCellRenderInfo& info, quor::Alignment horizontal,
                         quor::VerticalAlignment vertical) const;
    int preferredHeight(const wxWindow& window) const override;
    int preferredWidth(GridCellRenderInfo& info) const override;
    wxSize preferredSize(GridCellRenderInfo& info) const override;
    wxRect editorRect(const GridCellRenderInfo& info) const override;
    wxRect checkBoxRect(const GridCellRenderInfo& info) const override;
    void prepare(GridCellRenderInfo& info) const override;

  protected:
    virtual GridCellPicture pictureOf(const GridCellRenderInfo&) const { return {}; }

  private:
    void drawBackground(GridCellRenderInfo& info) const;
};

} // namespace qwx
