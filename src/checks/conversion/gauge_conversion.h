#pragma once

class ColourMapConversion;
class GaugeLosses;
class SetupItemAdaptor;
struct ConversionContext;

/// Copies the settings and gauges of an ordinary page to the target. Leaves out gauges that the display
/// doesn't support. False if a text has become too small to be read.
bool convertScreenGauges(const ConversionContext& context, const ColourMapConversion& colourMaps,
                         const SetupItemAdaptor& page, const SetupItemAdaptor& targetPage,
                         GaugeLosses& losses);
/// Copies the pictures, scaled like the gauges that show them.
void convertBitmaps(const ConversionContext& context);
