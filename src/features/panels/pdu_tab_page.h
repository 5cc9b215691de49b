#pragma once

#include "features/panels/device_setup_panel.h"

class PduTabChannel;
namespace qwx {
class ComboBox;
class LabelSelectable;
class RadioButton;
} // namespace qwx

/// Edits the mode, the CAN port and the outputs of one power distribution unit at a time.
class PduTabPage final : public DeviceSetupPanel {
  public:
    explicit PduTabPage(wxWindow* parent);
    ~PduTabPage() override;

    /// Emitted when the mode of any unit may have changed.
    const quor::Signal<> changed;

    /// Shows the unit with this number, from 0.
    void setPduIndex(uint8_t newIndex);

  private:
    qwx::SizerChain createCanSection();
    qwx::SizerChain createOutputs();
    quor::RCPtr<SetupNode> findNode(Setup& setup) override;
    void offer(const DisplayTypeInfo& display) override;
    void showValues(Setup& setup) override;
    void updateEnableState();
    void changeMode();
    void changePort(int port);

    uint8_t index = 0;
    qwx::RadioButton* const notUsed;
    qwx::RadioButton* const monitored;
    qwx::RadioButton* const controlled;
    qwx::ComboBox* const ports;
    qwx::LabelSelectable* const firstRxId;
    qwx::LabelSelectable* const secondRxId;
    qwx::LabelSelectable* const txId;
    std::vector<wxWindow*> receiveControls;
    std::vector<wxWindow*> transmitControls;
    std::vector<std::unique_ptr<PduTabChannel>> rows;
};
