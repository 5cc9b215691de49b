#pragma once

#include <cstddef>
#include <functional>

#include "framework/base/rc_object.h"

namespace quor {

class Model;

/// The part of a tree model's index that identifies the row's parent.
class ModelPrivate : public RCObject {
  public:
    /// True if both nodes stand for the same parent. Equal nodes must have equal hashes.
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

    /// False only for the invalid index. `Model::isValid` tells whether the cell exists.
    bool isValid() const { return !isNull(); }
    bool isNull() const { return rowNumber == -1 && columnNumber == -1 && !node(); }

    /// Changes the row, but not the parent. Throws if the index has a node and `model` is null.
    void setRow(int row, const Model* model = nullptr);
    void setColumn(int column) { columnNumber = column; }

    bool operator==(const ModelIndex& other) const {
        return rowNumber == other.rowNumber && columnNumber == other.columnNumber && hasSameNode(other);
    }
    /// True if both rows have the same parent.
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
