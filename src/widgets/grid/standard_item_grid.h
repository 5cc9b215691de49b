#pragma once

#include "framework/models/model_proxy_sort.h"
#include "framework/models/standard_item_model.h"
#include "widgets/grid/model_grid.h"

namespace qwx {

/// A list with its own model, for simple cases. The columns share the width of the grid.
class StandardItemGrid : public AbstractModelGrid {
  public:
    explicit StandardItemGrid(wxWindow* parent);

    /// The proxy that sorts the shown items. By default they are in the order in which they were added.
    quor::ModelProxySort& sorting() { return sorted; }

    void clear();
    void addItem(quor::RCPtr<quor::StandardModelItem> item) { items.append(std::move(item)); }
    /// Returns the item that is shown in a row, or null.
    quor::RCPtr<quor::StandardModelItem> itemAt(int row) const;

  private:
    quor::StandardItemModel items;
    quor::ModelProxySort sorted;
};

} // namespace qwx
