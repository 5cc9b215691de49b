#pragma once

class wxWindow;

/// Has the main window's keys of Undo and Redo work in a dialog that edits the setup, too. Dialogs share no
/// other shortcut with it.
void offerUndoKeys(wxWindow& dialog);
