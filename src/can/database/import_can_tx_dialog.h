#pragma once

#include "can/database/import_tree_dialog.h"

class ImportDbcModel;

namespace qwx {
class FileBrowseEdit;
}

/// "Import CAN Tx": the messages of a DBC file that the display is to send on a port, and the channels that
/// feed their signals. It remembers its file.
class ImportCanTxDialog final : public ImportTreeDialog {
  public:
    ImportCanTxDialog(wxWindow* parent, std::shared_ptr<Setup> setup, uint32_t port);
    ~ImportCanTxDialog() override;

    /// The user hasn't asked for it, and needn't hear that it has gone.
    void loadRememberedFile();
    /// The one that the edit names, if any. A failure is shown, and leaves the tree empty.
    void loadFile();
    /// Null until a file is loaded.
    ImportDbcModel* model() const { return loaded.get(); }

    qwx::FileBrowseEdit* const fileEdit;

  private:
    bool execImport() override;

    std::shared_ptr<ImportDbcModel> loaded;
};
