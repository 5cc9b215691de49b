/*
 * Turns mouse, wheel, keys and drops on the canvas into changes of the selection, the gauges and
 * the view. A press either adds the pending gauge, or sets a mode and registers with the drag
 * handler, for which the drag methods are the callbacks. The mode decides whether a drag selects
 * with a rubber band, moves or resizes. Moving and resizing run inside one undo step, which
 * `dragEnd` keeps or cancels. Arrow keys take their own way through `nudge`, which joins repeated
 * moves into one undo step.
 */
#include "screens/editor/screen_canvas_input.h"

#include <cmath>

#include <wx/regex.h>

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "gauges/gauge_model.h"
#include "gauges/layout_lock.h"
#include "screens/editor/screen_panel.h"
#include "screens/screen_page.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "widgets/actions/action_handler.h"
#include "widgets/dragging/drag_drop_event.h"
#include "widgets/dragging/drag_event_handler.h"
#include "widgets/windows/app.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;

namespace {

/// Returns the type of gauge in the text that the palette drags, `<dd:create_gauge type="6"/>`.
std::optional<uint16_t> draggedGaugeType(const quor::String& text) {
    const wxRegEx element(LR"(^<dd:create_gauge\s+type\s*=\s*["']([0-9]{1,5})["'])");
    if (!element.Matches(text)) return std::nullopt;
    const unsigned code = quor::stringToUInt(element.GetMatch(text, 1)).value_or(0);
    // Five digits always fit into the number, but not into the type: 0 and 65536 to 99999 pass the
    // pattern and are refused here.
    return code > 0 && code <= UINT16_MAX ? std::optional<uint16_t>(code) : std::nullopt;
}

void showPointerPlace(const quor::String& text) {
    if (qwx::App* const app = qwx::App::instance()) app->showStatusText(text);
}

} // namespace

ScreenCanvasInput::ScreenCanvasInput(ScreenPanel& canvas) : canvas(canvas) {
    // The second press of a double click comes only as a double click event.
    for (const auto& type : {wxEVT_LEFT_DOWN, wxEVT_LEFT_DCLICK}) {
        canvas.Bind(type, [this](wxMouseEvent& event) {
            event.Skip();
            onPress(event);
        });
    }
    canvas.Bind(wxEVT_RIGHT_DOWN, [this](wxMouseEvent& event) {
        event.Skip();
        selectForMenu(event.GetPosition());
    });
    canvas.Bind(wxEVT_MOTION, [this](wxMouseEvent& event) {
        event.Skip();
        onMotion(event.GetPosition());
    });
    canvas.Bind(wxEVT_LEAVE_WINDOW, [](wxMouseEvent& event) {
        event.Skip();
        showPointerPlace({});
    });
    canvas.Bind(wxEVT_MOUSEWHEEL, [this](wxMouseEvent& event) { onWheel(event); });
    // A key that was used stops here; others are skipped, so wxWidgets goes on with them.
    canvas.Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) { event.Skip(!onKey(event)); });
    canvas.Bind(qwx::EVT_DRAG_OVER, [this](qwx::DragDropEvent& event) {
        // Checks the same two things as `onDrop`, so that the pointer doesn't promise a copy that
        // would then be ignored.
        if (this->canvas.page() && draggedGaugeType(event.text())) event.setResult(wxDragCopy);
    });
    canvas.Bind(qwx::EVT_DRAG_DROP, [this](qwx::DragDropEvent& event) { onDrop(event); });

    band.setTargetWindow(&canvas);
    // The band reports window pixels, while the selection works in those of the page.
    band.rectChanged.connect(this, [this](const wxRect& rect) {
        this->canvas.selection().selectInRect(this->canvas.view().toPage(rect));
    });
    // A drag's undo step has to end before a command runs or another setup is opened.
    qwx::ActionHandler::instance().announced.connect(this, &ScreenCanvasInput::finishDrag);
    CurrentSetup::instance().aboutToChange.connect(this, &ScreenCanvasInput::cancelDrag);
}

wxPoint ScreenCanvasInput::pageAt(wxPoint screenPosition) const {
    return canvas.view().toPage(canvas.ScreenToClient(screenPosition));
}

// ---- The pointer

void ScreenCanvasInput::onPress(const wxMouseEvent& event) {
    // The type is read before the focus changes, as the palette resets it then.
    const uint16_t type = canvas.pendingGaugeType();
    canvas.SetFocus();
    const wxPoint point = canvas.view().toPage(event.GetPosition());
    if (type != 0) {
        // Cleared before the gauge is added, so that a failure doesn't leave the type pending for
        // the next press.
        canvas.setPendingGaugeType(0);
        runGuarded(&canvas, [&] { canvas.addGauge(type, point); });
        return canvas.placementDone.emit();
    }

    // The place of the press fixes the mode for the whole drag. A handle goes before the gauge
    // beneath it, and whatever is neither a handle nor a movable selection starts a rubber band.
    mode = Mode::Select;
    if (const ResizeHandles::Handle* const handle = canvas.handleAt(event.GetPosition())) {
        mode = Mode::Resize;
        edges = handle->edges;
    } else if (!isLayoutLocked() && canvas.selection().hitTest(point)) {
        mode = Mode::Move;
    }
    // The drag handler works in screen coordinates, which `pageAt` converts back.
    qwx::DragEventHandler::beginDrag(this, wxMOUSE_BTN_LEFT, canvas.ClientToScreen(event.GetPosition()));
}

// A right click within the selection keeps it, so that the menu can apply to several gauges.
// Another gauge is selected alone, and an empty place changes nothing.
void ScreenCanvasInput::selectForMenu(wxPoint position) {
    const wxPoint point = canvas.view().toPage(position);
    if (!canvas.page() || canvas.selection().hitTest(point)) return;
    if (const auto gauge = canvas.page()->gaugeModel().gaugeAtPoint(point))
        canvas.selection().selectOnly({gauge});
}

void ScreenCanvasInput::onMotion(wxPoint position) {
    updateCursor(position);
    const wxPoint point = canvas.view().toPage(position);
    const bool isOnPage = canvas.page() && wxRect(canvas.view().pageSize()).Contains(point);
    showPointerPlace(isOnPage ? quor::String("%0, %1").arg(point.x).arg(point.y) : quor::String());
}

// Asks in the same order as `onPress`, so the cursor shows what a press would do here.
void ScreenCanvasInput::updateCursor(wxPoint position) {
    wxStockCursor shape = wxCURSOR_ARROW;
    if (canvas.pendingGaugeType() != 0)
        shape = wxCURSOR_CROSS;
    else if (const ResizeHandles::Handle* const handle = canvas.handleAt(position))
        shape = handle->cursor();
    else if (!isLayoutLocked() && canvas.selection().hitTest(canvas.view().toPage(position)))
        shape = wxCURSOR_SIZING;
    canvas.SetCursor(shape);
}

void ScreenCanvasInput::onWheel(wxMouseEvent& event) {
    if (event.ControlDown()) {
        const int steps = zoomSteps.add(event);
        // Counts in whole per cent, so that rounding errors don't pile up. One step is a tenth of
        // the present zoom, cut to a whole per cent: 100 becomes 110 or 90, and 115 becomes 126.
        const int percent = int(std::lround(canvas.zoom() * 100));
        if (steps != 0) canvas.zoomAt((percent + percent * steps / 10) / 100.0, event.GetPosition());
        return;
    }
    // Multiplies before it divides, so that a fine wheel's parts of a notch aren't lost: with 3
    // lines per notch of 120, a turn of 40 still gives one scroll step.
    const int way = event.GetWheelRotation() * event.GetLinesPerAction() * ScreenPanel::scrollStep /
                    event.GetWheelDelta();
    // A horizontal wheel counts to the right, as scrolling does. A vertical one counts upwards, so
    // its sign is turned; with Shift it scrolls sideways.
    if (event.GetWheelAxis() == wxMOUSE_WHEEL_HORIZONTAL)
        canvas.scrollBy({way, 0});
    else
        canvas.scrollBy(event.ShiftDown() ? wxPoint(-way, 0) : wxPoint(0, -way));
}

void ScreenCanvasInput::onDrop(qwx::DragDropEvent& event) {
    const std::optional<uint16_t> type = draggedGaugeType(event.text());
    if (!type || !canvas.page()) return;
    event.setResult(wxDragCopy);
    // A drop that has no position puts the gauge at the page's top left corner.
    const wxPoint position = event.info().position;
    runGuarded(&canvas,
               [&] { canvas.addGauge(*type, position == wxDefaultPosition ? wxPoint() : pageAt(position)); });
    canvas.SetFocus();
    canvas.placementDone.emit();
}

// ---- Keys

bool ScreenCanvasInput::onKey(const wxKeyEvent& event) {
    static const struct {
        int key, onKeypad;
        wxPoint direction;
    } arrows[] = {{WXK_LEFT, WXK_NUMPAD_LEFT, {-1, 0}},
                  {WXK_RIGHT, WXK_NUMPAD_RIGHT, {1, 0}},
                  {WXK_UP, WXK_NUMPAD_UP, {0, -1}},
                  {WXK_DOWN, WXK_NUMPAD_DOWN, {0, 1}}};

    const int key = event.GetKeyCode();
    for (const auto& [arrow, onKeypad, direction] : arrows) {
        if (key != arrow && key != onKeypad) continue;
        // Arrows are swallowed during a drag, as `nudge` would begin another one on the same
        // selection.
        if (isDragging()) return true;
        // Alt matters only for left and right; with up and down it nudges as usual.
        if (event.AltDown() && direction.x < 0)
            canvas.selectPrevious();
        else if (event.AltDown() && direction.x > 0)
            canvas.selectNext();
        else
            nudge(direction, event.ControlDown());
        return true;
    }
    // Shift isn't among these modifiers, so Shift+Tab still moves the focus backwards.
    if (event.HasModifiers()) return false;
    if (key == WXK_TAB) return canvas.HandleAsNavigationKey(event);
    if (key != WXK_RETURN && key != WXK_NUMPAD_ENTER) return false;
    canvas.activated.emit();
    return true;
}

void ScreenCanvasInput::nudge(wxPoint direction, bool isFine) {
    if (canvas.selection().isEmpty() || isLayoutLocked()) return;
    runGuarded(&canvas, [&] {
        GaugeDrag& drag = canvas.selection().beginDrag();
        // The Ctrl key turns snapping off for this move. The step is read only afterwards, so it
        // is then one pixel instead of the grid's size.
        const quor::ValueScope snapping(drag.snapsToGrid, drag.snapsToGrid && !isFine);
        const int step = drag.snapsToGrid ? int(drag.gridSize) : 1;
        const std::shared_ptr<Setup> setup = canvas.getSetup();
        const quor::String name = translate("Move Gauges");
        quor::CommandHistory* const history = setup->getUndoHistory();
        // The move joins the previous move, unless something was changed, selected or saved since.
        const bool goesOn = history && !history->canRedo() && setup->isModified() && nudged.lock() == setup &&
                            stateAfterNudge == std::pair(history->position(), setup->getChangeCount());
        // Compared with the position after the move, to see whether a command was added at all.
        const unsigned former = history ? history->position() : 0;
        runAsStep(*setup, name, [&] { drag.moveBy(direction * step); });
        // While a macro is open, the move is just a part of that larger step and can't be joined
        // to an earlier one.
        if (!history || history->isMacroOpen()) return;
        const unsigned last = history->position();
        if (last == former) return; // nothing has moved, as the gauges are at the display's edge
        // If the previous move took the history from 6 to 7 and this one to 8, joining starts at 6
        // and covers both.
        if (goesOn) history->combineUndo(last - 2, name);
        nudged = setup;
        // Read after joining, which changes the position. The next nudge compares with these
        // values to find out whether anything came between.
        stateAfterNudge = {history->position(), setup->getChangeCount()};
    });
}

// ---- Drags

void ScreenCanvasInput::dragStart(const qwx::DragInfo& info) {
    GaugeSelection& selection = canvas.selection();
    if (mode == Mode::Select) {
        // Kept for `dragEnd`, which selects these again if the band is cancelled.
        selectedBeforeBand = selection.gauges();
        bandUndo.emplace(selection, GaugeSelectionUndo::Notify::AtOnce);
        return band.dragStart(info);
    }
    selection.beginDrag();
    // Starts at the press and not at the present position, so that the way up to the start of the
    // drag counts too.
    anchor = pageAt(info.startPosition);
    // Stays open until the drag ends, so that one undo takes back the whole drag and not single
    // movements.
    if (const std::shared_ptr<Setup>& setup = canvas.getSetup())
        step.emplace(*setup, mode == Mode::Move ? translate("Move Gauges") : translate("Resize Gauges"));
}

void ScreenCanvasInput::dragMove(const qwx::DragInfo& info) {
    try {
        // When moving, the anchor advances by what `moveBy` returns. If a way of 10 yields 8, the
        // other 2 count towards the next event. Resizing instead takes the whole way since the
        // press, as it works from the bounds at the start.
        if (mode == Mode::Select)
            band.dragMove(info);
        else if (mode == Mode::Move)
            anchor += canvas.selection().drag().moveBy(pageAt(info.position) - anchor);
        else
            resizeBy(canvas.view().distanceOnPage(info.position - info.startPosition));
    } catch (...) {
        // Held until the drag is cancelled, and then thrown again inside `runGuarded`, which
        // reports it.
        const std::exception_ptr failure = std::current_exception();
        cancelDrag(); // the message box needs the mouse
        runGuarded(&canvas, [&] { std::rethrow_exception(failure); });
    }
}

void ScreenCanvasInput::resizeBy(wxPoint way) {
    GaugeDrag& drag = canvas.selection().drag();
    // Dragging beyond the page stops at its edge. If nothing is left on the page, the last size
    // stays.
    wxRect wanted = draggedRect(drag.startBounds(), edges, way).Intersect(wxRect(canvas.view().pageSize()));
    if (wanted.IsEmpty()) return;
    // `resizeTo` expects the pixel after a dragged right or lower edge.
    if (edges.has(GaugeEdge::Right)) ++wanted.width;
    if (edges.has(GaugeEdge::Bottom)) ++wanted.height;
    drag.resizeTo(wanted, edges);
}

void ScreenCanvasInput::dragClick(const qwx::DragInfo& info) {
    if (!canvas.page()) return;
    GaugeSelection& selection = canvas.selection();
    // Without Ctrl, or without a mouse event, the list starts empty, so a click beside the gauges
    // clears the selection.
    GaugeList wanted = info.mouseEvent && info.mouseEvent->ControlDown() ? selection.gauges() : GaugeList();
    if (const auto gauge = canvas.page()->gaugeModel().gaugeAtPoint(pageAt(info.position)))
        wanted.push_back(gauge);
    selection.selectOnly(wanted);
}

void ScreenCanvasInput::dragEnd(bool notDropped, const qwx::DragInfo& info) {
    if (isRubberBanding()) {
        band.dragEnd(notDropped, info);
        const GaugeList before = std::exchange(selectedBeforeBand, {});
        // Selected again before `bandUndo` is reset, so that this change still falls within its
        // lifetime.
        if (notDropped) canvas.selection().selectOnly(before);
        bandUndo.reset();
        canvas.refreshProperties();
    }
    const GaugeDrag& drag = canvas.selection().drag();
    // A drag that comes back to where it began is treated like a cancelled one. After a rubber
    // band there is no step, and this does nothing.
    endStep(!notDropped && drag.bounds() != drag.startBounds());
    mode = Mode::Select;
    updateCursor(canvas.ScreenToClient(info.position));
}

void ScreenCanvasInput::endStep(bool isKept) {
    if (!step) return;
    runGuarded(&canvas, [&] { isKept ? step->end() : step->cancel(); });
    // Makes a further call do nothing until the next drag opens a step.
    step.reset();
}

bool ScreenCanvasInput::isDragging() const {
    return qwx::DragEventHandler::instance().isActiveHandler(this);
}

// Goes through the drag handler, so that it too learns that the drag is over. A drag that belongs
// to another handler is left alone.
void ScreenCanvasInput::endDrag(bool cancelled) {
    if (isDragging()) qwx::DragEventHandler::instance().endDrag(cancelled);
}
