/*
 * These tests put the gauge palette, the gauge tree and a plain window in one frame, and work them
 * with simulated mouse and keyboard input. The tree, the selection and the model share one state,
 * so a test can act on one side and look at the other: clicks must reach selected(), and
 * selectOnly() must reach the grid's rows. The undo history is the third witness, since selecting
 * makes steps but merely showing something must not. A test calls open() before it touches a
 * panel, and settle() before it reads what a panel shows after a delayed update.
 */
#include <wx/sizer.h>

#include "gauges/gauge_tree_panel.h"
#include "gauges/selection_setup.h"
#include "gauges/types/gauge_list_panel.h"
#include "support/window_test.h"
#include "widgets/actions/action.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/dragging/drag_drop_event.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/tree_grid.h"
#include "widgets/windows/app.h"
#include "widgets/windows/panel.h"

namespace {

// Makes the context menu function public for the tests and takes over the panel's constructors.
struct OpenTreePanel : GaugeTreePanel {
    using GaugeTreePanel::addContextMenuItems;
    using GaugeTreePanel::GaugeTreePanel;
};

class GaugePanels : public WindowTest, public quor::GuardedObject, protected SelectionSetup {
  protected:
    // This body runs before the base classes are destroyed, so the panels go while the model and
    // the selection they show still exist. The theme belongs to the whole application and is set
    // back for the next test.
    ~GaugePanels() override {
        frame->DestroyChildren();
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    /// Opens the palette above the tree, beside a window that stands for the page.
    void open() {
        frame->DestroyChildren();
        palette = new GaugeListPanel(frame);
        tree = new OpenTreePanel(frame);
        canvas = new wxPanel(frame);
        auto* const left = new wxBoxSizer(wxVERTICAL);
        left->Add(palette, 0, wxEXPAND);
        left->Add(tree, 1, wxEXPAND);
        left->SetMinSize(270, 0);
        frame->SetSizer(new wxBoxSizer(wxHORIZONTAL));
        frame->GetSizer()->Add(left, 0, wxEXPAND);
        frame->GetSizer()->Add(canvas, 1, wxEXPAND);
        tree->setModel(&model);
        // Fills the palette with all types directly, without asking which ones the display
        // supports. Positions in it therefore match positions in gaugeTypes().
        for (const GaugeType& type : gaugeTypes()) palette->model().append(&type);
        // Cells are 32 wide with 2 for the border, so 270 holds (270 - 2) / 32 = 8 columns. The
        // click positions in the tests rely on this: cell 8 begins the second row.
        palette->fitToWidth(270);
        settle();
    }
    /// Returns a point in a row, at this share of its height.
    wxPoint inRow(int row, double share = 0.5) const {
        // The share decides what a drop means: 0.5 aims at the middle of the row and so into a
        // group, 0.1 at the upper edge and so before the row.
        const wxRect cell = tree->grid().cellClientRect(row, 0);
        return {cell.x + 80, cell.y + int(cell.height * share)};
    }
    void clickRow(int row, int modifiers = wxMOD_NONE) {
        click(tree->grid().viewport(), inRow(row), wxMOUSE_BTN_LEFT, modifiers);
    }
    /// Drags in steps, with pauses. Otherwise the test could mistake the grid's mouse capture for the first
    /// moves.
    void dragSlowly(const wxWindow& window, wxPoint from, wxPoint to) {
        holdMouse(window, from, from);
        for (int step = 1; step <= 4; ++step) {
            settle();
            // Multiplying before dividing makes the last step land exactly on the target, even if
            // the distance isn't divisible by 4.
            moveMouse(window, from + (to - from) * step / 4);
        }
        settle();
        releaseMouse();
    }
    // Joins the texts in the order of the rows, whereas selected() gives the order of selecting.
    // After clicks on B and then A, this returns "AB" and selected() "BA".
    std::string shownSelected() const {
        std::string rows;
        for (const int row : tree->grid().selection().rows()) rows += tree->grid().cellText(row, 0).toUtf8();
        return rows;
    }
    void keepPictureIn(qwx::ThemeMode mode, const char* name) {
        addBox("Oil pressure", {0, 0, 9, 9}, GAUGE_VALUE);
        addBox("Revs", {0, 0, 9, 9}, GAUGE_ROUND_TACHO);
        selection.selectOnly({model.group(list("BC"))});
        // The theme and its colours are set before the panels are made, so that they are created
        // with them.
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        open();
        click(palette->grid().viewport(), {2 * 32 + 9, 9});
        keepPicture(*frame, name);
    }

    GaugeListPanel* palette = nullptr;
    OpenTreePanel* tree = nullptr;
    wxPanel* canvas = nullptr;
};

// Theme colours outlast the test. So each theme has a suite, which runs in a process of its own.
using GaugePanelsInLight = GaugePanels;
using GaugePanelsInDark = GaugePanels;

} // namespace

TEST_F(GaugePanels, TreeAndPageSelectAlike) {
    // The collapsed group leaves three rows: A, B and the group.
    model.group(list("CD"))->isExpanded = false;
    EXPECT_TRUE(changesNothing(*setup, [&] { open(); }));
    const unsigned start = history.position();
    clickRow(1);
    clickRow(0, wxMOD_CONTROL);
    EXPECT_EQ(selected(), "BA");
    // A selection made by the user can be undone, so the two clicks are two steps.
    EXPECT_EQ(history.position(), start + 2);
    // A and B are already the first rows, so they can rise but not go lower.
    EXPECT_TRUE(tree->canGroup() && tree->canRaise() && !tree->canLower() && !tree->canUngroup());

    // D's row is hidden in the collapsed group. The tree has to open the group to show the
    // selection.
    selection.selectOnly(list("D"));
    EXPECT_EQ(shownSelected(), "D");
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // Collapsing the group hides D's row again, but this must neither deselect D nor make a
        // step.
        tree->grid().setSourceExpanded(model.indexOf(*named('D')->parent()), false);
        settle();
    }));
    EXPECT_EQ(selected(), "D");
    history.undo();
    EXPECT_EQ(shownSelected(), "AB");
    // If the tree answered the undo with a selection of its own, that would be a new step and the
    // redo would be lost.
    EXPECT_TRUE(history.canRedo());
}

TEST_F(GaugePanels, TheTreesSelectionFollowsGaugesThatChangeRows) {
    open();
    clickRow(1);
    // The rows build on each other, with B selected at the start. Its row changes from 1 to 3,
    // then to 2 after A is deleted, then to 0 by the drag, and the selection has to go with it.
    // Grouping selects the new group, and ungrouping selects its former members. Deleting leaves
    // nothing selected.
    const std::vector<std::tuple<std::function<void()>, std::string, std::string>> edits = {
        {[&] { tree->raiseToTop(); }, "ACDB", "B"},
        {[&] { model.deleteGauges(list("A")); }, "CDB", "B"},
        {[&] { dragSlowly(tree->grid().viewport(), inRow(2), inRow(0, 0.1)); }, "BCD", "B"},
        {[&] { tree->group(); }, "(B)CD", "Group"},
        {[&] { tree->ungroup(); }, "BCD", "B"},
        {[&] { tree->deleteSelection(); }, "CD", ""},
        {[&] { tree->screenClear(); }, "", ""},
    };
    for (const auto& [edit, expected, shown] : edits) {
        const std::string before = shownSelected();
        EXPECT_TRUE(isOneUndoStep(*setup, edit)) << expected;
        EXPECT_EQ(outline(), expected);
        EXPECT_EQ(shownSelected(), shown);
        // Undo must bring back the selection from before the edit as well. The redo then gives the
        // next row its starting point.
        history.undo();
        EXPECT_EQ(shownSelected(), before);
        history.redo();
        settle();
    }
    EXPECT_EQ(lastStep(), "Clear Screen 1");
}

TEST_F(GaugePanels, TheTreeShowsWhatIsPutOnThePage) {
    // With the first four boxes this makes rows 0 to 63, so the two boxes added below become rows
    // 64 and 65, far beneath the visible part.
    for (int more = 0; more < 60; ++more) addBox("More", {0, 0, 9, 9});
    open();
    const auto isSeen = [&](int row) {
        return wxRect(tree->grid().viewport().GetClientSize()).Contains(inRow(row));
    };
    EXPECT_FALSE(isSeen(64));
    {
        // Both boxes are added and selected in one step, so the tree hears of the selection
        // together with the new rows.
        const SetupUndoScope step(*setup, "Add");
        selection.selectOnly({addBox("E", {0, 0, 9, 9}), addBox("F", {0, 0, 9, 9})});
    }
    settle();
    EXPECT_EQ(shownSelected(), "EF");
    EXPECT_TRUE(isSeen(64) && isSeen(65));
    // The tree doesn't scroll when the user selects something in it.
    tree->grid().SetFocus();
    press(WXK_HOME);
    clickRow(1);
    turnWheel(tree->grid().viewport(), -30);
    settle();
    // Extends the selection from row 1 to row 65. A tree that scrolled to the start of the
    // selection would push row 65 out of view.
    clickRow(65, wxMOD_SHIFT);
    EXPECT_TRUE(isSeen(65));
}

TEST_F(GaugePanels, AGaugeIsDraggedIntoAGroup) {
    model.group(list("AB"));
    open();
    selection.selectOnly(list("D"));
    // The rows are the group, A, B, C and D, so row 4 is D and row 0 the group. A drop on the
    // middle of the group's row appends D to its members.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { dragSlowly(tree->grid().viewport(), inRow(4), inRow(0)); }));
    EXPECT_EQ(outline(), "(ABD)C");
    EXPECT_EQ(shownSelected(), "D");
}

TEST_F(GaugePanels, TheTreeOutlivesItsPageAndOffersTheWindowsActions) {
    open();
    {
        // The second page and its model end with this block while the tree still shows them. The
        // tree has to let go of the model by itself.
        BarePage second(*setup, 2);
        BoxModel other(second);
        other.gaugeSelection().add(*other.createGauge(GAUGE_SHAPE, {0, 0, 9, 9}));
        tree->setModel(&other);
        EXPECT_TRUE(tree->canDelete());
    }
    settle();
    EXPECT_FALSE(tree->canDelete() || tree->canScreenClear() || tree->canRaise());
    // The actions may still be called when they are disabled, for instance by a shortcut, and then
    // must do nothing.
    EXPECT_TRUE(
        changesNothing(*setup, [&] { tree->selectAll(), tree->cut(), tree->paste(), tree->screenClear(); }));
    tree->setModel(&model);
    // Without a setup the tree is empty, although the model it was given lives on.
    tree->setSetup(nullptr);
    EXPECT_EQ(tree->grid().rowCount(), 0);

    // Only these two actions exist in the window, so the menu offers no others. Its three entries
    // are the two and one between them.
    qwx::Action cut, raise;
    for (const auto& [action, name] :
         {std::pair(&cut, "actions/editCut"), std::pair(&raise, "actions/raise")}) {
        action->configure(frame, name);
        action->setName(name);
    }
    qwx::MenuPopup menu;
    tree->addContextMenuItems(menu);
    ASSERT_EQ(menu.GetMenuItemCount(), 3u);
    EXPECT_EQ(menu.FindItemByPosition(2)->GetId(), raise.id());
}

TEST_F(GaugePanels, ThePaletteOffersWhatTheDisplayHasAndFitsAnyWidth) {
    open();
    const int count = palette->model().rowCount();
    // A width below one cell still gives one column, with a row for each type.
    EXPECT_EQ(palette->fitToWidth(5), 2 + 32 * count);
    // 112 holds (112 - 2) / 32 = 3 columns, and the rows are rounded up: ten types would need (10
    // + 2) / 3 = 4.
    EXPECT_EQ(palette->fitToWidth(112), 2 + 32 * ((count + 2) / 3));
    EXPECT_EQ(palette->GetMinHeight(), 2 + 32 * ((count + 2) / 3));

    palette->setSetup(setup);
    std::vector<uint16_t> expected = setup->getDisplayType().supportedGaugeTypes, offered;
    // The palette leaves out groups and types without a make function. The rest must keep the
    // order of the display's list.
    std::erase_if(expected, [](uint16_t code) { return code == GAUGE_GROUP || !gaugeType(code).make; });
    for (const GaugeType* const type : palette->model().rows()) offered.push_back(type->code);
    EXPECT_EQ(offered, expected);
    palette->setSetup(nullptr);
    EXPECT_EQ(palette->model().rowCount(), 0);
}

TEST_F(GaugePanels, ThePaletteAsksForGaugesByDragAndDoubleClick) {
    open();
    std::vector<std::string> requests;
    palette->createRequested.connect(this, [&](uint16_t code) { requests.push_back(std::to_string(code)); });
    // The canvas has to accept the drag here to be given the drop.
    canvas->Bind(qwx::EVT_DRAG_OVER, [](qwx::DragDropEvent& event) { event.setResult(wxDragCopy); });
    canvas->Bind(qwx::EVT_DRAG_DROP,
                 [&](qwx::DragDropEvent& event) { requests.push_back(event.text().toUtf8()); });
    const wxWindow& cells = palette->grid().viewport();
    const std::string second = std::to_string(gaugeTypes()[8].code);

    // Cell 5 of the first row. The drop hands the canvas a text with the type's code, and
    // afterwards no type stays selected.
    dragSlowly(cells, {5 * 32 + 9, 9}, {500, 200});
    EXPECT_EQ(palette->selectedTypeCode(), 0);
    dragSlowly(cells, {7 * 32 + 9, 3 * 32 + 9}, {500, 200}); // behind the last type
    dragSlowly(cells, {8 * 32 + 9, 9}, {500, 200});          // beside the last column
    dragSlowly(cells, {9, 9}, {100, 400});                   // onto the tree
    // This is the first cell of the second row, so type 8 with eight columns. It reaches
    // createRequested, while the three drags before it, with no type or no willing target, must
    // leave no request.
    doubleClick(cells, {9, 32 + 9});
    EXPECT_EQ(requests, (std::vector<std::string>{"<dd:create_gauge type=\"6\"/>", second}));
    EXPECT_EQ(palette->selectedTypeCode(), 0);

    const wxStatusBar& status = *frame->CreateStatusBar();
    settle();
    click(cells, {32 + 9, 9});
    EXPECT_EQ(palette->selectedTypeCode(), gaugeTypes()[1].code);
    // The arrow key moves the choice from type 1 to type 2, and the status bar follows.
    press(WXK_RIGHT);
    EXPECT_EQ(quor::String(status.GetStatusText()), gaugeTypes()[2].title());
    // A click in the tree takes the choice away from the palette, and its text from the status
    // bar.
    clickRow(0);
    EXPECT_EQ(palette->selectedTypeCode(), 0);
    EXPECT_EQ(status.GetStatusText(), L"");
}

TEST_F(GaugePanelsInLight, LookRight) {
    keepPictureIn(qwx::ThemeMode::Light, "gauge_panels_light");
}

TEST_F(GaugePanelsInDark, LookRight) {
    keepPictureIn(qwx::ThemeMode::Dark, "gauge_panels_dark");
}
