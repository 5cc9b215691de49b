#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "can/receive/can_port_setup.h"
#include "setup/panels/setup_panel.h"
#include "widgets/inputs/data_bound_combo_box.h"

namespace qwx {
class CanIdEdit;
class CheckBox;
} // namespace qwx

/// Where the user chooses one of the display's CAN ports, and sets up its bus: bit rates, termination and
/// XCP. It shows only what that port has.
class CanPortPanel final : public SetupPanel {
  public:
    explicit CanPortPanel(wxWindow* parent);

    /// Another port is chosen, by the user or by `selectPort`, and is shown.
    const quor::Signal<int> portChanged;

    /// Another setup begins with its first port, and nobody is told.
    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Nothing happens for a port that the display lacks.
    void selectPort(int index);
    /// From 0; -1 without a setup.
    int portIndex() const { return portSelector->GetSelection(); }
    /// As the user reads it, for the names of undo steps.
    quor::String portLabel() const { return portSelector->GetValue(); }
    CanPortSetup port() const;
    CanSignalMode signalMode() const { return port().signalMode(); }

    qwx::ComboBox* const portSelector;
    qwx::DataBoundComboBox<uint8_t>* const bitRateSelector;
    qwx::DataBoundComboBox<uint32_t>* const dataBitRateSelector;
    wxWindow* const dataBitRateWarning;
    qwx::CheckBox* const terminationBox;
    qwx::CheckBox* const xcpBox;
    qwx::CanIdEdit* const xcpTxEdit;
    qwx::CanIdEdit* const xcpRxEdit;

  private:
    void layOut();
    void connectControls();

    quor::RCPtr<SetupNode> findNode(Setup&) override { return port().item(); }
    void update() override;
    void showControls(const CanPortSetup& shown);
    void fillControls(const CanPortSetup& shown);

    void edit(const quor::String& stepName, const std::function<void(const CanPortSetup&)>& change);
    void enableXcp(const quor::String& stepName, quor::CanId deviceTxId, quor::CanId deviceRxId);
    void setDataBitRate(uint32_t bitsPerSecond);
    void takeTypedDataBitRate();
    void setTermination(bool isOn);

    std::vector<wxWindow*> portRow, bitRateRow, dataBitRateRow, xcpIdRows;
    bool isListingPorts = false;
};

/// Reads "2 Mbit/s", "2.5 kbit/s" or "750000", in any case, as bits per second.
std::optional<uint32_t> parseBitRate(const quor::String& text);
