#pragma once

class wxWindow;

namespace qwx {

/// Keeps a check box that the user is just pressing from changing its state when the button is released. Call
/// when the form is about to show something else.
void cancelPress(const wxWindow& form);

} // namespace qwx
