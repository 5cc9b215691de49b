#pragma once

#include <optional>

#include "gauges/gauge_selection.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/dragging/rubber_band_select.h"
#include "widgets/inputs/wheel_steps.h"

class ScreenPanel;

namespace qwx {
class DragDropEvent;
}

/// Handles mouse, keys and drops on the canvas. A whole drag is one undo step. A cancelled drag leaves no
/// step.
class ScreenCanvasInput final : public quor::GuardedObject, private qwx::IDragHandler {
  public:
    /// The canvas owns this object.
    explicit ScreenCanvasInput(ScreenPanel& canvas);

    /// Both functions do nothing if there is no drag on this canvas.
    void finishDrag() { endDrag(false); }
    void cancelDrag() { endDrag(true); }
    bool isDragging() const;
    bool isRubberBanding() const { return bandUndo.has_value(); }

  private:
    enum class Mode { Select, Move, Resize };

    void onPress(const wxMouseEvent& event);
    /// Selects the gauge under the pointer, so that the context menu works on it.
    void selectForMenu(wxPoint position);
    void onMotion(wxPoint position);
    void onWheel(wxMouseEvent& event);
    bool onKey(const wxKeyEvent& event);
    /// Moves the selected gauges by a key. Several moves in a row are one undo step.
    void nudge(wxPoint direction, bool isFine);
    void onDrop(qwx::DragDropEvent& event);
    void updateCursor(wxPoint position);
    wxPoint pageAt(wxPoint screenPosition) const;

    bool startsAtOnce(const qwx::DragInfo&) override { return mode != Mode::Select; }
    void dragStart(const qwx::DragInfo& info) override;
    void dragMove(const qwx::DragInfo& info) override;
    bool dragDrop(bool cancelled, const qwx::DragInfo&) override { return !cancelled; }
    void dragClick(const qwx::DragInfo& info) override;
    void dragEnd(bool notDropped, const qwx::DragInfo& info) override;
    void resizeBy(wxPoint way);
    void endStep(bool isKept);
    void endDrag(bool cancelled);

    ScreenPanel& canvas;
    Mode mode = Mode::Select;
    GaugeEdges edges;
    wxPoint anchor; ///< the point of the page where the user holds the moving gauges
    std::optional<SetupDragStep> step;
    qwx::RubberBandSelect band;
    std::optional<GaugeSelectionUndo> bandUndo;
    GaugeList selectedBeforeBand;
    qwx::WheelSteps zoomSteps;
    std::weak_ptr<Setup> nudged;
    /// The position in the undo history, and the setup's change count.
    std::pair<unsigned, uint64_t> stateAfterNudge;
};
