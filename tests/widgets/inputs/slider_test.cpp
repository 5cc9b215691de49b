/*
 * Checks which values and positions a slider tells, and who gets the wheel. Both signals write
 * into one list, value first, so a change shows as a pair. The numbers fit a range of 0 to 200
 * with a start at 100: one step right gives 101 and 101 / 200 = 0.505.
 */
#include "widgets/inputs/slider.h"

#include <wx/sizer.h>

#include "support/window_test.h"
#include "widgets/layout/scrolled_window.h"
#include "widgets/windows/panel.h"

namespace {

class Sliders : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    qwx::Slider* const slider = new qwx::Slider(panel);
    std::vector<double> told;

    Sliders() {
        slider->SetSize(20, 20, 400, 40);
        settle();
        slider->valueChanged.connect(panel, [this](int value) { told.push_back(value); });
        slider->positionChanged.connect(panel, [this](double position) { told.push_back(position); });
    }
    std::vector<double> takeTold() { return std::exchange(told, {}); }
};

using Values = std::vector<double>;

TEST_F(Sliders, TellValueAndPosition) {
    slider->SetFocus();
    press(WXK_RIGHT);
    EXPECT_EQ((Values{101, 0.505}), takeTold());
    slider->setValue(300);
    // The 300 was cut to 200 already, so this tells nothing.
    slider->setValue(200);
    EXPECT_EQ((Values{200, 1}), takeTold());
    // 0.999 * 200 = 199.8 is cut down to 199. setPosition() tells no signal.
    slider->setPosition(0.999);
    EXPECT_EQ(199, slider->GetValue());
    slider->setPosition(-1);
    EXPECT_EQ(0, slider->position());
    EXPECT_EQ(Values(), takeTold());
    // An empty range has no width to divide by; the position is 0 then.
    slider->SetRange(5, 5);
    EXPECT_EQ(0, slider->position());
}

TEST_F(Sliders, LeaveTheWheelToTheirFormWithoutTheFocus) {
    auto* const form = new qwx::ScrolledWindow(panel, wxVSCROLL);
    auto* const column = new wxBoxSizer(wxVERTICAL);
    form->SetSize(0, 100, 400, 300);
    slider->Reparent(form);
    column->Add(slider);
    // Makes the column higher than the form, so that there is something to scroll.
    column->AddSpacer(2000);
    form->SetSizer(column);
    form->SetScrollRate(0, 10);
    form->FitInside();
    settle();
    turnWheel(*slider, -1);
    EXPECT_EQ(Values(), takeTold());
    EXPECT_GT(form->GetViewStart().y, 0);
    form->Scroll(0, 0);
    slider->SetFocus();
    settle();
    turnWheel(*slider, 1);
    EXPECT_FALSE(takeTold().empty());
    EXPECT_EQ(0, form->GetViewStart().y);
}

} // namespace
