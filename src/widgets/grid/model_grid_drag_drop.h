#pragma once

#include <functional>
#include <optional>

#include "framework/base/guarded_object.h"
#include "framework/models/model.h"
#include "widgets/dragging/drag_handler.h"

namespace qwx {

class AbstractModelGrid;

/// Lets the user drag the selected rows of a grid between or onto other rows of it. The model moves them.
class ModelGridDragDrop final : public quor::GuardedObject, private IDragHandler, private IDragSource {
  public:
    /// The grid outlives the object.
    explicit ModelGridDragDrop(AbstractModelGrid& grid);

    /// Rows are moved by the root model rather than by the one that the grid shows.
    bool usesRootModel = false;
    /// Whether the selection may be dropped there, in the indexes of the model that moves. Without it, it may
    /// anywhere.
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
