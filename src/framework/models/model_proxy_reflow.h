#pragma once

#include "framework/models/model_proxy.h"

namespace quor {

/// Lays the rows of its source out in several columns, line by line. Only the source's column 0 is shown.
class ModelProxyReflow : public ModelProxy {
  public:
    /// Throws an Exception for less than one.
    void setColumns(int count);

    int rowCount(const ModelIndex& parent = {}) const override;
    int columnCount(const ModelIndex& = {}) const override { return columns; }
    ModelIndex mapToDelegate(const ModelIndex& index) const override;
    ModelIndex mapFromDelegate(const ModelIndex& index) const override;

  protected:
    void onSourceRowsInserted(const ModelIndex&, int, int) override { endRebuild(); }
    void onSourceRowsRemoved(const ModelIndex&, int, int) override { endRebuild(); }
    void onSourceColumnsInserted(const ModelIndex&, int, int) override { endRebuild(); }
    void onSourceColumnsRemoved(const ModelIndex&, int, int) override { endRebuild(); }

  private:
    int columns = 1;
};

} // namespace quor
