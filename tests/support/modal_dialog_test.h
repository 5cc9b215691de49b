#pragma once

#include <chrono>
#include <memory>

#include <gtk/gtk.h>
#include <wx/dialog.h>
#include <wx/timer.h>

#include "framework/base/string.h"
#include "support/window_test.h"

/// The base of tests whose code opens modal dialogs by itself.
class ModalDialogTest : public WindowTest {
  protected:
    /// Calls `act` for the next dialog, once it is open and has the keyboard. `act` must make the dialog end.
    /// If the dialog stays open, the test fails, and the dialog is cancelled. Progress dialogs of short work
    /// are ignored.
    void inNextDialog(std::function<void(wxDialog& dialog)> act);
    /// Does the same for a dialog of the desktop, which is no window of the toolkit.
    void inNextNativeDialog(std::function<void(GtkDialog* dialog)> act);
    /// Ends the next dialog of the desktop with this answer, one of `GtkResponseType`.
    void answerNextNativeDialog(int response);
    /// Confirms the next message box, and adds its text to `told`, which must still exist then.
    void confirmNextMessage(std::string& told);
    /// Chooses an existing file or folder, and accepts the dialog.
    void chooseFile(GtkDialog* dialog, const quor::String& path);

    /// How long a dialog may take to end once `act` is done.
    std::chrono::milliseconds dialogPatience = std::chrono::seconds(20);
    /// For how long `inNextDialog` ignores progress dialogs. Tests of the progress itself set this to 0.
    std::chrono::milliseconds shortWork = std::chrono::seconds(2);

  private:
    void actInNextDialog(std::function<void(wxDialog& dialog)> act,
                         std::chrono::steady_clock::time_point endOfShortWork);
    void expectEnd(std::function<bool()> isOpen);

    std::vector<std::unique_ptr<wxTimer>> watches;
};
