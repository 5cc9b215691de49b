#pragma once

class wxWindow;

namespace qwx {

/// For whoever shows something else in a form: a check box that the user is pressing there keeps its state
/// when the button comes up.
void cancelPress(const wxWindow& form);

} // namespace qwx
