#pragma once

#include <vector>

#include "framework/models/model.h"

namespace quor {

/// Shows chosen rows of a model, or of a whole tree, as one list. It doesn't follow that model: whoever fills
/// the list announces it.
class ModelProxyIndexList : public Model {
  public:
    /// The indexes in the source for which the rows stand.
    std::vector<ModelIndex> entries;

    /// Also empties the list.
    void setSource(Model* model);

    int rowCount(const ModelIndex& = {}) const override { return int(entries.size()); }
    ModelIndex parent(const ModelIndex&) const override { return {}; }
    Model* delegateFor() const override { return source.get(); }
    ModelIndex mapToDelegate(const ModelIndex& index) const override;
    ModelIndex mapFromDelegate(const ModelIndex& index) const override;

  private:
    GuardedPtr<Model> source;
};

} // namespace quor
