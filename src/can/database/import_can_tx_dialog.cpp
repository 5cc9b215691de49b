/*
 * Lets the user pick a CAN database file, shows its content in a tree and imports it as transmit
 * messages on the dialog's port. A new path, or the remembered one, leads to `loadFile`, which
 * builds and checks a model; `execImport` later imports from that same model. The tree displays
 * the model that `loaded` owns, so the tree must let go of it before it is released. The dialog
 * may be destroyed while a progress window or a question is open, which is why guards are checked
 * before members are used again.
 */
#include "can/database/import_can_tx_dialog.h"

#include "can/database/can_database_file.h"
#include "can/database/can_tx_import.h"
#include "can/database/import_dbc_model.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "setup/panels/user_task.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/file_browse_edit.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/run_unless_aborted.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/tree_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;

namespace {

std::optional<CanTransmitFormat> askForTxFormat(wxWindow* parent) {
    const int answer = AppCustomMessageBox(
        translate("Choose the CAN transmit format for the imported messages.\n\nDBC allows "
                  "any start bit and length, counters and checksums; Byte Aligned only whole "
                  "bytes."),
        {{wxID_YES, translate("DBC"), qwx::DialogButton::Default},
         {wxID_NO, translate("Byte Aligned")},
         {wxID_CANCEL, translate("Cancel")}},
        parent, translate("Import CAN Tx"));
    if (answer == wxID_YES) return CanTransmitFormat::Dbc;
    // Any answer but the two formats, such as Cancel, gives an empty result, which `execImport`
    // takes as a cancelled import.
    return answer == wxID_NO ? std::optional(CanTransmitFormat::ByteAligned) : std::nullopt;
}

} // namespace

ImportCanTxDialog::ImportCanTxDialog(wxWindow* parent, std::shared_ptr<Setup> setup, uint32_t port)
    : ImportTreeDialog(parent, translate("Import CAN Tx"), "ImportCanTxDialog", std::move(setup), port),
      fileEdit(quor::withHelpId("ImportCanTxDialog/fileBrowse", new qwx::FileBrowseEdit(this))) {
    fileEdit->options = {.message = translate("Select CAN Database"),
                         .defaultExtension = "*.dbc",
                         .wildcard = translate("CAN Database Files (*.dbc)|*.dbc|All Files (*.*)|*"),
                         .style = wxFD_OPEN | wxFD_FILE_MUST_EXIST};
    // The tree exists before this field, so without the move the Tab key would reach the tree
    // first.
    fileEdit->MoveBeforeInTabOrder(&tree());
    qwx::addHeaderView(tree());

    auto row = qwx::SizerChain::horizontal();
    row.add(quor::withHelpId("ImportCanTxDialog/fileLabel", new qwx::Label(this)), 0,
            wxALIGN_CENTRE_VERTICAL);
    auto column = qwx::SizerChain::vertical();
    finishLayout(column.add(row.add(fileEdit, 1), 0, wxEXPAND), {640, 640}, "ImportCanTxDialog/geometry",
                 {fileEdit->fileNameSetting("ImportCanTxDialog/filename"),
                  fileEdit->directorySetting("ImportCanTxDialog/directory")});
    // Connected after `finishLayout`, so a path set during the layout doesn't start a load;
    // `loadRememberedFile` does that.
    fileEdit->pathChanged.connect(this, [this] { loadFile(); });
}

ImportCanTxDialog::~ImportCanTxDialog() {
    // `loaded` is destroyed before the base class, so the tree must drop its pointer to the model
    // here.
    showModel(nullptr);
}

void ImportCanTxDialog::loadRememberedFile() {
    const quor::Guard self(this);
    const quor::String path = fileEdit->path();
    const auto isThere = runUnlessAborted(this, GetTitle(), [path] { return quor::pathExists(path); });
    if (!self.isAlive()) return;
    // An aborted check has no value and counts as a missing file: the path is cleared, and
    // `loadFile` then leaves the dialog empty.
    if (!isThere.value_or(false)) fileEdit->setPath({});
    loadFile();
}

void ImportCanTxDialog::loadFile() {
    showModel(nullptr);
    showFaults({});
    loaded.reset();
    if (fileEdit->path().empty()) return;
    runGuarded(this, [this] {
        const quor::Guard self(this);
        const auto file = readCanDatabaseFileWithProgress(this, fileEdit->path());
        if (!file || !self.isAlive()) return;
        // The model stays local until it is loaded and validated. If either step throws, `loaded`
        // remains null and `execImport` returns false.
        auto model = std::make_unique<ImportDbcModel>(setup.get());
        model->load(*file);
        validateTxSignals(*model, *setup);
        loaded = std::move(model);
        showFaults(loaded->faults());
        showModel(loaded.get());
        tree().setAllExpanded(true);
    });
}

bool ImportCanTxDialog::execImport() {
    if (!loaded) return false;
    const quor::Guard self(this);
    // The user is asked only if the setup doesn't settle the format already.
    std::optional<CanTransmitFormat> format = settledTxImportFormat(*setup);
    if (!format) format = askForTxFormat(this);
    if (!format || !self.isAlive()) return false;
    const std::shared_ptr<ImportDbcModel> imported = loaded; // the dialog may be destroyed during the import
    const UserTask task(this, translate("Import CAN Tx"), setup);
    return runImport(imported->signalRows().size(), [&](const WorkPause& pause) {
        CanTxImport{*imported, port(), task, *format, pause}.run();
    });
}
