#pragma once

#include "sim/host/simulator_options.h"
#include "widgets/frames/dialog.h"

class SimulatorTab;

namespace qwx {
class FileBrowseEdit;
class TextEdit;
} // namespace qwx

/// Edits how the tab starts its next simulation. It isn't modal, and destroys itself.
class SimulatorOptionsDialog final : public qwx::Dialog {
  public:
    SimulatorOptionsDialog(SimulatorTab& tab, const SimulatorOptions& options, bool isModelSupported);

    /// Nothing can be changed while the simulator starts or runs.
    void setEditable(bool isEditable);
    /// As they are typed. Throws as `parseStartupDelay` does.
    SimulatorOptions options() const;
    /// Stays open when the tab refuses them.
    void accept() override;

  private:
    SimulatorTab& tab;
    qwx::FileBrowseEdit* modelDll;
    qwx::FileBrowseEdit* modelImage;
    qwx::FileBrowseEdit* firmwareDll;
    qwx::TextEdit* startupDelay;
    std::vector<wxWindow*> editControls;
};
