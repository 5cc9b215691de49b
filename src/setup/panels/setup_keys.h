#pragma once

class wxWindow;

/// Makes the main window's key for this action work in a dialog.
void offerMainKey(wxWindow& dialog, const char* action);
/// Makes the main window's keys for Undo, Redo and Save work in a dialog. Only for dialogs that change the
/// setup at once.
void offerSetupKeys(wxWindow& dialog);
