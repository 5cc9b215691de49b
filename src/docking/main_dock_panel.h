#pragma once

#include "docking/dock_auto_hide.h"
#include "docking/dock_drag.h"
#include "docking/dock_panel.h"
#include "framework/base/signal.h"

/// The main window's area: its document, the tool windows around it, and those that hide at its edges.
class MainDockPanel final : public DockPanel {
  public:
    explicit MainDockPanel(wxWindow* parent);
    ~MainDockPanel() override;

    /// Windows have come, gone, moved, or got another title.
    const quor::Signal<> layoutChanged;

    /// Docks a component at the target; without one, at an edge of the whole area.
    bool add(const DockComponentPtr& component, DockPosition position, DockComponent* target = nullptr);
    /// Docks the first of the source's components beside the target, or into an empty panel. False when it
    /// has none, or when that is the target itself.
    bool insert(IDragDockSource& source, DockComponent& target, DockPosition position);
    /// Brings a window to the front, wherever it is docked. False when it isn't.
    bool showWindow(const wxWindow* window);
    /// A mouse button went down on something that can be docked elsewhere.
    void startDrag(IDragDockSource& source, int button, const wxPoint& screenPosition);

    /// The component around which tool windows dock; null while there is none.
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
    wxPanel* const client; ///< fills the area, and holds the docked windows
    DockAutoHide edges{*this};
    DockDragHandler dragging{*this};
};
