/*
 * Asks for a password if the user's present grants don't give a right. The typed password is
 * turned into a grant, which must give the right by itself before it is cached and the dialog
 * closes. Otherwise the dialog stays open with an error, and the user can try again.
 */
#include "logdata/access/setup_acl_password_dialog.h"

#include <wx/app.h>

#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"

namespace qtr {

using quor::String;
using quor::translate;
using qwx::SizerChain;

bool SetupAclPasswordDialog::requestAccess(const SetupAclInterface& access, std::string_view right,
                                           const String& message, const quor::Signal<>* closing) {
    if (access.hasRight(right)) return true;
    SetupAclPasswordDialog dialog(wxTheApp->GetTopWindow(), access, right, message);
    // Lets the owner of the log end the modal loop from outside, for instance before the log is
    // closed.
    if (closing) closing->connect(&dialog, &SetupAclPasswordDialog::cancel);
    // If the list is unloaded meanwhile, `accept` succeeds with an empty grant. The test of the
    // signature makes the request fail then.
    return dialog.ShowModal() == wxID_OK && !dialog.grant.signature.empty();
}

SetupAclPasswordDialog::SetupAclPasswordDialog(wxWindow* parent, const SetupAclInterface& access,
                                               std::string_view right, const String& message)
    : Dialog(parent, translate("Password Required")),
      password(new qwx::TextEdit(this)),
      error(new qwx::IconLabel(this, FindThemedPng("error"), translate("Invalid password"))),
      showsPassword(new qwx::CheckBox(this, translate("Show Password"))),
      okButton(qwx::createOkButton(this)),
      access(access),
      right(right) {
    const String text = message.empty() ? translate("A password is required to access this file.") : message;
    auto entry = SizerChain::horizontal();
    entry.add(new qwx::Label(this, translate("Password")), 0, wxALIGN_CENTRE_VERTICAL);
    entry.add(password, 1, wxEXPAND);
    auto options = SizerChain::horizontal();
    options.add(error, 1, wxEXPAND).addSpacer(0, 1).add(showsPassword);
    auto buttons = SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(okButton).add(qwx::createCancelButton(this));
    auto content = SizerChain::vertical();
    content.add(new qwx::IconLabel(this, FindThemedPng("lock"), text), 0, wxEXPAND).add(entry, 0, wxEXPAND);
    content.add(options, 0, wxEXPAND).addSpacer(0, 1).add(buttons, 0, wxEXPAND);
    setConfirmedByFields();
    setContent(content, wxDefaultSize);
    wxSize size(320, 140);
    // `IncTo` takes the larger value for each dimension: content of 400 x 120 gives 400 x 140.
    size.IncTo(GetSize());
    SetSize(size);

    // Hidden after the size is set, so that the size allows for the message.
    error->Hide();
    okButton->Disable();
    password->setPassword(true);
    password->textChanged.connect(this, [this](const String& typed) { okButton->Enable(!typed.empty()); });
    showsPassword->clicked.connect(this, [this](bool shown) { password->setPassword(!shown); });
    password->SetFocus();
}

void SetupAclPasswordDialog::accept() {
    grant = access.createGrant(password->text().toUtf8());
    // A password that fits a group without this right is reported as invalid too.
    if (!access.hasRight(right, grant)) return showInvalidPassword();
    // Later requests find the grant in the cache and succeed without a dialog.
    SetupAclGrantCache::instance().add(grant);
    endDialog(wxID_OK);
}

void SetupAclPasswordDialog::showInvalidPassword() {
    error->Show();
    // Sizers skip hidden windows, so the message gets its place only by a new layout.
    Layout();
    RequestUserAttention(wxUSER_ATTENTION_ERROR);
    password->SelectAll();
    password->SetFocus();
}

} // namespace qtr
