#pragma once

#include <chrono>
#include <functional>

#include <wx/gdicmn.h>
#include <wx/timer.h>

namespace qwx {

/// Keeps a view scrolling while the user drags beyond its edges: the further outside, the faster.
class AutoScroller {
  public:
    /// One step along an axis: -1 towards the beginning, 1 towards the end.
    using Step = std::function<void(wxOrientation orientation, int direction)>;

    /// Where and how fast one axis scrolls. Direction 0 stands still.
    struct Motion {
        int direction = 0;
        std::chrono::duration<double> interval{};
    };

    /// Scrolling begins so many pixels before the edge.
    explicit AutoScroller(Step step, int edgeMargin = 20);

    /// Takes a step at once and goes on from there. While it runs, this only tells where the mouse is now.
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
