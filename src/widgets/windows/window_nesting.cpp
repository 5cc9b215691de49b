/*
 * Small helpers that treat several windows as one control.
 */
#include "widgets/windows/window_nesting.h"

#include <wx/tooltip.h>
#include <wx/window.h>

namespace qwx {

bool isInside(const wxWindow* window, const wxWindow* around) {
    while (window && window != around) window = window->GetParent();
    // If `around` is null, the loop climbs until `window` is null too, and the result is false.
    return window && around;
}

void showAll(const std::vector<wxWindow*>& windows, bool isShown) {
    for (wxWindow* const window : windows) window->Show(isShown);
}

void enableAll(const std::vector<wxWindow*>& windows, bool isEnabled) {
    for (wxWindow* const window : windows) window->Enable(isEnabled);
}

void shareToolTip(const wxToolTip* tip, std::initializer_list<wxWindow*> parts) {
    // A window owns its tool tip, so each part gets the text and makes its own.
    for (wxWindow* const part : parts) part->SetToolTip(tip ? tip->GetTip() : wxString());
}

} // namespace qwx
