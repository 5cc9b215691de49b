/*
 * Lists the check messages of a setup in a sortable grid and passes the location of an opened
 * message to listeners. The grid is tied to a proxy for good, and setModel() only exchanges the
 * source behind it, so the columns, sorting and connections from the constructor stay in place.
 * goTo() and recheck() ask the proxy for the model each time, as there may be none by then.
 */
#include "checks/setup_check_view.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_runs.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/empty_notice.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

quor::String textWithoutMessages(const SetupCheckModel* model) {
    // A null model counts as not locked, so an empty view says "No Issues".
    const bool isLocked = model && model->getSetup().getSetupKind() == Setup::Kind::Locked;
    return quor::translate(isLocked ? "Locked setups can't be checked" : "No Issues");
}

SetupCheckView::SetupCheckView(wxWindow* parent) : Panel(parent, wxTAB_TRAVERSAL, "SetupCheckView") {
    using Editor = qwx::GenericModelEditor;
    wxSizer* const list = editor.create(this, Editor::Header | Editor::Sortable | Editor::StretchLastColumn);
    editor.setModel(&messages);
    // Sorts by severity, with open problems above completed repairs.
    editor.sortProxy()->setSort(0, quor::ModelSortMode::Ascending);
    // The header has to show the same column and direction as the sort set above.
    editor.header()->setSortIndicator(0, quor::ModelSortMode::Ascending);
    quor::AssignHelpId("SetupCheckView/grid", &grid());
    constexpr int severityWidth = 120;
    grid().setColumnWidth(0, severityWidth);
    grid().setMinimumColumnWidth(severityWidth);
    grid().setCellRenderer(new qwx::ModelTraitsRenderer(messages));
    // Messages are results of the check, not entries that the user can delete.
    grid().setDeleteKeyEnabled(false);
    grid().setToolTipsEnabled(true);
    grid().behaviour.defersModelUpdates = true; // a check may report thousands of channels
    grid().activated.connect(this, &SetupCheckView::goTo);
    // No model is set yet. setModel() replaces the text, which depends on whether the setup is
    // locked.
    notice = new qwx::EmptyNotice(grid(), textWithoutMessages(nullptr));

    auto* const refresh =
        quor::withHelpId("SetupCheckView/refresh", new qwx::Button(this, FindThemedPng("refresh")));
    refresh->clicked.connect(this, &SetupCheckView::recheck);
    SetSizer(qwx::SizerChain::vertical().add(list, 1, wxEXPAND).add(refresh).build());
}

void SetupCheckView::setModel(SetupCheckModel* model) {
    messages.setSourceModel(model);
    notice->setText(textWithoutMessages(model));
}

std::shared_ptr<quor::SettingsProperty> SetupCheckView::gridStateSetting(const quor::String& key) {
    return editor.stateSetting(key + "/grid");
}

void SetupCheckView::goTo(const quor::ModelIndex& shown) {
    const SetupCheckModel* const model = messages.sourceModel();
    // Sorting changes the order, so the row on screen isn't the row in the model: a message from
    // row 5 may be shown in row 0. The index is mapped back and then tested before rowAt() uses
    // it.
    const quor::ModelIndex index = grid().model()->mapToRoot(shown);
    if (!model || !model->isValid(index)) return;
    const SetupLocation location = model->rowAt(index)->location; // copied, as listeners may change the list
    runGuarded(this, [&] { locationChosen.emit(location); });
}

void SetupCheckView::recheck() {
    if (SetupCheckModel* const model = messages.sourceModel())
        runGuarded(this, [&] { clearAndRecheck(*model); });
}
