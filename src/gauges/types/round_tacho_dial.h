#pragma once

#include <optional>

#include <wx/gdicmn.h>

#include "graphics/fonts/gauge_font.h"
#include "setup/sensors/colour_gradient.h"

class FontManager;
class GaugeRenderer;
class SetupItemAdaptor;
class wxImage;

/// Everything that determines how a round tacho looks: its face with the rim, ticks and labels, and its
/// needle. The dial fills a square that is as wide as the gauge. Angles grow clockwise, and 0 is straight
/// down.
struct RoundTachoDial {
    /// No pictures are made of larger dials, since no display could show them.
    static constexpr int largestPicture = 2048;

    /// Reads the values that all displays support from a gauge's item. The last four members are left out.
    explicit RoundTachoDial(const SetupItemAdaptor& gauge);

    int width;
    double angleOffset; ///< the rotation of the whole dial; all three angles are in degrees
    double startAngle;
    double endAngle;
    double startValue;
    double endValue;
    double tickInterval;
    uint16_t labelFrequency; ///< every n-th tick has a label; 0 for no labels
    uint32_t divisor;        ///< labels show the value divided by this
    GaugeFont font;
    quor::String format;
    quor::ColourRgba textColour;
    quor::ColourRgba lineColour;
    quor::ColourRgba backgroundColour;
    quor::ColourRgba fillColour; ///< the colour of needle and hub
    bool isSmooth = false;       ///< true if the needle also shows values between two ticks
    bool isTransparent = false;
    ColourGradient backgroundGradient;
    ColourGradient fillGradient;

    bool operator==(const RoundTachoDial&) const = default;

    /// Replaces the face's background by one colour.
    void overrideBackground(quor::ColourRgba colour);

    /// Returns the number of intervals between ticks; 0 if the dial has no ticks.
    int tickCount() const;
    /// Returns the angle of a value in radians, without the rotation of the dial.
    double valueToAngle(double value) const;
    /// Returns the angle at which the display shows the needle, in radians.
    double needleAngle(double value) const;

    /// Draws the face without its rotation, at the renderer's origin.
    void drawFace(GaugeRenderer& renderer) const;
    /// Draws the needle and its hub.
    void drawNeedle(GaugeRenderer& renderer, double value) const;

    /// Returns the face with its rotation. The dial is in the middle of the picture, which is larger if
    /// labels stand out. What isn't drawn is transparent. The picture is invalid if the dial has no size or
    /// is too large.
    wxImage renderRotated(FontManager& fonts) const;
};

/// Computes a picture's transparency from two images of equal size: the picture over white and over black.
wxImage alphaFromBlackAndWhite(const wxImage& overWhite, const wxImage& overBlack);
