/*
 * Shows one filter as read-only text and lets the user configure it in a modal dialog. The
 * dialog's form stores on request only, and accept() makes that request, so cancelling leaves the
 * filter as it was. Afterwards the picker takes over the filter that the dialog returns, renews
 * its text and, after "Ok", emits a signal and ends the editing of the cell.
 */
#include "setup/pickers/channel_filter_picker.h"

#include "framework/base/translate.h"
#include "setup/pickers/channel_filter_form.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"
#include "widgets/windows/run_guarded.h"

ChannelFilterPicker::ChannelFilterPicker(wxWindow* parent, const InputModifierChain& chain,
                                         const quor::RCPtr<SetupItem>& filter)
    : ButtonEdit(parent, ChannelFilter::describe(filter)), chain(chain), filter(filter) {
    edit->SetEditable(false);
    button->clicked.connect(this, &ChannelFilterPicker::configure);
}

/// Opens the dialog. The picker may be destroyed while the dialog is open.
void ChannelFilterPicker::configure() {
    const quor::Guard self(this);
    ChannelFilterPickerDialog dialog(this, chain, filter);
    const bool isChanged = dialog.ShowModal() == wxID_OK;
    // ShowModal() runs an event loop, in which the picker can be deleted. No member may be used
    // before this check.
    if (!self.isAlive()) return;
    // Storing may have put another item in the place of the filter, and refresh() would describe
    // the old one.
    filter = dialog.getFilter();
    refresh();
    if (isChanged) edited.emit();
    // Listeners of the signal can delete the picker as well, so the guard is asked again.
    if (isChanged && self.isAlive()) qwx::endEditSoon(*this);
}

ChannelFilterPickerDialog::ChannelFilterPickerDialog(wxWindow* parent, const InputModifierChain& chain,
                                                     const quor::RCPtr<SetupItem>& filter)
    : Dialog(parent, quor::translate("Configure Filter"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "ChannelFilterPickerDialog"),
      form(new ChannelFilterForm(this, ChannelFilterForm::KindsIn::List,
                                 ChannelFilterForm::Store::OnRequest)) {
    form->setFilter(chain, filter);
    auto* const ok = qwx::createOkButton(this);
    auto* const cancel = qwx::createCancelButton(this);
    quor::AssignHelpId("ChannelFilter/PickerDialog/ok", ok);
    quor::AssignHelpId("ChannelFilter/PickerDialog/cancel", cancel);
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(ok).add(cancel);
    auto all = qwx::SizerChain::vertical();
    all.add(form, 1, wxEXPAND).add(new qwx::LabelDivider(this), 0, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(all, {520, 350}, "ChannelFilter/PickerDialog/geometry",
               {form->splitter()->stateSetting("ChannelFilter/PickerDialog/splitter")});
}

const quor::RCPtr<SetupItem>& ChannelFilterPickerDialog::getFilter() const {
    return form->getFilter();
}

void ChannelFilterPickerDialog::accept() {
    // A true result from runGuarded() keeps the dialog open, so the user's entries remain for
    // another attempt.
    if (!runGuarded(this, [this] { form->store(); })) Dialog::accept();
}
