/*
 * Drives the pages of the channel editor with clicks, keys, pastes and dialogs, then checks what
 * they wrote to the setup, the undo history and the controls. The tests change the kind of the
 * channel Oil with convertTo(), which also picks the page under test, and look up controls on that
 * page by their key. Volts mostly serves as Oil's input. Edits are wrapped in isOneUndoStep() or
 * changesNothing(), so a test fails on an extra or missing undo step as well as on a wrong value.
 * Where the display follows a change of the setup, settle() or runUntil() has to come before the
 * check.
 */
#include <fstream>

#include "can/receive/can_setup_signal.h"
#include "features/channels/channel_editor_fixture.h"
#include "features/channels/editor/bit_string_model.h"
#include "features/channels/editor/calculate_scalar_dialog.h"
#include "features/channels/editor/case_channel_model.h"
#include "features/channels/editor/conversion_chart.h"
#include "features/channels/editor/function_table_editor.h"
#include "framework/base/paths.h"
#include "maths/math_script_panel.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/log_sources.h"
#include "setup/channels/maths_channel.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/run_as_step.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/item_table.h"
#include "setup/pickers/channel_input_sources.h"
#include "setup/pickers/channel_picker.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "setup/pickers/kept_units_label.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_library.h"
#include "support/temporary_folder.h"
#include "widgets/actions/action.h"
#include "widgets/actions/aui_tool_bar.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/dialogs/code_editor.h"
#include "widgets/dialogs/html_view.h"
#include "widgets/grid/header_view.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/inputs/text_edit.h"

using testing::HasSubstr;

namespace {

// Runs on a display with audio control, because some tests convert Oil to
// ScalingKind::AudioControl.
class ChannelPages : public ChannelEditorFixture {
  protected:
    ChannelPages() : ChannelEditorFixture(displayWithAudio()) {}

    // Static because its result is an argument of the base constructor, when no member exists yet.
    // It takes the first match and needs at least one selectable type with audio control.
    static uint16_t displayWithAudio() {
        return *std::ranges::find_if(selectableDisplayTypes(),
                                     [](uint16_t type) { return displayTypeInfo(type).hasAudioControl; });
    }

    std::string shownText(const char* key) { return control<qwx::TextEdit>(key).text().toUtf8(); }
    // Writes the grid as one string: commas between the cells of a row and a semicolon after it.
    // "0,0;100,100;,;" is two points followed by the empty row that takes new entries.
    std::string rowsOfGrid() {
        std::string text;
        for (int row = 0; row < grid().rowCount(); ++row)
            for (int column = 0; column < grid().columnCount(); ++column)
                text +=
                    grid().cellText(row, column).toUtf8() + (column + 1 < grid().columnCount() ? "," : ";");
        return text;
    }
    /// Pastes a text at a cell, and returns the rows afterwards.
    std::string pasteAt(int row, int column, const char* text) {
        qwx::setClipboardText(text);
        // The click gives the grid the keyboard focus, so that Ctrl+V reaches it and not the
        // control used before.
        clickCell(row, column);
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { press('V', wxMOD_CONTROL); })) << text;
        settle();
        return rowsOfGrid();
    }
    // Looked up anew at each call, so a check made after an edit sees the data that the chart
    // holds by then.
    const qwx::ChartDataSet& curve() { return *control<ConversionChart>("chart").chart.layers()[0]->dataSet; }
};

// Adds nothing to its base; it only gives the library test a suite name of its own.
class ChannelLibraryPages : public ChannelPages {};

// Converts Oil in the constructor, so each test body starts on the maths page.
class ChannelMathsPages : public ChannelPages {
  protected:
    ChannelMathsPages() { convertTo(ScalingKind::Maths); }

    qwx::CodeEditor& code() { return *control<qtr::MathScriptPanel>("code").editor; }
    std::string status() { return control("scriptStatus").GetLabel().utf8_string(); }
    // Counts tools from the right end: 1 is the last tool, at index count - 1. A tool added at the
    // end of the bar therefore shifts the numbers that the tests pass, while one added at the
    // front does not.
    void clickTool(int fromEnd) {
        auto& bar = *findIn<qwx::AuiToolBar>(*editor->currentPage());
        const wxRect tool = bar.GetToolRect(bar.FindToolByIndex(int(bar.GetToolCount()) - fromEnd)->GetId());
        click(bar, tool.GetPosition() + tool.GetSize() / 2);
    }
};

} // namespace

TEST_F(ChannelPages, EditALinearScalingAndTheRangeOfItsInput) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { replaceText(control("scalar"), "0.001234567"); }));
    EXPECT_EQ(lastStep(history), "Change scale on Oil");
    settle();
    EXPECT_EQ(shownText("scalar"), "0.001234567");
    // Return on an unchanged text must not add an empty step to the history.
    EXPECT_TRUE(changesNothing(*setup, [&] { press(WXK_RETURN); }));

    // The minimum is typed first and lies far above the maximum that follows. Once 2 is typed as
    // the maximum, the low end of the stored range has to be 2 as well, so the range never stays
    // reversed.
    replaceText(control("inputRangeMinimum"), "4000000000");
    replaceText(control("inputRangeMaximum"), "2");
    EXPECT_EQ(getEditorRange(*volts.item()).low, 2);
    EXPECT_EQ(shownText("inputRangeMaximum"), "2");
    // Bounds the number of samples by the width of the chart in pixels, whatever the range is.
    // Without such a bound a range of billions would mean billions of samples.
    EXPECT_LE((curve().sampleEnd - curve().sampleStart) / curve().sampleStep,
              control("chart").GetClientSize().x + 1);

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("isReciprocal")); }));
    // Both ends are 2 now. A step taken from the width of the range alone would be 0, and the
    // division above would have no finite result.
    replaceText(control("inputRangeMinimum"), "2");
    EXPECT_GT(curve().sampleStep, 0);
}

TEST_F(ChannelPages, TakeNumbersForTheInputUnitsThatTheyShow) {
    const quor::units::UnitID kmh{"km/h", "speed"}, mph{"mph", "speed"};
    volts.setSensorUnits(kmh);
    volts.setUnitsMode(ChannelUnitsMode::PassThrough);
    oil.setSensorUnits(mph);
    settle();
    EXPECT_EQ(oil.inputUnits(), mph) << "set automatically";
    // The first two factors are close to the one from km/h to mph, about 0.6214, and the last is
    // close to 1. None of them may be read as a hint that the input comes in other units than mph.
    for (const char* const factor : {"0.62", "0.6214", "1.02"}) {
        replaceText(control("scalar"), factor);
        EXPECT_EQ(oil.inputUnits(), mph) << factor;
        EXPECT_EQ(oil.sensorUnits(), mph) << factor;
    }
    // With the input units cleared, typing the factor 1 has to fill them again from the units of
    // the sensor.
    oil.setInputUnits({});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { replaceText(control("scalar"), "1"); }));
    EXPECT_EQ(oil.inputUnits(), mph) << "a factor of 1 passes the input on";
}

TEST_F(ChannelPages, CalculateAScalingFromTwoPoints) {
    oil.setSensorUnits(quor::units::UnitID::fromText("pressure:bar"));
    settle();
    // The handler is set up before the button is pressed, because the dialog is modal and press()
    // returns only after it has closed.
    inNextDialog([this](wxDialog& dialog) {
        EXPECT_EQ(findByKey(dialog, "outputLabel")->GetLabel(), L"Output (Y) [bar]");
        const auto enter = [&](const char* key, const char* text) {
            typeOver(*findByKey(dialog, key), text);
        };
        enter("outputA", "1");
        enter("inputB", "100");
        EXPECT_EQ(findByKey(dialog, "infoLabel")->GetLabel(), L"Invalid Scaling");
        EXPECT_FALSE(findByKey(dialog, "ok")->IsEnabled());
        // The points become (0, 32) and (100, 212): the slope is (212 - 32) / 100 = 1.8 and the
        // offset is the output at 0, which is 32.
        enter("outputA", "32");
        enter("outputB", "212");
        // Moving the focus away makes 212 the value that takeBack() returns to. The 400 typed next
        // is then discarded; had it stayed, the slope would be (400 - 32) / 100 = 3.68.
        dynamic_cast<qwx::TextEdit&>(*findByKey(dialog, "inputB")).SetFocus();
        enter("outputB", "400");
        dynamic_cast<qwx::TextEdit&>(*findByKey(dialog, "outputB")).takeBack();
        EXPECT_EQ(findByKey(dialog, "infoLabel")->GetLabel(), L"Y = (1.8 * X) + 32");
        keepPicture(dialog, "calculate_scalar_dialog");
        dynamic_cast<qwx::Dialog&>(dialog).accept();
    });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { control<qwx::Button>("calculate").press(); }));
    EXPECT_DOUBLE_EQ(getSensorMultiplier(*oil.sensorItem()), 1.8);
    EXPECT_DOUBLE_EQ(getSensorOffset(*oil.sensorItem()), 32);

    // A new dialog on the same sensor has to offer the second point again, so the user can go on
    // from the earlier calculation.
    CalculateScalarDialog next(frame, ChannelScaling(oil.sensorItem().get()));
    EXPECT_EQ(findByKey<qwx::TextEdit>(next, "outputB")->text(), "212");
}

TEST_F(ChannelPages, KeepTheRowsOfATableWhereTheUserTypedThem) {
    convertTo(ScalingKind::Function);
    const unsigned before = history.position();
    // Row 2 is the empty row. Typing there makes it a point and puts a new empty row below it. The
    // 9 stays behind the 100, as the rows are not sorted by input.
    typeIntoCell(2, 0, "9");
    typeIntoCell(2, 1, "-3.5");
    EXPECT_EQ(rowsOfGrid(), "0,0;100,100;9,-3.5;,;");
    // Each typed cell is a step of its own.
    EXPECT_EQ(history.position(), before + 2);
    EXPECT_EQ(lastStep(history), "Modified non-linear scale for 'Oil'");
    // The conversion has to find the point at 9 although the rows are out of order.
    EXPECT_EQ(oil.setupChannel()->scaling().rawToValue(9), -3.5);

    // Another channel is added while the 7 is typed but not yet entered. The grid must still have
    // an editor after that change of the setup, and Escape closes it before the history moves.
    clickCell(0, 1);
    type("7");
    add(ChannelKind::Scalar, "Other");
    settle();
    ASSERT_TRUE(grid().openEditor());
    press(WXK_ESCAPE);

    history.moveTo(before);
    settle();
    EXPECT_EQ(rowsOfGrid(), "0,0;100,100;,;");
}

TEST_F(ChannelPages, TellTheUnitsOfTheInput) {
    volts.setSensorUnits({"km/h", "speed"});
    volts.setUnitsMode(ChannelUnitsMode::PassThrough);
    convertTo(ScalingKind::Function);
    const auto titles = [this] {
        return grid().model()->getHeaderText(0) + ", " + grid().model()->getHeaderText(1);
    };
    // The new table runs from 0,0 to 100,100 and so passes its input on unchanged, which is why
    // the output has the units of the input.
    EXPECT_EQ(titles(), "Input [km/h], Output [km/h]");
    // With the points 0,0 and 160,100 the output is no longer the input, so its title must stop
    // claiming km/h.
    typeIntoCell(1, 0, "160");
    EXPECT_EQ(titles(), "Input [km/h], Output");
    convertTo(ScalingKind::Linear);
    EXPECT_EQ(dynamic_cast<qwx::TextEdit&>(control("inputRangeMaximum")).endText(), "km/h");
}

TEST_F(ChannelPages, ReplaceAllPointsByPastedOnes) {
    convertTo(ScalingKind::Function);
    // The paste starts at the first cell but replaces the whole table, including points beyond the
    // pasted ones.
    EXPECT_EQ(pasteAt(0, 0, "1\t10\n2\t20\n3\t30\n4\t40\n5\t50\n"), "1,10;2,20;3,30;4,40;5,50;,;");
    // Covers text as a spreadsheet may give it: a line of titles to skip, CRLF line ends and
    // decimal commas, so "1,5" becomes 1.5. It is pasted at row 1, column 1, and still replaces
    // the points from row 0 on.
    EXPECT_EQ(pasteAt(1, 1, "Eingang\tAusgang\r\n0\t1,5\r\n100\t2,25\r\n"), "0,1.5;100,2.25;,;");
    clickCell(0, 1);
    // A single selected cell copies the whole table, with titles, tabs and decimal points.
    press('C', wxMOD_CONTROL);
    EXPECT_EQ(qwx::clipboardText(), "Raw\tReal\n0\t1.5\n100\t2.25\n");

    // None of these holds two numbers parted by a tab, which is what makes a row. The comma in
    // "12,5" is a decimal sign here and the blank in "1 2" does not part columns.
    for (const char* const text : {"12,5", "7", "1 2\n3", "abc\tdef\n"}) {
        qwx::setClipboardText(text);
        // Cleared so that the message of the previous pass can't satisfy the check below.
        message.clear();
        confirmNextMessage(message);
        EXPECT_TRUE(changesNothing(*setup, [&] { control<FunctionTableEditor>("tableEditor").paste(); }))
            << text;
        EXPECT_EQ(message, "The clipboard does not appear to have compatible data") << text;
    }
    // The click turns interpolation off. An input of 40 then gives the output of the point below
    // it, 1.5; on the line from 0,1.5 to 100,2.25 it would give 1.8.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("interpolate")); }));
    EXPECT_EQ(oil.setupChannel()->scaling().rawToValue(40), 1.5);
}

// The program can't know in which units the user's numbers are.
TEST_F(ChannelPages, LeaveItToTheUserToNameTheUnitsOfHisNumbers) {
    const quor::units::UnitID kPa{"kPa", "pressure"}, bar{"bar", "pressure"}, psi{"psi", "pressure"};
    volts.setSensorUnits(kPa);
    volts.setUnitsMode(ChannelUnitsMode::PassThrough);
    convertTo(ScalingKind::Function);
    EXPECT_EQ(pasteAt(0, 0, "100\t1.02\n200\t2.04\n"), "100,1.02;200,2.04;,;");
    EXPECT_TRUE(oil.sensorUnits().isEmpty());
    // Naming, changing or clearing the units only relabels the numbers. The list ends with psi,
    // which the next paste has to leave in place.
    for (const quor::units::UnitID& units : {bar, kPa, {}, psi}) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { oil.setSensorUnits(units); }));
        settle();
        EXPECT_EQ(rowsOfGrid(), "100,1.02;200,2.04;,;") << units.toText();
    }
    EXPECT_EQ(pasteAt(1, 0, "100\t10\n200\t20\n"), "100,10;200,20;,;");
    EXPECT_EQ(oil.sensorUnits(), psi);

    oil.setSensorUnits({});
    convertTo(ScalingKind::Linear);
    // The input gets units while Oil has none. Typing a factor must not make Oil take over kW, or
    // the hp set afterwards would count as a conversion and rescale the 1.25.
    volts.setSensorUnits({"kW", "power"});
    replaceText(control("scalar"), "1.25");
    EXPECT_TRUE(oil.displayUnits().isEmpty());
    oil.setSensorUnits({"hp", "power"});
    // From kW to hp the factor would be about 1.34.
    EXPECT_EQ(getSensorMultiplier(*oil.sensorItem()), 1.25) << "the user's factor, not that of kW to hp";
}

TEST_F(ChannelPages, TakeTextsOfNegativeNumbers) {
    convertTo(ScalingKind::Text);
    typeIntoCell(0, 0, "-1");
    typeIntoCell(0, 1, "R");
    EXPECT_EQ(rowsOfGrid(), "-1,R;,;");
}

TEST_F(ChannelPages, TakeRowAfterRowByKeysAlone) {
    for (const ScalingKind kind : {ScalingKind::Text, ScalingKind::Function}) {
        convertTo(kind);
        clickCell(0, 0);
        // Tab moves to the second column, and Return moves to the next row, back in the column
        // where typing began. The third pair goes into the empty row in the function table, which
        // starts with two points.
        for (const auto& [first, last] : {std::pair("10", "4"), {"20", "5"}, {"30", "6"}}) {
            type(first);
            press(WXK_TAB);
            type(last);
            press(WXK_RETURN);
        }
        EXPECT_EQ(rowsOfGrid(), "10,4;20,5;30,6;,;");
        // Here typing begins in the second column without Tab, so Return has to go straight down
        // that column and leave the first one as it was.
        clickCell(0, 1);
        for (const char* const number : {"7", "8", "9"}) {
            type(number);
            press(WXK_RETURN);
        }
        EXPECT_EQ(rowsOfGrid(), "10,7;20,8;30,9;,;") << "Return leads below the first typed cell";
    }
}

TEST_F(ChannelPages, TakeColumnAfterColumnByTheArrows) {
    for (const ScalingKind kind : {ScalingKind::Text, ScalingKind::Function}) {
        convertTo(kind);
        // The first column is filled from top to bottom, which creates the rows; the second pass
        // then fills in their other halves. Down after the last number has to reach the empty row
        // without adding another.
        for (const auto& [column, numbers] :
             {std::pair(0, std::vector{"10", "20", "30"}), {1, std::vector{"4", "5", "6"}}}) {
            clickCell(0, column);
            for (const char* const number : numbers) {
                type(number);
                press(WXK_DOWN);
            }
        }
        EXPECT_EQ(rowsOfGrid(), "10,4;20,5;30,6;,;");
    }
}

TEST_F(ChannelPages, SelectNothingByUndo) {
    for (const ScalingKind kind : {ScalingKind::Text, ScalingKind::Function}) {
        convertTo(kind);
        if (kind == ScalingKind::Function) {
            pasteAt(0, 0, "1\t10\n2\t20\n3\t30\n");
        } else {
            // The entries are added in one step, like the paste in the other branch, so that a
            // single undo further down takes all three back.
            runAsStep(*setup, "Texts", [this] {
                for (const auto& [value, text] : {std::pair(1, "10"), {2, "20"}, {3, "30"}})
                    BitStringItem(oil.sensorItem()).appendEntry(text, value);
            });
        }
        settle();
        clickCell(0, 1);
        press(WXK_DELETE);
        settle();
        EXPECT_EQ(rowsOfGrid(), "2,20;3,30;,;");
        // Row 1 is 3,30 while the first entry is deleted. Undo puts 1,10 back above it, so the
        // same entry is then in row 2, and the selection has to follow it rather than keep its row
        // number.
        clickCell(1, 1);
        undo();
        settle();
        EXPECT_EQ(rowsOfGrid(), "1,10;2,20;3,30;,;");
        EXPECT_EQ(grid().selection(), quor::ModelSelection({2, 1})) << "the same entry, one row lower";
        // Deletes 1,10 again, which makes row 2 the empty row for the next click.
        history.redo();
        clickCell(2, 1);
        undo();
        settle();
        if (kind == ScalingKind::Function) {
            EXPECT_EQ(grid().selection(), quor::ModelSelection({3, 1})) << "the empty row";
        }
        history.redo();
        // The selected entry 2,20 comes from the paste or the added texts. The first undo moves it
        // one row down and the second removes it; no other row may be selected in its place.
        clickCell(0, 0);
        undo();
        undo(); // back to before the paste
        settle();
        EXPECT_TRUE(grid().selection().isEmpty());
    }
}

TEST_F(ChannelPages, TakeNewPointsByTab) {
    convertTo(ScalingKind::Function);
    // Starts in the empty row. Tab from the second column leads to the first cell of the next row,
    // so four numbers make two points without Return.
    clickCell(2, 0);
    for (const char* const number : {"5", "50", "3", "30"}) {
        type(number);
        press(WXK_TAB);
    }
    // The last Tab went on to the empty row; Escape leaves it without making a point there.
    press(WXK_ESCAPE);
    EXPECT_EQ(rowsOfGrid(), "0,0;100,100;5,50;3,30;,;");
    click(*findIn<qwx::HeaderView>(grid()), {20, 8});
    EXPECT_EQ(rowsOfGrid(), "0,0;100,100;5,50;3,30;,;") << "titles don't sort";

    clickCell(0, 1);
    press('A', wxMOD_CONTROL);
    press(WXK_DELETE);
    settle();
    // Typed without a click: after all points are deleted, the cell for new entries has to have
    // the focus already. The output that was not typed becomes 0.
    type("7");
    press(WXK_RETURN);
    EXPECT_EQ(rowsOfGrid(), "7,0;,;");
}

TEST_F(ChannelPages, GoOnToNewPointsBehindOneThatWasAddedAmongOthers) {
    const auto typeRow = [this](const char* first, const char* last) {
        type(first);
        press(WXK_TAB);
        type(last);
        press(WXK_RETURN);
    };
    convertTo(ScalingKind::Function);
    clickCell(0, 0);
    typeRow("10", "4");
    typeRow("90", "5");
    // The new point goes in before the selected one, so 50,6 lands between 10 and 90.
    clickCell(1, 0);
    settle();
    click(*findIn<qwx::Button>(*grid().GetParent()));
    settle();
    typeRow("50", "6");
    // After the inserted row is filled, Return must go on to the empty row at the end. Going to
    // the next row instead would overwrite 90,5 with 30,7.
    typeRow("30", "7");
    EXPECT_EQ(rowsOfGrid(), "10,4;50,6;90,5;30,7;,;");
}

TEST_F(ChannelPages, DeleteRowAfterRow) {
    for (const ScalingKind kind : {ScalingKind::Text, ScalingKind::Function}) {
        convertTo(kind);
        clickCell(0, 0);
        for (const char* const number : {"10", "20", "30", "40"}) {
            type(number);
            press(WXK_DOWN);
        }
        // The first Delete removes 20 and the selection stays in row 1, now 30, which the second
        // removes. The 50 then overwrites the 40 that moved up. A text left out stays empty, while
        // an output left out is 0.
        clickCell(1, 0);
        for (int rows = 0; rows < 2; ++rows) {
            press(WXK_DELETE);
            settle();
        }
        type("50");
        press(WXK_RETURN);
        settle();
        EXPECT_EQ(rowsOfGrid(), kind == ScalingKind::Text ? "10,;50,;,;" : "10,0;50,0;,;")
            << "the next row is selected";
    }
}

TEST_F(ChannelPages, AddAndRemovePointsByButtonsAndMenu) {
    convertTo(ScalingKind::Function);
    const auto pressButton = [this](const wchar_t* label) {
        click(*wxWindow::FindWindowByLabel(label, editor->currentPage()));
        settle();
    };
    clickCell(1, 0);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { pressButton(L"&Remove"); }));
    settle();
    clickCell(0, 1);
    // Escape clears the selection.
    press(WXK_ESCAPE);
    EXPECT_TRUE(grid().selection().isEmpty());
    typeIntoCell(0, 0, "5");
    pressButton(L"&Add");
    EXPECT_EQ(rowsOfGrid(), "5,0;0,0;,;");

    // The menu runs its own event loop while it is open, so the keys are queued with CallAfter()
    // to arrive inside it. Two times Down and Return choose its second entry, which removes the
    // clicked point.
    control("tableEditor").Bind(wxEVT_MENU_OPEN, [this](wxMenuEvent&) {
        frame->CallAfter([this] {
            for (const int key : {WXK_DOWN, WXK_DOWN, WXK_RETURN}) press(key);
        });
    });
    clickCell(1, 1, wxMOUSE_BTN_RIGHT);
    // The menu command takes effect some time after the click, so the test waits for the rows
    // instead of reading them once.
    EXPECT_TRUE(runUntil([&] { return rowsOfGrid() == "5,0;,;"; }));
}

TEST_F(ChannelPages, TypeIntoAPointThatTheirMenuInserts) {
    convertTo(ScalingKind::Function);
    // One Down and Return choose the first entry of the menu, which inserts a point before the
    // clicked one.
    control("tableEditor").Bind(wxEVT_MENU_OPEN, [this](wxMenuEvent&) {
        frame->CallAfter([this] {
            for (const int key : {WXK_DOWN, WXK_RETURN}) press(key);
        });
    });
    clickCell(1, 0);
    clickCell(1, 0, wxMOUSE_BTN_RIGHT);
    EXPECT_TRUE(runUntil([&] { return rowsOfGrid() == "0,0;0,0;100,100;,;"; }));
    settle();
    // No click comes before the typing: the inserted point has to be selected already, and the 50
    // goes into its input.
    type("50");
    press(WXK_RETURN);
    EXPECT_EQ(rowsOfGrid(), "0,0;50,0;100,100;,;");
}

TEST_F(ChannelPages, AskBeforeTheySimplifyTexts) {
    convertTo(ScalingKind::Text);
    typeIntoCell(0, 0, "4");
    typeIntoCell(0, 1, "Low");
    typeIntoCell(1, 0, "8");
    EXPECT_EQ(rowsOfGrid(), "4,Low;8,;,;");
    // An odd width that is easy to recognise; it has to survive the change to three columns and
    // back.
    grid().setColumnWidth(0, 133);
    auto& advanced = control<qwx::CheckBox>("advancedCheckBox");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(advanced); }));
    settle();
    // The extra column holds at most 65535, the largest 16-bit number, so 70000 is cut to that.
    typeIntoCell(1, 1, "70000");
    EXPECT_EQ(rowsOfGrid(), "4,2,Low;8,65535,;,,;");
    keepPicture(*editor, "channel_text_advanced");

    const auto answer = [&](int id) {
        // Set up before the signal is sent, because the question opens as a dialog while the click
        // is being handled.
        inNextDialog([id](wxDialog& dialog) { dynamic_cast<qwx::Dialog&>(dialog).endDialog(id); });
        // SetValue() sends no event, so the signal is emitted by hand to act as the user's click.
        advanced.SetValue(false);
        advanced.clicked.emit(false);
        settle();
    };
    // Cancel has to put the check mark back as well as leave the setup alone.
    EXPECT_TRUE(changesNothing(*setup, [&] { answer(wxID_CANCEL); }));
    EXPECT_TRUE(advanced.GetValue());
    answer(wxID_APPLY);
    EXPECT_EQ(rowsOfGrid(), "4,Low;8,;,;");
    EXPECT_EQ(grid().columnWidth(0), 133);
    undo();
    EXPECT_EQ(rowsOfGrid(), "4,2,Low;8,1,;,,;");
}

TEST_F(ChannelPages, LimitNumbersToWhatCanBeStored) {
    using enum ScalingKind;
    // Each case names the field, the typed text and where the number is stored: on the sensor or
    // on the channel itself. Numbers that don't fit are held at the largest value of the field.
    // The mask is hexadecimal, so "100000001" needs 33 bits and becomes 0xFFFFFFFF. The two times
    // of OnChange are typed in seconds and stored in milliseconds: 1.001 becomes 1001, and 100
    // would be 100000, which ends at 65535.
    const struct {
        ScalingKind kind;
        const char* key;
        const char* typed;
        uint16_t vid;
        bool isOnSensor;
        uint64_t stored;
    } cases[] = {{Bitmask, "mask", "FF", VID_LONG_BITMASK, true, 255},
                 {Bitmask, "mask", "100000001", VID_LONG_BITMASK, true, 0xFFFFFFFF},
                 {EcuText, "length", "70000", VID_COUNT, true, 65535},
                 {AudioControl, "repeatRate", "70000", VID_MILLISECS, false, 65535},
                 {OnChange, "revertTimeout", "1.001", VID_MILLISECS, false, 1001},
                 {OnChange, "initialDelay", "100", VID_TIME_DELAY_MS, true, 65535}};
    for (const auto& each : cases) {
        convertTo(each.kind);
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { replaceText(control(each.key), each.typed); })) << each.key;
        EXPECT_EQ((each.isOnSensor ? oil.sensorItem() : oil.item())->getInteger(each.vid), each.stored)
            << each.key;
    }
    // Oil is still an OnChange channel after the last case, with the 1001 ms of the case before
    // it. All items that hold this time have to agree.
    for (const auto& item : onChangeTimeHolders(*oil.item()))
        EXPECT_EQ(item->getInteger(VID_MILLISECS), 1001U);
}

TEST_F(ChannelPages, WriteChoices) {
    convertTo(ScalingKind::AudioControl);
    EXPECT_EQ(shownText("repeatRate"), "500");
    EXPECT_TRUE(
        isOneUndoStep(*setup, [&] { control<qwx::DataBoundComboBox<uint32_t>>("type").selectValue(1); }));
    settle();
    // The repeat rate has no use with the type chosen above, so its field is locked.
    EXPECT_FALSE(control("repeatRate").IsEnabled());

    convertTo(ScalingKind::Toggle);
    auto& state = control<qwx::DataBoundComboBox<bool>>("initialState");
    EXPECT_EQ(state.value(), true);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { state.selectValue(false); }));
    // The initial state belongs to the channel, not to the sensor.
    EXPECT_EQ(oil.item()->getValueTP<bool>(VID_BOOL), false);

    convertTo(ScalingKind::Differentiator);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { replaceText(control("window"), "0.25"); }));
    EXPECT_EQ(oil.sensorItem()->getValueTP<double>(VID_RATE), 0.25);
}

TEST_F(ChannelPages, PickTwoInputsAndRefuseACircle) {
    UnifiedChannel& user = add(ChannelKind::Scalar, "User");
    // User now takes its input from Oil. Choosing User as an input of Oil would close the circle
    // Oil, User, Oil.
    channels.setPrimarySource(user, &oil);
    convertTo(ScalingKind::If);
    auto& condition = control<ChannelPicker>("conditionChannel");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { condition.setChannel(&volts); }));
    EXPECT_EQ(lastStep(history), "Change condition input on Oil");
    // Input 1 was Volts before, and the condition, input 2, is now the same channel; one channel
    // may serve as two inputs.
    EXPECT_EQ(oil.source(2), oil.source(1));
    confirmNextMessage(message);
    EXPECT_TRUE(changesNothing(*setup, [&] { condition.setChannel(&user); }));
    EXPECT_THAT(message, HasSubstr("circular reference"));
    // The picker has to return to the last valid choice and not go on showing the refused one.
    EXPECT_EQ(condition.channel(), &volts);
}

TEST_F(ChannelPages, TellTheUnitsInWhichInputsAreTaken) {
    const quor::units::UnitID kph{"kph", "speed"}, mph{"mph", "speed"};
    volts.setSensorUnits(kph);
    volts.overrideDisplayUnits(mph);
    // Sets up an input that is taken in other units than the channel displays: Volts shows mph,
    // while input 2 of Oil still reads km/h.
    const auto keepSecond = [&] {
        const SetupUndoScope scope(*setup, "Keep");
        convertInput(oil.item(), 2, mph, kph);
    };
    convertTo(ScalingKind::Eta);
    control<ChannelPicker>("speedChannel").setChannel(&volts);
    keepSecond();
    settle();
    const auto told = [this] {
        std::string text;
        for (wxWindow* const child : editor->currentPage()->GetChildren())
            if (const auto* const label = dynamic_cast<KeptUnitsLabel*>(child); label && label->IsShown())
                text += label->GetLabel().utf8_string() + ";";
        return text;
    };
    EXPECT_EQ(told(), "in km/h;");
    // The input is cleared first, so that choosing Volts is a real change and not a repeat of the
    // present choice.
    for (UnifiedChannel* const input : {(UnifiedChannel*)nullptr, &volts}) {
        control<ChannelPicker>("speedChannel").setChannel(input);
        settle();
    }
    EXPECT_EQ(told(), "") << "a new choice keeps no units";

    convertTo(ScalingKind::Case);
    auto& cases = static_cast<CaseChannelModel&>(findIn<ItemTable>(*editor->currentPage())->model());
    // The same channel is used twice, but only input 2 keeps its units. The mark must appear on
    // the second row alone, which shows that units are kept for each input and not for each
    // channel.
    cases.addInputs({volts.item(), volts.item()});
    keepSecond();
    settle();
    EXPECT_EQ(rowsOfGrid(), "Volts,0;Volts in km/h,1;");
}

TEST_F(ChannelPages, ShowInputsThatAreThereAgain) {
    // Declared outside the loop because the handlers connected below refer to it and can outlive
    // one pass.
    std::string shown;
    for (const auto& [kind, rows] :
         {std::pair{ScalingKind::OnChange, "Volts;Map;"}, {ScalingKind::Case, "Map,0;"}}) {
        convertTo(kind);
        UnifiedChannel& map = add(ChannelKind::Scalar, "Map");
        if (kind == ScalingKind::Case)
            static_cast<CaseChannelModel&>(*grid().model()).addInputs({map.item()});
        else
            dynamic_cast<ChannelInputSourcesModel&>(*grid().model()).appendInputs({&map});
        map.remove();
        settle();
        shown = rowsOfGrid();
        EXPECT_THAT(shown, HasSubstr("Missing channel 'Map'"));
        // Takes the rows when the model announces a change. The final check thus proves that the
        // returning channel was announced, which reading the grid directly would not show.
        grid().model()->changed.connect(&grid(), [&](const auto&, const auto*) { shown = rowsOfGrid(); });
        add(ChannelKind::Scalar, "Map");
        settle();
        EXPECT_EQ(shown, rows);
        // Frees the name, so that the next pass can add its own Map.
        channels.findByName("Map")->remove();
    }
}

TEST_F(ChannelPages, KeepTheValuesOfCountersWhereTheDisplayReadsThem) {
    convertTo(ScalingKind::CalibrationFactor);
    EXPECT_FALSE(control("minValue").IsEnabled());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("applyLimits")); }));
    settle();
    EXPECT_TRUE(control("wraparound").IsEnabled());
    // The resolution belongs to the channel and must not end up on the sensor as well.
    EXPECT_EQ(oil.item()->getValueTP<double>(VID_RESOLUTION), 0.1);
    EXPECT_FALSE(oil.sensorItem()->hasValue(VID_RESOLUTION));

    convertTo(ScalingKind::DistanceTrip);
    click(control("resetValueCheck"));
    EXPECT_EQ(oil.item()->getValueTP<double>(VID_RESET_VALUE), 10);
    // Undo has to reach the controls too: with the check mark gone, the field beside it is locked
    // again.
    undo();
    EXPECT_FALSE(control("resetValue").IsEnabled());

    convertTo(ScalingKind::Fuel);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("fuelUsed")); }));
    EXPECT_EQ(oil.sensorItem()->getValueTP<bool>(VID_SIGNED), false);
    EXPECT_FALSE(findByKey(*editor->currentPage(), "triggerIncreaseLabel"));
}

TEST_F(ChannelPages, AddAndEditCases) {
    convertTo(ScalingKind::Case);
    inNextDialog([this](wxDialog& dialog) {
        dynamic_cast<ChannelSelectionDialog&>(dialog).selectChannel(&volts);
        dynamic_cast<qwx::Dialog&>(dialog).accept();
    });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { findIn<ItemTable>(*editor->currentPage())->editor().add(); }));
    settle();
    const wxRect value = grid().cellClientRect(0, 1);
    // A double click opens the cell's editor, into which the text is then typed.
    doubleClick(grid().viewport(), value.GetPosition() + value.GetSize() / 2);
    type("2.5");
    press(WXK_RETURN);
    keepPicture(*editor, "channel_cases");
    EXPECT_EQ(rowsOfGrid(), "Volts,2.5;");
    // The row refers to the channel and not to its name, so it shows the new name and keeps its
    // value.
    channels.renameChannel(volts, "Supply");
    settle();
    EXPECT_EQ(rowsOfGrid(), "Supply,2.5;");
    type("3"); // typed into the selected cell
    press(WXK_RETURN);
    EXPECT_EQ(rowsOfGrid(), "Supply,3;");
}

TEST_F(ChannelLibraryPages, CopyASensorAndFindItAgainInItsCategory) {
    const Velmora5::Session session;
    // Builds a small library in memory, with names out of order and two categories, so that
    // sorting and filtering can both be seen.
    SetupItemAdaptor library = SetupItemAdaptor(session.root()).appendItem(TID_SENSOR_LIBRARY);
    for (const auto& [name, category] :
         {std::pair("Zeta", "Pressure"), {"Alpha", "Temperature"}, {"Beta", "Pressure"}}) {
        SetupItemAdaptor sensor = library.appendItem(TID_SCALAR);
        sensor.setString(VID_NAME, name);
        sensor.setString(VID_CATEGORY, category);
        sensor.appendItem(TID_NOTES).setString(VID_LONG_VARSTR, quor::String("About ") + name);
    }
    const TemporaryFolder folder;
    const std::vector<char> bytes = session.toBytes();
    // The unnamed stream is destroyed at the end of this statement, which writes out and closes
    // the file before load() reads it.
    std::ofstream(folder.path / "library", std::ios::binary).write(bytes.data(), std::ssize(bytes));
    SensorLibrary::instance().load(quor::fromSystemPath(folder.path / "library"));
    // Taking the setup away and giving it back makes the editor start afresh with the library that
    // was just loaded.
    editor->setSetup(nullptr);
    editor->setSetup(setup);
    editor->setChannel(&oil);
    settle();

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("library")); }));
    settle();
    EXPECT_EQ(rowsOfGrid(), "Alpha;Beta;Zeta;");
    const unsigned before = history.position();
    clickCell(0, 0);
    clickCell(2, 0);
    settle();
    // Each click on a sensor copies it to the channel as a step of its own.
    EXPECT_EQ(history.position(), before + 2);
    EXPECT_EQ(oil.sensorItem()->getString(VID_NAME), "Zeta");
    EXPECT_TRUE(reopensUnmodified(*setup));
    keepPicture(*editor, "channel_library");

    undo();
    // Showing the sensor that undo brought back must not write to the setup, as a new step would
    // discard what can be redone.
    EXPECT_TRUE(history.canRedo());
    // The page moves to the category of the restored sensor, so the list holds only Alpha, the one
    // sensor under Temperature.
    EXPECT_EQ(control<qwx::ModelComboBox>("categoryDropdown").GetValue(), L"Temperature");
    EXPECT_EQ(rowsOfGrid(), "Alpha;");
    EXPECT_THAT(control<qwx::HtmlView>("notes").ToText().utf8_string(), HasSubstr("About Alpha"));
    EXPECT_FALSE(control("unshare").IsEnabled());

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { shareConversion(volts, oil); }));
    EXPECT_TRUE(isSensorFromLibrary(*volts.item()));
}

TEST_F(ChannelMathsPages, CheckWhileTypingAndStoreOnLeaving) {
    click(code());
    type("$1 + $3 * ");
    // The script is unfinished and not stored yet. A change elsewhere in the setup must not
    // replace the typed text.
    add(ChannelKind::Scalar, "Other");
    settle();
    EXPECT_EQ(code().GetText(), L"$1 + $3 * ");
    EXPECT_THAT(status(), testing::StartsWith("Error: "));
    type("2");
    // The check runs some time after typing, hence the wait.
    EXPECT_TRUE(runUntil([&] { return status() == "No Errors"; }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("channelName")); }));
    settle();
    // The stored script names the channel behind $1, while $3 stays a number because no channel
    // has been chosen for it.
    EXPECT_EQ(oil.sensorItem()->getString(VID_LONG_VARSTR), "'Volts' + $3 * 2");

    std::vector<ChannelPicker*> pickers;
    for (wxWindow* const child : editor->currentPage()->GetChildren())
        if (auto* const picker = dynamic_cast<ChannelPicker*>(child); picker && picker->IsShown())
            pickers.push_back(picker);
    // One picker for each input that the script uses: Volts, and the one still open for $3.
    ASSERT_EQ(pickers.size(), 2U);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { pickers[1]->setChannelFromList("Other"); }));
    EXPECT_EQ(oil.sensorItem()->getString(VID_LONG_VARSTR), "'Volts' + 'Other' * 2");

    code().SetText(L"$1 * 1,5");
    EXPECT_TRUE(runUntil([&] { return status() == "Not computed: \",5\". Decimals take a point"; }));
    code().SetText(L"$1 + $3 + 'Gone'");
    EXPECT_TRUE(runUntil([&] { return status() == "Error: Missing channel 'Gone'"; }));
    keepPicture(*editor, "channel_math_inputs");

    // Leaving the editor does not store the script while 'Gone' is missing. Once that channel
    // exists the text is valid, but it waits for the Apply button instead of changing the setup
    // unasked.
    click(code());
    click(control("channelName"));
    add(ChannelKind::Scalar, "Gone");
    settle();
    EXPECT_EQ(status(), "No Errors, but not applied yet");
    keepPicture(*editor, "channel_math_waits");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("apply")); }));
    settle();
    EXPECT_EQ(status(), "No Errors");
}

TEST_F(ChannelMathsPages, KeepAChannelLoggedWithOtherInputs) {
    for (const char* const name : {"First", "Second", "Third"}) CanSetupSignal::createNamed(*setup, 0, name);
    const auto expectLogged = [&](const std::function<void()>& edit) {
        EXPECT_TRUE(isOneUndoStep(*setup, edit));
        settle();
        EXPECT_EQ(logRateOf(oil.item()), 3);
    };
    const auto applyScript = [&](const wchar_t* script) {
        code().SetText(script);
        click(control("apply"));
    };
    applyScript(L"'First' * 2");
    // Gives Oil's first log source a rate of 3, which has to survive the changes of script, kind
    // and input below.
    runAsStep(*setup, "Log",
              [&] { findLogSources(oil.item()).items.at(0)->insertValueT<uint8_t>(VID_ABS_RATE, 3); });
    expectLogged([&] { applyScript(L"'First' * 'Second'"); });
    convertTo(ScalingKind::Linear);
    expectLogged([&] { control<ChannelPicker>("primaryInput").setChannel(channels.findByName("Third")); });
    EXPECT_EQ(ChannelEditorState(oil).kind, ScalingKind::Linear);
}

TEST_F(ChannelMathsPages, TellWhichInputIsMissing) {
    UnifiedChannel& other = add(ChannelKind::Scalar, "Other");
    const auto textOfInput = [&](size_t row) {
        // Collected at each call, since the pickers may be others after the page has followed a
        // change.
        std::vector<ChannelPicker*> pickers;
        for (wxWindow* const child : editor->currentPage()->GetChildren())
            if (auto* const picker = dynamic_cast<ChannelPicker*>(child); picker && picker->IsShown())
                pickers.push_back(picker);
        return pickers.at(row)->text().toUtf8();
    };
    // The index counts from 0, so 1 stands for $2. The pickers follow the numbers and not the
    // order in the script: Volts for $1 comes first.
    MathsChannel(*oil.item()).setInput("$2 - $1", 1, other.item());
    settle();
    EXPECT_EQ(textOfInput(0) + textOfInput(1), "VoltsOther");
    removeChannelItem(*volts.item());
    settle();
    EXPECT_EQ(textOfInput(0), "Missing channel 'Volts'");
    EXPECT_EQ(textOfInput(1), "Other");
    // Brings Volts back, so that in the second half only Other is missing.
    undo();
    removeChannelItem(*other.item());
    settle();
    EXPECT_EQ(textOfInput(0), "Volts");
    EXPECT_EQ(textOfInput(1), "Missing channel 'Other'");
}

TEST_F(ChannelMathsPages, GiveAChannelThatSharesAScriptItsOwnCopyAndInputs) {
    UnifiedChannel &power = add(ChannelKind::Scalar, "Power"), &speed = add(ChannelKind::Scalar, "Speed");
    convertChannel(power, ScalingKind::Maths);
    MathsChannel(*power.item()).setInput("$1 / 9549", 0, volts.item());
    shareConversion(oil, power);
    settle();
    // The script belongs to both channels, so it can't be applied here, but the input can still be
    // chosen.
    EXPECT_FALSE(control("apply").IsEnabled());
    auto& input = *findIn<ChannelPicker>(*editor->currentPage());
    EXPECT_TRUE(input.IsEnabled());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { input.setChannelFromList("Speed"); }));
    // Choosing an input splits the two: Oil gets its own copy of the sensor with Speed as input,
    // and Power keeps its script and Volts. Index 0 of setInput() is reference 1 of the item.
    EXPECT_EQ(oil.item()->getReference(1), speed.item());
    EXPECT_EQ(power.item()->getReference(1), volts.item());
    EXPECT_NE(oil.sensorItem(), power.sensorItem());
    EXPECT_EQ(getMathScript(power.sensorItem().get()), "$1 / 9549");
    EXPECT_TRUE(reopensUnmodified(*setup));
    settle();
    EXPECT_TRUE(control("apply").IsEnabled());
}

TEST_F(ChannelMathsPages, NeverStoreAnEmptyScript) {
    MathsChannel(*oil.item()).apply("$1 > 100");
    settle();
    // Kept for comparison: the formula in the form that the display computes, apart from its text.
    const auto program = loadMathFormula(oil.sensorItem().get()).entries;
    click(code());
    press('A', wxMOD_CONTROL);
    // Deleting the text leaves the script empty for a moment, and the tool then inserts "+ ".
    // Neither may be stored while the user is still at work on it.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        press(WXK_DELETE);
        clickTool(17);
        settle();
    }));
    EXPECT_EQ(code().GetText(), L"+ ");
    EXPECT_EQ(getMathScript(oil.sensorItem().get()), "$1 > 100");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("channelName")); }));
    // On leaving, the unfinished text is stored as typed, but the computed formula stays that of
    // "$1 > 100", so the channel goes on working.
    EXPECT_EQ(getMathScript(oil.sensorItem().get()), "+ ");
    EXPECT_EQ(loadMathFormula(oil.sensorItem().get()).entries, program);
    undo();
    EXPECT_EQ(code().GetText(), L"$1 > 100");
}

TEST_F(ChannelMathsPages, StoreBeforeACommandOnlyWhileTheyAreShown) {
    qwx::Action command;
    click(code());
    code().SetText(L"1 + 2");
    // An action can act on the setup, so the typed script has to be stored before it runs.
    command.trigger();
    EXPECT_EQ(getMathScript(oil.sensorItem().get()), "1 + 2");
    undo();
    EXPECT_EQ(code().GetText(), L"");

    click(code());
    code().SetText(L"3");
    // Leaves the maths page with the editor's text changed. A command triggered afterwards must no
    // longer store anything from it.
    convertTo(ScalingKind::Text);
    EXPECT_TRUE(changesNothing(*setup, [&] { command.trigger(); }));
}

TEST_F(ChannelMathsPages, UpgradeAnOldScriptOnceAndLetUndoPass) {
    // Oil gets its old script while Volts is shown, so the upgrade happens when the editor turns
    // to Oil and not during the change itself.
    editor->setChannel(&volts);
    runAsStep(*setup, "Old", [&] { oil.sensorItem()->setString(VID_LONG_VARSTR, "'Volts' * 2"); });
    editor->setChannel(&oil);
    EXPECT_EQ(lastStep(history), "Updated Maths Script");
    // The old script is back and shown, but must not be upgraded again at once. That would add a
    // new step at each undo, and the user could never get past it.
    undo();
    EXPECT_EQ(lastStep(history), "Old");
    EXPECT_EQ(code().GetText(), L"'Volts' * 2");
}

TEST_F(ChannelMathsPages, HaveToolsOfOneSizeAtEveryDisplayScale) {
    auto& bar = *findIn<qwx::AuiToolBar>(*editor->currentPage());
    for (int tool = 0; tool < int(bar.GetToolCount()); ++tool) {
        const wxBitmapBundle& icon = bar.FindToolByIndex(tool)->GetBitmapBundle();
        // At a scale of 2 each icon has to ask for exactly twice its default size; one that
        // differs would make its tool larger or smaller than the rest.
        EXPECT_EQ(icon.GetPreferredBitmapSizeAtScale(2), 2 * icon.GetDefaultSize()) << tool;
    }
}

TEST_F(ChannelPages, ShowAllThatTheyNeedInASmallWindow) {
    frame->SetClientSize(728, 600); // the room beside the list of channels in a window that is 1024 wide
    settle();
    for (const char* const key : {"scalar", "offset", "isReciprocal", "isSigned", "inputRangeMaximum"})
        EXPECT_TRUE(frame->GetScreenRect().Contains(control(key).GetScreenRect())) << key;
    convertTo(ScalingKind::Filter);
    const wxRect parameters = control("propertiesForm").GetScreenRect();
    EXPECT_LE(parameters.GetRight(), frame->GetScreenRect().GetRight());
    EXPECT_GE(parameters.width, 200);
    EXPECT_LE(parameters.GetBottom(), frame->GetScreenRect().GetBottom()); // the list of kinds scrolls
}

TEST_F(ChannelMathsPages, HaveRoomForAllToolsInASmallWindow) {
    constexpr int room = 480; // for the toolbar, in a window that is 1024 wide
    auto& bar = *findIn<qwx::AuiToolBar>(*editor->currentPage());
    const wxAuiToolBarItem& last = *bar.FindToolByIndex(int(bar.GetToolCount()) - 1);
    // The tools run from left to right, so the right edge of the last one tells whether they all
    // fit.
    EXPECT_LE(bar.GetToolRect(last.GetId()).GetRight(), room);
}

TEST_F(ChannelMathsPages, InsertAtTheCaret) {
    // The name has a letter outside ASCII and a quote. The quote has to be escaped with a
    // backslash in the script, as quotes enclose the names there.
    channels.renameChannel(volts, "Öl's");
    settle();
    clickTool(1);
    settle();
    press(WXK_END);
    press(WXK_UP);
    press(WXK_RETURN);
    ASSERT_TRUE(runUntil([&] { return !code().IsEmpty(); }));
    // The caret has to stand behind the inserted name, so that the operator and the 1 follow it.
    clickTool(17);
    type("1");
    EXPECT_EQ(quor::String(code().GetText()), "'Öl\\'s' + 1");
}
