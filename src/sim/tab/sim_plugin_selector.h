#pragma once

#include "framework/base/string_list.h"
#include "sim/host/sim_plugin.h"
#include "widgets/inputs/combo_box.h"

/// Lets the user choose among the installed firmware of the simulator.
class SimPluginSelector final : public qwx::ComboBox {
  public:
    explicit SimPluginSelector(wxWindow* parent);

    /// Searches for the firmware of a display again. The selected firmware stays selected if it still exists.
    void refresh(const DisplayTypeInfo& display);
    /// Returns null if no firmware is selected.
    const SimPlugin* selectedPlugin() const;
    const quor::String& hostExe() const { return host; }
    /// Returns the folders in which firmware is searched for.
    const quor::StringList& folders() const { return searched; }

  private:
    quor::String host;
    quor::StringList searched;
    std::vector<SimPlugin> listed;
};
