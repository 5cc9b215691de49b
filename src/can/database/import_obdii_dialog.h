#pragma once

#include "can/database/import_tree_dialog.h"

class ImportObdiiModel;

/// Whether another port is in OBD-II mode, which the user is told then.
bool checkSingleObdiiPort(wxWindow* parent, const Setup& setup, uint32_t port);

/// The parameters for which a port is to ask a car by OBD-II.
class ImportObdiiDialog final : public ImportTreeDialog {
  public:
    ImportObdiiDialog(wxWindow* parent, uint32_t port, std::shared_ptr<Setup> setup);
    ~ImportObdiiDialog() override;

    void setModel(std::unique_ptr<ImportObdiiModel> newModel);
    ImportObdiiModel* model() const { return shown.get(); }

  private:
    bool execImport() override;
    bool confirmRemoval();

    std::unique_ptr<ImportObdiiModel> shown;
};
