#include "widgets/frames/dialog.h"

#include <gtk/gtk.h>
#include <wx/display.h>
#include <wx/textctrl.h>

#include "framework/models/settings_properties.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/layout/scrolled_window.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"
#include "widgets/windows/panel.h"

namespace {

class Dialogs : public WindowTest {
  protected:
    /// A form with a field, OK and Cancel.
    struct Form : qwx::Dialog {
        explicit Form(wxWindow* parent) : Dialog(parent, "Form") {
            SetSizerAndFit(qwx::SizerChain::vertical().add(field).add(ok).add(stop).build());
            ok->SetDefault();
            accepted.connect(this, [this] { result += 'a'; });
            cancelled.connect(this, [this] { result += 'c'; });
        }
        bool Validate() override { return isValid; }

        wxTextCtrl* const field = new wxTextCtrl(this, wxID_ANY);
        qwx::Button* const ok = qwx::createOkButton(this);
        qwx::Button* const stop = qwx::createCancelButton(this);
        bool isValid = true;
        std::string result;
    };

    /// Runs the dialog, and calls `input` once it is active.
    int run(Form& form, std::function<void()> input) {
        form.CallAfter([&] {
            EXPECT_TRUE(runUntil([&] { return form.IsActive(); }));
            input();
        });
        return form.ShowModal();
    }
};

TEST_F(Dialogs, GiveTheKeyboardToTheirFirstField) {
    qwx::Dialog dialog(frame, "Name");
    auto* const heading = new qwx::LabelDivider(&dialog, "Name");
    auto* const field = new wxTextCtrl(&dialog, wxID_ANY);
    dialog.SetSizerAndFit(qwx::SizerChain::vertical().add(heading).add(field).build());
    dialog.Show();
    EXPECT_TRUE(runUntil([&] { return dialog.IsActive(); }));
    type("a");
    EXPECT_EQ(field->GetValue(), wxS("a"));
}

TEST_F(Dialogs, EndOnceByWhateverTheUserDoes) {
    Form form(frame);
    const struct {
        const char* name;
        std::function<void()> input;
        int code;
        const char* result;
    } cases[] = {
        {"OK", [&] { click(*form.ok); }, wxID_OK, "a"},
        {"Cancel", [&] { click(*form.stop); }, wxID_CANCEL, "c"},
        {"Escape", [&] { press(WXK_ESCAPE); }, wxID_CANCEL, "c"},
        {"Enter", [&] { press(WXK_RETURN); }, wxID_OK, "a"},
        {"Alt+O", [&] { press('O', wxMOD_ALT); }, wxID_OK, "a"},
        {"Alt+C", [&] { press('C', wxMOD_ALT); }, wxID_CANCEL, "c"},
        {"closing", [&] { form.Close(); }, wxID_CANCEL, "c"},
        {"a code of its own",
         [&] {
             form.endDialog(42);
             form.accept();
         },
         42, "c"},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.name);
        form.result.clear();
        form.field->SetFocus();
        EXPECT_EQ(run(form, entry.input), entry.code);
        EXPECT_EQ(form.result, entry.result);
    }
}

TEST_F(Dialogs, StayOpenWhileTheirContentIsWrong) {
    Form form(frame);
    const int code = run(form, [&] {
        form.isValid = false;
        click(*form.ok);
        EXPECT_TRUE(form.IsShown());
        form.isValid = true;
        click(*form.ok);
    });
    EXPECT_EQ(code, wxID_OK);
    EXPECT_EQ(form.result, "a");
}

TEST_F(Dialogs, LeaveEnterToThoseThatUseIt) {
    Form form(frame);
    auto* text = new wxTextCtrl(&form, wxID_ANY, wxEmptyString, wxDefaultPosition, {100, 60}, wxTE_MULTILINE);
    const int code = run(form, [&] {
        text->SetFocus();
        press('x');
        press(WXK_RETURN);
        EXPECT_EQ(text->GetValue().length(), 2U);
        form.stop->SetFocus();
        press(WXK_RETURN);
    });
    EXPECT_EQ(code, wxID_CANCEL);
}

TEST_F(Dialogs, DestroyThemselvesWhenToldTo) {
    auto* form = new Form(frame);
    const quor::GuardedPtr<Form> guard(form);
    form->setDestroyWhenEnded(true);
    form->Show();
    ASSERT_TRUE(runUntil([&] { return form->IsActive(); }));
    click(*form->ok);
    EXPECT_TRUE(runUntil([&] { return !guard; }));
}

TEST_F(Dialogs, StandInTheMiddleOfTheWindowThatHasTheirParent) {
    auto* const corner = new qwx::Panel(frame);
    auto* const button = new qwx::Button(corner, "...");
    button->SetSize(0, 0, 20, 20);
    qwx::Dialog dialog(button, "Form");
    dialog.setContent(qwx::SizerChain::vertical().add(qwx::createOkButton(&dialog)), {300, 200});
    const wxPoint middle = frame->GetPosition() + frame->GetSize() / 2;
    EXPECT_EQ(dialog.GetPosition() + dialog.GetSize() / 2, middle);
}

TEST_F(Dialogs, OpenAtLeastAsLargeAsTheirContent) {
    qwx::Dialog dialog(frame, "Narrow");
    auto* const content = new qwx::Panel(&dialog);
    content->SetMinSize({500, 300});
    auto all = qwx::SizerChain::vertical();
    dialog.setContent(all.add(content, 1, wxEXPAND), {200, 400});
    dialog.Show();
    settle();
    EXPECT_GE(content->GetSize().x, 500);
    // The desktop's frame may have another size than the toolkit expects.
    EXPECT_NEAR(dialog.GetSize().y, 400, 10);
}

TEST_F(Dialogs, ShowSomeRowsOfTheirListsHoweverSmallTheyAreMade) {
    qwx::Dialog dialog(frame, "List", wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER);
    auto* const splitter = new qwx::Splitter(&dialog);
    auto* const list = new qwx::ScrolledWindow(splitter);
    splitter->split(list, new qwx::Panel(splitter), qwx::SplitDirection::SideBySide);
    auto* const strip = new qwx::ScrolledWindow(&dialog, wxHSCROLL);
    strip->SetMinSize({10, 30});
    auto all = qwx::SizerChain::vertical();
    all.add(strip, 0, wxEXPAND).add(splitter, 1, wxEXPAND).add(qwx::createOkButton(&dialog));
    dialog.setContent(all, {400, 400});
    for (int round = 0; round < 2; ++round) {
        dialog.Show();
        settle();
        EXPECT_NEAR(dialog.GetSize().y, round == 0 ? 400 : dialog.GetMinHeight(), 10);
        dialog.SetSize({10, 10});
        // Waits for the desktop's answer: a dialog that closes earlier opens again in its former size.
        ASSERT_TRUE(runUntil([&] {
            return gdk_window_get_height(gtk_widget_get_window(dialog.GetHandle())) <= dialog.GetMinHeight();
        }));
        settle();
        EXPECT_GE(list->GetSize().y, 4 * qwx::guiFontLineHeight());
        EXPECT_EQ(strip->GetSize().y, 30);
        dialog.Hide();
    }
}

TEST_F(Dialogs, OpenNoLargerThanTheScreen) {
    qwx::Dialog dialog(frame, "High", wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER);
    auto all = qwx::SizerChain::vertical();
    dialog.setContent(all.addSpacer(0, 1).add(qwx::createOkButton(&dialog)), {400, 3000});
    dialog.Show();
    settle();
    const wxRect screen = wxDisplay(0u).GetClientArea();
    EXPECT_TRUE(screen.Contains(wxRect(dialog.ClientToScreen(wxPoint()), dialog.GetClientSize())))
        << dialog.ClientToScreen(wxPoint()).y << " " << dialog.GetClientSize().y << " " << dialog.GetRect().y;
}

TEST_F(Dialogs, RememberTheirLookHoweverTheyGo) {
    struct Remembering : qwx::Dialog {
        explicit Remembering(wxWindow* parent)
            : Dialog(parent, "Form", wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER) {
            const auto setting = std::make_shared<quor::SettingsPropertyLambda>(
                "Form/column", [this] { return quor::Variant(*column); },
                [this](const quor::Variant& value) { *column = value.toInt(); });
            setContent(qwx::SizerChain::vertical().add(qwx::createOkButton(this)), {300, 200},
                       "Form/geometry", {setting});
        }
        ~Remembering() override { *column = -1; }
        const std::unique_ptr<int> column = std::make_unique<int>(0);
    };
    const std::function<void(Remembering&)> ends[] = {
        [](Remembering& dialog) { dialog.cancel(); },
        [](Remembering& dialog) { dialog.Destroy(); },
        [](Remembering& dialog) { dialog.GetParent()->Destroy(); },
    };
    int width = 300;
    for (const auto& end : ends) {
        width += 40;
        const quor::GuardedPtr dialog(new Remembering(new wxWindow(frame, wxID_ANY)));
        dialog->setDestroyWhenEnded(true);
        dialog->Show();
        ASSERT_TRUE(runUntil([&] { return dialog->IsActive(); }));
        dialog->SetSize(width, 250);
        settle();
        *dialog->column = width;
        end(*dialog);
        ASSERT_TRUE(runUntil([&] { return !dialog; }));
        const Remembering next(frame);
        EXPECT_EQ(*next.column, width);
        EXPECT_EQ(next.GetSize().x, width);
    }
}

} // namespace
