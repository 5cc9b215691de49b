#pragma once

#include <optional>

#include "can/database/can_export.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/data_bound_combo_box.h"

namespace qwx {
class IconLabel;
}

/// Asks which port is exported, and what of it.
class ExportCANDialog final : public qwx::Dialog {
  public:
    ExportCANDialog(wxWindow* parent, const Setup& setup, ExportCANSelection initial);

    ExportCANSelection selection() const;

    qwx::DataBoundComboBox<uint32_t>* const portCombo;
    qwx::DataBoundComboBox<ExportCANSelection::Direction>* const directionCombo;
    qwx::IconLabel* const emptyNote; ///< shown while the file would have no messages
};

/// The user's command: asks for port, direction and file, and writes that. Throws as `exportCanToDbc` does.
void exportCanSignalDatabase(wxWindow* parent, const std::shared_ptr<Setup>& setup,
                             ExportCANSelection initial);

/// Lets the user choose a file in the folder of CAN databases, which is the one where they last did. Without
/// a wildcard, it is a DBC file.
std::optional<quor::String> chooseCanDatabaseFile(wxWindow* parent, const quor::String& title, long style,
                                                  const quor::String& wildcard = {});
