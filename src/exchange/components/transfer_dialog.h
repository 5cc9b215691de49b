#pragma once

#include "exchange/components/transfer_model.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class TreeGridAuto;
} // namespace qwx

/// Lets the user choose the components of a setup that are exported, or imported to a target.
class TransferDialog final : public qwx::Dialog {
  public:
    /// Both setups must outlive the dialog. `target` is null for an export.
    TransferDialog(wxWindow* parent, Setup& source, const Setup* target);
    ~TransferDialog() override;

    /// Closes the dialog. If no component is checked, only shows a message.
    void accept() override;

    TransferModel model;
    qwx::TreeGridAuto* const tree;
};
