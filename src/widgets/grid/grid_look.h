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

/// How the selection looks.
enum class SelectionLook { Full, Dimmed, Hidden };

/// The colours of a grid. All follow the theme, and the user's choice where others are assigned.
struct GridColours {
    GridColours();

    SmartColour background{wxSYS_COLOUR_WINDOW};
    SmartColour text{wxSYS_COLOUR_WINDOWTEXT};
    SmartColour selection{wxSYS_COLOUR_HIGHLIGHT};
    SmartColour selectionText{wxSYS_COLOUR_HIGHLIGHTTEXT};
    // Of a disabled grid.
    SmartColour inactiveBackground{wxSYS_COLOUR_BTNFACE};
    SmartColour inactiveText{wxSYS_COLOUR_GRAYTEXT};
    // These lie between others.
    SmartColour gridLines;
    SmartColour alternateRow;
    SmartColour inactiveSelection;
    SmartColour inactiveSelectionText;

    GridCellColours ofCell(CellStates state, bool isAlternateRow, SelectionLook look) const;
    GridCellColours ofInactiveCell(CellStates state, SelectionLook look) const;

    std::array<SmartColour*, 10> all();
};

/// How a grid shows its cells: their colours, and where their texts stand. A change paints the grid anew.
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
    /// By the state of the cell and of the grid.
    GridCellColours cellColours(const GridCellRenderInfo& info) const;

    /// Whether a disabled grid is grey, as it is by default.
    void setGreyWhenDisabled(bool on) { change(greyWhenDisabled, on); }
    bool isGrey() const;
    /// How the selection looks while the focus is elsewhere: paler by default.
    void setDimsInactiveSelection(bool on) { change(dimsInactiveSelection, on); }
    void setHidesInactiveSelection(bool on) { change(hidesInactiveSelection, on); }

    void setColumnAlignment(quor::Alignment alignment, int column);
    quor::Alignment columnAlignment(int column) const;
    void centreColumnsByDefault() { change(defaultAlignment, quor::Alignment::Centre); }
    void centreVertically() { change(verticalPlace, quor::VerticalAlignment::Centre); }
    quor::VerticalAlignment verticalAlignment() const { return verticalPlace; }
    /// Whether texts that are too long end in an ellipsis.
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
    std::vector<std::optional<quor::Alignment>> alignments; // none where the default holds
    quor::VerticalAlignment verticalPlace = quor::VerticalAlignment::Top;
    bool ellipsize = false;
};

} // namespace qwx
