#pragma once

#include "docking/dock_component.h"

/// Loads or stores a component, with all components in it, as an element "component". A loaded component is
/// put into the slot. Returns false if the component can't be read.
bool serializeComponent(quor::Archive& archive, DockComponentPtr& slot, DockPanel* panel,
                        DockComponent* parent);

/// Loads or stores a window as an element "window". Returns the window, or null if there is none.
///
/// Throws a quor::ArchiveException if the class of a stored window isn't registered.
wxWindow* serializeWindow(quor::Archive& archive, wxWindow* window, wxWindow* parent);
