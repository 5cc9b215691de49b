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
    /// What the user does in the next dialog, once it is open and has the keyboard. It must make the dialog
    /// end: one that stays open fails the test, and is cancelled. The progress of short work doesn't count.
    void inNextDialog(std::function<void(wxDialog& dialog)> act);
    /// The same for a dialog of the desktop, which is no window of the toolkit.
    void inNextNativeDialog(std::function<void(GtkDialog* dialog)> act);
    /// Takes an answer of `GtkResponseType`.
    void answerNextNativeDialog(int response);
    /// Adds what the next message box says to a text that outlives it.
    void confirmNextMessage(std::string& told);
    /// Chooses a file or a folder that is there, and accepts the dialog.
    void chooseFile(GtkDialog* dialog, const quor::String& path);

    /// How long a dialog may take to end once the user is done.
    std::chrono::milliseconds dialogPatience = std::chrono::seconds(20);
    /// Progress that is shown for longer counts as a dialog. Tests that mean the progress set it to nothing.
    std::chrono::milliseconds shortWork = std::chrono::seconds(2);

  private:
    void actInNextDialog(std::function<void(wxDialog& dialog)> act,
                         std::chrono::steady_clock::time_point endOfShortWork);
    void expectEnd(std::function<bool()> isOpen);

    std::vector<std::unique_ptr<wxTimer>> watches;
};
