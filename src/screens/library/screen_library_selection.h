#pragma once

#include <span>

#include "framework/base/signal.h"
#include "screens/library/screen_library_item.h"

class ScreenLibraryModel;

namespace qwx {
class AbstractModelGrid;
}

/// The selected tiles of a grid. They stay selected when they are sorted, hidden or get other numbers; when a
/// file is read again, their successors are. Hidden ones don't count until they are shown again.
class ScreenLibrarySelection final : public quor::GuardedObject {
  public:
    /// The grid shows the model already, through any proxies. The model outlives this object.
    ScreenLibrarySelection(qwx::AbstractModelGrid& grid, ScreenLibraryModel& model);

    /// The user has selected others, or some have gone or are hidden.
    const quor::Signal<const ScreenLibraryItems&> changed;

    // In the order in which they were selected.
    const ScreenLibraryItems& items() const { return shown; }
    std::vector<uint16_t> pageIds() const;

    /// Selects rows of the model and scrolls to the first. Those that it hasn't are passed over. Emits
    /// nothing.
    void selectRows(std::span<const int> rows);
    /// The same by the numbers of pages, which no folder's source knows.
    void selectPageIds(std::span<const uint16_t> ids);

  private:
    void readGrid();
    void readShown();
    void showRows(std::span<const int> rows);
    void restore();

    const quor::GuardedPtr<qwx::AbstractModelGrid> grid;
    ScreenLibraryModel& model;
    ScreenLibraryItems selected;
    ScreenLibraryItems shown;  // of these
    bool isRebuilding = false; // the grid's rows stand for other items meanwhile
    bool isSelecting = false;
    bool wasInView = false;
};
