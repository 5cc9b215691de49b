/*
 * Types numbers into the program's tables as a user would and compares the open field and the
 * cells afterwards. Each case builds a new setup, opens the page of an item, finds the visible
 * table by its column titles, clicks a cell and sends the keys. A number that is refused keeps its
 * field open, and what is typed next goes into that field and not into other cells. The cases run
 * in a fresh table and again after work in another one, to catch state that is carried over.
 */
#include "app/shell/configure_tab.h"
#include "app/with_main_window.h"
#include "can/transmit/can_transmit_msg.h"
#include "checks/checked_setup.h"
#include "features/channels/editor/channel_conversion.h"
#include "features/leds/led_model.h"
#include "framework/base/paths.h"
#include "support/window_test.h"
#include "widgets/grid/model_grid.h"

using quor::String;

namespace {

using Item = CheckedSetup::Item;

/// A setup with a table of each kind into which numbers are typed.
struct Tables : CheckedSetup {
    // The items declared below are initialised before this body runs, so message and menu can be
    // used here.
    Tables() : CheckedSetup(DISPLAY_KLX_JW7) {
        auto& leds = setup->part<LEDSetup>();
        leds.changeType(leds.layout().ledGaugeType);
        LEDModel lights(setup);
        edit([&] { lights.setShiftLightSource(scalar("Rpm")); });
        // Fills the limits in steps of 100 from 5000, so the eight rows hold 5000 to 5700 before a
        // test types.
        lights.calculateShiftLights(5000, 100);
        // One byte apart, so the three signals don't overlap.
        for (const auto& [name, bit] : {std::pair("A", 0), {"B", 8}, {"C", 16}})
            received(name).place().setBitOffset(bit);
        for (int signal = 0; signal < 3; ++signal) CanTransmitMsg(message).addSignal();
        edit([&] {
            for (const uint16_t page : {1, 2, 3})
                menu->appendItem(TID_GROUP)->insertValueT<uint16_t>(VID_IDNUM, page);
        });
    }
    // Looks the item up by name again after the conversion instead of keeping the one from before.
    Item converted(const char* name, ScalingKind kind) {
        convertChannel(*channelOfItem(scalar(name))->unifiedChannel(), kind);
        return item(name);
    }

    const Item calibration = converted("Calibration", ScalingKind::Function);
    const Item otherCalibration = converted("Other", ScalingKind::Function);
    const Item linear = converted("Linear", ScalingKind::Linear);
    const Item texts = converted("Texts", ScalingKind::Text);
    const Item message = CanTransmitMsg::createOnPort(*setup, {}, 0).item();
    const Item condition = logic("Fast", scalar("Revs"), Comparator::Greater, 5000);
    const Item menu = gauge(GAUGE_MENU, "Menu");
};

struct Table {
    qwx::AbstractModelGrid* grid = nullptr;
    // In the order of the requested titles, not of the grid, so the first is the one that gets
    // clicked.
    std::vector<int> columns;

    /// Returns a text such as "0,0 100,16 ,".
    std::string text() const {
        // Spaces separate rows and commas separate columns. An empty last row thus ends the text
        // with " ," for two columns, or with a single space for one.
        std::string all;
        for (int row = 0; row < grid->rowCount(); ++row)
            for (const int column : columns)
                all += (column != columns.front() ? ","
                        : row > 0                 ? " "
                                                  : "") +
                       grid->cellText(row, column).toUtf8();
        return all;
    }
};

/// Types numbers as from a data sheet, without a look at the screen.
class TableKeys : public WithMainWindow<WindowTest> {
  protected:
    using Titles = std::vector<const char*>;

    // Searches depth first. A grid counts if it is on screen and has as many matching columns as
    // there are titles; otherwise the search goes on among its children.
    static Table findTable(wxWindow& parent, const Titles& titles) {
        for (wxWindow* const child : parent.GetChildren()) {
            auto* const grid = dynamic_cast<qwx::AbstractModelGrid*>(child);
            Table table{grid, {}};
            for (const char* const title : titles)
                for (int column = 0; grid && grid->model() && column < grid->columnCount(); ++column)
                    if (grid->model()->getHeaderText(column) == String(title))
                        table.columns.push_back(column);
            if (grid && grid->IsShownOnScreen() && table.columns.size() == titles.size()) return table;
            if (table = findTable(*child, titles); table.grid) return table;
        }
        return {};
    }
    /// Shows an item, or else the shift lights, and returns the table there that has columns with these
    /// titles.
    Table open(const Item& item, const Titles& titles) {
        // A null item stands for the shift lights, which are reached by page name. The outer page
        // must be selected first, since currentPage() is asked for the inner one.
        ConfigureTab& pages = window->parts().pages;
        if (item)
            EXPECT_TRUE(window->showNode(item));
        else
            EXPECT_TRUE(pages.selectPageByName("setup") &&
                        pages.currentPage()->selectPageByName("shift_lights"));
        settle();
        const Table table = findTable(*pages.currentPage(), titles);
        // Throws because the callers use the grid without checking it.
        if (!table.grid) throw std::runtime_error("There is no column " + std::string(titles.front()));
        return table;
    }
    void clickCell(const Table& table, int row) {
        // Scrolling moves the cells, so this must come before the rectangle is read.
        table.grid->ensureVisible(row, table.columns.front());
        const wxRect cell = table.grid->cellClientRect(row, table.columns.front());
        // Two clicks at the same place could count as a double click.
        clickedPart = clickedPart == 3 ? 4 : 3;
        // Clicks at a quarter and a third of the cell in turn: in a cell 120 wide, first at 30,
        // then at 40.
        click(table.grid->viewport(), cell.GetPosition() + cell.GetSize() / clickedPart);
    }
    /// Types a text in which "v" is the arrow down, and "<" is Backspace.
    void typeKeys(std::string_view keys) {
        for (const char key : keys) {
            switch (key) {
                case '\t':
                    press(WXK_TAB);
                    break;
                case '\n':
                    press(WXK_RETURN);
                    break;
                case 'v':
                    press(WXK_DOWN);
                    break;
                case '<':
                    press(WXK_BACK);
                    break;
                default:
                    type({&key, 1});
            }
        }
        settle();
    }
    /// Leaves a calibration in which a point was inserted, a number refused, and another one half typed.
    void workElsewhere(const Tables& tables) {
        // Leaves the table in a difficult state. The new row takes 50 as its input, "1,125" is
        // refused and dropped by Escape, and the 7 is still in the field when Ctrl+S comes. The
        // row must then read "50,7".
        const Table other = open(tables.otherCalibration, {"Input", "Output"});
        clickCell(other, 1);
        click(*wxWindow::FindWindowByLabel(L"&Add", other.grid->GetParent()));
        settle();
        typeKeys("50\t1,125\t");
        press(WXK_ESCAPE);
        typeKeys("7");
        press('S', wxMOD_CONTROL);
        settle();
        EXPECT_EQ(other.text(), "0,0 50,7 100,100 ,");
        EXPECT_TRUE(window->showNode(tables.linear));
    }

    int clickedPart = 3;
};

TEST_F(TableKeys, PutEachNumberIntoItsCell) {
    using T = Tables;
    const auto points = [](const T& t) { return t.calibration; };
    const auto shiftLights = [](const T&) { return Item(); };
    const struct {
        const char* name;
        // A plain function pointer, so the lambdas can't capture and get the tables as their
        // argument. A null result selects the shift lights.
        Item (*item)(const T& tables);
        Titles titles; ///< the user begins in the first column
        int row;
        const char* keys;
        // After a refused entry, Tab, Return and Down add a space to the field if a digit or "-"
        // stands before them, and nothing after a letter: "3 bar\n4\n5" gives "3 bar4 5".
        const char* field; ///< the text in the open cell afterwards
        const char* cells; ///< all cells after Escape
    } cases[] = {
        {"points over others", points, {"Input", "Output"}, 0, "0\t0\t1023\t16\n", "", "0,0 1023,16 ,"},
        {"more points", points, {"Input", "Output"}, 1, "5\t50\t3\t30\n1\t2\n", "", "0,0 5,50 3,30 1,2 ,"},
        {"outputs", points, {"Output", "Input"}, 0, "7\n8\n9\n", "", "7,0 8,100 9,0 ,"},
        {"inputs", points, {"Input", "Output"}, 0, "7v8v9v", "", "7,0 8,100 9,0 ,"},
        {"thousands?",
         points,
         {"Input", "Output"},
         0,
         "3\t0,5\t4\t1,125\t5\t2,5\t6\t3,5",
         "1,125 5 2,5 6 3,5",
         "3,0.5 4,100 ,"},
        {"a mended output", points, {"Output"}, 0, "1,125\n<<<<<.125\n8\n", "", "1.125 8 "},
        {"an emptied output", points, {"Output"}, 1, "9<\n8\n", "", "0 0 8 "},
        {"an output without a value", points, {"Output"}, 0, "-\n5\n6", "- 5 6", "0 100 "},
        {"an output with its unit", points, {"Output"}, 0, "3 bar\n4\n5", "3 bar4 5", "0 100 "},
        {"texts",
         [](const T& t) { return t.texts; },
         {"Value", "Text"},
         0,
         "1\tN\n2\tP\n3x\tQ",
         "3xQ",
         "1,N 2,P ,"},
        {"received signals",
         [](const T& t) { return t.item("A")->getReference(RID_INPUT); },
         {"Scalar"},
         0,
         "2v1,125v3",
         "1,125 3",
         "2 1 1"},
        {"sent signals",
         [](const T& t) { return t.message; },
         {"Byte Offset"},
         0,
         "3v1,5\t6",
         "1,5 6",
         "3 2 4"},
        {"shift lights",
         shiftLights,
         {"Limit"},
         0,
         "6000v6100v6750 rpmv6300",
         "6750 rpm6300",
         "6000 6100 5200 5300 5400 5500 5600 5700"},
        {"an emptied limit",
         shiftLights,
         {"Limit"},
         0,
         "6<v6100v",
         "",
         " 6100 5200 5300 5400 5500 5600 5700"},
        {"a condition", [](const T& t) { return t.condition; }, {"Limit"}, 0, "6,500\n9", "6,500 9", "5000"},
        {"a menu", [](const T& t) { return t.menu; }, {"Page"}, 0, "7v8.5v9", "8.5 9", "7 2 3"},
        {"an emptied page", [](const T& t) { return t.menu; }, {"Page"}, 0, "7v8<v9v", "", "7 2 9"},
    };
    for (const auto& [name, item, titles, row, keys, field, cells] : cases) {
        for (const bool isFresh : {true, false}) {
            SCOPED_TRACE(std::string(name) + (isFresh ? " in a fresh table" : " after work in another one"));
            // Built anew for each run, so typed values don't reach the next one.
            const Tables tables;
            // Gives the setup a file before workElsewhere() presses Ctrl+S.
            tables.setup->saveAs(quor::appendPath(userFolder(), "keys.klxjw7.qvn"));
            current.set(tables.setup);
            settle();
            if (!isFresh) workElsewhere(tables);
            const Table table = open(item(tables), titles);
            clickCell(table, row);
            typeKeys(keys);
            // The field must be read before Escape closes it. Without a focused text field, the
            // result counts as empty.
            const auto* const edit = dynamic_cast<const wxTextEntry*>(wxWindow::FindFocus());
            EXPECT_EQ(edit ? edit->GetValue().utf8_string() : "", field);
            press(WXK_ESCAPE);
            settle();
            EXPECT_EQ(table.text(), cells);
        }
    }
}

} // namespace
