/*
 * Types, clicks and steps in spin boxes for whole numbers, fractions and a custom delegate, and
 * checks value, text and signals. listenTo() records "changed" for a new value and "entered" for
 * Return, so an entry that changes the value gives both, in that order. Typed text counts once
 * Return or a click on an arrow takes it, not with each key.
 */
#include "widgets/inputs/spin_box.h"

#include <cmath>

#include "framework/base/numbers.h"
#include "support/window_test.h"
#include "widgets/inputs/drag_value_controller.h"
#include "widgets/inputs/text_edit.h"

namespace {

using quor::String;

class SpinBoxes : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    std::vector<String> signals;

    template <class Box>
    Box* listenTo(Box* box) {
        box->valueChanged.connect(box, [this](const auto& value) {
            signals.push_back("changed " + quor::Variant(value).toString());
        });
        box->entered.connect(box, [this](const auto& value) {
            signals.push_back("entered " + quor::Variant(value).toString());
        });
        box->SetSize(10, 10, 200, 34);
        box->Raise();
        settle();
        return box;
    }
    static qwx::TextEdit* edit(const wxWindow* box) {
        // Relies on the text edit being the first child; the cast doesn't check it.
        return static_cast<qwx::TextEdit*>(box->GetChildren().front());
    }
    std::vector<String> takeSignals() { return std::exchange(signals, {}); }
};

using Signals = std::vector<String>;

TEST_F(SpinBoxes, TakeTypedNumbersAndSteps) {
    auto* const box = listenTo(new qwx::SpinBox(panel, 0, 10, 5));
    std::vector<int> steps;
    box->stepped.connect(box, [&](int direction) { steps.push_back(direction); });
    edit(box)->SetFocus();
    typeOver("12");
    press(WXK_RETURN);
    EXPECT_EQ((Signals{"changed 10", "entered 10"}), takeSignals());
    EXPECT_EQ("10", edit(box)->text());

    edit(box)->SetFocus();
    // At the maximum of 10 the value stays and no change is told, but the step is.
    press(WXK_UP);
    press(WXK_DOWN);
    EXPECT_EQ((Signals{"changed 9"}), takeSignals());
    EXPECT_EQ((std::vector<int>{1, -1}), steps);
    typeOver("3");
    // Takes the typed 3 first and steps from there to 4.
    click(*box, {box->GetSize().x - 6, 6}); // the upper arrow
    EXPECT_EQ((Signals{"changed 3", "changed 4"}), takeSignals());
    EXPECT_TRUE(edit(box)->HasFocus());

    typeOver("-");
    // A lone sign is no number, so the 4 returns; entered is told all the same.
    press(WXK_RETURN);
    EXPECT_EQ((Signals{"entered 4"}), takeSignals());
    EXPECT_EQ("4", edit(box)->text());
}

TEST_F(SpinBoxes, CountWhileTheMouseHoldsAnArrow) {
    auto* const box = listenTo(new qwx::SpinBox(panel, 0, 1000, 5));
    std::string changes;
    // These signals belong to the class, not to one box. The pair comes once for the whole hold,
    // not once per step.
    qwx::DragValueController::dragStarted().connect(panel, [&] { changes += "("; });
    qwx::DragValueController::dragFinished().connect(panel, [&] { changes += ")"; });
    const wxPoint upperArrow(box->GetSize().x - 6, 6);
    holdMouse(*box, upperArrow, upperArrow + wxPoint(1, 0));
    EXPECT_TRUE(runUntil([&] { return box->value() > 8; }));
    releaseMouse();
    // How far it counts depends on time, so the next click is compared with the value after the
    // release.
    const int64_t reached = box->value();
    EXPECT_EQ(changes, "()");
    click(*box, upperArrow);
    EXPECT_EQ(box->value(), reached + 1);
}

TEST_F(SpinBoxes, StayAtTheEndsOfTheirType) {
    auto* const box = listenTo(new qwx::SpinBox(panel, INT64_MIN, INT64_MAX, INT64_MAX));
    edit(box)->SetFocus();
    press(WXK_UP);
    EXPECT_EQ(INT64_MAX, box->value());
    // -1e30 lies far outside int64_t, where a plain conversion is undefined, so it has to be
    // limited first.
    box->setBuddyValue(-1e30);
    EXPECT_EQ(INT64_MIN, box->value());
    // A minimum above the maximum means no range, so -7 is taken.
    auto* const withoutRange = new qwx::SpinBox(panel, 1, 0, 0);
    withoutRange->setValue(-7);
    EXPECT_EQ(-7, withoutRange->value());
}

TEST_F(SpinBoxes, StepToPowersOfTen) {
    // The results fit the exponent cut towards zero, plus or minus one: log10(0.05) is about -1.3
    // and gives -1, so up is 10^0 = 1 and down is 10^-2 = 0.01. From 0 or less, both ways lead to
    // 1.
    const struct {
        double value, up, down;
    } cases[] = {{0, 1, 1}, {-5, 1, 1}, {0.05, 1, 0.01}, {0.5, 10, 0.1}, {5, 10, 0.1}, {10, 100, 1}};
    auto* const box = listenTo(new qwx::SpinBoxDouble(panel, -1000, 1000, 0, 0.5));
    edit(box)->SetFocus();
    press(WXK_UP);
    EXPECT_EQ(0.5, box->value());
    box->logarithmicSteps = true;
    for (const auto& [value, up, down] : cases) {
        box->setValue(value);
        press(WXK_UP);
        EXPECT_DOUBLE_EQ(up, box->value()) << value;
        box->setValue(value);
        press(WXK_DOWN);
        EXPECT_DOUBLE_EQ(down, box->value()) << value;
    }
}

TEST_F(SpinBoxes, KeepDigitsThatTheyDoNotShow) {
    auto* const box = listenTo(new qwx::SpinBoxDouble(panel, 0, 1e9, 1234567.8, 1));
    edit(box)->SetFocus();
    // Nothing was typed, so the value isn't read back from the text.
    press(WXK_RETURN);
    EXPECT_EQ(1234567.8, box->value());
}

/// A value that is "Off" or a number from 0.
class Multiplexor final : public qwx::SpinBoxDelegate {
  public:
    String text() const override { return mode < 0 ? String("Off") : quor::toString(mode); }
    bool parse(const String& text) override {
        const auto number = text == "Off" ? std::optional(-1) : quor::stringToInt(text);
        // A text that is no number leaves the mode as it was, and the box shows its text again.
        if (number) mode = *number;
        return number.has_value();
    }
    // At "Off" a step down stays at -1; setValue() then returns false, and no change is told.
    bool step(int direction) override { return setValue(std::max(mode + direction, -1)); }
    quor::Variant value() const override { return mode; }
    bool setValue(const quor::Variant& value) override {
        return std::exchange(mode, value.toInt()) != value.toInt();
    }

  private:
    int mode = -1;
};

TEST_F(SpinBoxes, ShowWhatTheirDelegateSays) {
    auto* const box = listenTo(new qwx::SpinBoxGeneric(panel, std::make_unique<Multiplexor>()));
    edit(box)->SetFocus();
    press(WXK_DOWN);
    press(WXK_UP);
    EXPECT_EQ("0", edit(box)->text());
    typeOver("x");
    press(WXK_RETURN);
    EXPECT_EQ("0", edit(box)->text());
    EXPECT_EQ((Signals{"changed 0", "entered 0"}), takeSignals());
}

} // namespace
