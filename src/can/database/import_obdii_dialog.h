#pragma once

#include "can/database/import_tree_dialog.h"

class ImportObdiiModel;

/// Returns true if another port is in OBD-II mode, after telling the user.
bool refuseSecondObdiiPort(wxWindow* parent, const Setup& setup, uint32_t port);

/// The dialog "Import OBDII", in which the user ticks the parameters that a port is to request from a car.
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
