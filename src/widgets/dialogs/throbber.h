#pragma once

#include "widgets/graphics/agg_surface.h"
#include "widgets/graphics/canvas.h"
#include "widgets/windows/anim_timer.h"
#include "widgets/windows/panel.h"

namespace qwx {

/// Turns while the program is busy. Without a colour of its own it stands out gently from its background.
class Throbber final : public Panel {
  public:
    enum class Style {
        Dots,
        FadingRing,
        Ring, ///< doesn't move
        Arc
    };

    /// An arc, 16 units wide and high.
    explicit Throbber(wxWindow* parent);

    void setStyle(Style newStyle);
    void setPixelSize(int size);

    void setRunning(bool run);
    bool isRunning() const { return state == State::Running; }
    /// Stops, and shows a whole ring from now on; of dots, nothing.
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
    quor::RefCountedGuardedPtr<AnimTimer> timer; // while the user sees it move
    Style style = Style::Arc;
    State state = State::Idle;
    bool hasOwnColour = false;
};

/// Halfway from a background to black or white, whichever is farther from it.
quor::ColourRgba gentleContrast(quor::ColourRgba background);

} // namespace qwx
