#include "can/database/import_dbc_dialog.h"

#include <wx/utils.h>

#include <stdexcept>

#include "can/database/import_dbc.h"
#include "can/database/import_dbc_model.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "widgets/layout/sizer_chain.h"

namespace {

quor::String titleOfDbcMode(ImportDbcMode mode) {
    if (mode == ImportDbcMode::Import) return quor::translate("Import CAN");
    if (mode == ImportDbcMode::Replace) return quor::translate("Replace CAN");
    throw std::domain_error("Import DBC mode not handled");
}

} // namespace

ImportDbcDialog::ImportDbcDialog(wxWindow* parent, uint32_t port, std::shared_ptr<Setup> setup,
                                 ImportDbcMode mode)
    : ImportTreeDialog(parent, titleOfDbcMode(mode), "ImportDbcDialog", std::move(setup), port), mode(mode) {
    auto column = qwx::SizerChain::vertical();
    finishLayout(column, {480, 640},
                 mode == ImportDbcMode::Import ? "ImportDbcDialog/geometry" : "ReplaceDbcDialog/geometry");
}

ImportDbcDialog::~ImportDbcDialog() {
    showModel(nullptr);
}

void ImportDbcDialog::loadFile(const quor::String& path) {
    showModel(nullptr);
    loaded.reset();
    auto model = std::make_unique<ImportDbcModel>();
    model->load(path);
    model->refuseSignals(
        [this](const sdb::Signal& signal) { return ImportDbc::refusalOf(signal, setup->getDisplayType()); });
    loaded = std::move(model);
    showFaults(loaded->faults());
    showModel(loaded.get());
}

bool ImportDbcDialog::execImport() {
    if (!loaded) return true;
    const wxBusyCursor busy;
    ImportDbc(*loaded, port(), mode, UserTask(this, titleOfDbcMode(mode), setup)).run();
    return true;
}
