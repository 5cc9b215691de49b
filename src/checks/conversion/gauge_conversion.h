#pragma once

class ColourMapConversion;
class GaugeLosses;
class SetupItemAdaptor;
struct ConversionContext;

struct ScreenFaults {
    bool isUnreadable = false; ///< a text that could be read can't be any more
    bool isCrowded = false;    ///< gauges that stood apart cover one another
};

/// Gives a page of the target the settings of an ordinary page and those of its gauges that the display has,
/// in the display's sizes and kinds of fonts.
ScreenFaults convertScreenGauges(const ConversionContext& context, const ColourMapConversion& colourMaps,
                                 const SetupItemAdaptor& page, const SetupItemAdaptor& targetPage,
                                 GaugeLosses& losses);
/// Copies the pictures, which are scaled like the gauges that show them.
void convertBitmaps(const ConversionContext& context);
