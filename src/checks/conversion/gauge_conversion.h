#pragma once

class ColourMapConversion;
class GaugeLosses;
class SetupItemAdaptor;
struct ConversionContext;

/// Gives a page of the target the settings of an ordinary page and those of its gauges that the display has,
/// in the display's sizes and kinds of fonts. False when a text has become too small to be read.
bool convertScreenGauges(const ConversionContext& context, const ColourMapConversion& colourMaps,
                         const SetupItemAdaptor& page, const SetupItemAdaptor& targetPage,
                         GaugeLosses& losses);
/// Copies the pictures, which are scaled like the gauges that show them.
void convertBitmaps(const ConversionContext& context);
