#pragma once

#include "widgets/dialogs/task_dialog.h"

// While a thread has a `quor::MessageSuppression`, these boxes aren't shown, and return `wxID_CANCEL`.

/// Shows the program's message box. The style consists of the toolkit's flags, such as `wxYES_NO |
/// wxICON_QUESTION`. Returns the id of the pressed button, such as `wxID_YES`.
int AppMessageBox(const quor::String& message, long style = wxOK, wxWindow* parent = nullptr);

/// Shows a message box with the caller's own buttons.
int AppCustomMessageBox(const quor::String& message, const qwx::Icon& icon,
                        const std::vector<qwx::DialogButton>& buttons, wxWindow* parent = nullptr,
                        const quor::String& caption = {});
/// Does the same with a question mark as icon.
int AppCustomMessageBox(const quor::String& message, const std::vector<qwx::DialogButton>& buttons,
                        wxWindow* parent = nullptr, const quor::String& caption = {});

/// Shows an error with details, which the user can scroll and copy.
int AppDetailedMessageBox(const quor::String& message, const quor::String& details,
                          const std::vector<qwx::DialogButton>& buttons);

/// Shows a message box with a warning sign.
int showAppMessageBox(const quor::String& message, long style, wxWindow* parent = nullptr);

void showErrorMessageBox(const quor::String& message, wxWindow* parent = nullptr);
