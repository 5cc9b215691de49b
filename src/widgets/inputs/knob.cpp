/*
 * Turns pointer drags and program calls into a position from 0 to 1, and paints it as a ring with
 * a pointer. All changes go through turnTo(), which limits the position and invalidates the
 * canvas; setPosition() then emits the value, while showPosition() stays silent. Offset and scale
 * map the position to the value. A drag begins with a press and ends with a release, with the loss
 * of the capture or with the knob itself.
 */
#include "widgets/inputs/knob.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <agg_arc.h>

#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/theme.h"

namespace qwx {

namespace {

using std::numbers::pi;

constexpr int smallestSize = 16;
// The same turn as one unit of normal dragging.
constexpr double smallStep = 1.0 / 256;
constexpr double dragDistance = 256; // the distance that turns the knob from one end to the other
constexpr double fineDivisor = 10;

constexpr double trackStart = pi / 6; // clockwise from the lowest point
// The track covers 300 degrees. It starts 30 degrees past the lowest point and ends 30 degrees
// before it, which leaves a gap of 60 degrees at the bottom.
constexpr double trackLength = 5 * pi / 3;

constexpr quor::ColourRgba trackColour{77, 77, 77};
constexpr quor::ColourRgba trackColourOnDark{128, 128, 128};
constexpr quor::ColourRgba turnedColour{255, 51, 51};

/// Draws a knob in the middle of a surface.
class Painter {
  public:
    explicit Painter(AggSurface& surface)
        : surface(surface),
          centreX(surface.width() / 2.0),
          centreY(surface.height() / 2.0),
          radius(std::min(centreX, centreY) - 1),
          ringWidth(radius / 2) {}

    void ring(double length, double extraWidth, quor::ColourRgba colour) {
        // The stroke extends to both sides of its line. With a radius of 20, the ring is 10 wide
        // and its line lies at 15, so it covers 10 to 20.
        const double middle = radius - ringWidth / 2;
        agg::arc line(centreX, centreY, middle, middle, aggAngle(0), aggAngle(length));
        surface.strokeShape(line, ringWidth + extraWidth, colour);
    }

    void pointer(double length, double width, quor::ColourRgba colour) {
        agg::path_storage line;
        line.move_to(centreX, centreY);
        // Half the track is 150 degrees, which gives 90 + 30 + 150 = 270 degrees, clockwise from
        // the right: straight up.
        line.line_to(centreX + radius * std::cos(aggAngle(length)),
                     centreY + radius * std::sin(aggAngle(length)));
        surface.strokeShape(line, width, colour);
    }

  private:
    /// Returns AGG's angle for a place on the track. It is clockwise from the right.
    static double aggAngle(double length) { return pi / 2 + trackStart + length; }

    AggSurface& surface;
    const double centreX, centreY, radius, ringWidth;
};

} // namespace

Knob::Knob(wxWindow* parent) : Panel(parent, wxBORDER_NONE, "control"), drag(*this, wxCURSOR_HAND) {
    setFocusRule(FocusRule::Refuses);
    SetMinSize({smallestSize, smallestSize});
    canvas.attach(this, [this](wxBitmap& bitmap) { paint(bitmap); });
    systemColoursChanged().connect(this, [this] { canvas.invalidate(); });
    for (const auto& type : {wxEVT_LEFT_DOWN, wxEVT_LEFT_UP, wxEVT_LEFT_DCLICK, wxEVT_MIDDLE_DOWN,
                             wxEVT_MIDDLE_UP, wxEVT_MIDDLE_DCLICK, wxEVT_RIGHT_DCLICK, wxEVT_MOTION})
        Bind(type, &Knob::onMouse, this);
    Bind(wxEVT_MOUSE_CAPTURE_LOST, [this](wxMouseCaptureLostEvent&) { endDrag(); });
}

Knob::~Knob() {
    endDrag();
}

bool Knob::turnTo(double position) {
    position = std::clamp(position, 0.0, 1.0);
    // NaN passes through the clamp unchanged and is refused here. Comparing after the clamp means
    // that turning further at an end counts as no change.
    if (std::isnan(position) || position == turned) return false;
    turned = position;
    canvas.invalidate();
    return true;
}

void Knob::setPosition(double position) {
    if (turnTo(position)) valueChanged.emit(value());
}

void Knob::showPosition(double position) {
    turnTo(position);
}

void Knob::setValue(double value) {
    // With offset 10 and scale 20, the value 15 gives the position 0.25.
    setPosition((value - offset) / scale);
}

void Knob::setOffset(double newOffset) {
    // The position stays, so nothing is painted or emitted.
    offset = newOffset;
}

void Knob::setScale(double newScale) {
    // A scale of 0 is ignored, as setValue() divides by it.
    if (newScale != 0) scale = newScale;
}

void Knob::stepBy(int steps) {
    setPosition(turned + steps * smallStep);
}

BuddyTraits Knob::ownBuddyTraits() const {
    return {offset, offset + scale, smallStep};
}

void Knob::onMouse(wxMouseEvent& event) {
    const quor::Guard self(this);
    if (event.ButtonDClick()) doubleClicked.emit(event.GetButton());
    // A slot of doubleClicked may have destroyed the knob.
    if (!self.isAlive()) return;
    if (event.GetButton() == wxMOUSE_BTN_RIGHT) {
        event.Skip();
    } else if ((event.ButtonDown() || event.ButtonDClick()) && !drag.isRunning()) {
        drag.begin(event.GetPosition());
        dragStarted.emit();
    } else if (drag.isRunning()) {
        turnWithPointer(event.ControlDown());
        if (self.isAlive() && event.ButtonUp()) endDrag();
    }
}

void Knob::turnWithPointer(bool finely) {
    const int rise = drag.takeRise();
    const quor::Guard self(this);
    // A rise of 64 turns the knob by 64 / 256 = 0.25, or by 0.025 in fine mode.
    setPosition(turned + rise / (finely ? dragDistance * fineDivisor : dragDistance));
    if (self.isAlive()) Update();
}

void Knob::endDrag() {
    // Several events can end the same drag, and this keeps dragEnded to one emission for each.
    if (!drag.isRunning()) return;
    drag.end();
    dragEnded.emit();
}

void Knob::paint(wxBitmap& bitmap) {
    const wxNativePixelData pixels(bitmap, canvas.shownPixels());
    if (!surface.attach(pixels)) return;
    surface.clear(toColourRgba(GetBackgroundColour()));
    // At a size of 2 the radius would be 0, so only the background is drawn.
    if (std::min(surface.width(), surface.height()) > 2) {
        const double length = turned * trackLength;
        Painter painter(surface);
        painter.ring(trackLength, 0, isDarkTheme() ? trackColourOnDark : trackColour);
        // The turned part is one pixel wider than the track, so it covers the track's smoothed
        // edges. At position 0 it is left out.
        if (turned > 0) painter.ring(length, 1, turnedColour);
        painter.pointer(length, 2, toColourRgba(GetForegroundColour()));
    }
    surface.detach();
}

} // namespace qwx
