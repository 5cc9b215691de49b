/*
 * Types into number edits, sets them from code, and compares text, value and commits. The text can
 * be a shortened view of the value, so the tests look at both. A refused entry restores the last
 * value, and one outside the range goes to the nearest limit. Values also come from setValue(),
 * from a buddy and from a setting. enter() ends with Return, which commits even when the number
 * stays as it was.
 */
#include <cmath>

#include "framework/models/settings_properties.h"
#include "support/window_test.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/integer_edit.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/windows/panel.h"

namespace {

using quor::String;

class NumberEdits : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);

    void enter(qwx::TextEdit* edit, const char* text) {
        edit->SetSize(10, 10, 200, 34);
        // A test may lay several edits over one another at the same place; the one in use has to
        // be on top.
        edit->Raise();
        settle();
        edit->SetFocus();
        edit->SelectAll();
        type(text);
        press(WXK_RETURN);
    }
};

TEST_F(NumberEdits, KeepTheLastValueForWhatIsNoNumber) {
    auto* const whole = new qwx::IntEdit(panel, 12);
    std::vector<int64_t> values;
    whole->valueCommitted.connect(whole, [&](int64_t value) { values.push_back(value); });
    for (const char* const text : {"1.2.5", "7,5", "-x"}) {
        enter(whole, text);
        EXPECT_EQ(whole->text(), "12") << text;
    }
    enter(whole, "9007199254740993"); // needs more than 32 bits, and isn't exact as a double
    EXPECT_EQ(values, std::vector<int64_t>({12, 12, 12, 9007199254740993}));

    auto* const real = new qwx::DoubleEdit(panel, 3);
    real->setMinimum(-5);
    // The order counts: the four refused texts must leave the 99.5 of the first case. The comma is
    // a decimal sign in 99,5, but 12,000 is refused. The minimum of -5 stops -12.
    const std::pair<const char*, double> cases[] = {{"99,5", 99.5}, {"12,000", 99.5}, {"1/100", 99.5},
                                                    {"5k", 99.5},   {"2 bar", 99.5},  {"-3,75", -3.75},
                                                    {"-12", -5}};
    for (const auto& [text, value] : cases) {
        enter(real, text);
        EXPECT_EQ(real->value(), value) << text;
    }
}

TEST_F(NumberEdits, ShowTheirUnitBehindTheNumber) {
    auto* const edit = new qwx::DoubleEdit(panel, 1.5);
    auto* const box = new qwx::SpinBox(panel, 0, 100, 7);
    edit->SetSize(10, 10, 200, 34);
    box->SetSize(10, 60, 200, 34);
    for (wxWindow* const field : std::initializer_list<wxWindow*>{edit, box})
        qwx::setNumberKind(*field, [] { return quor::units::NumberKind{.unit = {"bar"}}; });
    settle();
    keepPicture(*panel, "number_with_unit");
    for (const qwx::TextEdit* const shown :
         std::initializer_list<qwx::TextEdit*>{edit, findIn<qwx::TextEdit>(*box)})
        EXPECT_EQ(shown->endText(), "bar");
}

TEST_F(NumberEdits, ShowNumbersInTheirBase) {
    // Negative numbers show a sign and their magnitude, not two's complement. The magnitude of
    // INT64_MIN doesn't fit into int64_t, so plain negation can't give it.
    const struct {
        int64_t value;
        int base;
        const char* text;
    } cases[] = {{255, 16, "FF"},
                 {-255, 16, "-FF"},
                 {5, 2, "101"},
                 {-8, 8, "-10"},
                 {INT64_MIN, 10, "-9223372036854775808"}};
    for (const auto& [value, base, text] : cases) {
        auto* edit = new qwx::IntEdit(panel, 0, base);
        edit->setValue(value);
        EXPECT_EQ(edit->text(), text);
        EXPECT_EQ(edit->value(), value);
    }
    auto* option = new qwx::UIntEditWithHexOption(panel, 255);
    auto* inner = dynamic_cast<qwx::UIntEdit*>(option->GetChildren().front());
    option->setHexDigits(4);
    option->setHex(true);
    EXPECT_EQ(inner->text(), "00FF");
    option->setHex(false);
    EXPECT_EQ(inner->text(), "255");
}

TEST_F(NumberEdits, AreDrivenByBuddies) {
    auto* whole = new qwx::UIntEdit(panel, 7);
    int commits = 0;
    whole->valueCommitted.connect(whole, [&] { ++commits; });
    // The fraction is cut off, not rounded, and the -5 below ends at the lower limit 0. Both
    // commit.
    whole->setBuddyValue(3.7);
    EXPECT_EQ(whole->text(), "3");
    whole->setBuddyValue(-5);
    EXPECT_EQ(whole->value(), 0u);
    EXPECT_EQ(commits, 2);
    EXPECT_EQ(whole->buddyTraits(), (qwx::BuddyTraits{0, 4294967295, 1}));

    auto* real = new qwx::DoubleEdit(panel, 3.7);
    real->valueCommitted.connect(real, [&] { ++commits; });
    // The edit holds 3.7 already, so nothing is committed.
    real->setBuddyValue(3.7);
    EXPECT_EQ(commits, 2);
    real->setBuddyValue(4.2);
    EXPECT_EQ(commits, 3);
    EXPECT_EQ(real->buddyTraits().step, 0.1);
    real->setDecimals(1);
    // Three rounding digits make the step 10^-3 = 0.001 and win over the one decimal.
    real->setRoundingDigits(3);
    EXPECT_EQ(real->buddyTraits().step, 0.001);
    real->traitsOverride = [] { return qwx::BuddyTraits{1, 2, 3}; };
    EXPECT_EQ(real->buddyTraits(), (qwx::BuddyTraits{1, 2, 3}));
}

TEST_F(NumberEdits, ShowFractionsAsTold) {
    auto* edit = new qwx::DoubleEdit(panel, 1.5);
    edit->setMaxDecimals(3);
    EXPECT_EQ(edit->text(), "1.5");
    edit->setDecimals(2);
    EXPECT_EQ(edit->text(), "1.50");
    // Lifts the fixed count of decimals, hence "0" and not "0.00" below.
    edit->setDecimals(-1);
    edit->setRoundingDigits(3);
    edit->setValue(-1.2345);
    EXPECT_EQ(edit->value(), -1.235);
    // Raises the value of -1.235 to 0 at once.
    edit->setMinimum(0);
    EXPECT_EQ(edit->text(), "0");
    edit->setAllowEmpty(true);
    edit->setText("");
    EXPECT_TRUE(std::isnan(edit->value()));
    edit->setValue(NAN);
    EXPECT_EQ(edit->text(), "");

    const auto setting = edit->valueSetting("gain");
    setting->setValue("2.5");
    EXPECT_EQ(edit->value(), 2.5);
    EXPECT_EQ(setting->getValue().toString(), "2.5");
}

TEST_F(NumberEdits, KeepTheDigitsThatTheTextHides) {
    auto* edit = new qwx::DoubleEdit(panel, 1234567.8);
    std::vector<double> values;
    edit->valueCommitted.connect(edit, [&](double value) { values.push_back(value); });
    // Types nothing, so Return commits the full 1234567.8 and not what the shown text would give.
    enter(edit, "");
    enter(edit, "7654321.25");
    EXPECT_EQ(edit->text(), "7.65432e+06");
    press(WXK_RETURN);
    edit->setMaximum(10);
    enter(edit, "12");
    EXPECT_EQ(edit->text(), "10");
    enter(edit, "1e");
    EXPECT_EQ(edit->text(), "10");
    // One commit for each of the five times Return is pressed; setMaximum() adds none.
    EXPECT_EQ(values, std::vector<double>({1234567.8, 7654321.25, 7654321.25, 10, 10}));
}

} // namespace
