#pragma once

#include <memory>
#include <string>
#include <vector>

#include "widgets/dialogs/run_with_pauses.h"
#include "widgets/frames/dialog.h"

class Setup;

namespace quor {
class Model;
}
namespace qwx {
class AbstractTreeGrid;
class Label;
} // namespace qwx

/// The base class of the dialogs in which the user ticks what to import for a CAN port. They aren't modal.
/// Create them with `new`: they destroy themselves when they are closed. The caller must close the dialog
/// when its setup is closed.
class ImportTreeDialog : public qwx::Dialog {
  public:
    /// Runs the import. If it fails, the error is shown, and the dialog stays open.
    void accept() override;

    qwx::AbstractTreeGrid& tree() const { return *grid; }
    uint32_t port() const { return portNumber; }

  protected:
    /// `name` is the window's name, and the first part of its help keys.
    ImportTreeDialog(wxWindow* parent, const quor::String& title, const std::string& name,
                     std::shared_ptr<Setup> setup, uint32_t port);

    /// Adds the tree and the buttons at the bottom of the column. Derived classes call this function at the
    /// end of their constructors.
    void finishLayout(qwx::SizerChain& column, wxSize size, const quor::String& geometryKey,
                      Settings more = {});
    /// Shows a model in the tree. Null empties the tree: do that before the model is destroyed.
    void showModel(quor::Model* model);
    /// Shows the faults above the tree, or hides their label if there are none.
    void showFaults(const std::vector<quor::String>& faults);
    /// Runs an import. With many signals, shows the progress, and returns false if the user aborts. The
    /// dialog may be destroyed afterwards.
    bool runImport(size_t signalCount, const std::function<void(const WorkPause& pause)>& import);
    /// Runs the import of a derived class. Returns true if the dialog has to close.
    virtual bool execImport() = 0;

    const std::shared_ptr<Setup> setup;

  private:
    const uint32_t portNumber;
    qwx::Label* const faultsLabel;
    qwx::AbstractTreeGrid* const grid;
};
