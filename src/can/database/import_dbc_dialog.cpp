/*
 * Lets the user tick the signals of a DBC file and starts their import into a port. `load` builds
 * a model, marks the signals that the display can't receive, and hands the model to the tree of
 * the base class. `execImport` then passes the same model to an `ImportDbc`, which reads the ticks
 * from the database. The mode chooses the title, the warning and the importer's behaviour.
 */
#include "can/database/import_dbc_dialog.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "framework/base/exception.h"
#include "framework/base/name_list.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/layout/sizer_chain.h"

namespace {

quor::String titleOfDbcMode(ImportDbcMode mode) {
    if (mode == ImportDbcMode::Import) return quor::translate("Import CAN");
    if (mode == ImportDbcMode::Replace) return quor::translate("Replace CAN");
    // An enum can hold a number without a name. As the constructor calls this for its base class,
    // such a mode throws before any window is built.
    throw std::domain_error("Import DBC mode not handled");
}

} // namespace

bool confirmRemoveObdiiChannels(wxWindow* parent) {
    return AppMessageBox(
               quor::translate("This will remove all OBDII channels from this CAN port.\n\nContinue?"),
               wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, parent) == wxID_YES;
}

ImportDbcDialog::ImportDbcDialog(wxWindow* parent, uint32_t port, std::shared_ptr<Setup> setup,
                                 ImportDbcMode mode)
    : ImportTreeDialog(parent, titleOfDbcMode(mode), "ImportDbcDialog", std::move(setup), port),
      mode(mode),
      leftOutLabel(new qwx::Label(this)) {
    leftOutLabel->setWrapToWidth(true);
    leftOutLabel->Hide();
    auto column = qwx::SizerChain::vertical();
    if (mode == ImportDbcMode::Replace) {
        auto* const warning = quor::withHelpId("ImportDbcDialog/removal", new qwx::Label(this));
        warning->setWrapToWidth(true);
        column.add(warning, 0, wxEXPAND);
    }
    column.add(leftOutLabel, 0, wxEXPAND);
    finishLayout(column, {480, 640},
                 mode == ImportDbcMode::Import ? "ImportDbcDialog/geometry" : "ReplaceDbcDialog/geometry");
}

ImportDbcDialog::~ImportDbcDialog() {
    // Detaches the tree while `loaded` still holds the model. The members are destroyed after this
    // body, and the base class after them.
    showModel(nullptr);
}

void ImportDbcDialog::load(const CanDatabaseFile& file) {
    showModel(nullptr);
    loaded.reset();
    // The model stays local until it is complete, so an exception from here on leaves `loaded`
    // null.
    auto model = std::make_unique<ImportDbcModel>();
    model->load(file);
    model->refuseSignals(
        [this](const sdb::Signal& signal) { return ImportDbc::refusalOf(signal, setup->getDisplayType()); });
    // `leftOut` reads `loaded` and the refusals, so it can only be called after this line and
    // after `refuseSignals`.
    loaded = std::move(model);
    showFaults(loaded->faults());
    leftOutLabel->SetLabel(leftOut());
    leftOutLabel->Show(!leftOut().empty());
    Layout();
    showModel(loaded.get());
}

/// Returns how many signals are left out for each reason.
quor::String ImportDbcDialog::leftOut() const {
    std::map<quor::String, size_t> countByReason;
    // For a refused row, `detail` holds the reason instead of the signal's comment. Three signals
    // beyond the frame and one with 0 bits give two lines, in the order of the reasons' texts.
    // `loaded` must not be null.
    for (const ImportDbcModel::Node* const row : loaded->signalRows())
        if (row->value.isRefused) ++countByReason[row->value.detail];
    quor::StringList lines;
    for (const auto& [reason, count] : countByReason)
        lines.push_back(count == 1 ? quor::translate("1 signal is left out: %0").arg(reason).text()
                                   : quor::translate("%0 signals are left out, each for this reason: %1")
                                         .arg(count)
                                         .arg(reason)
                                         .text());
    return quor::join(lines, "\n");
}

bool ImportDbcDialog::execImport() {
    if (!loaded) return true;
    const bool isAnyWanted = std::ranges::any_of(loaded->signalRows(), [](const auto* row) {
        return !row->value.isRefused && row->value.checkState == ImportCheckState::Ticked;
    });
    // If nothing is ticked but nothing was refused either, the import still runs. In Replace mode,
    // `removeOthers` then gets an empty list.
    if (!isAnyWanted && !leftOut().empty())
        throw quor::Exception(quor::translate("No signal was imported.\n\n%0").arg(leftOut()));
    const std::shared_ptr<ImportDbcModel> imported = loaded; // the dialog may be destroyed during the import
    // The importer keeps a reference to the model, so `imported` must be declared before it and is
    // destroyed after it.
    ImportDbc importer(*imported, port(), mode, UserTask(this, titleOfDbcMode(mode), setup));
    return runImport(imported->signalRows().size(), [&](const WorkPause& pause) {
        importer.progress.connect(pause);
        importer.run();
    });
}
