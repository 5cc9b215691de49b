#include "sim/tab/sim_plugin_selector.h"

#include "framework/base/translate.h"

SimPluginSelector::SimPluginSelector(wxWindow* parent) : ComboBox(parent) {
    SetInitialSize({GetTextExtent(wxS("QUOR_DISPLAY.00x00_XYZ")).x + 8, wxDefaultCoord});
    SetHint(quor::translate("No Firmware Selected"));
}

void SimPluginSelector::refresh(const DisplayTypeInfo& display) {
    const quor::String selectedPath = selectedPlugin() ? selectedPlugin()->path : quor::String();
    const SimPluginCatalog catalog = SimPluginCatalog::locate();
    host = catalog.hostExe;
    searched = catalog.firmwareFolders;
    clear();
    listed = catalog.pluginsFor(display);
    for (const SimPlugin& plugin : listed) Append(plugin.title());
    setSelection(choosePlugin(listed, selectedPath));
}

const SimPlugin* SimPluginSelector::selectedPlugin() const {
    const int index = GetSelection();
    return index >= 0 && index < int(listed.size()) ? &listed[index] : nullptr;
}
