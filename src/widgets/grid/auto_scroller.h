#pragma once

#include <chrono>
#include <functional>

#include <wx/gdicmn.h>
#include <wx/timer.h>

namespace qwx {

/// Keeps a view scrolling while the user drags beyond its edges. It scrolls faster if the mouse is further
/// outside.
class AutoScroller {
  public:
    /// Scrolls by one step: towards the beginning for direction -1, and towards the end for 1.
    using Step = std::function<void(wxOrientation orientation, int direction)>;

    /// Direction and speed along one axis. Direction 0 means that the axis doesn't scroll.
    struct Motion {
        int direction = 0;
        std::chrono::duration<double> interval{};
    };

    /// Scrolling begins `edgeMargin` pixels before the edge.
    explicit AutoScroller(Step step, int edgeMargin = 20);

    /// Begins to scroll. Call it again whenever the mouse moves.
    void start(const wxRect& view, wxPoint mouse);
    void stop() { timer.Stop(); }
    bool isRunning() const { return timer.IsRunning(); }

    static Motion motionFor(int viewStart, int viewLength, int edgeMargin, int mouse);

  private:
    using Clock = std::chrono::steady_clock;

    struct Axis {
        wxOrientation orientation;
        Motion motion;
        Clock::time_point lastStep;
    };

    void onTick();
    void stepAlong(Axis& axis);

    const Step step;
    const int edgeMargin;
    wxTimer timer;
    Axis vertical{wxVERTICAL, {}, {}};
    Axis horizontal{wxHORIZONTAL, {}, {}};
};

} // namespace qwx
