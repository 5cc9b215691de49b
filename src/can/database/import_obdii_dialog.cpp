/*
 * Lets the user tick OBD-II parameters in a tree and starts their import for one port. The caller
 * hands over a model with setModel. Accepting the dialog leads to execImport, which settles
 * refusals and questions first and only then creates an importer. The importer calls back into the
 * dialog for the CAN ID of a control unit that has none.
 */
#include "can/database/import_obdii_dialog.h"

#include <wx/utils.h>

#include "can/database/can_id_dialog.h"
#include "can/database/import_obdii.h"
#include "framework/base/translate.h"
#include "setup/model/can_port_items.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/layout/sizer_chain.h"

using quor::String;
using quor::translate;

namespace {

std::optional<quor::CanId> getCanIdFromUser(wxWindow* parent, const String& unitName) {
    CanIdDialog dialog(parent, translate("Enter CAN ID for %0").arg(unitName));
    return dialog.ShowModal() == wxID_OK ? std::optional(dialog.canId()) : std::nullopt;
}

} // namespace

bool refuseSecondObdiiPort(wxWindow* parent, const Setup& setup, uint32_t port) {
    const String refusal = refusalOfObdiiPort(setup, port);
    if (!refusal.empty()) showErrorMessageBox(refusal, parent);
    return !refusal.empty();
}

ImportObdiiDialog::ImportObdiiDialog(wxWindow* parent, uint32_t port, std::shared_ptr<Setup> setup)
    : ImportTreeDialog(parent, translate("Import OBDII"), "ImportObdiiDialog", std::move(setup), port) {
    auto column = qwx::SizerChain::vertical();
    finishLayout(column, {480, 640}, "ImportObdiiDialog/geometry");
}

ImportObdiiDialog::~ImportObdiiDialog() {
    // `shown` is destroyed before the base class part, so the tree must let go of the model while
    // it still exists.
    showModel(nullptr);
}

void ImportObdiiDialog::setModel(std::unique_ptr<ImportObdiiModel> newModel) {
    // The assignment below destroys the old model, so the tree is emptied first.
    showModel(nullptr);
    shown = std::move(newModel);
    showModel(shown.get());
}

bool ImportObdiiDialog::confirmRemoval() {
    const quor::RCPtr<SetupItem> equipment = getCanPortItem(*setup, port());
    // A port without an item or without channels has nothing to lose, so the user isn't asked.
    if (!equipment || equipment->itemCount(TID_SOURCE) == 0) return true;
    const String question =
        translate("Existing channels on Port %0 will be removed.\n\nContinue?").arg(port() + 1);
    return AppMessageBox(question, wxYES_NO | wxICON_QUESTION, this) == wxID_YES;
}

bool ImportObdiiDialog::execImport() {
    if (!shown) return true;
    // The message boxes process events, and the dialog may be destroyed meanwhile. The guard is
    // therefore tested after the last question and before members are used again.
    const quor::Guard self(this);
    if (refuseSecondObdiiPort(this, *setup, port()) || !confirmRemoval() || !self.isAlive()) return false;
    const wxBusyCursor busy;
    ImportObdii importer(*shown, port(), UserTask(this, translate("Import OBDII"), setup));
    importer.requestCanId = [this](const String& unitName) { return getCanIdFromUser(this, unitName); };
    importer.run();
    return true;
}
