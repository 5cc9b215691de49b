/*
 * Lets the user drag a bar between two panes. The sash turns mouse events into a wanted length of
 * the first pane and emits it by reference, so that the layout can correct it before the sash
 * moves. The end of a drag is a separate signal, on which the layout places the panes. `Splitter`
 * only adopts the panes and passes its state to and from the layout.
 */
#include "widgets/layout/splitter.h"

#include <wx/utils.h>

#include "framework/serial/archive/archive.h"
#include "widgets/graphics/display_scale.h"

namespace qwx {

SplitterSash::SplitterSash(wxWindow* parent) : Panel(parent, wxBORDER_NONE, "quorpanel") {
    setFocusRule(FocusRule::Refuses);
    Bind(wxEVT_LEFT_DOWN, &SplitterSash::onPress, this);
    // The second press of a double click arrives as this event instead of `wxEVT_LEFT_DOWN`.
    // Without it, that press couldn't start a drag.
    Bind(wxEVT_LEFT_DCLICK, &SplitterSash::onPress, this);
    Bind(wxEVT_MOTION, &SplitterSash::onMove, this);
    Bind(wxEVT_LEFT_UP, &SplitterSash::onRelease, this);
    Bind(wxEVT_MOUSE_CAPTURE_LOST, [this](wxMouseCaptureLostEvent&) { released.emit(); });
}

void SplitterSash::setDirection(SplitDirection newDirection) {
    if (HasCapture()) ReleaseMouse(); // ends a drag between the old panes
    direction = newDirection;
    const bool sideBySide = direction == SplitDirection::SideBySide;
    SetCursor(wxCursor(sideBySide ? wxCURSOR_SIZEWE : wxCURSOR_SIZENS));
    SetMinSize(sideBySide ? wxSize(defaultBorder(), wxDefaultCoord)
                          : wxSize(wxDefaultCoord, defaultBorder()));
}

void SplitterSash::onPress(wxMouseEvent& event) {
    if (HasCapture()) return;
    CaptureMouse();
    // With the pointer at 500 on the screen and a first pane of 200, this is 300. When the pointer
    // reaches 530, `onMove` gets 530 - 300 = 230 as the new length.
    pressedAt = along(ClientToScreen(event.GetPosition())) - position;
}

void SplitterSash::onMove(wxMouseEvent&) {
    if (!HasCapture()) return;
    // Uses the pointer's place on the screen. The event's position is relative to an older place of the sash.
    int target = along(wxGetMousePosition()) - pressedAt;
    // A slot may change `target`. The step is computed afterwards, so the sash stops at the panes'
    // limits even if the pointer goes on.
    dragged.emit(target);
    const int moved = target - position;
    position = target;
    Move(GetPosition() + (direction == SplitDirection::SideBySide ? wxPoint(moved, 0) : wxPoint(0, moved)));
}

void SplitterSash::onRelease(wxMouseEvent& event) {
    if (!HasCapture()) return;
    onMove(event); // there may be no motion event for the last part of the way
    ReleaseMouse();
    released.emit();
}

Splitter::Splitter(wxWindow* parent)
    : Panel(parent, wxTAB_TRAVERSAL, "splitter"), layout(new SplitterLayout(this)) {
    // The panel now owns the layout and deletes it. The member is only a plain pointer to it.
    SetSizer(layout);
}

void Splitter::split(wxWindow* first, wxWindow* second, SplitDirection direction) {
    // The layout needs its windows to be children of this panel, so they are moved before it gets
    // them.
    for (auto* pane : {first, second}) {
        if (pane) pane->Reparent(this);
    }
    layout->setPanes(first, second, direction);
}

void Splitter::serialize(quor::Archive& archive) {
    quor::String state = layout->stateText();
    archive.serialize(state);
    if (archive.isLoading()) layout->applyState(state);
}

} // namespace qwx
