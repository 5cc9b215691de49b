#pragma once

#include <memory>

#include <gtk/gtk.h>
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
                return dialog && dialog->IsModal() && dialog->IsActive();
            };
            ASSERT_TRUE(runUntil(isOpen)) << "No dialog opens";
            runPosted();
            act(*dialog);
        });
    }

    /// The same for a dialog of the desktop, which is no window of the toolkit.
    void inNextNativeDialog(std::function<void(GtkDialog* dialog)> act) {
        frame->CallAfter([this, act = std::move(act)] {
            GtkDialog* dialog = nullptr;
            const auto isOpen = [&] { return (dialog = nativeDialog()) != nullptr; };
            ASSERT_TRUE(runUntil(isOpen)) << "No dialog opens";
            act(dialog);
        });
    }

  private:
    /// The one that has the keyboard, or null.
    static GtkDialog* nativeDialog() {
        const std::unique_ptr<GList, decltype(&g_list_free)> windows(gtk_window_list_toplevels(),
                                                                     g_list_free);
        for (const GList* entry = windows.get(); entry; entry = entry->next) {
            if (GTK_IS_DIALOG(entry->data) && gtk_window_has_toplevel_focus(GTK_WINDOW(entry->data)))
                return GTK_DIALOG(entry->data);
        }
        return nullptr;
    }
};
