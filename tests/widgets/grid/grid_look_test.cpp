/*
 * Checks the colours of grid cells by their brightness, once with a light and once with a dark
 * background. Text must stand out from a cell that is both selected and under the mouse, and a
 * dimmed selection must differ from a row that is merely under the mouse.
 */
#include "widgets/grid/grid_look.h"

#include <gtest/gtest.h>

#include "support/window_test.h"

namespace {

class GridColourTest : public WindowTest {};

/// Returns the perceived brightness from 0 to 255.
double brightness(const wxColour& colour) {
    // Green counts most and blue least. The lighter selection blue comes to 15.8 + 77.5 + 26.0,
    // about 119, which is 136 below white.
    return 0.299 * colour.Red() + 0.587 * colour.Green() + 0.114 * colour.Blue();
}

} // namespace

TEST_F(GridColourTest, LeaveASelectedCellReadableUnderTheMouse) {
    const wxColour lightBlue(53, 132, 228);
    const wxColour darkBlue(21, 83, 158);
    for (const auto& [background, text, selection] :
         {std::tuple(*wxWHITE, *wxBLACK, lightBlue), {wxColour(45, 45, 45), *wxWHITE, darkBlue}}) {
        qwx::GridColours colours;
        colours.background = background;
        colours.text = text;
        colours.selection = selection;
        colours.selectionText = *wxWHITE;
        for (const auto look : {qwx::SelectionLook::Full, qwx::SelectionLook::Dimmed}) {
            const qwx::GridCellColours cell =
                colours.ofCell(qwx::CellState::Selected | qwx::CellState::Hot, false, look);
            // The sign is dropped, because the text may be lighter or darker than its cell.
            EXPECT_GT(std::abs(brightness(cell.text) - brightness(cell.background)), 100);
        }
        const auto dimmed = qwx::SelectionLook::Dimmed;
        const auto ofMouse = colours.ofCell(qwx::CellState::Hot, false, dimmed).background;
        const auto ofSelection = colours.ofCell(qwx::CellState::Selected, false, dimmed).background;
        EXPECT_GT(std::abs(brightness(ofMouse) - brightness(ofSelection)), 5)
            << "two rows would look selected";
    }
}
