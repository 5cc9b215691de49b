#pragma once

#include <initializer_list>
#include <vector>

class wxToolTip;
class wxWindow;

namespace qwx {

/// Whether a window is the other one or belongs to it, as a list that drops down from it does: the toolkit's
/// own question stops at pop-ups. Neither is null's.
bool isInside(const wxWindow* window, const wxWindow* around);

void showAll(const std::vector<wxWindow*>& windows, bool isShown);
void enableAll(const std::vector<wxWindow*>& windows, bool isEnabled);

/// The parts of a control show its tool tip, or none for null.
void shareToolTip(const wxToolTip* tip, std::initializer_list<wxWindow*> parts);

} // namespace qwx
