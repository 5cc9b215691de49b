/*
 * Shows a setup's components as a tree, from which the user picks some for export or import. The
 * model keeps the choice, so callers read `checkedComponents` from it after OK, while the dialog
 * still exists.
 */
#include "exchange/components/transfer_dialog.h"

#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/tree_grid.h"
#include "widgets/layout/sizer_chain.h"

using quor::translate;

TransferDialog::TransferDialog(wxWindow* parent, Setup& source, const Setup* target)
    : Dialog(parent, target ? translate("Import Setup Components") : translate("Export Setup Components"),
             wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "SetupComponentTransferDialog"),
      model(source, target),
      tree(new qwx::TreeGridAuto(this, wxBORDER_THEME)) {
    tree->setDeleteKeyEnabled(false);
    tree->setModel(&model);
    tree->setAllExpanded(true);
    qwx::addHeaderView(*tree);

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(qwx::createOkButton(this)).add(qwx::createCancelButton(this));
    auto content = qwx::SizerChain::vertical();
    content.add(tree, 1, wxEXPAND);
    content.add(
        new qwx::Label(this, translate("Not included: other settings on the pages Setup and Logger")));
    content.add(buttons, 0, wxEXPAND);
    setContent(content, {520, 520}, "SetupComponentTransferDialog/geometry");
}

// The tree is a child window, which the base class deletes only after the member `model` is gone.
// Detaching the model first keeps the tree from using a destroyed object.
TransferDialog::~TransferDialog() {
    tree->setModel(nullptr);
}

// With nothing ticked, the dialog stays open, so callers get at least one component after OK.
void TransferDialog::accept() {
    if (!model.checkedComponents().empty()) return Dialog::accept();
    AppMessageBox(translate("Select at least one component."), wxOK | wxICON_INFORMATION, this);
}
