#pragma once

#include "framework/models/model.h"
#include "setup/model/setup_group.h"

/// A list of the items of a setup group. The texts are the items' names.
class TidModel : public quor::Model, public SetupNodeListener {
  public:
    using Row = quor::RCPtr<SetupItem>;

    /// Without a group, the model has no rows.
    explicit TidModel(quor::RCPtr<SetupGroup> group = {});
    TidModel(const TidModel&) = delete;
    TidModel& operator=(const TidModel&) = delete;
    ~TidModel() override;

    const quor::RCPtr<SetupGroup>& getGroup() const { return group; }
    /// Sets the group without notifying views. The caller must do that.
    void setGroup(quor::RCPtr<SetupGroup> newGroup);

    bool isValidRow(int row) const;
    /// Returns null if there is no such row.
    virtual quor::RCPtr<SetupItem> itemAt(int row) const;
    Row rowAt(const quor::ModelIndex& index) const { return itemAt(index.row()); }
    /// Returns -1 if the item isn't in the group.
    int rowOf(const quor::RCPtr<SetupItem>& item) const;

    /// Both functions throw quor::InternalException if there is no group.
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
