#pragma once

#include <functional>

#include "framework/base/string.h"

class wxTextCtrl;
class wxWindow;

namespace qwx {

/// Notes a text that its field can't read. Call when the user has left the field, and it shows its former
/// value again. `reason` is a whole sentence, or empty.
void noteUnreadText(wxTextCtrl& field, const quor::String& text, const quor::String& reason = {});
/// Runs a function that commits a text. Returns false if the field couldn't read it.
bool isRead(const std::function<void()>& commit);
/// Forgets the last unread text. Call when the user has gone on, and so has seen that the field shows its
/// former value.
void forgetUnreadText();

/// Tells the user about the last unread text, and puts the text back into its field. Returns false if there
/// is none, or if its field isn't in this dialog. Dialogs call this function before they take their fields'
/// values.
bool tellUnreadText(wxWindow& dialog);

} // namespace qwx
