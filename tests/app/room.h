#pragma once

#include <string>
#include <vector>

class wxWindow;

/// What a user can't see whole in a window, and can't scroll to either: controls that reach beyond what they
/// stand in, and texts that are wider than their control. A line for each.
std::vector<std::string> findWhatIsCut(const wxWindow& window);
