#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "framework/models/model.h"
#include "setup/model/setup_group.h"

/// A part of a setup as a tree. The texts are the items' names. The first level has the items of a group.
/// Each further level has the children of one TID.
class TidTreeModel : public quor::Model, public SetupNodeListener {
  public:
    TidTreeModel() = default;
    TidTreeModel(const TidTreeModel&) = delete;
    TidTreeModel& operator=(const TidTreeModel&) = delete;
    ~TidTreeModel() override;

    /// Sets the group of the first level, and the TID of each further level. Doesn't notify views: the caller
    /// must do that.
    void setRoot(quor::RCPtr<SetupGroup> group, std::vector<uint16_t> tids);

    /// Returns null if there is no such row.
    quor::RCPtr<SetupItem> itemAt(const quor::ModelIndex& index) const;
    /// Returns an invalid index if the item isn't in the tree. Column -1 stands for the whole row.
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

    /// Returns the group with the rows below an index. Null if there is no further level.
    quor::RCPtr<SetupGroup> groupBelow(const quor::ModelIndex& parent) const;
    /// Returns the level of a group, which is 0 for the root group.
    size_t depthOf(const SetupGroup& group) const;
    quor::ModelIndex indexIn(const quor::RCPtr<SetupGroup>& group, int row, int column) const;

    quor::RCPtr<SetupGroup> root;
    std::vector<uint16_t> levels;
    /// The nodes that indexes store, one for each group.
    mutable std::map<const SetupGroup*, quor::RCPtr<quor::ModelPrivate>> nodes;
};
