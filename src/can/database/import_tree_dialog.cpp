/*
 * Provides the frame that the import dialogs share: a label for faults, a tree, and the buttons OK
 * and Cancel. The constructor creates the label and the tree, and finishLayout places them below
 * whatever a derived class has put into the column. A derived class supplies the rows through
 * showModel. On OK, accept completes pending input, calls execImport, and closes the dialog if
 * that returns true.
 */
#include "can/database/import_tree_dialog.h"

#include <wx/utils.h>

#include "framework/base/translate.h"
#include "framework/models/model_editor_factory.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/grid/tree_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/typed_text.h"

ImportTreeDialog::ImportTreeDialog(wxWindow* parent, const quor::String& title, const std::string& name,
                                   std::shared_ptr<Setup> setup, uint32_t port)
    : Dialog(parent, quor::translate("%0 on Port %1").arg(title).arg(port + 1),
             wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, quor::String(name)),
      setup(std::move(setup)),
      portNumber(port),
      faultsLabel(new qwx::Label(this)),
      grid(quor::withHelpId(name + "/tree",
                            new qwx::TreeGridAuto(this, wxVSCROLL | wxHSCROLL | wxBORDER_THEME))) {
    faultsLabel->setWrapToWidth(true);
    faultsLabel->Hide();
    grid->setDeleteKeyEnabled(false);
    grid->look.setEllipsize(true);
    grid->look.centreVertically();
    setDestroyWhenEnded(true);
}

void ImportTreeDialog::finishLayout(qwx::SizerChain& column, wxSize size, const quor::String& geometryKey,
                                    Settings more) {
    // This is the name given to the constructor, so the buttons' help keys begin like that of the
    // tree: "ImportObdiiDialog/ok" beside "ImportObdiiDialog/tree".
    const std::string name = quor::String(GetName()).toUtf8();
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(quor::withHelpId(name + "/ok", qwx::createOkButton(this)));
    buttons.add(quor::withHelpId(name + "/cancel", qwx::createCancelButton(this)));
    column.add(faultsLabel, 0, wxEXPAND);
    setContent(column.add(grid, 1, wxEXPAND).add(buttons, 0, wxEXPAND), size, geometryKey, std::move(more));
}

void ImportTreeDialog::showModel(quor::Model* model) {
    // An open cell editor is ended while the model it belongs to is still set.
    grid->endEdit(false);
    if (model) grid->setCellRenderer(new qwx::ModelTraitsRenderer(*model));
    // The cast gives null both for a null model and for a model that isn't an editor factory, so
    // no factory of an earlier model remains.
    grid->setEditorFactory(dynamic_cast<quor::ModelEditorFactory*>(model));
    grid->setModel(model);
}

void ImportTreeDialog::showFaults(const std::vector<quor::String>& faults) {
    // With 7 faults, the label lists 5 and ends with "There are 2 more."
    constexpr size_t mostShown = 5;
    quor::String text = quor::translate("Some lines of this file are faulty:");
    for (size_t index = 0; index < std::min(faults.size(), mostShown); ++index) text += "\n" + faults[index];
    if (faults.size() > mostShown)
        text += quor::translate("\nThere are %0 more.").arg(faults.size() - mostShown).text();
    faultsLabel->SetLabel(text);
    faultsLabel->Show(!faults.empty());
    // Showing or hiding the label changes the room that is left for the tree.
    Layout();
}

bool ImportTreeDialog::runImport(size_t signalCount,
                                 const std::function<void(const WorkPause& pause)>& import) {
    constexpr size_t mostUnnoticed = 500;
    // Exactly 500 signals still run directly. There the pause callback does nothing, so the user
    // can't abort and the result is true.
    if (signalCount > mostUnnoticed) return runWithPauses(this, GetTitle(), import);
    const wxBusyCursor busy;
    import([](double) {});
    return true;
}

void ImportTreeDialog::accept() {
    const quor::Guard self(this);
    if (!qwx::finishTyping() || !self.isAlive()) return;
    grid->endEdit(true);
    // Stays false if execImport throws, which keeps the dialog open for another try.
    bool isDone = false;
    runGuarded(this, [&] { isDone = execImport(); });
    // The import may have destroyed the dialog, so the guard is asked before the base class is
    // called.
    if (isDone && self.isAlive()) Dialog::accept();
}
