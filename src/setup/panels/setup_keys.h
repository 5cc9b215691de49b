#pragma once

class wxWindow;

/// Has the main window's key of this action work in a dialog.
void offerMainKey(wxWindow& dialog, const char* action);
/// Has the main window's keys of Undo, Redo and Save work in a dialog that edits the setup as the user goes.
void offerSetupKeys(wxWindow& dialog);
