/*
 * Ties the document's window to a leaf of the layout, which sets its parent, area and visibility.
 * Window and panel may come in either order: `setDocumentWindow` and `onPanelChanged` each move
 * the window once both are there, and then announce this leaf to the main panel. The panel's
 * present document decides whether this leaf is still needed, both in `collapse` and in the
 * destructor.
 */
#include "docking/dock_document.h"

#include "docking/dock_archive.h"
#include "docking/main_dock_panel.h"
#include "framework/serial/archive/archive.h"

DockDocument::DockDocument(wxWindow* document) {
    if (document) setDocumentWindow(document);
}

DockDocument::~DockDocument() {
    // The window stays where it is if another leaf has taken it over.
    if (!isReplaced()) document.returnHome();
}

/// True if a newly loaded layout already shows the document window.
bool DockDocument::isReplaced() const {
    auto* const current = mainPanel() ? mainPanel()->documentComponent() : nullptr;
    return current && current != this && current->findByWindow(documentWindow());
}

void DockDocument::setDocumentWindow(wxWindow* window) {
    document = DockedWindowTarget(window);
    layout.priority = 1;
    if (!window) return;
    if (auto* parent = contentParent()) moveWindowInto(parent, window);
    window->Show();
    announce();
}

void DockDocument::announce() {
    if (auto* main = mainPanel()) main->setDocumentComponent(this);
}

void DockDocument::onPanelChanged(DockPanel*, DockPanel* panel) {
    if (!panel || !documentWindow()) return;
    moveWindowInto(panel->clientWindow(), documentWindow());
    announce();
}

void DockDocument::measure() {
    const auto* window = documentWindow();
    if (!window) return;
    layout.setLimits(window->GetMinSize(), window->GetMaxSize());
}

void DockDocument::applyLayout() {
    if (auto* window = documentWindow()) {
        window->SetSize(rect());
        window->Layout();
    }
}

void DockDocument::show(bool visible) {
    if (auto* window = documentWindow()) window->Show(visible);
}

bool DockDocument::canDock(DockPosition position) const {
    // Refuses the two positions that would give a tool window the document's own area.
    return position != DockInside && position != DockInsert;
}

bool DockDocument::dock(IDragDockSource& source, DockPosition position) {
    auto* main = mainPanel();
    return main && main->insert(source, *this, position);
}

DockComponent* DockDocument::findByWindow(const wxWindow* window) {
    // Without the null check, a search for null would find a document that has no window yet.
    return window && window == documentWindow() ? this : nullptr;
}

DockComponent* DockDocument::findByInfo(const DockedWindowInfo* info) {
    return findByWindow(info->window());
}

void DockDocument::setFocus() {
    if (auto* window = documentWindow()) window->SetFocus();
}

void DockDocument::collapse() {
    const auto* const current = mainPanel() ? mainPanel()->documentComponent() : nullptr;
    if (!current || current == this) return;
    // Keeps this object until the method ends, as the parent may hold the last other reference.
    const DockComponentPtr alive = this;
    leaveParent();
}

void DockDocument::serialize(quor::Archive& archive) {
    serializeLayout(archive);
    auto* const window = serializeWindow(archive, documentWindow(), contentParent());
    if (!archive.isLoading()) return;
    setState(DockStateDocked); // a document has no other state
    setDocumentWindow(window);
}
