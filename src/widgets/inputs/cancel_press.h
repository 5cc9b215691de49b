#pragma once

class wxWindow;

namespace qwx {

/// Ends the press of a check box in the form, so that releasing the mouse button doesn't change the box. Call
/// when the form is about to show something else.
void cancelPress(const wxWindow& form);

} // namespace qwx
