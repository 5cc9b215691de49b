/*
 * Runs real modal dialogs and ends them from within their own event loops, to check what
 * ShowModal() returns and which windows still live by then. ShowModal() blocks its caller, so the
 * tests queue a step with inNextDialog() or inNextNativeDialog() before they show the dialog.
 */
#include "widgets/windows/modal_dialogs.h"

#include <glib.h>
#include <wx/dirdlg.h>
#include <wx/filedlg.h>
#include <wx/msgdlg.h>

#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/frames/dialog.h"
#include "widgets/frames/frame.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/panel.h"

namespace {

using ModalDialogs = ModalDialogTest;

// The dialog's parent dies while the dialog runs, yet accept() must still end it with wxID_OK.
TEST_F(ModalDialogs, OutlastTheWindowThatOpenedThem) {
    auto* const panel = new qwx::Panel(frame);
    qwx::Dialog dialog(panel, "Question");
    inNextDialog([&](wxDialog&) {
        panel->Destroy();
        dialog.accept();
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
}

/// The user types a name that exists already, clicks on the next field, and then on OK.
TEST_F(ModalDialogs, OpenBeforeTheToolkitHandlesTheClickThatEndsAText) {
    int complaints = 0;
    // GLib takes a plain function pointer, so the lambda captures nothing and gets the counter
    // through the user data.
    const auto count = [](const char*, GLogLevelFlags, const char*, void* counted) {
        ++*static_cast<int*>(counted);
    };
    const unsigned handler = g_log_set_handler("Gdk", G_LOG_LEVEL_CRITICAL, count, &complaints);
    auto* const panel = new qwx::Panel(frame);
    auto* const name = new qwx::TextEdit(panel, "Oil");
    for (const long style : {0, wxTE_MULTILINE}) {
        auto* const next = new qwx::TextEdit(panel, "Water", style);
        name->SetSize(10, 10, 200, 34);
        next->SetSize(10, 60, 200, 80);
        settle();
        // The click on the next field commits this text, so the message opens while that click is
        // still being dealt with.
        name->committed.connect(name, [&](const quor::String&) {
            qwx::Dialog message(frame, "There is such a channel");
            auto* const ok = qwx::createOkButton(&message);
            qwx::SizerChain content = qwx::SizerChain::vertical();
            message.setContent(content.add(ok), {200, 100});
            inNextDialog([&](wxDialog&) { click(*ok); });
            EXPECT_EQ(message.ShowModal(), wxID_OK);
        });
        name->SetFocus();
        settle();
        typeOver("Fuel");
        click(*next);
        EXPECT_TRUE(runUntil([&] { return next->HasFocus(); }));
        type("!");
        EXPECT_NE(next->text(), "Water");
        // Without this, the second round would open two messages per commit, as name serves both
        // rounds while next is made anew.
        name->committed.disconnect(name);
        next->Destroy();
    }
    // The handler holds the address of complaints, so it must go before that local does.
    g_log_remove_handler("Gdk", handler);
    EXPECT_EQ(complaints, 0);
}

TEST_F(ModalDialogs, AreCancelledWhenTheirTopWindowIsDeleted) {
    auto* const top = new wxFrame(frame, wxID_ANY, wxS("Top"));
    top->Show();
    qwx::Dialog dialog(new qwx::Panel(top), "Question");
    inNextDialog([&](wxDialog&) { delete top; });
    EXPECT_EQ(dialog.ShowModal(), wxID_CANCEL);
}

// Destroying top inside the inner dialog cancels both dialogs in turn: inner returns while outer
// has not ended, then outer returns, and top goes only after that.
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
    // No step is queued for this dialog, so the test would hang here if the pending end of top did
    // not cancel it.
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
        // The callback must not run before show() has returned; it comes from a later turn of the
        // event loop.
        EXPECT_FALSE(hasGoneOn);
        EXPECT_TRUE(runUntil([&] { return hasGoneOn; }));
    }
}

} // namespace
