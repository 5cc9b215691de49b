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

/// One cell that a grid draws or measures.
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
    /// The whole cell, which the background fills.
    wxRect bounds;
    /// The cell as the grid gave it.
    wxRect cell;
    /// What is still free: each thing that is drawn takes its room from it, the text takes the rest.
    wxRect content;
    int row;
    int column;
    CellStates state;
    // `IGridCellRenderer::prepare` fills these.
    wxColour textColour;
    wxColour backgroundColour;
    quor::String text;
    bool bold = false;

    quor::ModelIndex index() const;
};

/// Draws the cells of a grid, and tells how much room they need. Grids and columns share renderers.
class IGridCellRenderer : public quor::RCObject {
  public:
    /// The steps of drawing, for `drawParts`.
    enum Part { Paddings = 1, Background = 2, Text = 4 };
    using Parts = quor::Flags<Part>;
    friend constexpr Parts operator|(Part left, Part right) { return Parts(left) | right; }

    virtual void draw(GridCellRenderInfo& info) = 0;
    /// Draws a cell as it looks when its column has no drawing of its own.
    virtual void drawDefault(GridCellRenderInfo& info) = 0;
    /// Draws a prepared cell, or some of it. The background brings the check box and the picture with it.
    virtual void drawParts(GridCellRenderInfo& info, Parts parts) = 0;
    /// The height of a row with one line of text.
    virtual int preferredHeight(const wxWindow& window) const = 0;
    /// These two measure the text of the info.
    virtual int preferredWidth(GridCellRenderInfo& info) const = 0;
    virtual wxSize preferredSize(GridCellRenderInfo& info) const = 0;
    /// Where a cell's editor goes.
    virtual wxRect cellRect(const wxRect& area, GridCellRenderInfo& info) const = 0;
    /// Where a cell's check box is: at the left, or in the middle of a centred cell that shows nothing else.
    /// The info has the cell's text.
    virtual wxRect expanderRect(const GridCellRenderInfo& info) const = 0;
    /// Asks the grid for the cell's text and colours.
    virtual void prepare(GridCellRenderInfo& info) const = 0;
};

/// What a cell shows between its check box and its text. Without a function it is nothing.
struct GridCellPicture {
    wxSize size;
    /// The area is as wide as the picture and as high as the cell.
    std::function<void(wxDC& dc, const wxRect& area)> draw;
};

/// Draws a check box, a picture and a text on the cell's background. Heirs say what the picture is.
class DefaultGridCellRenderer : public IGridCellRenderer {
  public:
    void draw(GridCellRenderInfo& info) override { drawDefault(info); }
    void drawDefault(GridCellRenderInfo& info) override;
    void drawParts(GridCellRenderInfo& info, Parts parts) override;
    /// Draws the text in another place than the grid says.
    void drawAlignedText(GridCellRenderInfo& info, quor::Alignment horizontal,
                         quor::VerticalAlignment vertical) const;
    int preferredHeight(const wxWindow& window) const override;
    int preferredWidth(GridCellRenderInfo& info) const override;
    wxSize preferredSize(GridCellRenderInfo& info) const override;
    wxRect cellRect(const wxRect& area, GridCellRenderInfo& info) const override;
    wxRect expanderRect(const GridCellRenderInfo& info) const override;
    void prepare(GridCellRenderInfo& info) const override;

  protected:
    virtual GridCellPicture pictureOf(const GridCellRenderInfo&) const { return {}; }

  private:
    void drawBackground(GridCellRenderInfo& info) const;
};

} // namespace qwx
