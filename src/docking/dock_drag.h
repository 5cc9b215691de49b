#pragma once

#include <type_traits> // wx/weakref.h needs it
#include <vector>

#include <wx/weakref.h>

#include "docking/dock_component.h"
#include "widgets/dragging/area_hint.h"
#include "widgets/dragging/drag_frame.h"
#include "widgets/dragging/drag_handler.h"

class DockSite;

/// Something that can be docked: a docked window or a tab that the user drags, or a component that the
/// program adds.
class IDragDockSource : public qwx::IDragSource {
  public:
    /// Returns the components to dock. If `existingOnly` is true, makes no new ones.
    virtual std::vector<DockComponentPtr> dropComponents(bool existingOnly) = 0;
    /// Takes the source out of the layout, and returns the frame that follows the pointer. Null if the source
    /// can't be dragged.
    virtual qwx::DragFrame* beginDrag() = 0;
    /// The size that the source will have where it is docked.
    virtual DockLayoutInfo dragLayoutInfo() const = 0;
};

/// Handles drags in a main panel. Sites at the edges of the layout, and around the middle of the component
/// under the pointer, show where the source can be dropped. While the pointer is over a site, the source's
/// future area is marked.
class DockDragHandler final : public qwx::IDragHandler, public quor::GuardedObject {
  public:
    explicit DockDragHandler(MainDockPanel& panel) : panel(panel) {}
    ~DockDragHandler() override;

    /// Call when a mouse button has been pressed on the source.
    void begin(IDragDockSource& source, int button, const wxPoint& screenPosition);

    void dragStart(const qwx::DragInfo& info) override;
    void dragMove(const qwx::DragInfo& info) override;
    bool dragDrop(bool cancelled, const qwx::DragInfo& info) override;
    void dragEnd(bool notDropped, const qwx::DragInfo& info) override;

  private:
    struct Drop {
        quor::GuardedPtr<DockComponent> target;
        DockPosition position = DockNone;

        bool operator==(const Drop&) const = default;
    };

    Drop findDrop(IDragDockSource& source, const wxPoint& pointer);
    DockComponent& componentAt(const wxPoint& pointer, const DockComponent* skipped) const;
    void markDrop(const IDragDockSource& source);

    DockSite* hoverSite(const wxPoint& pointer) const;
    void addSite(DockComponent& target, DockPosition position, const wxPoint& centre);
    void addEdgeSites();
    void showCompass(DockComponent& component);
    void removeCompass();
    void stop();

    MainDockPanel& panel;
    wxWeakRef<qwx::DragFrame> frame; ///< follows the pointer; null unless something is dragged
    wxWeakRef<qwx::AreaHint> hint;
    std::vector<DockSite*> sites;
    /// The component under the pointer, which has sites around its middle.
    quor::GuardedPtr<DockComponent> compassTarget;
    Drop drop;
};
