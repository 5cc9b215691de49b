/*
 * Stores and loads the components and windows of a layout, each as one archive element with its
 * registered class name as an attribute. The two functions at the end choose the direction by
 * `isLoading()`. When storing, the name is looked up from the object's type. When loading, the
 * name finds the recipe that makes the object, which then reads its own settings from the same
 * element.
 */
#include "docking/dock_archive.h"

#include <wx/window.h>
#include <boost/core/demangle.hpp>

#include "docking/class_registry.h"
#include "docking/dock_panel.h"
#include "framework/serial/archive/archive.h"
#include "framework/serial/archive/archive_errors.h"

namespace {

void storeComponent(quor::Archive& archive, DockComponent& component) {
    const quor::ArchiveScope element("component", archive);
    quor::String name = dockClassRegistry().nameOf(component);
    archive.serializeAttribute("class", name);
    component.serialize(archive);
}

/// Returns null if the component's class isn't registered.
DockComponentPtr loadComponent(quor::Archive& archive, DockPanel* panel, DockComponent* parent) {
    quor::String name;
    archive.serializeAttribute("class", name);
    const auto* create = dockClassRegistry().find(name);
    if (!create) return nullptr;
    DockComponentPtr component = (*create)();
    // The parent and the panel are set first, so that they are already known while `serialize()`
    // reads the contents.
    component->setParent(parent);
    component->setDockPanel(panel);
    component->serialize(archive);
    return component;
}

void storeWindow(quor::Archive& archive, wxWindow& window) {
    quor::String name = panelClassRegistry().nameOf(window);
    const auto* recipe = panelClassRegistry().find(name);
    // Checked before the element is opened, so that an unregistered class leaves no unfinished
    // "window" element behind.
    if (!recipe) {
        throw quor::ArchiveException(quor::translate("Unrecognized type when writing, '%1'")
                                         .arg(boost::core::demangle(typeid(window).name()).c_str()));
    }
    const quor::ArchiveScope element("window", archive);
    archive.serializeAttribute("class", name);
    if (recipe->serialize) recipe->serialize(archive, window);
}

wxWindow* loadWindow(quor::Archive& archive, wxWindow* parent) {
    quor::String name;
    archive.serializeAttribute("class", name);
    const auto* recipe = panelClassRegistry().find(name);
    // Null comes from an unknown name as well as from a recipe whose panel isn't available.
    // Settings are read only if there is a window.
    auto* const window = recipe ? recipe->create(parent) : nullptr;
    if (window && recipe->serialize) recipe->serialize(archive, *window);
    return window;
}

} // namespace

bool serializeComponent(quor::Archive& archive, DockComponentPtr& slot, DockPanel* panel,
                        DockComponent* parent) {
    if (!archive.isLoading()) {
        if (slot) storeComponent(archive, *slot);
        return true;
    }
    const quor::ArchiveScope element("component", archive);
    // An empty slot is stored as no element at all, so a missing element counts as success and
    // leaves the slot as it was.
    if (!element) return true;
    try {
        // The slot is assigned after the whole component has been read. If an exception ends the
        // loading, it keeps its old value.
        slot = loadComponent(archive, panel, parent);
        return true;
    } catch (const quor::Exception& error) {
        archive.reportError(quor::translate("Failed to read component: %1").arg(error.message()));
        return false;
    }
}

wxWindow* serializeWindow(quor::Archive& archive, wxWindow* window, wxWindow* parent) {
    if (!archive.isLoading()) {
        if (window) storeWindow(archive, *window);
        return window;
    }
    const quor::ArchiveScope element("window", archive);
    return element ? loadWindow(archive, parent) : nullptr;
}
