#pragma once

#include <type_traits> // wx/weakref.h needs it

#include <wx/weakref.h>

#include "docking/class_registry.h"
#include "setup/panels/app_panel.h"

/// Returns the program's only panel of this class. If there is none, creates it in this parent.
template <class Panel>
Panel* singlePanel(wxWindow* parent) {
    static wxWeakRef<Panel> panel;
    if (!panel) panel = new Panel(parent);
    return panel;
}

/// Registers the panel's class, so that stored layouts can restore the panel with its properties.
template <class Panel>
void registerSinglePanel(const quor::String& name) {
    static_assert(std::is_base_of_v<AppPanel, Panel>);
    panelClassRegistry().add<Panel>(name,
                                    {[](wxWindow* parent) -> wxWindow* { return singlePanel<Panel>(parent); },
                                     [](quor::Archive& archive, wxWindow& panel) {
                                         static_cast<Panel&>(panel).serializeProperties(archive);
                                     }});
}
