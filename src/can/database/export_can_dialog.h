#pragma once

#include <optional>

#include "can/database/can_export.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/data_bound_combo_box.h"

namespace qwx {
class IconLabel;
}

/// Asks the user which port to export, and in which direction.
class ExportCANDialog final : public qwx::Dialog {
  public:
    ExportCANDialog(wxWindow* parent, const Setup& setup, ExportCANSelection initial);

    ExportCANSelection selection() const;

    qwx::DataBoundComboBox<uint32_t>* const portCombo;
    qwx::DataBoundComboBox<ExportCANSelection::Direction>* const directionCombo;
    qwx::IconLabel* const emptyNote; ///< shown while the file would have no messages
};

/// Runs the user's export command: asks for the port, the direction and the file, and writes the file. Throws
/// the same exceptions as `exportCanToDbc`.
void exportCanSignalDatabase(wxWindow* parent, const std::shared_ptr<Setup>& setup,
                             ExportCANSelection initial);

/// Lets the user choose a file; empty if the user cancels. Without a wildcard, the dialog shows DBC files.
std::optional<quor::String> chooseCanDatabaseFile(wxWindow* parent, const quor::String& title, long style,
                                                  const quor::String& wildcard = {});
