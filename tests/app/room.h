#pragma once

#include <string>
#include <vector>

class wxWindow;

/// Returns a line for each thing in a window that users can't see completely, even by scrolling: controls
/// that reach beyond their parents, and texts that are wider than their controls.
std::vector<std::string> findWhatIsCut(const wxWindow& window);
