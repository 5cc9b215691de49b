#pragma once

#include "features/panels/device_setup_panel.h"

namespace qwx {
class CheckBox;
}

/// The page "Power": whether the sensors get 5 V when the display starts, and the channel that switches them
/// later.
class PowerSetupPanel final : public DeviceSetupPanel {
  public:
    explicit PowerSetupPanel(wxWindow* parent);

    bool showNode(const quor::RCPtr<SetupNode>& node) override;

  private:
    quor::RCPtr<SetupNode> findNode(Setup& setup) override;
    void offer(const DisplayTypeInfo& display) override;
    void showValues(Setup& setup) override;
    void apply();

    qwx::CheckBox* const isOnAtStart;
    ChannelPicker* const input;
};
