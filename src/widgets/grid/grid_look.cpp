/*
 * Works out the colours and text alignments with which a grid is drawn. `GridLook` reduces the
 * state of the whole grid (enabled, focused, its settings) to one `SelectionLook`, and
 * `GridColours` combines that with the states of a single cell. `GridLook` also observes the
 * colours in `GridColours::all()`, so assigning one of them leads to a repaint.
 */
#include "widgets/grid/grid_look.h"

#include "widgets/graphics/colour_maths.h"
#include "widgets/grid/abstract_grid.h"

namespace qwx {

// The mixtures take the addresses of the base colours. Members are initialised in the order of
// their declaration, so the base colours must stay declared before the mixtures.
GridColours::GridColours()
    : gridLines(tintColour(&background, &text, 0.1)),
      alternateRow(tintColour(&background, &selection, 0.05)),
      inactiveSelection(tintColour(&inactiveBackground, &selection, 0.05)),
      inactiveSelectionText(tintColour(&inactiveText, &selectionText, 0.05)) {}

// `GridLook` adds and removes its observers through this list. A new colour must be listed here,
// or its changes won't repaint the grid.
std::array<SmartColour*, 10> GridColours::all() {
    return {&background,   &text,      &selection,    &selectionText,     &inactiveBackground,
            &inactiveText, &gridLines, &alternateRow, &inactiveSelection, &inactiveSelectionText};
}

// The steps build on each other: first the row and the selection, then the disabled text, and last
// the highlight, which mixes whatever background has come out so far.
GridCellColours GridColours::ofCell(CellStates state, bool isAlternateRow, SelectionLook look) const {
    const bool isSelected = state.has(CellState::Selected);
    const wxColour rowBackground = isAlternateRow ? alternateRow : background;
    GridCellColours colours{rowBackground, text};
    // A hidden selection takes the plain background, even in an alternate row.
    if (isSelected && look == SelectionLook::Hidden) colours = {background, text};
    if (isSelected && look == SelectionLook::Dimmed) colours = {mixColours(background, selection, 0.5), text};
    if (isSelected && look == SelectionLook::Full) colours = {selection, selectionText};
    if (state.has(CellState::Disabled)) colours.text = isSelected ? inactiveSelectionText : inactiveText;
    if (state.has(CellState::Hot)) {
        // This compares colours, not states. A hidden selection in an ordinary row therefore
        // counts as plain and is highlighted like an unselected cell.
        const bool isPlain = colours.background == rowBackground;
        const bool hasKeyboard = isSelected && look == SelectionLook::Full;
        // Both mixtures must differ from the colour of a selection without the focus.
        colours.background = isPlain ? mixColours(colours.background, selection, 0.25)
                                     : mixColours(colours.background, rowBackground, hasKeyboard ? 0.2 : 0.5);
        // `selectionText` only fits the unmixed `selection`.
        if (isSelected && look == SelectionLook::Full && !state.has(CellState::Disabled))
            colours.text = readableColourOn(colours.background);
    }
    return colours;
}

// Dimmed and full selections look the same here, and the hot and disabled states make no
// difference.
GridCellColours GridColours::ofInactiveCell(CellStates state, SelectionLook look) const {
    const bool showsSelection = state.has(CellState::Selected) && look != SelectionLook::Hidden;
    return showsSelection ? GridCellColours{inactiveSelection, inactiveSelectionText}
                          : GridCellColours{inactiveBackground, inactiveText};
}

GridLook::GridLook(AbstractGrid& grid) : grid(grid) {
    for (SmartColour* colour : colours.all()) colour->addObserver(this);
}

// The colours are members, so they still exist while this body runs.
GridLook::~GridLook() {
    for (SmartColour* colour : colours.all()) colour->removeObserver(this);
}

void GridLook::repaint() {
    grid.invalidate();
}

bool GridLook::isGrey() const {
    return greyWhenDisabled && !grid.IsEnabled();
}

wxColour GridLook::backgroundColour() const {
    return isGrey() ? colours.inactiveBackground : colours.background;
}

wxColour GridLook::textColour() const {
    return isGrey() ? colours.inactiveText : colours.text;
}

GridCellColours GridLook::cellColours(const GridCellRenderInfo& info) const {
    // With `dimsInactiveSelection` off, the look is full even without the focus, and
    // `hidesInactiveSelection` then has no effect unless the grid is grey.
    const bool isFull = !isGrey() && (grid.isFocusInside() || !dimsInactiveSelection);
    const auto selectionLook = isFull                   ? SelectionLook::Full
                               : hidesInactiveSelection ? SelectionLook::Hidden
                                                        : SelectionLook::Dimmed;
    // Rows count from 0, so rows 1, 3 and 5 have the alternate colour.
    return isGrey() ? colours.ofInactiveCell(info.state, selectionLook)
                    : colours.ofCell(info.state, alternateRows && info.row % 2 == 1, selectionLook);
}

void GridLook::setColumnAlignment(quor::Alignment alignment, int column) {
    if (column < 0) return;
    // The list grows only as far as needed. Setting column 3 first gives four entries, of which 0
    // to 2 stay empty and use the default.
    if (column >= int(alignments.size())) alignments.resize(column + 1);
    alignments[column] = alignment;
    if (grid.columnHeader()) grid.columnHeader()->setItemAlignment(column, alignment);
    repaint();
}

// Columns without an entry look up the default on each call, so they also follow a later change of
// it.
quor::Alignment GridLook::columnAlignment(int column) const {
    const bool hasOwn = column >= 0 && column < int(alignments.size()) && alignments[column];
    return hasOwn ? *alignments[column] : defaultAlignment;
}

} // namespace qwx
