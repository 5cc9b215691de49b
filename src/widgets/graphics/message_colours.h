#pragma once

#include <wx/colour.h>

namespace qwx {

// The colours of texts about errors, warnings and success. They can be read on the background of the present
// theme.

wxColour errorTextColour();
wxColour warningTextColour();
wxColour successTextColour();

} // namespace qwx
