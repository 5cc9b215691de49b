#include "gauges/types/round_tacho_dial.h"

#include <algorithm>
#include <array>
#include <cmath>

#include <agg_ellipse.h>
#include <wx/image.h>

#include "gauges/gauge_renderer.h"
#include "gauges/types/bar_scale.h"
#include "gauges/types/needle_geometry.h"
#include "graphics/bitmaps/graphic_transform.h"
#include "graphics/colours/gradient_span.h"
#include "setup/channels/gauge_format.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"
#include "widgets/graphics/agg_surface.h"

using quor::ColourRgba;

namespace {

constexpr ColourRgba dialWhite{255, 255, 255};

bool hasColours(const ColourGradient& gradient) {
    return gradient.style != ColourGradient::Style::None;
}

wxPoint pointOnDial(const RoundTachoDial& dial, double radius, double angle) {
    return truncateToPixels(pointAround({dial.width * 0.5, dial.width * 0.5}, radius, angle));
}

wxRect rimOf(const RoundTachoDial& dial) {
    return {1, 1, dial.width - 2, dial.height - 2};
}

void drawDialScale(const RoundTachoDial& dial, GaugeRenderer& renderer) {
    const int count = dial.tickCount();
    if (count == 0) return;
    const auto valueAt = [&](int tick) { return tick * dial.tickInterval + dial.startValue; };
    for (int tick = 0; tick <= count; ++tick) {
        const double angle = dial.valueToAngle(valueAt(tick));
        renderer.drawLine(pointOnDial(dial, dial.width * 9.0 / 20, angle),
                          pointOnDial(dial, (dial.width - 2) * 0.5, angle));
    }
    if (dial.labelFrequency == 0) return;
    const GaugeFormat format(dial.format);
    renderer.setFont(dial.font, dial.textColour);
    const int halfLine = renderer.textHeight() / 2;
    const wxRealPoint centre(dial.width * 0.5 - 4, dial.width * 0.5 - halfLine);
    for (int tick = 0; tick <= count; tick += dial.labelFrequency) {
        const wxRealPoint corner =
            pointAround(centre, dial.width * 2.0 / 5, dial.valueToAngle(valueAt(tick)));
        renderer.drawText(format.format(valueAt(tick) / std::max(1u, dial.divisor)),
                          truncateToPixels(corner));
    }
}

/// Draws the face over a colour, which is visible only if the face is transparent.
wxImage renderFaceOver(const RoundTachoDial& dial, ColourRgba ground, FontManager& fonts) {
    const wxRect all(0, 0, dial.width, dial.height);
    wxImage picture(all.GetSize());
    if (!picture.IsOk()) return picture;
    GaugeRenderer renderer(fonts);
    renderer.attachBitmap(picture);
    renderer.setBrush(dial.isTransparent ? ground : dial.backgroundColour);
    if (!dial.isTransparent && hasColours(dial.backgroundGradient))
        renderer.fillRectangleGradient(all, dial.backgroundGradient, spanOver(all, dial.backgroundGradient));
    else
        renderer.fillRectangle(all);
    dial.drawFace(renderer);
    renderer.detachBitmap();
    return picture;
}

/// Makes everything outside of a circle transparent, and draws a line along the circle.
void cutToRim(wxImage& picture, ColourRgba rimColour) {
    const wxSize size = picture.GetSize();
    const double radius = std::max(0.0, std::min(size.x, size.y) * 0.5 - 1.5);
    agg::ellipse circle(size.x * 0.5, size.y * 0.5, radius, radius);
    wxImage disc(size), rim(size);
    qwx::AggSurface surface;
    surface.attach(disc);
    surface.fillShape(circle, dialWhite);
    surface.attach(rim);
    surface.strokeShape(circle, 1, dialWhite);

    unsigned char *const colours = picture.GetData(), *const alphas = picture.GetAlpha();
    const unsigned char *const inDisc = disc.GetData(), *const onRim = rim.GetData();
    const std::array line{rimColour.red, rimColour.green, rimColour.blue};
    for (size_t pixel = 0; pixel < size_t(size.x) * size.y; ++pixel) {
        const int front = onRim[3 * pixel] * 255;
        const int behind = alphas[pixel] * inDisc[3 * pixel] * (255 - onRim[3 * pixel]) / 255;
        alphas[pixel] = uint8_t((front + behind + 127) / 255);
        if (front == 0) continue;
        for (size_t channel = 0; channel < 3; ++channel) {
            unsigned char& own = colours[3 * pixel + channel];
            own = uint8_t((line[channel] * front + own * behind) / (front + behind));
        }
    }
}

} // namespace

RoundTachoDial::RoundTachoDial(const SetupItemAdaptor& gauge)
    : width(gauge.getValueOr<uint16_t>(VID_SIZEX, 0)),
      height(gauge.getValueOr<uint16_t>(VID_SIZEY, 0)),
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
      fillColour(gauge.getColour(VID_FILL_RGB, {})),
      isSmooth(gauge.getInteger(VID_SMOOTH) != 0),
      isTransparent(gauge.getInteger(VID_TRANSPARENT) != 0) {
    if (width == 0) {
        width = gauge.getValueOr<uint16_t>(VID_SIZE, 0);
        if (height == 0) height = width;
    }
    if (format.empty()) format = "#";
    using FillType = ColourGradient::FillType;
    for (const SetupItemAdaptor& child : gauge.childRange(TID_COLOUR_GRADIENT)) {
        const auto type = child.getValueOr<FillType>(VID_GRADIENT_TYPE, FillType::None);
        if (type != FillType::Fill && type != FillType::Background) continue;
        ColourGradient& gradient = type == FillType::Fill ? fillGradient : backgroundGradient;
        gradient = {};
        gradient.readFromItem(child);
    }
}

void RoundTachoDial::overrideBackground(ColourRgba colour) {
    backgroundColour = colour;
    backgroundGradient = {};
    isTransparent = false;
}

int RoundTachoDial::tickCount() const {
    const double steps = tickInterval > 0 ? (endValue - startValue) / tickInterval : 0;
    return steps > 0 && steps < BarScale::mostSegments + 1 ? int(steps) : 0;
}

double RoundTachoDial::valueToAngle(double value) const {
    const bool hasPlace =
        std::isfinite(value) && std::isfinite(endValue - startValue) && startValue < endValue;
    const double share =
        hasPlace ? (std::clamp(value, startValue, endValue) - startValue) / (endValue - startValue) : 0;
    const double sweep = endAngle - startAngle + (endAngle < startAngle ? 360 : 0);
    return agg::deg2rad(share * sweep + startAngle);
}

double RoundTachoDial::needleAngle(double value) const {
    if (!isSmooth && std::isfinite(tickInterval) && tickInterval > 0 && startValue < value &&
        value < endValue)
        value = std::round((value - startValue) / tickInterval) * tickInterval + startValue;
    return valueToAngle(value) + agg::deg2rad(angleOffset);
}

void RoundTachoDial::drawFace(GaugeRenderer& renderer) const {
    const wxRect rim = rimOf(*this);
    const bool hasGradient = hasColours(backgroundGradient);
    renderer.setPen(lineColour);
    renderer.setBrush(isTransparent || hasGradient ? ColourRgba{.alpha = 0} : backgroundColour);
    if (hasGradient && !isTransparent)
        renderer.fillRoundedRectangleGradient(rim, rim.width / 2, backgroundGradient,
                                              spanOver(renderer.toBitmap(rim), backgroundGradient));
    renderer.drawEllipse(rim);
    drawDialScale(*this, renderer);
}

void RoundTachoDial::drawNeedle(GaugeRenderer& renderer, double value) const {
    const double angle = needleAngle(value);
    const int middle = width / 2;
    const int halfBase = width / 30;
    const std::array corners{pointOnDial(*this, middle - 10, angle),
                             pointOnDial(*this, halfBase, angle - agg::pi / 2),
                             pointOnDial(*this, halfBase, angle + agg::pi / 2)};
    const bool hasGradient = hasColours(fillGradient);
    const GradientSpan span = spanOver(renderer.toBitmap(rimOf(*this)), fillGradient);
    renderer.setPen(fillColour);
    renderer.setBrush(fillColour);
    if (halfBase < 2)
        renderer.drawLine({middle, middle}, corners.front());
    else if (hasGradient)
        renderer.fillPolygonGradient(corners, fillGradient, span);
    else
        renderer.fillPolygon(corners);

    const int hubRadius = halfBase + 3;
    const wxRect hub = wxRect(middle, middle, 1, 1).Inflate(hubRadius);
    if (hasGradient)
        renderer.fillRoundedRectangleGradient(hub, hubRadius, fillGradient, span);
    else
        renderer.fillEllipse(hub);
}

wxImage RoundTachoDial::renderFaceBitmap(FontManager& fonts) const {
    if (std::min(width, height) <= 0 || std::max(width, height) > largestPicture) return {};
    const wxImage overWhite = renderFaceOver(*this, dialWhite, fonts);
    return isTransparent ? alphaFromBlackAndWhite(overWhite, renderFaceOver(*this, {}, fonts)) : overWhite;
}

wxImage RoundTachoDial::renderRotated(FontManager& fonts) const {
    wxImage turned = rotateBitmapSmoothly(renderFaceBitmap(fonts), angleOffset);
    if (turned.IsOk()) cutToRim(turned, lineColour);
    return turned;
}

wxImage alphaFromBlackAndWhite(const wxImage& overWhite, const wxImage& overBlack) {
    if (!overWhite.IsOk() || !overBlack.IsOk()) return {};
    wxImage picture(overWhite.GetSize());
    picture.SetAlpha();
    const unsigned char *white = overWhite.GetData(), *black = overBlack.GetData();
    unsigned char* colour = picture.GetData();
    for (unsigned char& alpha :
         std::span(picture.GetAlpha(), size_t(picture.GetWidth()) * picture.GetHeight())) {
        const int letThrough = (white[0] - black[0] + white[1] - black[1] + white[2] - black[2] + 2) / 3;
        alpha = uint8_t(255 - std::max(0, letThrough));
        for (int channel = 0; channel < 3; ++channel, ++white, ++black, ++colour)
            if (alpha != 0) *colour = uint8_t(std::clamp((*white - 255 + alpha) * 255 / alpha, 0, 255));
    }
    return picture;
}
