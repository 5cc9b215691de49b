#pragma once

#include "framework/base/string.h"

class wxTextCtrl;
class wxWindow;

namespace qwx {

/// Notes a text that its field couldn't read when the user left the field. `reason` is a whole sentence, or
/// empty.
void noteUnreadText(wxTextCtrl& field, const quor::String& text, const quor::String& reason = {});
/// Forgets the last unread text. Call it when the user goes on to another field.
void forgetUnreadText();

/// Tells the user about the last unread text, and puts the text back into its field. Returns false if the
/// dialog has no unread text. Dialogs call this function before they read their fields.
bool tellUnreadText(wxWindow& dialog);

} // namespace qwx
