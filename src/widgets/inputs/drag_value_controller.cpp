/*
 * Turns mouse movement over a label into changes of a `Buddyable` editor. A press starts the drag
 * and installs an event filter, which passes each movement to `change` until the button is
 * released, the capture is lost, or the label or editor goes away. Only the handlers bound to the
 * label own the controller for long, so it needs no other owner.
 */
#include "widgets/inputs/drag_value_controller.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include <wx/utils.h>

#include "widgets/inputs/buddyable.h"
#include "widgets/inputs/several_values.h"
#include "widgets/windows/app.h"

namespace qwx {

namespace {

/// Returns the steps for the keys that are pressed now.
double stepsPerPixel() {
    // Reads the keys at each movement, so the user can switch between coarse and fine steps during
    // a drag.
    const wxMouseState state = wxGetMouseState();
    if (state.ControlDown()) return state.ShiftDown() ? 100 : 0.1;
    return state.ShiftDown() ? 10 : 1;
}

std::weak_ptr<DragValueController>& running() {
    // Weak, so that the last drag doesn't keep a controller alive after its label.
    static std::weak_ptr<DragValueController> controller;
    return controller;
}

} // namespace

void DragValueController::create(wxWindow* label, wxWindow* editor) {
    if (!dynamic_cast<Buddyable*>(editor)) return;
    const std::shared_ptr<DragValueController> controller(new DragValueController(label, editor));
    const auto press = [controller](wxMouseEvent& event) { controller->start(event.GetPosition()); };
    label->Bind(wxEVT_LEFT_DOWN, press);
    // The second press of a double click arrives as this event instead of a left-down event.
    label->Bind(wxEVT_LEFT_DCLICK, press);
}

const quor::Signal<>& DragValueController::dragStarted() {
    static const quor::Signal<> signal;
    return signal;
}

const quor::Signal<>& DragValueController::dragFinished() {
    static const quor::Signal<> signal;
    return signal;
}

void DragValueController::endDrag() {
    if (const auto controller = running().lock()) controller->stop();
}

DragValueController::DragValueController(wxWindow* label, wxWindow* editor)
    : label(label), editor(editor), drag(*label, wxCURSOR_SIZENS) {}

Buddyable* DragValueController::target() const {
    return editor && editor->IsEnabled() ? dynamic_cast<Buddyable*>(editor.get()) : nullptr;
}

void DragValueController::start(wxPoint position) {
    if (drag.isRunning() || !target()) return;
    // NaN equals no value, so the first change starts from the editor's present number.
    taken = std::numeric_limits<double>::quiet_NaN();
    drag.begin(position);
    running() = weak_from_this();
    App::addTransientWindow(this, [this](wxEvent& event) { return filterEvent(event); });
    dragStarted().emit();
}

/// Filters all events, as mouse events go to the label's parent while a native label has captured the mouse.
int DragValueController::filterEvent(wxEvent& event) {
    const auto self = shared_from_this(); // a new value may rebuild the form, and destroy the label
    const auto type = event.GetEventType();
    if (type == wxEVT_MOTION || type == wxEVT_LEFT_UP) {
        if (target()) change(drag.takeRise() * stepsPerPixel());
        // Asks for the target again, as the change may have disabled or destroyed the editor.
        if (type == wxEVT_LEFT_UP || !target()) stop();
        return App::Event_Processed;
    }
    if (event.GetEventObject() != label) return App::Event_Skip;
    if (type == wxEVT_MOUSE_CAPTURE_LOST || type == wxEVT_DESTROY) stop();
    return type == wxEVT_MOUSE_CAPTURE_LOST ? App::Event_Processed : App::Event_Skip;
}

/// Changes the value. Remembers the exact value, as a slow drag would otherwise be rounded back each time.
void DragValueController::change(double steps) {
    Buddyable& number = *target();
    const double present = number.buddyValue();
    // Starts afresh if the number was changed elsewhere. Otherwise small steps add up: if the
    // editor rounds to whole numbers and the step is 0.1, a drag from 5 wants 5.1, 5.2 and so on
    // while the editor still holds 5.
    if (present != taken) wanted = std::isnan(present) ? 0 : present;
    const BuddyTraits traits = number.buddyTraits();
    const double next = std::max(std::min(wanted + steps * traits.step, traits.maximum), traits.minimum);
    if (steps == 0 || next == wanted || refusesStep(*editor)) return;
    wanted = next;
    number.setBuddyValue(next);
    if (editor) taken = number.buddyValue();
}

void DragValueController::stop() {
    // Makes a second call harmless, so each start is followed by at most one `dragFinished`.
    if (!drag.isRunning()) return;
    App::removeTransientWindow(this);
    drag.end();
    dragFinished().emit();
}

} // namespace qwx
