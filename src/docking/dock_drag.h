#pragma once

#include <type_traits> // wx/weakref.h needs it
#include <vector>

#include <wx/weakref.h>

#include "docking/dock_component.h"
#include "widgets/dragging/area_hint.h"
#include "widgets/dragging/drag_frame.h"
#include "widgets/dragging/drag_handler.h"

class DockSite;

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

/// Runs the drags of one main panel. Sites at the edges of the layout, and around the middle of the component
/// under the pointer, show where the source can go; over a site, its future area is marked.
class DockDragHandler final : public qwx::IDragHandler, public quor::GuardedObject {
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
    wxWeakRef<qwx::DragFrame> frame; ///< null unless something is dragged
    wxWeakRef<qwx::AreaHint> hint;
    std::vector<DockSite*> sites;
    /// The component that has sites of its own.
    quor::GuardedPtr<DockComponent> compassTarget;
    Drop drop;
};
