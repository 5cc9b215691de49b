/*
 * Records what a toggle button tells in one string, so that both the kind and the order of its
 * messages can be compared. V stands for valueChanged, T for toggled and E for the wxWidgets
 * event, in lower case when the button goes off.
 */
#include "widgets/buttons/toggle_button.h"

#include <wx/tglbtn.h>

#include "support/window_test.h"
#include "widgets/windows/panel.h"

namespace {

class ToggleButtons : public WindowTest {
  protected:
    qwx::ToggleButton* const button = new qwx::ToggleButton(new qwx::Panel(frame), {}, "Edit Shared");
    std::string told;

    void SetUp() override {
        button->valueChanged.connect(button, [this](bool value) { told += value ? "V" : "v"; });
        button->toggled.connect(button, [this](bool value) { told += value ? "T" : "t"; });
        button->Bind(wxEVT_TOGGLEBUTTON,
                     [this](wxCommandEvent& event) { told += event.IsChecked() ? "E" : "e"; });
        settle();
    }
};

TEST_F(ToggleButtons, TellAClickAndOtherChanges) {
    click(*button);
    // Taking the record out with std::exchange empties it, so the next expectation sees new
    // messages only.
    EXPECT_EQ(std::exchange(told, {}), "VET");
    doubleClick(*button);
    EXPECT_EQ(std::exchange(told, {}), "vetVET");
    button->SetValue(true);
    // The button is already on after the double click, so setting the same value is no change.
    EXPECT_EQ(told, "");
    button->SetValue(false);
    EXPECT_EQ(std::exchange(told, {}), "v");

    wxCommandEvent event(wxEVT_TOGGLEBUTTON, button->GetId());
    event.SetInt(1);
    // A command sent by the program changes the value and sends the event, but toggled stays
    // silent, as it does for SetValue().
    button->Command(event);
    EXPECT_EQ(told, "VE");
    EXPECT_TRUE(button->GetValue());
}

TEST_F(ToggleButtons, TakeTheirValueFromTheProgramsState) {
    button->Bind(wxEVT_UPDATE_UI, [](wxUpdateUIEvent& event) { event.Check(true); });
    button->Hide();
    button->UpdateWindowUI();
    EXPECT_EQ(told, "");
    // The same handler takes effect once the button is visible, whereas the hidden button kept its
    // value.
    button->Show();
    button->UpdateWindowUI();
    EXPECT_EQ(told, "V");
}

} // namespace
