#pragma once

#include <cstddef>

class CanPortsManager;
class wxWindow;

// The first two ask whether captured records may be lost, unless the user has switched that off.

bool confirmClearingCapture(wxWindow* window, size_t portNumber);
/// Before the program ends. It agrees without a question when no port has records that aren't saved.
bool confirmLeavingCaptures(wxWindow* window, const CanPortsManager& ports);
/// Offers to save what ports had captured when the program crashed, or was ended. What the user neither saves
/// nor discards is offered again at the next start.
void offerLeftCaptures(wxWindow* window);
