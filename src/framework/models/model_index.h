#pragma once

#include <cstddef>
#include <functional>

#include "framework/base/rc_object.h"

namespace quor {

class Model;

/// What a tree model puts into its indexes to say under which parent a row counts.
class ModelPrivate : public RCObject {
  public:
    /// Whether both nodes stand for the same place. Equal nodes have equal hashes.
    virtual bool equals(const ModelPrivate& other) const { return this == &other; }
    virtual std::size_t hash() const { return std::hash<const void*>()(this); }
};

/// Addresses a cell of a model, a whole row (column -1) or a whole column (row -1).
/// The default is the invalid index. It also stands for the root, the parent of all top-level rows.
class ModelIndex {
  public:
    ModelIndex() = default;
    ModelIndex(int row, int column, RCPtr<ModelPrivate> node = {})
        : rowNumber(row), columnNumber(column), parentNode(std::move(node)) {}

    int row() const { return rowNumber; }
    int column() const { return columnNumber; }
    /// Null in flat models, and for the top-level rows of most trees.
    ModelPrivate* node() const { return parentNode.get(); }

    /// Whether this isn't the invalid index. `Model::isValid` tells whether the cell exists.
    bool isValid() const { return !isNull(); }
    bool isNull() const { return rowNumber == -1 && columnNumber == -1 && !node(); }

    /// Moves to another row under the same parent. An index with a node needs its model for that, and throws
    /// without one.
    void setRow(int row, const Model* model = nullptr);
    void setColumn(int column) { columnNumber = column; }

    bool operator==(const ModelIndex& other) const {
        return rowNumber == other.rowNumber && columnNumber == other.columnNumber && hasSameNode(other);
    }
    /// Whether both rows count under the same parent.
    bool hasSameNode(const ModelIndex& other) const {
        return node() == other.node() || (node() && other.node() && node()->equals(*other.node()));
    }

  private:
    int rowNumber = -1;
    int columnNumber = -1;
    RCPtr<ModelPrivate> parentNode;
};

} // namespace quor

template <>
struct std::hash<quor::ModelIndex> {
    std::size_t operator()(const quor::ModelIndex& index) const noexcept;
};
