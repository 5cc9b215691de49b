/*
 * Keeps the selection as items instead of rows, so that it can outlast a rebuilt model. User
 * changes come in from the grid through `readGrid`; calls from code go out to it through
 * `showRows`. Around a rebuild, the selection is frozen when the layout is about to change, and
 * `restore` finds the rows of the kept items afterwards.
 */
#include "screens/library/screen_library_selection.h"

#include "framework/base/value_scope.h"
#include "screens/library/screen_library_model.h"
#include "widgets/grid/model_grid.h"

ScreenLibrarySelection::ScreenLibrarySelection(qwx::AbstractModelGrid& tiles, ScreenLibraryModel& model)
    : grid(&tiles), model(model) {
    grid->behaviour.keepsSelectionByModel = true;
    grid->selectionChanged.connect(this, &ScreenLibrarySelection::readGrid);
    grid->gridSelectionChanged.connect(this, &ScreenLibrarySelection::readGrid);
    model.layoutAboutToChange.connect(this, [this] {
        isRebuilding = true;
        // Visibility has to be read now, while the old rows still exist. It decides whether
        // `restore` scrolls.
        wasInView = grid && grid->isSelectionVisible();
    });
    // The proxies were connected first, so that they have their new rows already.
    model.changed.connect(this, [this] {
        if (std::exchange(isRebuilding, false)) restore();
    });
}

std::vector<uint16_t> ScreenLibrarySelection::pageIds() const {
    std::vector<uint16_t> ids;
    for (const ScreenLibraryItem::Pointer& item : shown) ids.push_back(item->pageId());
    return ids;
}

void ScreenLibrarySelection::readGrid() {
    // During a rebuild the grid's rows can't be trusted to match the items, and during `showRows`
    // the change is our own.
    if (isRebuilding || isSelecting) return;
    selected.clear();
    for (const int row : grid->modelSelection().rowsInOrder())
        if (ScreenLibraryItem::Pointer item = model.itemAt(row)) selected.push_back(std::move(item));
    const ScreenLibraryItems before = shown;
    readShown();
    // Passes a copy, as a receiver may select other tiles and so change `shown` during the call.
    if (shown != before) changed.emit(ScreenLibraryItems(shown));
}

void ScreenLibrarySelection::readShown() {
    shown.clear();
    // `selectionIn` leaves out tiles that are hidden, while `modelSelection` in `readGrid`
    // includes them.
    for (const int row : grid->selectionIn(model).rowsInOrder())
        if (ScreenLibraryItem::Pointer item = model.itemAt(row)) shown.push_back(std::move(item));
}

void ScreenLibrarySelection::showRows(std::span<const int> rows) {
    selected.clear();
    quor::ModelSelection cells;
    for (const int row : rows) {
        ScreenLibraryItem::Pointer item = model.itemAt(row);
        if (item && cells.select({row, 0})) selected.push_back(std::move(item));
    }
    // Makes `readGrid` ignore the grid's signals, so that a selection by code emits nothing.
    const quor::ValueScope selecting(isSelecting, true);
    if (grid) grid->setModelSelection(cells);
    if (grid) readShown();
}

void ScreenLibrarySelection::selectRows(std::span<const int> rows) {
    showRows(rows);
    if (grid) grid->ensureSourceSelectionVisible(grid->modelSelection());
}

void ScreenLibrarySelection::selectPageIds(std::span<const uint16_t> ids) {
    std::vector<int> rows;
    // An unknown page gives row -1, which `showRows` drops because it has no item.
    for (const uint16_t id : ids) rows.push_back(model.source().rowFromPageId(id));
    selectRows(rows);
}

void ScreenLibrarySelection::restore() {
    std::vector<int> rows;
    const size_t before = shown.size();
    for (const ScreenLibraryItem::Pointer& item : selected) rows.push_back(model.findRow(*item));
    // Scrolls only if the selection was in view before, so that a reload doesn't pull the user
    // away from another place.
    if (wasInView)
        selectRows(rows);
    else
        showRows(rows);
    if (shown.size() != before) changed.emit(ScreenLibraryItems(shown));
}
