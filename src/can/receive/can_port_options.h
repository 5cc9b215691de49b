#pragma once

#include <functional>
#include <vector>

#include "can/receive/can_port_setup.h"
#include "widgets/core/panel.h"
#include "widgets/inputs/integer_edit.h"

class CanPortPanel;

namespace qwx {
class Button;
class CanIdEdit;
class Label;
} // namespace qwx

/// How the display receives on the port that a port panel has chosen: mode, monitoring, timeout and address
/// mask. It shows only what the display has there.
class CanPortOptions final : public qwx::Panel {
  public:
    /// The port panel lives as long.
    CanPortOptions(wxWindow* parent, const CanPortPanel& ports);

    /// Fills the controls, and writes nothing.
    void update(bool isEditable);

    qwx::Label* const modeLabel;
    qwx::CanIdEdit* const statusIdEdit;
    qwx::CheckBox* const monitorAnyBox;
    qwx::CheckBox* const monitorAllBox;
    qwx::UIntEdit* const timeoutEdit;
    qwx::Button* const timeoutReset;
    qwx::CheckBox* const maskBox;
    qwx::CanIdEdit* const maskEdit;

  private:
    void layOut();
    void connectControls();
    void showControls(const CanPortSetup& port);
    void edit(const char* stepName, const std::function<void(const CanPortSetup&)>& change);

    const CanPortPanel& ports;
    std::vector<wxWindow*> statusRow, timeoutRow, maskRows;
    bool mayWrite = false;
};
