#include <cfloat>
#include <clocale>
#include <cmath>

#include "framework/base/string_list.h"
#include "framework/models/settings_properties.h"
#include "support/window_test.h"
#include "widgets/buttons/label.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/integer_edit.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/unread_text.h"

namespace {

using quor::String;
using quor::StringList;

class NumberEdits : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);

    void enter(qwx::TextEdit* edit, const char* text) {
        edit->SetSize(10, 10, 200, 34);
        edit->Raise();
        settle();
        edit->SetFocus();
        edit->SelectAll();
        type(text);
        press(WXK_RETURN);
    }
};

TEST_F(NumberEdits, TakeBackKeysThatMakeNoNumber) {
    auto* edit = new qwx::IntEdit(panel, 12);
    std::vector<int64_t> values;
    edit->valueCommitted.connect(edit, [&](int64_t value) { values.push_back(value); });
    enter(edit, "1.2.5");
    EXPECT_EQ(edit->text(), "12") << "never 125";
    enter(edit, "7,5");
    EXPECT_EQ(edit->text(), "8");
    enter(edit, "-x");
    EXPECT_EQ(edit->text(), "8");
    enter(edit, "9007199254740993"); // more than 32 bits, and no double
    EXPECT_EQ(edit->value(), 9007199254740993);
    EXPECT_EQ(values, std::vector<int64_t>({12, 8, 8, 9007199254740993}));
}

TEST_F(NumberEdits, TakeACommaForThePoint) {
    auto* edit = new qwx::DoubleEdit(panel, 12);
    const struct {
        const char* typed;
        double value;
    } cases[] = {
        {"1,5", 1.5}, {",25", 0.25}, {"-3,75", -3.75}, {"1,250,000", 1250000}, {"12,000,5", 1250000}};
    for (const auto& [typed, value] : cases) {
        enter(edit, typed);
        EXPECT_EQ(edit->value(), value) << typed;
    }
    quor::String told;
    qwx::fieldRemarked().connect(panel, [&](const quor::String& remark) { told = remark; });
    enter(edit, "1,125");
    const bool hasDecimalCommas = *std::localeconv()->decimal_point == ',';
    EXPECT_EQ(edit->value(), hasDecimalCommas ? 1.125 : 1250000);
    EXPECT_EQ(told, hasDecimalCommas ? "\"1,125\" counts as 1.125."
                                     : "\"1,125\" can mean 1.125 or 1125. Type one of these.");
    enter(edit, "5.000");
    EXPECT_EQ(edit->value(), 5);
    EXPECT_EQ(told, hasDecimalCommas ? "\"5.000\" counts as 5, not as 5000." : "");
    enter(edit, "1.609");
    EXPECT_EQ(told, "") << "that is how the field writes it, too";
    edit->setDecimals(3);
    enter(edit, "2.500");
    EXPECT_EQ(edit->text(), "2.500");
    EXPECT_EQ(told, "");
    edit->setDecimals(-1);
    enter(edit, "0.125");
    EXPECT_EQ(told, "");
    auto* const whole = new qwx::SpinBox(panel, 0, 10'000, 7);
    whole->SetSize(10, 100, 100, 34);
    whole->SetFocus();
    settle();
    typeOver("1.609");
    press(WXK_TAB);
    EXPECT_EQ(whole->value(), 2);
    EXPECT_EQ(told, hasDecimalCommas ? "\"1.609\" counts as 2, not as 1609." : "");
    whole->SetFocus();
    typeOver("12.500");
    press(WXK_TAB);
    EXPECT_EQ(whole->value(), 13);
    EXPECT_EQ(told, hasDecimalCommas ? "\"12.500\" counts as 13, not as 12500." : "");
}

TEST_F(NumberEdits, AskNothingOfAFormThatIsGoing) {
    auto* const form = new qwx::Panel(panel);
    bool isAskedTooLate = false;
    qwx::setNumberKind(*new qwx::DoubleEdit(form, 3), [&] {
        isAskedTooLate |= form->IsBeingDeleted();
        return quor::units::NumberKind();
    });
    form->Destroy();
    EXPECT_FALSE(isAskedTooLate);
}

TEST_F(NumberEdits, TakeOtherUnitsThanThatOfTheirLabel) {
    auto* const label = new qwx::Label(panel, "Delay [s]");
    auto* const edit = new qwx::DoubleEdit(panel, 3);
    auto* const other = new qwx::SpinBox(panel, 0, 100'000, 7);
    auto* const unit = new qwx::Label(panel, "[ms]");
    StringList remarks;
    qwx::fieldRemarked().connect(panel, [&](const String& remark) {
        if (!remark.empty()) remarks.push_back(remark);
    });
    const auto enterAt = [&](wxWindow* field, const char* text) {
        label->SetSize(0, 10, 100, 34);
        edit->SetSize(110, 10, 100, 34);
        other->SetSize(110, 60, 100, 34);
        unit->SetSize(220, 60, 50, 34);
        field->SetFocus();
        settle();
        typeOver(text);
        press(WXK_TAB);
        settle();
    };
    enterAt(edit, "500 ms");
    EXPECT_EQ(edit->text(), "0.5");
    enterAt(edit, "12 V");
    EXPECT_EQ(edit->text(), "0.5");
    enterAt(other, "1.5 s");
    EXPECT_EQ(other->value(), 1500);
    enterAt(other, "2 m");
    EXPECT_EQ(other->value(), 1500);
    EXPECT_EQ(remarks, StringList({"This field can't read \"12 V\". It takes a number in s.",
                                   "This field can't read \"2 m\". It takes a number in ms."}));
    enterAt(other, "101 s");
    EXPECT_EQ(other->value(), 100'000);
    EXPECT_EQ(remarks.back(), "This field takes 0 to 100000, so \"101000\" became 100000.");
    edit->setMinimum(0);
    enterAt(edit, "-2");
    EXPECT_EQ(remarks.back(), "This field takes no less than 0, so \"-2\" became 0.");
    edit->setMaximum(65.535);
    enterAt(edit, "2 min");
    EXPECT_EQ(edit->value(), 65.535);
    EXPECT_EQ(remarks.back(), "This field takes 0 to 65.535, so \"120\" became 65.535.");
    edit->setMinimum(-DBL_MAX);
    edit->setMaximum(DBL_MAX);
    qwx::setNumberKind(*edit, [] { return quor::units::NumberKind{.unit = {"bar"}}; });
    enterAt(edit, "150 kPa");
    EXPECT_EQ(edit->value(), 1.5);
    const auto shownUnit = [&] {
        return dynamic_cast<qwx::NumberValidator&>(*edit->textValidator()).untoldUnit();
    };
    EXPECT_EQ(shownUnit(), "") << "beside [s]";
    edit->SetSize(10, 200, 200, 34);
    EXPECT_EQ(shownUnit(), "bar");
    label->SetSize(10, 180, 100, 17);
    EXPECT_EQ(shownUnit(), "") << "below [s]";
    label->SetSize(0, 10, 100, 34);
    settle();
    keepPicture(*panel, "number_with_unit");
    qwx::setNumberKind(*edit, [] { return quor::units::NumberKind(); });
    EXPECT_EQ(shownUnit(), "");
    enterAt(edit, "2 bar");
    EXPECT_EQ(remarks.back(), "This field can't read \"2 bar\". It takes a number without a unit.");
}

TEST_F(NumberEdits, ShowNumbersInTheirBase) {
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
    whole->setBuddyValue(3.7);
    EXPECT_EQ(whole->text(), "3");
    whole->setBuddyValue(-5);
    EXPECT_EQ(whole->value(), 0u);
    EXPECT_EQ(commits, 2);
    EXPECT_EQ(whole->buddyTraits(), (qwx::BuddyTraits{0, 4294967295, 1}));

    auto* real = new qwx::DoubleEdit(panel, 3.7);
    real->valueCommitted.connect(real, [&] { ++commits; });
    real->setBuddyValue(3.7);
    EXPECT_EQ(commits, 2);
    real->setBuddyValue(4.2);
    EXPECT_EQ(commits, 3);
    EXPECT_EQ(real->buddyTraits().step, 0.1);
    real->setDecimals(1);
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
    edit->setDecimals(-1);
    edit->setRoundingDigits(3);
    edit->setValue(-1.2345);
    EXPECT_EQ(edit->value(), -1.235);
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
    enter(edit, "");
    enter(edit, "7654321.25");
    EXPECT_EQ(edit->text(), "7.65432e+06");
    press(WXK_RETURN);
    edit->setMaximum(10);
    enter(edit, "12");
    EXPECT_EQ(edit->text(), "10");
    enter(edit, "1e");
    EXPECT_EQ(edit->text(), "10");
    EXPECT_EQ(values, std::vector<double>({1234567.8, 7654321.25, 7654321.25, 10, 10}));
}

} // namespace
