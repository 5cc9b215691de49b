/*
 * Checks that a check box tells clicks and changes by the program through separate signals, and
 * that a setting can store and restore its three states.
 */
#include "widgets/inputs/check_box.h"

#include "framework/models/settings_properties.h"
#include "support/window_test.h"

namespace {

using quor::Variant;

class CheckBoxes : public WindowTest {
  protected:
    qwx::CheckBox* const box = new qwx::CheckBox(frame, "Log", wxCHK_3STATE);
    int clicks = 0;
    int changes = 0;

    void SetUp() override {
        box->clicked.connect(box, [this] { ++clicks; });
        box->valueChanged.connect(box, [this] { ++changes; });
        settle();
    }
};

TEST_F(CheckBoxes, TellClicksFromTheProgramsChanges) {
    click(*box, {10, box->GetSize().y / 2});
    EXPECT_EQ(box->Get3StateValue(), wxCHK_CHECKED);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(changes, 0);
    // The click has already checked the box, so this changes nothing and is not told.
    box->SetValue(true);
    EXPECT_EQ(changes, 0);
    box->SetValue(false);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CheckBoxes, RememberTheirStateAsASetting) {
    const auto setting = qwx::CheckBoxSetting(box, "log");
    // The number 2 stands for undetermined, while 1 and 3 count as checked. Null leaves the state
    // of the row before.
    const struct {
        Variant stored;
        wxCheckBoxState state;
    } cases[] = {{true, wxCHK_CHECKED}, {2, wxCHK_UNDETERMINED},          {1, wxCHK_CHECKED},
                 {3, wxCHK_CHECKED},    {Variant::null(), wxCHK_CHECKED}, {false, wxCHK_UNCHECKED}};
    for (const auto& [stored, state] : cases) {
        setting->setValue(stored);
        EXPECT_EQ(box->Get3StateValue(), state);
    }
    box->Set3StateValue(wxCHK_UNDETERMINED);
    EXPECT_EQ(setting->getValue(), Variant(2));
    // The setting outlives its box: afterwards, writing does nothing and reading gives null.
    box->Destroy();
    setting->setValue(true);
    EXPECT_TRUE(setting->getValue().isNull());
}

} // namespace
