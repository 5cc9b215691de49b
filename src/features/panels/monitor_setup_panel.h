/*
 * Declares the panel that ties a table of monitored channels to the current setup, with a dialog
 * for picking new channels.
 */
#pragma once

#include "features/panels/device_setup_panel.h"
#include "setup/panels/item_list_model.h"

class ChannelSelectionDialog;
class ItemTable;

/// The page "Monitored Channels": while these channels arrive, the display doesn't warn about missing CAN
/// data.
class MonitorSetupPanel final : public DeviceSetupPanel {
  public:
    explicit MonitorSetupPanel(wxWindow* parent);

    void selectAll() override;
    void selectNone() override;
    bool deleteSelection() override;
    // Depends on the setup alone, so it is true even for an empty table.
    bool canSelectAll() override { return getSetup() != nullptr; }
    bool canSelectNone() override { return canSelectAll(); }
    bool canDelete() override;

  private:
    quor::RCPtr<SetupNode> findNode(Setup& setup) override;
    void showValues(Setup& setup) override;
    void leaveSetup() override;
    SetupItems askAndAdd(SetupGroup& gauges);

    ItemTable* const table;
    // Points to a local variable of askAndAdd, so leaveSetup must test it before use.
    quor::GuardedPtr<ChannelSelectionDialog> openDialog;
};
