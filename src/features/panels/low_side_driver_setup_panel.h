#pragma once

#include "features/panels/device_setup_panel.h"
#include "features/panels/low_side_drivers.h"

class ItemForm;
namespace qwx {
class AbstractModelGrid;
}

/// The page "Low Side Drivers": the display's outputs, and the settings of those that are selected.
class LowSideDriverSetupPanel final : public DeviceSetupPanel {
  public:
    explicit LowSideDriverSetupPanel(wxWindow* parent);
    ~LowSideDriverSetupPanel() override;

    bool showNode(const quor::RCPtr<SetupNode>& node) override;

  private:
    quor::RCPtr<SetupNode> findNode(Setup& setup) override;
    void showValues(Setup& setup) override;
    void leaveSetup() override;
    void showSelection();
    void defineProperties(Properties& set, const quor::RCPtr<SetupItem>& item) const;

    LowSideDriverModel outputs;
    qwx::AbstractModelGrid* const grid;
    ItemForm* const form;
};
