#pragma once

#include "widgets/dialogs/task_dialog.h"

// Every text that these show is in the log too. While the calling thread suppresses messages (see
// `quor::MessageSuppression`), they show and log nothing, keep the text, and answer `wxID_CANCEL` at once.

/// The program's message box. The style is made of the toolkit's flags, such as `wxYES_NO | wxICON_QUESTION`;
/// the answer is the id of the button, such as `wxID_YES`.
int AppMessageBox(const quor::String& message, long style = wxOK, wxWindow* parent = nullptr);

/// One with buttons of the caller's own. The window's title is the caption with the program's name.
int AppCustomMessageBox(const quor::String& message, const qwx::Icon& icon,
                        const std::vector<qwx::DialogButton>& buttons, wxWindow* parent = nullptr,
                        const quor::String& caption = {});
/// The same with a question mark.
int AppCustomMessageBox(const quor::String& message, const std::vector<qwx::DialogButton>& buttons,
                        wxWindow* parent = nullptr, const quor::String& caption = {});

/// An error with details, which the user may scroll and copy.
int AppDetailedMessageBox(const quor::String& message, const quor::String& details,
                          const std::vector<qwx::DialogButton>& buttons);

/// A message box with the sign of a warning.
int showAppMessageBox(const quor::String& message, long style, wxWindow* parent = nullptr);

/// Tells the user what went wrong.
void showErrorMessageBox(const quor::String& message, wxWindow* parent = nullptr);
