/*
 * Creates the registry of layout components, filled with its three classes, and the registry of
 * panels, which starts empty and can be changed by its callers.
 */
#include "docking/class_registry.h"

#include "docking/dock_document.h"
#include "docking/dock_splitter.h"
#include "docking/docked_window.h"

namespace {

template <class Component>
void add(DockClassRegistry& registry, const char* name) {
    registry.add<Component>(name, [] { return DockComponentPtr(new Component); });
}

DockClassRegistry components() {
    DockClassRegistry registry;
    add<DockDocument>(registry, "DockDocument");
    add<DockedWindow>(registry, "DockedWindow");
    add<DockSplitter>(registry, "DockSplitter");
    return registry;
}

} // namespace

const DockClassRegistry& dockClassRegistry() {
    // Built during the first call, so even a static initialiser in another file gets a filled
    // registry.
    static const DockClassRegistry registry = components();
    return registry;
}

PanelClassRegistry& panelClassRegistry() {
    static PanelClassRegistry registry;
    return registry;
}
