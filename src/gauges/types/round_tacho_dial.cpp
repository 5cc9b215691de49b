/*
 * Draws a round dial with its scale, labels and needle from values that the constructor reads once
 * from a setup item. valueToAngle() places ticks, labels and needle alike, without the gauge's
 * rotation. renderRotated() makes a transparent picture of the face and turns it, while
 * drawNeedle() adds the rotation to its own angle, so the two match when the needle is drawn over
 * the picture.
 */
#include "gauges/types/round_tacho_dial.h"

#include <algorithm>
#include <array>
#include <cmath>

#include <agg_basics.h>
#include <wx/image.h>

#include "gauges/gauge_renderer.h"
#include "gauges/types/bar_scale.h"
#include "gauges/types/needle_geometry.h"
#include "graphics/bitmaps/graphic_transform.h"
#include "graphics/colours/gradient_span.h"
#include "setup/channels/gauge_format.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

using quor::ColourRgba;

namespace {

constexpr ColourRgba dialWhite{255, 255, 255};

bool hasColours(const ColourGradient& gradient) {
    return gradient.style != ColourGradient::Style::None;
}

// The dial is square, so half the width serves as the centre for both axes.
wxPoint pointOnDial(const RoundTachoDial& dial, double radius, double angle) {
    return truncateToPixels(pointAround({dial.width * 0.5, dial.width * 0.5}, radius, angle));
}

wxRect rimOf(const RoundTachoDial& dial) {
    return {1, 1, dial.width - 2, dial.width - 2};
}

/// A label of the scale, and its top left corner.
struct DialLabel {
    quor::String text;
    wxPoint corner;
};

double valueAtTick(const RoundTachoDial& dial, int tick) {
    return tick * dial.tickInterval + dial.startValue;
}

/// Returns the labels, and sets their font.
std::vector<DialLabel> prepareLabels(const RoundTachoDial& dial, GaugeRenderer& renderer) {
    std::vector<DialLabel> labels;
    const int count = dial.tickCount();
    // A frequency of 0 would keep the loop below from advancing.
    if (count == 0 || dial.labelFrequency == 0) return labels;
    const GaugeFormat format(dial.format);
    // The font must be set before textHeight() is asked, and the callers rely on it for drawing
    // and measuring.
    renderer.setFont(dial.font, dial.textColour);
    const int halfLine = renderer.textHeight() / 2;
    // Labels are placed by their top left corner, so the circle is moved up by half a line and a
    // little to the left to make the text sit around its place.
    const wxRealPoint centre(dial.width * 0.5 - 4, dial.width * 0.5 - halfLine);
    // With 10 steps and a frequency of 3, the ticks 0, 3, 6 and 9 get labels.
    for (int tick = 0; tick <= count; tick += dial.labelFrequency) {
        const double value = valueAtTick(dial, tick);
        labels.push_back(
            {format.format(value / std::max(1u, dial.divisor)),
             truncateToPixels(pointAround(centre, dial.width * 2.0 / 5, dial.valueToAngle(value)))});
    }
    return labels;
}

bool hasBackgroundGradient(const RoundTachoDial& dial) {
    return !dial.isTransparent && hasColours(dial.backgroundGradient);
}

void fillBackgroundGradient(const RoundTachoDial& dial, GaugeRenderer& renderer) {
    const wxRect rim = rimOf(dial);
    // A corner radius of half the width turns the rectangle into a circle.
    renderer.fillRoundedRectangleGradient(rim, rim.width / 2, dial.backgroundGradient,
                                          spanOver(renderer.toBitmap(rim), dial.backgroundGradient));
}

void drawRim(const RoundTachoDial& dial, GaugeRenderer& renderer) {
    renderer.setPen(dial.lineColour);
    // The gradient is already on the bitmap at this point, so an opaque brush would cover it.
    renderer.setBrush(dial.isTransparent || hasBackgroundGradient(dial) ? ColourRgba{.alpha = 0}
                                                                        : dial.backgroundColour);
    renderer.drawEllipse(rimOf(dial));
}

void drawDialScale(const RoundTachoDial& dial, GaugeRenderer& renderer) {
    const int count = dial.tickCount();
    if (count == 0) return;
    renderer.setPen(dial.lineColour);
    for (int tick = 0; tick <= count; ++tick) {
        const double angle = dial.valueToAngle(valueAtTick(dial, tick));
        renderer.drawLine(pointOnDial(dial, dial.width * 9.0 / 20, angle),
                          pointOnDial(dial, (dial.width - 2) * 0.5, angle));
    }
    for (const DialLabel& label : prepareLabels(dial, renderer)) renderer.drawText(label.text, label.corner);
}

/// Returns how far labels can stand out beyond the dial when it is turned.
int marginFor(const RoundTachoDial& dial, FontManager& fonts) {
    const double middle = dial.width * 0.5;
    double reach = middle;
    // This renderer has no bitmap; it serves for measuring alone.
    GaugeRenderer renderer(fonts);
    for (const DialLabel& label : prepareLabels(dial, renderer)) {
        wxRect box(label.corner + wxPoint(dial.font.offsetX, dial.font.offsetY),
                   renderer.measureText(label.text));
        box.Inflate(renderer.textHeight() / 4); // slanted letters are wider than measured
        // Takes the distance from the middle to the farthest corner of the label, since a rotation
        // can carry that corner to any side.
        const double x = std::max(middle - box.x, box.x + box.width - middle);
        const double y = std::max(middle - box.y, box.y + box.height - middle);
        reach = std::max(reach, std::hypot(x, y));
    }
    // The limit keeps the margins on both sides from enlarging the picture much beyond
    // largestPicture. It needs a width no larger than that, which renderRotated() ensures.
    return std::min(int(std::ceil(reach - middle)), (RoundTachoDial::largestPicture - dial.width) / 2);
}

} // namespace

RoundTachoDial::RoundTachoDial(const SetupItemAdaptor& gauge)
    : width(gauge.getValueOr<uint16_t>(VID_SIZEX, 0)),
      angleOffset(gauge.getValueOr<double>(VID_ANGLE_DEGREES, 0)),
      startAngle(gauge.getValueOr<uint16_t>(VID_RT_START_ANGLE, 315)),
      endAngle(gauge.getValueOr<uint16_t>(VID_RT_END_ANGLE, 225)),
      startValue(gauge.getValueOr<double>(VID_MIN, 0)),
      endValue(gauge.getValueOr<double>(VID_MAX, 10)),
      tickInterval(gauge.getValueOr<double>(VID_GRATICULE_SIZE, 1)),
      labelFrequency(gauge.getValueOr<uint16_t>(VID_GRTCL_LABEL_FREQ, 1)),
      divisor(gauge.getValueOr<uint32_t>(VID_DIVISOR, 1)),
      font(gauge),
      format(gauge.getString(VID_FORMAT)),
      textColour(gauge.getColour(VID_TEXT_RGB, {})),
      lineColour(gauge.getColour(VID_LINE_RGB, {})),
      backgroundColour(gauge.getColour(VID_BK_RGB, {})),
      fillColour(gauge.getColour(VID_FILL_RGB, {})) {
    // A width that is absent or 0 is replaced by the value of the other size entry.
    if (width == 0) width = gauge.getValueOr<uint16_t>(VID_SIZE, 0);
    if (format.empty()) format = "#";
}

void RoundTachoDial::overrideBackground(ColourRgba colour) {
    backgroundColour = colour;
    // The gradient must go too, because drawRim() would otherwise ignore the new colour.
    backgroundGradient = {};
    isTransparent = false;
}

int RoundTachoDial::tickCount() const {
    const double steps = tickInterval > 0 ? stepsIn(endValue - startValue, tickInterval) : 0;
    // Too many steps, or a count that isn't a number, give 0, and callers then draw neither ticks
    // nor labels. Their loops include both ends, so a count of 10 means eleven ticks.
    return steps > 0 && steps < BarScale::mostSegments + 1 ? int(steps) : 0;
}

double RoundTachoDial::valueToAngle(double value) const {
    // Without a finite, rising scale the result is the start angle.
    const bool hasPlace =
        std::isfinite(value) && std::isfinite(endValue - startValue) && startValue < endValue;
    const double share =
        hasPlace ? (std::clamp(value, startValue, endValue) - startValue) / (endValue - startValue) : 0;
    // An end below the start passes through zero. From 315 to 225 the sweep is 270, so 5 on a
    // scale from 0 to 10 gives 450 degrees, the same direction as 90.
    const double sweep = endAngle - startAngle + (endAngle < startAngle ? 360 : 0);
    return agg::deg2rad(share * sweep + startAngle);
}

double RoundTachoDial::needleAngle(double value) const {
    // Moves the needle to the nearest tick: with start 0 and interval 2, 4.9 becomes 4. Values at
    // or beyond the ends are left out, so the end is reached even if no tick lies there. A result
    // past the end is limited by valueToAngle().
    if (!isSmooth && std::isfinite(tickInterval) && tickInterval > 0 && startValue < value &&
        value < endValue)
        value = std::round((value - startValue) / tickInterval) * tickInterval + startValue;
    return valueToAngle(value) + agg::deg2rad(angleOffset);
}

void RoundTachoDial::drawFace(GaugeRenderer& renderer) const {
    if (hasBackgroundGradient(*this)) fillBackgroundGradient(*this, renderer);
    drawRim(*this, renderer);
    drawDialScale(*this, renderer);
}

void RoundTachoDial::drawNeedle(GaugeRenderer& renderer, double value) const {
    const double angle = needleAngle(value);
    const int middle = width / 2;
    const int halfBase = width / 30;
    // The tip comes first, and the base corners lie a quarter turn to either side of the centre.
    // At width 200 the tip is 90 from the middle and the corners are 6 from it.
    const std::array corners{pointOnDial(*this, middle - 10, angle),
                             pointOnDial(*this, halfBase, angle - agg::pi / 2),
                             pointOnDial(*this, halfBase, angle + agg::pi / 2)};
    const bool hasGradient = hasColours(fillGradient);
    const GradientSpan span = spanOver(renderer.toBitmap(rimOf(*this)), fillGradient);
    renderer.setPen(fillColour);
    renderer.setBrush(fillColour);
    // Dials narrower than 60 have a half base below 2, too thin for a polygon.
    if (halfBase < 2)
        renderer.drawLine({middle, middle}, corners.front());
    else if (hasGradient)
        renderer.fillPolygonGradient(corners, fillGradient, span);
    else
        renderer.fillPolygon(corners);

    const int hubRadius = halfBase + 3;
    // Growing a single pixel keeps the hub centred on it: radius 9 gives a rectangle of 19 pixels.
    const wxRect hub = wxRect(middle, middle, 1, 1).Inflate(hubRadius);
    if (hasGradient)
        renderer.fillRoundedRectangleGradient(hub, hubRadius, fillGradient, span);
    else
        renderer.fillEllipse(hub);
}

wxImage RoundTachoDial::renderRotated(FontManager& fonts) const {
    // Returns an invalid image for a width outside the range, before the margin is computed from
    // it.
    if (width <= 0 || width > largestPicture) return {};
    const int margin = marginFor(*this, fonts);
    const int side = 2 * (width / 2 + margin) + 1; // the needle turns about the middle of a pixel
    // Draws the same content over white and over black and recovers the transparency from both
    // pictures, so the function passed in must draw alike each time.
    const auto rendered = [&](const auto& draw) {
        const auto renderOver = [&](ColourRgba ground) {
            wxImage picture(side, side, false);
            GaugeRenderer renderer(fonts);
            renderer.attachBitmap(picture);
            renderer.setBrush(ground);
            renderer.clear();
            // Shifts the origin by the margin, so the drawing code can go on using the dial's own
            // coordinates.
            renderer.setOrigin({margin, margin});
            draw(renderer);
            renderer.detachBitmap();
            return picture;
        };
        return alphaFromBlackAndWhite(renderOver(dialWhite), renderOver({}));
    };
    if (angleOffset == 0) return rendered([&](GaugeRenderer& renderer) { drawFace(renderer); });

    // Turns a finished layer as a picture. Layers are turned one by one, so that the rim can be
    // drawn unturned between them.
    const auto turned = [&](const auto& draw) {
        return rotateBitmapSmoothly(rendered([&](GaugeRenderer& renderer) { draw(*this, renderer); }),
                                    angleOffset);
    };
    // The layers already contain the margin, so this corner cancels the shifted origin.
    const wxPoint corner(-margin, -margin);
    const wxImage scale = turned(drawDialScale);
    const wxImage background = hasBackgroundGradient(*this) ? turned(fillBackgroundGradient) : wxImage();
    return rendered([&](GaugeRenderer& renderer) {
        // The order matters: the rim may fill the dial with its background colour, so the scale
        // must follow it, while a gradient lies below and shows through the rim's transparent
        // brush.
        renderer.drawBitmap(background, corner);
        drawRim(*this, renderer); // a turned rim would have gaps
        renderer.drawBitmap(scale, corner);
    });
}

// Both pictures must have the same size, since the loop takes its length from the one over white.
wxImage alphaFromBlackAndWhite(const wxImage& overWhite, const wxImage& overBlack) {
    if (!overWhite.IsOk() || !overBlack.IsOk()) return {};
    wxImage picture(overWhite.GetSize());
    picture.SetAlpha();
    const unsigned char *white = overWhite.GetData(), *black = overBlack.GetData();
    unsigned char* colour = picture.GetData();
    for (unsigned char& alpha :
         std::span(picture.GetAlpha(), size_t(picture.GetWidth()) * picture.GetHeight())) {
        // What differs between the grounds is the light let through, averaged over three channels.
        // A pixel of 227 over white and 100 over black differs by 127 and gets alpha 128.
        const int letThrough = (white[0] - black[0] + white[1] - black[1] + white[2] - black[2] + 2) / 3;
        alpha = uint8_t(255 - std::max(0, letThrough));
        for (int channel = 0; channel < 3; ++channel, ++white, ++black, ++colour)
            if (alpha != 0) *colour = uint8_t(std::clamp((*white - 255 + alpha) * 255 / alpha, 0, 255));
    }
    return picture;
}
