#pragma once

#include "features/panels/device_setup_panel.h"

namespace qwx {
class TextEdit;
}

/// The page "Setup Name". Each key that changes the name is an undo step.
class SetupNameSetupPanel final : public DeviceSetupPanel {
  public:
    explicit SetupNameSetupPanel(wxWindow* parent);

  private:
    quor::RCPtr<SetupNode> findNode(Setup& setup) override;
    void offer(const DisplayTypeInfo& display) override;
    void showValues(Setup& setup) override;

    qwx::TextEdit* const name;
};
