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

/// What mouse, keys and drops do on the canvas. A whole drag is one undo step, and a cancelled one is none.
class ScreenCanvasInput final : public quor::GuardedObject, private qwx::IDragHandler {
  public:
    /// It is a member of the canvas.
    explicit ScreenCanvasInput(ScreenPanel& canvas);

    /// Both do nothing without a drag on this canvas.
    void finishDrag() { endDrag(false); }
    void cancelDrag() { endDrag(true); }
    bool isDragging() const;
    bool isRubberBanding() const { return bandUndo.has_value(); }

  private:
    enum class Mode { Select, Move, Resize };

    void onPress(const wxMouseEvent& event);
    /// The menu of a gauge is about that gauge.
    void selectForMenu(wxPoint position);
    void onMotion(wxPoint position);
    void onWheel(wxMouseEvent& event);
    bool onKey(const wxKeyEvent& event);
    /// Moves by keys that follow one another are one undo step.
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
    wxPoint anchor; ///< the point of the page by which the moving gauges are held
    std::optional<SetupDragStep> step;
    qwx::RubberBandSelect band;
    std::optional<GaugeSelectionUndo> bandUndo;
    GaugeList selectedBeforeBand;
    qwx::WheelSteps zoomSteps;
    std::weak_ptr<Setup> nudged;
    std::pair<unsigned, uint64_t> stateAfterNudge; ///< the place in the history, and the contents there
};
