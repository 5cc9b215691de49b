#pragma once

#include <wx/colour.h>

namespace qwx {

// Of texts that tell how something went, to be read on the ground of the present theme.

wxColour errorTextColour();
wxColour warningTextColour();
wxColour successTextColour();

} // namespace qwx
