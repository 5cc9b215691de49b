/*
 * Shows the open setup's command history in a grid and keeps the two in step in both directions.
 * Selecting a row moves the history to that step, and a change of the history's position moves the
 * grid's selection. setSetup() moves the model and the signal connection from the old history to
 * the new one, while the other handlers look the history up afresh through getSetup() on each
 * event.
 */
#include "app/shell/undo_history_panel.h"

#include <wx/sizer.h>
#include <wx/wupdlock.h>

#include "setup/model/setup.h"
#include "widgets/grid/command_list.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/typed_text.h"

namespace {

// A missing setup gives a null history, so callers need just one check.
quor::CommandHistory* historyOf(const std::shared_ptr<Setup>& setup) {
    return setup ? setup->getUndoHistory() : nullptr;
}

} // namespace

UndoHistoryPanel::UndoHistoryPanel(wxWindow* parent)
    : AppPanel(parent, "UndoHistoryPanel"), grid(new qwx::CommandList(this)) {
    SetMinSize(FromDIP(wxSize(140, 60)));
    grid->setToolTipsEnabled(true);
    grid->setDeleteKeyEnabled(false);
    grid->setFindsByTyping(false); // otherwise a typed letter would select a step, and undo those after it
    // Selecting a step moves the history, so a right click must not select.
    grid->behaviour.rightClickSelects = false;
    grid->gridSelectionChanged.connect(this, &UndoHistoryPanel::onSelected);
    // A click on an undone step discards unfinished typing, which would otherwise delete the undone steps.
    grid->viewport().Bind(wxEVT_LEFT_DOWN, [this](wxMouseEvent& event) {
        event.Skip();
        const quor::CommandHistory* const history = historyOf(getSetup());
        // The history's position serves as a row number. With position 2 and 5 rows, only clicks
        // on rows 3 and 4 pass the test below; clicks in the empty space under the last row don't.
        const auto isBelow = [&](int row) { return event.GetY() > grid->cellClientRect(row, 0).GetBottom(); };
        if (history && isBelow(int(history->position())) && !isBelow(history->rowCount() - 1))
            qwx::takeBackTyping();
    });
    // Keeps the present step visible when the size changes.
    grid->Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        // Scrolls after the size event has been handled, when the grid has its new layout.
        CallAfter([this] {
            if (const auto* const history = historyOf(getSetup()))
                grid->ensureIndexVisible(history->currentIndex());
        });
    });

    auto* const sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(grid, 1, wxEXPAND);
    SetSizer(sizer);
}

void UndoHistoryPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // Must come before the base class takes the new setup, as the old history is found through
    // getSetup().
    if (quor::CommandHistory* const old = historyOf(getSetup())) old->positionChanged.disconnect(grid);
    AppPanel::setSetup(newSetup);
    quor::CommandHistory* const history = historyOf(newSetup);
    grid->setModel(history);
    if (!history) return;
    history->positionChanged.connect(grid, &qwx::ModelGridAuto::setSelection);
    // Selects the present step at once, instead of at the next change.
    history->emitPositionChanged();
}

wxSize UndoHistoryPanel::DoGetBestSize() const {
    constexpr int width = 280;
    return {FromDIP(width), AppPanel::DoGetBestSize().y};
}

void UndoHistoryPanel::onSelected(const quor::ModelSelection& selection) {
    quor::CommandHistory* const history = historyOf(getSetup());
    if (!history || selection.isEmpty()) return;
    // Holds back repainting while the history passes through the steps in between.
    const wxWindowUpdateLocker locker(grid);
    history->moveToSelection(selection);
    grid->ensureIndexVisible(selection.first());
}
