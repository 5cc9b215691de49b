#pragma once

class wxWindow;

/// Has the main window's keys of Undo, Redo and Save work in a dialog that edits the setup as the user goes.
/// Dialogs share no other shortcut with it.
void offerSetupKeys(wxWindow& dialog);
