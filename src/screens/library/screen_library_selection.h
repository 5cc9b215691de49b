#pragma once

#include <span>

#include "framework/base/signal.h"
#include "screens/library/screen_library_item.h"

class ScreenLibraryModel;

namespace qwx {
class AbstractModelGrid;
}

/// The selected tiles of a grid. They stay selected when they are sorted, hidden, renumbered or loaded again.
/// Hidden tiles aren't in `items`.
class ScreenLibrarySelection final : public quor::GuardedObject {
  public:
    /// The grid has to show the model already. The model must outlive this object.
    ScreenLibrarySelection(qwx::AbstractModelGrid& grid, ScreenLibraryModel& model);

    /// Emitted when the user has changed the selection, and when selected tiles were removed, hidden or shown
    /// again.
    const quor::Signal<const ScreenLibraryItems&> changed;

    // The selected tiles that aren't hidden, in the order in which they were selected.
    const ScreenLibraryItems& items() const { return shown; }
    std::vector<uint16_t> pageIds() const;

    /// Selects rows of the model, and scrolls to the first. Rows that don't exist are ignored. Emits no
    /// signal.
    void selectRows(std::span<const int> rows);
    /// Selects pages by their numbers, like `selectRows`. The source must not be a folder, as several files
    /// may have a page with the same number.
    void selectPageIds(std::span<const uint16_t> ids);

  private:
    void readGrid();
    void readShown();
    void showRows(std::span<const int> rows);
    void restore();

    const quor::GuardedPtr<qwx::AbstractModelGrid> grid;
    ScreenLibraryModel& model;
    ScreenLibraryItems selected;
    ScreenLibraryItems shown;  // the selected tiles that aren't hidden
    bool isRebuilding = false; // true while the rows change, and the grid's selection can't be used
    bool isSelecting = false;
    bool wasInView = false;
};
