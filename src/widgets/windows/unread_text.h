#pragma once

#include <functional>

#include "framework/base/string.h"

class wxTextCtrl;
class wxWindow;

namespace qwx {

/// The user has left this text in a field that can't read it, and now shows its former value again. The
/// reason is a whole sentence, or empty.
void noteUnreadText(wxTextCtrl& field, const quor::String& text, const quor::String& reason = {});
/// Runs what commits a text, and answers whether its field could read it.
bool isRead(const std::function<void()>& commit);
/// The user has gone on, and has seen what the field shows.
void forgetUnreadText();

/// For a dialog that is about to take its fields' values. Tells the user of the text noted last, and puts it
/// back into its field. False when there is none in this window.
bool tellUnreadText(wxWindow& dialog);

} // namespace qwx
