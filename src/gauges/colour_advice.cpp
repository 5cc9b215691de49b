/*
 * Returns a warning only if there is a channel, it has display units and the style of the map is
 * None; otherwise the text is empty.
 */
#include "gauges/colour_advice.h"

#include "framework/base/translate.h"
#include "graphics/colours/gauge_colour_map.h"
#include "setup/channels/setup_channel.h"

quor::String adviceOnColour(const SetupChannel* channel, const GaugeColourMap& map) {
    if (!channel || channel->displayUnits().isEmpty() || map.value().style != ColourGradient::Style::None)
        return {};
    return quor::translate(
               "Without a Colour Map, the number of '%0' is taken as the colour, which is hardly "
               "ever meant")
        .arg(channel->displayName());
}
