#pragma once

#include "framework/models/model_proxy.h"

namespace quor {

/// Shows an empty row after the rows of its source. Writing into this row appends a row to the source.
class ModelProxyBackInserter : public ModelProxy {
  public:
    /// Shows or hides the extra row.
    void setEnabled(bool on);
    /// Returns the invalid index if there is no extra row.
    ModelIndex extraRowIndex() const;
    bool isExtraRow(const ModelIndex& index) const;

    int rowCount(const ModelIndex& parent = {}) const override;
    ModelIndex index(int row, int column, const ModelIndex& parent = {}) const override;
    int getFlags(const ModelIndex& index) const override;
    bool setValue(const ModelIndex& index, ValueRole role, const Variant& value) override;
    void notifyIndexChanged(const ModelIndex& index) override;
    ModelIndex mapToDelegate(const ModelIndex& index) const override { return index; }
    ModelIndex mapFromDelegate(const ModelIndex& index) const override { return index; }

  protected:
    void onSourceRowsInserted(const ModelIndex& parent, int first, int last) override;
    void onSourceRowsRemoved(const ModelIndex& parent, int first, int last) override;
    void onSourceColumnsInserted(const ModelIndex& parent, int first, int last) override;
    void onSourceColumnsRemoved(const ModelIndex& parent, int first, int last) override;

  private:
    bool enabled = true;
};

} // namespace quor
