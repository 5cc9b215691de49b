#include "widgets/dragging/drag_event_handler.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <utility>

#include <wx/app.h>
#include <wx/settings.h>
#include <wx/timer.h>

#include "widgets/dragging/drag_drop_event.h"
#include "widgets/dragging/drag_overlay.h"
#include "widgets/windows/app.h"

namespace qwx {

namespace {

constexpr int startDelay = 200; // milliseconds
constexpr int leastDistance = 4;

class Delay final : public wxTimer {
  public:
    explicit Delay(std::function<void()> over) : over(std::move(over)) { StartOnce(startDelay); }
    void Notify() override { over(); }

  private:
    const std::function<void()> over;
};

/// Returns the top window at the position, or the program's main window if there is none.
wxWindow* topWindowAt(const wxPoint& position) {
    auto* pressed = wxFindWindowAtPoint(position);
    return pressed ? wxGetTopLevelParent(pressed) : wxTheApp->GetTopWindow();
}

bool isFarEnough(int distance, wxSystemMetric metric) {
    return std::abs(distance) >= std::max(std::abs(wxSystemSettings::GetMetric(metric)), leastDistance);
}

} // namespace

DragEventHandler::DragEventHandler() = default;
DragEventHandler::~DragEventHandler() = default;

DragEventHandler& DragEventHandler::instance() {
    static DragEventHandler handler;
    return handler;
}

void DragEventHandler::beginDrag(IDragHandler* handler, int button, const wxPoint& position,
                                 IDragSource* source) {
    instance().begin(handler, {position, position, button, source});
}

void DragEventHandler::begin(IDragHandler* newHandler, const DragInfo& press) {
    if (handler || window) return;
    auto* top = topWindowAt(press.position);
    if (!top) return;
    const bool startsAtOnce = newHandler->startsAtOnce(press);
    info = press;
    handler = newHandler;
    window = top;
    top->CaptureMouse();
    keepFocus();
    App::addTransientWindow(this, [this](wxEvent& event) { return filterEvent(event); });
    isDelayOver = false;
    if (!startsAtOnce) delay = std::make_unique<Delay>([this] { onDelayOver(); });
}

int DragEventHandler::filterEvent(wxEvent& event) {
    const auto type = event.GetEventType();
    if (type == wxEVT_MOTION) return onMouseMove(static_cast<wxMouseEvent&>(event));
    if (type == wxEVT_LEFT_UP || type == wxEVT_MIDDLE_UP || type == wxEVT_RIGHT_UP) {
        return onMouseUp(static_cast<wxMouseEvent&>(event));
    }
    if (type == wxEVT_CHAR_HOOK || type == wxEVT_KEY_DOWN || type == wxEVT_KEY_UP) {
        return onKey(static_cast<wxKeyEvent&>(event));
    }
    const bool isLost = type == wxEVT_MOUSE_CAPTURE_LOST || type == wxEVT_DESTROY;
    if (isLost && event.GetEventObject() == window.get()) endDrag(true);
    return wxEventFilter::Event_Skip;
}

int DragEventHandler::onMouseMove(wxMouseEvent& event) {
    if (wxWindow::GetCapture() != window) {
        endDrag(false);
        return wxEventFilter::Event_Skip;
    }
    // Uses the event's own window, as the first events still come to the pressed window.
    const auto* sender = static_cast<wxWindow*>(event.GetEventObject());
    info.position = sender->ClientToScreen(event.GetPosition());
    info.mouseEvent = &event;
    if (!info.dragging) {
        startIfMovedTo(info.position);
    } else if (handler) {
        info.moved = true;
        handler->dragMove(info);
        if (info.dragging) setTarget(findWindowBelowDrag(info.position));
    }
    info.mouseEvent = nullptr;
    return wxEventFilter::Event_Processed;
}

/// Handles the last part of the pointer's way, for which there may be no motion event.
void DragEventHandler::moveToRelease(wxMouseEvent& event) {
    const auto* sender = static_cast<wxWindow*>(event.GetEventObject());
    if (sender->ClientToScreen(event.GetPosition()) != info.position) onMouseMove(event);
    if (info.dragging && !info.moved) onMouseMove(event); // the drag may just have started, without any move
}

int DragEventHandler::onMouseUp(wxMouseEvent& event) {
    if (info.button == 0 || info.button == event.GetButton()) {
        moveToRelease(event);
        info.mouseEvent = &event;
        endDrag(false);
        info.mouseEvent = nullptr;
    }
    return wxEventFilter::Event_Processed;
}

int DragEventHandler::onKey(const wxKeyEvent& event) {
    if (event.GetKeyCode() != WXK_ESCAPE) return wxEventFilter::Event_Skip;
    // Ends the drag when Escape is released. The press is dropped, as it would close the dialog below.
    if (event.GetEventType() == wxEVT_KEY_UP) endDrag(true);
    return wxEventFilter::Event_Processed;
}

void DragEventHandler::onDelayOver() {
    isDelayOver = true;
    if (info.dragging) return;
    info.position = wxGetMousePosition(); // the pointer may have moved before the press was handled
    startIfMovedTo(info.position);
}

void DragEventHandler::startIfMovedTo(const wxPoint& position) {
    if (!handler) return;
    const auto moved = position - info.startPosition;
    const bool isDrag =
        isDelayOver && (isFarEnough(moved.x, wxSYS_DRAG_X) || isFarEnough(moved.y, wxSYS_DRAG_Y));
    if (isDrag || handler->startsAtOnce(info)) startDrag();
}

void DragEventHandler::startDrag() {
    info.dragging = true;
    setTarget(findWindowBelowDrag(info.position));
    if (handler) handler->dragStart(info);
    keepFocus(); // a handler may hide the focused window
}

/// Makes sure that some window has the focus. Otherwise Escape would go nowhere.
void DragEventHandler::keepFocus() {
    if (window && !wxWindow::FindFocus()) window->SetFocus();
}

void DragEventHandler::endDrag(bool cancelled) {
    if (!window) return;
    delay.reset();
    App::removeTransientWindow(this);
    if (window->HasCapture()) window->ReleaseMouse();
    window = nullptr;
    const bool notDropped = !drop(cancelled);
    setTarget(nullptr);
    if (auto* source = std::exchange(info.source, nullptr)) source->dragFinished(notDropped);
    // Uses a copy, as this call may open a dialog in which the user drags again.
    const DragInfo last = info;
    if (auto* ended = std::exchange(handler, nullptr)) ended->dragEnd(notDropped, last);
}

bool DragEventHandler::drop(bool cancelled) {
    const bool wasDragging = std::exchange(info.dragging, false);
    if (!handler) return false;
    if (wasDragging) return handler->dragDrop(cancelled, info);
    if (!cancelled) handler->dragClick(info);
    return false;
}

void DragEventHandler::setTarget(wxWindow* next) {
    if (next == target) return;
    const wxWeakRef<wxWindow> coming = next;
    if (target) sendDragDropEvent(EVT_DRAG_LEAVE, info, target);
    target = coming;
    if (target) sendDragDropEvent(EVT_DRAG_ENTER, info, target);
}

void DragEventHandler::forget(const IDragHandler* dying) {
    if (handler != dying) return;
    handler = nullptr;
    // Ends the drag later, as the source may be a part of the dying handler.
    App::postToMainThread(this, [this] {
        if (!handler) endDrag(true);
    });
}

void DragEventHandler::forget(const IDragSource* dying) {
    if (info.source == dying) info.source = nullptr;
}

int mouseButtonOf(const wxMouseState& state) {
    if (state.LeftIsDown()) return wxMOUSE_BTN_LEFT;
    if (state.MiddleIsDown()) return wxMOUSE_BTN_MIDDLE;
    if (state.RightIsDown()) return wxMOUSE_BTN_RIGHT;
    return 0;
}

} // namespace qwx
