/*
 * Drives the channel list panel through its search field, buttons, check box, keys and menu, and
 * compares the rows and the selected channels. The list is sorted by name, while the fixture adds
 * its channels in another order, so row numbers here are those of the list. Most tests ask which
 * channel is selected after rows come, go or move. The rule is that the selection belongs to
 * channels and not to rows, and that undo leaves it alone.
 */
#include "setup/pickers/channel_list_panel.h"

#include <gmock/gmock.h>

#include "setup/channels/channel_setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/pickers/channel_list_proxy.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/text_edit.h"

using quor::String;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

template <class Window>
std::vector<Window*> childrenOf(const wxWindow& parent) {
    std::vector<Window*> found;
    for (wxWindow* const child : parent.GetChildren())
        if (auto* const window = dynamic_cast<Window*>(child)) found.push_back(window);
    return found;
}

class ChannelListPanels : public WindowTest, protected ChannelSetup {
  protected:
    ChannelListPanels() {
        panel->setSetup(setup);
        settle();
    }

    std::vector<String> shown() const {
        std::vector<String> names;
        for (int row = 0; row < grid.rowCount(); ++row) names.push_back(grid.cellText(row, 0));
        return names;
    }
    // Buttons are found by their position among the panel's direct children: 1 adds and 2 removes.
    // A button inserted before them shifts both numbers.
    void pressButton(size_t number) { childrenOf<qwx::Button>(*panel).at(number)->press(); }
    void addOne() { pressButton(1); }
    void removeSelected() { pressButton(2); }

    UnifiedChannel& rpm = add(ChannelKind::Scalar, "RPM");
    UnifiedChannel& wheel = add(ChannelKind::Scalar, "Wheel Speed");
    UnifiedChannel& gear = add(ChannelKind::Scalar, "Gear");
    // Must stay above grid, which is initialised from it. The frame is the parent and destroys the
    // panel.
    ChannelListPanel* const panel = new ChannelListPanel(frame);
    qwx::AbstractModelGrid& grid = panel->channelGrid();
};

TEST_F(ChannelListPanels, SearchNamesAndNotUnits) {
    keepPicture(*panel, "channel_list");
    EXPECT_THAT(shown(), ElementsAre("Gear", "RPM", "Wheel Speed"));
    gear.overrideDisplayUnits(quor::units::UnitID::fromText("Speed.km/h"));
    qwx::TextEdit& search = *childrenOf<qwx::TextEdit>(*panel).at(0);
    // A semicolon separates alternatives, blanks around them are ignored and so is case: "rpm"
    // finds RPM, "eed" finds Wheel Speed, and Gear matches neither.
    search.setText(" rpm;eed ");
    EXPECT_THAT(shown(), ElementsAre("RPM", "Wheel Speed"));
    search.setText("km");
    EXPECT_THAT(shown(), IsEmpty());

    // The search still hides the channel, so showing it has to lift the search, which brings back
    // all three rows.
    EXPECT_TRUE(panel->showItem(*wheel.item()));
    EXPECT_EQ(panel->selectedChannel(), &wheel);
    EXPECT_EQ(grid.rowCount(), 3);
}

TEST_F(ChannelListPanels, TellNamesThatAreCutOff) {
    frame->SetClientSize(80, 300);
    settle();
    // At this width "RPM" still fits and has no tooltip, while "Wheel Speed" is cut off and gets
    // its full name.
    EXPECT_EQ(grid.cellToolTip(1, 0), "");
    EXPECT_EQ(grid.cellToolTip(2, 0), "Wheel Speed");
    keepPicture(*panel, "channel_list_narrow");
}

TEST_F(ChannelListPanels, TakeWhatIsTypedNextAsTheNameOfWhatWasAdded) {
    // The click leaves the new row in editing, so the typed text replaces the default name without
    // another click or key.
    click(*childrenOf<qwx::Button>(*panel).at(1));
    type("Oil Temp 2");
    press(WXK_RETURN);
    EXPECT_THAT(shown(), ElementsAre("Gear", "Oil Temp 2", "RPM", "Wheel Speed"));
}

TEST_F(ChannelListPanels, SelectWhatIsAddedAndTheNextOfWhatIsRemoved) {
    addOne();
    ASSERT_TRUE(panel->selectedChannel());
    EXPECT_EQ(panel->selectedChannel()->name(), "Channel 1");
    // "Channel 1" sorts first, so the row after it is Gear. Wheel Speed below is the last row and
    // has no successor, so there the selection falls back to RPM.
    removeSelected();
    EXPECT_EQ(panel->selectedChannel(), &gear);
    panel->selectChannels({&wheel});
    removeSelected();
    EXPECT_EQ(panel->selectedChannel(), &rpm);
    history.undo();
    EXPECT_EQ(panel->selectedChannel(), &rpm) << "undo selects nothing";
    history.redo();
    panel->selectChannels({&rpm, &gear});
    // The Delete key goes to the focused window, which has to be the grid's viewport for it to act
    // on rows.
    grid.viewport().SetFocus();
    press(WXK_DELETE);
    EXPECT_THAT(shown(), IsEmpty());
    EXPECT_THAT(panel->selectedChannels(), IsEmpty());
    settle();
    keepPicture(*panel, "channel_list_empty");
}

TEST_F(ChannelListPanels, RenameAndRemoveTheSelectedChannelWhereOthersAreNotListed) {
    const auto early = add(ChannelKind::Logic, "Early").item();
    const auto late = add(ChannelKind::Logic, "Late").item();
    const int count = channels.rowCount();
    ChannelListProxy proxy("Logic Channels");
    // Deletes the fixture's panel together with its grid, so neither panel nor grid may be used in
    // the rest of this test.
    panel->Destroy();
    auto* const logic = new ChannelListPanel(frame, ChannelFlag::Alarm, ChannelKind::Logic);
    logic->setSetup(setup);
    settle();

    // Runs once with a proxy and once without. The cast gives both entries one type, as the loop
    // could not deduce it from a bare nullptr. The name grows from "Late" to "Later" and then
    // "Laterr", always in row 1 of the list, although the setup also holds the three scalar
    // channels.
    for (ChannelListProxy* const columns : {&proxy, static_cast<ChannelListProxy*>(nullptr)}) {
        logic->setProxy(columns);
        ASSERT_TRUE(logic->showItem(*late));
        const String name = late->getString(VID_NAME);
        auto* const edit = dynamic_cast<qwx::TextEdit*>(logic->channelGrid().editCell(1, 0, true));
        ASSERT_TRUE(edit);
        EXPECT_EQ(edit->text(), name);
        settle();
        edit->SetInsertionPointEnd();
        type("r");
        press(WXK_RETURN);
        settle();
        EXPECT_EQ(late->getString(VID_NAME), name + "r");
        EXPECT_FALSE(logic->channelGrid().openEditor());
    }

    childrenOf<qwx::Button>(*logic).at(2)->press();
    EXPECT_FALSE(late->isValid());
    EXPECT_TRUE(early->isValid());
    EXPECT_EQ(channels.rowCount(), count - 1);
}

TEST_F(ChannelListPanels, KeepTheSelectedChannelInSight) {
    // Adding 100 gives each number three digits, so sorting by name is the same as sorting by
    // number.
    const auto nameOf = [](int number) { return "Lap " + std::to_string(100 + number); };
    for (int number = 80; number > 0; --number) // the setup's order differs from that of the list
        add(ChannelKind::Scalar, nameOf(number).c_str());
    // Also checks on each call that the selected row is scrolled into view, which matters with
    // more than 80 rows.
    const auto selectedName = [&] {
        EXPECT_TRUE(grid.isSelectionVisible());
        return panel->selectedChannel() ? panel->selectedChannel()->name() : String();
    };
    panel->selectChannels({channels.findByName(nameOf(40))});
    removeSelected();
    EXPECT_EQ(selectedName(), nameOf(41));
    settle();
    EXPECT_EQ(selectedName(), nameOf(41));
    qwx::TextEdit& search = *childrenOf<qwx::TextEdit>(*panel).at(0);
    search.setText("RPM");
    search.setText("");
    EXPECT_EQ(selectedName(), nameOf(41));

    addOne();
    settle();
    press(WXK_RETURN);
    // The new names sort last and then first, so the row jumps across the whole list and the view
    // has to follow it.
    for (const char* const name : {"Zulu", "Abc"}) {
        panel->selectedChannel()->rename(name);
        settle();
        EXPECT_EQ(selectedName(), name);
    }

    std::vector<UnifiedChannel*> many;
    // Stops at 38, so that 39 is the first row left after the removal. Undo then puts 38 rows
    // above it, and it must stay selected and in sight.
    for (int number = 1; number < 39; ++number) many.push_back(channels.findByName(nameOf(number)));
    panel->selectChannels(many);
    removeSelected();
    EXPECT_EQ(selectedName(), nameOf(39));
    history.undo();
    settle();
    EXPECT_EQ(selectedName(), nameOf(39)) << "undo selects nothing";
}

TEST_F(ChannelListPanels, ActOnNoChannelThatTheSearchHides) {
    qwx::TextEdit& search = *childrenOf<qwx::TextEdit>(*panel).at(0);
    std::vector<UnifiedChannel*> told;
    panel->selectionChanged.connect(panel, [&] { told = panel->selectedChannels(); });
    panel->selectChannels({&rpm, &wheel, &gear});
    // RPM has no "e" and drops out. The others are reported in the order in which they were
    // selected, not in that of the list.
    search.setText("e");
    EXPECT_THAT(told, ElementsAre(&wheel, &gear)) << "the page edits what is seen";
    search.setText("nothing");
    EXPECT_THAT(told, IsEmpty());
    // Gear was selected before the searches and counts again as soon as it is visible. Only Gear
    // is removed; the hidden RPM and Wheel Speed survive, although they were selected too.
    search.setText("gear");
    removeSelected();
    search.setText("");
    EXPECT_THAT(shown(), ElementsAre("RPM", "Wheel Speed"));

    panel->selectChannels({&rpm});
    search.setText("wheel");
    EXPECT_EQ(panel->selectedChannel(), &rpm) << "its page stays open";
    // The hidden channel is still reported as selected, so the button must be disabled separately
    // to keep it from being removed unseen.
    EXPECT_FALSE(childrenOf<qwx::Button>(*panel).at(2)->IsEnabled());
    // The connected lambda writes to the local variable told, which is gone before the panel is.
    panel->selectionChanged.disconnect(panel);
}

TEST_F(ChannelListPanels, RenameNoPredefinedChannel) {
    {
        const SetupUndoScope scope(*setup, "Predefine");
        gear.item()->insertValueT<uint8_t>(VID_PREDEFINED, 1);
    }
    // Predefined channels are hidden until this box is checked; without the click Gear would have
    // no row to try.
    click(*childrenOf<qwx::CheckBox>(*panel).at(0));
    ASSERT_THAT(shown(), ElementsAre("Gear", "RPM", "Wheel Speed"));
    EXPECT_FALSE(grid.editCell(0, 0, true));
    EXPECT_TRUE(grid.editCell(1, 0, true));
}

TEST_F(ChannelListPanels, KeepTheSelectedChannelsWhenRowsChange) {
    const auto battery = add(ChannelKind::Scalar, "Battery").item();
    {
        const SetupUndoScope scope(*setup, "Predefine");
        battery->insertValueT<uint8_t>(VID_PREDEFINED, 1);
    }
    EXPECT_EQ(grid.rowCount(), 3);
    panel->selectChannels({&gear, &wheel});
    auto& predefined = *childrenOf<qwx::CheckBox>(*panel).at(0);
    // Battery sorts first, so showing it moves the other rows down by one. A selection kept by row
    // number would now hold the wrong channels.
    click(predefined);
    EXPECT_EQ(grid.rowCount(), 4);
    EXPECT_THAT(panel->selectedChannels(), ElementsAre(&gear, &wheel));
    click(predefined);
    EXPECT_EQ(grid.rowCount(), 3);

    std::vector<UnifiedChannel*> told;
    panel->selectionChanged.connect(panel, [&] { told = panel->selectedChannels(); });
    // told starts empty, so this also proves that the signal is sent when an unselected channel
    // goes, with the selection unchanged.
    rpm.remove();
    EXPECT_THAT(told, ElementsAre(&gear, &wheel));
    history.undo();
    EXPECT_THAT(told, ElementsAre(&gear, &wheel)) << "nobody had selected it";
    wheel.remove();
    EXPECT_THAT(told, ElementsAre(&gear));

    panel->setSetup(nullptr);
    EXPECT_THAT(told, IsEmpty());
    EXPECT_FALSE(childrenOf<qwx::Button>(*panel).at(1)->IsEnabled());
}

TEST_F(ChannelListPanels, CopyNamesInTheOrderOfTheirSelection) {
    panel->selectChannels({&wheel, &gear});
    // The right click returns only after the menu has closed. The keys are therefore queued when
    // it opens, and they choose its first entry.
    panel->Bind(wxEVT_MENU_OPEN, [this](wxMenuEvent&) {
        panel->CallAfter([this] {
            for (const int key : {WXK_DOWN, WXK_RETURN}) press(key);
        });
    });
    // The first cell is Gear, which is part of the selection, so the right click on it keeps both
    // channels selected.
    const wxRect firstCell = grid.cellClientRect(0, 0);
    click(grid.viewport(), firstCell.GetPosition() + wxPoint(5, 5), wxMOUSE_BTN_RIGHT);
    EXPECT_TRUE(runUntil([] { return qwx::clipboardText() == String("Wheel Speed\nGear\n"); }));
}

TEST_F(ChannelListPanels, HaveTheColumnsOfTheirPage) {
    ChannelListProxy proxy("Timer Channel");
    ChannelListProxy::Column length;
    length.text = "Length";
    length.columnId = 1;
    length.roleGetters[quor::ValueRole::Value] = [](const UnifiedChannel* channel) {
        return quor::Variant(int(channel->name().length()));
    };
    proxy.setFurtherColumns({length});
    panel->setProxy(&proxy);
    EXPECT_EQ(proxy.getHeaderText(0), "Timer Channel");
    EXPECT_THAT(shown(), ElementsAre("Gear", "RPM", "Wheel Speed"));
    // Row 1 is RPM, and the getter of the added column returns the length of its name, 3.
    EXPECT_EQ(grid.cellText(1, 1), "3");
    gear.remove();
    EXPECT_THAT(shown(), ElementsAre("RPM", "Wheel Speed"));
    EXPECT_TRUE(panel->showItem(*rpm.item()));
    EXPECT_EQ(panel->selectedChannel(), &rpm);

    // Taking the proxy away leaves the single name column and keeps the selection. It also
    // detaches the local proxy from the panel, which outlives it.
    panel->setProxy(nullptr);
    EXPECT_EQ(grid.columnCount(), 1);
    EXPECT_EQ(panel->selectedChannel(), &rpm);
}

} // namespace
