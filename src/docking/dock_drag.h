#pragma once

#include <type_traits> // wx/weakref.h needs it
#include <vector>

#include <wx/weakref.h>

#include "docking/dock_component.h"
#include "widgets/core/drag_frame.h"
#include "widgets/core/drag_handler.h"

/// What can be docked: a docked window that the user drags, a tab, or whatever the program adds.
class IDragDockSource : public qwx::IDragSource {
  public:
    /// The components to dock. `existingOnly` leaves out those that would have to be made first, since the
    /// user may still let go elsewhere.
    virtual std::vector<DockComponentPtr> dropComponents(bool existingOnly) = 0;
    /// Takes the source out of the layout, and answers the picture that follows the pointer. Null refuses the
    /// drag.
    virtual qwx::DragFrame* beginDrag() = 0;
    /// The size that the source will have where it is docked.
    virtual DockLayoutInfo dragLayoutInfo() const = 0;
};

/// Runs the drags of one main panel.
class DockDragHandler final : public qwx::IDragHandler {
  public:
    explicit DockDragHandler(MainDockPanel& panel) : panel(panel) {}
    ~DockDragHandler() override;

    /// The mouse button went down on the source.
    void begin(IDragDockSource& source, int button, const wxPoint& screenPosition);

    void dragStart(const qwx::DragInfo& info) override;
    void dragMove(const qwx::DragInfo& info) override;
    bool dragDrop(bool cancelled, const qwx::DragInfo& info) override;
    void dragEnd(bool notDropped, const qwx::DragInfo& info) override;

  private:
    void removeFrame();

    MainDockPanel& panel;
    wxWeakRef<qwx::DragFrame> frame;
};
