#pragma once

#include <cstdint>

#include <wx/timer.h>

#include "framework/base/signal.h"
#include "widgets/dragging/drag_handler.h"
#include "widgets/windows/panel.h"

namespace qwx {

/// A scroll bar for views that zoom: the user moves the thumb, or drags one of its ends and thereby changes
/// how much is visible.
class ZoomScrollBar2 : public Panel, private IDragHandler {
  public:
    using Changed = quor::Signal<int64_t, int64_t, int64_t>;

    /// `wxVERTICAL` or `wxHORIZONTAL`.
    ZoomScrollBar2(wxWindow* parent, int orientation);

    /// All three tell the start, the visible length and the whole one. The first comes with each change
    /// except those of `setRange`, the others while the user drags.
    const Changed changed;
    const Changed startHandleDragged;
    const Changed thumbDragged;
    const Changed endHandleDragged;
    const quor::Signal<const wxPoint&> thumbDoubleClicked;
    /// A double click anywhere on the bar.
    const quor::Signal<const wxPoint&> doubleClicked;

    int64_t start() const { return range.start; }
    int64_t visible() const { return range.visible; }
    int64_t total() const { return range.total; }

    /// False when all are as they were.
    bool setRange(int64_t start, int64_t visible, int64_t total);
    void setRangeNotify(int64_t start, int64_t visible, int64_t total);
    void setStart(int64_t start) { setRangeNotify(start, range.visible, range.total); }
    /// Limits of the visible length; -1 for none.
    void setVisibleLimits(int64_t minimum, int64_t maximum);

    /// Both are fractions between 0 and 1: what is visible of the whole, and how far it is scrolled.
    void setZoom(double zoom, double scroll) { setZoom(zoom, scroll, range.total); }
    void setZoom(double zoom, double scroll, int64_t total);
    double zoomFraction() const;
    double scrollFraction() const;

    /// Scrolls by steps, of which the width of the bar holds as many as there is to scroll.
    void stepBy(int steps);
    /// Without handles the thumb can only be moved.
    void setHandlesEnabled(bool enable);

  private:
    enum class Part { Track, Body, StartHandle, EndHandle };
    struct Range {
        int64_t start = 0;
        int64_t visible = 1;
        int64_t total = 1;
        bool operator==(const Range&) const = default;
    };

    bool isVertical() const { return orientation == wxVERTICAL; }
    int along(wxPoint point) const { return isVertical() ? point.y : point.x; }
    int length() const;
    wxRect thumbRect() const;
    wxRect partOf(const wxRect& thumb, int start, int length) const;
    Part hitTest(wxPoint point) const;
    int64_t clampVisible(int64_t length) const;

    void paint(wxDC& dc) const;
    void onMove(wxMouseEvent& event);
    void onPress(wxMouseEvent& event);
    void onDoubleClick(wxMouseEvent& event);
    void setHotPart(Part part);

    Range dragged(int64_t units) const;
    void dragStart(const DragInfo& drag) override { dragMove(drag); }
    void dragMove(const DragInfo& drag) override;
    void dragEnd(bool, const DragInfo&) override { Refresh(); }
    bool startsAtOnce(const DragInfo&) override { return true; }

    const int orientation;
    Range range;
    Range rangeAtPress;
    int64_t minimumVisible = -1;
    int64_t maximumVisible = -1;
    Part hotPart = Part::Track;
    bool isMouseInside = false;
    bool handlesEnabled = true;
    int step = 0; // of the scrolling that goes on while the track is pressed
    wxTimer scrolling;
};

} // namespace qwx
