/*
 * Drives the tabbed power unit panel through its controls and compares what is stored in the
 * setup. The tab bar picks the unit that one shared set of controls edits, so a test changes the
 * tab first and then finds its control by key and row. Units and outputs are counted from zero, so
 * tab 2 edits PDU3 and row 1 its Control2. Edits made through the controls are checked as undo
 * steps, and refused ones by an unchanged setup.
 */
#include "features/panels/pdu_tab.h"

#include "features/panels/panel_test.h"
#include "widgets/inputs/check_box.h"
#include "widgets/tabs/tab_bar.h"

namespace {

class PduTabs : public PanelTest {
  protected:
    PduModel pdu(uint8_t index) const { return {*setup, index}; }

    // Must stay above the tab bar member, which is searched for in this tab while the fixture is
    // constructed.
    PduTab* const tab = open<PduTab>(DISPLAY_KLX_JW7);
    qwx::TabBar& bar = *findIn<qwx::TabBar>(*tab);
};

TEST_F(PduTabs, AUnitIsControlledSetAndMoved) {
    const uint64_t first = treeHash(*setup);
    EXPECT_FALSE(control("canPort").IsEnabled() || control("currentLimit").IsEnabled());
    bar.setCurrentTab(2);
    EXPECT_EQ(textOf("canRx2Value"), "0x000A0615");
    EXPECT_TRUE(isStep("Changed PDU3 mode", [&] { tick("modeControl"); }));
    EXPECT_NE(bar.tabDescription(2).icon.source(), bar.tabDescription(0).icon.source());

    EXPECT_TRUE(isStep("Set PDU3.Control2 current limit", [&] { enter(control("currentLimit", 1), "200"); }));
    EXPECT_TRUE(
        isStep("Set PDU3.Control2 enable", [&] { control<qwx::ComboBox>("mode", 1).selectItem("Enabled"); }));
    EXPECT_TRUE(isStep("Set PDU3.Control2 control input", [&] { pick("input", "Dial", 1); }));
    EXPECT_TRUE(isStep("Set PDU3.Control2 retry count", [&] { tick(control("retry", 1)); }));
    EXPECT_TRUE(
        isStep("Changed PDU3 CAN Port", [&] { control<qwx::ComboBox>("canPort").selectItem("Port 2"); }));
    const PduOutput output = pdu(2).output(1);
    EXPECT_TRUE(output.isEnabled());
    // The typed 200 is capped at 102.3 instead of being refused.
    EXPECT_EQ(output.currentLimit(), 102.3);
    EXPECT_EQ(output.retryCount(), 3);
    // Ports are stored from zero, so "Port 2" becomes 1.
    EXPECT_EQ(pdu(2).canPort(), 1);

    EXPECT_TRUE(changesNothing(*setup, [&] { bar.setCurrentTab(0); }));
    EXPECT_TRUE(isOn("modeOff"));
    EXPECT_EQ(textOf("input", 1), "");
    // A current channel does not move the panel, but a control channel of PDU3 does: the input in
    // row 1 is empty on the first tab and reads "Dial" again afterwards.
    EXPECT_FALSE(tab->showNode(channel("PDU3.Current2")->item()));
    EXPECT_TRUE(tab->showNode(channel("PDU3.Control5")->item()));
    EXPECT_EQ(textOf("input", 1), "Dial");

    EXPECT_TRUE(isStep("Changed PDU3 mode", [&] { tick("modeMonitor"); }));
    EXPECT_TRUE(control("canPort").IsEnabled() && !control("canTxLimitValue").IsEnabled() &&
                !control("input").IsEnabled());
    // One undo for each of the seven steps above, the return to monitor mode included, must
    // restore the first hash.
    for (int step = 0; step < 7; ++step) undo();
    EXPECT_EQ(treeHash(*setup), first);
    EXPECT_TRUE(isOn("modeOff"));
    EXPECT_EQ(bar.tabDescription(2).icon.source(), bar.tabDescription(0).icon.source());
}

TEST_F(PduTabs, ALimitThatIsBeingTypedGoesToItsOwnUnit) {
    pdu(0).setModeControl();
    pdu(1).setModeControl();
    settle();
    typeOver(*findIn<qwx::TextEdit>(control("currentLimit")), "7.5");
    // The tab changes while 7.5 is still uncommitted, so the value has to be stored for the unit
    // being left, not for the one whose tab opens.
    bar.setCurrentTab(1);
    click(control("modeDivider"));
    EXPECT_EQ(pdu(0).output(0).currentLimit(), 7.5);
    EXPECT_EQ(pdu(1).output(0).currentLimit(), 0);
}

TEST_F(PduTabs, WhatIsRefusedIsToldAndTakenBack) {
    // Takes a name that control mode needs for its own channel, so the switch has to fail as a
    // whole.
    opened.back()->add(ChannelKind::Scalar, "PDU1.Control3");
    confirmNextMessage(told);
    EXPECT_TRUE(changesNothing(*setup, [&] { choose("modeControl"); }));
    EXPECT_NE(told.find("PDU Control Channel called PDU1.Control3 already exists"), std::string::npos)
        << told;
    EXPECT_TRUE(isOn("modeOff"));

    bar.setCurrentTab(1);
    pdu(1).setModeControl();
    // Without its control channel the output cannot take an input, although the unit is still in
    // control mode.
    edit([&] { channel("PDU2.Control1")->remove(); });
    confirmNextMessage(told);
    EXPECT_TRUE(changesNothing(*setup, [&] { pick("input", "Dial"); }));
    EXPECT_NE(told.find("Cannot set input: PDU configuration is invalid"), std::string::npos) << told;
    EXPECT_EQ(textOf("input"), "");
}

} // namespace
