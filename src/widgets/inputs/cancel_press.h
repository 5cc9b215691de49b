#pragma once

class wxWindow;

namespace qwx {

/// Call when a form is about to show something else. If the user is just pressing a check box there, its
/// state won't change when the button is released.
void cancelPress(const wxWindow& form);

} // namespace qwx
