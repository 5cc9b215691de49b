#include "app/shell/undo_history_panel.h"

#include <wx/sizer.h>
#include <wx/wupdlock.h>

#include "setup/panels/current_setup.h"
#include "widgets/grid/model_grid.h"

UndoHistoryPanel::UndoHistoryPanel(wxWindow* parent)
    : AppPanel(parent, "UndoHistoryPanel"), grid(new qwx::ModelGridAuto(this)) {
    quor::CommandHistory& history = CurrentSetup::instance().history();
    grid->setModel(&history);
    grid->setToolTipsEnabled(true);
    grid->setDeleteKeyEnabled(false);
    history.positionChanged.connect(grid, &qwx::ModelGridAuto::setSelection);
    grid->gridSelectionChanged.connect(this, &UndoHistoryPanel::onSelected);
    history.emitPositionChanged();

    auto* const sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(grid, 1, wxEXPAND);
    SetSizer(sizer);
}

void UndoHistoryPanel::onSelected(const quor::ModelSelection& selection) {
    const wxWindowUpdateLocker locker(grid);
    CurrentSetup::instance().history().moveToSelection(selection);
    if (!selection.isEmpty()) grid->ensureIndexVisible(selection.first());
}
