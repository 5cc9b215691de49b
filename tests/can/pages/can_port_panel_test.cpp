/*
 * Drives a port panel with clicks and keys and compares three things: what the panel shows, what
 * the setup holds, and how many undo steps came about. The fixture gives each test a panel that
 * already shows a setup. Edits go from the widgets into the setup and come back to the widgets,
 * partly only after events have run, so the helpers settle before a test looks. The texts for bit
 * rates are checked without a panel.
 */
#include "can/pages/can_port_panel.h"

#include "can/can_setup.h"
#include "setup/model/can_port_items.h"
#include "support/modal_dialog_test.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/check_box.h"

using quor::CanId;

namespace {

class CanPortPanels : public ModalDialogTest, protected CanSetup {
  protected:
    // Showing a setup must not write to it. As this stands in the constructor, each test of the
    // fixture checks it again for its own panel.
    CanPortPanels() {
        EXPECT_TRUE(changesNothing(*setup, [&] {
            panel->setSetup(setup);
            settle();
        }));
    }

    // The last key ends the entry: Return does so within the field, Tab by leaving it.
    void retype(const wxWindow& edit, std::string_view text, int lastKey = WXK_RETURN) {
        typeOver(edit, text);
        press(lastKey);
        settle();
    }
    void clickBox(const wxWindow& box) {
        // Clicks near the left edge at half height, so the width of the label doesn't matter.
        click(box, wxPoint(8, box.GetSize().y / 2));
        settle();
    }
    /// Clicks a box and answers its question. The wait for the question begins only with the click: if it
    /// opened within the wait, it would get no answer.
    void clickAndAnswer(wxWindow& box, int answer) {
        const auto onClick = [&](wxCommandEvent& event) {
            // The handler bound last runs first, so the answer is ready before the event goes on
            // to the handlers bound earlier. Without Skip it would stop here.
            event.Skip();
            answerNextNativeDialog(answer);
        };
        box.Bind(wxEVT_CHECKBOX, onClick);
        clickBox(box);
        // The lambda refers to the parameter of this call, so it must be off the box before the
        // call returns.
        box.Unbind(wxEVT_CHECKBOX, onClick);
    }

    CanPortPanel* const panel = new CanPortPanel(frame);
};

} // namespace

// Case, outer spaces and a decimal comma are accepted, and a bare number counts as bit/s. A unit
// cut short, a sign and "nan" are refused. So is 5000 Mbit/s, since 5,000,000,000 is above
// 4,294,967,295, the most that 32 bits hold.
TEST(CanBitRateTexts, AreReadInAnyCase) {
    const std::pair<const char*, std::optional<uint32_t>> cases[] = {{"2 Mbit/s", 2000000},
                                                                     {" 4.1mbit/s ", 4100000},
                                                                     {"2.5 kbit/s", 2500},
                                                                     {"500000 bit/s", 500000},
                                                                     {"750000", 750000},
                                                                     {"", std::nullopt},
                                                                     {"2,5 MBit/s", 2500000},
                                                                     {"fast", std::nullopt},
                                                                     {"2 M", std::nullopt},
                                                                     {"-1", std::nullopt},
                                                                     {"5000 Mbit/s", std::nullopt},
                                                                     {"nan", std::nullopt}};
    for (const auto& [text, rate] : cases) EXPECT_EQ(parseBitRate(text), rate) << text;
}

TEST_F(CanPortPanels, ShowOnlyWhatThePortHas) {
    std::vector<int> chosen;
    panel->portChanged.connect([&](int index) { chosen.push_back(index); });
    EXPECT_TRUE(panel->portSelector->IsShown() && panel->dataBitRateSelector->IsShown() &&
                panel->xcpBox->IsShown());
    EXPECT_FALSE(panel->xcpTxEdit->IsEnabled());
    // Choosing a port isn't an edit. The index 7 is ignored: the label below still names the port
    // chosen before it, and portChanged reports just that one.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        panel->selectPort(modelCanPort);
        panel->selectPort(7);
        settle();
    }));
    EXPECT_EQ(panel->portLabel(), "Port 3 (Model IPC)");
    EXPECT_FALSE(panel->bitRateSelector->IsShown() || panel->terminationBox->IsShown() ||
                 panel->xcpBox->IsShown());

    const CanSetup plain(DISPLAY_JW24);
    EXPECT_TRUE(changesNothing(*setup, [&] { panel->setSetup(plain.setup); }));
    // The new setup brings the panel back to port 0 without portChanged, as the list of chosen
    // ports shows at the end.
    EXPECT_EQ(panel->portIndex(), 0);
    EXPECT_TRUE(panel->bitRateSelector->IsShown());
    EXPECT_FALSE(panel->portSelector->IsShown() || panel->dataBitRateSelector->IsShown());
    panel->setSetup(nullptr);
    EXPECT_EQ(chosen, std::vector{modelCanPort});
}

TEST_F(CanPortPanels, SetBitRatesAndFollowUndo) {
    const uint32_t before = port().bitRate();
    const quor::String shownBefore = panel->bitRateSelector->GetValue();
    panel->bitRateSelector->SetFocus();
    settle();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { press(WXK_DOWN); }));
    EXPECT_LT(port().bitRate(), before);
    history.undo();
    settle();
    EXPECT_EQ(panel->bitRateSelector->GetValue(), shownBefore);
    EXPECT_TRUE(history.canRedo());

    const wxWindow& text = *panel->dataBitRateSelector->GetTextCtrl();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { retype(text, "2.5 Mbit/s"); }));
    EXPECT_EQ(lastStep(), "Set data bit rate to 2.5 Mbit/s on Port 1");
    EXPECT_EQ(port().dataBitRate(), 2500000u);
    EXPECT_FALSE(panel->dataBitRateWarning->IsShown());
    // A text that is no rate leaves the setup alone, and the field goes back to the rate in force,
    // written as a plain number.
    EXPECT_TRUE(changesNothing(*setup, [&] { retype(text, "fast"); }));
    EXPECT_EQ(panel->dataBitRateSelector->GetValue(), L"2500000");
    // An unusual rate is still written. It only brings up the warning.
    retype(text, "90000", WXK_TAB);
    EXPECT_EQ(port().dataBitRate(), 90000u);
    EXPECT_TRUE(panel->dataBitRateWarning->IsShown());
    // The entry with the value 0 is the one that turns CAN-FD off, so there is no rate left to
    // warn of.
    panel->dataBitRateSelector->selectValue(0);
    settle();
    EXPECT_EQ(lastStep(), "Set data bit rate to Disable CAN-FD on Port 1");
    EXPECT_FALSE(panel->dataBitRateWarning->IsShown());
}

TEST_F(CanPortPanels, AskBeforeTheyTerminateAnObdiiPort) {
    edit([&] {
        port().setObdiiMode(true);
        port().setTerminationEnabled(false);
    });
    settle();
    // With No, the box has to lose the tick that the click gave it, or it would show something the
    // setup doesn't hold.
    EXPECT_TRUE(changesNothing(*setup, [&] { clickAndAnswer(*panel->terminationBox, GTK_RESPONSE_NO); }));
    EXPECT_FALSE(panel->terminationBox->GetValue());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { clickAndAnswer(*panel->terminationBox, GTK_RESPONSE_YES); }));
    EXPECT_EQ(lastStep(), "Set termination resistor = true on Port 1");
}

TEST_F(CanPortPanels, GiveXcpToOnePort) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { clickBox(*panel->xcpBox); }));
    settle();
    // Only this ID is typed, and it is read as hexadecimal. The other one, 0x7E8, has been there
    // since XCP was switched on.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { retype(*panel->xcpRxEdit->GetChildren().front(), "123"); }));
    EXPECT_EQ(port().xcpDeviceTxId(), CanId(0x7E8));
    EXPECT_EQ(port().xcpDeviceRxId(), CanId(0x123));

    panel->selectPort(1);
    settle();
    // The first port has XCP already, so the second gets a message instead, and its box goes back
    // to unticked.
    EXPECT_TRUE(changesNothing(*setup, [&] { clickAndAnswer(*panel->xcpBox, GTK_RESPONSE_OK); }));
    EXPECT_FALSE(panel->xcpBox->GetValue());
}
