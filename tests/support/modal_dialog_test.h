#pragma once

#include <wx/dialog.h>

#include "support/window_test.h"

/// The base of tests whose code opens modal dialogs by itself.
class ModalDialogTest : public WindowTest {
  protected:
    /// What the user does in the next dialog, once it is open and has the keyboard. It must end the dialog.
    void inNextDialog(std::function<void(wxDialog& dialog)> act) {
        frame->CallAfter([this, act = std::move(act)] {
            wxDialog* dialog = nullptr;
            const auto isOpen = [&] {
                dialog = dynamic_cast<wxDialog*>(wxTopLevelWindows.GetLast()->GetData());
                return dialog && dialog->IsActive();
            };
            ASSERT_TRUE(runUntil(isOpen)) << "No dialog opens";
            runPosted();
            act(*dialog);
        });
    }

    /// The same for a dialog of the desktop, which is no window of the toolkit.
    void inNextNativeDialog(std::function<void()> act) {
        frame->CallAfter([this, act = std::move(act)] {
            ASSERT_TRUE(runUntil([this] { return !frame->IsActive(); })) << "No dialog opens";
            act();
        });
    }
};
