#pragma once

#include <wx/colour.h>
#include <wx/font.h>

class wxWindow;

namespace qwx {

/// The font and the colour of headings, such as on a large button. Other texts have the window's own font.
wxFont mainInstructionFont(const wxWindow& window);
wxColour mainInstructionColour();

} // namespace qwx
