/*
 * Tests the menu and graph gauges through the setup items they store, the pixels they draw and the
 * property form that edits them. The fixtures put a gauge on the page of a drawn setup; a test
 * changes it through its model, properties or simulated input, then reads back stored items,
 * problems, names or a picture. Edits share one undo history, so the order of edits and undos
 * within a test decides what an undo restores. Tests with a window call settle() before they look
 * for the table or its cells, and after input whose results they read from the layout.
 */
#include "gauges/gauge_copy_data.h"
#include "gauges/gauge_selection.h"
#include "gauges/types/graph_gauge.h"
#include "gauges/types/menu_gauge.h"
#include "gauges/types/menu_gauge_item_model.h"
#include "gauges/types/reference_pictures.h"
#include "support/window_test.h"
#include "widgets/actions/action.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/properties/multi_properties.h"
#include "widgets/properties/property_form.h"
#include "widgets/windows/app.h"

namespace {

struct MenuSetup : DrawnSetup {
    MenuSetup() : DrawnSetup(DISPLAY_JW24) {}

    // Declared before items, because members are initialised in this order and items refers into
    // this gauge.
    const std::shared_ptr<MenuGauge> menu = addGauge<MenuGauge>(GAUGE_MENU, {10, 10, 120, 45});
    MenuGaugeItemModel& items = menu->items();

    // Flattens the entries into "text>number;" in stored order. It reads the child items of the
    // gauge's group, not the model, so a change that reached only the table would show up as a
    // difference.
    std::string storedItems() const {
        std::string text;
        for (const auto& child : menu->item()->getGroup(TID_GROUP)->items())
            text +=
                child->getUtf8String(VID_VARSTR) + '>' + std::to_string(child->getInteger(VID_IDNUM)) + ';';
        return text;
    }
};

class Menus : public testing::Test, protected MenuSetup {};

class MenuForms : public WindowTest, protected MenuSetup {
  protected:
    // The theme is set on the application, not on a form, so it would otherwise carry over from
    // the test that changes it into the next one.
    ~MenuForms() override { qwx::App::useTheme(qwx::ThemeMode::Native); }
};

class Graphs : public testing::Test, protected DrawnSetup {
  protected:
    const std::shared_ptr<GraphGauge> graph = addGauge<GraphGauge>(GAUGE_GRAPH, {0, 0, 200, 100});
};

} // namespace

TEST_F(Menus, StoreEachEditOfTheirEntriesInOneStep) {
    // An empty selection adds the entry at the end, giving 1, 2, 3.
    for (int count = 0; count < 3; ++count) EXPECT_TRUE(isOneUndoStep(*setup, [&] { items.insertNew({}); }));
    // With a selection the new entry goes before the selected row. Its number comes from the count
    // of entries, not from its place: the fourth entry is named 4 although it lands in row 1.
    items.insertNew(quor::ModelSelection(items.index(1, 0)));
    EXPECT_EQ(lastStepOf(*this), "Insert menu items");
    EXPECT_EQ(storedItems(), "Menu Item 1>1;Menu Item 4>4;Menu Item 2>2;Menu Item 3>3;");

    // Rows 0 and 2 are not adjacent, so erasing the first shifts the second. Entries 1 and 2 must
    // go, leaving 4 and 3, and a single undo must bring both back.
    quor::ModelSelection two(items.index(0, 0));
    two.add(items.index(2, 0));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { items.eraseSelection(two); }));
    EXPECT_EQ(lastStepOf(*this), "Erase menu items");
    EXPECT_EQ(storedItems(), "Menu Item 4>4;Menu Item 3>3;");
    history.undo();
    ASSERT_EQ(items.rowCount(), 4);
    EXPECT_EQ(items.getText(items.index(3, 1)), "3");
}

TEST_F(Menus, DrawTheFirstEntryAndThoseThatFit) {
    // The cut-out starts at the gauge's top, y 10, so the result counts from there. It is 200
    // pixels high, more than the gauge, so that ink below the gauge's edge would be found too.
    const auto lowestInk = [&](quor::ColourRgba colour) {
        return boundsOfColour(picture().GetSubImage({26, 10, 100, 200}), colour).GetBottom();
    };
    constexpr quor::ColourRgba blue{0, 0, 255};
    for (int count = 0; count < 5; ++count) items.insertNew({});
    assign(*menu, "textColour", blue);
    assign(*menu, "font", GaugeFont("DejaVu Sans", 30));
    // Rows are 32 pixels apart and start at 1, 33 and 65. The third ends at 65 + 32 = 97, so a
    // height of 96 shows two entries and 98 shows three.
    menu->setHeight(96);
    EXPECT_NEAR(lowestInk(blue), 33 + 23, 2);
    menu->setHeight(98);
    EXPECT_NEAR(lowestInk(blue), 65 + 23, 2);
    // Even a gauge too low for one row draws its first entry. That entry is looked for in red,
    // since the blue text colour applies to the others.
    menu->setHeight(5);
    EXPECT_NEAR(lowestInk({255, 0, 0}), 1 + 23, 2);
}

TEST_F(Menus, ReportOnlyAControlThatWasLinked) {
    ASSERT_TRUE(setup->getMenuChannelItem());
    EXPECT_EQ(textOf(*menu, "Menu/eventUp"), "MENU CONTROL");
    EXPECT_EQ(problemsOf(*menu), "");
    // A missing link is mended while the setup still has its menu channel: asking for the problems
    // reports the repair and sets the reference again.
    menu->setInput(RID_CHANNEL, nullptr);
    EXPECT_EQ(problemsOf(*menu), "mended: Fixed Menu Gauge control input");
    EXPECT_EQ(menu->item()->getReference(RID_CHANNEL), setup->getMenuChannelItem());
    {
        const SetupUndoScope step(*setup, "Damage");
        setup->getMenuChannelItem()->remove();
    }
    // With the channel itself gone there is nothing to link to, and the menu stays silent.
    EXPECT_EQ(problemsOf(*menu), "");
}

TEST_F(Menus, LeaveTheEventsOfTheirPageAlone) {
    const quor::RCPtr<SetupItem> other = getPageItem(*setup, 2);
    {
        const SetupUndoScope step(*setup, "Event");
        // The event belongs to the page item, not to the menu, so neither pasting nor deleting a
        // menu may add or remove one.
        const quor::RCPtr<SetupItem> event = page.item()->appendItem(TID_KEYPAD_EVENT);
        event->insertValueT<uint8_t>(VID_EVENT_TYPE, MenuEffect::Up);
        event->setReference(RID_CHANNEL, setup->getMenuChannelItem());
    }
    BarePage second(*setup, 2);
    GaugeModel secondModel(second);
    secondModel.reload();
    GaugeCopyData({menu}).paste(secondModel.root());
    model.gaugeSelection().selectOnly({menu});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { model.gaugeSelection().deleteSelected(); }));
    EXPECT_EQ(page.item()->itemCount(TID_KEYPAD_EVENT), 1u) << "another menu may come";
    EXPECT_EQ(other->itemCount(TID_KEYPAD_EVENT), 0u);
}

TEST_F(MenuForms, EditTheEntriesInATable) {
    // Both themes run through the same edits. The Remove click at the end empties the list again,
    // so the second pass starts from the same state as the first.
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        auto* const form = new qwx::PropertyForm(frame);
        form->setObject(&menu->properties().tree());
        frame->SetClientSize(420, 900);
        settle();
        qwx::GenericModelEditor& table = findIn<MenuGaugeItemsEditor>(*form)->table;
        const auto enter = [&](int column, std::string_view text) {
            const wxRect cell = table.grid().cellClientRect(0, column);
            doubleClick(table.grid().viewport(), cell.GetPosition() + cell.GetSize() / 2);
            typeOver(text);
            press(WXK_RETURN);
            settle();
        };
        click(*table.button(qwx::GenericModelEditor::Action::Add));
        enter(0, "Laps");
        // The number is limited, not wrapped: 65537 becomes 65535, where cutting it to 16 bits
        // would give 1.
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { enter(1, "65537"); }));
        EXPECT_EQ(storedItems(), "Laps>65535;");
        keepPicture(*form, mode == qwx::ThemeMode::Dark ? "menu_gauge_dark" : "menu_gauge_light");
        click(*table.button(qwx::GenericModelEditor::Action::Remove));
        EXPECT_EQ(storedItems(), "");
        form->Destroy();
    }
}

TEST_F(MenuForms, DeselectTheirEntriesWhenUndoBringsBackOthers) {
    for (int count = 0; count < 3; ++count) items.insertNew({});
    auto* const form = new qwx::PropertyForm(frame);
    form->setObject(&menu->properties().tree());
    frame->SetClientSize(420, 900);
    settle();
    const qwx::AbstractModelGrid& grid = findIn<MenuGaugeItemsEditor>(*form)->table.grid();
    const auto clickRow = [&](int row) {
        const wxRect cell = grid.cellClientRect(row, 0);
        click(grid.viewport(), cell.GetPosition() + cell.GetSize() / 2);
    };
    clickRow(0);
    press(WXK_DELETE);
    settle();
    EXPECT_EQ(storedItems(), "Menu Item 2>2;Menu Item 3>3;");
    // Row 1 is now entry 3. The undo puts entry 1 back on top, which makes row 1 entry 2, so
    // keeping the selected row number would select an entry nobody clicked.
    clickRow(1);
    history.undo();
    settle();
    EXPECT_TRUE(grid.selection().isEmpty());
}

TEST_F(MenuForms, StayWhereTheyAreWhileEntriesAreTyped) {
    auto* const form = new qwx::PropertyForm(frame);
    form->setObject(&menu->properties().tree());
    frame->SetClientSize(420, 900);
    settle();
    qwx::GenericModelEditor& table = findIn<MenuGaugeItemsEditor>(*form)->table;
    // The bottom of the grid measured from the top of the form. A client height 10 pixels less
    // leaves the table's last strip out of view, so that any scrolling to reveal it would move the
    // button.
    const int end = table.grid().GetScreenRect().GetBottom() - form->GetScreenPosition().y;
    frame->SetClientSize(420, end - 10); // the lower edge of the table is hidden
    settle();
    const wxWindow& button = *table.button(qwx::GenericModelEditor::Action::Add);
    const wxPoint place = button.GetScreenPosition();
    for (const char* const name : {"Images", "Texts"}) {
        click(button);
        settle();
        // The text is typed without a click on a cell: adding an entry must leave its name ready
        // for typing, and Tab must lead on to the number.
        type(name);
        press(WXK_TAB);
        settle();
        type("2");
        press(WXK_RETURN);
        settle();
        EXPECT_EQ(button.GetScreenPosition(), place);
    }
    // Return alone accepts the proposed texts. Two entries exist by now, so the new ones are
    // numbered 3 and 4.
    for (int time = 0; time < 2; ++time) {
        click(button);
        settle();
        press(WXK_RETURN);
        settle();
    }
    EXPECT_EQ(storedItems(), "Menu Item 4>4;Menu Item 3>3;Texts>2;Images>2;")
        << "each before the selected one";
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(*table.button(qwx::GenericModelEditor::Action::Down)); }));
    EXPECT_EQ(storedItems(), "Menu Item 3>3;Menu Item 4>4;Texts>2;Images>2;");
    // The selection moves down with the entry, so another click would move the same one further.
    EXPECT_EQ(table.grid().selection().rows(), std::vector{1});
    const wxRect page = table.grid().cellClientRect(0, 1);
    // A single click is enough here: typing starts the edit and replaces the old number.
    click(table.grid().viewport(), page.GetPosition() + page.GetSize() / 2);
    type("5");
    press(WXK_RETURN);
    EXPECT_EQ(storedItems(), "Menu Item 3>5;Menu Item 4>4;Texts>2;Images>2;");
}

TEST_F(MenuForms, LeaveTheGaugeAloneWhenAnEntryIsCut) {
    menu->items().insertNew({});
    auto* const form = new qwx::PropertyForm(frame);
    form->setObject(&menu->properties().tree());
    frame->SetClientSize(420, 900);
    settle();
    int cuts = 0;
    qwx::Action cut;
    cut.triggered.connect(&cut, [&] { ++cuts; });
    cut.configure(frame, "Cu&t\tCtrl+X");
    qwx::AbstractModelGrid& grid = findIn<MenuGaugeItemsEditor>(*form)->table.grid();
    const wxRect cell = grid.cellClientRect(0, 0);
    // The click gives the grid the keyboard focus. Ctrl+X must then stay with the table and not
    // trigger the frame's action that has the same shortcut.
    click(grid.viewport(), cell.GetPosition() + cell.GetSize() / 2);
    press('X', wxMOD_CONTROL);
    EXPECT_EQ(cuts, 0);
}

TEST_F(MenuForms, ShowNoEntriesOfOneMenuForSeveral) {
    const auto other = addGauge<MenuGauge>(GAUGE_MENU);
    other->items().insertNew({});
    MultiProperties both;
    auto* const form = new qwx::PropertyForm(frame);
    form->setObject(&both.tree());
    frame->SetClientSize(420, 900);
    const std::array<Properties*, 2> selected{&menu->properties(), &other->properties()};
    // Going back to one menu at the end checks that the table returns after it was hidden or taken
    // away for two.
    for (const size_t count : {1, 2, 1}) {
        both.showSelection(menu->properties(), std::span(selected).first(count));
        settle();
        auto* const table = findIn<MenuGaugeItemsEditor>(*form);
        EXPECT_EQ(table && table->IsShown(), count == 1);
    }
}

TEST_F(MenuForms, OutliveTheirGaugeWhileACellIsEdited) {
    auto doomed = addGauge<MenuGauge>(GAUGE_MENU);
    doomed->items().insertNew({});
    auto* const form = new qwx::PropertyForm(frame);
    form->setObject(&doomed->properties().tree());
    frame->SetClientSize(420, 900);
    settle();
    qwx::AbstractModelGrid& grid = findIn<MenuGaugeItemsEditor>(*form)->table.grid();
    const wxRect cell = grid.cellClientRect(0, 0);
    doubleClick(grid.viewport(), cell.GetPosition() + cell.GetSize() / 2);
    type("Laps");
    // The test gives up its own pointer here, so that it does not keep the gauge alive while the
    // cell editor still holds uncommitted text.
    model.deleteGauges({std::move(doomed)});
    // The deletion is outside this check because it is a change itself. Ending the edit and
    // destroying the form afterwards must write nothing.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        settle();
        press(WXK_RETURN);
        form->Destroy();
        settle();
    }));
}

TEST_F(Graphs, HaveRowsForEachLine) {
    addChannel("Oil");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*graph, {{"Graph/lineCount", "3"}}); }));
    set(*graph, {{"Graph/input/2", "Oil"}, {"Graph/maximum/3", "7"}});
    EXPECT_EQ(graph->name(), "Graph");
    EXPECT_EQ(graph->item()->itemAt(TID_GROUP, 2)->getValueOr<double>(VID_MAX, 0), 7);
    set(*graph, {{"Graph/input/1", "Oil"}, {"Graph/lineCount", "1"}});
    EXPECT_EQ(graph->name(), "Graph: Oil");
    {
        const SetupUndoScope step(*setup, "Delete");
        graph->lineInput(0)->item()->remove();
    }
    graph->reloadFromItem();
    EXPECT_EQ(graph->name(), "Graph: Oil") << "Oil may come back";
    history.undo();
    EXPECT_TRUE(propertyKeys(*graph).ends_with("Graph/maximum/1 Graph/colour/1"));
    history.undo();
    EXPECT_EQ(textOf(*graph, "Graph/maximum/3"), "7");
    EXPECT_EQ(textOf(*graph, "Graph/input/2"), "Oil");
    set(*graph, {{"Graph/lineCount", "99"}});
    // The count is limited to 24 instead of being refused.
    EXPECT_EQ(graph->lineCount(), 24);
}

TEST_F(Graphs, DrawASampleCurveForEachLine) {
    constexpr quor::ColourRgba yellow{255, 255, 0}, red{255, 0, 0};
    graph->setLineCount(2);
    {
        const SetupUndoScope step(*setup, "Damage");
        // Without its stored colour the second line must still be drawn, in red.
        graph->item()->itemAt(TID_GROUP, 1)->deleteValue(VID_LINE_RGB);
    }
    const wxImage shown = picture();
    // The curves are told apart by height: at x 100 the first passes y 75 and the second y 50, and
    // at the right edge only the second reaches the top.
    for (const wxPoint point : {wxPoint(0, 88), wxPoint(100, 75), wxPoint(200, 33)})
        EXPECT_EQ(pixelOf(shown, point.x, point.y), yellow);
    for (const wxPoint point : {wxPoint(0, 75), wxPoint(100, 50), wxPoint(200, 0)})
        EXPECT_EQ(pixelOf(shown, point.x, point.y), red);
}
