#pragma once

#include <limits>
#include <memory>
#include <type_traits> // wx/weakref.h needs it

#include <wx/weakref.h>
#include <wx/window.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "widgets/inputs/pointer_drag.h"

namespace qwx {

class Buddyable;

/// Lets the user change a number by dragging its label up and down. Each pixel is one step of the editor.
/// Shift and Ctrl change the size of the steps.
class DragValueController : public quor::GuardedObject,
                            public std::enable_shared_from_this<DragValueController> {
  public:
    /// Makes a controller that lives as long as the label. Does nothing unless the editor is `Buddyable`.
    static void create(wxWindow* label, wxWindow* editor);

    /// Emitted when a drag begins and ends, and when an arrow of a `SpinButton` is pressed and released. All
    /// changes between the two signals are one undo step.
    static const quor::Signal<>& dragStarted();
    static const quor::Signal<>& dragFinished();
    /// Ends the present drag, if there is one. Call it when the edited object is about to be removed.
    static void endDrag();

  private:
    DragValueController(wxWindow* label, wxWindow* editor);

    /// Returns null while the editor is disabled.
    Buddyable* target() const;
    void start(wxPoint position);
    int filterEvent(wxEvent& event);
    void change(double steps);
    void stop();

    wxWindow* const label;
    const wxWeakRef<wxWindow> editor;
    PointerDrag drag;
    double wanted = 0;
    double taken = std::numeric_limits<double>::quiet_NaN(); // `wanted`, rounded by the editor
};

} // namespace qwx
