/*
 * Types into four kinds of fields and presses Escape, to see when the former value comes back.
 * Fields makes the four with known values, column() lays them out and areAsBefore() compares them
 * with those same values, so that the fixture's panel and a dialog can both use it. Typing that is
 * still open is taken back. In a dialog the first Escape serves the field, and the next one closes
 * the dialog.
 */
#include <functional>

#include "support/another_program.h"
#include "support/window_test.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/typed_text.h"

namespace {

constexpr double fine = 0.123456789; // has more digits than its text shows

struct Fields {
    qwx::TextEdit* text;
    qwx::SpinBox* length;
    qwx::DoubleEdit* scalar;
    qwx::CanIdEdit* id;

    explicit Fields(wxWindow* parent)
        : text(new qwx::TextEdit(parent, "Oil")),
          length(new qwx::SpinBox(parent, 0, 64, 16)),
          scalar(new qwx::DoubleEdit(parent, fine)),
          id(new qwx::CanIdEdit(parent, quor::CanId(0x108), quor::CanIdFormat::Hexadecimal)) {}

    qwx::SizerChain column() const {
        auto column = qwx::SizerChain::vertical();
        for (wxWindow* const each : std::initializer_list<wxWindow*>{text, length, scalar, id})
            column.add(each, 0, wxEXPAND);
        return column;
    }
    // Compares the scalar exactly, so a value read back from the shortened text would count as a
    // change.
    bool areAsBefore() const {
        return text->text() == "Oil" && length->value() == 16 && scalar->value() == fine &&
               id->value() == quor::CanId(0x108);
    }
};

class EscapeInFields : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    // Initialized from panel, which therefore has to be declared first.
    const Fields fields{panel};

    void SetUp() override {
        panel->SetSizer(fields.column().build());
        settle();
    }
    void lookAtAnotherProgram() {
        wxWindow* const field = wxWindow::FindFocus();
        {
            // Lives only in this block, since the wait below needs the focus to come back to the
            // field.
            const AnotherProgram dataSheet;
            EXPECT_TRUE(runUntil([] { return !wxWindow::FindFocus(); }));
            settle();
        }
        EXPECT_TRUE(runUntil([&] { return wxWindow::FindFocus() == field; }));
        settle();
    }
};

TEST_F(EscapeInFields, TakesBackWhatIsBeingTyped) {
    for (wxWindow* const field :
         std::initializer_list<wxWindow*>{fields.text, fields.length, fields.scalar, fields.id}) {
        field->SetFocus();
        settle();
        // All four fields can read a 2, and it differs from each former value.
        typeOver("2");
        press(WXK_ESCAPE);
        settle();
        EXPECT_TRUE(fields.areAsBefore());
    }
}

TEST_F(EscapeInFields, LeavesWhatIsCommitted) {
    const std::function<void()> ways[] = {
        [&] { press(WXK_RETURN); },
        [&] { lookAtAnotherProgram(); },
        [&] { qwx::finishTyping(); }, // like Save
        [&] {
            // Up and down cancel out, 30 to 31 and back, so the same 30 is expected as for the
            // other ways.
            press(WXK_UP);
            press(WXK_DOWN);
        },
    };
    for (const auto& commit : ways) {
        SCOPED_TRACE(&commit - ways);
        // Puts back 16, because the round before ends with 30.
        fields.length->setValue(16);
        fields.length->SetFocus();
        settle();
        typeOver("30");
        commit();
        press(WXK_ESCAPE);
        settle();
        EXPECT_EQ(fields.length->value(), 30);
    }
}

TEST_F(EscapeInFields, LeavesTheDialogOpenWhileSomethingIsTyped) {
    qwx::Dialog dialog(frame, "Edit Rule");
    const Fields rule(&dialog);
    qwx::SizerChain column = rule.column();
    dialog.setContent(column, {300, 300});
    dialog.Show();
    ASSERT_TRUE(runUntil([&] { return dialog.IsActive(); }));
    // The element type is deduced from the first pair, which is therefore written out.
    for (const auto& [key, modifiers] : {std::pair<int, int>(WXK_ESCAPE, 0), {'z', wxMOD_CONTROL}}) {
        rule.text->SetFocus();
        settle();
        typeOver("second");
        press(key, modifiers);
        EXPECT_TRUE(rule.areAsBefore());
        EXPECT_FALSE(dialog.hasEnded());
        EXPECT_EQ(rule.text->GetStringSelection(), wxS("Oil")) << "typing replaces it again";
    }
    // Nothing is being typed any more, so this Escape is the dialog's.
    press(WXK_ESCAPE);
    EXPECT_TRUE(dialog.hasEnded());
}

} // namespace
