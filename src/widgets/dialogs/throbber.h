#pragma once

#include "widgets/graphics/agg_surface.h"
#include "widgets/graphics/canvas.h"
#include "widgets/windows/anim_timer.h"
#include "widgets/windows/panel.h"

namespace qwx {

/// Turns while the program is busy. If no colour is set, it has a gentle contrast to its background.
class Throbber final : public Panel {
  public:
    enum class Style {
        Dots,
        FadingRing,
        Ring, ///< doesn't move
        Arc
    };

    /// At first it is an arc with a pixel size of 16.
    explicit Throbber(wxWindow* parent);

    void setStyle(Style newStyle);
    void setPixelSize(int size);

    void setRunning(bool run);
    bool isRunning() const { return state == State::Running; }
    /// Stops turning, and shows a closed ring. With the style `Dots`, shows nothing.
    void freeze();

    bool SetForegroundColour(const wxColour& colour) override;

  private:
    enum class State { Idle, Running, Frozen };

    void setState(State newState);
    bool isMoving() const { return state == State::Running && style != Style::Ring; }
    void tick();
    void paint(wxBitmap& bitmap);
    quor::ColourRgba colour() const;

    Canvas canvas;
    AggSurface surface;
    quor::RefCountedGuardedPtr<AnimTimer> timer; // set while the user can see it turn
    Style style = Style::Arc;
    State state = State::Idle;
    bool hasOwnColour = false;
};

/// Returns the colour half-way from the background to black or white, whichever is farther away.
quor::ColourRgba gentleContrast(quor::ColourRgba background);

} // namespace qwx
