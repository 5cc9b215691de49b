#include "widgets/dialogs/throbber.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <numbers>

#include <agg_arc.h>
#include <agg_ellipse.h>
#include <agg_span_gradient.h>
#include <agg_span_interpolator_linear.h>

#include "widgets/graphics/display_scale.h"
#include "widgets/graphics/theme.h"

namespace qwx {

namespace {

using std::numbers::pi;
using namespace std::chrono_literals;

constexpr auto spinPeriod = 1000ms;
constexpr auto sweepPeriod = 2200ms;

/// Returns the share of the current period that is over.
double phase(std::chrono::duration<double> period) {
    const std::chrono::duration<double> now = std::chrono::steady_clock::now().time_since_epoch();
    return std::fmod(now / period, 1.0);
}

/// Draws the throbber in each of its styles.
class Painter {
  public:
    Painter(AggSurface& surface, quor::ColourRgba colour)
        : surface(surface),
          colour(colour),
          centreX(surface.width() / 2.0),
          centreY(surface.height() / 2.0),
          size(std::min(surface.width(), surface.height())),
          lineWidth(std::max(1.5, 0.1 * size)),
          radius((size - lineWidth) / 2) {}

    void ring() {
        agg::ellipse circle(centreX, centreY, radius, radius);
        surface.strokeShape(circle, lineWidth, colour);
    }

    void arc(double spin, double sweep) {
        const auto end = [&](double turn) { return sweep * 2 * pi + (1 - std::cos(pi * turn)) * pi; };
        agg::arc line(centreX, centreY, radius, radius, end(spin), end(std::fmod(spin + 0.7, 1)), false);
        surface.strokeShape(line, lineWidth, colour);
    }

    /// Draws a ring that fades from one side to the other.
    void fadingRing(double spin) {
        agg::ellipse circle(centreX, centreY, radius, radius);
        agg::conv_stroke<agg::ellipse> outline(circle);
        outline.width(lineWidth);
        surface.rasterizer().reset();
        surface.rasterizer().add_path(outline);

        agg::trans_affine placement = agg::trans_affine_rotation(spin * 2 * pi);
        placement *= agg::trans_affine_translation(centreX, centreY);
        placement.invert();
        agg::span_interpolator_linear<> positions(placement);
        agg::gradient_conic direction;
        auto transparent = colour;
        transparent.alpha = 0;
        const agg::gradient_linear_color<agg::rgba8> colours(toAgg(colour), toAgg(transparent));
        agg::span_gradient<agg::rgba8, agg::span_interpolator_linear<>, agg::gradient_conic,
                           const agg::gradient_linear_color<agg::rgba8>>
            spans(positions, direction, colours, 0, colours.size());
        surface.fillSpans(spans);
    }

    /// Draws a circle of dots with a gap. The dots fade from one side of the gap to the other.
    void dots(double spin) {
        constexpr int places = 8;
        const double ringRadius = (size - 1) / 2;
        const double dotRadius = ringRadius * 2 * pi / places * 0.3;
        const int empty = static_cast<int>(places * spin);
        for (int step = 1; step < places; ++step) {
            const double angle = (empty + step) % places * 2 * pi / places;
            const double distance = ringRadius - dotRadius;
            // The dot is a ring so thick that it has no hole.
            agg::ellipse dot(centreX + std::sin(angle) * distance, centreY - std::cos(angle) * distance,
                             dotRadius / 2, dotRadius / 2);
            auto faded = colour;
            faded.alpha = static_cast<unsigned char>(256 - (places - step) * 255 / places);
            surface.strokeShape(dot, dotRadius, faded);
        }
    }

  private:
    AggSurface& surface;
    const quor::ColourRgba colour;
    const double centreX, centreY, size, lineWidth, radius;
};

} // namespace

quor::ColourRgba gentleContrast(quor::ColourRgba background) {
    const int luminance =
        static_cast<int>(0.587 * background.green + 0.299 * background.red + 0.114 * background.blue);
    const int target = 255 - luminance < 128 ? 0 : 255;
    const auto halfway = [](int from, int to) {
        return static_cast<unsigned char>(static_cast<int>((from - to) * 0.5 + to));
    };
    return {halfway(background.red, target), halfway(background.green, target),
            halfway(background.blue, target), halfway(background.alpha, 255)};
}

Throbber::Throbber(wxWindow* parent) : Panel(parent, 0) {
    setPixelSize(16);
    canvas.attach(this, [this](wxBitmap& bitmap) { paint(bitmap); });
    systemColoursChanged().connect(this, [this] { canvas.invalidate(); });
}

void Throbber::setStyle(Style newStyle) {
    style = newStyle;
    canvas.invalidate();
}

void Throbber::setPixelSize(int size) {
    SetMinSize({size, size});
    SetMaxSize({size, size});
    SetSize({size, size});
}

void Throbber::setRunning(bool run) {
    if (run != isRunning()) setState(run ? State::Running : State::Idle);
}

void Throbber::freeze() {
    setState(State::Frozen);
}

void Throbber::setState(State newState) {
    state = newState;
    canvas.invalidate();
}

bool Throbber::SetForegroundColour(const wxColour& newColour) {
    hasOwnColour = newColour.IsOk();
    canvas.invalidate();
    return Panel::SetForegroundColour(newColour);
}

void Throbber::tick() {
    canvas.invalidate();
    if (isMoving() && IsShownOnScreen()) return;
    timer->tick.disconnect(this);
    timer.reset(); // the next painting sets it again
}

quor::ColourRgba Throbber::colour() const {
    return hasOwnColour ? toColourRgba(GetForegroundColour())
                        : gentleContrast(toColourRgba(GetBackgroundColour()));
}

void Throbber::paint(wxBitmap& bitmap) {
    if (isMoving() && !timer) {
        timer = AnimTimer::smoothInstance();
        timer->tick.connect(this, &Throbber::tick);
    }
    const wxNativePixelData pixels(bitmap, canvas.shownPixels());
    if (!surface.attach(pixels)) return;
    surface.clear(toColourRgba(GetBackgroundColour()));
    Painter painter(surface, colour());
    if (isMoving()) {
        const double spin = phase(spinPeriod);
        if (style == Style::Dots) painter.dots(spin);
        if (style == Style::FadingRing) painter.fadingRing(spin);
        if (style == Style::Arc) painter.arc(spin, phase(sweepPeriod));
    } else if (state != State::Idle && style != Style::Dots) {
        painter.ring();
    }
    surface.detach();
}

} // namespace qwx
