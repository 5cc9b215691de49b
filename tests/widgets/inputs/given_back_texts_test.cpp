/*
 * Checks for how long Escape gives a field its former text back. A visit to another program, more
 * typing and steps with the arrow keys still lead back to the value from before the first key.
 * Enter, finishTyping(), a move to another field or to another window of this program count as
 * use, after which Escape leaves the new value. Fields holds four editors with known first values,
 * and areAsBefore() tells whether all of them have these again.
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

constexpr double fine = 0.123456789; // more digits than its text has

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
    // Exact for the scalar too: the former value itself has to return, not the number that its
    // rounded text would give.
    bool areAsBefore() const {
        return text->text() == "Oil" && length->value() == 16 && scalar->value() == fine &&
               id->value() == quor::CanId(0x108);
    }
};

class GivenBackTexts : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    const Fields fields{panel};

    void SetUp() override {
        panel->SetSizer(fields.column().build());
        settle();
    }
    // Goes by the focus, which is null while no window of this program has it, and then waits
    // until the same field has it again.
    void lookAtAnotherProgram() {
        wxWindow* const field = wxWindow::FindFocus();
        {
            const AnotherProgram dataSheet;
            EXPECT_TRUE(runUntil([] { return !wxWindow::FindFocus(); }));
            settle();
        }
        EXPECT_TRUE(runUntil([&] { return wxWindow::FindFocus() == field; }));
        settle();
    }
};

TEST_F(GivenBackTexts, AreWhatStoodThereWhenTheKeysCame) {
    const std::function<void()> ways[] = {
        [&] { lookAtAnotherProgram(); },
        [&] {
            lookAtAnotherProgram();
            type("1");
        },
        [&] {
            lookAtAnotherProgram();
            type("1");
            lookAtAnotherProgram();
        },
    };
    // Nothing resets the fields between the twelve rounds; each relies on the Escape of the round
    // before.
    for (wxWindow* const field :
         std::initializer_list<wxWindow*>{fields.text, fields.length, fields.scalar, fields.id})
        for (const auto& way : ways) {
            SCOPED_TRACE(&way - ways);
            field->SetFocus();
            settle();
            typeOver("2");
            way();
            // The typed text has already become the value, so Escape has to undo more than open
            // typing.
            EXPECT_FALSE(fields.areAsBefore());
            press(WXK_ESCAPE);
            settle();
            EXPECT_TRUE(fields.areAsBefore());
        }
    fields.length->SetFocus();
    settle();
    typeOver("12");
    press(WXK_DOWN);
    press(WXK_DOWN);
    // 12 less two steps. Escape then goes back past 11 and 12 to the 16 from before the typing.
    EXPECT_EQ(fields.length->value(), 10);
    press(WXK_ESCAPE);
    EXPECT_EQ(fields.length->value(), 16);
}

TEST_F(GivenBackTexts, StayAwayOnceTheNewOneWasUsed) {
    // Each use finds 11 in the field after a visit to another program, and leaves the focus where
    // Escape reaches the length again.
    const std::function<void()> uses[] = {
        [] { qwx::finishTyping(); }, // as Save and Undo do
        [&] { press(WXK_RETURN); },
        [&] {
            fields.scalar->SetFocus();
            settle();
            fields.length->SetFocus();
        },
        [&] { // where another item may have been chosen
            // Belongs to this program, unlike AnotherProgram, and so makes the 11 final.
            wxFrame other(frame, wxID_ANY, L"Gauges");
            auto* const list = new qwx::TextEdit(&other);
            other.Show();
            EXPECT_TRUE(runUntil([&] { return other.IsActive(); }));
            list->SetFocus();
            settle();
            frame->Raise();
            EXPECT_TRUE(runUntil([&] { return frame->IsActive(); }));
        },
    };
    for (const auto& use : uses) {
        SCOPED_TRACE(&use - uses);
        // The round before has left 11.
        fields.length->setValue(16);
        fields.length->SetFocus();
        settle();
        typeOver("12");
        press(WXK_DOWN);
        lookAtAnotherProgram();
        use();
        settle();
        press(WXK_ESCAPE);
        EXPECT_EQ(fields.length->value(), 11);
    }
}

TEST_F(GivenBackTexts, LeaveTheDialogOpen) {
    qwx::Dialog dialog(frame, "Edit Rule");
    const Fields rule(&dialog);
    qwx::SizerChain column = rule.column();
    dialog.setContent(column, {300, 300});
    dialog.Show();
    ASSERT_TRUE(runUntil([&] { return dialog.IsActive(); }));
    for (const auto& [key, modifiers] : {std::pair<int, int>(WXK_ESCAPE, 0), {'z', wxMOD_CONTROL}}) {
        rule.text->SetFocus();
        settle();
        typeOver("second");
        lookAtAnotherProgram();
        // Already the field's text, although Escape and Ctrl+Z can still take it back.
        EXPECT_EQ(rule.text->text(), "second");
        press(key, modifiers);
        EXPECT_TRUE(rule.areAsBefore());
        EXPECT_FALSE(dialog.hasEnded());
        EXPECT_EQ(rule.text->GetStringSelection(), wxS("Oil")) << "to type over it again";
    }
    // Nothing is left to give back, so the dialog gets this Escape.
    press(WXK_ESCAPE);
    EXPECT_TRUE(dialog.hasEnded());
}

} // namespace
