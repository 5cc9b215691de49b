#pragma once

#include "docking/dock_component.h"
#include "docking/docked_window_info.h"

/// The component that shows the main window's document. Tool windows dock around it. When the layout's size
/// changes, the document grows and shrinks, and the tool windows keep their sizes.
class DockDocument final : public DockComponent {
  public:
    /// A document window that doesn't exist yet can be set later.
    explicit DockDocument(wxWindow* document = nullptr);
    ~DockDocument() override;

    wxWindow* documentWindow() const { return document.window(); }
    void setDocumentWindow(wxWindow* window);

    void measure() override;
    void applyLayout() override;
    void show(bool visible) override;
    bool canDock(DockPosition position) const override;
    bool dock(IDragDockSource& source, DockPosition position) override;
    DockComponent* findByWindow(const wxWindow* window) override;
    DockComponent* findByInfo(const DockedWindowInfo* info) override;
    void setFocus() override;
    /// Removes this document if the layout has another one, as a damaged file may have two.
    void collapse() override;
    void serialize(quor::Archive& archive) override;

  protected:
    void onPanelChanged(DockPanel* old, DockPanel* panel) override;

  private:
    void announce();
    bool isReplaced() const;

    DockedWindowTarget document;
};
