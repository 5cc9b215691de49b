#pragma once

#include <initializer_list>
#include <vector>

class wxToolTip;
class wxWindow;

namespace qwx {

/// True if `window` is `around` or belongs to it, even as a pop-up such as a drop-down list. The toolkit's
/// own function leaves out pop-ups. False if either is null.
bool isInside(const wxWindow* window, const wxWindow* around);

void showAll(const std::vector<wxWindow*>& windows, bool isShown);
void enableAll(const std::vector<wxWindow*>& windows, bool isEnabled);

/// Gives a control's tool tip to its parts. Null removes it.
void shareToolTip(const wxToolTip* tip, std::initializer_list<wxWindow*> parts);

} // namespace qwx
