#pragma once

#include "framework/base/string_list.h"
#include "sim/host/sim_plugin.h"
#include "widgets/inputs/combo_box.h"

/// Lets the user choose among the installed firmware of the simulator.
class SimPluginSelector final : public qwx::ComboBox {
  public:
    explicit SimPluginSelector(wxWindow* parent);

    /// Looks again what there is for the display. What is selected stays, if it can.
    void refresh(const DisplayTypeInfo& display);
    /// Null without one.
    const SimPlugin* selectedPlugin() const;
    const quor::String& hostExe() const { return host; }
    /// Where firmware is looked for.
    const quor::StringList& folders() const { return searched; }

  private:
    quor::String host;
    quor::StringList searched;
    std::vector<SimPlugin> listed;
};
