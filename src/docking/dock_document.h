#pragma once

#include "docking/dock_component.h"
#include "docking/docked_window_info.h"

/// The place of the main window's document in the layout, around which tool windows dock. It grows and
/// shrinks with the layout, while they keep their sizes.
class DockDocument final : public DockComponent {
  public:
    /// The window may come later.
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
    /// There is one document in a layout, whatever was stored.
    void collapse() override;
    void serialize(quor::Archive& archive) override;

  protected:
    void onPanelChanged(DockPanel* old, DockPanel* panel) override;

  private:
    void announce();
    bool isReplaced() const;

    DockedWindowTarget document;
};
