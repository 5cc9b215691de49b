#pragma once

#include "can/ports/can_port_settings.h"
#include "framework/services/async_service.h"
#include "widgets/frames/dialog.h"

class CanPortsManager;

namespace qwx {
class CheckBox;
class ComboBox;
class TextEdit;
} // namespace qwx

/// A modal dialog in which the user chooses a port's adapter, its timing and its part in simulations. OK
/// configures the port and saves its settings.
class CanPortConfigurationDialog final : public qwx::Dialog {
  public:
    CanPortConfigurationDialog(wxWindow* parent, CanPortsManager& ports, size_t index);

    void accept() override;

  private:
    void layOut(wxWindow* refresh);
    void showSettings(const CanPortSettings& settings);
    void refreshPhysicalPorts();
    void fillPhysicalPorts(quor::CanPortID chosen,
                           const std::optional<std::vector<quor::CanPortID>>& available);
    quor::CanPortID chosenInterface() const;
    bool applyConfiguration();

    CanPortsManager& ports;
    const size_t index;
    std::vector<quor::CanPortID> entries; // the ports listed in `physicalPort`
    qwx::ComboBox* physicalPort;
    qwx::ComboBox* nominalBitRate;
    qwx::ComboBox* dataBitRate;
    qwx::TextEdit* samplePoint;
    qwx::TextEdit* dataSamplePoint;
    qwx::CheckBox* forwardRx;
    qwx::CheckBox* forwardTx;
    qwx::CheckBox* matchSetup;
    qwx::CheckBox* followSimulator;
    quor::AsyncService lister{nullptr, 1};
};
