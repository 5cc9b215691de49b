#pragma once

#include "can/database/import_tree_dialog.h"

class ImportDbcModel;

namespace qwx {
class FileBrowseEdit;
}

/// The dialog "Import CAN Tx". The user ticks the messages of a DBC file that the display is to send on a
/// port, and chooses the channels for their signals. The dialog remembers its file.
class ImportCanTxDialog final : public ImportTreeDialog {
  public:
    ImportCanTxDialog(wxWindow* parent, std::shared_ptr<Setup> setup, uint32_t port);
    ~ImportCanTxDialog() override;

    /// Loads the file that was used last. If the file is gone, no error is shown.
    void loadRememberedFile();
    /// Loads the file that `fileEdit` names. If that fails, the error is shown, and the tree stays empty.
    void loadFile();
    /// Null until a file is loaded.
    ImportDbcModel* model() const { return loaded.get(); }

    qwx::FileBrowseEdit* const fileEdit;

  private:
    bool execImport() override;

    std::shared_ptr<ImportDbcModel> loaded;
};
