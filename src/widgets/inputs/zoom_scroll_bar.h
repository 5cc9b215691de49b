#pragma once

#include <cstdint>

#include <wx/timer.h>

#include "framework/base/signal.h"
#include "widgets/dragging/drag_handler.h"
#include "widgets/windows/panel.h"

namespace qwx {

/// A scroll bar for views that can be zoomed. The user moves the thumb to scroll, or drags one of its ends to
/// change how much is visible.
class ZoomScrollBar2 : public Panel, private IDragHandler {
  public:
    using Changed = quor::Signal<int64_t, int64_t, int64_t>;

    /// The orientation is `wxVERTICAL` or `wxHORIZONTAL`.
    ZoomScrollBar2(wxWindow* parent, int orientation);

    /// These signals pass the start, the visible length and the total length. `changed` is emitted for all
    /// changes except those by `setRange`. The other signals are emitted while the user drags.
    const Changed changed;
    const Changed startHandleDragged;
    const Changed thumbDragged;
    const Changed endHandleDragged;
    const quor::Signal<const wxPoint&> thumbDoubleClicked;
    /// Emitted for a double click anywhere on the bar.
    const quor::Signal<const wxPoint&> doubleClicked;

    int64_t start() const { return range.start; }
    int64_t visible() const { return range.visible; }
    int64_t total() const { return range.total; }

    /// Returns false if nothing has changed.
    bool setRange(int64_t start, int64_t visible, int64_t total);
    void setRangeNotify(int64_t start, int64_t visible, int64_t total);
    void setStart(int64_t start) { setRangeNotify(start, range.visible, range.total); }
    /// Sets the limits of the visible length; -1 stands for no limit.
    void setVisibleLimits(int64_t minimum, int64_t maximum);

    /// Set the visible share of the whole, and how far it is scrolled. Both are between 0 and 1.
    void setZoom(double zoom, double scroll) { setZoom(zoom, scroll, range.total); }
    void setZoom(double zoom, double scroll, int64_t total);
    double zoomFraction() const;
    double scrollFraction() const;

    /// Scrolls by a number of small steps.
    void stepBy(int steps);
    /// Enables or disables the handles at the thumb's ends. Without them, the thumb can only be moved.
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
    int step = 0; // the steps of repeated scrolling while the track is pressed
    wxTimer scrolling;
};

} // namespace qwx
