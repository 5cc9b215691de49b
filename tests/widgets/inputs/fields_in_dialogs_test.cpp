/*
 * Works a dialog full of fields by keys, clicks and focus changes, to check who gets Enter and
 * whether typed text is taken before the dialog ends. Form puts the fields, a list and an OK
 * button in one column. Where a test needs a modal dialog, it queues its steps with CallAfter(),
 * since ShowModal() returns only when the dialog has ended; the steps then run in the dialog's
 * event loop and have to end it themselves. The other tests use Show() and act directly.
 */
#include <wx/textctrl.h>
#include <wx/timer.h>

#include "framework/models/standard_item_model.h"
#include "support/modal_dialog_test.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"

namespace {

class FieldsInDialogs : public ModalDialogTest {
  protected:
    struct Form : qwx::Dialog {
        // The members below are already made when this body runs. Their order is the order in
        // which the windows are created, so text comes first in the tab order.
        explicit Form(wxWindow* parent) : Dialog(parent, "Form") {
            auto column = qwx::SizerChain::vertical();
            for (wxWindow* const each : std::initializer_list<wxWindow*>{text, number, id, choice, notes})
                column.add(each, 0, wxEXPAND);
            setContent(column.add(list, 1, wxEXPAND).add(qwx::createOkButton(this)), {400, 500});
        }

        qwx::TextEdit* const text = new qwx::TextEdit(this, "old");
        qwx::SpinBox* const number = new qwx::SpinBox(this, 0, 100, 5);
        qwx::CanIdEdit* const id =
            new qwx::CanIdEdit(this, quor::CanId(0x10), quor::CanIdFormat::Hexadecimal);
        qwx::ComboBox* const choice = new qwx::ComboBox(this, "km/h", {"km/h", "knots"});
        qwx::TextEdit* const notes = new qwx::TextEdit(this, {}, wxTE_MULTILINE);
        qwx::ModelGridAuto* const list = new qwx::ModelGridAuto(this, wxBORDER_THEME);
    };
};

TEST_F(FieldsInDialogs, TakeWhatIsTypedAndLetEnterEndTheDialog) {
    quor::StandardItemModel rows;
    rows.append(quor::RCPtr(new quor::StandardModelItem("Row")));
    // An empty typed stands for a field that only gets the focus; there a single Enter has to end
    // the dialog.
    const struct {
        const char* name;
        std::function<wxWindow*(Form&)> field;
        const char* typed;
        std::function<bool(Form&)> isTaken;
    } cases[] = {
        {"text", [](Form& form) { return form.text; }, "new",
         [](Form& form) { return form.text->text() == "new"; }},
        {"number", [](Form& form) { return form.number; }, "42",
         [](Form& form) { return form.number->value() == 42; }},
        {"identifier", [](Form& form) { return form.id; }, "7f",
         [](Form& form) { return form.id->value() == quor::CanId(0x7f); }},
        {"choice", [](Form& form) { return form.choice; }, "", [](Form&) { return true; }},
        {"list", [](Form& form) { return form.list; }, "", [](Form&) { return true; }},
    };
    // A dialog confirmed by its fields ends with the Enter that takes the text; otherwise that
    // Enter only takes it, and a second one ends the dialog.
    for (const bool isSmall : {true, false})
        for (const auto& each : cases) {
            SCOPED_TRACE(each.name);
            Form form(frame);
            if (isSmall) form.setConfirmedByFields();
            form.list->setModel(&rows);
            form.CallAfter([&] {
                EXPECT_TRUE(runUntil([&] { return form.IsActive(); }));
                each.field(form)->SetFocus();
                settle();
                if (*each.typed) typeOver(each.typed);
                press(WXK_RETURN);
                if (*each.typed && !isSmall) {
                    EXPECT_FALSE(form.hasEnded());
                    press(WXK_RETURN);
                }
                EXPECT_TRUE(runUntil([&] { return form.hasEnded(); }));
                // Lets ShowModal() return even if Enter did not end the dialog; if it did, the
                // result has to stay wxID_OK.
                form.cancel();
            });
            EXPECT_EQ(form.ShowModal(), wxID_OK);
            EXPECT_TRUE(each.isTaken(form));
            form.list->setModel(nullptr);
        }
}

TEST_F(FieldsInDialogs, KeepTheDialogOpenForWhatTheyCantRead) {
    Form form(frame);
    form.Show();
    EXPECT_TRUE(runUntil([&] { return form.IsActive(); }));
    auto& ok = dynamic_cast<qwx::Button&>(*form.GetDefaultItem());
    const auto leaveUnreadText = [&](wxWindow& next) {
        form.id->SetFocus();
        settle();
        typeOver("hello");
        next.SetFocus();
        settle();
    };
    // The first child keeps the focus inside the identifier field, the button takes it away; in
    // both cases OK has to complain rather than drop the text.
    for (wxWindow* const next : {form.id->GetChildren().GetFirst()->GetData(), static_cast<wxWindow*>(&ok)}) {
        leaveUnreadText(*next);
        std::string told;
        // Arranged before the press, because the message appears while press() is still running.
        confirmNextMessage(told);
        ok.press();
        EXPECT_EQ(told, "This field can't read \"hello\".");
        EXPECT_FALSE(form.hasEnded());
        EXPECT_TRUE(runUntil([&] { return form.IsActive(); }));
    }
    leaveUnreadText(*form.text); // the user moves on, and sees the former value return
    ok.press();
    EXPECT_TRUE(form.hasEnded());
    EXPECT_EQ(form.id->value(), quor::CanId(0x10));
}

TEST_F(FieldsInDialogs, KeepEnterWhereItMeansSomethingElse) {
    quor::StandardItemModel rows;
    rows.append(quor::RCPtr(new quor::StandardModelItem("Row")));
    Form form(frame);
    form.list->setModel(&rows);
    int activations = 0;
    form.list->activated.connect([&] { ++activations; });
    form.CallAfter([&] {
        EXPECT_TRUE(runUntil([&] { return form.IsActive(); }));
        form.notes->SetFocus();
        settle();
        type("a");
        press(WXK_RETURN);
        type("b");
        EXPECT_EQ(form.notes->text(), "a\nb");
        form.list->SetFocus();
        // Unlike the list in the first test, this one has a selected row and a listener for
        // activated, and here Enter activates the row instead of ending the dialog.
        form.list->setSelection(quor::ModelSelection({0, 0}));
        press(WXK_RETURN);
        EXPECT_EQ(activations, 1);
        EXPECT_FALSE(form.hasEnded());
        form.cancel();
    });
    EXPECT_EQ(form.ShowModal(), wxID_CANCEL);
    form.list->setModel(nullptr);
}

TEST_F(FieldsInDialogs, KeepTheirKeysInADialogThatAMenuHasOpened) {
    Form form(frame);
    const auto useForm = [&] {
        EXPECT_TRUE(runUntil([&] { return form.IsActive(); }));
        click(*form.choice, {form.choice->GetSize().x - 8, 8});
        press(WXK_DOWN);
        press(WXK_RETURN);
        EXPECT_FALSE(form.hasEnded()) << "Enter was for the list";
        EXPECT_EQ(form.choice->GetValue().utf8_string(), "knots");
        typeOver(*form.number, "7");
        // No Enter follows the 7, so ending the dialog with Alt+O has to take it.
        press('O', wxMOD_ALT);
        EXPECT_TRUE(form.hasEnded());
        if (!form.hasEnded()) form.cancel();
    };
    qwx::MenuPopup menu;
    menu.append("Open", [&] {
        form.CallAfter(useForm);
        form.ShowModal();
    });
    // PopupMenu() returns only after the menu has closed, so the keys have to come from a timer
    // that waits until the menu is there.
    wxTimer watch;
    watch.Bind(wxEVT_TIMER, [&](wxTimerEvent&) {
        if (!qwx::gtk::openMenuArea()) return;
        // Stopped before the keys, as a later tick could press them a second time.
        watch.Stop();
        press(WXK_DOWN);
        press(WXK_RETURN);
    });
    watch.Start(20);
    frame->PopupMenu(&menu);
    EXPECT_EQ(form.number->value(), 7);
}

TEST_F(FieldsInDialogs, MayCloseOthersBeforeTheDialogLooksAtThem) {
    struct Neighbour : wxWindow {
        using wxWindow::wxWindow;
        // Vetoes the end of the dialog for as long as this window exists.
        bool Validate() override { return false; }
    };
    Form form(frame);
    wxWindow* const neighbour = new Neighbour(&form, wxID_ANY);
    // Placed before the text, so a check in window order would meet the veto first. The dialog can
    // only end if accept() commits the text before it checks, as the commit destroys the
    // neighbour.
    neighbour->MoveBeforeInTabOrder(form.text);
    form.text->committed.connect([&](const quor::String&) { neighbour->Destroy(); });
    form.Show();
    EXPECT_TRUE(runUntil([&] { return form.IsActive(); }));
    typeOver(*form.text, "new");
    form.accept();
    EXPECT_TRUE(form.hasEnded());
}

} // namespace
