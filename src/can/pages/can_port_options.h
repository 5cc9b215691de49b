#pragma once

#include <array>
#include <functional>
#include <vector>

#include "can/receive/can_port_setup.h"
#include "widgets/inputs/integer_edit.h"
#include "widgets/windows/panel.h"

class CanPortPanel;

namespace qwx {
class Button;
class CanIdEdit;
class Label;
class RadioButton;
} // namespace qwx

/// The options for receiving on the port chosen in a port panel: mode, monitoring, timeout, the data set of a
/// Z800, and the address mask. A data set and an address mask exclude each other. Options that the display
/// doesn't have on this port are hidden.
class CanPortOptions final : public qwx::Panel {
  public:
    /// The port panel must live as long as this object.
    CanPortOptions(wxWindow* parent, const CanPortPanel& ports);

    /// Fills the controls without writing to the setup.
    void update(bool isEditable);

    qwx::Label* const modeLabel;
    qwx::CanIdEdit* const statusIdEdit;
    qwx::CheckBox* const monitorAnyBox;
    qwx::CheckBox* const monitorAllBox;
    qwx::UIntEdit* const timeoutEdit;
    qwx::Button* const timeoutReset;
    const std::array<qwx::RadioButton*, 3> z800Options; ///< off, set 1 and set 3
    qwx::CanIdEdit* const z800IdEdit;
    qwx::CheckBox* const maskBox;
    qwx::CanIdEdit* const maskEdit;

  private:
    void layOut();
    void connectControls();
    void showControls(const CanPortSetup& port);
    void chooseDataSet(uint8_t type);
    void setDataSetId(quor::CanId typed);
    void writeMask();
    /// Changes the port in one undo step. The placeholder in `stepName` stands for the port's name.
    void edit(const char* stepName, const std::function<void(const CanPortSetup&)>& change);
    void editAsStep(const quor::String& name, const std::function<void(const CanPortSetup&)>& change);

    const CanPortPanel& ports;
    std::vector<wxWindow*> statusRow, timeoutRow, z800Rows, z800IdRow, maskRows, maskValueRow;
    bool mayWrite = false;
};
