/*
 * Lets the user drag the bar between two areas. A press starts the drag; the sash itself stays in
 * place while a shadow moves to the positions that the handler allows, and `target` keeps the last
 * of them. Only a drop that isn't cancelled passes `target` to the handler, which changes the
 * areas.
 */
#include "docking/dock_sash.h"

#include "widgets/dragging/drag_event_handler.h"

namespace {

constexpr wxByte shadowOpacity = 127;

} // namespace

DockSash::DockSash(wxWindow* parent, IDockSashHandler& handler, wxOrientation orientation)
    : Panel(parent, wxBORDER_NONE, "DockSash"), handler(handler), direction(orientation) {
    const bool isHorizontal = direction == wxHORIZONTAL;
    const wxSize size = isHorizontal ? wxSize(-1, thickness) : wxSize(thickness, -1);
    SetMinSize(size);
    SetMaxSize(size);
    setFocusRule(qwx::FocusRule::Refuses);
    setBackgroundSmartColour(qwx::SmartColour("Preferences/DockSash"));
    SetCursor(wxCursor(isHorizontal ? wxCURSOR_SIZENS : wxCURSOR_SIZEWE));
    Bind(wxEVT_LEFT_DOWN, &DockSash::onPress, this);
    // wxWidgets can report the second of two quick presses as a double click, which has to start a
    // drag too.
    Bind(wxEVT_LEFT_DCLICK, &DockSash::onPress, this);
}

void DockSash::onPress(wxMouseEvent& event) {
    GetParent()->SetFocus();
    qwx::DragEventHandler::beginDrag(this, event.GetButton(), ClientToScreen(event.GetPosition()));
}

void DockSash::dragStart(const qwx::DragInfo&) {
    // A drop without any move then reports the sash's present position.
    target = GetScreenPosition();
    shadow = new qwx::DragOverlay(this, "DockSashHint", shadowOpacity);
    shadow->setBackgroundSmartColour(*wxBLACK);
    shadow->SetSize(GetScreenRect());
    shadow->Show();
}

void DockSash::dragMove(const qwx::DragInfo& info) {
    const wxPoint moved = info.position - info.startPosition;
    const wxPoint along = direction == wxHORIZONTAL ? wxPoint(0, moved.y) : wxPoint(moved.x, 0);
    target = handler.constrainSashPosition(GetScreenPosition() + along);
    if (shadow) shadow->Move(target);
}

bool DockSash::dragDrop(bool cancelled, const qwx::DragInfo&) {
    if (shadow) {
        shadow->Hide();
        shadow->Destroy();
        shadow = nullptr;
    }
    if (!cancelled) handler.sashMoved(target);
    return true;
}
