#include "docking/dock_drag.h"

#include "docking/main_dock_panel.h"
#include "widgets/core/drag_event_handler.h"

DockDragHandler::~DockDragHandler() {
    removeFrame();
}

void DockDragHandler::begin(IDragDockSource& source, int button, const wxPoint& screenPosition) {
    qwx::DragEventHandler::beginDrag(this, button, screenPosition, &source);
}

void DockDragHandler::dragStart(const qwx::DragInfo& info) {
    frame = static_cast<IDragDockSource*>(info.source)->beginDrag();
    dragMove(info);
}

void DockDragHandler::dragMove(const qwx::DragInfo& info) {
    if (frame) frame->follow(info.position);
}

bool DockDragHandler::dragDrop(bool, const qwx::DragInfo&) {
    removeFrame();
    return false;
}

void DockDragHandler::dragEnd(bool, const qwx::DragInfo&) {
    panel.collapse();
    panel.applyLayout();
}

void DockDragHandler::removeFrame() {
    if (!frame) return;
    frame->Hide();
    frame->Destroy();
    frame = nullptr;
}
