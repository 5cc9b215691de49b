#include "can/layout/can_cell_colours.h"

#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/variant_graphics.h"

namespace {

quor::ColourRgba tintedWindow(const wxColour& tint, double share) {
    return qwx::toColourRgba(qwx::mixColours(qwx::systemColour(wxSYS_COLOUR_WINDOW), tint, share));
}

} // namespace

std::optional<quor::ColourRgba> greyTextIf(bool isGrey) {
    if (!isGrey) return {};
    return qwx::toColourRgba(qwx::systemColour(wxSYS_COLOUR_GRAYTEXT));
}

quor::ColourRgba faultBackground() {
    return tintedWindow({255, 0, 0}, 0.25);
}

quor::ColourRgba overlapBackground() {
    return tintedWindow({255, 153, 0}, 0.4);
}
