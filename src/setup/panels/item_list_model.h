#pragma once

#include <functional>
#include <vector>

#include "framework/models/random_access_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_item.h"
#include "widgets/properties/property.h"

using SetupItems = std::vector<quor::RCPtr<SetupItem>>;

/// The rows of an ItemListModel: some items of a group, usually in the group's order. The rows are updated
/// once after each undo step. Deleting or moving rows is one undo step. A locked setup can't be changed.
class ItemRows : public quor::Model, private SetupNodeListener {
  public:
    using Row = quor::RCPtr<SetupItem>;

    ItemRows();
    ItemRows(const ItemRows&) = delete;
    ItemRows& operator=(const ItemRows&) = delete;
    ~ItemRows() override;

    /// Returns true for items that get a row. The rows follow changes of the group and of channels. After
    /// other changes, call `refresh`.
    std::function<bool(const SetupItem& item)> filter;
    /// Sorts the rows.
    std::function<void(SetupItems& listed)> arrange;
    /// If true, the owner must call `refresh` after each change.
    bool waitsForRefresh = false;
    // The names of the undo steps
    quor::String eraseOneName;
    quor::String eraseSeveralName;
    quor::String moveName;

    /// Emitted when the rows have been updated and views have been notified.
    const quor::Signal<> rowsRead;

    /// Sets the group. There are no rows if it is null or was removed.
    void setGroup(const quor::RCPtr<SetupGroup>& newGroup);
    const quor::RCPtr<SetupGroup>& getGroup() const { return group; }
    /// True if there is a group that may be changed.
    bool isEditable() const;
    /// Updates the rows at once.
    void refresh();
    /// True while views are being notified of new rows.
    bool isReading() const { return reading > 0; }

    const SetupItems& items() const { return rows; }
    /// Returns null if there is no such row.
    Row rowAt(const quor::ModelIndex& index) const;
    /// Returns the selected items in the order of the rows.
    SetupItems itemsOf(const quor::ModelSelection& selection) const;
    /// Returns a selection of the rows that show these items. Ignores items that aren't listed.
    quor::ModelSelection selectionOf(const SetupItems& wanted) const;

    int rowCount(const quor::ModelIndex& parent = {}) const override;
    /// False also if the row's item was removed.
    bool isValid(const quor::ModelIndex& index) const override;
    bool eraseRow(int row) override;
    bool eraseSelection(const quor::ModelSelection& selection) override;
    /// Moves the selected rows by one. Items that aren't listed keep their positions.
    bool moveSelection(const quor::ModelSelection& selection, int direction) override;

  protected:
    /// Removes an item and everything that belongs to it. If it throws, the whole undo step is cancelled.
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

/// A table of some items of a group. The constructors of derived classes set the filter and add the columns.
/// A cell's editor closes when the user has confirmed a value.
class ItemListModel
    : public quor::ModelAddTraits<ItemRows, quor::FieldTraitsColumns<quor::RCPtr<SetupItem>>> {
  public:
    using Column = quor::FieldTraitsColumn<Row>;

    ItemListModel();

    /// Adds a column. The returned reference is valid until the next column is added.
    Column& addColumn(const quor::String& title, Column::TextFunction text = {});

    /// Returns the property that a cell edits, usually from `makeCellProperty`. Null if the item lacks the
    /// value.
    using PropertyOf = std::function<quor::RCPtr<quor::Property>(const Row& item)>;
    void editProperty(Column& column, PropertyOf propertyOf);

    bool setValue(const quor::ModelIndex& index, quor::ValueRole role, const quor::Variant& value) override;
    /// Cells are read-only in a locked setup.
    int getFlags(const quor::ModelIndex& index) const override;

  protected:
    /// Updates an open editor to the present value of its cell.
    void followEdited();

  private:
    quor::GuardedPtr<quor::Property> edited;
};
