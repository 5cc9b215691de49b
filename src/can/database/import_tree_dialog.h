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

/// The base of the dialogs in which the user ticks what a CAN port is to get. They aren't modal: they are
/// made by `new`, and destroy themselves when they end. Who shows one ends it when its setup is closed. Their
/// titles name the port.
class ImportTreeDialog : public qwx::Dialog {
  public:
    /// Imports. What fails is shown, and the dialog stays open.
    void accept() override;

    qwx::AbstractTreeGrid& tree() const { return *grid; }
    uint32_t port() const { return portNumber; }

  protected:
    /// The title tells what is done. The name is that of the window, and begins its help keys.
    ImportTreeDialog(wxWindow* parent, const quor::String& title, const std::string& name,
                     std::shared_ptr<Setup> setup, uint32_t port);

    /// Ends an heir's constructor: the tree and the buttons come below what the column has.
    void finishLayout(qwx::SizerChain& column, wxSize size, const quor::String& geometryKey,
                      Settings more = {});
    /// The model may be null, and may die first.
    void showModel(quor::Model* model);
    /// Above the tree, as far as there are any.
    void showFaults(const std::vector<quor::String>& faults);
    /// Runs an import of so many signals. That of many shows how far it is, and lets the user abort it; the
    /// answer is false then. The dialog may be gone afterwards.
    bool runImport(size_t signalCount, const std::function<void(const WorkPause& pause)>& import);
    /// Whether the dialog ends.
    virtual bool execImport() = 0;

    const std::shared_ptr<Setup> setup;

  private:
    const uint32_t portNumber;
    qwx::Label* const faultsLabel;
    qwx::AbstractTreeGrid* const grid;
};
