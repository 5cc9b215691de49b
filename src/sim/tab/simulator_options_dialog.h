#pragma once

#include "sim/host/simulator_options.h"
#include "widgets/frames/dialog.h"

class SimulatorTab;

namespace qwx {
class FileBrowseEdit;
class TextEdit;
} // namespace qwx

/// Edits a tab's options for the next simulation. The dialog isn't modal, and destroys itself when it is
/// closed.
class SimulatorOptionsDialog final : public qwx::Dialog {
  public:
    SimulatorOptionsDialog(SimulatorTab& tab, const SimulatorOptions& options, bool isModelSupported);

    /// Sets whether the options can be changed. They can't while the simulator starts or runs.
    void setEditable(bool isEditable);
    /// Returns the options that the user has typed. Throws the same exceptions as `parseStartupDelay`.
    SimulatorOptions options() const;
    /// Gives the options to the tab, and closes the dialog unless the tab refuses them.
    void accept() override;

  private:
    SimulatorTab& tab;
    qwx::FileBrowseEdit* modelDll;
    qwx::FileBrowseEdit* modelImage;
    qwx::FileBrowseEdit* firmwareDll;
    qwx::TextEdit* startupDelay;
    std::vector<wxWindow*> editControls;
};
