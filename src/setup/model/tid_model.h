#pragma once

#include "framework/models/model.h"
#include "setup/model/setup_group.h"

/// The items of one setup group as a list, with their names as texts. It says after every change at or below
/// the group that anything may have changed.
class TidModel : public quor::Model, public SetupNodeListener {
  public:
    using Row = quor::RCPtr<SetupItem>;

    /// Without a group it has no rows.
    explicit TidModel(quor::RCPtr<SetupGroup> group = {});
    TidModel(const TidModel&) = delete;
    TidModel& operator=(const TidModel&) = delete;
    ~TidModel() override;

    const quor::RCPtr<SetupGroup>& getGroup() const { return group; }
    /// Leaves it to the caller to announce the change.
    void setGroup(quor::RCPtr<SetupGroup> newGroup);

    bool isValidRow(int row) const;
    /// Null for a row that doesn't exist.
    virtual quor::RCPtr<SetupItem> itemAt(int row) const;
    Row rowAt(const quor::ModelIndex& index) const { return itemAt(index.row()); }
    /// -1 for an item that isn't in the group.
    int rowOf(const quor::RCPtr<SetupItem>& item) const;

    /// These throw quor::InternalException without a group.
    quor::RCPtr<SetupItem> appendItem();
    bool eraseRow(int row) override;

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    int columnCount(const quor::ModelIndex& parent = {}) const override;

    void onNodeEvent(const SetupNodeEvent& event) override;

  private:
    quor::RCPtr<SetupGroup> group;
};
