#pragma once

#include "exchange/components/transfer_model.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class TreeGridAuto;
} // namespace qwx

/// Lets the user check the components of a setup that are exported, or imported into a target.
class TransferDialog final : public qwx::Dialog {
  public:
    /// Both setups outlive it. The target is null for an export.
    TransferDialog(wxWindow* parent, Setup& source, const Setup* target);
    ~TransferDialog() override;

    /// Refuses while nothing is checked.
    void accept() override;

    TransferModel model;
    qwx::TreeGridAuto* const tree;
};
