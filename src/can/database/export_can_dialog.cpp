/*
 * Runs the export of CAN messages to a DBC file from the user's side. The dialog offers port and
 * direction and builds the database anew for each changed choice, just to tell whether it would
 * have messages. `exportCanSignalDatabase` then leads from this dialog through the file dialog to
 * the writing, and stops without a file if the user cancels either one.
 */
#include "can/database/export_can_dialog.h"

#include <wx/utils.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/write_file_with_progress.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/layout/sizer_chain.h"

using quor::String;
using quor::translate;
using quor::withHelpId;

// Keeps a reference to the setup in the handlers of both combo boxes, so the setup has to outlive
// the dialog. The parent window owns the controls, as usual in wxWidgets, hence the plain
// pointers.
ExportCANDialog::ExportCANDialog(wxWindow* parent, const Setup& setup, ExportCANSelection initial)
    : Dialog(parent, translate("Export CAN Signal Database"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      portCombo(withHelpId("ExportCANDialog/portCombo", new qwx::DataBoundComboBox<uint32_t>(this))),
      directionCombo(withHelpId("ExportCANDialog/directionCombo",
                                new qwx::DataBoundComboBox<ExportCANSelection::Direction>(this))),
      emptyNote(new qwx::IconLabel(this, FindThemedPng("warning"), translate("There are no messages"))) {
    using enum ExportCANSelection::Direction;
    // Ports count from 0 in the data but from 1 on the screen: port 0 appears as "CAN 1".
    for (uint32_t port = 0; port < setup.getDisplayType().nCAN; ++port)
        portCombo->appendItem(translate("CAN %0").arg(port + 1), port);
    portCombo->selectValue(initial.port);
    portCombo->SetMinSize({240, -1}); // for the dialog's title
    directionCombo->appendItems({{translate("All"), All},
                                 {translate("Receive (Rx)"), Receive},
                                 {translate("Transmit (Tx)"), Transmit}});
    directionCombo->selectValue(initial.direction);

    auto fields = qwx::SizerChain::flex(2, 2);
    fields.growColumn(1);
    fields.add(new qwx::Label(this, translate("Port:")), 0, wxALIGN_CENTRE_VERTICAL)
        .add(portCombo, 0, wxEXPAND);
    fields.add(withHelpId("ExportCANDialog/directionLabel", new qwx::Label(this)), 0,
               wxALIGN_CENTRE_VERTICAL);
    fields.add(directionCombo, 0, wxEXPAND);
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(withHelpId("ExportCANDialog/okButton", qwx::createOkButton(this)));
    buttons.add(withHelpId("ExportCANDialog/cancelButton", qwx::createCancelButton(this)));
    auto content = qwx::SizerChain::vertical();
    // The note keeps its space while hidden, so the layout doesn't jump when the selection
    // changes.
    content.add(fields, 1, wxEXPAND).add(emptyNote, 0, wxRESERVE_SPACE_EVEN_IF_HIDDEN);
    setContent(content.add(buttons, 0, wxEXPAND), wxDefaultSize);

    const auto look = [this, &setup] {
        bool isEmpty = false;
        try {
            // If this throws, `isEmpty` stays false and the note is hidden, since an error doesn't
            // mean that there are no messages. `front` relies on the database having at least one
            // network.
            isEmpty = makeCanDatabase(setup, selection())->networks.front().messages.empty();
        } catch (const quor::Exception&) { // the export reports the error
        }
        emptyNote->Show(isEmpty);
    };
    portCombo->valueChanged.connect(this, look);
    directionCombo->valueChanged.connect(this, look);
    // The handlers are connected after the initial values are set, so the note needs this first
    // call.
    look();
}

// A combo box without a value counts as port 0 or as both directions.
ExportCANSelection ExportCANDialog::selection() const {
    return {portCombo->value().value_or(0),
            directionCombo->value().value_or(ExportCANSelection::Direction::All)};
}

void exportCanSignalDatabase(wxWindow* parent, const std::shared_ptr<Setup>& setup,
                             ExportCANSelection initial) {
    // The modal dialogs process events, during which the caller's pointer may change. This copy
    // keeps the setup alive until the file is written.
    const std::shared_ptr<Setup> kept = setup;
    // Becomes null if the window is destroyed in the meantime, where a plain pointer would dangle.
    const wxWeakRef<wxWindow> window(parent);
    ExportCANDialog dialog(parent, *kept, initial);
    if (dialog.ShowModal() != wxID_OK) return;
    const auto path =
        chooseCanDatabaseFile(window, translate("Export CAN"), wxFD_SAVE | wxFD_OVERWRITE_PROMPT);
    if (!path) return;
    const wxBusyCursor busy;
    // Reads the selection from the closed dialog, which still exists as a local object.
    writeFileWithProgress(window, *path, writeCanAsDbc(*kept, dialog.selection()));
}

std::optional<String> chooseCanDatabaseFile(wxWindow* parent, const String& title, long style,
                                            const String& wildcard) {
    // The default wildcard expands to "Signal Database Files (*.dbc)|*.dbc".
    qwx::FileDialogOptions request{
        .message = title,
        .directory = quor::getLastFolder("dbc", "CAN"),
        .wildcard =
            wildcard.empty() ? String(translate("Signal Database Files (%0)|%0").arg("*.dbc")) : wildcard,
        .style = style};
    if (!request.show(parent)) return std::nullopt;
    // Reached only after a confirmed choice, so cancelling leaves the remembered folder alone.
    // Other wildcards share the same "dbc" entry.
    quor::setLastFolder("dbc", request.directory);
    return request.path;
}
