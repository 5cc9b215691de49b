#pragma once

#include <wx/colour.h>
#include <wx/font.h>

class wxWindow;

namespace qwx {

/// The heading of a dialog or of a large button, whose other texts have the window's own font.
wxFont mainInstructionFont(const wxWindow& window);
wxColour mainInstructionColour();

} // namespace qwx
