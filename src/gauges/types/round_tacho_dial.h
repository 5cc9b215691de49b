#pragma once

#include <optional>

#include <wx/gdicmn.h>

#include "graphics/fonts/gauge_font.h"
#include "setup/sensors/colour_gradient.h"

class FontManager;
class GaugeRenderer;
class SetupItemAdaptor;
class wxImage;

/// The look of a round tacho, as a plain value: its face with rim, ticks and labels, and its needle. It is
/// laid out in a square as wide as the dial. Angles grow clockwise from straight down.
struct RoundTachoDial {
    /// Larger dials have no pictures: no display could show them.
    static constexpr int largestPicture = 2048;

    /// From a gauge's item in any store.
    explicit RoundTachoDial(const SetupItemAdaptor& gauge);

    int width;
    int height;
    double angleOffset; ///< by which the whole dial is turned; all three in degrees
    double startAngle;
    double endAngle;
    double startValue;
    double endValue;
    double tickInterval;
    uint16_t labelFrequency; ///< every so many ticks have a label; 0 for none
    uint32_t divisor;        ///< of the labels' numbers
    GaugeFont font;
    quor::String format;
    quor::ColourRgba textColour;
    quor::ColourRgba lineColour;
    quor::ColourRgba backgroundColour;
    quor::ColourRgba fillColour; ///< of needle and hub
    bool isSmooth;               ///< the needle also stands between ticks
    bool isTransparent;
    ColourGradient backgroundGradient; ///< both of the style none where there is none
    ColourGradient fillGradient;

    bool operator==(const RoundTachoDial&) const = default;

    /// Fills the face with one colour, whatever it had.
    void overrideBackground(quor::ColourRgba colour);

    /// The steps between ticks. 0, and there are no ticks, when there would be too many.
    int tickCount() const;
    /// In radians on the face, before that is turned.
    double valueToAngle(double value) const;
    /// In radians on the display.
    double needleAngle(double value) const;

    /// Upright, at the renderer's origin.
    void drawFace(GaugeRenderer& renderer) const;
    /// With its hub.
    void drawNeedle(GaugeRenderer& renderer, double value) const;

    // Pictures of the face. They are invalid for a dial without a size, and their alpha is plain.

    /// Upright. The background fills the corners too; a transparent face has an alpha channel instead.
    wxImage renderFaceBitmap(FontManager& fonts) const;
    /// Turned by the offset, and transparent outside its rim.
    wxImage renderRotated(FontManager& fonts) const;
};

/// The picture that gives these two, which have one size, when it is laid over white and over black.
wxImage alphaFromBlackAndWhite(const wxImage& overWhite, const wxImage& overBlack);
