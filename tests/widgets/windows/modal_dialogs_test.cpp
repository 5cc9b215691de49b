#include "widgets/windows/modal_dialogs.h"

#include <wx/dirdlg.h>
#include <wx/filedlg.h>
#include <wx/msgdlg.h>

#include "support/modal_dialog_test.h"
#include "widgets/frames/dialog.h"
#include "widgets/frames/frame.h"
#include "widgets/windows/panel.h"

namespace {

using ModalDialogs = ModalDialogTest;

TEST_F(ModalDialogs, OutlastTheWindowThatOpenedThem) {
    auto* const panel = new qwx::Panel(frame);
    qwx::Dialog dialog(panel, "Question");
    inNextDialog([&](wxDialog&) {
        panel->Destroy();
        dialog.accept();
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
}

TEST_F(ModalDialogs, AreCancelledWhenTheirTopWindowIsDeleted) {
    auto* const top = new wxFrame(frame, wxID_ANY, wxS("Top"));
    top->Show();
    qwx::Dialog dialog(new qwx::Panel(top), "Question");
    inNextDialog([&](wxDialog&) { delete top; });
    EXPECT_EQ(dialog.ShowModal(), wxID_CANCEL);
}

TEST_F(ModalDialogs, ReturnToTheirCallersBeforeTheTopWindowGoes) {
    const quor::GuardedPtr top(new qwx::Frame(frame, "Top", wxSize(300, 200)));
    top->Show();
    {
        qwx::Dialog outer(top.get(), "Outer");
        inNextDialog([&](wxDialog&) {
            qwx::Dialog inner(&outer, "Inner");
            inNextDialog([&](wxDialog&) { top->Destroy(); });
            EXPECT_EQ(inner.ShowModal(), wxID_CANCEL);
            EXPECT_FALSE(outer.hasEnded());
        });
        EXPECT_EQ(outer.ShowModal(), wxID_CANCEL);
    }
    ASSERT_TRUE(top);
    EXPECT_EQ(qwx::Dialog(top.get(), "The caller's next question").ShowModal(), wxID_CANCEL);
    EXPECT_TRUE(runUntil([&] { return !top; }));
    EXPECT_FALSE(qwx::areModalDialogsEnding());
}

TEST_F(ModalDialogs, OfTheDesktopAreEndedToo) {
    const std::function<int()> dialogs[] = {
        [&] { return wxMessageDialog(frame, wxS("Overwrite?"), wxS("Question"), wxYES_NO).ShowModal(); },
        [&] {
            return wxFileDialog(frame, wxS("File"), {}, {}, wxS("*"), wxFD_OPEN, {}, {}, wxS("file"))
                .ShowModal();
        },
        [&] {
            return wxDirDialog(frame, wxS("Folder"), {}, wxDD_DEFAULT_STYLE, {}, {}, wxS("folder"))
                .ShowModal();
        },
    };
    for (const auto& show : dialogs) {
        bool hasGoneOn = false;
        inNextNativeDialog([&](GtkDialog*) { qwx::endModalDialogs(*frame, [&] { hasGoneOn = true; }); });
        EXPECT_EQ(show(), wxID_CANCEL);
        EXPECT_FALSE(hasGoneOn);
        EXPECT_TRUE(runUntil([&] { return hasGoneOn; }));
    }
}

} // namespace
