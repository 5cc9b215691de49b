#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "framework/models/model.h"
#include "setup/model/setup_group.h"

/// A part of a setup as a tree, with the items' names as texts: the items of one group, and below each its
/// children of one TID, level by level. It announces all changes of the tree.
class TidTreeModel : public quor::Model, public SetupNodeListener {
  public:
    TidTreeModel() = default;
    TidTreeModel(const TidTreeModel&) = delete;
    TidTreeModel& operator=(const TidTreeModel&) = delete;
    ~TidTreeModel() override;

    /// Each TID is that of the children one level further down. Leaves it to the caller to announce the
    /// change.
    void setRoot(quor::RCPtr<SetupGroup> group, std::vector<uint16_t> tids);

    /// Null for a row that doesn't exist.
    quor::RCPtr<SetupItem> itemAt(const quor::ModelIndex& index) const;
    /// The invalid index for an item outside of the tree. Column -1 stands for the whole row.
    quor::ModelIndex indexOfItem(const quor::RCPtr<SetupItem>& item, int column = -1) const;

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    int columnCount(const quor::ModelIndex& parent = {}) const override;
    bool hasChildren(const quor::ModelIndex& index) const override;
    bool mayHaveChildren(const quor::ModelIndex& index) const override;
    quor::ModelIndex index(int row, int column, const quor::ModelIndex& parent = {}) const override;
    quor::ModelIndex parent(const quor::ModelIndex& index) const override;
    bool isValid(const quor::ModelIndex& index) const override;
    bool isExpanded(const quor::ModelIndex& index) const override;

    void onNodeEvent(const SetupNodeEvent& event) override;

  private:
    class GroupNode;

    /// The rows below an index; null where the tree ends.
    quor::RCPtr<SetupGroup> groupBelow(const quor::ModelIndex& parent) const;
    /// How far below the root group a group of the tree lies.
    size_t depthOf(const SetupGroup& group) const;
    quor::ModelIndex indexIn(const quor::RCPtr<SetupGroup>& group, int row, int column) const;

    quor::RCPtr<SetupGroup> root;
    std::vector<uint16_t> levels;
    /// One for each group that was ever asked for, so that making an index costs no more than a look-up.
    mutable std::map<const SetupGroup*, quor::RCPtr<quor::ModelPrivate>> nodes;
};
