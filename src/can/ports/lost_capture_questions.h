#pragma once

#include <cstddef>

class CanPortsManager;
class wxWindow;

// The first two functions ask whether captured records may be lost, and return true if the user agrees or has
// switched these questions off.

bool confirmClearingCapture(wxWindow* window, size_t portNumber);
/// Returns true without a question if no port has unsaved records. Call before the program ends.
bool confirmLeavingCaptures(wxWindow* window, const CanPortsManager& ports);
/// Offers to save the captures left by a run of the program that crashed or was ended from outside.
void offerLeftCaptures(wxWindow* window);
