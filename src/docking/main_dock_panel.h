#pragma once

#include "docking/dock_auto_hide.h"
#include "docking/dock_drag.h"
#include "docking/dock_panel.h"
#include "framework/base/signal.h"

/// The main window's dock panel, with the document, the tool windows around it, and those hidden at the
/// edges.
class MainDockPanel final : public DockPanel {
  public:
    explicit MainDockPanel(wxWindow* parent);
    ~MainDockPanel() override;

    /// Emitted when windows have been added, removed or moved, or have got another title.
    const quor::Signal<> layoutChanged;

    /// Docks a component at the target, or at an edge of the whole area if the target is null.
    bool add(const DockComponentPtr& component, DockPosition position, DockComponent* target = nullptr);
    /// Docks the source's first component beside the target, or into an empty panel. Returns false if nothing
    /// was docked.
    bool insert(IDragDockSource& source, DockComponent& target, DockPosition position);
    /// Brings a docked window to the front. Returns false if the window isn't docked.
    bool showWindow(const wxWindow* window);
    /// Call when a mouse button has been pressed on something that can be dragged and docked elsewhere.
    void startDrag(IDragDockSource& source, int button, const wxPoint& screenPosition);

    /// The component with the document, around which tool windows dock; null while there is none.
    DockComponent* documentComponent() const { return document.get(); }
    void setDocumentComponent(DockComponent* component) { document = component; }

    /// The area of the layout between the tabs at the edges, in the panel's coordinates.
    wxRect areaRect() const;
    /// The windows that hide at the edges.
    DockAutoHide& autoHide() { return edges; }

    wxWindow* clientWindow() override { return client; }

    void notifyLayoutChanged() override { layoutChanged.emit(); }
    void serialize(quor::Archive& archive) override;

  protected:
    void beginLayout() override { edges.update(); }
    void endLayout() override;

  private:
    void dockBeside(const DockComponentPtr& anchor, const DockComponentPtr& moved, DockPosition position);

    quor::GuardedPtr<DockComponent> document;
    wxPanel* const client; ///< the parent of the docked windows
    DockAutoHide edges{*this};
    DockDragHandler dragging{*this};
};
