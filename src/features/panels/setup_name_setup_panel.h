/*
 * Declares a setup panel with a single text field, whose committed text is written to the setup as
 * its name.
 */
#pragma once

#include "features/panels/device_setup_panel.h"

namespace qwx {
class TextEdit;
}

/// The page "Setup Name".
class SetupNameSetupPanel final : public DeviceSetupPanel {
  public:
    explicit SetupNameSetupPanel(wxWindow* parent);

  private:
    quor::RCPtr<SetupNode> findNode(Setup& setup) override;
    void offer(const DisplayTypeInfo& display) override;
    void showValues(Setup& setup) override;

    qwx::TextEdit* const name;
};
