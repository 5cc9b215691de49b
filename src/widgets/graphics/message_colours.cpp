/*
 * Picks one of two fixed colours by asking for the theme on each call, so a stored result doesn't
 * follow a later change of theme.
 */
#include "widgets/graphics/message_colours.h"

#include "widgets/graphics/theme.h"

namespace qwx {

wxColour errorTextColour() {
    return isDarkTheme() ? wxColour(255, 85, 85) : wxColour(170, 0, 0);
}

wxColour warningTextColour() {
    return isDarkTheme() ? wxColour(255, 255, 85) : wxColour(125, 95, 0);
}

wxColour successTextColour() {
    return isDarkTheme() ? wxColour(153, 255, 85) : wxColour(42, 120, 0);
}

} // namespace qwx
