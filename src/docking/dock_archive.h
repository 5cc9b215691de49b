#pragma once

#include "docking/dock_component.h"

/// Loads or stores a component, with all components in it, as an element "component". A loaded component is
/// put into the slot. If its class is unknown, the slot becomes empty; if there is no such element, the slot
/// stays as it is.
///
/// Returns false if the component can't be read. The archive has the reason, and the slot stays as it is.
bool serializeComponent(quor::Archive& archive, DockComponentPtr& slot, DockPanel* panel,
                        DockComponent* parent);

/// Loads or stores a window as an element "window", and returns it; null if there is no window. A window that
/// is loaded is made in the parent, unless it exists already.
///
/// Throws a quor::ArchiveException when it stores a window whose class isn't registered.
wxWindow* serializeWindow(quor::Archive& archive, wxWindow* window, wxWindow* parent);
