#pragma once

#include "docking/dock_component.h"

/// Moves one component with all that is in it, as an element "component". Loading puts it into the slot,
/// which is empty then when nobody knows its class, and stays as it is when there is no element.
///
/// False when the component can't be read: the archive tells why, and the slot stays.
bool serializeComponent(quor::Archive& archive, DockComponentPtr& slot, DockPanel* panel,
                        DockComponent* parent);

/// Moves a window of a registered class, as an element "window", and answers it; null when there is none.
/// What is loaded is made in the parent, unless there is one already.
///
/// Storing a window of another class throws a quor::ArchiveException.
wxWindow* serializeWindow(quor::Archive& archive, wxWindow* window, wxWindow* parent);
