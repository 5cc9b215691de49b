#pragma once

#include "sim/packages/model_installer.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class CheckBox;
class RadioButton;
} // namespace qwx

/// Asks whether a package shall replace the setup's model, and where its firmware shall live.
class JwxModelImportDialog final : public qwx::Dialog {
  public:
    using FirmwareStorage = JwModelPackageLocal::FirmwareStorage;

    JwxModelImportDialog(wxWindow* parent, const JwModelPackageLocal::Package& package,
                         FirmwareStorage initial);

    FirmwareStorage storage() const;
    /// Only independent firmware is programmed by itself.
    bool programAfterLoad() const;

    qwx::RadioButton* const embedded;
    qwx::RadioButton* const independent;
    qwx::CheckBox* const programs;

  private:
    void followStorage();
};
