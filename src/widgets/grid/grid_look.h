#pragma once

#include <array>
#include <optional>
#include <vector>

#include "framework/models/alignment.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/grid/cell_state.h"

namespace qwx {

class AbstractGrid;
struct GridCellRenderInfo;

struct GridCellColours {
    wxColour background;
    wxColour text;
};

enum class SelectionLook { Full, Dimmed, Hidden };

/// The colours of a grid. They follow the theme, unless others are assigned.
struct GridColours {
    GridColours();

    SmartColour background{wxSYS_COLOUR_WINDOW};
    SmartColour text{wxSYS_COLOUR_WINDOWTEXT};
    SmartColour selection{wxSYS_COLOUR_HIGHLIGHT};
    SmartColour selectionText{wxSYS_COLOUR_HIGHLIGHTTEXT};
    // Colours of disabled grids and cells.
    SmartColour inactiveBackground{wxSYS_COLOUR_BTNFACE};
    SmartColour inactiveText{wxSYS_COLOUR_GRAYTEXT};
    // Colours that are mixed from others.
    SmartColour gridLines;
    SmartColour alternateRow;
    SmartColour inactiveSelection;
    SmartColour inactiveSelectionText;

    GridCellColours ofCell(CellStates state, bool isAlternateRow, SelectionLook look) const;
    GridCellColours ofInactiveCell(CellStates state, SelectionLook look) const;

    std::array<SmartColour*, 10> all();
};

/// The look of a grid's cells: their colours, and the alignment of their texts. Each change repaints the
/// grid.
class GridLook : private IColourObserver {
  public:
    explicit GridLook(AbstractGrid& grid);
    ~GridLook() override;

    void setBackgroundColour(const SmartColour& colour) { colours.background = colour; }
    void setTextColour(const SmartColour& colour) { colours.text = colour; }
    void setAlternateRowColour(const SmartColour& colour) { colours.alternateRow = colour; }
    void setAlternateRows(bool on) { change(alternateRows, on); }
    bool hasAlternateRows() const { return alternateRows; }
    wxColour backgroundColour() const;
    wxColour textColour() const;
    wxColour gridLineColour() const { return colours.gridLines; }
    GridCellColours cellColours(const GridCellRenderInfo& info) const;

    /// Decides whether a disabled grid is grey. By default it is.
    void setGreyWhenDisabled(bool on) { change(greyWhenDisabled, on); }
    bool isGrey() const;
    /// Decide whether the selection is paler or hidden without the focus. By default it is paler.
    void setDimsInactiveSelection(bool on) { change(dimsInactiveSelection, on); }
    void setHidesInactiveSelection(bool on) { change(hidesInactiveSelection, on); }

    void setColumnAlignment(quor::Alignment alignment, int column);
    quor::Alignment columnAlignment(int column) const;
    void centreColumnsByDefault() { change(defaultAlignment, quor::Alignment::Centre); }
    void centreVertically() { change(verticalPlace, quor::VerticalAlignment::Centre); }
    quor::VerticalAlignment verticalAlignment() const { return verticalPlace; }
    /// Decides whether texts that are too long end in an ellipsis.
    void setEllipsize(bool on) { change(ellipsize, on); }
    bool ellipsizes() const { return ellipsize; }

  private:
    void colourChanged(IColourSource*) override { repaint(); }
    void sourceReplaced(IColourSource*, IColourSource*) override {}

    template <class Value>
    void change(Value& value, Value newValue) {
        value = newValue;
        repaint();
    }
    void repaint();

    AbstractGrid& grid;
    GridColours colours;
    bool alternateRows = false;
    bool greyWhenDisabled = true;
    bool dimsInactiveSelection = true;
    bool hidesInactiveSelection = false;
    quor::Alignment defaultAlignment = quor::Alignment::Left;
    std::vector<std::optional<quor::Alignment>> alignments; // empty for columns with the default alignment
    quor::VerticalAlignment verticalPlace = quor::VerticalAlignment::Top;
    bool ellipsize = false;
};

} // namespace qwx
