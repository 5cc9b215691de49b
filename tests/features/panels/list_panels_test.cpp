/*
 * Drives the low side driver page and the monitor page by clicking grid rows, writing property
 * values and answering dialogs, then reads the result from the setup's items and the undo history.
 * The helpers look up the grid, table and form in the frame at each call, so they work for
 * whichever page is open. The rows selected at the moment decide which items a property edit
 * reaches, so the order of the steps within a test matters.
 */
#include "features/panels/low_side_driver_setup_panel.h"
#include "features/panels/monitor_channel_model.h"
#include "features/panels/monitor_setup_panel.h"
#include "features/panels/panel_test.h"
#include "setup/channels/channel_companions.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_pages.h"
#include "setup/panels/item_form.h"
#include "setup/panels/item_table.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "widgets/grid/model_grid.h"
#include "widgets/properties/properties.h"

namespace {

using quor::RCPtr;
using quor::String;

class ListPanels : public PanelTest {
  protected:
    // Lists the drivers anew at each call. The index counts from 0, so driver(0) is "LSD 1", and
    // an index past the end throws.
    DriverOutput driver(size_t index) const { return DriverOutput::listAll(*setup).at(index); }
    qwx::AbstractModelGrid& grid() const { return *findIn<qwx::AbstractModelGrid>(*frame); }
    ItemTable& table() const { return *findIn<ItemTable>(*frame); }

    // Hits the middle of the row's first cell. Settling afterwards lets the form take over the new
    // selection before a test reads its labels.
    void clickRow(int row, int modifiers = wxMOD_NONE) {
        const wxRect cell = grid().cellClientRect(row, 0);
        click(grid().viewport(), cell.GetPosition() + cell.GetSize() / 2, wxMOUSE_BTN_LEFT, modifiers);
        settle();
    }
    const std::deque<FlatProperty>& properties() const {
        return findIn<ItemForm>(*frame)->properties().list().rows();
    }
    // Writes to the first property with this label, even if it is hidden or disabled. An unknown
    // label fails the test, so a misspelt one cannot pass as an edit without effect.
    void set(const char* label, const char* value) {
        for (const FlatProperty& row : properties())
            if (row.property->getLabel() == label) return row.property->setStringValue(value);
        ADD_FAILURE() << label;
    }
    /// Returns the labels of the visible properties. Disabled ones are in brackets.
    String labels() {
        settle();
        String all;
        for (const FlatProperty& row : properties())
            if (row.property->isVisible())
                all += String(row.property->isEnabled() ? "%0, " : "(%0), ").arg(row.property->getLabel());
        return all;
    }
};

TEST_F(ListPanels, TheDriversOfAGroupShareTheirFrequency) {
    open<LowSideDriverSetupPanel>(DISPLAY_JW6);
    const String common = "Name, Display Name, Input, Output Mode, ";
    EXPECT_EQ(labels(), common + "(Frequency), (Frequency Input), (Duty), Invert Output, ");
    // Selects "LSD 2", the second driver of its group, to show that an edit made there also
    // reaches the first.
    clickRow(1);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set("Output Mode", "Variable Duty / Fixed Frequency"); }));
    EXPECT_EQ(labels(), common + "Frequency, (Frequency Input), Duty, Invert Output, ");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set("Frequency", "500"); }));
    EXPECT_EQ(driver(0).item()->getValueTP<uint32_t>(VID_FREQUENCY), 500u);
    EXPECT_EQ(driver(1).item()->getValueTP<uint32_t>(VID_FREQUENCY), 500u);
    // The third driver is outside that group, so it gets no frequency.
    EXPECT_FALSE(driver(2).item()->hasValue(VID_FREQUENCY));

    // The fourth driver is in another group too, so the form of "LSD 2" stays as it was. The first
    // driver's mode, set next, does change it: the fixed frequency is disabled and its input
    // enabled.
    driver(3).setMode(OutputDriveMode::VariableFrequency);
    EXPECT_EQ(labels(), common + "Frequency, (Frequency Input), Duty, Invert Output, ");
    driver(0).setMode(OutputDriveMode::VariableDutyAndFrequency);
    EXPECT_EQ(labels(), common + "(Frequency), Frequency Input, Duty, Invert Output, ");

    // Gives the first driver a channel to name. Choosing a frequency input on "LSD 2" then has to
    // clear that reference as well as set 109 on both drivers, all in one undo step.
    edit([&] { driver(0).item()->setReference(RID_CHANNEL, channel("Paddle")->item()); });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set("Frequency Input", "Dial"); }));
    EXPECT_EQ(getReferenceName(*driver(0).item(), 109), "Dial");
    EXPECT_EQ(getReferenceName(*driver(1).item(), 109), "Dial");
    EXPECT_FALSE(driver(0).item()->hasReference(RID_CHANNEL));
    EXPECT_TRUE(isStep("Clear Low Side Driver 'LSD 2'", [&] { driver(1).setFrequencyInput(nullptr); }));

    EXPECT_TRUE(findIn<LowSideDriverSetupPanel>(*frame)->showNode(driver(3).item()));
    EXPECT_EQ(properties().front().property->getStringValue(), "LSD 4");
    // A channel is no row of this list, so there is nothing to show and the call returns false.
    EXPECT_FALSE(findIn<LowSideDriverSetupPanel>(*frame)->showNode(channel("Dial")->item()));

    edit([&] {
        // Both values are beyond their range: 70000 is read as 65535 and a duty of 300 as 100. The
        // frequency is written to the first driver but read through the second.
        driver(0).item()->insertValueT<uint32_t>(VID_FREQUENCY, 70000);
        driver(1).item()->insertValueT<uint16_t>(VID_DUTY, 300);
    });
    EXPECT_EQ(driver(1).frequency(), 65535);
    EXPECT_EQ(driver(1).duty(), 100);
}

TEST_F(ListPanels, ADriverTellsTheUnitsInWhichItTakesItsInput) {
    open<LowSideDriverSetupPanel>(DISPLAY_MVK4);
    const quor::units::UnitID kPa{"kPa", "pressure"}, psi{"psi", "pressure"};
    channel("Dial")->setSensorUnits(kPa);
    set("Input", "Dial");
    channel("Dial")->overrideDisplayUnits(psi);
    // Puts a conversion between the channel and the driver, which is what makes the "Input Units"
    // row appear. Clearing the input and choosing the same channel again drops the conversion, and
    // the row goes with it.
    edit([&] { convertInput(driver(0).item(), RID_INPUT, psi, kPa); });
    EXPECT_EQ(labels(), "Name, Display Name, Input, Input Units, Frequency Clock, (Frequency Input), ");
    EXPECT_EQ(properties()[3].property->getStringValue(), "kPa");
    set("Input", "");
    set("Input", "Dial");
    EXPECT_EQ(labels(), "Name, Display Name, Input, Frequency Clock, (Frequency Input), ");
}

TEST_F(ListPanels, SelectedDriversAreEditedTogetherAndTheListFollowsUndo) {
    auto* const panel = open<LowSideDriverSetupPanel>(DISPLAY_MVK4);
    EXPECT_EQ(labels(), "Name, Display Name, Input, Frequency Clock, (Frequency Input), ");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set("Display Name", "Fan"); }));
    settle();
    EXPECT_EQ(grid().model()->getText({0, 0}), "Fan");
    int announced = 0;
    // Connected just for the undo, so that the count leaves out signals from the edit before it.
    const auto connection = grid().model()->changed.connect([&] { ++announced; });
    undo();
    connection.disconnect();
    EXPECT_GT(announced, 0);
    EXPECT_EQ(grid().model()->getText({0, 0}), "LSD 1");

    // The first row is still selected, so this adds the third and skips the second. The clock
    // source therefore reads 8, 0, 8 afterwards.
    clickRow(2, wxMOD_CONTROL);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set("Frequency Clock", "Enable"); }));
    EXPECT_EQ(
        std::tuple(driver(0).frequencySource(), driver(1).frequencySource(), driver(2).frequencySource()),
        std::tuple(8, 0, 8));
    EXPECT_TRUE(labels().EndsWith(L", Frequency Input, "));
    EXPECT_TRUE(changesNothing(*setup, [&] {
        driver(0).setFrequencySource(7);
        press(WXK_DELETE);
    }));
    set("Frequency Clock", "Disabled");
    // Disabling takes the stored value away instead of writing a zero.
    EXPECT_FALSE(driver(0).item()->hasValue(VID_FREQUENCY_SOURCE));

    // This display has no such drivers. The open page must empty both its form and its grid when
    // it is handed the new setup.
    createSetup(DISPLAY_JW34);
    panel->setSetup(setup);
    EXPECT_EQ(labels(), "");
    EXPECT_EQ(grid().rowCount(), 0);
}

TEST_F(ListPanels, MonitoredChannelsAreAddedChangedAndRemoved) {
    auto* const panel = open<MonitorSetupPanel>(DISPLAY_WZN_700);
    auto& model = static_cast<MonitorChannelModel&>(table().model());
    // The number of rows at the start is also the index of the first row that gets added.
    const int last = model.rowCount();
    // Has to be prepared before add(), which opens the dialog and does not return until it is
    // closed.
    inNextDialog([this](wxDialog& dialog) {
        dynamic_cast<ChannelSelectionDialog&>(dialog).selectChannel(channel("Dial"));
        dynamic_cast<qwx::Dialog&>(dialog).accept();
    });
    table().editor().add();
    settle();
    EXPECT_EQ(history().getText({int(history().position()), 0}), "Add monitor channel");
    EXPECT_EQ(model.getText({last, 0}), "Dial");

    auto* const editor = findIn<ChannelPicker>(grid());
    ASSERT_TRUE(editor) << "the new row is being edited";
    EXPECT_TRUE(isStep("Set monitor channel", [&] { editor->setChannel(channel("Paddle")); }));
    EXPECT_EQ(model.items().back()->getString(VID_NAME), "Paddle");
    EXPECT_TRUE(isStep("Remove monitor channel", [&] { click(control("deleteButton")); }));

    EXPECT_TRUE(
        isStep("Add monitor channels", [&] { model.addChannels({channel("Paddle"), channel("Dial")}); }));
    // "Dial" is already in the list, so adding it again makes neither a second row nor an undo
    // step.
    EXPECT_TRUE(changesNothing(*setup, [&] { model.addChannels({channel("Dial")}); }));
    table().select({model.items()[last], model.items()[last + 1]});
    EXPECT_TRUE(isStep("Remove monitor channels", [&] { panel->deleteSelection(); }));
    EXPECT_EQ(model.rowCount(), last);
    undo();
    // The undo has brought two rows back. The count falls to its first value only if removing the
    // channel takes one row and setting a null channel takes the other.
    edit([&] { channel("Dial")->remove(); });
    MonitorChannelModel::setChannel(*model.items().back(), nullptr);
    EXPECT_EQ(model.rowCount(), last);
}

TEST_F(ListPanels, ADriverThatNamesAChannelKeepsItsSettings) {
    open<MonitorSetupPanel>(DISPLAY_JW6);
    const RCPtr<SetupItem> gauge = driver(0).item();
    EXPECT_FALSE(table().select({findMonitorGauge(*LapTimingSetup(*setup).collator())})) << "it is hidden";
    // A driver that names a channel also counts as a row of the monitor list.
    edit([&] { gauge->setReference(RID_CHANNEL, channel("Dial")->item()); });
    MonitorChannelModel::setChannel(*gauge, channel("Paddle")->item());
    // An ordinary row takes over the name of its channel, but a driver keeps its own.
    EXPECT_EQ(gauge->getString(VID_NAME), "LSD 1");
    ASSERT_TRUE(table().select({gauge}));
    EXPECT_TRUE(isStep("Remove monitor channel", [&] { table().deleteSelection(); }));
    // Removing the row clears just the channel reference. The driver itself stays in the setup.
    EXPECT_TRUE(gauge->isValid() && !gauge->hasReference(RID_CHANNEL));
}

} // namespace
