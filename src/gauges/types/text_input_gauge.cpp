/*
 * Stores direction, background colour and justification besides the channel text, and keeps the
 * gauge's position on the display.
 */
#include "gauges/types/text_input_gauge.h"

#include <algorithm>

#include "gauges/gauge_properties.h"
#include "setup/displaytypes/display_type_info.h"

void TextInputGauge::add(const wxRect& rect) {
    ChannelTextGauge::add(rect);
    writeValues(direction, backgroundColour, justify);
}

void TextInputGauge::load() {
    ChannelTextGauge::load();
    loadValues(backgroundColour);
}

void TextInputGauge::defineProperties(GaugeProperties& rows) {
    ChannelTextGauge::defineProperties(rows);
    // add() stores the background colour for any display type, but the property appears only where
    // the type requires it.
    if (displayType().requiresBackgroundColour) defineBackgroundColourProperty(rows);
    defineFontProperty(rows);
    defineJustifyProperty(rows);
    defineColourModeProperties(rows);
}

// Limits the point, not the box: on a display 240 wide, x = 300 becomes 239 and x = -5 becomes 0.
wxPoint TextInputGauge::constrainToDisplay(wxPoint wanted, wxSize) const {
    return {std::clamp(wanted.x, 0, int(displayType().width) - 1),
            std::clamp(wanted.y, 0, int(displayType().height) - 1)};
}
