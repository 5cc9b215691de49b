/*
 * Lets a test act as the user of dialogs that block the code which opens them. The action is
 * posted before that code runs, so the event loop, often the dialog's own, starts it. It waits
 * until a dialog is open and has the keyboard, calls the test's function, and then a timer watches
 * that the dialog ends. If none opens or one stays open, the test fails and the open dialogs are
 * cancelled, so that the blocked code can return.
 */
#include "support/modal_dialog_test.h"

#include <wx/weakref.h>

#include "widgets/desktop/gtk_calls.h"

namespace {

/// Returns the visible dialogs of the desktop.
std::vector<GtkDialog*> nativeDialogs() {
    // Frees only the list. The windows in it still belong to GTK.
    const std::unique_ptr<GList, decltype(&g_list_free)> windows(gtk_window_list_toplevels(), g_list_free);
    std::vector<GtkDialog*> dialogs;
    for (const GList* entry = windows.get(); entry; entry = entry->next) {
        if (GTK_IS_DIALOG(entry->data) && gtk_widget_get_visible(GTK_WIDGET(entry->data)))
            dialogs.push_back(GTK_DIALOG(entry->data));
    }
    return dialogs;
}

// Returns null even for a focused dialog while keys are ignored, so that callers go on waiting.
GtkDialog* focusedNativeDialog() {
    for (GtkDialog* const dialog : nativeDialogs()) {
        if (gtk_window_has_toplevel_focus(GTK_WINDOW(dialog)))
            return qwx::gtk::UnaskedMessage::ignoresKeys() ? nullptr : dialog;
    }
    return nullptr;
}

/// Cancels all dialogs, since a dialog doesn't return before those that it has opened.
void failAndCancelDialogs(const char* reason) {
    ADD_FAILURE() << reason;
    for (GtkDialog* const dialog : nativeDialogs()) gtk_dialog_response(dialog, GTK_RESPONSE_DELETE_EVENT);
    // Goes from the newest window to the oldest, so that inner dialogs end before those that
    // opened them.
    for (auto entry = wxTopLevelWindows.GetLast(); entry; entry = entry->GetPrevious()) {
        auto* const dialog = dynamic_cast<wxDialog*>(entry->GetData());
        if (dialog && dialog->IsModal()) dialog->EndModal(wxID_CANCEL);
    }
}

} // namespace

void ModalDialogTest::inNextDialog(std::function<void(wxDialog& dialog)> act) {
    // The end of short work is fixed here and handed on with each new look, so looking again
    // doesn't extend it. With `shortWork` at 0, progress dialogs are treated like others.
    actInNextDialog(std::move(act), std::chrono::steady_clock::now() + shortWork);
}

void ModalDialogTest::actInNextDialog(std::function<void(wxDialog& dialog)> act,
                                      std::chrono::steady_clock::time_point endOfShortWork) {
    frame->CallAfter([this, act = std::move(act), endOfShortWork] {
        // Becomes null when the dialog is destroyed, which can happen while events run below.
        wxWeakRef<wxDialog> dialog;
        const auto isShortWork = [&] {
            return dialog && dialog->GetName() == L"RunningWork" &&
                   std::chrono::steady_clock::now() < endOfShortWork;
        };
        const auto isOpen = [&] {
            dialog = dynamic_cast<wxDialog*>(wxTopLevelWindows.GetLast()->GetData());
            // Short work ends the waiting too, even without the keyboard, since it is handled by
            // looking again later.
            return isShortWork() || (dialog && dialog->IsModal() && dialog->IsActive() &&
                                     !qwx::gtk::UnaskedMessage::ignoresKeys());
        };
        if (!runUntil(isOpen)) return failAndCancelDialogs("No dialog opens");
        if (isShortWork()) { // looks again later, since the work's own event loop has to go on
            // The timer must outlive this function, so `watches` owns it. The pointer keeps its
            // address the same when the vector grows.
            wxTimer& later = *watches.emplace_back(std::make_unique<wxTimer>());
            later.Bind(wxEVT_TIMER,
                       [this, act, endOfShortWork](wxTimerEvent&) { actInNextDialog(act, endOfShortWork); });
            later.StartOnce(20);
            return;
        }
        // Posted events may close the dialog, so it is checked again before `act` gets it.
        runPosted();
        if (!dialog) return failAndCancelDialogs("The dialog is gone before the user does anything");
        act(*dialog);
        expectEnd([dialog] { return dialog && dialog->IsModal(); });
    });
}

void ModalDialogTest::inNextNativeDialog(std::function<void(GtkDialog* dialog)> act) {
    frame->CallAfter([this, act = std::move(act)] {
        if (!runUntil(focusedNativeDialog)) return failAndCancelDialogs("No dialog of the desktop opens");
        // The reference keeps later dialogs from getting the same address.
        const std::shared_ptr<GtkDialog> dialog(GTK_DIALOG(g_object_ref(focusedNativeDialog())),
                                                g_object_unref);
        act(dialog.get());
        // The shared pointer in this function holds a reference, so the widget can still be asked
        // after GTK has closed it.
        expectEnd([dialog] { return gtk_widget_get_visible(GTK_WIDGET(dialog.get())) != FALSE; });
    });
}

void ModalDialogTest::answerNextNativeDialog(int response) {
    inNextNativeDialog([response](GtkDialog* dialog) { gtk_dialog_response(dialog, response); });
}

void ModalDialogTest::confirmNextMessage(std::string& told) {
    inNextNativeDialog([&told](GtkDialog* box) {
        for (const char* const part : {"text", "secondary-text"}) {
            g_autofree char* text = nullptr;
            // Gives a copy, which g_autofree releases after each round. A part that isn't set
            // stays null and adds nothing.
            g_object_get(box, part, &text, nullptr);
            if (text) told += text;
        }
        gtk_dialog_response(box, GTK_RESPONSE_OK);
    });
}

// The dialog reads its folders in the background, and forgets a file that is set meanwhile. So this function
// sets it again until it stays.
void ModalDialogTest::chooseFile(GtkDialog* dialog, const quor::String& path) {
    auto* const chooser = GTK_FILE_CHOOSER(dialog);
    auto nextTry = std::chrono::steady_clock::now();
    EXPECT_TRUE(runUntil([&] {
        g_autofree char* chosen = gtk_file_chooser_get_filename(chooser);
        if (chosen && quor::String(chosen) == path) return true;
        if (std::chrono::steady_clock::now() < nextTry) return false;
        // The first try is made at once, later ones two seconds apart, which gives the dialog time
        // to read the folder. Between them, the file is only compared.
        nextTry += std::chrono::seconds(2);
        gtk_file_chooser_set_filename(chooser, path.toUtf8().c_str());
        return false;
    }));
    gtk_dialog_response(dialog, GTK_RESPONSE_ACCEPT);
}

// Watches the dialog with a timer, since the dialog's own event loop has to go on.
void ModalDialogTest::expectEnd(std::function<bool()> isOpen) {
    const auto end = std::chrono::steady_clock::now() + dialogPatience;
    wxTimer& watch = *watches.emplace_back(std::make_unique<wxTimer>());
    watch.Bind(wxEVT_TIMER, [&watch, end, isOpen = std::move(isOpen)](wxTimerEvent&) {
        if (isOpen() && std::chrono::steady_clock::now() < end) return;
        // Stops first, so that the failure is reported once, even if cancelling the dialogs runs
        // more events.
        watch.Stop();
        if (isOpen()) failAndCancelDialogs("The dialog stays open");
    });
    // Looks every 50 ms until the dialog has ended or `dialogPatience` is over.
    watch.Start(50);
}
