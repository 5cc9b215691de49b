/*
 * Puts a single CAN id field into a dialog with OK and Cancel; the field itself holds the chosen
 * id, with no copy beside it.
 */
#include "can/database/can_id_dialog.h"

#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/layout/sizer_chain.h"

CanIdDialog::CanIdDialog(wxWindow* parent, const quor::String& prompt)
    : Dialog(parent, {}, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      edit(new qwx::CanIdEdit(this, {}, qwx::canIdDisplayFormat(), wxBORDER_THEME)) {
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(qwx::createOkButton(this)).add(qwx::createCancelButton(this));
    auto content = qwx::SizerChain::vertical();
    content.add(new qwx::Label(this, prompt), 0, wxEXPAND).add(edit, 0, wxEXPAND).add(buttons, 0, wxEXPAND);
    setConfirmedByFields();
    setContent(content, wxDefaultSize);
    edit->SetFocus();
    // With the text selected, typing replaces it at once.
    edit->selectAll();
}

quor::CanId CanIdDialog::canId() const {
    // Reads the control, so call this before the dialog is destroyed.
    return edit->value();
}
