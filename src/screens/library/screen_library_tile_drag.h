#pragma once

#include <vector>

#include <wx/bitmap.h>
#include <wx/weakref.h>

#include "framework/base/guarded_object.h"
#include "framework/models/model_index.h"
#include "widgets/dragging/drag_handler.h"

class ScreenLibraryPanel;

namespace qwx {
class DragFrame;
}

/// Lets the user drag the selected tiles of a panel onto another tile. The panel then emits `pagesDropped`. A
/// selection with a predefined page can't be moved.
class ScreenLibraryTileDrag final : public quor::GuardedObject, private qwx::IDragHandler {
  public:
    /// The panel and its grid must outlive this object.
    explicit ScreenLibraryTileDrag(ScreenLibraryPanel& panel);
    ~ScreenLibraryTileDrag() override;

  private:
    // The grid has recognised the drag already.
    bool startsAtOnce(const qwx::DragInfo&) override { return true; }
    void dragStart(const qwx::DragInfo& drag) override;
    void dragMove(const qwx::DragInfo& drag) override;
    bool dragDrop(bool cancelled, const qwx::DragInfo& drag) override;
    void dragEnd(bool notDropped, const qwx::DragInfo& drag) override;

    /// Returns the grid's cell at a point of the screen; invalid if there is no tile.
    quor::ModelIndex tileAt(wxPoint position) const;
    wxBitmap pictureOfTile(const quor::ModelIndex& cell) const;

    ScreenLibraryPanel& panel;
    std::vector<uint16_t> draggedPages;
    quor::ModelIndex marked; // the cell on which the tiles would be dropped
    wxWeakRef<qwx::DragFrame> frame;
};
