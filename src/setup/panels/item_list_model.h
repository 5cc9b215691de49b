#pragma once

#include <functional>
#include <vector>

#include "framework/models/random_access_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_item.h"
#include "widgets/properties/property.h"

using SetupItems = std::vector<quor::RCPtr<SetupItem>>;

/// The rows of an ItemListModel: some items of a group, mostly in the group's order. They follow the setup,
/// once for each step, and are erased and moved there, in one undo step, all or nothing. A locked setup stays
/// as it is.
class ItemRows : public quor::Model, private SetupNodeListener {
  public:
    using Row = quor::RCPtr<SetupItem>;

    ItemRows();
    ItemRows(const ItemRows&) = delete;
    ItemRows& operator=(const ItemRows&) = delete;
    ~ItemRows() override;

    /// Which items are rows; without it all are. It is asked again after changes at or below the group, and
    /// after those of channels. Call `refresh` when anything else that it depends on has changed.
    std::function<bool(const SetupItem& item)> filter;
    /// Puts the rows into an order of their own, which must be the same whatever happened before.
    std::function<void(SetupItems& listed)> arrange;
    /// The rows are only read by `refresh`, which is called after each change, once the filter knows of it.
    bool waitsForRefresh = false;
    // The names of the steps.
    quor::String eraseOneName;
    quor::String eraseSeveralName;
    quor::String moveName;

    /// The rows have been read, and views know of them.
    const quor::Signal<> rowsRead;

    /// Null, or a group that was removed, has no rows. The setup may go first.
    void setGroup(const quor::RCPtr<SetupGroup>& newGroup);
    const quor::RCPtr<SetupGroup>& getGroup() const { return group; }
    /// Whether there is a group that may be changed.
    bool isEditable() const;
    /// Reads the rows now.
    void refresh();
    /// Whether views are just being told of the rows.
    bool isReading() const { return reading > 0; }

    const SetupItems& items() const { return rows; }
    /// Null for a row that doesn't exist.
    Row rowAt(const quor::ModelIndex& index) const;
    /// In the order of the rows.
    SetupItems itemsOf(const quor::ModelSelection& selection) const;
    /// The whole rows of those items that are listed.
    quor::ModelSelection selectionOf(const SetupItems& wanted) const;

    int rowCount(const quor::ModelIndex& parent = {}) const override;
    /// Not the row of a removed item, which stays until the step has ended: columns never see one.
    bool isValid(const quor::ModelIndex& index) const override;
    bool eraseRow(int row) override;
    bool eraseSelection(const quor::ModelSelection& selection) override;
    /// Items that aren't listed keep their places.
    bool moveSelection(const quor::ModelSelection& selection, int direction) override;

  protected:
    /// Removes an item, and whatever belongs to it. What it throws refuses the whole step.
    virtual void eraseItem(SetupItem& item) { item.remove(); }

  private:
    void onNodeEvent(const SetupNodeEvent&) override;
    void onChannelsChanged();
    void refreshIfStale();
    void leaveGroup();
    void announce(const SetupItems& before);

    quor::RCPtr<SetupGroup> group;
    SetupItems rows;
    std::vector<quor::SignalConnection> connections;
    bool isStale = false;
    int reading = 0;
};

/// A table over some items of a group. A feature's table is an heir whose constructor sets the filter and
/// adds the columns. An edit ends when the user has confirmed a value.
class ItemListModel
    : public quor::ModelAddTraits<ItemRows, quor::FieldTraitsColumns<quor::RCPtr<SetupItem>>> {
  public:
    using Column = quor::FieldTraitsColumn<Row>;

    ItemListModel();

    /// The answer is good until the next column is added.
    Column& addColumn(const quor::String& title, Column::TextFunction text = {});

    /// What a cell edits, mostly from `makeCellProperty`; null for an item without such a value.
    using PropertyOf = std::function<quor::RCPtr<quor::Property>(const Row& item)>;
    void editProperty(Column& column, PropertyOf propertyOf);

    bool setValue(const quor::ModelIndex& index, quor::ValueRole role, const quor::Variant& value) override;
    /// The cells of a locked setup can only be read.
    int getFlags(const quor::ModelIndex& index) const override;

  protected:
    /// An open editor shows what its cells hold now.
    void followEdited();

  private:
    quor::GuardedPtr<quor::Property> edited;
};
