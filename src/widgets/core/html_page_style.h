#pragma once

#include <wx/colour.h>

#include "framework/base/string.h"

namespace qwx {

/// The colours of a short text in HTML that stands on a window of the program. They are those of the theme.
struct HtmlPageStyle {
    HtmlPageStyle();

    wxColour background;
    wxColour text;
    wxColour links;

    /// The page around a body.
    quor::String page(const quor::String& body) const;
};

} // namespace qwx
