#pragma once

#include "can/database/import_tree_dialog.h"

/// Asks the user whether a port may leave the OBD-II mode.
bool confirmRemoveObdiiChannels(wxWindow* parent);

class ImportDbcModel;
struct CanDatabaseFile;
enum class ImportDbcMode;

/// The dialogs "Import CAN" and "Replace CAN", in which the user ticks the signals of a DBC file that a port
/// is to receive.
class ImportDbcDialog final : public ImportTreeDialog {
  public:
    /// Throws std::domain_error for an unknown mode.
    ImportDbcDialog(wxWindow* parent, uint32_t port, std::shared_ptr<Setup> setup, ImportDbcMode mode);
    ~ImportDbcDialog() override;

    /// Shows the signals of a file. The user can't tick signals that the display can't receive. After an
    /// exception, the tree is empty.
    void load(const CanDatabaseFile& file);
    /// Null until a file is loaded.
    ImportDbcModel* model() const { return loaded.get(); }

  private:
    bool execImport() override;
    quor::String leftOut() const;

    const ImportDbcMode mode;
    qwx::Label* const leftOutLabel;
    std::shared_ptr<ImportDbcModel> loaded;
};
