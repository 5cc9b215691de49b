#pragma once

#include <functional>
#include <optional>

#include "framework/base/guarded_object.h"
#include "framework/models/model.h"
#include "widgets/dragging/drag_handler.h"

namespace qwx {

class AbstractModelGrid;

/// Lets the user drag the selected rows of a grid to other places in the grid: between rows, or onto a row.
/// The model moves them.
class ModelGridDragDrop final : public quor::GuardedObject, private IDragHandler, private IDragSource {
  public:
    /// The grid must outlive this object.
    explicit ModelGridDragDrop(AbstractModelGrid& grid);

    /// True if the root model moves the rows, and not the shown model.
    bool usesRootModel = false;
    /// Returns true if the selection may be dropped at the target. The target's index belongs to the model
    /// that moves the rows. Without this function, every place is allowed.
    std::function<bool(quor::ModelDrop where, const quor::ModelIndex& target)> accepts;

  private:
    struct Drop {
        quor::ModelDrop where;
        quor::ModelIndex target;
    };

    void dragStart(const DragInfo& drag) override;
    void dragMove(const DragInfo& drag) override;
    bool dragDrop(bool cancelled, const DragInfo& drag) override;
    void dragEnd(bool notDropped, const DragInfo& drag) override;
    bool startsAtOnce(const DragInfo&) override { return true; }
    void dragFinished(bool) override {}

    quor::Model* model() const;
    bool isOverGrid(const DragInfo& drag) const;
    std::optional<Drop> dropAt(const wxPoint& position) const;

    AbstractModelGrid& grid;
    quor::ModelSelection dragged;
    std::optional<Drop> drop;
};

} // namespace qwx
