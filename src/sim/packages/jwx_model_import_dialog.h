#pragma once

#include "sim/packages/model_installer.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class CheckBox;
class RadioButton;
} // namespace qwx

/// Asks the user whether a package may replace the setup's model, and where its firmware is to be stored.
class JwxModelImportDialog final : public qwx::Dialog {
  public:
    using FirmwareStorage = JwModelPackageLocal::FirmwareStorage;

    JwxModelImportDialog(wxWindow* parent, const JwModelPackageLocal::Package& package,
                         FirmwareStorage initial);

    FirmwareStorage storage() const;
    /// True if the firmware is to be programmed separately after the import.
    bool programAfterLoad() const;

    qwx::RadioButton* const embedded;
    qwx::RadioButton* const independent;
    qwx::CheckBox* const programs;

  private:
    void followStorage();
};
