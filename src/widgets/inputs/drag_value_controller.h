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

/// Lets the user change a number by dragging its label up and down, one step of the editor for each pixel:
/// with Shift 10 steps, with Ctrl and Shift 100, with Ctrl alone a tenth of one.
class DragValueController : public quor::GuardedObject,
                            public std::enable_shared_from_this<DragValueController> {
  public:
    /// The label keeps its controller. It stays an ordinary label unless the editor is `Buddyable`.
    static void create(wxWindow* label, wxWindow* editor);

    /// Every drag in the program tells both, however it ends: what happens in between is one change.
    static const quor::Signal<>& dragStarted();
    static const quor::Signal<>& dragFinished();
    /// Ends the drag that is under way, if any: what it changes is going.
    static void endDrag();

  private:
    DragValueController(wxWindow* label, wxWindow* editor);

    /// Null while the editor can't be changed.
    Buddyable* target() const;
    void start(wxPoint position);
    int filterEvent(wxEvent& event);
    void change(double steps);
    void stop();

    wxWindow* const label;
    const wxWeakRef<wxWindow> editor;
    PointerDrag drag;
    double wanted = 0;
    double taken = std::numeric_limits<double>::quiet_NaN(); // what the editor has made of it
};

} // namespace qwx
