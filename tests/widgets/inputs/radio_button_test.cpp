/*
 * Checks that a radio button tells a click by other signals than a change by the program: clicked
 * and toggled for the one, valueChanged for the other.
 */
#include "widgets/inputs/radio_button.h"

#include "support/window_test.h"
#include "widgets/windows/panel.h"

namespace {

class RadioButtons : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    qwx::RadioButton* const first = new qwx::RadioButton(panel, "Beacon", wxRB_GROUP);
    qwx::RadioButton* const second = new qwx::RadioButton(panel, "GPS");
    std::vector<std::string> told;
};

TEST_F(RadioButtons, TellClicksFromTheProgramsChanges) {
    first->SetSize(10, 10, 100, 30);
    second->SetSize(10, 50, 100, 30);
    settle();
    second->clicked.connect(panel, [this] { told.push_back("clicked"); });
    second->toggled.connect(panel, [this](bool value) { told.push_back(value ? "on" : "off"); });
    second->valueChanged.connect(panel, [this](bool value) { told.push_back(value ? "set" : "reset"); });
    click(*second, {10, 15});
    EXPECT_EQ((std::vector<std::string>{"clicked", "on"}), std::exchange(told, {}));
    EXPECT_FALSE(first->GetValue());
    // Turns second off through their group, and second tells nothing of it: the list at the end
    // holds no "reset" or "off".
    first->SetValue(true);
    EXPECT_FALSE(second->GetValue());
    second->SetValue(true);
    // Changes nothing, so it isn't told.
    second->SetValue(true);
    EXPECT_EQ((std::vector<std::string>{"set"}), told);
}

} // namespace
