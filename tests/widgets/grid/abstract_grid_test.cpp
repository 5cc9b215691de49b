/*
 * Drives a real grid in a window with simulated mouse and keys, and checks what it paints,
 * scrolls, selects and edits. TestGrid supplies the cells and records the calls it gets, and
 * TestHeader does the same for headers. The fixture builds one grid and lets the first painting
 * finish, so a test starts with a settled view. Input and changes take effect through the event
 * loop: a test that looks at their results calls `settle`, `runPosted` or `runUntil` in between
 * wherever work may still be waiting.
 */
#include "widgets/grid/abstract_grid.h"

#include <map>

#include <wx/textctrl.h>

#include <gmock/gmock.h>

#include "support/window_test.h"
#include "widgets/grid/grid_columns_setting.h"
#include "widgets/grid/row_search.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/windows/panel.h"

using qwx::GridCell;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// A grid whose cells show "row:column", unless `text` is set. Records the calls that it gets.
class TestGrid : public qwx::AbstractGrid {
  public:
    explicit TestGrid(wxWindow* parent) : AbstractGrid(parent, wxVSCROLL | wxHSCROLL) {}

    quor::String text;
    qwx::CellStates state; // of all cells
    int wideRow = -1;      // the row whose first cell covers three columns, or -1
    // All cells whose text was requested, in that order. As painting asks for texts, this tells
    // which cells were painted. It is mutable because `cellText` is const.
    mutable std::vector<GridCell> asked;
    std::vector<GridCell> dragged;
    // What each editor held when it was destroyed. An editor whose window is kept by a listener
    // doesn't appear here.
    std::vector<quor::String> written;

    quor::String cellText(int row, int column) const override {
        asked.push_back({row, column});
        return text.empty() ? quor::String("%0:%1").arg(row).arg(column).text() : text;
    }
    // Adds to the state from the base class, so that a cell can still be Hot, for example, while a
    // test sets `state`.
    qwx::CellStates cellState(int row, int column) const override {
        return AbstractGrid::cellState(row, column) | state |
               (isSelected(row, column) ? qwx::CellState::Selected : qwx::CellStates());
    }
    // In the wide row, column 0 covers three columns, and columns 1 and 2 return 0 because they
    // lie beneath it. Columns from 3 on are as usual.
    int columnSpan(int row, int column) const override {
        if (row != wideRow || column > 2) return AbstractGrid::columnSpan(row, column);
        return column == 0 ? 3 : 0;
    }
    // Invalidates the whole grid, as both the old and the new cells have to change their look.
    void setSelection(const quor::ModelSelection& selection) override {
        selected = selection;
        invalidate();
    }
    bool isSelected(int row, int column) const override { return selected.contains({row, column}); }
    void editCurrentCell(bool focus) override {
        if (!selected.isEmpty()) editCell(selected.first().row(), selected.first().column(), focus);
    }
    // Takes columns first, while an index takes the row first. The target isn't checked against
    // the size of the grid, so tests must stay away from its edges. For the Down key, (0, 1) turns
    // cell (3,4) into (4,4).
    bool moveSelection(int columns, int rows) override {
        if (selected.isEmpty()) return false;
        const auto current = selected.first();
        setSelection(quor::ModelSelection({current.row() + rows, current.column() + columns}));
        return true;
    }
    // Null if no editor is open, or if it isn't a text control.
    wxTextCtrl* textEditor() const { return dynamic_cast<wxTextCtrl*>(openEditor()); }

  protected:
    // The base class goes first, while `selected` still holds the choice from before the press.
    // Triggers such as SelectedMouseDown depend on whether the cell was selected already.
    void onCellMouseDown(const qwx::GridCellHit& hit) override {
        AbstractGrid::onCellMouseDown(hit);
        setSelection(quor::ModelSelection({hit.row(), hit.column()}));
    }
    void onCellDrag(const qwx::GridCellHit& hit) override { dragged.push_back(hit.cell()); }
    // A child of the viewport, so its position is in the same coordinates as the cells on display.
    // It begins with the text "row:column", which lets tests see whether typing replaced it.
    wxWindow* createEditor(int row, int column) override {
        return new wxTextCtrl(&viewport(), wxID_ANY, quor::String("%0:%1").arg(row).arg(column).text());
    }
    // The text must be read first, as the base class gets rid of the window.
    void destroyEditor(wxWindow* window, const qwx::TrackedCell& edited) override {
        written.push_back(static_cast<wxTextCtrl*>(window)->GetValue());
        AbstractGrid::destroyEditor(window, edited);
    }
};

/// A header that records the grid's calls. Titles of columns are 30 pixels high, and row numbers 50 pixels
/// wide.
class TestHeader : public qwx::GridHeader {
  public:
    TestHeader(wxWindow* parent, wxOrientation orientation)
        : panel(new wxPanel(parent)), direction(orientation) {}

    wxPanel* const panel;
    // Sizes by index. The key -1 stands for one size that all items share.
    std::map<int, double> sizes;
    int offset = 0;

    wxWindow* window() const override { return panel; }
    void setModel(quor::Model*) override {}
    wxOrientation orientation() const override { return direction; }
    wxSize bestSize() const override { return {50, 30}; }
    // Fewer than the five columns of the grid in these tests, so the grid must heed the count of
    // its header.
    int count() const override { return 3; }
    void setItemSize(int index, double size) override { sizes[index] = size; }
    // Replaces all single sizes.
    void setUniformItemSize(double size) override { sizes = {{-1, size}}; }
    void setRect(const wxRect& area) override { panel->SetSize(area); }
    void setScrollOffset(int newOffset) override { offset = newOffset; }
    void setItemAlignment(int, quor::Alignment) override {}

  private:
    const wxOrientation direction;
};

/// A grid with five columns of 120 pixels, and many rows of 20 pixels.
class AbstractGrids : public WindowTest {
  protected:
    // Belongs to the frame, as a child window does, so the fixture doesn't delete it.
    TestGrid* const grid = new TestGrid(frame);

    void SetUp() override {
        grid->setRowHeight(20);
        grid->setResizeMargin(1);
        grid->setColumnCount(5);
        grid->setRowCount(100'000);
        settle();
    }

    // Holds only while the view isn't scrolled and the sizes are those of `SetUp`: cell (2,1) has
    // its middle at (180,50).
    static wxPoint middleOf(int row, int column) { return {column * 120 + 60, row * 20 + 10}; }
    void clickCell(int row, int column) { click(grid->viewport(), middleOf(row, column)); }
    // Without an editor, gives a default cell, which isn't valid.
    GridCell editedCell() const { return grid->openEditor() ? grid->editedCell() : GridCell(); }
    wxColour colourAt(wxPoint position) {
        const wxImage image = picture(grid->viewport());
        return {image.GetRed(position.x, position.y), image.GetGreen(position.x, position.y),
                image.GetBlue(position.x, position.y)};
    }
};

TEST_F(AbstractGrids, AskOnlyForCellsThatComeIntoView) {
    // 600 pixels of height show 30 rows of 20, and all five columns fit into the width.
    EXPECT_EQ(grid->asked.size(), 30 * 5u);
    const struct {
        int line; // the line to which the grid scrolls
        int firstRow, lastRow;
    } cases[] = {{1, 30, 30}, {5, 31, 34}, {3, 3, 4}, {90'000, 90'000, 90'029}};
    for (const auto& entry : cases) {
        grid->asked.clear();
        grid->Scroll(0, entry.line);
        settle();
        ASSERT_EQ(grid->asked.size(), 5u * (entry.lastRow - entry.firstRow + 1)) << entry.line;
        EXPECT_EQ(grid->asked.front(), (GridCell{entry.firstRow, 0}));
        EXPECT_EQ(grid->asked.back(), (GridCell{entry.lastRow, 4}));
    }
}

// Scrolling may reuse pixels that are already on display. The result must be the same, byte for
// byte, as when everything is painted anew. Alternate rows and a cell over three columns make
// errors in moved or half-covered parts show.
TEST_F(AbstractGrids, PaintTheSameWhetherTheyScrollOrNot) {
    grid->look.setAlternateRows(true);
    grid->wideRow = 7;
    const auto cells = [&] { // leaves out the scroll bars, which fade
        const wxImage image = picture(grid->viewport());
        return image.GetSubImage({0, 0, image.GetWidth() - 16, image.GetHeight() - 16});
    };
    for (const wxPoint origin : {wxPoint(0, 3), wxPoint(9, 6), wxPoint(4, 5), wxPoint(2, 0)}) {
        // Changes the size with each origin, so that cells are cut at different places: (9,6)
        // gives 463 by 330 pixels.
        frame->SetClientSize(400 + origin.x * 7, 300 + origin.y * 5);
        settle();
        grid->Scroll(origin);
        // Must be taken before `invalidate`, or both pictures would come from a full repaint.
        const wxImage scrolled = cells();
        grid->invalidate();
        const wxImage whole = cells();
        // Has to hold before the comparison, which reads as many bytes from both images.
        ASSERT_EQ(scrolled.GetSize(), whole.GetSize());
        EXPECT_EQ(memcmp(scrolled.GetData(), whole.GetData(), 3 * whole.GetWidth() * whole.GetHeight()), 0)
            << origin.x << "," << origin.y;
    }
}

TEST_F(AbstractGrids, MoveTheThumbAtEveryNotchOfTheWheel) {
    // With the 100,000 rows of the fixture, 2,000,000 pixels would share a track of about 600, and
    // the thumb would move by far less than a pixel for each notch. 100 rows are 2,000 pixels,
    // enough for a visible step.
    grid->setRowCount(100);
    moveMouse(grid->viewport(), {50, 50});
    // Returns the raw pixels of the strip to the right of the viewport, where the vertical scroll
    // bar is. They serve only to see whether anything changed.
    const auto thumb = [&] {
        settle();
        const wxImage shown = picture(*frame);
        const int left = grid->viewport().GetRect().GetRight() + 2;
        const wxImage bar = shown.GetSubImage({left, 0, shown.GetWidth() - left, shown.GetHeight()});
        return std::string(reinterpret_cast<const char*>(bar.GetData()),
                           3 * size_t(bar.GetWidth()) * bar.GetHeight());
    };
    for (int notch = 1; notch <= 4; ++notch) {
        const std::string before = thumb();
        turnWheel(grid->viewport(), -1);
        // Waits, because the bar may be repainted a while after the wheel was turned.
        EXPECT_TRUE(runUntil([&] { return thumb() != before; })) << notch;
    }
}

TEST_F(AbstractGrids, LightUpWhatTheWheelBringsUnderTheMouse) {
    grid->setRowCount(100);
    grid->setHotTracking(true);
    // The mouse stays here. The cells move beneath it, so there is no mouse movement that could
    // tell the grid of the new one.
    moveMouse(grid->viewport(), {50, 50});
    turnWheel(grid->viewport(), -3);
    EXPECT_TRUE(runUntil([&] {
        const wxPoint origin = grid->viewOriginPixels();
        // `hitTest` wants coordinates of the whole contents, so the scrolled distance is added to
        // the position in the viewport.
        const GridCell cell = grid->hitTest(grid->viewport().ScreenToClient(wxGetMousePosition()) + origin);
        // Without the check of the origin, the cell that was hot before scrolling would satisfy
        // the condition at once.
        return origin.y > 0 && grid->cellState(cell.row, cell.column).has(qwx::CellState::Hot);
    }));
}

/// The grid has no room if the user closes its part of a splitter.
TEST_F(AbstractGrids, WithoutRoomLetTheRestOfTheWindowBeDrawn) {
    auto* const below = new wxPanel(frame, wxID_ANY, {0, 100}, {50, 50});
    for (const int height : {200, 2, 1, 0}) {
        // Differs in each round, so a picture left from the round before can't pass.
        const wxColour colour(height, 255, 0);
        grid->SetSize(0, 0, 400, height);
        grid->Refresh();
        below->SetBackgroundColour(colour);
        below->Refresh();
        const wxImage drawn = picture(*below);
        EXPECT_EQ(wxColour(drawn.GetRed(9, 9), drawn.GetGreen(9, 9), drawn.GetBlue(9, 9)), colour) << height;
    }
}

TEST_F(AbstractGrids, RepaintOnlyWhatChanged) {
    grid->asked.clear();
    grid->invalidate(quor::ModelSelection({3, 2}));
    // A column of -1 means the whole row, so five cells are asked for. Row 500 isn't in view and
    // costs nothing.
    grid->invalidate(quor::ModelSelection({5, -1}));
    grid->invalidate(quor::ModelSelection({500, 0}));
    settle();
    EXPECT_THAT(grid->asked, ElementsAre(GridCell{3, 2}, GridCell{5, 0}, GridCell{5, 1}, GridCell{5, 2},
                                         GridCell{5, 3}, GridCell{5, 4}));
    grid->asked.clear();
    // Changes made during a batch aren't painted until it ends. Then the 10 rows that are left are
    // painted once, 10 * 5 = 50 cells.
    grid->batchUpdate(true);
    grid->setRowCount(10);
    settle();
    EXPECT_TRUE(grid->asked.empty());
    grid->batchUpdate(false);
    grid->updateLayout();
    settle();
    EXPECT_EQ(grid->asked.size(), 50u);
}

TEST_F(AbstractGrids, ColourCellsByTheirState) {
    using namespace qwx;
    const auto colour = [](wxSystemColour index) { return SmartColour(index).toWx(); };
    const wxColour window = colour(wxSYS_COLOUR_WINDOW);
    const wxColour highlight = colour(wxSYS_COLOUR_HIGHLIGHT);
    const wxPoint cell(100, 50);
    EXPECT_EQ(colourAt(cell), window);

    // Set behind the grid's back and for all cells, so the grid has to be told to repaint.
    grid->state = CellState::Selected;
    grid->SetFocus();
    grid->invalidate();
    EXPECT_EQ(colourAt(cell), highlight);
    auto* const other = new wxTextCtrl(frame, wxID_ANY);
    other->SetSize(0, 500, 100, 30);
    // Without the focus, the selection is painted halfway between window and highlight colour. The
    // tolerance of 1 allows for rounding.
    other->SetFocus();
    runPosted();
    const wxColour dimmed = colourAt(cell);
    EXPECT_NEAR(dimmed.Red(), (window.Red() + highlight.Red()) / 2, 1);
    grid->look.setHidesInactiveSelection(true);
    EXPECT_EQ(colourAt(cell), window);

    grid->Disable();
    EXPECT_EQ(colourAt(cell), colour(wxSYS_COLOUR_BTNFACE));
    grid->look.setGreyWhenDisabled(false);
    EXPECT_EQ(colourAt(cell), window);
}

TEST_F(AbstractGrids, ResizeColumnsThatMayBeResized) {
    std::vector<std::pair<int, int>> reported;
    grid->columnResized.connect(grid, [&](int column, int width) { reported.emplace_back(column, width); });
    drag(grid->viewport(), {118, 50}, {158, 50});
    // Columns can't be resized until they are allowed to. The drag then counts as one over cells,
    // which is why `dragged` is cleared next.
    EXPECT_EQ(grid->columnWidth(0), 120);

    grid->dragged.clear();
    grid->columnAxis().setItemResizable(0, true);
    drag(grid->viewport(), {118, 50}, {158, 50});
    // The mouse moved by 40 pixels, so 120 becomes 160. The next drag goes 155 to the left, which
    // would leave 5, and stops at the least width of 10.
    EXPECT_EQ(grid->columnWidth(0), 160);
    EXPECT_EQ(reported.back(), std::pair(0, 160));
    drag(grid->viewport(), {158, 50}, {3, 50});
    EXPECT_EQ(grid->columnWidth(0), 10);
    EXPECT_TRUE(grid->dragged.empty());

    grid->rowAxis().setItemResizable(0, true);
    // Moves the lower edge of row 1 by 10. Row 7 grows from 20 to 30 as well, as all rows share
    // one height.
    drag(grid->viewport(), {300, 38}, {300, 48});
    EXPECT_EQ(grid->rowAxis().itemSize(7), 30);
}

TEST_F(AbstractGrids, StretchOneColumnOverTheFreeRoom) {
    grid->setScrollBarsShown(false);
    const auto width = [&](int column) {
        settle();
        EXPECT_EQ(grid->viewport().GetSize().x, 800);
        return grid->columnWidth(column);
    };
    grid->setStretchColumn(qwx::AbstractGrid::lastColumn);
    // The other four take 480 of the 800 pixels. With column 0 at 20 they take only 380, which
    // leaves 420.
    EXPECT_EQ(width(4), 320);
    grid->setColumnWidth(0, 20);
    EXPECT_EQ(width(4), 420);
    // The stretching passes to the new last column, and column 4 keeps its 420. As 20 + 3 * 120 +
    // 420 is already 800, nothing is left for column 5.
    grid->setColumnCount(6);
    EXPECT_TRUE(grid->isStretchColumn(5));
    EXPECT_EQ(width(5), 10) << "No column is narrower than the least width";

    grid->setColumnCount(2);
    grid->setStretchColumn(0);
    grid->setColumnWidth(1, 120);
    EXPECT_EQ(width(0), 680);
    // Setting the width of the stretched column would otherwise be undone by the next layout.
    grid->setColumnWidthKeepingStretch(0, 650);
    EXPECT_EQ(width(1), 150) << "What the stretched column gives up goes to the last one";
    EXPECT_EQ(width(0), 650);
}

TEST_F(AbstractGrids, KeepTheirHeadersInStep) {
    auto* const titles = new TestHeader(grid, wxHORIZONTAL);
    auto* const numbers = new TestHeader(grid, wxVERTICAL);
    grid->setColumnHeader(titles);
    grid->setRowHeader(numbers);
    grid->setScrollBarsShown(false);
    frame->SetClientSize(400, 300);
    settle();
    // The headers take 50 pixels at the left and 30 at the top of the 400 by 300, and the viewport
    // gets the rest.
    EXPECT_EQ(grid->viewport().GetRect(), wxRect(50, 30, 350, 270));
    EXPECT_EQ(titles->panel->GetRect(), wxRect(50, 0, 350, 30));
    EXPECT_EQ(numbers->panel->GetRect(), wxRect(0, 30, 50, 270));
    EXPECT_EQ(numbers->sizes, (std::map<int, double>{{-1, 20}}));

    grid->Scroll(2, 7);
    // Two horizontal steps of 16 pixels, and below seven rows of 20.
    EXPECT_EQ(titles->offset, 32);
    EXPECT_EQ(numbers->offset, 140);
    titles->sizes[1] = 4; // the user drags a title to less than the column's least width
    grid->setColumnWidth(1, 4);
    settle();
    // The grid raises the 4 to 10 and must tell the header, which still shows 4. There are three
    // entries because the header has three items.
    EXPECT_EQ(titles->sizes, (std::map<int, double>{{0, 120}, {1, 10}, {2, 120}}));
}

TEST_F(AbstractGrids, TellInTheirToolTipWhatACellSaysNow) {
    const auto toolTip = [this] {
        // Asks as the tool tip does just before it is shown, so the text is made anew each time,
        // and the mouse needn't move.
        QwxToolTipQueryEvent question(&grid->viewport());
        grid->viewport().HandleWindowEvent(question);
        return grid->viewport().GetToolTipText().utf8_string();
    };
    moveMouse(grid->viewport(), middleOf(2, 1));
    EXPECT_EQ(toolTip(), "2:1");
    grid->text = "changed";
    EXPECT_EQ(toolTip(), "changed");
    // Row 2, under the mouse, is gone now, so there is nothing left to tell.
    grid->setRowCount(2);
    EXPECT_EQ(toolTip(), "");
}

TEST_F(AbstractGrids, TellWhereAMenuIsWanted) {
    wxPoint wanted;
    grid->contextMenuRequested.connect(grid, [&](wxPoint position) { wanted = position; });
    click(grid->viewport(), {70, 90}, wxMOUSE_BTN_RIGHT);
    EXPECT_EQ(wanted, wxPoint(70, 90));

    wxWindow* const editor = grid->editCell(2, 1, true);
    wxContextMenuEvent event(wxEVT_CONTEXT_MENU, editor->GetId(), {1, 1});
    event.SetEventObject(editor);
    // False means that nobody took the event. The grid must not answer for its editor, so `wanted`
    // keeps the position of the first click.
    EXPECT_FALSE(editor->ProcessWindowEvent(event)) << "a text has its own menu";
    EXPECT_EQ(wanted, wxPoint(70, 90));
}

TEST_F(AbstractGrids, TellClicksDragsAndDoubleClicks) {
    std::vector<GridCell> clicked;
    std::vector<GridCell> doubleClicked;
    // Otherwise the clicks could open editors, which would take the later ones.
    grid->setEditTriggers({});
    grid->cellClicked.connect(grid, [&](const qwx::GridCellHit& hit) { clicked.push_back(hit.cell()); });
    grid->cellDoubleClicked.connect(
        grid, [&](const qwx::GridCellHit& hit) { doubleClicked.push_back(hit.cell()); });
    clickCell(2, 1);
    // The columns end at 600, so 700 lies in the free room to the right. Row 2 covers y from 40 to
    // 60.
    click(grid->viewport(), {700, 50});
    EXPECT_THAT(clicked, ElementsAre(GridCell{2, 1}, GridCell{2, 4})) << "The nearest cell takes the click";
    doubleClick(grid->viewport(), middleOf(7, 3));
    EXPECT_THAT(doubleClicked, ElementsAre(GridCell{7, 3}));

    clicked.clear();
    drag(grid->viewport(), middleOf(1, 1), middleOf(5, 1));
    EXPECT_TRUE(clicked.empty());
    EXPECT_EQ(grid->dragged.back(), (GridCell{5, 1}));
}

TEST_F(AbstractGrids, ScrollOnWhileTheMouseIsHeldOutside) {
    frame->SetClientSize(800, 300);
    settle();
    grid->setAutoScroll(true);
    bool isFarEnough = false;
    grid->scrolled.connect(grid, [&](int, int y) { isFarEnough = y >= 100; });
    // The point is 40 pixels below the viewport, which is 300 high. The mouse doesn't move there,
    // so the grid must go on scrolling by itself.
    holdMouse(grid->viewport(), middleOf(1, 1), {180, 340});
    EXPECT_TRUE(runUntil([&] { return isFarEnough; }));
    // After 100 pixels, the 300 in view end at 400, so the last row in view is 400 / 20 - 1 = 19.
    EXPECT_GE(grid->dragged.back().row, 19);
    releaseMouse();
    const std::size_t steps = grid->dragged.size();
    runPosted();
    // Letting go ends the scrolling, and no more drags arrive.
    EXPECT_EQ(grid->dragged.size(), steps);
}

TEST_F(AbstractGrids, BeginToEditWhenTheirTriggersSay) {
    using enum qwx::EditTrigger;
    const struct {
        qwx::EditTriggers trigger;
        // Whether an editor opens on the first click on an unselected cell, on a second one after
        // it, on a double click elsewhere, and on Return.
        bool onPress, onSecondPress, onDoubleClick, onEnter;
    } cases[] = {
        {{}, false, false, false, false},
        {MouseDown, true, true, true, false},
        {SelectedMouseDown, false, true, false, false},
        {DoubleClick, false, false, true, false},
        {Key, false, false, false, true},
        {Click, true, true, true, false},
        {SelectedClick, false, true, false, false},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.trigger.bits());
        // Clears the selection from the case before. The first click then meets an unselected
        // cell, and the second one a selected cell.
        grid->setSelection({});
        grid->setEditTriggers(entry.trigger);
        clickCell(3, 1);
        EXPECT_EQ(editedCell().isValid(), entry.onPress);
        // Each step must begin without an editor, or the next check would see the old one.
        grid->endEdit(false);
        // Too far from the last click for a double click.
        moveMouse(grid->viewport(), middleOf(3, 1) + wxPoint(30, 0));
        click(grid->viewport(), middleOf(3, 1) + wxPoint(30, 0));
        EXPECT_EQ(editedCell().isValid(), entry.onSecondPress);
        grid->endEdit(false);
        press(WXK_RETURN);
        EXPECT_EQ(editedCell().isValid(), entry.onEnter);
        grid->endEdit(false);
        // Another cell, not selected yet. The expected values for SelectedMouseDown and
        // SelectedClick show that the second press of a double click doesn't count as one on a
        // selected cell.
        doubleClick(grid->viewport(), middleOf(9, 2));
        EXPECT_EQ(editedCell().isValid(), entry.onDoubleClick);
        grid->endEdit(false);
    }
}

// Even if the cell is already selected, the first press after the focus was elsewhere must not
// open an editor. The second one does. This also holds if the program gave the focus to the grid
// before the press.
TEST_F(AbstractGrids, OnlySelectWithTheFirstPressOfWhoComesFromElsewhere) {
    auto* const other = new wxTextCtrl(frame, wxID_ANY);
    clickCell(3, 1);
    for (const bool isBroughtByPage : {false, true}) {
        grid->endEdit(false);
        other->SetFocus();
        settle();
        if (isBroughtByPage) grid->SetFocus();
        settle();
        for (const bool isSecond : {false, true}) {
            // Too far apart for a double click.
            const wxPoint place = middleOf(3, 1) + wxPoint(isSecond ? -30 : 30, 0);
            moveMouse(grid->viewport(), place);
            click(grid->viewport(), place);
            EXPECT_EQ(editedCell().isValid(), isSecond) << isBroughtByPage;
        }
    }
}

TEST_F(AbstractGrids, PutWhatIsTypedIntoTheEditor) {
    clickCell(3, 1);
    type("K");
    // Typing opens no editor until its trigger is set.
    EXPECT_EQ(grid->openEditor(), nullptr);
    grid->setEditTriggers(qwx::EditTrigger::Typing);
    press('S', wxMOD_CONTROL);
    EXPECT_EQ(grid->openEditor(), nullptr) << "Shortcuts go on to the menus";
    type("Km");
    ASSERT_TRUE(grid->textEditor());
    // The first letter opens the editor and replaces its "3:1", and the second one is added to it.
    EXPECT_EQ(quor::String(grid->textEditor()->GetValue()), "Km");
}

TEST_F(AbstractGrids, TypeOverWhatIsDoubleClicked) {
    grid->SetFocus();
    for (const bool isSelected : {false, true}) {
        // The first round hits a cell that isn't selected, the second one the cell selected at the
        // end of the loop. In both, the old text must be replaced by what is typed.
        doubleClick(grid->viewport(), middleOf(isSelected ? 3 : 9, 1));
        type("7");
        ASSERT_TRUE(grid->textEditor());
        EXPECT_EQ(quor::String(grid->textEditor()->GetValue()), "7") << isSelected;
        grid->endEdit(false);
        grid->setSelection(quor::ModelSelection({3, 1}));
        settle();
    }
}

TEST_F(AbstractGrids, LeaveAListOfNamesWithTab) {
    auto* const next = new wxTextCtrl(frame, wxID_ANY);
    next->SetSize(0, 500, 100, 30);
    grid->SetSize(0, 0, 800, 400);
    // With a single column, Tab has no cell beside this one to go to, so it stores the text and
    // leaves the grid.
    grid->setColumnCount(1);
    clickCell(3, 0);
    press(WXK_F2);
    press(WXK_TAB);
    EXPECT_TRUE(next->HasFocus());
    EXPECT_EQ(grid->openEditor(), nullptr) << "What is typed next would rename another row";
    EXPECT_THAT(grid->written, ElementsAre("3:0"));
}

TEST_F(AbstractGrids, MoveFromCellToCellWithTab) {
    clickCell(3, 3);
    press(WXK_F2);
    ASSERT_EQ(editedCell(), (GridCell{3, 3}));
    press(WXK_TAB);
    press(WXK_TAB);
    EXPECT_EQ(editedCell(), (GridCell{4, 0})) << "The next row follows the last column";
    press(WXK_TAB, wxMOD_SHIFT);
    EXPECT_EQ(editedCell(), (GridCell{3, 4}));
    // Each step closes one editor and opens the next. The editor of (3,4) is open for the second
    // time here, so that cell is listed only once.
    EXPECT_THAT(grid->written, ElementsAre("3:3", "3:4", "4:0"));
    press(WXK_ESCAPE);
    EXPECT_EQ(grid->openEditor(), nullptr);
    EXPECT_TRUE(grid->HasFocus());
    press(WXK_DOWN);
    EXPECT_EQ(grid->selection().first(), quor::ModelIndex(4, 4));

    auto* const next = new wxTextCtrl(frame, wxID_ANY);
    next->SetSize(0, 500, 100, 30);
    grid->SetSize(0, 0, 800, 400);
    press(WXK_TAB);
    EXPECT_TRUE(next->HasFocus()) << "Without an editor, Tab leaves the grid";
    // Tab from the last cell can't move on, so it must close the editor and pass the focus to the
    // next control.
    grid->editCell(grid->rowCount() - 1, grid->columnCount() - 1, true);
    press(WXK_TAB);
    EXPECT_TRUE(next->HasFocus()) << "The last cell has no next one";
    EXPECT_EQ(grid->openEditor(), nullptr);
}

TEST_F(AbstractGrids, KeepTheEditorOverItsCell) {
    clickCell(9, 1);
    press(WXK_F2);
    const wxRect before = grid->openEditor()->GetRect();
    EXPECT_TRUE(grid->cellClientRect(9, 1).Contains(before));
    EXPECT_EQ(grid->editCell(9, 1, true), grid->openEditor()) << "It isn't made twice";
    grid->Scroll(0, 2);
    grid->setColumnWidth(0, 50);
    // Column 0 shrank from 120 to 50, so the editor moves 70 to the left, and two rows of 20 move
    // it 40 up.
    EXPECT_EQ(grid->openEditor()->GetPosition(), before.GetPosition() - wxPoint(70, 40));

    wxWindow* const editor = grid->openEditor();
    // A listener that sets the flag takes over the window. The grid then forgets the editor
    // without destroying it, and the test has to do so itself.
    grid->editorClosing.connect(grid, [](wxWindow*, bool, bool& keepsWindow) { keepsWindow = true; });
    grid->endEdit(true);
    EXPECT_EQ(grid->openEditor(), nullptr);
    EXPECT_TRUE(grid->written.empty());
    editor->Destroy();
}

TEST_F(AbstractGrids, SelectWithHomeAndEnd) {
    // The first and the last selected row.
    const auto selected = [&] {
        const auto rows = grid->selection().rows();
        return std::pair(rows.front(), rows.back());
    };
    grid->setRowCount(500);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Range);
    clickCell(5, 1);
    press(WXK_DOWN);
    press(WXK_END, wxMOD_SHIFT);
    // The click chose row 5 and Down went to 6, which is where the range begins. Shift+Home keeps
    // that row and moves only the other end, giving 0 to 6.
    EXPECT_EQ(selected(), std::pair(6, 499));
    press(WXK_HOME, wxMOD_SHIFT);
    EXPECT_EQ(selected(), std::pair(0, 6)) << "The range begins where it did";
    press(WXK_END);
    EXPECT_EQ(selected(), std::pair(499, 499));
    // Home and End change the row and keep the column that was clicked.
    EXPECT_EQ(grid->selection().first().column(), 1);
    press(WXK_NUMPAD_HOME);
    EXPECT_EQ(selected(), std::pair(0, 0));
    press(WXK_NUMPAD_END);
    EXPECT_EQ(selected(), std::pair(499, 499));
    grid->setSelectionPolicy(qwx::SelectionPolicy::Single);
    press(WXK_HOME, wxMOD_SHIFT);
    EXPECT_EQ(selected(), std::pair(0, 0)) << "Only one can be chosen";
}

TEST_F(AbstractGrids, ScrollFromPageToPage) {
    clickCell(3, 1);
    const quor::ModelSelection selected = grid->selection();
    const int pageRows = grid->viewport().GetClientSize().GetHeight() / 20;
    press(WXK_PAGEDOWN);
    const int topRow = grid->hitTest(grid->viewOriginPixels()).row;
    EXPECT_GT(topRow, 0);
    // At most one page, or some rows would be passed over unseen.
    EXPECT_LE(topRow, pageRows);
    press(WXK_PAGEUP);
    EXPECT_EQ(grid->hitTest(grid->viewOriginPixels()).row, 0);
    // The page keys move the view and not the selection.
    EXPECT_EQ(grid->selection(), selected);
}

TEST_F(AbstractGrids, FindRowsByTheirTexts) {
    grid->setRowCount(300);
    EXPECT_EQ(findRow(*grid, "12:1", 1), 12);
    // `findRow` compares whole texts, and "12" is only the beginning of "12:1".
    EXPECT_EQ(findRow(*grid, "12", 1), -1);
    // The search begins at row 13, so "12:1" in row 12 is already past, and the next text that
    // begins with 12 is "120:1".
    EXPECT_EQ(findRowStartingWith(*grid, "12", 1, 13), 120);
    EXPECT_TRUE(selectRowStartingWith(*grid, "29", 1, 30));
    EXPECT_EQ(grid->selection().first(), quor::ModelIndex(290, 1));
    EXPECT_FALSE(selectRow(*grid, "x", 1));
}

TEST_F(AbstractGrids, GiveRowsTheHeightOfTheirTexts) {
    grid->setRowCount(3'000);
    grid->text = "One two three four five six seven eight\r\nnine";
    grid->wrapColumn(1);
    // Row 29 is the last of the 30 in view. Rows are measured bit by bit, so row 2,999 still has
    // its old height right after this.
    EXPECT_TRUE(runUntil([&] { return grid->rowAxis().itemSize(29) > 40; })) << "What is seen comes first";
    EXPECT_LT(grid->rowAxis().itemSize(2'999), 40);
    grid->Scroll(0, 500);
    // Rows above the view grow while the rest is measured. The grid must shift its origin by as
    // much, or the visible rows would slide away.
    const int top = grid->visibleRowRange().first;
    EXPECT_TRUE(runUntil([&] { return grid->rowAxis().itemSize(2'999) > 40; }));
    EXPECT_NEAR(grid->visibleRowRange().first, top, 1) << "The view stays where it was";
    EXPECT_EQ(grid->rowAxis().itemSize(0), grid->rowAxis().itemSize(2'999));
}

TEST_F(AbstractGrids, ShowUnderscoresInEverySize) {
    grid->text = "____";
    // An underscore is drawn at the very bottom of a line, so it is the first thing to vanish if a
    // row is too low for its font.
    grid->setRowHeightFollowsRenderer();
    wxFont font = grid->GetFont();
    for (int points = 7; points < 17; ++points) {
        font.SetPointSize(points);
        grid->SetFont(font);
        settle();
        const wxRect cell = grid->cellClientRect(1, 1);
        const wxImage shown = picture(grid->viewport()).GetSubImage(wxRect(cell).Deflate(1));
        // The deflated picture leaves out the edges of the cell. More than one colour inside it
        // means that something besides the ground was drawn.
        EXPECT_GT(shown.CountColours(2), 1u) << points;
    }
}

TEST_F(AbstractGrids, MayDieInEverySignal) {
    // In each case, the grid is destroyed by a listener of one signal. The steps below raise them
    // in turn: the click the first two, then scrolling, then the new width.
    const std::function<void(TestGrid&, std::function<void()>)> signals[] = {
        [](TestGrid& grid, auto destroy) { grid.cellMouseDown.connect(destroy); },
        [](TestGrid& grid, auto destroy) { grid.cellClicked.connect(destroy); },
        [](TestGrid& grid, auto destroy) { grid.scrolled.connect(destroy); },
        [](TestGrid& grid, auto destroy) { grid.columnResized.connect(destroy); },
    };
    for (const auto& connect : signals) {
        auto* const other = new TestGrid(frame);
        other->SetSize(0, 0, 400, 300);
        other->setColumnCount(3);
        other->setRowCount(100);
        // Becomes null when the grid dies, so the later steps run only if it still lives.
        const quor::GuardedPtr<TestGrid> alive(other);
        connect(*other, [&] { other->Destroy(); });
        // Hidden, so that the click reaches the other grid.
        grid->Hide();
        settle();
        other->Raise();
        click(*other, {50, 50});
        if (alive) other->Scroll(0, 5);
        if (alive) other->setColumnWidth(0, 50);
        EXPECT_FALSE(alive);
        grid->Show();
    }
}

TEST_F(AbstractGrids, RememberTheWidthsOfTheirColumns) {
    qwx::GridColumnsSetting setting(*grid, "columns");
    grid->setColumnWidth(1, 85);
    const auto stored = setting.getValue();
    EXPECT_THAT(
        stored.toString().toUtf8(),
        HasSubstr(
            R"(<cols total="565" total_dp="565" widths="120;85;120;120;120" widths_dp="120;85;120;120;120")"));

    const auto restored = [&](const char* text) {
        // A width of 50 that is still there afterwards shows that the setting gave no usable value
        // for that column.
        grid->setColumnWidths(std::vector<int>(5, 50));
        setting.setValue(quor::String(text));
        std::vector<double> widths;
        for (int column = 0; column < 5; ++column) widths.push_back(grid->columnWidth(column));
        return widths;
    };
    EXPECT_THAT(restored(stored.toString().toUtf8().c_str()), ElementsAre(120, 85, 120, 120, 120));
    // Columns without a stored width keep theirs, and the wrong total does no harm.
    EXPECT_THAT(restored(R"(<cols total="9" widths="30;40"/>)"), ElementsAre(30, 40, 50, 50, 50));
    // `widths_dp` is preferred, so the 9 isn't used. Negative, unreadable and huge values are
    // passed over one by one, 70 still goes to the fifth column, and 80 has no column.
    EXPECT_THAT(restored(R"(<cols widths="9" widths_dp="-5;nan;x;1e99;70;80"/>)"),
                ElementsAre(50, 50, 50, 50, 70));
    EXPECT_THAT(restored("<cols"), ElementsAre(50, 50, 50, 50, 50));

    auto axis = std::make_unique<qwx::GridAxisAutoVariable>();
    axis->setCount(3);
    axis->stretchToLength(600);
    // The grid owns the axis from here on, and the local pointer is empty.
    grid->setColumnAxis(std::move(axis));
    setting.setValue(quor::String(R"(<cols widths="400;100;100"/>)"));
    // This axis shares out its length, so stored widths act as proportions: 400 of 600 is 2/3.
    EXPECT_NEAR(grid->columnAxis().itemFraction(0), 2 / 3.0, 0.01);
}

} // namespace
