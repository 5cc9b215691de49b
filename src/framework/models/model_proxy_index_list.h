#pragma once

#include <vector>

#include "framework/models/model.h"

namespace quor {

/// Shows chosen rows of a list or a tree as one list. It doesn't follow changes of its source: the code that
/// fills `entries` has to announce the change.
class ModelProxyIndexList : public Model {
  public:
    /// The source's index for each row.
    std::vector<ModelIndex> entries;

    /// Also empties `entries`.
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
