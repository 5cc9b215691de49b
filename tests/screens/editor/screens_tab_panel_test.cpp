/*
 * Drives the gauge layout tab as a user would, with simulated mouse moves, clicks and keys, and
 * compares what comes out in the setup, the selection, the undo history or the painted pixels. A
 * shared fixture opens the tab on a setup of its own; input goes to the canvas, the property form
 * or the gauge palette, and these change the setup in undo steps that the tests count and take
 * back. The rows of the form follow the selection, so a test selects first, calls settle() and
 * only then asks for a row. The global settings and theme are shared state that the fixture sets
 * up and puts back.
 */
#include "screens/editor/screens_tab_panel.h"

#include <set>

#include <wx/textctrl.h>
#include <wx/uiaction.h>

#include "framework/base/paths.h"
#include "framework/models/settings.h"
#include "gauges/gauge_tree_panel.h"
#include "gauges/layout_lock.h"
#include "gauges/types/gauge_list_panel.h"
#include "gauges/types/menu_gauge_item_model.h"
#include "gauges/types/text_base_gauge.h"
#include "graphics/fonts/embedded_fonts.h"
#include "graphics/fonts/gauge_font_dialog.h"
#include "graphics/fonts/gauge_font_selector.h"
#include "platform/installed_fonts.h"
#include "screens/editor/layout_locked_warning.h"
#include "screens/editor/screen_editor.h"
#include "screens/editor/screen_preview_model.h"
#include "screens/screen_graphics.h"
#include "screens/screen_image.h"
#include "screens/screen_setup.h"
#include "setup/model/setup_pages.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/actions/action.h"
#include "widgets/buttons/bitmap_toggle_button.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/theme.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/colour_picker.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/hyperlink.h"
#include "widgets/inputs/integer_edit.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/multi_properties.h"
#include "widgets/properties/property_clipboard.h"
#include "widgets/properties/property_error_scope.h"
#include "widgets/properties/property_form.h"
#include "widgets/windows/anim_timer.h"
#include "widgets/windows/app.h"

namespace {

// ScreenSetup brings the setup, its history and its pages, and the window base brings the frame
// and the input helpers. Protected inheritance is enough, because TEST_F makes each test body a
// member of a derived class.
class DesignPage : public ModalDialogTest, protected ScreenSetup {
  protected:
    // The settings are installed before open() creates the tab, because the tab is built against
    // them. A zoom of 1 lets tests add plain distances to at(): one pixel in the window is then
    // one pixel of the display.
    DesignPage() {
        quor::setAppSettings(&settings);
        settings.setSaveEnabled(false);
        lock.setName("actions/lockLayout");
        lock.setCheckable(true);
        frame->SetClientSize(1240, 700);
        open(qwx::ThemeMode::Light);
        canvas().setZoom(1);
    }
    // The tab goes first, while the settings and the lock action, which are members, still exist.
    // After that the global pointer is cleared, since it would otherwise outlive the settings, and
    // the theme goes back to Native so that the next test doesn't inherit it.
    ~DesignPage() override {
        delete tab;
        quor::setAppSettings(nullptr);
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    // Replaces the tab but keeps the setup and settings, so a test can call it again to see what a
    // new tab remembers. The theme is chosen before the tab is constructed. Pointers to windows of
    // the old tab are invalid afterwards; on the first call there is no tab, and deleting null
    // does nothing.
    void open(qwx::ThemeMode mode) {
        delete tab;
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        tab = new ScreensTabPanel(frame);
        tab->setSetup(setup);
        settle();
    }

    ScreenPanel& canvas() const { return tab->canvas(); }
    const GaugeList& selected() const { return canvas().selection().gauges(); }
    /// Returns the place of a display's pixel in the canvas.
    wxPoint at(int x, int y) const { return canvas().view().toWindow({x, y, 1, 1}).GetPosition(); }
    // The step at the current index is the one done last, not the newest recorded: after an undo,
    // this names an earlier step.
    std::string lastStep() const { return history.getText(history.currentIndex()).toUtf8(); }

    // Creation and setRect() share one undo scope, so a single undo removes the box and never
    // leaves it with another rectangle. The box is not selected. Later boxes lie above earlier
    // ones, which matters to tests that click where two overlap.
    std::shared_ptr<Gauge> addBox(const wxRect& rect, uint16_t id = 1) {
        const SetupUndoScope step(*setup, "Add box");
        const auto gauge = page(id).gaugeModel().createGauge(GAUGE_VT_BAR, rect);
        gauge->setRect(rect);
        return gauge;
    }
    // Replaces the selection and gives the canvas the focus, so that keys pressed next act on the
    // gauges. It settles before returning because callers ask for the rows of the new selection at
    // once.
    void select(const GaugeList& gauges) {
        canvas().selection().selectOnly(gauges);
        canvas().SetFocus();
        settle();
    }
    /// Presses the button before moving the mouse: otherwise, its capture would swallow the first moves.
    void holdMouse(const wxWindow& window, wxPoint from, wxPoint to) {
        // The qualified name calls the helper of the base class; without it, this method would
        // call itself. Passing the same point twice presses the button without moving.
        WindowTest::holdMouse(window, from, from);
        // Multiplying before dividing makes the last move end exactly at the target. From x 30 to
        // x 70, the moves go to 40, 50, 60 and 70.
        for (int step = 1; step <= 4; ++step) {
            settle();
            moveMouse(window, from + (to - from) * step / 4);
        }
        settle();
    }
    void drag(const wxWindow& window, wxPoint from, wxPoint to) {
        holdMouse(window, from, to);
        releaseMouse();
    }
    /// Selects gauges by a rubber band, which begins only after a while.
    void holdBand(wxPoint from, wxPoint to, size_t expectedCount) {
        holdMouse(canvas(), from, to);
        // A pointer at rest sends no move events, so it is shifted by a pixel and back until the
        // band holds the expected number of gauges. The button is still down on return: the caller
        // has to release it, or press Escape first to cancel the band.
        EXPECT_TRUE(runUntil([&] {
            moveMouse(canvas(), to + wxPoint(1, 1));
            moveMouse(canvas(), to);
            return selected().size() == expectedCount;
        }));
    }
    // Returns null if the current selection has no such row, which tests also use to check that a
    // row is absent. The pointer belongs to the rows of the form, and these can be rebuilt, so
    // tests look a row up again instead of keeping it.
    quor::Property* row(const char* key) const {
        for (const FlatProperty& each : canvas().properties().list().rows())
            if (each.property->getName() == key) return each.property.get();
        return nullptr;
    }

    quor::Settings settings;
    qwx::Action lock;
    // A child of the frame that is nevertheless deleted by hand, in open() and in the destructor.
    // A wxWindow takes itself out of its parent when it is deleted, so the frame doesn't delete it
    // a second time.
    ScreensTabPanel* tab = nullptr;
};

TEST_F(DesignPage, ChoosesTheFontOfAGauge) {
    std::shared_ptr<Gauge> gauge;
    {
        const SetupUndoScope step(*setup, "Add text");
        gauge = page(1).gaugeModel().createGauge(GAUGE_TEXT, {50, 50, 200, 40});
    }
    select({gauge});
    // Looks the selector up at each use, since a change of the setup may give the form new
    // windows.
    const auto selector = [&] { return findIn<GaugeFontSelector>(*tab); };
    ASSERT_TRUE(selector());
    keepPicture(*tab, "design_font_row");
    const GaugeFont before = selector()->font();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { findIn<qwx::BitmapToggleButton>(*selector())->press(); }));
    settle();
    EXPECT_NE(selector()->font().has(GaugeFont::Bold), before.has(GaugeFont::Bold));

    // The property's row must not be destroyed by what the dialog changes in the setup.
    inNextDialog([&](wxDialog& dialog) {
        embedFont(*setup, platform::findFont("Liberation Serif", 400, false).value().path);
        settle();
        auto& fonts = dynamic_cast<GaugeFontDialog&>(dialog);
        fonts.setFont({"Liberation Serif", 33});
        fonts.accept();
    });
    // The handler above has to be registered before this press, because the press opens the dialog
    // in which it runs.
    findIn<qwx::Button>(*selector())->press();
    settle();
    EXPECT_EQ(row("gauge/font")->getStringValue(), quor::String("Liberation Serif,33"));
    history.undo();
    settle();
    // Bold was switched in an earlier step that this undo leaves alone, so comparing the whole
    // font with the former one would fail. Only the size, 33 in the dialog, has to come back.
    EXPECT_EQ(selector()->font().size, before.size);
}

// Checks when the canvas scrolls to the selection: it does when nothing selected is in sight or
// when a gauge is moved by key, form or undo, but not for a mere rename and not during a drag.
TEST_F(DesignPage, ScrollsToAGaugeThatIsChosenByItsName) {
    const auto near = addBox({10, 10, 40, 80}), far = addBox({750, 400, 40, 70});
    canvas().setZoom(2.5);
    // Scrolling stops at the edge of the page, so a large negative distance reaches the upper left
    // corner. At a zoom of 2.5, the far box begins 750 * 2.5 = 1875 pixels from there, which is
    // beyond a frame 1240 pixels wide.
    canvas().scrollBy({-5000, -5000});
    const auto isSeen = [&](const std::shared_ptr<Gauge>& gauge) {
        return wxRect(canvas().view().windowSize()).Contains(canvas().view().toWindow(gauge->boundingRect()));
    };
    ASSERT_FALSE(isSeen(far));
    const GaugeTreePanel& tree = *findIn<GaugeTreePanel>(*tab);
    // Finds the cell by the gauge's name and clicks its middle. The name therefore has to be
    // unique in the tree, which is why the gauge gets its own name before it is chosen.
    const auto choose = [&](const Gauge& gauge) {
        const qwx::AbstractModelGrid& grid = *findIn<qwx::AbstractModelGrid>(tree);
        for (int row = 0; row < grid.rowCount(); ++row)
            if (grid.cellText(row, 0) == gauge.name()) {
                const wxRect cell = grid.cellClientRect(row, 0);
                click(grid.viewport(), cell.GetPosition() + cell.GetSize() / 2);
            }
    };
    edit([&] { far->setName("Far"); });
    choose(*far);
    EXPECT_EQ(selected(), GaugeList{far});
    EXPECT_TRUE(isSeen(far));
    const wxPoint place = canvas().view().scrollPosition();
    canvas().selection().selectOnly({far, near});
    EXPECT_EQ(canvas().view().scrollPosition(), place) << "one of them is in sight";

    select({near});
    // Moves the selected gauge out of sight, so that the next expectations can tell a rename,
    // which must not scroll, from an arrow key, which must.
    canvas().scrollBy({5000, 5000});
    edit([&] { near->setName("Near"); });
    settle();
    EXPECT_FALSE(isSeen(near)) << "it hasn't moved, and the user looks elsewhere";
    press(WXK_RIGHT);
    EXPECT_TRUE(isSeen(near)) << "a moved gauge is shown";

    const auto moveByForm = [&](const char* left) {
        row("gauge/left")->setStringValue(left);
        settle();
    };
    moveByForm("400");
    EXPECT_TRUE(isSeen(near)) << "its typed place is shown";
    history.undo();
    settle();
    EXPECT_TRUE(isSeen(near));

    const wxPoint shown = canvas().view().scrollPosition();
    // The press lands inside the near box and the pointer ends 300 pixels beyond the right edge of
    // the window. The box follows it out of sight while the button is held.
    holdMouse(canvas(), at(30, 30), {canvas().view().windowSize().x + 300, 30});
    EXPECT_FALSE(isSeen(near));
    EXPECT_EQ(canvas().view().scrollPosition(), shown) << "scrolling would drag it on and on";
    releaseMouse();
}

TEST_F(DesignPage, ChangesOnePartOfSeveralFonts) {
    GaugeList gauges;
    for (const GaugeFont& font : {GaugeFont("Liberation Sans", 20), GaugeFont("Liberation Serif", 40)}) {
        const SetupUndoScope step(*setup, "Add text");
        gauges.push_back(page(1).gaugeModel().createGauge(GAUGE_TEXT, {50, 50, 200, 40}));
        // Writing the font inside the undo scope makes it part of adding the gauge. The undo
        // further down therefore takes back only the typed size and leaves these two fonts.
        font.writeToItem(*gauges.back()->item());
    }
    select(gauges);
    // Reads the fonts from the items of the gauges and not from the form, so it shows what was
    // really stored. Each text ends with a space, hence the space at the end of the expected
    // strings.
    const auto fonts = [&] {
        std::string texts;
        for (const auto& gauge : gauges) texts += GaugeFont(*gauge->item()).toString().toUtf8() + " ";
        return texts;
    };
    const auto enter = [&](qwx::TextEdit* edit, const char* text) {
        click(*edit);
        edit->SelectAll();
        EXPECT_TRUE(isOneUndoStep(*setup, [&] {
            type(text);
            press(WXK_RETURN);
            settle();
        }));
    };
    auto* const selector = findIn<GaugeFontSelector>(*tab);
    // The size field is looked up inside the spin box, because a search of the whole selector
    // finds the field of the font's name first, as the next entry uses.
    enter(findIn<qwx::TextEdit>(*findIn<qwx::SpinBox>(*selector)), "20");
    EXPECT_EQ(fonts(), "Liberation Sans,20 Liberation Serif,20 ");
    history.undo();
    settle();
    enter(findIn<qwx::TextEdit>(*selector), "Liberation Mono");
    EXPECT_EQ(fonts(), "Liberation Mono,20 Liberation Mono,40 ");

    // With several gauges, an arrow key in the size field adds to each size instead of setting a
    // common one: 20 and 40 become 21 and 41.
    findIn<qwx::TextEdit>(*findIn<qwx::SpinBox>(*selector))->SetFocus();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        press(WXK_UP);
        settle();
    }));
    EXPECT_EQ(fonts(), "Liberation Mono,21 Liberation Mono,41 ") << "the larger one stays larger";
}

// The boxes start at x 20 and x 150, so the field has no single value to count up from and the
// arrow key must change nothing. A typed 30 is a clear wish and goes to both.
TEST_F(DesignPage, LeavesGaugesApartUnlessTheirCommonPlaceIsTyped) {
    const auto a = addBox({20, 20, 40, 40}), b = addBox({150, 20, 40, 40});
    select({a, b});
    auto* const left = findIn<qwx::IntEdit>(*findIn<qwx::PropertyForm>(*tab));
    EXPECT_TRUE(left->showsMultiple());
    click(*left);
    EXPECT_TRUE(changesNothing(*setup, [&] {
        press(WXK_UP);
        settle();
    }));
    type("30");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(std::pair(a->drawOrigin().x, b->drawOrigin().x), std::pair(30, 30));
}

TEST_F(DesignPage, ResetsAColourToWhatNewGaugesGet) {
    std::shared_ptr<Gauge> text;
    edit([&] { text = page(1).gaugeModel().createGauge(GAUGE_TEXT, {50, 50, 200, 40}); });
    // The default of the page changes after the gauge was made. Resetting therefore has to give
    // the green that a new gauge would get now, not the colour that this one was created with.
    edit([&] { page(1).setColour(&GaugeDefaults::text, {0, 255, 0}); });
    select({text});
    row("gauge/textColour")->setStringValue("#FF0000");
    settle();
    // Emits the picker's signal directly, which stands for choosing to unset the colour, so no
    // popup has to be operated.
    findIn<qwx::ColourPicker>(*findIn<qwx::PropertyForm>(*tab))->unsetChosen.emit();
    EXPECT_EQ(row("gauge/textColour")->getStringValue(), quor::String("#00FF00"));
}

TEST_F(DesignPage, RoundsWhatIsDraggedDownToTheGrid) {
    tab->editor().setSnapSize(50);
    const auto box = addBox({100, 100, 40, 50});
    select({box});
    // Undoes each drag after noting the place, so every measurement starts at (100, 100).
    const auto placeAfter = [&](wxPoint way) {
        drag(canvas(), at(120, 120), at(120, 120) + way);
        const wxPoint place = box->drawOrigin();
        history.undo();
        settle();
        return place;
    };
    // With a grid of 50, 100 + 60 = 160 gives 150, and 100 + 45 = 145 gives 100, although 150 is
    // nearer. To the left, 100 - 20 = 80 gives 50.
    EXPECT_EQ(placeAfter({60, 45}), wxPoint(150, 100));
    EXPECT_EQ(placeAfter({-20, 0}), wxPoint(50, 100));
}

TEST_F(DesignPage, TakesTheKeyboardFromAFieldThatTheNextGaugeHasNot) {
    const auto bar = addBox({50, 50, 40, 100});
    std::shared_ptr<Gauge> text;
    {
        const SetupUndoScope step(*setup, "Add text");
        text = page(1).gaugeModel().createGauge(GAUGE_TEXT, {150, 50, 200, 40});
    }
    select({text});
    findIn<GaugeFontSelector>(*tab)->SetFocus();
    ASSERT_TRUE(findIn<qwx::PropertyForm>(*tab)->IsDescendant(wxWindow::FindFocus()));
    // Calls the selection itself and not select(), which would focus the canvas and so hide
    // whether the tab moves the keyboard there on its own.
    canvas().selection().selectOnly({bar});
    EXPECT_TRUE(runUntil([&] { return canvas().HasFocus(); }));
    const auto before = history.currentIndex();
    type("45");
    press(WXK_RIGHT);
    EXPECT_GT(bar->drawOrigin().x, 50) << "the keys move the gauge";
    EXPECT_NE(history.currentIndex(), before);
}

TEST_F(DesignPage, LeavesGaugesAloneWhenAnUndoTakesTheFieldWithTheKeyboard) {
    std::shared_ptr<Gauge> text;
    {
        const SetupUndoScope step(*setup, "Add text");
        text = page(1).gaugeModel().createGauge(GAUGE_TEXT, {150, 50, 200, 40});
    }
    select({text});
    qwx::Action remove, cut;
    // Both actions delete the selected gauges, so a key that slips past the form and reaches a
    // menu shows up as a change of the setup.
    for (qwx::Action* const action : {&remove, &cut})
        action->triggered.connect(action, [this] { tab->deleteSelection(); });
    remove.configure(frame, "&Delete\tDel");
    cut.configure(frame, "Cu&t\tCtrl+X");
    auto& form = *findIn<qwx::PropertyForm>(*tab);
    // Focuses the window that follows the label among the form's children, which is the editor of
    // that row. If no such label is shown, nothing happens, and the assertion in the loop below
    // catches it.
    const auto focusEditor = [&](const wxString& label) {
        for (wxWindow* const child : form.GetChildren())
            if (child->IsShown() && child->GetLabel() == label) return child->GetNextSibling()->SetFocus();
    };
    const auto chooseMode = [&] {
        row("gauge/colourMode")->setStringValue("Logic");
        settle();
        focusEditor(L"Alarm Colour");
    };
    const auto addLamp = [&] {
        canvas().addGaugeBelowSelection(GAUGE_WARNING);
        settle();
        focusEditor(L"Corner Radius");
    };
    // Two ways to lose the focused field by undo: the first takes a row away from the same gauge,
    // the second removes the gauge that the field belongs to. The keys pressed afterwards must not
    // act on the text that is selected again.
    for (const std::function<void()>& edit : {std::function<void()>(chooseMode), {addLamp}}) {
        edit();
        // IsDescendant() is also true for the form itself, so the second condition makes sure that
        // an editor inside it has the keyboard.
        ASSERT_TRUE(form.IsDescendant(wxWindow::FindFocus()) && !form.wxWindow::HasFocus());
        history.undo();
        settle();
        EXPECT_EQ(selected(), GaugeList{text});
        EXPECT_TRUE(changesNothing(*setup, [&] {
            for (const int key : {WXK_RIGHT, WXK_RIGHT, WXK_DELETE}) press(key);
            press('X', wxMOD_CONTROL);
        }));
    }

    const auto other = addBox({50, 50, 40, 100}, 2);
    tab->showPage(2);
    select({other});
    tab->showPage(1);
    select({text});
    chooseMode();
    // Undoes until the canvas leaves page 1; canUndo() ends the loop if it never does. The box on
    // page 2 was added and selected before the edits on page 1, so its steps come up last.
    while (canvas().pageId() == 1 && history.canUndo()) {
        history.undo();
        settle();
    }
    EXPECT_EQ(selected(), GaugeList{other}) << "undo leads to page 2";
    EXPECT_TRUE(changesNothing(*setup, [&] {
        for (const int key : {WXK_RIGHT, WXK_DELETE}) press(key);
    }));
    tab->showPage(1);
    // A click on the text gives the keyboard back to the canvas on purpose, after which arrow keys
    // move gauges again.
    click(canvas(), at(155, 60));
    press(WXK_RIGHT);
    EXPECT_GT(text->drawOrigin().x, 150);
}

TEST_F(DesignPage, DeletesNoGaugeByAKeyThatIsPressedAmongItsProperties) {
    std::shared_ptr<Gauge> menu;
    {
        const SetupUndoScope step(*setup, "Add menu");
        menu = page(1).gaugeModel().createGauge(GAUGE_MENU, {150, 50, 200, 40});
    }
    select({menu});
    settle();
    qwx::Action remove, cut;
    for (qwx::Action* const action : {&remove, &cut})
        action->triggered.connect(action, [this] { tab->deleteSelection(); });
    remove.configure(frame, "&Delete\tDel");
    cut.configure(frame, "Cu&t\tCtrl+X");
    // Marks the actions as text commands, which the previous test doesn't do. Their shortcuts then
    // have a meaning in a text field as well as for gauges.
    remove.setTextCommand(qwx::TextCommand::Delete);
    cut.setTextCommand(qwx::TextCommand::Cut);
    auto& form = *findIn<qwx::PropertyForm>(*tab);
    form.focusFirstControl();
    std::set<wxWindow*> fields;
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // Tab leads from field to field. The loop ends when the focus leaves the form or comes to
        // a window it has visited, since insert() then reports that nothing was added.
        while (form.IsDescendant(wxWindow::FindFocus()) && fields.insert(wxWindow::FindFocus()).second) {
            press('X', wxMOD_CONTROL);
            // Escape follows each key that may have emptied the field, so that Tab has no edited
            // text to take over; such an entry would count as a change of the setup.
            press(WXK_ESCAPE);
            press(WXK_DELETE);
            press(WXK_ESCAPE);
            press(WXK_TAB);
            settle();
        }
    }));
    // Without this check, the test would also pass if the focus had never entered the form and the
    // loop had not run.
    EXPECT_GT(fields.size(), 15u);
    EXPECT_EQ(selected(), GaugeList{menu});
}

TEST_F(DesignPage, KeepsItsGaugesWhenAllEntriesOfAMenuAreDeleted) {
    std::shared_ptr<Gauge> menu;
    {
        const SetupUndoScope step(*setup, "Add menu");
        menu = page(1).gaugeModel().createGauge(GAUGE_MENU, {150, 50, 200, 40});
        // The second gauge is there to expose a Ctrl+A that reaches the page: the selection would
        // then hold two gauges instead of the menu alone.
        page(1).gaugeModel().createGauge(GAUGE_VALUE, {10, 50, 100, 40});
    }
    select({menu});
    settle();
    qwx::Action remove, all;
    remove.triggered.connect(&remove, [this] { tab->deleteSelection(); });
    all.triggered.connect(&all, [this] { tab->selectAll(); });
    remove.configure(frame, "&Delete\tDel");
    all.configure(frame, "Select &All\tCtrl+A");
    remove.setTextCommand(qwx::TextCommand::Delete);
    all.setTextCommand(qwx::TextCommand::SelectAll);
    const uint32_t before = getPageItem(*setup, 1)->itemCount(TID_GAUGE);
    qwx::GenericModelEditor& entries = findIn<MenuGaugeItemsEditor>(*tab)->table;
    for (int count = 0; count < 2; ++count) entries.add();
    settle();
    press(WXK_RETURN);
    // Each round expects one entry fewer, from 2 down to 0. In the last one the grid is already
    // empty, and Delete must still not fall through to the selected menu gauge.
    for (int left = 2; left >= 0; --left) {
        EXPECT_EQ(entries.grid().rowCount(), left);
        EXPECT_TRUE(entries.grid().HasFocus());
        press('A', wxMOD_CONTROL);
        settle();
        ASSERT_EQ(selected(), GaugeList{menu});
        press(WXK_DELETE);
        settle();
    }
    EXPECT_EQ(getPageItem(*setup, 1)->itemCount(TID_GAUGE), before);
}

TEST_F(DesignPage, ShowsTheGridThatCounts) {
    auto& size = *findIn<qwx::ComboBox>(*findIn<ScreenEditor>(*tab));
    // Each row holds the typed text, the text shown afterwards and the grid in use. Zero and a
    // word both give 5, and since 7 was in use before the zero, this is not just the former value
    // coming back.
    for (const auto& [typed, shown, taken] : {std::tuple("7", "7", 7u), {"0", "5", 5u}, {"wide", "5", 5u}}) {
        click(*size.GetTextCtrl());
        typeOver(typed);
        press(WXK_RETURN);
        settle();
        EXPECT_EQ(size.GetValue().utf8_string(), shown);
        EXPECT_EQ(canvas().snapSize(), taken);
    }
}

TEST_F(DesignPage, CutsNothingInANarrowWindow) {
    frame->SetClientSize(780, 600);
    settle();
    keepPicture(*frame, "design_narrow");
    // Compares screen rectangles, because a control's own position is relative to its parent and
    // not to the tab. The frame has to settle at its new size first.
    const auto isCut = [&](const wxWindow& window) {
        return !tab->GetScreenRect().Contains(window.GetScreenRect());
    };
    EXPECT_FALSE(isCut(*findIn<qwx::PropertyForm>(*tab)));
    for (const wxWindow* const control : findIn<ScreenEditor>(*tab)->GetChildren())
        EXPECT_FALSE(isCut(*control)) << control->GetName();
}

TEST_F(DesignPage, PastesPropertiesThatOthersBringIn) {
    const auto addValue = [this](int top) {
        const SetupUndoScope step(*setup, "Add value");
        return page(1).gaugeModel().createGauge(GAUGE_VALUE, {50, top, 100, 40});
    };
    const GaugeList values{addValue(10), addValue(60), addValue(110)};
    select({values[0]});
    row("gauge/colourMode")->setStringValue("Limit");
    // The row of the limit depends on the mode chosen just before. The rows are refreshed here so
    // that the next lookup finds it and doesn't return null.
    canvas().refreshProperties();
    row("gauge/alarmLimit")->setStringValue("110");
    auto& form = *findIn<qwx::PropertyForm>(*tab);
    const quor::String copied =
        qwx::copiedProperties(form.clipboardId, std::array{row("gauge/colourMode"), row("gauge/alarmLimit")});
    // These two gauges are not in limit mode yet, so the pasted mode has to be applied before the
    // limit can find its property. Both belong to a single undo step.
    select({values[1], values[2]});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { form.pasted.emit(copied); }));
    for (const auto& value : {values[1], values[2]})
        EXPECT_EQ(dynamic_cast<TextBaseGauge&>(*value).alarmLimit(), 110);
}

TEST_F(DesignPage, KeepsTheInputOfAGaugeWhenAPastedOneIsMissing) {
    add(ChannelKind::Scalar, "Oil");
    select({addBox({50, 50, 100, 40})});
    row("gauge/input")->setStringValue("Oil");
    auto& form = *findIn<qwx::PropertyForm>(*tab);
    quor::String copied = qwx::copiedProperties(form.clipboardId, std::array{row("gauge/input")});
    // Turns the copied text into one from a setup whose channel has another name, which this setup
    // doesn't know.
    copied.Replace(quor::String("Oil"), quor::String("Water"));
    std::string told;
    // Collects errors of properties in a string while it exists. The string is declared first, so
    // it outlives the handler that refers to it.
    const quor::PropertyErrorScope errors([&](const std::exception& error) { told = error.what(); });
    EXPECT_TRUE(changesNothing(*setup, [&] { form.pasted.emit(copied); }));
    EXPECT_EQ(told, "Input stays as it is: this setup has no channel \"Water\" for it.");
}

TEST_F(DesignPage, AddsGaugesFromThePalette) {
    const qwx::ModelGrid& palette = findIn<GaugeListPanel>(*tab)->grid();
    const wxPoint first(16, 16);
    // The drag starts in the palette, and mouse positions are given relative to the window where
    // it starts, so the target on the canvas is converted into the palette's coordinates.
    const wxPoint target = palette.ScreenToClient(canvas().ClientToScreen(at(100, 50)));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { drag(palette, first, target); }));
    ASSERT_EQ(selected().size(), 1);
    EXPECT_EQ(selected()[0]->drawOrigin(), wxPoint(100, 50));
    EXPECT_EQ(lastStep(), "Add " + selected()[0]->type().title().toUtf8() + " Gauge");
    EXPECT_EQ(canvas().pendingGaugeType(), 0);

    // The second way to add a gauge: a click picks the type, and the next click on the canvas
    // places it. No type may stay pending afterwards, or a further click would add another gauge.
    click(palette, first + wxPoint(32, 0));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(canvas(), at(20, 30)); }));
    EXPECT_EQ(selected().at(0)->drawOrigin(), wxPoint(20, 30));
    EXPECT_EQ(canvas().pendingGaugeType(), 0);

    // The third way, a double click, puts the gauge below the selected one. The bottom of a wxRect
    // is its last row, y + height - 1, so a height of 40 from y 30 gives 69.
    const wxPoint below = selected()[0]->boundingRect().GetBottomLeft();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { doubleClick(palette, first); }));
    EXPECT_EQ(selected().at(0)->drawOrigin(), below);
    // An unknown type has to be refused with an empty result and without an undo step.
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_FALSE(canvas().addGauge(999, {})); }));
}

TEST_F(DesignPage, SelectsByClicksBandAndKeys) {
    const auto a = addBox({20, 20, 40, 40}), b = addBox({50, 50, 40, 40}), c = addBox({150, 20, 40, 40});
    EXPECT_TRUE(row("screen/name"));
    // The point (55, 55) lies in both a and b, and b wins because it was added later and is on
    // top.
    click(canvas(), at(55, 55));
    EXPECT_EQ(selected(), GaugeList{b});
    EXPECT_TRUE(row("gauge/left") && !row("screen/name"));
    // Both clicks hit c, which spans x 150 to 189. The first adds it to the selection, and the
    // second must not take it out again.
    for (const int x : {160, 180}) click(canvas(), at(x, 30), wxMOUSE_BTN_LEFT, wxMOD_CONTROL);
    EXPECT_EQ(selected(), (GaugeList{b, c}));
    const auto pressRight = [&](wxPoint place) {
        wxMouseEvent event(wxEVT_RIGHT_DOWN);
        event.SetPosition(place);
        canvas().ProcessWindowEvent(event);
    };
    pressRight(at(160, 30));
    EXPECT_EQ(selected(), (GaugeList{b, c})) << "the menu is for all that is selected";
    pressRight(at(25, 25));
    EXPECT_EQ(selected(), GaugeList{a});
    select({b, c});
    press(WXK_LEFT, wxMOD_ALT);
    EXPECT_EQ(selected(), GaugeList{a});
    click(canvas(), at(120, 120));
    EXPECT_EQ(selected(), GaugeList());

    const unsigned before = history.position();
    // The band ends at x 170 and so covers c only in part. Only a and b lie wholly inside, hence
    // the count of 2. The whole band adds one step to the history.
    holdBand(at(5, 5), at(170, 100), 2);
    releaseMouse();
    EXPECT_EQ(selected(), (GaugeList{a, b}));
    EXPECT_EQ(history.position(), before + 1);
    EXPECT_TRUE(row("gauge/width"));

    holdBand(at(130, 5), at(200, 100), 1);
    // Escape comes while the button is still down. It brings back the selection from before the
    // band, and the history gets no step.
    press(WXK_ESCAPE);
    releaseMouse();
    EXPECT_EQ(selected(), (GaugeList{a, b}));
    EXPECT_EQ(history.position(), before + 1);
}

TEST_F(DesignPage, MovesAndResizesInOneStepEach) {
    const auto a = addBox({20, 20, 40, 40}), b = addBox({70, 20, 40, 40});
    canvas().zoomAt(2, at(0, 0));
    select({a, b});
    // The distance is (32, 17) on the page, and at(…) already accounts for the zoom of 2. On the
    // grid this becomes (30, 15), so b goes from (70, 20) to (100, 35).
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { drag(canvas(), at(30, 30), at(62, 47)); }));
    EXPECT_EQ(lastStep(), "Move Gauges");
    EXPECT_EQ(b->boundingRect(), wxRect(100, 35, 40, 40));

    qwx::Action none;
    // Escape is also the shortcut of a menu action that clears the selection. During a drag the
    // canvas has to take the key first, so the gauges go back and both stay selected.
    none.configure(frame, "Select None\tESC");
    none.triggered.connect(tab, &ScreensTabPanel::selectNone);
    EXPECT_TRUE(changesNothing(*setup, [&] {
        holdMouse(canvas(), at(60, 50), at(120, 90));
        EXPECT_EQ(a->drawOrigin(), wxPoint(110, 75));
        press(WXK_ESCAPE);
        releaseMouse();
    }));
    EXPECT_EQ(a->drawOrigin(), wxPoint(50, 35));
    EXPECT_EQ(selected(), (GaugeList{a, b}));

    select({a});
    // The handles lie a few window pixels outside the gauge, whatever the zoom. The drag of (40,
    // 24) window pixels is (20, 12) on the page, and on the grid the size grows from 40 by 40 to
    // 60 by 50.
    const wxPoint corner = at(90, 75) + wxPoint(6, 6);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { drag(canvas(), corner, corner + wxPoint(40, 24)); }));
    EXPECT_EQ(lastStep(), "Resize Gauges");
    EXPECT_EQ(a->boundingRect(), wxRect(50, 35, 60, 50));

    tab->editor().setSnapEnabled(false);
    // Without the grid, 14 window pixels at zoom 2 move the left edge by 7, to x 57 and width 53;
    // the 30 pixels downwards have no effect on a side handle. The right edge then adds 3, which
    // gives 56.
    const wxPoint left = at(50, 60) - wxPoint(7, 0), right = at(110, 60) + wxPoint(6, 0);
    drag(canvas(), left, left + wxPoint(14, 30));
    drag(canvas(), right, right + wxPoint(6, 0));
    EXPECT_EQ(a->boundingRect(), wxRect(57, 35, 56, 50));
}

TEST_F(DesignPage, BeginsARubberBandBesideTheSelectedGauge) {
    const auto back = addBox({10, 10, 200, 100}), a = addBox({50, 30, 20, 40}), b = addBox({80, 30, 20, 40});
    const auto other = addBox({300, 20, 40, 40});
    select({other});
    // The press lands on the large box at the back, which is not selected. It must start a band
    // and not drag that box, and the band then takes the two small boxes that it encloses.
    holdBand(at(20, 20), at(120, 90), 2);
    releaseMouse();
    EXPECT_EQ(selected(), (GaugeList{a, b}));
    EXPECT_EQ(back->drawOrigin(), wxPoint(10, 10));
}

TEST_F(DesignPage, MakesOneStepOfArrowsThatFollowOneAnother) {
    const auto a = addBox({20, 20, 40, 40}), b = addBox({100, 20, 40, 40});
    select({a});
    const wxPoint start = a->drawOrigin();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        for (const int key : {WXK_RIGHT, WXK_RIGHT, WXK_DOWN}) press(key);
    }));
    const wxPoint first = a->drawOrigin();
    const TemporaryFolder folder;
    // Saving ends the joining of arrow steps. Otherwise one undo would jump over the saved state
    // back to the start, and the setup would never count as unmodified again.
    setup->saveAs(quor::fromSystemPath(folder.path / "moved.jw24.qvn"));
    for (const int key : {WXK_RIGHT, WXK_RIGHT}) press(key);
    history.undo();
    EXPECT_EQ(a->drawOrigin(), first) << "what was saved comes back";
    EXPECT_FALSE(setup->isModified());
    history.undo();
    EXPECT_EQ(a->drawOrigin(), start);
    history.redo();

    // Selecting another gauge ends it as well: undoing b's arrow must not take back the move of a.
    select({b});
    const wxPoint other = b->drawOrigin();
    press(WXK_RIGHT);
    history.undo();
    EXPECT_EQ(b->drawOrigin(), other);
    EXPECT_EQ(a->drawOrigin(), first);
}

TEST_F(DesignPage, KeepsTheStepBeforeAnArrowThatMovesNothing) {
    const auto a = addBox({0, 20, 40, 40});
    select({a});
    const wxPoint edge = a->drawOrigin();
    edit([&] { a->setName("Edge"); });
    // At x 0 the box can't go further left, so this key changes nothing. The step before it is the
    // renaming; if the next arrow were joined to that, undoing the arrow would lose the name too.
    press(WXK_LEFT);
    ASSERT_EQ(a->drawOrigin(), edge);
    press(WXK_RIGHT);
    ASSERT_NE(a->drawOrigin(), edge);
    history.undo();
    EXPECT_EQ(a->drawOrigin(), edge);
    EXPECT_EQ(a->name(), "Edge");
}

TEST_F(DesignPage, NudgesAndLeavesOtherKeysToTheMenus) {
    tab->editor().setSnapSize(10);
    tab->editor().stepPage(1); // all pages have the same grid
    const auto a = addBox({23, 20, 40, 40}, 2), b = addBox({70, 20, 40, 40}, 2);
    select({a, b});
    // The arrow moves to the next grid line and not by a whole step: with a grid of 10, a goes
    // from 23 to 30. The others keep their distance to it, so b goes from 70 to 77. With Ctrl, the
    // move is a single pixel.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { press(WXK_RIGHT); }));
    EXPECT_EQ(lastStep(), "Move Gauges");
    EXPECT_EQ(a->drawOrigin(), wxPoint(30, 20));
    press(WXK_DOWN, wxMOD_CONTROL);
    EXPECT_EQ(b->drawOrigin(), wxPoint(77, 21));

    int saves = 0;
    qwx::Action save;
    save.configure(frame, "Save\tCtrl-S");
    // A save may come in the middle of a drag, as the second one does. No undo macro may be open
    // at that moment, since the setup would be saved halfway through a step.
    save.triggered.connect([&] {
        EXPECT_FALSE(history.isMacroOpen());
        ++saves;
    });
    settle();
    press('S', wxMOD_CONTROL);
    holdMouse(canvas(), at(40, 30), at(80, 70));
    press('S', wxMOD_CONTROL);
    releaseMouse();
    EXPECT_EQ(saves, 2);

    press(WXK_RETURN);
    EXPECT_TRUE(findIn<qwx::PropertyForm>(*tab)->IsDescendant(wxWindow::FindFocus()));
    // With the keyboard in the form, the first call only returns it to the canvas; the two gauges
    // stay selected.
    tab->selectNone();
    settle();
    EXPECT_TRUE(canvas().HasFocus());
    EXPECT_EQ(selected().size(), 2);
}

TEST_F(DesignPage, KeepsItsEditorsWhileValuesChange) {
    const auto a = addBox({20, 20, 40, 40});
    select({a});
    int rebuilds = 0;
    // Connected after the selection has settled, because selecting a gauge builds the rows. From
    // here on, typed and dragged values must update the existing editors, so that the user's field
    // isn't replaced.
    canvas().properties().tree().rebuilt.connect(tab, [&] { ++rebuilds; });
    row("gauge/width")->setStringValue("70");
    drag(canvas(), at(30, 30), at(60, 30));
    settle();
    EXPECT_EQ(row("gauge/left")->getStringValue(), "50");
    EXPECT_EQ(rebuilds, 0);

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->deleteSelection(); }));
    EXPECT_TRUE(row("screen/name"));
    history.undo();
    settle();
    EXPECT_EQ(row("gauge/width")->getStringValue(), "70");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->screenClear(); }));
    EXPECT_EQ(lastStep(), "Clear Screen 1");
}

TEST_F(DesignPage, ShowsAPageAgainInTheWindowsThatItHad) {
    const auto box = addBox({20, 20, 60, 40});
    const auto pageAfterGauge = [&] {
        select({box});
        select({});
        std::set<wxWindow*> windows;
        for (wxWindow* const window : findIn<qwx::PropertyForm>(*tab)->GetChildren())
            if (window->IsShown()) windows.insert(window);
        return windows;
    };
    const std::set<wxWindow*> before = pageAfterGauge();
    // Makes sure that the comparison below isn't one of two nearly empty sets.
    EXPECT_LT(20u, before.size());
    EXPECT_EQ(before, pageAfterGauge()) << "making new windows takes longest";
}

TEST_F(DesignPage, ChangesNoOtherGaugeByTheBoxThatIsPressed) {
    const GaugeList gauges{addBox({10, 10, 60, 40}), addBox({100, 10, 60, 40})};
    select({gauges[0]});
    // Searches again on each call, since the form may show another window for the same row. It
    // throws if no box is shown, as there is no reference to return.
    const auto box = [&]() -> qwx::CheckBox& {
        for (wxWindow* const child : findIn<qwx::PropertyForm>(*tab)->GetChildren())
            if (auto* const each = dynamic_cast<qwx::CheckBox*>(child); each && each->IsShown()) return *each;
        throw quor::Exception("No box is shown");
    };
    const bool before = box().GetValue();
    // Presses the box, lets something change while the button is down and then releases it. The
    // press belongs to the gauge shown at that time, so it must be dropped when another gauge is
    // selected, but must still count when only the rows are rebuilt.
    const auto pressWhile = [&](const std::function<void()>& change) {
        const wxPoint place(10, box().GetSize().y / 2);
        WindowTest::holdMouse(box(), place, place);
        settle();
        change();
        settle();
        releaseMouse();
        settle();
    };
    pressWhile([&] { canvas().selectNext(); });
    EXPECT_EQ(selected(), GaugeList{gauges[1]});
    EXPECT_EQ(box().GetValue(), before);
    // A typed value may rebuild the rows of the same gauge.
    EXPECT_TRUE(
        isOneUndoStep(*setup, [&] { pressWhile([&] { canvas().properties().tree().rebuilt.emit(); }); }));
    EXPECT_NE(box().GetValue(), before);
}

TEST_F(DesignPage, MovesNothingOnTheCanvasWhileLocked) {
    const auto a = addBox({20, 20, 40, 40});
    const LayoutLockedWarning& warning = *findIn<LayoutLockedWarning>(*tab);
    const GaugeListPanel& palette = *findIn<GaugeListPanel>(*tab);
    // Leaves a gauge type waiting to be placed when the layout is locked. The later click on the
    // canvas must select the box there and not add a gauge.
    click(palette.grid(), {16, 16});
    click(warning, {10, 10});
    EXPECT_TRUE(isLayoutLocked());
    EXPECT_FALSE(palette.IsShown());
    click(canvas(), at(30, 30));
    EXPECT_EQ(selected(), GaugeList{a});
    EXPECT_TRUE(changesNothing(*setup, [&] {
        press(WXK_RIGHT);
        holdMouse(canvas(), at(30, 30), at(70, 30));
        press(WXK_ESCAPE);
        releaseMouse();
    }));
    // Locking concerns the mouse and arrow keys on the canvas. Deleting, clearing and typing a
    // place into the form remain possible.
    EXPECT_TRUE(tab->canDelete() && tab->canScreenClear());
    for (const char* const key : {"gauge/left", "gauge/top", "gauge/width", "gauge/height"})
        EXPECT_TRUE(row(key)->isEnabled()) << key;
    // The point is just outside the lower right corner, where the resize handle would be. It is
    // missing while locked and comes back once the link has unlocked the layout.
    EXPECT_FALSE(canvas().handleAt(at(60, 60) + wxPoint(6, 6)));
    keepPicture(*tab, "design_locked");
    click(*findIn<qwx::Hyperlink>(warning));
    EXPECT_TRUE(palette.IsShown());
    EXPECT_TRUE(canvas().handleAt(at(60, 60) + wxPoint(6, 6)));
}

TEST_F(DesignPage, FollowsItsPage) {
    const auto a = addBox({20, 20, 40, 40}, 3);
    EXPECT_FALSE(tab->showNode(page(0).item()));
    EXPECT_TRUE(tab->showNode(a->item()));
    EXPECT_EQ(findIn<GaugeTreePanel>(*tab)->selection().gauges(), GaugeList{a});

    std::vector<uint16_t> told;
    canvas().pageChanged.connect(tab, [&](uint16_t id) { told.push_back(id); });
    // The page with the gauge gets a new number. The canvas follows it, reports the change once
    // and keeps the selection.
    screen.movePage(3, 5);
    EXPECT_EQ(told, std::vector<uint16_t>{5});
    EXPECT_EQ(selected(), GaugeList{a});
    EXPECT_TRUE(wxWindow::FindWindowByLabel(L"Screen 5", tab));

    edit([&] { page(5).item()->remove(); });
    settle();
    EXPECT_EQ(canvas().page(), &page(6));
    history.moveTo(0);
    settle();
    // Looking at other pages and closing the setup are no edits, so they must leave no trace in
    // the setup.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        tab->showNode(page(PAGE_SPLASH_SCREEN).item());
        tab->editor().stepPage(1);
        settle();
        EXPECT_TRUE(row("screen/splashDuration"));
        tab->setSetup(nullptr);
        settle();
    }));
}

// Saving changes PAGE_ALL_SCREENS, too: it stores the LED program there.
TEST_F(DesignPage, StaysWhereItIsWhenUndoChangesWhatAllPagesShare) {
    addBox({50, 50, 40, 40}, PAGE_ALL_SCREENS);
    settle();
    history.undo();
    settle();
    EXPECT_EQ(canvas().pageId(), 1);
}

TEST_F(DesignPage, ShowsThePageThatUndoChanges) {
    const auto box = addBox({50, 50, 40, 40});
    select({box});
    press(WXK_RIGHT);
    canvas().setPage(2);
    addBox({10, 10, 40, 40}, 2);
    settle();
    // Takes back the box on page 2, which is the page in view, so the canvas stays there.
    history.undo();
    settle();
    EXPECT_EQ(canvas().pageId(), 2);
    history.undo(); // of clearing the selection, which happened when another page was shown
    settle();
    EXPECT_EQ(canvas().pageId(), 1);
    EXPECT_EQ(selected(), GaugeList{box});
    canvas().setPage(2);
    // Undoes the arrow key on page 1 while page 2 is shown. The canvas has to go to the page where
    // the change happens.
    history.undo();
    settle();
    EXPECT_EQ(canvas().pageId(), 1);
    EXPECT_EQ(box->position().x, 50);
    while (history.canRedo()) history.redo();
    // The steps above were redone without settling between them, so the canvas meets the changes
    // of pages 1 and 2 together.
    settle();
    EXPECT_EQ(canvas().pageId(), 1) << "where several pages change, the one that is seen stays";
}

TEST_F(DesignPage, FitsThePageUntilAZoomIsChosenForItsDisplay) {
    canvas().setFit(true);
    open(qwx::ThemeMode::Light);
    EXPECT_TRUE(canvas().isFit());
    canvas().setZoom(2);
    // Notes the place on the page under the middle of the canvas. One notch of the wheel with Ctrl
    // zooms from 2 to 2.2, and this place has to stay there, give or take a pixel of rounding.
    const wxPoint middle = wxPoint() + canvas().GetSize() / 2, point = canvas().view().toPage(middle);
    wxUIActionSimulator keys;
    keys.KeyDown(WXK_CONTROL);
    turnWheel(canvas(), 1);
    keys.KeyUp(WXK_CONTROL);
    EXPECT_EQ(canvas().zoom(), 2.2);
    EXPECT_NEAR(canvas().view().toPage(middle).x, point.x, 1);

    const ScreenSetup other(DISPLAY_JW32);
    ASSERT_NE(other.page(1).screenSize(), page(1).screenSize());
    // The zoom is kept for each display: the other one has none chosen yet and is fitted, while
    // returning to the first brings back its 2.2.
    tab->setSetup(other.setup);
    EXPECT_TRUE(canvas().isFit());
    tab->setSetup(setup);
    EXPECT_EQ(canvas().zoom(), 2.2);
    canvas().setFit(true);
    tab->editor().setSnapSize(15);
    open(qwx::ThemeMode::Light);
    EXPECT_TRUE(canvas().isFit());
    EXPECT_EQ(canvas().snapSize(), 15);
}

TEST_F(DesignPage, EnlargesPixelForPixel) {
    addBox({20, 20, 41, 37});
    canvas().addGauge(GAUGE_TEXT, {30, 70});
    select({});
    canvas().zoomAt(3, at(0, 0));
    // Goes to the corner first so that the offset is exactly (31, 17), which is no multiple of 3.
    // Window pixel (1, 1) then shows page pixel (32 / 3, 18 / 3) = (10, 6), and the comparison
    // below uses this formula for every pixel.
    canvas().scrollBy({-9999, -9999});
    canvas().scrollBy({31, 17});
    const wxImage seen = picture(canvas()),
                  drawn = ScreenImage(setup->part<ScreenGraphics>()).render(page(1));
    int differences = 0;
    for (int y = 1; y < 400; ++y) // the line around a canvas with the focus is one pixel wide
        for (int x = 1; x < 600; ++x)
            differences += seen.GetGreen(x, y) != drawn.GetGreen((x + 31) / 3, (y + 17) / 3);
    EXPECT_EQ(differences, 0);
}

TEST_F(DesignPage, LeavesNoMarksOfAFormerSelection) {
    const GaugeList gauges{addBox({20, 20, 60, 40}), addBox({70, 50, 30, 90}),
                           canvas().addGauge(GAUGE_ARC, {150, 40})};
    canvas().setZoom(1.6); // at this zoom, parts of the page are smoothed like the whole
    canvas().scrollBy({-9999, -9999});
    select({});
    // Copies the raw image, three bytes for each pixel, so two states can be compared exactly. The
    // comparisons use EXPECT_TRUE because EXPECT_EQ would print the vectors when it fails.
    const auto pixels = [&] {
        const wxImage seen = picture(canvas());
        return std::vector(seen.GetData(), seen.GetData() + 3 * seen.GetWidth() * seen.GetHeight());
    };
    const auto unmarked = pixels();
    for (const GaugeList& wanted : {GaugeList{gauges[0]}, {gauges[1], gauges[0]}, {gauges[2]}, {gauges[1]}}) {
        select(wanted);
        EXPECT_TRUE(pixels() != unmarked);
    }
    select({});
    EXPECT_TRUE(pixels() == unmarked);

    // Selecting a gauge of the same kind doesn't change the form beside the canvas.
    canvas().setZoom(1);
    select({gauges[1]});
    // Brings the tall box into the strip from x 200 on, which placeOfMoved() reads and which the
    // other box doesn't reach.
    for (int step = 0; step < 30; ++step) press(WXK_RIGHT);
    const auto placeOfMoved = [&] {
        const wxImage seen = picture(canvas()).GetSubImage({200, 1, 300, 400});
        return std::vector(seen.GetData(), seen.GetData() + 3 * seen.GetWidth() * seen.GetHeight());
    };
    placeOfMoved(); // paints the gauge at its new place
    select({gauges[0]});
    const auto left = placeOfMoved();
    // The image before this line holds what partial painting left after the selection moved away.
    // A full repaint must give the same, or remains of the old marks were still there.
    canvas().Refresh();
    EXPECT_TRUE(placeOfMoved() == left);
}

TEST_F(DesignPage, DrawsNothingOverAToolWindowThatCoversThePage) {
    select({addBox({50, 50, 200, 150})});
    // The panel is a sibling of the tab, so the canvas's screen position is converted into the
    // frame's coordinates.
    auto* const cover = new wxPanel(
        frame, wxID_ANY, canvas().GetScreenPosition() - frame->ClientToScreen({0, 0}), canvas().GetSize());
    cover->SetBackgroundColour(*wxRED);
    cover->Raise();
    settle();
    // These ticks move the selection's dashes.
    const quor::RefCountedGuardedPtr<qwx::AnimTimer> clock = qwx::AnimTimer::instance();
    int ticks = 0;
    clock->tick.connect(tab, [&] { ++ticks; });
    // Waits for several ticks, so that the dashes have had the chance to be drawn over the panel.
    // A single colour in the picture then means that nothing was.
    EXPECT_TRUE(runUntil([&] { return ticks > 10; }));
    clock->tick.disconnect(tab);
    const wxImage shown = picture(*cover);
    EXPECT_EQ(shown.CountColours(2), 1u);
    cover->Destroy();
}

TEST_F(DesignPage, RestsWhileManyGaugesAreSelected) {
    for (int number = 0; number < 25; ++number) addBox({10 * number, 10, 8, 8});
    tab->selectAll();
    settle();
    const quor::RefCountedGuardedPtr<qwx::AnimTimer> clock = qwx::AnimTimer::instance();
    int ticks = 0, paints = 0;
    const auto count = [&](wxPaintEvent& event) {
        // Skipping lets the canvas still handle the event; otherwise, counting would replace its
        // painting.
        event.Skip();
        ++paints;
    };
    clock->tick.connect(tab, [&] { ++ticks; });
    canvas().Bind(wxEVT_PAINT, count);
    EXPECT_TRUE(runUntil([&] { return ticks > 10; }));
    clock->tick.disconnect(tab);
    // The clock goes on ticking, but with 25 gauges selected the dashes must not cause a repaint
    // at each tick. One paint is allowed for what was still due.
    EXPECT_LE(paints, 1);
}

TEST_F(DesignPage, LetsGoOfTheSetupThatWasClosed) {
    std::weak_ptr<::Setup> closed;
    {
        ScreenSetup other;
        GaugeModel& gauges = other.page(1).gaugeModel();
        const GaugeList added{gauges.createGauge(GAUGE_BITMAP, {10, 10, 30, 30}),
                              gauges.createGauge(GAUGE_VT_BAR, {50, 10, 30, 30})};
        tab->setSetup(other.setup);
        // Selecting the gauges in turn makes the tab build its rows for each kind, and these could
        // hold on to a gauge and with it the setup.
        for (const auto& gauge : added) select({gauge});
        closed = other.setup;
        tab->setSetup(setup);
        settle();
    }
    // The references of the test ended with the block, so the setup lives on only if the tab still
    // keeps one. The wait allows for windows and events that are released later.
    EXPECT_TRUE(runUntil([&] { return closed.expired(); }));
}

TEST_F(DesignPage, LetsATachoFlash) {
    canvas().addGauge(GAUGE_BAR_TACHO, {20, 20});
    for (const auto& [key, text] : {std::pair("gauge/upperLimitStart", "5"),
                                    {"gauge/upperLimitFlash", "1"},
                                    {"gauge/inputPreviewValue", "9"}}) {
        // Settles before each lookup, because a value set in the previous round can change which
        // rows there are. The input of 9 ends up above the limit that starts at 5.
        settle();
        ASSERT_TRUE(row(key)) << key;
        row(key)->setStringValue(text);
    }
    // Removes the moving dashes, which would also change the pixels and pass for flashing.
    select({});
    ASSERT_TRUE(page(1).gaugeModel().isAnimated());
    const auto pixels = [&] {
        const wxImage seen = picture(canvas());
        return std::vector(seen.GetData(), seen.GetData() + 3 * seen.GetWidth() * seen.GetHeight());
    };
    const auto first = pixels();
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_TRUE(runUntil([&] { return pixels() != first; }));
        // The picture has to come back to the first one, so both phases are seen. The setup must
        // stay unchanged throughout, since flashing is only a matter of display.
        EXPECT_TRUE(runUntil([&] { return pixels() == first; }));
    }));
}

TEST_F(DesignPage, HasPreviewsThatFollowThePages) {
    ScreenPreviewModel previews;
    previews.setSetup(setup);
    edit([&] { page(1).setColour(&GaugeDefaults::screen, {200, 0, 0}); });
    const wxBitmap first = previews.render(0, 72);
    EXPECT_EQ(first.GetHeight(), 72);
    // IsSameAs() tells whether two bitmaps share their data and doesn't compare pixels, so the
    // second call must return the stored picture.
    EXPECT_TRUE(first.IsSameAs(previews.render(0, 72)));
    screen.movePage(1, 2);
    // Index 0 stands for page 1. After the move, the red page is at index 1, and a stored picture
    // that stayed with its index would fail here.
    EXPECT_EQ(previews.render(0, 72).ConvertToImage().GetRed(5, 5), 0);
    EXPECT_EQ(previews.render(1, 72).ConvertToImage().GetRed(5, 5), 200);
    edit([&] { page(2).item()->remove(); });
    EXPECT_EQ(previews.getText(previews.index(1, 0)), "Screen 3");
}

TEST_F(DesignPage, IsShownInBothThemes) {
    const auto a = addBox({20, 20, 140, 40}), b = addBox({170, 80, 60, 60});
    keepPicture(*tab, "design_page");
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        // Opening makes a new tab with nothing selected, so the box is selected again for each
        // theme. The other box stays unselected, which puts both states in the picture.
        open(mode);
        select({a});
        keepPicture(*tab, mode == qwx::ThemeMode::Dark ? "design_dark" : "design_light");
    }
}

} // namespace
