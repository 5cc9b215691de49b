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

/// Lets the user choose one of the display's CAN ports, and change the settings of its bus: bit rates,
/// termination and XCP. Settings that the port doesn't have are hidden.
class CanPortPanel final : public SetupPanel {
  public:
    explicit CanPortPanel(wxWindow* parent);

    /// Emitted when the user or `selectPort` has chosen another port. The panel shows that port already.
    const quor::Signal<int> portChanged;

    /// Shows a setup. If it is another one than before, chooses its first port without emitting
    /// `portChanged`.
    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Selects a port if the display has it.
    void selectPort(int index);
    /// Returns the port's number, counted from 0; -1 without a setup.
    int portIndex() const { return portSelector->GetSelection(); }
    /// Returns the port's name that the user sees, for the names of undo steps.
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

/// Reads a text such as "2 Mbit/s", "2.5 kbit/s" or "750000", in upper or lower case. Returns bits per
/// second.
std::optional<uint32_t> parseBitRate(const quor::String& text);
